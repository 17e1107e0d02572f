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
    bool abortsTransaction = false; // SET XACT_ABORT ON
    int64_t cursorRows = 0;
    Value currentRow; // the rowid that WHERE CURRENT OF means
    std::string hostName, loginName, applicationName, databaseName;
};

// The texts that SQLite runs for one parsed batch, by the plan numbers of its tree. Belongs to the cache entry or module of that batch.
class PlanStore;
struct CompiledPlan;
using CompiledPtr = std::shared_ptr<CompiledPlan>;

// Procedures, texts of EXEC and those with parameters: what they SET and the #t that they create end with them.
class CallScope {
public:
    CallScope(Catalog& catalog, ConnectionState& state);
    ~CallScope();
    CallScope(const CallScope&) = delete;
    CallScope& operator=(const CallScope&) = delete;

private:
    Catalog& catalog_;
    ConnectionState& state_;
    const TablePtr identityInsert_;
    const int64_t newestTemporary_;
};

class Executor {
public:
    Executor(sqlite3* db, Catalog& catalog, ConnectionState& state);
    ~Executor();

    // SELECT, INSERT, UPDATE, DELETE. Rows and counts are appended to `result`; without one, rows are read and dropped.
    void Run(const Statement& statement, Frame& frame, Result* result);
    // All rows of a cursor's query at once, as Binder::BindCursor describes them.
    ResultSet ReadCursor(const Query& query, int plan, Frame& frame);
    Value Evaluate(const Expr& expr, Frame& frame, const SqlType* target = nullptr);
    bool IsTrue(const Expr& condition, Frame& frame);
    void SetVariable(const SetVariableStatement& set, Frame& frame);
    // Whether the batch is one SELECT with a plan that can run before the catalogue was looked at: it reads the main file, so what others
    // have changed there shows afterwards, and it may run twice.
    bool CanReadAtOnce(const Batch& batch) const;
    // The columns that a query would give.
    std::vector<ResultColumn> Describe(const Query& query, const Frame& frame) const;

    // Gives `frame`, whose batch is set, its plans and its declared variables.
    void Enter(Frame& frame);
    // Lets go of what was compiled for batches that nobody holds any more.
    void ForgetOldPlans();

    // SQLite's own text without result, for temporary tables and savepoints; errors are translated.
    void RunNative(const std::string& text);
    // The SqlError for what SQLite has just reported; knows packed errors, constraints, locks, full disks.

    // Called round every change that starts triggers; set by these.
    struct ChangeHook {
        std::function<bool(const TablePtr& table, TriggerEvent event)> concern; // whether such a change starts any
        std::function<void(const TablePtr& table, TriggerEvent event, const std::vector<int>& columns)> before; // columns that UPDATE sets
        std::function<void(Frame& frame, Result* result)> after; // inside the statement's savepoint
        std::function<void()> finished; // also after an error
    };
    ChangeHook changes;
    // Makes known to SQLite what a text calls, before it is prepared; set by the interpreter.
    std::function<void(const Plan& plan)> beforePreparing;
    // Makes table variables again that went with a change; set by the interpreter.
    std::function<void()> renewLocalTables;
    // Called now and then by programs that loop; raises if they have to stop. Set by the session.
    std::function<void()> onPause;

    sqlite3* Database() const { return db_; }
    Catalog& GetCatalog() const { return catalog_; }
    ConnectionState& State() const { return state_; }

private:
    using Bind = std::function<Bound(Binder&)>;
    CompiledPtr Compile(int plan, Frame& frame, const Bind& bind, const SqlType* target = nullptr);
    ResultSet ReadRows(const CompiledPtr& compiled, Frame& frame, StoredRows* stored = nullptr);
    Value ReadValue(const CompiledPtr& compiled, Frame& frame);
    void AssignVariables(const CompiledPtr& compiled, Frame& frame);
    void SelectInto(const CompiledPtr& compiled, Frame& frame);
    void ChangeWithTriggers(const CompiledPtr& compiled, Frame& frame, Result* result);
    ResultSet ChangeRows(const CompiledPtr& compiled, Frame& frame);
    void KeepOutput(const Table& table, const ResultSet& rows);
    void CheckIdentity(const Plan& plan) const;

    sqlite3* db_;
    Catalog& catalog_;
    ConnectionState& state_;
    std::unique_ptr<PlanStore> plans_;
    Frame* accumulating_ = nullptr; // whose variables t_variable gives
};

} // namespace sql
