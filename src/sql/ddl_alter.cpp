#include "sql/ddl_alter.h"
#include "sql/native.h"
#include "sql/parser.h"
#include <algorithm>
#include <sqlite3.h>

namespace sql {

namespace {

// While a table is replaced by its new form, the rows of other tables that refer to it must neither be deleted nor refused.
class ReferencesAsleep {
public:
    explicit ReferencesAsleep(sqlite3* db)
        : db_(db)
    {
        Set(0);
    }
    ~ReferencesAsleep() { Set(1); }

private:
    void Set(int on)
    {
        sqlite3_db_config(db_, SQLITE_DBCONFIG_ENABLE_FKEY, on, nullptr);
        sqlite3_db_config(db_, SQLITE_DBCONFIG_LEGACY_ALTER_TABLE, !on, nullptr); // renaming leaves REFERENCES of others alone
    }
    sqlite3* db_;
};

// Columns are taken over by name, each with the conversion of an assignment. Added ones get their default only if they cannot be NULL.
void CopyRows(const TablePtr& old, const TablePtr& fresh, Executor& executor)
{
    std::string names, values;
    for (const TableColumn& column : fresh->columns) {
        const bool isOld = old->FindColumn(column.name) >= 0;
        if (!isOld && (!column.nullable || column.identity)) continue;
        const std::string name = '[' + column.name + ']';
        names += (names.empty() ? "" : ",") + name;
        values += (values.empty() ? "" : ",") + (isOld ? name : "NULL");
    }
    Frame frame;
    frame.batch = ParseBatch("INSERT INTO fresh(" + names + ") SELECT " + values + " FROM old");
    frame.localTables["fresh"] = fresh;
    frame.localTables["old"] = old;
    executor.Enter(frame);
    const bool keepsNumbers = old->IdentityColumn() >= 0 && fresh->IdentityColumn() >= 0;
    const TablePtr identityInsert = std::exchange(executor.State().identityInsert, keepsNumbers ? fresh : nullptr);
    const int64_t count = executor.State().rowCount;
    try {
        executor.Run(*frame.batch->statements[0], frame, nullptr);
    } catch (...) {
        executor.State().identityInsert = identityInsert;
        throw;
    }
    executor.State().identityInsert = identityInsert;
    executor.State().rowCount = count;
}

void KeepSequence(const Table& old, const std::string& freshName, Executor& executor)
{
    if (old.IdentityColumn() < 0) return;
    const std::string sequence = QuoteName(old.file) + ".sqlite_sequence";
    NativeStatement(executor.Database(), "DELETE FROM " + sequence + " WHERE name=?").BindAll(freshName).Run();
    NativeStatement(executor.Database(), "UPDATE " + sequence + " SET name=? WHERE name=?").BindAll(freshName, old.StoredName()).Run();
}

void Rebuild(const TablePtr& old, Table changed, Executor& executor)
{
    Catalog& catalog = executor.GetCatalog();
    sqlite3* db = executor.Database();
    const std::string stored = old->StoredName(), freshName = "rebuilt " + stored;
    const ReferencesAsleep asleep(db);
    NativeSavepoint savepoint(db);
    RunNative(db, catalog.SqliteDefinition(changed, freshName));
    auto fresh = std::make_shared<Table>(changed);
    fresh->name = fresh->storedName = freshName;
    CopyRows(old, fresh, executor);
    const bool keepsIdentity = changed.IdentityColumn() >= 0;
    if (keepsIdentity) KeepSequence(*old, freshName, executor);
    RunNative(db, "DROP TABLE " + old->QualifiedName());
    RunNative(db, "ALTER TABLE " + QuoteName(old->file) + '.' + QuoteName(freshName) + " RENAME TO " + QuoteName(stored));
    for (const Index& index : changed.indexes) catalog.CreateNativeIndex(changed, index);
    NativeStatement broken(db, "PRAGMA " + QuoteName(old->file) + ".foreign_key_check(" + QuoteName(stored) + ')');
    const bool isBroken = broken.Step();
    broken.Reset();
    if (isBroken) Fail(kConstraintFailed, {"FOREIGN KEY"});
    catalog.ReplaceTable(*old, std::move(changed));
    savepoint.Release();
}

bool HoldsAll(const SqlType& wide, const SqlType& narrow)
{
    const bool isLonger = wide.length == kMaxLength || (narrow.length != kMaxLength && wide.length >= narrow.length);
    return wide.kind == narrow.kind && isLonger && wide.precision >= narrow.precision && wide.scale == narrow.scale;
}

void AlterColumn(const TablePtr& table, const ColumnDef& definition, Executor& executor)
{
    const int index = table->FindColumn(definition.name);
    if (index < 0) Fail(kUnknownColumn, {definition.name});
    RequireCollation(*table, definition);
    Table changed = *table;
    TableColumn& column = changed.columns[static_cast<size_t>(index)];
    const SqlType old = column.type;
    column.type = definition.type;
    column.nullable = !column.identity && definition.nullable.value_or(true);
    if (!definition.collation.empty()) column.collation = definition.collation;
    const Catalog& catalog = executor.GetCatalog();
    const std::string stored = table->StoredName();
    if (HoldsAll(column.type, old) && catalog.SqliteDefinition(*table, stored) == catalog.SqliteDefinition(changed, stored)) {
        executor.GetCatalog().ReplaceTable(*table, std::move(changed));
    } else {
        Rebuild(table, std::move(changed), executor);
    }
}

void RemoveColumn(Table& table, int dropped)
{
    const auto shift = [&](std::vector<int>& columns, const std::string& user) {
        for (int& column : columns) {
            if (column == dropped) Fail(kHasDependents, {user, table.columns[static_cast<size_t>(dropped)].name});
            column -= column > dropped;
        }
    };
    const TableColumn& column = table.columns[static_cast<size_t>(dropped)];
    if (!column.defaultName.empty()) Fail(kHasDependents, {column.defaultName, column.name});
    for (Index& index : table.indexes) shift(index.columns, index.name);
    for (ForeignKey& key : table.foreignKeys) shift(key.columns, key.name);
    table.columns.erase(table.columns.begin() + dropped);
}

// False if there is no constraint of that name.
bool RemoveConstraint(Table& table, const std::string& name, const Catalog& catalog)
{
    const auto isIt = [&](const auto& constraint) { return SameName(constraint.name, name); };
    const auto index = std::find_if(table.indexes.begin(), table.indexes.end(), [&](const Index& i) { return i.constraint && isIt(i); });
    if (index != table.indexes.end()) {
        catalog.CheckUnreferenced(table, *index);
        table.indexes.erase(index);
        return true;
    }
    for (TableColumn& column : table.columns) {
        if (column.defaultName.empty() || !SameName(column.defaultName, name)) continue;
        column.defaultName.clear();
        column.defaultText.clear();
        return true;
    }
    return std::erase_if(table.foreignKeys, isIt) + std::erase_if(table.checks, isIt) > 0;
}

void CheckPrimaryKey(const Table& table, const ConstraintDef& key)
{
    for (const std::string& name : key.columns) {
        const int column = table.FindColumn(name);
        if (column >= 0 && table.columns[static_cast<size_t>(column)].nullable) Fail(kNullableKey, {name, table.name});
    }
}

}

void AlterTable(const AlterTableStatement& alter, Executor& executor)
{
    Catalog& catalog = executor.GetCatalog();
    const TablePtr table = catalog.FindTable(alter.name);
    if (!table || !table->systemQuery.empty()) Fail(kUnknownObject, {alter.name.Text()});
    Table changed = *table;
    switch (alter.action) {
    case AlterAction::AlterColumn: AlterColumn(table, alter.added.columns.at(0), executor); return;
    case AlterAction::SwitchConstraint:
        if (!alter.enable) Fail(kNotSupported, {"NOCHECK CONSTRAINT"});
        return;
    case AlterAction::SwitchTrigger: {
        std::vector<ObjectName> triggers;
        for (const std::string& name : alter.names) triggers.push_back({alter.name.database, alter.name.schema, name, 0});
        SwitchTriggers(alter.name, triggers, alter.enable, catalog);
        return;
    }
    case AlterAction::Add:
        for (const ColumnDef& column : alter.added.columns) AddColumn(changed, column);
        for (const ConstraintDef& constraint : alter.added.constraints) {
            if (constraint.kind == ConstraintKind::PrimaryKey) CheckPrimaryKey(*table, constraint);
            AddConstraint(changed, constraint);
        }
        catalog.ResolveReferences(changed);
        break;
    case AlterAction::DropColumn:
        for (const std::string& name : alter.names) {
            const int column = changed.FindColumn(name);
            if (column < 0 && !alter.ifExists) Fail(kUnknownColumn, {name});
            if (column >= 0) RemoveColumn(changed, column);
        }
        break;
    case AlterAction::DropConstraint:
        for (const std::string& name : alter.names) {
            if (!RemoveConstraint(changed, name, catalog) && !alter.ifExists) Fail(kCannotDrop, {name});
        }
        break;
    }
    Rebuild(table, std::move(changed), executor);
}

} // namespace sql
