// The functions of T-SQL: what the binder must know of each, and their code inside SQLite together with the Czech collation.
#pragma once
#include "sql/value.h"
#include <span>

struct sqlite3;

namespace sql {

enum class ResultRule : uint8_t {
    Fixed, // FunctionDef::result
    FirstArgument, // the type of the first argument
    Common, // the highest of all arguments
    Text, // text as long as the first argument
    Special, // the binder knows
};

struct FunctionDef {
    std::string_view name; // T-SQL, upper case
    int minArguments = 0;
    int maxArguments = 0; // -1 = any number
    ResultRule rule = ResultRule::Fixed;
    SqlType result;
    std::string_view sqlite; // the function's name in SQLite's text
    bool aggregate = false;
    bool windowOnly = false; // ROW_NUMBER and its like
    bool constant = true; // the same for the same arguments: SQLite may compute it once
};

// nullptr = no such function. Any letter case.
const FunctionDef* FindFunction(std::string_view name);
std::span<const FunctionDef> AllFunctions();

// The collation of all text columns: text::Compare, trailing blanks ignored. Indexes depend on text::kOrderVersion.
constexpr const char* kCollation = "CZ";

// Registers collation, functions and aggregates on a connection. Errors leave them packed (PackError).
void RegisterFunctions(sqlite3* db);

} // namespace sql
