// Runs single statements and expressions of T-SQL on SQLite and keeps what it compiled for them.
#pragma once
#include "sql/emitter.h"
#include "sql/error.h"
#include <functional>

struct sqlite3;
struct sqlite3_stmt;

namespace sql {

// What the whole connection shares between statements: @@ROWCOUNT and its like.
struct ConnectionState {
    int64_t rowCount = 0;
    int error = 0;
    Value identity;
    int spid = 0;
    int fetchStatus = 0;
    int transactionDepth = 0; // @@TRANCOUNT
    int64_t rowLimit = 0; // SET ROWCOUNT
    TablePtr identityInsert; // SET IDENTITY_INSERT .. ON
    std::string hostName, loginName, applicationName, databaseName;
};

// The texts that SQLite runs for one parsed batch, by the plan numbers of its tree. Belongs to the cache entry or module of that batch.
class PlanStore;

class Executor {
public:
    Executor(sqlite3* db, Catalog& catalog, ConnectionState& state);
    ~Executor();

    // SELECT, INSERT, UPDATE, DELETE. Rows and counts are appended to `result`; without one, rows are read and dropped.
    void Run(const Statement& statement, Frame& frame, Result* result);
    // All rows of a query at once: for cursors, table functions and APPLY.
    ResultSet Read(const Query& query, int plan, Frame& frame);
    Value Evaluate(const Expr& expr, Frame& frame, const SqlType* target = nullptr);
    bool IsTrue(const Expr& condition, Frame& frame);

    // SQLite's own text without result, for temporary tables and savepoints; errors are translated.
    void RunNative(const std::string& text);
    // The SqlError for what SQLite has just reported; knows packed errors, constraints, locks, full disks.
    SqlError TranslateError(int sqliteCode) const;

    // Called round every change of a table that has triggers; set by the interpreter.
    struct ChangeHook {
        std::function<void(const Table& table, TriggerEvent event)> before;
        std::function<void(const Table& table, TriggerEvent event, Frame& frame, Result* result)> after; // inside the statement's savepoint
    };
    ChangeHook changes;

    sqlite3* Database() const { return db_; }
    Catalog& GetCatalog() const { return catalog_; }
    ConnectionState& State() const { return state_; }

private:
    struct Compiled;
    Compiled& Compile(int plan, Frame& frame, const std::function<Bound(Binder&)>& bind);

    sqlite3* db_;
    Catalog& catalog_;
    ConnectionState& state_;
    std::unique_ptr<PlanStore> plans_;
};

} // namespace sql
