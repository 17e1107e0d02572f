// The functions of T-SQL: what the binder must know of each, and their code inside SQLite together with the Czech collation.
#pragma once
#include "sql/value.h"
#include <span>

struct sqlite3;

namespace sql {

class Catalog;
struct ConnectionState;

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
    // What its code gets, a letter for each argument; the last one stands for all that follow.
    //   t text   T text of any kind   s only what is text or bytes already   i whole number   n number   d date   p date part   x as it is
    std::string_view arguments;
    ResultRule rule = ResultRule::Fixed;
    SqlType result;
    std::string_view sqlite; // the function's name in SQLite's text
    bool aggregate = false;
    bool windowOnly = false; // ROW_NUMBER and its like
    bool constant = true; // the same for the same arguments: SQLite may compute it once
    bool typed = false; // its code also needs to know what the first argument is: PackType is added as the last one
};

// nullptr = no such function. Any letter case.
const FunctionDef* FindFunction(std::string_view name);

// The collation of all text columns: text::Compare, trailing blanks ignored. Indexes depend on text::kOrderVersion.
constexpr const char* kCollation = "CZ";

// Exact sums of decimals: t_sum0 to t_sum18 and t_avg0.. by the scale of the values.
constexpr int kMostSumScale = 18;

// Registers collation, functions and aggregates on a connection. Errors leave them packed (PackError).
void RegisterFunctions(sqlite3* db);

// Those that ask the catalogue or the connection: OBJECT_ID, DB_NAME, HOST_NAME... Both must outlive the connection's last statement.
// ERROR_NUMBER and its like (t_error_number..) and t_variable belong to whoever runs programs.
void RegisterConnectionFunctions(sqlite3* db, const Catalog& catalog, const ConnectionState& state);

// A type as a number within SQLite's text.
int64_t PackType(const SqlType& type);
SqlType UnpackType(int64_t packed);

// In the order of the numbers that the date functions get for 'year', 'quarter'...
enum class DateUnit : uint8_t { Year, Quarter, Month, DayOfYear, Day, Week, Weekday, IsoWeek, Hour, Minute, Second, Millisecond };
DateUnit DateUnitOf(std::string_view name);

} // namespace sql
