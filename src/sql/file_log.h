// Whether a database file and the log beside it belong together. SQLite applies every log that it finds: beside a copy that was put back,
// the log of another state would mix two states of the company.
//
// Each transaction counts on in the file's head, and page 1 takes that number into the log. So a log fits a file that has one of the
// states between the log's beginning and its end. The count begins at random, so that no two databases meet.
#pragma once
#include <string>

struct sqlite3;

namespace sql {

// Before a file is opened: raises kFileError if its log is that of another one.
void CheckLog(const std::string& path);

// In a transaction: raises kFileError if a file that it writes to was deleted, renamed or replaced behind the program's back.
void CheckWrittenFiles(sqlite3* db);
void CountTransaction(sqlite3* db); // right before its end
void BeginCount(sqlite3* db); // of a new file or copy

// Before a connection is closed: the last one writes the log into the file and removes it. Not into a file that it doesn't belong to.
void KeepForeignLogs(sqlite3* db);

} // namespace sql
