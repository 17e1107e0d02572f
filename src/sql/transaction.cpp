#include "sql/transaction.h"
#include "sql/file_log.h"
#include "sql/names.h"
#include "sql/native.h"
#include <sqlite3.h>

namespace sql {

namespace {

std::string LevelName(int level) { return "level " + std::to_string(level); }

// Takes the write lock at once: a transaction that reads first and writes later fails as soon as somebody else has committed in between.
// BEGIN IMMEDIATE would do that, but it also freezes what is seen of the files that are only read: other sessions' heartbeats would stop.
void BeginWriting(sqlite3* db)
{
    std::string text = "BEGIN";
    for (int i = 0; const char* name = sqlite3_db_name(db, i); ++i) {
        const bool isWritten = std::string_view(name) != "temp" && !sqlite3_db_readonly(db, name);
        if (isWritten) text += "; DELETE FROM " + QuoteName(name) + ".sql_settings WHERE name=''";
    }
    try {
        RunNative(db, text);
        CheckWrittenFiles(db);
    } catch (const SqlError&) {
        if (!sqlite3_get_autocommit(db)) sqlite3_exec(db, "ROLLBACK", nullptr, nullptr, nullptr);
        throw;
    }
}

void CommitWriting(sqlite3* db)
{
    CheckWrittenFiles(db);
    CountTransaction(db);
    RunNative(db, "COMMIT");
}

}

int TransactionControl::Depth() const { return IsLost() ? 0 : executor_.State().transactionDepth; }
bool TransactionControl::IsLost() const { return executor_.State().transactionDepth > 0 && sqlite3_get_autocommit(executor_.Database()); }

void TransactionControl::Begin()
{
    if (IsLost()) Fail(kTransactionLost);
    if (executor_.State().transactionDepth == 0) {
        BeginWriting(executor_.Database());
        executor_.State().transactionDepth = 1;
        executor_.GetCatalog().Refresh(); // from now on nobody else can change the schema
        return;
    }
    ++executor_.State().transactionDepth;
}

void TransactionControl::Commit()
{
    int& depth = executor_.State().transactionDepth;
    if (IsLost()) Fail(kTransactionLost);
    if (depth == 0) Fail(kNoTransaction);
    if (depth == 1) {
        CommitWriting(executor_.Database()); // if it fails, the transaction is still there to be rolled back
        Finish();
    } else {
        --depth;
    }
}

void TransactionControl::Finish()
{
    executor_.State().transactionDepth = 0;
    savepoints_.clear();
}

std::vector<std::string>::iterator TransactionControl::FindSavepoint(const std::string& name)
{
    for (auto savepoint = savepoints_.end(); savepoint != savepoints_.begin();) {
        if (SameName(*--savepoint, name)) return savepoint;
    }
    return savepoints_.end();
}

// A name may also be that of the transaction itself: then everything is undone.
void TransactionControl::Rollback(const std::string& name)
{
    if (executor_.State().transactionDepth == 0) Fail(kNoTransactionToRollBack);
    if (!IsLost()) {
        if (!name.empty() && FindSavepoint(name) != savepoints_.end()) {
            RollbackTo(name);
            return;
        }
        executor_.RunNative("ROLLBACK");
    }
    Finish();
    executor_.GetCatalog().AfterRollback();
}

void TransactionControl::RollbackTo(const std::string& name)
{
    if (IsLost()) Fail(kTransactionLost);
    const auto savepoint = FindSavepoint(name);
    if (savepoint == savepoints_.end()) Fail(kNoTransactionToRollBack);
    executor_.RunNative("ROLLBACK TO " + QuoteName(*savepoint));
    savepoints_.erase(savepoint + 1, savepoints_.end());
    executor_.GetCatalog().AfterRollback();
}

void TransactionControl::Save(const std::string& name)
{
    if (IsLost()) Fail(kTransactionLost);
    if (executor_.State().transactionDepth == 0) Fail(kNoTransaction);
    executor_.RunNative("SAVEPOINT " + QuoteName(name));
    savepoints_.push_back(name);
}

void TransactionControl::Release(const std::string& name)
{
    if (IsLost()) Fail(kTransactionLost);
    const auto savepoint = FindSavepoint(name);
    if (savepoint == savepoints_.end()) Fail(kNoTransaction);
    executor_.RunNative("RELEASE " + QuoteName(*savepoint));
    savepoints_.erase(savepoint, savepoints_.end());
}

void TransactionControl::BeginLevel()
{
    const int depth = executor_.State().transactionDepth;
    if (depth > 0) Save(LevelName(depth));
    Begin();
}

void TransactionControl::CommitLevel()
{
    const int depth = executor_.State().transactionDepth;
    Commit();
    if (depth > 1) Release(LevelName(depth - 1));
}

void TransactionControl::RollbackLevel()
{
    int& depth = executor_.State().transactionDepth;
    if (depth <= 1 || IsLost()) {
        Rollback();
        return;
    }
    const std::string level = LevelName(depth - 1);
    RollbackTo(level);
    Release(level);
    --depth;
}

ImplicitTransaction::ImplicitTransaction(Executor& executor)
    : executor_(executor)
    , open_(sqlite3_get_autocommit(executor.Database()))
{
    if (!open_) return;
    if (executor_.State().transactionDepth > 0) Fail(kTransactionLost);
    BeginWriting(executor_.Database());
    executor_.State().transactionDepth = 1;
}

ImplicitTransaction::~ImplicitTransaction()
{
    if (!open_) return;
    if (!sqlite3_get_autocommit(executor_.Database())) sqlite3_exec(executor_.Database(), "ROLLBACK", nullptr, nullptr, nullptr);
    executor_.State().transactionDepth = 0;
    try {
        executor_.GetCatalog().AfterRollback();
    } catch (const SqlError&) {
        // The error that led here is the one to be told.
    }
}

void ImplicitTransaction::Commit()
{
    if (!open_) return;
    CommitWriting(executor_.Database());
    executor_.State().transactionDepth = 0;
    open_ = false;
}

} // namespace sql
