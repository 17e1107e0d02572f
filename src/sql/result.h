// What a batch gives back: result sets with described columns.
#pragma once
#include "sql/value.h"
#include <memory>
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

// The columns of one result. All results of a statement share them, since copying many names takes longer than reading a row.
class ResultColumns {
public:
    ResultColumns() = default;
    ResultColumns(std::vector<ResultColumn> columns)
        : columns_(std::make_shared<const std::vector<ResultColumn>>(std::move(columns)))
    {
    }
    operator const std::vector<ResultColumn>&() const { return *columns_; }
    const void* Identity() const { return columns_.get(); } // equal for all that share them
    size_t size() const { return columns_->size(); }
    bool empty() const { return columns_->empty(); }
    auto begin() const { return columns_->begin(); }
    auto end() const { return columns_->end(); }
    const ResultColumn& operator[](size_t index) const { return (*columns_)[index]; }

private:
    static const std::shared_ptr<const std::vector<ResultColumn>>& None();
    std::shared_ptr<const std::vector<ResultColumn>> columns_ = None();
};

// Rows of one SELECT, or the count of rows that one statement has changed (then there are no columns).
struct ResultSet {
    ResultColumns columns;
    std::vector<Value> cells; // row by row
    int64_t affected = 0; // rows changed, or rows read
    Value identity; // of the last row inserted

    bool HasRows() const { return !columns.empty(); }
    size_t RowCount() const { return columns.empty() ? 0 : cells.size() / columns.size(); }
    const Value& At(size_t row, size_t column) const { return cells[row * columns.size() + column]; }
};

// As sqlrun shows it: NULL, 2024-05-31 00:00:00.000, 12.50, 0x1F.
std::string CellText(const ResultSet& rows, size_t row, size_t column);

class StoredRows;

struct Result {
    std::vector<ResultSet> sets; // in the order of the statements
    StoredRows* stored = nullptr; // takes the rows of the first SELECT, whose set has none then
    std::vector<std::string> messages; // of PRINT and mild RAISERRORs
};

} // namespace sql
