// Transactions as T-SQL counts them, on SQLite's single transaction and its savepoints.
#pragma once
#include "sql/executor.h"

namespace sql {

class TransactionControl {
public:
    explicit TransactionControl(Executor& executor)
        : executor_(executor)
    {
    }

    void Begin(); // the outermost is BEGIN IMMEDIATE; the others count
    void Commit(); // raises 3902 without a transaction
    void Rollback(const std::string& name = {}); // everything, or to the savepoint; raises 3903
    void Save(const std::string& name);
    int Depth() const; // 0 as well if SQLite has rolled back by itself
    bool IsLost() const; // it has: all statements are refused until Rollback is called

    // Levels that can be undone one by one, for callers of the engine.
    void BeginLevel();
    void CommitLevel();
    void RollbackLevel();
    void RollbackTo(const std::string& savepoint);
    void Release(const std::string& savepoint);

private:
    void Finish(); // after the end of the whole transaction
    std::vector<std::string>::iterator FindSavepoint(const std::string& name); // the last one of that name

    Executor& executor_;
    std::vector<std::string> savepoints_;
};

// The transaction round one statement that is all or nothing; inside an open one it does nothing. Undone unless Commit is reached.
class ImplicitTransaction {
public:
    explicit ImplicitTransaction(Executor& executor);
    ~ImplicitTransaction();
    ImplicitTransaction(const ImplicitTransaction&) = delete;
    ImplicitTransaction& operator=(const ImplicitTransaction&) = delete;
    void Commit();

private:
    Executor& executor_;
    bool open_;
};

} // namespace sql
