/*
 * Runs SQL against a database file in a temporary folder and checks what comes back through
 * Database. The fixture creates the file and the table cdOsoba before each test, and the tests
 * share nothing else. They cover values and column details, reading row by row while changing the
 * same table, savepoints, and a second connection opened on the same path. That last test needs
 * the fixture's connection to have created the file first.
 */
#include "data/database.h"
#include <QTemporaryDir>
#include <gtest/gtest.h>

namespace {

class EmbeddedDatabaseTest : public testing::Test {
protected:
    // Path() is called in the initializer list, which works because folder_ is declared before
    // database_ and therefore already exists. The file is new each time, hence create.
    EmbeddedDatabaseTest()
        : database_(OpenEmbeddedDatabase(Path(), {.create = true, .group = {}}))
    {
        database_->Execute("CREATE TABLE cdOsoba (id INT IDENTITY PRIMARY KEY, name VARCHAR(20), born DATETIME, wage DECIMAL(10,2), active "
                           "BIT, photo IMAGE)");
    }
    QString Path() const { return folder_.filePath("a.db"); }
    // Reads the single cell of a single result set; a COUNT gives one row even for an empty table.
    int Count() { return int(database_->Execute("SELECT COUNT(*) FROM cdOsoba").sets[0].At(0, 0).ToInt()); }

    // Declared first on purpose: members are destroyed in reverse order, so the database is closed
    // before the folder is removed. Swapping the two would also break the constructor.
    QTemporaryDir folder_;
    std::unique_ptr<Database> database_;
};

TEST_F(EmbeddedDatabaseTest, valuesComeBackAsTheyWereGiven)
{
    const DateTime born(QDate(1968, 8, 21), QTime(6, 30, 0, 123));
    const QString insert = "INSERT INTO cdOsoba (name,born,wage,active,photo) VALUES (@name,@born,@wage,@active,@photo)";
    // The length is passed to QByteArray because the bytes begin with a zero, and without it the
    // array would end up empty.
    const SqlResult inserted =
        database_->Execute(insert, {{"name", "Žižka"}, {"born", born}, {"wage", 12.5}, {"active", true}, {"photo", QByteArray("\0\1", 2)}});
    EXPECT_EQ(inserted.affected, 1);
    EXPECT_EQ(inserted.identity.ToInt(), 1);
    // The same text with NULL for each parameter, which becomes row 2. Row 1 holds a value in each
    // of those columns, so the two cover both outcomes.
    database_->Execute(insert, {{"name", {}}, {"born", {}}, {"wage", {}}, {"active", {}}, {"photo", {}}});

    const ResultSet rows = database_->Execute("SELECT * FROM cdOsoba ORDER BY id").sets.at(0);
    ASSERT_EQ(rows.Rows(), 2);
    EXPECT_TRUE(rows.At(0, 1).IsSame("Žižka"));
    EXPECT_EQ(rows.At(0, 2).ToDateTime().ToQDateTime(), born.ToQDateTime());
    EXPECT_TRUE(rows.At(0, 3).IsSame(12.5));
    EXPECT_TRUE(rows.At(0, 4).IsSame(true));
    EXPECT_TRUE(rows.At(0, 5).IsSame(QByteArray("\0\1", 2)));
    // Starts at column 1, as the id in column 0 is numbered by the database and is not NULL.
    for (int column = 1; column < 6; ++column) EXPECT_TRUE(rows.At(1, column).IsNull());
    // Key, identity and scale describe the column as it was declared, DECIMAL(10,2) giving 2, and
    // must survive a SELECT *.
    EXPECT_TRUE(rows.columns[0].key && rows.columns[0].identity);
    EXPECT_EQ(rows.columns[3].scale, 2);
    EXPECT_EQ(database_->KeyColumns("cdOsoba"), QStringList{"id"});
}

TEST_F(EmbeddedDatabaseTest, rowsComeOneAfterAnotherWhileTheConnectionIsFree)
{
    const DateTime born(QDate(1968, 8, 21));
    // Photos differ by id, so bytes kept for one row cannot pass for those of another.
    const auto photoOf = [](qint64 id) { return QByteArray(700'000, char('a' + id)); }; // more than is kept in memory
    database_->Execute("INSERT cdOsoba (name) VALUES (NULL)");
    for (int id = 2; id < 6; ++id)
        database_->Execute(
            "INSERT cdOsoba (name,born,wage,active,photo) VALUES ('Žižka',@born,12.5,1,@photo)", {{"born", born}, {"photo", photoOf(id)}});

    // The five rows are deleted while they are read. The second round therefore gets a reader with
    // a known count of 0 whose first Next is already false.
    for (const int expected : {5, 0}) {
        const auto rows = database_->Read("DECLARE @all int SET @all=9 SELECT * FROM cdOsoba WHERE id<@all ORDER BY id DESC");
        EXPECT_EQ(rows->Rows(), expected);
        EXPECT_EQ(rows->Find("wage"), 3);
        int left = expected;
        for (; rows->Next(); --left) {
            // An ASSERT, since after one row out of order the DELETE and the comparisons below
            // would report errors that mean nothing.
            ASSERT_EQ(rows->At(0).ToInt(), left);
            EXPECT_EQ(database_->Execute("DELETE FROM cdOsoba WHERE id=@id", {{"id", left}}).affected, 1);
            if (left == 1) {
                for (int column = 1; column < 6; ++column) EXPECT_TRUE(rows->At(column).IsNull());
                continue;
            }
            EXPECT_TRUE(rows->At(1).IsSame("Žižka") && rows->At(2).IsSame(born) && rows->At(3).IsSame(12.5) && rows->At(4).IsSame(true));
            EXPECT_TRUE(rows->At(5).IsSame(photoOf(left)));
        }
        EXPECT_EQ(left, 0);
        // Asking again after the end must keep answering false.
        EXPECT_FALSE(rows->Next());
    }
    EXPECT_THROW(database_->Read("SELECT nothing FROM cdOsoba"), DatabaseError);
}

TEST_F(EmbeddedDatabaseTest, whatASavepointUndoesStaysUndone)
{
    database_->Begin();
    database_->Execute("INSERT cdOsoba (name) VALUES ('a')");
    database_->Savepoint("s1");
    database_->Execute("INSERT cdOsoba (name) VALUES ('b')");
    // The text 'x' cannot become a DECIMAL, so the statement fails while it runs. The transaction
    // has to stay open for the rollback to s1.
    EXPECT_THROW(database_->Execute("INSERT cdOsoba (wage) VALUES ('x')"), DatabaseError);
    EXPECT_TRUE(database_->InTransaction());
    // Takes back "b" but leaves the transaction and "a" in place, so the Commit leaves one row.
    database_->RollbackTo("s1");
    database_->Commit();
    EXPECT_EQ(Count(), 1);
}

// The heartbeat must not wait for a long run on the main connection.
TEST_F(EmbeddedDatabaseTest, sessionsAreWrittenWhileATransactionIsOpen)
{
    // Opened without create, because the fixture has made the file already. Both connections work
    // on the same path.
    const auto sessions = OpenEmbeddedDatabase(Path(), {.sessions = true, .group = {}});
    sessions->Execute("CREATE TABLE _AppSessions (id INT, seen DATETIME)");
    sessions->Execute("INSERT _AppSessions VALUES (1, GETDATE())");
    database_->Begin();
    database_->Execute("INSERT cdOsoba (name) VALUES ('a')");
    // Must go through although database_ has an open write transaction; everything runs in one
    // thread, so waiting for its Commit would never end.
    sessions->Execute("UPDATE _AppSessions SET id = 2");
    EXPECT_EQ(sessions->Execute("SELECT COUNT(*) FROM cdOsoba").sets[0].At(0, 0).ToInt(), 0);
    // The open transaction still sees what the sessions connection has just written.
    EXPECT_EQ(database_->Execute("SELECT id FROM _AppSessions").sets[0].At(0, 0).ToInt(), 2);
    database_->Commit();
    EXPECT_EQ(sessions->Execute("SELECT COUNT(*) FROM cdOsoba").sets[0].At(0, 0).ToInt(), 1);
    // A sessions connection may read the main tables but not change them. This is tried after the
    // Commit, so the refusal cannot come from a lock held by the other connection.
    EXPECT_THROW(sessions->Execute("DELETE FROM cdOsoba"), DatabaseError);
}

}
