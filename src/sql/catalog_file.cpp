/*
 * Keeps the catalogue of one SQLite database in tables inside that database and rebuilds it in
 * memory from them. Load gathers the rows by object id, joins columns, keys and checks to their
 * owners and then publishes tables, modules and triggers by name. Write and Erase go the other way
 * and touch only the rows, so the maps stay as they are until Load runs or the caller changes
 * them. SQLite's user_version is the change counter: CountUp raises it, and the version field
 * holds the count last loaded or written. CreateStorage has to come before the first write.
 */
#include "sql/catalog_file.h"
#include "sql/names.h"
#include "sql/system_tables.h"
#include <algorithm>
#include <sqlite3.h>

namespace sql {

namespace {

// The inserts further down give their values by place, without column names, so the order of
// columns here must match those lists. In fills in the file for each $.
constexpr std::string_view kStorage = R"(
CREATE TABLE $.sql_objects(id INTEGER PRIMARY KEY, name TEXT COLLATE CZ, xtype TEXT COLLATE CZ, parent INTEGER, created INTEGER,
  source TEXT, is_enabled INTEGER, identity_seed INTEGER, identity_step INTEGER) STRICT;
CREATE TABLE $.sql_columns(object INTEGER, position INTEGER, name TEXT COLLATE CZ, type TEXT COLLATE CZ, length INTEGER, precision INTEGER,
  scale INTEGER, is_nullable INTEGER, is_identity INTEGER, default_text TEXT, default_name TEXT, collation TEXT,
  PRIMARY KEY(object, position)) STRICT, WITHOUT ROWID;
CREATE TABLE $.sql_indexes(object INTEGER, position INTEGER, indid INTEGER, name TEXT COLLATE CZ, is_unique INTEGER, is_key INTEGER,
  is_constraint INTEGER, where_text TEXT, PRIMARY KEY(object, position)) STRICT, WITHOUT ROWID;
CREATE TABLE $.sql_index_columns(object INTEGER, indid INTEGER, position INTEGER, column INTEGER, is_descending INTEGER,
  PRIMARY KEY(object, indid, position)) STRICT, WITHOUT ROWID;
CREATE TABLE $.sql_references(object INTEGER, key INTEGER, position INTEGER, name TEXT COLLATE CZ, column INTEGER, target TEXT COLLATE CZ,
  target_column TEXT COLLATE CZ, on_delete INTEGER, on_update INTEGER, PRIMARY KEY(object, key, position)) STRICT, WITHOUT ROWID;
CREATE TABLE $.sql_checks(object INTEGER, position INTEGER, name TEXT COLLATE CZ, text TEXT, PRIMARY KEY(object, position)) STRICT,
  WITHOUT ROWID;
CREATE TABLE $.sql_settings(name TEXT PRIMARY KEY, value TEXT) STRICT, WITHOUT ROWID;
)";

constexpr int64_t kFirstId = 1000;

// What INFORMATION_SCHEMA.COLUMNS shows as precision of numbers without one.
int ShownPrecision(const SqlType& type)
{
    switch (type.kind) {
    case Kind::TinyInt: return 3;
    case Kind::SmallInt: return 5;
    case Kind::Int: return 10;
    case Kind::BigInt: return 19;
    case Kind::Real: return 24;
    case Kind::Float: return 53;
    default: return type.precision;
    }
}

// Only types that have a length of their own take the stored one, and only Decimal takes precision
// and scale. For an int the table holds the 10 from ShownPrecision, which is there to be shown and
// must not get into the type.
SqlType StoredType(const std::string& name, int64_t length, int64_t precision, int64_t scale)
{
    SqlType type = TypeByName(name);
    if (type.length) type.length = static_cast<int>(length);
    if (type.kind == Kind::Decimal) {
        type.precision = static_cast<int>(precision);
        type.scale = static_cast<int>(scale);
    }
    return type;
}

// Goes up the enum from View until the stored code matches. Trigger ends the search, so a code
// that fits no kind comes back as Trigger, and the kinds must lie between these two without gaps.
ModuleKind ModuleKindOf(std::string_view xtype)
{
    ModuleKind kind = ModuleKind::View;
    while (ObjectTypeOf(kind) != xtype && kind != ModuleKind::Trigger) kind = static_cast<ModuleKind>(static_cast<int>(kind) + 1);
    return kind;
}

}

// With a primary key the positions 0, 1, 2 give 1, 2, 3; without one they give 2, 3, 4, so that 1
// stays free.
int64_t IndexIdOf(const Table& table, size_t index) { return static_cast<int64_t>(index) + (table.PrimaryKey() ? 1 : 2); }

Catalog::File::File(sqlite3* database, std::string fileName, std::string nameForUsers)
    : db(database)
    , name(std::move(fileName))
    , databaseName(std::move(nameForUsers))
{
    // Prepared once and kept, because StoredVersion runs it again at every look.
    versionQuery_ = std::make_unique<NativeStatement>(db, "PRAGMA " + QuoteName(name) + ".user_version");
}

std::string Catalog::File::In(std::string_view text) const { return WithFile(text, name); }

int64_t Catalog::File::StoredVersion()
{
    const int64_t stored = versionQuery_->Step() ? versionQuery_->Integer(0) : 0;
    versionQuery_->Reset();
    // Asked only after the query, whose read makes SQLite notice commits of others. Asked earlier,
    // the number would belong to an older look than the version.
    commitsAtLook = SeenCommits();
    return stored;
}

// The number means something only when compared with an earlier one from the same connection; it
// is not a count of changes.
unsigned Catalog::File::SeenCommits() const
{
    unsigned count = 0;
    sqlite3_file_control(db, name.c_str(), SQLITE_FCNTL_DATA_VERSION, &count);
    return count;
}

// A statement that has given a row keeps its lock until it is reset.
void Catalog::File::Hold()
{
    // This needs a statement of its own: StoredVersion resets versionQuery_ and would let go of
    // the lock.
    if (!holdQuery_) holdQuery_ = std::make_unique<NativeStatement>(db, "PRAGMA " + QuoteName(name) + ".user_version");
    // A second Hold without a Release between them would step past the only row, which ends the
    // read and the lock with it.
    holdQuery_->Step();
}

void Catalog::File::Release()
{
    if (holdQuery_) holdQuery_->Reset();
}

// Starts from the count in the file, since the version field may be behind if another connection
// has written. Reading and writing are two statements, so one write transaction has to cover both
// where others may write too.
void Catalog::File::CountUp()
{
    version = StoredVersion() + 1;
    RunNative(db, "PRAGMA " + QuoteName(name) + ".user_version=" + std::to_string(version));
}

bool Catalog::File::HasStorage() const
{
    // CreateStorage makes the tables together, so finding sql_objects stands for all of them.
    NativeStatement query(db, In("SELECT 1 FROM $.sqlite_schema WHERE name='sql_objects'"));
    return query.Step();
}

void Catalog::File::CreateStorage()
{
    // Calling it again changes nothing, not even the count.
    if (HasStorage()) return;
    RunNative(db, In(kStorage));
    CountUp();
}

int64_t Catalog::File::NextId() const
{
    // For an empty table max(id) is NULL, which reads as 0, so the first object gets 1000. After
    // 1007 comes 1008, but once the object with the highest id is erased, that id is given out
    // again.
    NativeStatement query(db, In("SELECT max(id) FROM $.sql_objects"));
    query.Step();
    return std::max(kFirstId, query.Integer(0) + 1);
}

TablePtr Catalog::File::FindSystemTable(const std::string& systemName)
{
    const auto found = systemTables.find(systemName);
    if (found != systemTables.end()) return found->second;
    const TablePtr table = SystemTable(systemName, name);
    // A null result is not remembered, so the next call for that name asks SystemTable again.
    if (table) systemTables[systemName] = table;
    return table;
}

void Catalog::File::Load()
{
    // Read before the rows: a change that slips in between leaves the version too low rather than
    // too high, so a later comparison still shows it.
    version = StoredVersion();
    tables.clear();
    modules.clear();
    triggers.clear();
    // Without storage the catalogue is simply empty. The systemTables map is kept, since it is
    // built from names and not from these rows.
    if (HasStorage()) LoadTables();
}

void Catalog::File::LoadTables()
{
    // Tables are first collected as plain values by id, because their columns and keys come from
    // later queries and the published ones are const.
    std::map<int64_t, Table> loaded;
    std::map<int64_t, std::shared_ptr<Module>> loadedModules;
    std::map<int64_t, int64_t> parents;
    NativeStatement objects(
        db, In("SELECT id, name, xtype, parent, created, source, is_enabled, identity_seed, identity_step FROM $.sql_objects"));
    while (objects.Step()) {
        const int64_t id = objects.Integer(0);
        if (objects.Text(2) == "U") {
            Table& table = loaded[id];
            table.id = id;
            table.name = objects.Text(1);
            table.file = name;
            table.created = objects.Integer(4);
            table.identitySeed = objects.Integer(7);
            table.identityStep = objects.Integer(8);
            continue;
        }
        auto module = std::make_shared<Module>();
        module->id = id;
        module->name = objects.Text(1);
        module->file = name;
        module->kind = ModuleKindOf(objects.Text(2));
        module->created = objects.Integer(4);
        module->source = objects.Text(5);
        module->enabled = objects.Integer(6) != 0;
        // The row of the parent may come later, so only its id is noted and the name is looked up
        // after the loop.
        parents[id] = objects.Integer(3);
        loadedModules[id] = module;
    }

    std::map<int64_t, std::vector<TableColumn>> ofViews;
    LoadColumns(loaded, ofViews);
    LoadKeys(loaded);
    // Has to run before the loop that moves the tables away, as it takes their names. A parent
    // that is 0 or not found leaves the module's table name empty.
    for (auto& [id, module] : loadedModules) {
        const auto table = loaded.find(parents[id]);
        if (table != loaded.end()) module->table = table->second.name;
        module->columns = std::move(ofViews[id]);
        modules[module->name] = module;
    }
    for (const auto& [moduleName, module] : modules) {
        // A disabled trigger stays in modules but gets no entry here, so whoever goes by triggers
        // does not meet it.
        if (module->kind == ModuleKind::Trigger && module->enabled) triggers[module->table].push_back(module);
    }
    for (auto& [id, table] : loaded) {
        const auto shared = std::make_shared<const Table>(std::move(table));
        tables[shared->name] = shared;
    }
}

// Columns of tables and modules share one stored table. Those whose object is not among the loaded
// tables go to ofViews under its id. The rows come ordered by position, so appending restores the
// column order.
void Catalog::File::LoadColumns(std::map<int64_t, Table>& loaded, std::map<int64_t, std::vector<TableColumn>>& ofViews)
{
    NativeStatement query(db,
        In("SELECT object, name, type, length, precision, scale, is_nullable, is_identity, default_text, default_name, collation"
           " FROM $.sql_columns ORDER BY object, position"));
    while (query.Step()) {
        TableColumn column;
        column.name = query.Text(1);
        column.type = StoredType(query.Text(2), query.Integer(3), query.Integer(4), query.Integer(5));
        column.nullable = query.Integer(6) != 0;
        column.identity = query.Integer(7) != 0;
        column.defaultText = query.Text(8);
        column.defaultName = query.Text(9);
        column.collation = query.Text(10);
        const auto table = loaded.find(query.Integer(0));
        (table == loaded.end() ? ofViews[query.Integer(0)] : table->second.columns).push_back(std::move(column));
    }
}

// The index and reference queries give one row per key column, sorted by owner and key. A row
// whose position is not below the list's size starts a new entry, others extend the last one. For
// a two-column index at position 0, the first row finds size 0 and appends; the second finds size
// 1 and adds only its column. This needs positions that start at 0 and have no gaps, as Write
// numbers them.
void Catalog::File::LoadKeys(std::map<int64_t, Table>& loaded)
{
    NativeStatement indexes(db,
        In("SELECT i.object, i.position, i.name, i.is_unique, i.is_key, i.is_constraint, i.where_text, c.column, c.is_descending"
           " FROM $.sql_indexes i JOIN $.sql_index_columns c ON c.object=i.object AND c.indid=i.indid"
           " ORDER BY i.object, i.position, c.position"));
    while (indexes.Step()) {
        std::vector<Index>& list = loaded[indexes.Integer(0)].indexes;
        if (static_cast<int64_t>(list.size()) <= indexes.Integer(1)) {
            list.push_back(
                {indexes.Text(2), indexes.Integer(3) != 0, indexes.Integer(4) != 0, indexes.Integer(5) != 0, {}, {}, indexes.Text(6)});
        }
        list.back().columns.push_back(static_cast<int>(indexes.Integer(7)));
        list.back().descending.push_back(indexes.Integer(8) != 0);
    }
    NativeStatement references(db,
        In("SELECT object, key, name, column, target, target_column, on_delete, on_update FROM $.sql_references"
           " ORDER BY object, key, position"));
    while (references.Step()) {
        std::vector<ForeignKey>& list = loaded[references.Integer(0)].foreignKeys;
        if (static_cast<int64_t>(list.size()) <= references.Integer(1)) {
            list.push_back({references.Text(2), {}, references.Text(4), {}, static_cast<ReferenceAction>(references.Integer(6)),
                static_cast<ReferenceAction>(references.Integer(7))});
        }
        list.back().columns.push_back(static_cast<int>(references.Integer(3)));
        list.back().referenced.push_back(references.Text(5));
    }
    NativeStatement checks(db, In("SELECT object, name, text FROM $.sql_checks ORDER BY object, position"));
    while (checks.Step()) loaded[checks.Integer(0)].checks.push_back({checks.Text(1), checks.Text(2)});
}

// Positions start at 1 here, while indexes and references start at 0. The type goes in by name,
// which StoredType turns back into a kind.
void Catalog::File::WriteColumns(int64_t id, const std::vector<TableColumn>& columns)
{
    NativeStatement insert(db, In("INSERT INTO $.sql_columns VALUES(?,?,?,?,?,?,?,?,?,?,?,?)"));
    int position = 0;
    for (const TableColumn& column : columns) {
        const SqlType& type = column.type;
        insert
            .BindAll(id, ++position, column.name, TypeName(type.kind), type.length, ShownPrecision(type), type.scale, int{column.nullable},
                int{column.identity}, column.defaultText, column.defaultName, column.collation)
            .Run();
    }
}

// Only inserts, and the id is a primary key, so a table that is to be written anew must be erased
// first. The fixed values stand for type U, no parent, no source and enabled.
void Catalog::File::Write(const Table& table)
{
    NativeStatement(db, In("INSERT INTO $.sql_objects VALUES(?,?,'U',0,?,'',1,?,?)"))
        .BindAll(table.id, table.name, table.created, table.identitySeed, table.identityStep)
        .Run();
    WriteColumns(table.id, table.columns);

    NativeStatement insertIndex(db, In("INSERT INTO $.sql_indexes VALUES(?,?,?,?,?,?,?,?)"));
    NativeStatement insertColumn(db, In("INSERT INTO $.sql_index_columns VALUES(?,?,?,?,?)"));
    for (size_t i = 0; i < table.indexes.size(); ++i) {
        const Index& index = table.indexes[i];
        // LoadKeys joins an index to its columns by this number and not by the position, so both
        // inserts must use the same one.
        const int64_t indid = IndexIdOf(table, i);
        insertIndex
            .BindAll(table.id, static_cast<int64_t>(i), indid, index.name, int{index.unique}, int{index.primaryKey}, int{index.constraint},
                index.whereText)
            .Run();
        // The descending list must be as long as the list of columns.
        for (size_t c = 0; c < index.columns.size(); ++c) {
            insertColumn.BindAll(table.id, indid, static_cast<int64_t>(c), index.columns[c], int{index.descending[c]}).Run();
        }
    }
    NativeStatement insertReference(db, In("INSERT INTO $.sql_references VALUES(?,?,?,?,?,?,?,?,?)"));
    for (size_t k = 0; k < table.foreignKeys.size(); ++k) {
        const ForeignKey& key = table.foreignKeys[k];
        // A foreign key over two columns becomes two rows that repeat name, target and actions;
        // LoadKeys takes these from the first. The referenced columns must match the key's own
        // columns in number and order.
        for (size_t c = 0; c < key.columns.size(); ++c) {
            insertReference
                .BindAll(table.id, static_cast<int64_t>(k), static_cast<int64_t>(c), key.name, key.columns[c], key.table, key.referenced[c],
                    static_cast<int>(key.onDelete), static_cast<int>(key.onUpdate))
                .Run();
        }
    }
    NativeStatement insertCheck(db, In("INSERT INTO $.sql_checks VALUES(?,?,?,?)"));
    int position = 0;
    for (const Check& check : table.checks) insertCheck.BindAll(table.id, ++position, check.name, check.text).Run();
}

void Catalog::File::Write(const Module& module)
{
    // The parent is found in the map in memory, so the table must be there already. If it is not,
    // 0 is stored and the module has no table after the next Load.
    const auto table = tables.find(module.table);
    NativeStatement(db, In("INSERT INTO $.sql_objects VALUES(?,?,?,?,?,?,?,0,0)"))
        .BindAll(module.id, module.name, ObjectTypeOf(module.kind), table == tables.end() ? 0 : table->second->id, module.created,
            module.source, int{module.enabled})
        .Run();
    WriteColumns(module.id, module.columns);
}

// The storage declares no foreign keys, so dependent rows are removed one table at a time. Rows
// left behind would attach themselves to the next object that gets this id from NextId.
void Catalog::File::Erase(int64_t id)
{
    for (const char* table : {"sql_columns", "sql_indexes", "sql_index_columns", "sql_references", "sql_checks"}) {
        NativeStatement(db, In("DELETE FROM $." + std::string(table) + " WHERE object=?")).BindAll(id).Run();
    }
    NativeStatement(db, In("DELETE FROM $.sql_objects WHERE id=?")).BindAll(id).Run();
}

// Empty text comes back for a missing storage, a missing setting and a setting stored as empty
// alike.
std::string Catalog::File::Setting(std::string_view setting) const
{
    if (!HasStorage()) return {};
    NativeStatement query(db, In("SELECT value FROM $.sql_settings WHERE name=?"));
    query.BindAll(setting);
    return query.Step() ? query.Text(0) : std::string();
}

// Replaces an earlier value of the same name. Unlike Setting it does not look for the storage,
// which must exist.
void Catalog::File::SetSetting(std::string_view setting, std::string_view value)
{
    NativeStatement(db, In("INSERT OR REPLACE INTO $.sql_settings VALUES(?,?)")).BindAll(setting, value).Run();
}

} // namespace sql
