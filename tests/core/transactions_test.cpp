#include "core/transactions.h"
#include <testkit.h>

namespace {

// Notes what it is told; statements named in `failing` fail.
struct NotingDatabase : Database {
    QStringList log;
    QString failing;
    bool open = false;

    void Note(const QString& what)
    {
        log.append(what);
        if (!failing.isEmpty() && what.startsWith(failing)) throw DatabaseError(50000, "refused", what);
    }
    SqlResult Execute(const QString& sql, const std::vector<SqlParameter>&) override
    {
        Note(sql);
        return {};
    }
    std::vector<ResultColumn> Describe(const QString&, const std::vector<SqlParameter>&) override { return {}; }
    void Begin() override
    {
        Note("begin");
        open = true;
    }
    void Commit() override
    {
        Note("commit");
        open = false;
    }
    void Rollback() override
    {
        Note("rollback");
        open = false;
    }
    bool InTransaction() const override { return open; }
    void Savepoint(const QString& name) override { Note("save " + name); }
    void RollbackTo(const QString& name) override { Note("back " + name); }
    void ReleaseSavepoint(const QString& name) override { Note("release " + name); }
    QStringList KeyColumns(const QString&) override { return {}; }
    QStringList Tables() override { return {}; }
    DateTime Now() override { return DateTime::Now(); }
    void Cancel() override { }
    std::unique_ptr<Database> Clone() override { return nullptr; }
};

}

TEST(Transactions, UndoAnInnerLevelAlone)
{
    NotingDatabase database;
    Transactions transactions(database);
    transactions.Begin();
    transactions.Begin();
    transactions.Rollback();
    transactions.Commit();
    EXPECT_EQ(database.log, (QStringList{"begin", "save level2", "back level2", "release level2", "commit"}));
    transactions.Rollback(); // none is open
    EXPECT_EQ(transactions.Depth(), 0);
}

TEST(Transactions, CommitNothingWhenAnInnerLevelCouldNotBeUndone)
{
    NotingDatabase database;
    Transactions transactions(database);
    transactions.Begin();
    transactions.Begin();
    database.failing = "back";
    transactions.Rollback();
    EXPECT_THROW(transactions.Commit(), Error);
    EXPECT_EQ(database.log.last(), "rollback");
    EXPECT_EQ(transactions.Depth(), 0);
    database.failing.clear();
    transactions.Begin();
    transactions.Commit();
    EXPECT_EQ(database.log.last(), "commit");
}

TEST(Transactions, DoNotGoOnWhenTheDatabaseGaveUp)
{
    NotingDatabase database;
    Transactions transactions(database);
    transactions.Begin();
    database.open = false;
    EXPECT_TRUE(transactions.IsBroken());
    EXPECT_THROW(transactions.Begin(), Error);
    EXPECT_THROW(transactions.Commit(), Error);
    EXPECT_EQ(transactions.Depth(), 0);

    database.failing = "begin";
    EXPECT_THROW(transactions.Begin(), Error);
    EXPECT_EQ(transactions.Depth(), 0) << "a level that never began";
}
