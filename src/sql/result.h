// What a batch gives back: result sets with described columns.
#pragma once
#include "sql/value.h"
#include <vector>

namespace sql {

struct ResultColumn {
    std::string name; // empty for an expression without alias
    SqlType type;
    bool nullable = true;
    // Where the value comes from, if it is a column as stored; empty for everything computed.
    std::string baseTable; // as FROM names it, with its database for an attached one
    std::string baseColumn;
    std::string tableAlias; // as FROM calls that table, so that one table joined twice can be told apart
    bool key = false; // belongs to the primary key of baseTable
    bool identity = false;
};

// Rows of one SELECT, or the count of rows that one statement has changed (then there are no columns).
struct ResultSet {
    std::vector<ResultColumn> columns;
    std::vector<Value> cells; // row by row
    int64_t affected = 0; // rows changed, or rows read
    Value identity; // of the last row inserted

    bool HasRows() const { return !columns.empty(); }
    size_t RowCount() const { return columns.empty() ? 0 : cells.size() / columns.size(); }
    const Value& At(size_t row, size_t column) const { return cells[row * columns.size() + column]; }
};

// As sqlrun shows it: NULL, 2024-05-31 00:00:00.000, 12.50, 0x1F.
std::string CellText(const ResultSet& rows, size_t row, size_t column);

struct Result {
    std::vector<ResultSet> sets; // in the order of the statements
    std::vector<std::string> messages; // of PRINT and mild RAISERRORs
};

} // namespace sql
