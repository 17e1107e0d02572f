// What the database holds: tables with their T-SQL types, keys, indexes and the sources of modules. It is stored in the file itself.
#pragma once
#include "sql/ast.h"
#include "sql/names.h"
#include <functional>
#include <memory>

struct sqlite3;

namespace sql {

struct TableColumn {
    std::string name;
    SqlType type;
    bool nullable = true;
    bool identity = false;
    std::string defaultText; // T-SQL; empty = none
    std::string defaultName;
    std::string collation; // empty = CZ; a name that ends in _BIN or _BIN2 = binary
};

struct Index {
    std::string name;
    bool unique = false;
    bool primaryKey = false;
    bool constraint = false; // made by a PRIMARY KEY or UNIQUE of the table
    std::vector<int> columns; // indexes into Table::columns
    std::vector<bool> descending; // beside columns
    std::string whereText; // T-SQL of a filtered index
};

struct ForeignKey {
    std::string name;
    std::vector<int> columns;
    std::string table; // within the same file
    std::vector<std::string> referenced;
    ReferenceAction onDelete = ReferenceAction::NoAction, onUpdate = ReferenceAction::NoAction;
};

struct Check {
    std::string name;
    std::string text; // T-SQL
};

struct Table {
    int64_t id = 0; // object_id
    std::string name; // as created
    std::string file = "main"; // SQLite's name of the attached file; "temp" for #t and @t
    std::string storedName; // in SQLite; differs from name for temporary tables, of which several may have one name
    std::vector<TableColumn> columns;
    std::vector<Index> indexes; // the primary key first, if there is one
    std::vector<ForeignKey> foreignKeys;
    std::vector<Check> checks;
    int64_t identitySeed = 1, identityStep = 1;
    int64_t created = 0; // ms since 1900
    // System tables (sysobjects..): the SQLite query that stands in place of the table. They are read only.
    std::string systemQuery;

    int FindColumn(std::string_view column) const; // -1 = none
    int IdentityColumn() const; // -1 = none
    // The column that SQLite finds rows by without an index: the identity, or a primary key of one whole number. -1 = none
    int RowIdColumn() const;
    const Index* PrimaryKey() const;
    const std::string& StoredName() const { return storedName.empty() ? name : storedName; }
    std::string QualifiedName() const; // "main"."cdOsoba" for SQLite's text
};

inline bool IsFunction(ModuleKind kind) { return kind >= ModuleKind::ScalarFunction && kind <= ModuleKind::TableFunction; }

// A view, function, procedure or trigger. The tree is made on first use.
struct Module {
    int64_t id = 0;
    std::string name;
    std::string file = "main";
    ModuleKind kind = ModuleKind::View;
    std::string source; // CREATE ..
    std::string table; // of a trigger
    bool enabled = true; // trigger
    std::vector<TableColumn> columns; // of a view, for the system tables
    int64_t created = 0;

    const std::shared_ptr<const Batch>& Tree() const; // parsed once
    const CreateModuleStatement& Definition() const;

private:
    mutable std::shared_ptr<const Batch> tree_;
};

using TablePtr = std::shared_ptr<const Table>;
using ModulePtr = std::shared_ptr<const Module>;

// One per connection. Every change is written to the file in the caller's transaction and counts the file's version up; whoever has kept
// something that depends on the schema compares Generation().
class Catalog {
public:
    explicit Catalog(sqlite3* db);
    ~Catalog();
    Catalog(const Catalog&) = delete;
    Catalog& operator=(const Catalog&) = delete;

    // Makes the catalogue's own tables in an empty file. `file` is SQLite's name of it.
    void Initialise(const std::string& file = "main");
    // Makes the tables of an attached file known under `databaseName` (Db.dbo.t).
    void Attach(const std::string& file, const std::string& databaseName);
    void SetDatabaseName(const std::string& databaseName); // of the main file
    // Names of tables that live in the attached `file` although they are addressed without a database name (sessions).
    void Redirect(const std::string& file, const std::vector<std::string>& tables);

    // Reads again what another process has changed. Cheap if nothing has; call it when an outermost batch starts.
    void Refresh();
    // The same for a batch that only reads: it then reads what was looked at, within one lock. Until EndReading.
    void RefreshAndRead();
    void EndReading();
    // Whether the schema is still the one that is known here, for somebody who has just read a file: it costs next to nothing.
    bool IsCurrent();
    // After a rollback (also to a savepoint) and after errors in which SQLite may have rolled back by itself.
    void AfterRollback();
    // Changes with every change of the schema that this connection sees; it never comes back to an old number. Temporary tables don't
    // count: they come and go all the time, so who keeps something about one compares its TablePtr (Plan::localTables).
    uint64_t Generation() const { return generation_; }

    // nullptr = there is none. System tables are found too.
    TablePtr FindTable(const ObjectName& name) const;
    ModulePtr FindModule(const ObjectName& name) const;
    std::vector<ModulePtr> TriggersOf(const Table& table) const; // enabled ones, by name
    std::vector<TablePtr> Tables(const std::string& file = "main") const; // of users, by name
    std::vector<ModulePtr> Modules(const std::string& file = "main") const;
    // The id of any object, with "U", "V", "P", "FN", "IF", "TF", "TR" in xtype; 0 = none
    int64_t ObjectId(const ObjectName& name, std::string* xtype = nullptr) const;
    std::string ObjectNameOf(int64_t id) const; // "" = none

    // Creates table, keys and indexes in SQLite and here. #t becomes known by name; @t and a trigger's rows (any name with file "temp")
    // only through the TablePtr. `table` needs no id. Raises 2714.
    TablePtr CreateTable(Table table);
    void DropTable(const Table& table);
    void DropTable(const ObjectName& name); // raises 3701
    int64_t NewestTemporary() const { return lastTemporaryId_; }
    void DropTemporarySince(int64_t newest); // those #t that were created after that one
    void CreateIndex(const ObjectName& table, Index index);
    void DropIndex(const ObjectName& table, std::string_view index);
    // SQLite's name of the file where an object of that name belongs; raises 208 for an unknown database.
    std::string FileFor(const ObjectName& name) const;
    // Makes what SQLite needs for an index beside the table's definition; a table that was rebuilt needs it again.
    void CreateNativeIndex(const Table& table, const Index& index) const;
    // Completes the table's REFERENCES and refuses those that lead to no key. Temporary tables have none, as in T-SQL.
    void ResolveReferences(Table& table) const;
    void CheckUnreferenced(const Table& table, const Index& key) const; // raises 5074
    // Replaces what is known about a table after its SQLite side was changed (ALTER TABLE).
    TablePtr ReplaceTable(const Table& old, Table changed);
    void SaveModule(Module module, bool mayExist);
    void DropModule(const ObjectName& name, ModuleKind kind);
    void EnableTrigger(const ObjectName& name, bool enabled);

    // Turns the T-SQL of a CHECK or filtered index into SQLite's text; the binder's side sets it.
    std::function<std::string(const Table&, const std::string& text)> translate;

    // CREATE TABLE for SQLite: STRICT, with keys and references, under `name`. Used to rebuild tables as well.
    std::string SqliteDefinition(const Table& table, const std::string& name) const;

    // Small values that are kept in the file: version of the collation, hashes of scripts...
    std::string Setting(std::string_view name, const std::string& file = "main") const;
    void SetSetting(std::string_view name, std::string_view value, const std::string& file = "main");

    // INDEX_COL: the key column `place` (from 1) of the index that sysindexes numbers `indexId`; "" = none
    std::string IndexColumn(const ObjectName& table, int64_t indexId, int64_t place) const;

private:
    struct File;
    File* FileOf(const ObjectName& name) const; // where an object of that name belongs; nullptr = unknown database
    File& FileNamed(const std::string& file) const;
    File& Open(const std::string& file, const std::string& databaseName);
    void Load(File& file);
    void Changed(File& file);
    bool IsFollowed(const File& file) const;
    void CheckFree(const ObjectName& name) const;
    std::string SqliteIndex(const Table& table, const Index& index) const;
    std::string SqliteIndexOfNulls(const Table& table, const Index& index) const;
    void CreateNative(const Table& table);
    TablePtr CreateTemporary(Table table);
    void RestoreTemporary();

    sqlite3* db_;
    std::vector<std::unique_ptr<File>> files_;
    NameMap<std::string> redirected_; // table -> file
    uint64_t generation_ = 1;
    bool changedInTransaction_ = false;
    // Temporary tables live in memory alone: by name, and all that existed since the transaction began, for a rollback.
    NameMap<TablePtr> temporary_;
    std::vector<TablePtr> temporaryHistory_;
    int64_t lastTemporaryId_ = 0;
};

// The catalogue's description of CREATE TABLE; names keys that have none as T-SQL does (PK__table).
Table DescribeTable(const ObjectName& name, const TableDef& definition);
// Its parts, for ALTER TABLE .. ADD.
void AddColumn(Table& table, const ColumnDef& definition);
void CheckKey(const Table& table, const std::vector<int>& columns); // raises 1919 for varchar(max) and the like
void RequireCollation(const Table& table, const ColumnDef& definition); // raises 40007 for a text of #t that has none
void AddConstraint(Table& table, const ConstraintDef& constraint);

} // namespace sql
