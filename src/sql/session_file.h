// Opening and making database files.
#pragma once
#include "sql/session.h"

struct sqlite3;

namespace sql {

struct CloseDatabase {
    void operator()(sqlite3* db) const;
};
using DatabaseHandle = std::unique_ptr<sqlite3, CloseDatabase>;

// A connection with the engine's functions and settings; the live file is attached as "live".
DatabaseHandle OpenFiles(const SessionOptions& options);
void AttachFile(sqlite3* db, const std::string& path, const std::string& name, bool readOnly);

// Refuses files on a network file system: there several machines would destroy them.
void CheckFileSystem(const std::string& path);
// Makes an empty file that only its owner, or also `group`, can read.
void CreateFile(const std::string& path, const std::string& group);

// A file in the making: gone at the end with what SQLite has put beside it, unless it was renamed.
struct FreshFile {
    const std::string path;
    ~FreshFile();
};

// Makes an empty file or a copy a database of its own, with a log.
void BeginFile(const std::string& path);
bool IsFile(const std::string& path);
[[noreturn]] void FailOnFile(const std::string& path); // by errno

constexpr const char* kLiveFile = "live";

} // namespace sql
