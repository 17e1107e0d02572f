/*
 * Writes changed rows of a query back to the tables that they came from. The constructor sorts the
 * result columns by table and finds each table's key; Insert, Update and Delete build
 * parameterised statements from that. An update also compares the old values of changed columns,
 * so that a row altered by others matches nothing and ends in ThrowChangedByOthers. Columns are
 * known by index, so each Row has to follow the order of `columns`. No transaction is begun here:
 * a caller who needs several tables to change together has to see to it.
 */
#include "core/row_writer.h"
#include "core/factory.h"
#include <algorithm>

namespace {

constexpr int kForeignKeyError = 547;

// Names follow the place in the list, so a statement has to use one list throughout: with two
// values in SET as @p1 and @p2, the key becomes @p3.
QString AddParameter(const Variant& value, std::vector<SqlParameter>& parameters)
{
    const QString name = QStringLiteral("p%1").arg(parameters.size() + 1);
    parameters.push_back({name, value});
    return '@' + name;
}

[[noreturn]] void ThrowReadOnly() { throw Error(QStringLiteral("Cannot modify a read-only dataset")); }

// "cnsLastUpdated" and "kdoWhenUpdated" say that a record was changed: the lists below it set them, too.
bool CanCompare(const ResultColumn& column)
{
    // A column refused here is still written; only its old value is not compared, so a change that
    // others made to it goes unnoticed.
    const FieldType type = column.type;
    if (column.baseColumn.endsWith(QLatin1StringView("Updated"))) return false;
    return IsTextType(type) ? type != FieldType::Memo : IsNumberType(type) || IsDateType(type) || type == FieldType::Boolean;
}

}

void ThrowChangedByOthers()
{
    throw ChangedByOthers(QStringLiteral("Záznam mezitím změnil nebo smazal jiný uživatel. Obnovte data a změnu zopakujte."));
}

RowWriter::RowWriter(TfwDSFactory& factory, const std::vector<ResultColumn>& columns, const QString& keyField)
    : factory_(factory)
    , columns_(columns)
{
    for (int i = 0; i < int(columns_.size()); ++i) {
        const ResultColumn& column = columns_[i];
        // Computed columns have no base and are never written.
        if (column.baseTable.isEmpty() || column.baseColumn.isEmpty()) continue;
        // The alias counts as well as the name, so a table joined to itself makes two entries,
        // each with its own columns and key.
        auto table = std::find_if(
            tables_.begin(), tables_.end(), [&](const Table& t) { return t.alias == column.tableAlias && t.name == column.baseTable; });
        if (table == tables_.end()) table = tables_.insert(tables_.end(), {column.baseTable, column.tableAlias, {}, {}});
        table->columns.push_back(i);
    }

    for (Table& table : tables_) {
        const QStringList names = factory_.With([&](Database& database) { return database.KeyColumns(Quoted(table.name)); });
        for (const QString& name : names)
            for (int column : table.columns)
                if (columns_[column].baseColumn.compare(name, Qt::CaseInsensitive) == 0) {
                    // The first match ends the search, so a key column selected twice counts once
                    // and the sizes compared below stay right.
                    table.keys.push_back(column);
                    break;
                }
        // Part of a key could match several rows. With a key of two columns and only one in the
        // query, the key is dropped whole and WhereKey throws instead of touching them all.
        if (int(table.keys.size()) < names.size()) table.keys.clear();
    }

    const auto own = std::find_if(tables_.begin(), tables_.end(), [&](const Table& table) {
        return std::any_of(table.columns.begin(), table.columns.end(),
            [&](int c) { return columns_[c].name.compare(keyField, Qt::CaseInsensitive) == 0; });
    });
    // The table with the key field goes to the front, since Insert starts with it and Delete works
    // on it alone. The others keep their order: A, B, C becomes C, A, B when C is the one.
    if (!keyField.isEmpty() && own != tables_.end()) std::rotate(tables_.begin(), own, own + 1);

    for (const Table& table : tables_)
        for (int key : table.keys) keyFields_.append(columns_[key].name);
}

QString RowWriter::Quoted(const QString& name) const { return factory_.QuoteName(name); }

// In SQL a comparison with NULL by "=" is never true, so a null value needs IS NULL to find its
// row.
QString RowWriter::Equals(int column, const Variant& value, std::vector<SqlParameter>& parameters) const
{
    const QString name = Quoted(columns_[column].baseColumn);
    return value.IsNull() ? name + " IS NULL" : name + '=' + AddParameter(value, parameters);
}

QString RowWriter::WhereKey(const Table& table, const Row& old, std::vector<SqlParameter>& parameters) const
{
    if (table.keys.empty()) throw Error(QStringLiteral("Tabulku %1 nelze měnit: dotaz neobsahuje její celý klíč.").arg(table.name));
    QStringList conditions;
    for (int key : table.keys) conditions.append(Equals(key, old[key], parameters));
    return " WHERE " + conditions.join(QLatin1StringView(" AND "));
}

// The identity column is left out, as the database makes its value; that is put back into `row`,
// so that the caller knows the new key.
void RowWriter::InsertInto(const Table& table, Row& row)
{
    std::vector<SqlParameter> parameters;
    QStringList names, values;
    int identity = -1;
    for (int column : table.columns)
        if (columns_[column].identity)
            identity = column;
        else if (!row[column].IsNull()) { // the others get their defaults
            names.append(Quoted(columns_[column].baseColumn));
            values.append(AddParameter(row[column], parameters));
        }
    // A column list may not be empty in SQL, so a record without values needs DEFAULT VALUES.
    const QString what =
        names.isEmpty() ? QStringLiteral(" DEFAULT VALUES") : " (" + names.join(',') + ") VALUES (" + values.join(',') + ')';
    const SqlResult result = factory_.Run("INSERT INTO " + Quoted(table.name) + what, parameters);
    if (identity >= 0) row[identity] = result.identity;
}

// Whether a new record makes a row of this joined table too. What only shows a row that stands already stays as it is.
bool RowWriter::BringsRow(const Table& table, const Row& row) const
{
    const bool hasValues = std::any_of(table.columns.begin(), table.columns.end(), [&](int column) { return !row[column].IsNull(); });
    if (!hasValues || table.keys.empty()) return false;
    // A key that is partly null cannot belong to a row that stands already, so the row counts as
    // new without a query.
    if (std::any_of(table.keys.begin(), table.keys.end(), [&](int key) { return row[key].IsNull(); })) return true;
    std::vector<SqlParameter> parameters;
    const QString where = WhereKey(table, row, parameters);
    return !factory_.Exists(Quoted(table.name) + where, parameters);
}

void RowWriter::Insert(Row& row)
{
    std::vector<const Table*> waiting;
    // The first table gets its row in any case, even without values; joined ones have to pass
    // BringsRow.
    for (const Table& table : tables_)
        if (&table == &tables_.front() || BringsRow(table, row)) waiting.push_back(&table);
    if (waiting.empty()) ThrowReadOnly();

    // A row that refers to another one of the same record has to wait until that stands.
    while (!waiting.empty()) {
        std::vector<const Table*> refused;
        for (const Table* table : waiting) try {
                InsertInto(*table, row);
            } catch (const DatabaseError& error) {
                // Lets an error out once no table of the round could go in, or the loop would
                // never end. With two waiting, the first refusal passes (0+1 < 2) and a second one
                // does not (1+1 < 2 fails). So each finished round inserts at least one table.
                const bool othersCanGoFirst = waiting.size() > 1 && (refused.size() + 1 < waiting.size());
                if (error.number != kForeignKeyError || !othersCanGoFirst) throw;
                refused.push_back(table);
            }
        waiting = std::move(refused);
    }
}

void RowWriter::UpdateIn(const Table& table, const Row& old, const Row& row, const std::vector<int>& changed)
{
    std::vector<SqlParameter> parameters;
    QStringList values;
    for (int column : changed) {
        const ResultColumn& described = columns_[column];
        const char* const none = described.type == FieldType::Boolean && !described.nullable ? "0" : "NULL"; // a box without a third state
        values.append(Quoted(described.baseColumn) + '=' + (row[column].IsNull() ? none : AddParameter(row[column], parameters)));
    }
    QString where = WhereKey(table, old, parameters);
    // Key columns are in the condition already. Only changed columns are compared, so two users
    // who edit different fields of one record do not block each other; if both change the same
    // one, the second finds no row.
    for (int column : changed)
        if (CanCompare(columns_[column]) && std::find(table.keys.begin(), table.keys.end(), column) == table.keys.end())
            where += " AND " + Equals(column, old[column], parameters);
    // No affected row means that the record is gone or that a compared value is no longer the old
    // one.
    if (factory_.Run("UPDATE " + Quoted(table.name) + " SET " + values.join(',') + where, parameters).affected == 0) ThrowChangedByOthers();
}

void RowWriter::Update(const Row& old, Row& row)
{
    if (tables_.empty()) ThrowReadOnly();
    for (const Table& table : tables_) {
        std::vector<int> changed;
        for (int column : table.columns)
            if (!row[column].IsSame(old[column])) changed.push_back(column);
        if (changed.empty()) continue;
        // An outer join found no row of this table: it comes into being now.
        const bool missing =
            !table.keys.empty() && std::all_of(table.keys.begin(), table.keys.end(), [&](int key) { return old[key].IsNull(); });
        // A table without a usable key never counts as missing; it goes to UpdateIn, where
        // WhereKey throws.
        if (missing)
            InsertInto(table, row);
        else
            UpdateIn(table, old, row, changed);
    }
}

// Deletes from the first table alone; rows of joined tables are not touched by this statement.
// Only the key is compared, so a record that others have changed is deleted too, and the error
// comes just when it is gone already.
void RowWriter::Delete(const Row& old)
{
    if (tables_.empty()) ThrowReadOnly();
    std::vector<SqlParameter> parameters;
    const Table& table = tables_.front();
    const QString where = WhereKey(table, old, parameters);
    if (factory_.Run("DELETE FROM " + Quoted(table.name) + where, parameters).affected == 0) ThrowChangedByOthers();
}
