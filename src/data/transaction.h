// A transaction that is rolled back unless it was committed.
#pragma once
#include "data/database.h"

class Transaction {
public:
    explicit Transaction(Database& database)
        : database_(database)
    {
        database_.Begin();
    }
    ~Transaction()
    {
        if (!isOpen_) return;
        try {
            database_.Rollback();
        } catch (const std::exception&) { // the connection is gone, and the transaction with it
        }
    }
    Transaction(const Transaction&) = delete;
    void Commit()
    {
        database_.Commit();
        isOpen_ = false;
    }

private:
    Database& database_;
    bool isOpen_ = true;
};
