// The catalogue in memory: finding things, and following what others change.
#include "sql/catalog.h"
#include "sql/catalog_file.h"
#include "sql/parser.h"
#include "sql/system_tables.h"
#include <algorithm>
#include <sqlite3.h>

namespace sql {

int Table::FindColumn(std::string_view column) const
{
    for (size_t i = 0; i < columns.size(); ++i) {
        if (SameName(columns[i].name, column)) return static_cast<int>(i);
    }
    return -1;
}

int Table::IdentityColumn() const
{
    const auto found = std::find_if(columns.begin(), columns.end(), [](const TableColumn& column) { return column.identity; });
    return found == columns.end() ? -1 : static_cast<int>(found - columns.begin());
}

// An identity column wins, even beside a primary key on another column. Otherwise the key must be
// a single ascending integer column: a key on (a, b), on a text or on Id DESC gives -1.
int Table::RowIdColumn() const
{
    const int identity = IdentityColumn();
    const Index* key = PrimaryKey();
    if (identity >= 0 || !key || key->columns.size() != 1) return identity;
    const int column = key->columns[0];
    // An empty `descending` means that the whole index is ascending.
    const bool isAscending = key->descending.empty() || !key->descending[0];
    return isAscending && FamilyOf(columns[static_cast<size_t>(column)].type) == Family::Integer ? column : -1;
}

// Only the first index is looked at, so whoever fills `indexes` must put the primary key there.
// The pointer goes into the vector and lasts only until that changes.
const Index* Table::PrimaryKey() const { return !indexes.empty() && indexes[0].primaryKey ? &indexes[0] : nullptr; }

std::string Table::QualifiedName() const { return QuoteName(file) + '.' + QuoteName(StoredName()); }

const std::shared_ptr<const Batch>& Module::Tree() const
{
    // Parsed at the first call and kept, so a module that is never used costs no parsing.
    if (!tree_) tree_ = ParseBatch(source);
    return tree_;
}

const CreateModuleStatement& Module::Definition() const { return Tree()->statements[0]->As<CreateModuleStatement>(); }

std::string_view ObjectTypeOf(ModuleKind kind)
{
    constexpr std::string_view kTypes[] = {"V", "FN", "IF", "TF", "P", "TR"}; // in the order of ModuleKind
    return kTypes[static_cast<size_t>(kind)];
}

Catalog::Catalog(sqlite3* db)
    : db_(db)
{
    // The main file has to be opened first: everywhere below, files_.front() stands for it.
    Open("main", {});
}
Catalog::~Catalog() = default;

Catalog::File& Catalog::Open(const std::string& file, const std::string& databaseName)
{
    // Each File has its own allocation, so references to it stay valid when the vector grows with
    // a later Attach.
    files_.push_back(std::make_unique<File>(db_, file, databaseName));
    Load(*files_.back());
    return *files_.back();
}

void Catalog::Load(File& file)
{
    file.Load();
    ++generation_;
}

void Catalog::Attach(const std::string& file, const std::string& databaseName) { Open(file, databaseName); }

// From now on FileOf looks for these names in `file` if they are written without a database; with
// one, they are found as before. The file must have been opened by the time such a name is looked
// up, or FileNamed throws.
void Catalog::Redirect(const std::string& file, const std::vector<std::string>& tables)
{
    for (const std::string& table : tables) redirected_[table] = file;
    ++generation_;
}

void Catalog::Refresh()
{
    const bool inTransaction = !sqlite3_get_autocommit(db_);
    if (!inTransaction) {
        // Outside a transaction nothing is left to roll back. Inside one the mark must stay, as
        // AfterRollback decides by it whether to load the files again.
        changedInTransaction_ = false;
        if (temporaryHistory_.size() != temporary_.size()) {
            temporaryHistory_.clear();
            for (const auto& entry : temporary_) temporaryHistory_.push_back(entry.second);
        }
    }
    for (const auto& file : files_) {
        // IsFollowed is asked first, so that the stored version of a file that isn't followed is
        // not even read.
        if (IsFollowed(*file) && file->StoredVersion() != file->version) Load(*file);
    }
}

// Files that others write are looked at when a name is missing (FindTable): looking freezes what a transaction sees of them.
bool Catalog::IsFollowed(const File& file) const
{
    const bool isOthers = sqlite3_db_readonly(db_, file.name.c_str());
    // A writable file is followed at all times, a read-only one only if it is the main file and no
    // transaction is open.
    return !isOthers || (&file == files_.front().get() && sqlite3_get_autocommit(db_));
}

bool Catalog::IsCurrent()
{
    return std::all_of(files_.begin(), files_.end(), [this](const auto& file) {
        // The tests run from left to right: the stored version is read only if the commits have
        // moved since the last look and the file is followed. A file that isn't followed counts as
        // current.
        return file->SeenCommits() == file->commitsAtLook || !IsFollowed(*file) || file->StoredVersion() == file->version;
    });
}

void Catalog::RefreshAndRead()
{
    // Held before Refresh, so the version is compared while the main file is already held. Inside
    // a transaction nothing is held here, yet EndReading calls Release in either case.
    if (sqlite3_get_autocommit(db_)) files_.front()->Hold();
    Refresh();
}

void Catalog::EndReading() { files_.front()->Release(); }

// To be called once SQLite has rolled back, since the temporary tables are read from its schema.
// They are restored in any case; the files are loaded again only after a change, and then all of
// them, without comparing versions.
void Catalog::AfterRollback()
{
    RestoreTemporary();
    if (!changedInTransaction_) return;
    for (const auto& file : files_) Load(*file);
}

// SQLite has undone what was created and dropped in its temporary schema; the names say which of the known tables are there again.
void Catalog::RestoreTemporary()
{
    if (temporaryHistory_.empty()) return;
    temporary_.clear();
    NativeStatement names(db_, "SELECT name FROM temp.sqlite_schema WHERE type='table'");
    while (names.Step()) {
        const std::string stored = names.Text(0);
        for (const TablePtr& table : temporaryHistory_) {
            if (table->storedName == stored) temporary_[table->name] = table;
        }
    }
}

// Compares the file's name exactly, unlike FileOf, which finds a database by SameName. An unknown
// name throws, so callers get a usable reference.
Catalog::File& Catalog::FileNamed(const std::string& name) const
{
    for (const auto& file : files_) {
        if (file->name == name) return *file;
    }
    throw MakeError(kUnknownObject, {name});
}

// Gives nullptr for a schema other than dbo and for an unknown database. So sys.objects has no
// file here, which FindTable relies on to recognise system schemas.
Catalog::File* Catalog::FileOf(const ObjectName& name) const
{
    const bool knownSchema = name.schema.empty() || SameName(name.schema, "dbo");
    if (!knownSchema) return nullptr;
    if (name.database.empty()) {
        const auto redirected = redirected_.find(name.name);
        return redirected == redirected_.end() ? files_.front().get() : &FileNamed(redirected->second);
    }
    for (const auto& file : files_) {
        if (SameName(file->databaseName, name.database)) return file.get();
    }
    return nullptr;
}

std::string Catalog::FileFor(const ObjectName& name) const
{
    const File* file = FileOf(name);
    if (!file) Fail(kUnknownObject, {name.Text()});
    return file->name;
}

void Catalog::SetDatabaseName(const std::string& databaseName) { files_.front()->databaseName = databaseName; }

// Temporary tables are looked up on their own and end the search. For other names the file's own
// tables come before the system tables, so a user's table hides a system table of the same name.
TablePtr Catalog::FindTable(const ObjectName& name) const
{
    if (name.IsTemporary()) {
        const auto found = temporary_.find(name.name);
        return found == temporary_.end() ? nullptr : found->second;
    }
    File* file = FileOf(name);
    if (file) {
        auto found = file->tables.find(name.name);
        // Only a miss in an attached read-only file leads to a look at its version; a table that
        // is already known is returned without one.
        const bool isOthers = found == file->tables.end() && file != files_.front().get() && sqlite3_db_readonly(db_, file->name.c_str());
        if (isOthers && file->StoredVersion() != file->version) {
            file->Load();
            // Searched again, because the iterator from before belongs to the tables as they were
            // before Load.
            found = file->tables.find(name.name);
        }
        if (found != file->tables.end()) return found->second;
    }
    // The same name without its schema, so that FileOf can choose the file by database alone. For
    // sys.objects it sees just objects and gives the main file unless that name is redirected; the
    // system table is then looked up as "sys.objects".
    const ObjectName place{name.database, {}, name.name, 0};
    const bool isSystemSchema = SameName(name.schema, "sys") || SameName(name.schema, "INFORMATION_SCHEMA");
    if (!file && isSystemSchema) file = FileOf(place);
    return file ? file->FindSystemTable(isSystemSchema ? name.schema + '.' + name.name : name.name) : nullptr;
}

ModulePtr Catalog::FindModule(const ObjectName& name) const
{
    const File* file = FileOf(name);
    if (!file) return nullptr;
    const auto found = file->modules.find(name.name);
    return found == file->modules.end() ? nullptr : found->second;
}

std::vector<ModulePtr> Catalog::TriggersOf(const Table& table) const
{
    // Leaves before FileNamed, which throws for a name that is not among the opened files.
    if (table.file == "temp") return {};
    const File& file = FileNamed(table.file);
    const auto found = file.triggers.find(table.name);
    return found == file.triggers.end() ? std::vector<ModulePtr>() : found->second;
}

namespace {

template <typename T> std::vector<T> ValuesOf(const NameMap<T>& map)
{
    std::vector<T> values;
    for (const auto& entry : map) values.push_back(entry.second);
    return values;
}

}

std::vector<TablePtr> Catalog::Tables(const std::string& file) const { return ValuesOf(FileNamed(file).tables); }
std::vector<ModulePtr> Catalog::Modules(const std::string& file) const { return ValuesOf(FileNamed(file).modules); }

// Tables come before modules. A system table doesn't count as a table here, so its name goes on to
// the modules. If nothing is found the result is 0 and *xtype stays as it was.
int64_t Catalog::ObjectId(const ObjectName& name, std::string* xtype) const
{
    const TablePtr table = FindTable(name);
    if (table && table->systemQuery.empty()) {
        if (xtype) *xtype = "U";
        return table->id;
    }
    const ModulePtr module = FindModule(name);
    if (!module) return 0;
    if (xtype) *xtype = ObjectTypeOf(module->kind);
    return module->id;
}

// Searches the files in the order they were opened, tables before modules in each, and the first
// match wins. Temporary tables are not searched; an unknown id gives an empty text.
std::string Catalog::ObjectNameOf(int64_t id) const
{
    for (const auto& file : files_) {
        for (const auto& [name, table] : file->tables) {
            if (table->id == id) return table->name;
        }
        for (const auto& [name, module] : file->modules) {
            if (module->id == id) return module->name;
        }
    }
    return {};
}

std::string Catalog::IndexColumn(const ObjectName& name, int64_t indexId, int64_t place) const
{
    const TablePtr table = FindTable(name);
    if (!table) return {};
    for (size_t i = 0; i < table->indexes.size(); ++i) {
        const std::vector<int>& columns = table->indexes[i].columns;
        // `place` counts from 1. With index columns {2, 0}, place 1 gives the name of table column
        // 2, and places 0 and 3 give an empty text. The range must be checked before the subscript
        // below.
        const bool isPlace = place >= 1 && place <= static_cast<int64_t>(columns.size());
        if (IndexIdOf(*table, i) == indexId && isPlace) return table->columns[columns[place - 1]].name;
    }
    return {};
}

std::string Catalog::Setting(std::string_view name, const std::string& file) const { return FileNamed(file).Setting(name); }
void Catalog::SetSetting(std::string_view name, std::string_view value, const std::string& file)
{
    FileNamed(file).SetSetting(name, value);
}

} // namespace sql
