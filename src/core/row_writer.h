// Writes changed records back to the tables that their query reads.
#pragma once
#include "data/database.h"

class TfwDSFactory;

// What was to be written isn't any more what the user saw.
struct ChangedByOthers : Error {
    using Error::Error;
};
[[noreturn]] void ThrowChangedByOthers();

class RowWriter {
public:
    using Row = std::vector<Variant>;
    // `keyField` tells which table's row is the record itself; without one it is the first table's.
    RowWriter(TfwDSFactory& factory, const std::vector<ResultColumn>& columns, const QString& keyField);

    const QStringList& KeyFields() const { return keyFields_; } // names of the columns that tell a record from all others

    // All throw. Insert fills in an identity; Update writes the changed columns only and refuses when somebody else changed them.
    void Insert(Row& row);
    void Update(const Row& old, Row& row);
    void Delete(const Row& old);

private:
    struct Table {
        QString name, alias;
        std::vector<int> columns;
        std::vector<int> keys; // empty when the query doesn't bring the whole key
    };
    bool BringsRow(const Table& table, const Row& row) const;
    void InsertInto(const Table& table, Row& row);
    void UpdateIn(const Table& table, const Row& old, const Row& row, const std::vector<int>& changed);
    QString WhereKey(const Table& table, const Row& old, std::vector<SqlParameter>& parameters) const;
    QString Equals(int column, const Variant& value, std::vector<SqlParameter>& parameters) const;
    QString Quoted(const QString& name) const;

    TfwDSFactory& factory_;
    std::vector<ResultColumn> columns_;
    std::vector<Table> tables_; // the record's own one first
    QStringList keyFields_;
};
