/*
 * Tests nested transactions first on Transactions alone and then through the factory.
 * NotingDatabase stands for the connection: it writes down what it is told and can fail on demand,
 * so the log shows the exact order of commands. The outermost level is a real transaction and each
 * inner one a savepoint. The rule under test is that work is committed as a whole or not at all,
 * even when the connection is lost and replaced in the middle.
 */
#include "core/factory.h"
#include "core/transactions.h"
#include <test_session.h>
#include <testkit.h>

namespace {

// Notes what it is told; statements named in `failing` fail.
struct NotingDatabase : Database {
    QStringList log;
    QString failing;
    bool open = false;

    // Logs before it throws, so a failed command can be seen as the last entry. An empty text must
    // be ruled out first, because every text starts with it.
    void Note(const QString& what)
    {
        log.append(what);
        if (!failing.isEmpty() && what.startsWith(failing)) throw DatabaseError(50000, "refused", what);
    }
    SqlResult Execute(const QString& sql, const std::vector<SqlParameter>&) override
    {
        // Thrown before Note, so a lost statement leaves no trace in the log.
        if (sql == "lost") throw ConnectionLost(0, "gone", sql);
        Note(sql);
        return {};
    }
    std::unique_ptr<RowReader> Read(const QString&, const std::vector<SqlParameter>&) override { return nullptr; }
    std::vector<ResultColumn> Describe(const QString&, const std::vector<SqlParameter>&) override { return {}; }
    void InsertRows(const QString& table, const QStringList&, const std::vector<Variant>&) override { Note("rows " + table); }
    void Begin() override
    {
        // Stands before the flag is set, so a begin that fails leaves no open transaction behind.
        // Commit and Rollback likewise keep the flag when they fail.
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
    void CheckFile() override { }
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
    // Goes back to the savepoint of level 2 and then releases it. The outer transaction stays
    // open, so the commit after it is a real one.
    transactions.Rollback();
    transactions.Commit();
    EXPECT_EQ(database.log, (QStringList{"begin", "save level2", "back level2", "release level2", "commit"}));
    // Has no effect and doesn't push the depth below zero.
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
    // The work of the inner level is still in the transaction, so committing would save what was
    // meant to be undone. Commit rolls everything back instead and throws.
    EXPECT_THROW(transactions.Commit(), Error);
    EXPECT_EQ(database.log.last(), "rollback");
    EXPECT_EQ(transactions.Depth(), 0);
    database.failing.clear();
    // The failure must not stick to the object: the next transaction commits as usual.
    transactions.Begin();
    transactions.Commit();
    EXPECT_EQ(database.log.last(), "commit");
}

TEST(Transactions, DoNotGoOnWhenTheDatabaseGaveUp)
{
    NotingDatabase database;
    Transactions transactions(database);
    transactions.Begin();
    // The database has ended the transaction by itself while the depth is still 1. Another Begin
    // must not start a new transaction, as the first part of the work is lost. The failing Commit
    // brings the depth back to zero.
    database.open = false;
    EXPECT_TRUE(transactions.IsBroken());
    EXPECT_THROW(transactions.Begin(), Error);
    EXPECT_THROW(transactions.Commit(), Error);
    EXPECT_EQ(transactions.Depth(), 0);

    database.failing = "begin";
    EXPECT_THROW(transactions.Begin(), Error);
    EXPECT_EQ(transactions.Depth(), 0) << "a level that never began";
}

TEST(Transactions, OfALostConnectionNeverGoOnInTheNextOne)
{
    TestObserver observer;
    // The databases belong to the factory, and these pointers don't keep them alive. That is why
    // the test looks into the second one alone, which is still in use.
    std::vector<NotingDatabase*> opened;
    SetDatabaseOpener([&](const ConnectionParts&) {
        auto database = std::make_unique<NotingDatabase>();
        opened.push_back(database.get());
        return database;
    });
    const auto factory = std::make_shared<TfwDSFactory>(2);
    factory->HookConnectionLost();
    factory->Connect("Database=x");
    // The inner run loses the connection and its error is swallowed, then a new connection is
    // opened. Without a memory of the loss, "two" would be written on the new connection while
    // "one" is gone.
    const auto runNested = [&] {
        return factory->RunInTransaction([&] {
            factory->ExecSQL("one");
            EXPECT_THROW(factory->RunInTransaction([&] { return factory->ExecSQL("lost"); }), SilentAbort);
            factory->OpenConnection(); // the main window reconnects in the middle of the run
            factory->ExecSQL("two");
            return true;
        });
    };
    EXPECT_THROW(runNested(), SilentAbort);
    EXPECT_TRUE(observer.connectionLost);
    EXPECT_TRUE(observer.messages.isEmpty());
    ASSERT_EQ(opened.size(), 2u);
    EXPECT_TRUE(opened[1]->log.isEmpty()) << "not even a part of it";

    // A run that starts on the new connection is not affected by the loss.
    factory->RunInTransaction([&] { return factory->ExecSQL("new"); });
    EXPECT_EQ(opened[1]->log, (QStringList{"begin", "new", "commit"}));
    // The opener refers to the local list, so it has to be removed before that list goes away.
    SetDatabaseOpener({});
}
