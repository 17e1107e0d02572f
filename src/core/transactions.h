// Nested transactions over a connection that knows one level: the inner ones are savepoints.
#pragma once
#include "data/database.h"

class Transactions {
public:
    explicit Transactions(Database& database)
        : database_(database)
    {
    }

    int Depth() const { return depth_; }
    void Begin();
    // A commit that throws has ended its level when it was the outermost one.
    void Commit();
    void Rollback(); // without a level it does nothing; never throws
    // The database gave up the transaction: what still runs inside it must not go on alone.
    bool IsBroken() const { return depth_ > 0 && !database_.InTransaction(); }

private:
    QString SavepointName() const { return QStringLiteral("level%1").arg(depth_); }

    Database& database_;
    int depth_ = 0;
    bool spoiled_ = false; // an inner level could not be undone: the whole has to go
};
