// Talking to SQLite itself: prepared statements that raise SqlError. For the engine's inside only.
#pragma once
#include "sql/error.h"
#include "sql/value.h"
#include <functional>

struct sqlite3;
struct sqlite3_stmt;

namespace sql {

class NativeStatement {
public:
    NativeStatement(sqlite3* db, std::string_view text);
    ~NativeStatement();
    NativeStatement(const NativeStatement&) = delete;
    NativeStatement& operator=(const NativeStatement&) = delete;

    void Bind(int index, const Value& value); // from 1; texts are copied
    template <typename... Values> NativeStatement& BindAll(const Values&... values)
    {
        int index = 0;
        (Bind(++index, Value(values)), ...);
        return *this;
    }
    bool Step(); // false at the end, which also resets it
    void Run(); // to the end
    void Reset();

    int ColumnCount() const;
    Value Column(int index) const; // from 0
    int64_t Integer(int index) const;
    std::string Text(int index) const; // "" for NULL

    sqlite3_stmt* Handle() const { return statement_; }

    std::function<void()> beforeAgain; // a change that a called function ended starts again: what went with it is made anew

private:
    int StepAgain(int code, bool wasInTransaction);
    sqlite3* db_;
    sqlite3_stmt* statement_ = nullptr;
    bool isRunning_ = false; // has answered a row
};

// All or nothing for the statements in its scope, in or outside a transaction: undone unless Release is reached.
class NativeSavepoint {
public:
    explicit NativeSavepoint(sqlite3* db);
    ~NativeSavepoint();
    NativeSavepoint(const NativeSavepoint&) = delete;
    NativeSavepoint& operator=(const NativeSavepoint&) = delete;
    void Release();

private:
    sqlite3* db_;
    bool open_ = true;
};

// Any number of statements without parameters.
void RunNative(sqlite3* db, const std::string& text);

// The SqlError for what SQLite has just reported: packed errors, constraints, locks, full disks.
SqlError NativeError(sqlite3* db, int code);

} // namespace sql
