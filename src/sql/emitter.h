// Writes SQLite's text for a bound statement.
#pragma once
#include "sql/binder.h"

namespace sql {

// All that is needed to run a statement again without parsing or binding.
struct Plan {
    BoundStatementKind kind = BoundStatementKind::Query;
    std::string text; // SQLite's
    std::vector<ParameterSource> parameters; // of ?1, ?2...
    std::vector<ResultColumn> columns; // Query, and OUTPUT of changes
    std::vector<int> variables; // Assign
    SqlType type; // Scalar
    TablePtr target; // SelectInto, Insert, Update, Delete
    TablePtr outputInto;
    std::vector<PinnedLiteral> pinned;
    std::vector<TablePtr> localTables;
    uint64_t generation = 0; // Catalog::Generation() it was made for
};

Plan Emit(const Bound& bound);

// The text of a CHECK or filtered index: without parameters, columns by their plain names.
std::string EmitTableCondition(const Bound& bound);

} // namespace sql
