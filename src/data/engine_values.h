// Values between the program and its own engine.
#pragma once
#include "data/database.h"
#include "sql/error.h"
#include "sql/stored_rows.h"

Variant FromEngine(const sql::Value& value, const sql::SqlType& type);
sql::Value ToEngine(const Variant& value);

// Rows that stood aside before the first one is read.
class StoredReader final : public RowReader {
public:
    StoredReader(std::vector<ResultColumn> columns, sql::StoredRows stored);
    bool Next() override;

private:
    sql::StoredRows stored_;
    std::vector<sql::Value> values_;
};

// What the engine refuses, as the program's own error.
template <typename Call> auto Translated(const Call& call)
{
    try {
        return call();
    } catch (const sql::SqlError& error) {
        throw DatabaseError(error.Number(), QString::fromStdString(error.Text()), QString::fromStdString(error.Statement()));
    }
}
