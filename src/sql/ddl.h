// Runs the statements that change the schema: tables, indexes and modules. A change of storage class rebuilds the table.
#pragma once
#include "sql/executor.h"

namespace sql {

// CREATE, ALTER, DROP, TRUNCATE and the switching of triggers; the caller has opened the transaction.
void RunSchemaStatement(const Statement& statement, Executor& executor, Frame& frame);
bool IsSchemaStatement(const Statement& statement);

} // namespace sql
