#include "core/transactions.h"
#include <utility>

void Transactions::Begin()
{
    if (depth_ == 0)
        database_.Begin();
    else if (IsBroken())
        throw Error(QStringLiteral("Transakce byla databází zrušena."));
    else
        database_.Savepoint(QStringLiteral("level%1").arg(depth_ + 1));
    ++depth_;
}

void Transactions::Commit()
{
    if (depth_ == 0) throw Error(QStringLiteral("There is no transaction to commit"));
    if (depth_ > 1) {
        if (!spoiled_ && !IsBroken()) database_.ReleaseSavepoint(SavepointName());
        --depth_;
        return;
    }
    if (spoiled_ || IsBroken()) {
        Rollback();
        throw Error(QStringLiteral("Transakci nelze potvrdit, změny byly zrušeny."));
    }
    try {
        database_.Commit();
        depth_ = 0;
    } catch (...) {
        Rollback();
        throw;
    }
}

void Transactions::Rollback()
{
    if (depth_ == 0) return;
    try {
        if (depth_ > 1) {
            if (IsBroken())
                spoiled_ = true;
            else {
                database_.RollbackTo(SavepointName());
                database_.ReleaseSavepoint(SavepointName());
            }
        } else
            database_.Rollback(); // also of a transaction that the database gave up: until then it refuses everything
    } catch (const Error&) {
        spoiled_ = true;
    }
    if (--depth_ == 0) spoiled_ = false;
}
