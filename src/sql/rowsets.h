// Virtual tables for what SQLite cannot join by itself: rows of T-SQL functions, and the inner queries of APPLY.
#pragma once
#include "sql/interp.h"

namespace sql {

// The emitter writes  tablefunction_<id>(arguments)  for multi-statement functions and  apply_<number>(outer columns)  for APPLY.
// The modules are registered on the connection as soon as a plan needs them.
void RegisterPackedArguments(sqlite3* db); // t_arguments(..): more than 16 outer columns, as one argument
void RegisterTableFunction(sqlite3* db, Interpreter& interpreter, const ModulePtr& function);

// Registers an inner query (SQLite's text whose parameters ?1.. are the outer columns) and gives the name to join it by. Equal texts share
// one.
std::string RegisterApply(sqlite3* db, const std::string& text, int outerColumns, const std::vector<ResultColumn>& columns);

} // namespace sql
