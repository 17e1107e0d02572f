// One database file as the catalogue knows it, and how that is kept in the file's own tables. For catalog*.cpp only.
#pragma once
#include "sql/catalog.h"
#include "sql/native.h"

namespace sql {

struct Catalog::File {
    File(sqlite3* database, std::string fileName, std::string nameForUsers);

    int64_t StoredVersion(); // counts every change, whoever makes it
    unsigned SeenCommits() const; // changes if the last statement that read the file found anything new in it
    void Hold(); // keeps a lock for reading until Release
    void Release();
    void Load();
    void CreateStorage();
    int64_t NextId() const;
    TablePtr FindSystemTable(const std::string& systemName);

    // These write to the file alone; Load or the caller keeps the maps in step.
    void Write(const Table& table);
    void Write(const Module& module);
    void Erase(int64_t id);
    void CountUp();

    std::string Setting(std::string_view setting) const;
    void SetSetting(std::string_view setting, std::string_view value);

    sqlite3* db;
    const std::string name; // SQLite's
    std::string databaseName; // as users call it
    int64_t version = -1;
    unsigned commitsAtLook = 0; // SeenCommits() when the version was read
    NameMap<TablePtr> tables;
    NameMap<ModulePtr> modules;
    NameMap<std::vector<ModulePtr>> triggers; // enabled ones, by their table
    NameMap<TablePtr> systemTables; // those asked for

private:
    std::string In(std::string_view text) const; // $ in `text` becomes this file
    bool HasStorage() const;
    void LoadTables();
    void LoadColumns(std::map<int64_t, Table>& loaded, std::map<int64_t, std::vector<TableColumn>>& ofViews);
    void LoadKeys(std::map<int64_t, Table>& loaded);
    void WriteColumns(int64_t id, const std::vector<TableColumn>& columns);

    std::unique_ptr<NativeStatement> versionQuery_;
    std::unique_ptr<NativeStatement> holdQuery_;
};

std::string_view ObjectTypeOf(ModuleKind kind); // "V", "FN"..
// The number of an index in sysindexes: 1 is the primary key.
int64_t IndexIdOf(const Table& table, size_t index);

} // namespace sql
