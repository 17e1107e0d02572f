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

private:
    Executor& executor_;
    std::vector<std::string> savepoints_;
};

} // namespace sql
