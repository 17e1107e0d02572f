// What only a server does: it waits, gives up, goes away, and is somebody else than it says.
#include "data/server_database.h"
#include "data/server_text.h"
#include <QProcess>
#include <QTemporaryDir>
#include <atomic>
#include <sql_server.h>
#include <testkit.h>
#include <thread>

// Gives a test a server of its own over a temporary folder, with a database a that holds one empty
// table t. The test works through database_, and a second user is played by one more connection to
// the same server.
class ServerDatabaseTest : public testing::Test {
protected:
    ServerDatabaseTest()
        : server_({.folder = folder_.path()})
    {
        // The file has to exist before Open(), which asks the server for the database a by its
        // name.
        OpenEmbeddedDatabase(folder_.filePath("a.db"), {.create = true});
        database_ = Open();
        // Names take five letters, so 'alone' and 'whole' just fit.
        database_->Execute("CREATE TABLE t (id int NOT NULL PRIMARY KEY, name varchar(5))");
    }
    // Returns a new copy, so a test can spoil the password or the host without changing what
    // Open() uses.
    ServerOptions Options() const
    {
        return {.host = server_.Host(), .database = "a", .login = server_.Settings().login, .password = server_.Settings().password};
    }
    std::unique_ptr<Database> Open() const { return OpenServerDatabase(Options()); }
    // Joins the names in the order of their ids: "a,b" stands for two rows, and an empty table
    // gives an empty text.
    static QString Names(Database& database)
    {
        const ResultSet rows = database.Execute("SELECT name FROM t ORDER BY id").sets.at(0);
        QStringList names;
        for (const Variant& cell : rows.cells) names.append(cell.ToText());
        return names.join(',');
    }
    // Turns the outcome of work into a text to compare: "nothing" if it went through, "lost" for a
    // lost connection, else the number and the message, as in "2627 ...". ConnectionLost is caught
    // first, so it is told apart even where it is a DatabaseError too.
    static QString Refusal(const std::function<void()>& work)
    {
        try {
            work();
            return "nothing";
        } catch (const ConnectionLost&) {
            return "lost";
        } catch (const DatabaseError& error) {
            return QString::number(error.number) + ' ' + error.Text();
        }
    }

    // The order matters: server_ is built from the path of folder_, and on the way out the
    // connection closes first, then the server stops, then the folder is removed.
    QTemporaryDir folder_;
    kit::SqlServer server_;
    std::unique_ptr<Database> database_;
};

TEST(ServerText, TellsWhoHasToWait)
{
    // Temporary tables and table variables belong to one connection, so changing them is not
    // expected to count as writing. The two UPDATE ... FROM rows have the same join and differ in
    // the alias they change: p is #t, o is the real table owner. A procedure's name tells nothing
    // of what it changes, so acpObdobi_Insert is taken as writing, also behind INSERT INTO #t.
    const struct {
        const char* sql;
        bool writes, counts;
    } cases[] = {
        {"SELECT * INTO #t FROM pet", false, false},
        {"UPDATE pet SET id=1", true, true},
        {"IF EXISTS (SELECT * FROM pet) BEGIN DELETE FROM pet END", true, false},
        {"DECLARE @p TABLE (id int) INSERT INTO @p VALUES (1) DELETE FROM #t", false, true},
        {"UPDATE p SET id=1 FROM owner o INNER JOIN #t p ON p.id=o.id", false, true},
        {"UPDATE o SET id=1 FROM owner o INNER JOIN #t p ON p.id=o.id", true, true},
        {"DROP TABLE #t", false, false},
        {"EXEC acpObdobi_Insert 202605", true, false},
        {"EXEC sp_who", false, false},
        {"SELECT * INTO pets FROM pet", true, false},
        {"INSERT INTO #t EXEC acpObdobi_Insert 202605", true, true},
        // Only servers know these.
        {"MERGE pet USING owner ON 1=1 WHEN MATCHED THEN DELETE;", true, true},
        {"DECLARE @x xml UPDATE pet SET id=1", true, false},
        {"SELECT * FROM pet FOR JSON AUTO", false, false},
    };
    for (const auto& one : cases) {
        const ServerText text(one.sql);
        EXPECT_EQ(text.writes, one.writes) << one.sql;
        EXPECT_EQ(text.counts, one.counts) << one.sql;
    }
}

// Servers go on behind an error, also inside a procedure or a block.
TEST(ServerText, EndsAtItsFirstError)
{
    // True means that the text is sent inside BEGIN TRY. One plain SELECT needs no such frame.
    // CREATE PROCEDURE must not get one, though its body has two statements, because it has to be
    // the first statement of its batch.
    const std::pair<const char*, bool> cases[] = {{"SELECT 1", false}, {"SELECT 1 SELECT 2", true}, {"EXEC acpObdobi_Insert 202605", true},
        {"IF 1=1 BEGIN SELECT 1 SELECT 2 END", true}, {"CREATE PROCEDURE p AS SELECT 1 SELECT 2", false}};
    for (const auto& [sql, isHeld] : cases) EXPECT_EQ(ServerText(sql).toSend.startsWith("BEGIN TRY"), isHeld) << sql;
}

TEST_F(ServerDatabaseTest, ATextEndsAtItsFirstError)
{
    database_->Begin();
    // The second row repeats the key 1, which is error 2627. The first row stays in the caller's
    // transaction and the third is not reached, so the names are "a" and not "a,c".
    EXPECT_TRUE(Refusal([&] {
        database_->Execute("INSERT INTO t VALUES (1,'a') INSERT INTO t VALUES (1,'b') INSERT INTO t VALUES (2,'c')");
    }).startsWith("2627"));
    EXPECT_EQ(Names(*database_), "a");
    database_->Commit();
    // Without a transaction of its caller a text is one.
    EXPECT_TRUE(Refusal([&] { database_->Execute("INSERT INTO t VALUES (3,'d') INSERT INTO missing VALUES (1)"); }).startsWith("208"));
    EXPECT_EQ(Names(*database_), "a");
}

TEST_F(ServerDatabaseTest, NothingIsStoredOfATransactionThatTheServerGaveUp)
{
    // The test server drops the transaction itself when it meets this word, as a real one does
    // with the victim of a deadlock.
    server_.OnText([](const QString& text) {
        if (text.contains("deadlock")) throw kit::SqlServer::GivesUp{{1205, "Transaction (Process ID 52) was deadlocked"}};
    });
    // The second round adds an inner Begin(). Both rounds insert the key 1, so a row left behind
    // by the first would show up in the second.
    for (const bool isInner : {false, true}) {
        database_->Begin();
        database_->Execute("INSERT INTO t VALUES (1,'a')");
        if (isInner) database_->Begin();
        EXPECT_TRUE(Refusal([&] { database_->Execute("SELECT 'deadlock'"); }).startsWith("1205 Databáze zrušila příkaz"));
        // The server has no transaction any more, although the caller has not yet ended the one it
        // began.
        EXPECT_FALSE(database_->InTransaction());
        if (isInner) database_->Rollback();
        // Run now, this INSERT would be outside the lost transaction and be stored without row 1.
        // It is therefore refused with 3930, and so is Commit(), until the caller has rolled back
        // its outermost level.
        EXPECT_TRUE(Refusal([&] { database_->Execute("INSERT INTO t VALUES (2,'alone')"); }).startsWith("3930"));
        EXPECT_TRUE(Refusal([&] { database_->Commit(); }).startsWith("3930"));
        database_->Rollback();
        EXPECT_EQ(Names(*database_), "");
    }
    database_->Execute("INSERT INTO t VALUES (3,'next')");
    EXPECT_EQ(Names(*database_), "next");
}

TEST_F(ServerDatabaseTest, OneWritesAndTheOthersReadOrWait)
{
    const auto other = Open();
    database_->Begin();
    database_->Execute("INSERT INTO t VALUES (1,'a')");
    // The reader does not wait for the writer: it sees the table as last committed, still without
    // row 1.
    EXPECT_EQ(Names(*other), "");
    int asked = 0;
    // The return value says whether to wait on. The calls compare 1, 2 and 3 with 3, so the third
    // gives up and error 1222 follows.
    other->onWait = [&](double) { return ++asked < 3; };
    EXPECT_TRUE(Refusal([&] { other->Execute("UPDATE t SET name='b'"); }).startsWith("1222"));
    EXPECT_EQ(asked, 3);
    // The lock is held by database_ in this same thread, so the callback itself has to release it,
    // or the wait would not end. InTransaction() keeps a later call from committing a second time.
    other->onWait = [&](double seconds) {
        EXPECT_TRUE(Refusal([&] { other->Execute("SELECT 1"); }).startsWith("40000")) << "the connection is taken";
        if (seconds > 0.3 && database_->InTransaction()) database_->Commit();
        return true;
    };
    // By the time the UPDATE gets its lock, row 1 is committed, so it finds one row to change.
    EXPECT_EQ(other->Execute("UPDATE t SET name='b'").affected, 1);
    EXPECT_EQ(Names(*database_), "b");
}

TEST_F(ServerDatabaseTest, ARunningStatementCanBeCancelled)
{
    std::atomic<bool> runs = false;
    // Waits until the server has received the statement. A Cancel() sent earlier would find
    // nothing running.
    std::thread impatient([&] {
        runs.wait(false);
        database_->Cancel();
    });
    server_.OnText([&](const QString& text) {
        if (!text.contains("endless")) return;
        // The flag is set before the wake-up, because wait(false) goes back to sleep while the
        // value is still false.
        runs = true;
        runs.notify_all();
    });
    // The counter goes from 0 to 1, up to 1000, and back to 1, as 1000%1000+1 is 1. So it neither
    // overflows nor becomes negative, and the loop can end by the cancellation alone.
    EXPECT_TRUE(
        Refusal([&] { database_->Execute("/*endless*/ DECLARE @i int SET @i=0 WHILE @i>=0 SET @i=@i%1000+1"); }).startsWith("40002"));
    impatient.join();
    // The connection outlives the cancelled statement and can be used at once.
    EXPECT_EQ(database_->Execute("SELECT 7").Value().ToInt(), 7);
}

TEST_F(ServerDatabaseTest, ASilentServerIsHeardOfAndCanBeGivenUp)
{
    using namespace std::chrono_literals;
    std::vector<double> heard;
    bool goesOn = true;
    ServerOptions options = Options();
    // Hears how long the server has been silent and returns whether to go on waiting. The
    // connection database_ is used from within it, to show that one silent statement does not hold
    // up the others.
    options.onSilence = [&](double seconds) {
        heard.push_back(seconds);
        EXPECT_TRUE(Refusal([&] { database_->Execute("SELECT 1"); }).startsWith("nothing") || seconds == 0) << "others work on";
        return goesOn;
    };
    const auto patient = OpenServerDatabase(options);
    std::atomic<bool> isSilent = true;
    server_.OnText([&](const QString& text) {
        // Texts without the mark are answered at once. With it the delay ends soon after isSilent
        // is cleared, and at the latest after 25 times 100 ms and 75 times 200 ms, 17.5 seconds.
        for (int i = 0; isSilent && i < 100 && text.contains("/*slow*/"); ++i) std::this_thread::sleep_for(i < 25 ? 100ms : 200ms);
    });
    std::thread answers([&] {
        // Longer than the two seconds after which the first report is expected.
        std::this_thread::sleep_for(2300ms);
        isSilent = false;
    });
    EXPECT_EQ(patient->Execute("SELECT 7 /*slow*/").Value().ToInt(), 7);
    answers.join();
    // At least one report during the silence and a last one with 0, when the server is heard
    // again.
    ASSERT_GE(heard.size(), 2u);
    EXPECT_GE(heard.front(), 2);
    EXPECT_EQ(heard.back(), 0);

    patient->Begin();
    // Leaves a transaction open with its row locked, for the second user below to run into.
    patient->Execute("INSERT INTO t VALUES (1,'half')");
    isSilent = true;
    // From here the first report of silence ends the wait and the connection with it.
    goesOn = false;
    EXPECT_EQ(Refusal([&] { patient->Execute("SELECT 7 /*slow*/"); }), "lost");
    EXPECT_EQ(Refusal([&] { patient->Execute("SELECT 7"); }), "lost") << "it may still be working";
    isSilent = false;
    // Waits up to five seconds, since the server may need a moment to undo the abandoned
    // transaction and release its lock.
    database_->onWait = [](double seconds) { return seconds < 5; };
    EXPECT_EQ(Refusal([&] { database_->Execute("INSERT INTO t VALUES (2,'whole')"); }), "nothing") << "its lock went with it";
    EXPECT_EQ(Names(*database_), "whole");
}

TEST_F(ServerDatabaseTest, WhatWasStoredBeforeItWasGivenUpIsNoFailure)
{
    ServerOptions options = Options();
    // Gives up at the first report of silence.
    options.onSilence = [](double) { return false; };
    const auto impatient = OpenServerDatabase(options);
    server_.OnText([](const QString& text) {
        // Holds back the COMMIT that ends a text run without a caller's transaction, for longer
        // than the two seconds of patience.
        if (text == "COMMIT") std::this_thread::sleep_for(std::chrono::milliseconds(2300));
    });
    EXPECT_EQ(Refusal([&] { impatient->Execute("INSERT INTO t VALUES (1,'a')"); }), "nothing") << "the user would enter it once more";
    EXPECT_EQ(Names(*database_), "a");
    EXPECT_FALSE(impatient->InTransaction());
    // The COMMIT of this UPDATE is held back as well, so the connection has to cope with it a
    // second time.
    EXPECT_EQ(Refusal([&] { impatient->Execute("UPDATE t SET name='b'"); }), "nothing");
}

TEST_F(ServerDatabaseTest, ACutConnectionLeavesNothingByHalves)
{
    // The connection is cut at three places: in the last INSERT, in the text that InsertRows()
    // sends, and at the end of the transaction.
    for (const char* const cutAt : {"'c'", "OPENJSON", "COMMIT"}) {
        SCOPED_TRACE(cutAt);
        server_.OnText([&](const QString& text) {
            if (text.contains(cutAt)) server_.GoAway();
        });
        database_->Begin();
        database_->Execute("INSERT INTO t VALUES (1,'a')");
        EXPECT_EQ(Refusal([&] {
            // The cells follow one another row by row, here a single row with the id 2 and the
            // name "b".
            database_->InsertRows("t", {"id", "name"}, {2, "b"});
            database_->Execute("INSERT INTO t VALUES (3,'c')");
            database_->Commit();
        }),
            "lost");
        EXPECT_FALSE(database_->InTransaction());
        // Connecting again in silence would store this row without the rest of its transaction, so
        // the lost connection stays lost.
        EXPECT_EQ(Refusal([&] { database_->Execute("INSERT INTO t VALUES (4,'alone')"); }), "lost");
        // With the server away a new connection fails too. Which error it brings is left open.
        EXPECT_NE(Refusal([&] { Open(); }), "nothing");
        // The handler goes first, or the server would leave again at the next text that matches.
        server_.OnText({});
        server_.ComeBack();
        database_ = Open();
        const QString left = Names(*database_);
        // A cut at COMMIT can fall before or after the server has stored the rows, so none or all
        // three may be there. The earlier cuts must leave none.
        EXPECT_TRUE(left.isEmpty() || (left == "a,b,c" && cutAt == QString("COMMIT"))) << left.toStdString();
        database_->Execute("DELETE FROM t");
    }
}

TEST_F(ServerDatabaseTest, ClerksReadErrorsInTheirLanguage)
{
    // What the server says and what the user is told. Names are picked out of the English message
    // without database and schema, so 'dbo.pet' becomes „pet“. Message 8152 names no column, so
    // its translation does without one, and 229 has no translation and stays as it is.
    const struct {
        int number;
        const char* said;
        const char* told;
    } cases[] = {
        {2627,
            "Violation of PRIMARY KEY constraint 'pkPet'. Cannot insert duplicate key in object 'dbo.pet'. The duplicate key value is (1, "
            "a).",
            "Tabulka „pet“ už obsahuje záznam se stejným klíčem (1, a)."},
        {2601, "Cannot insert duplicate key row in object 'dbo.pet' with unique index 'ixName'. The duplicate key value is (Eva).",
            "Tabulka „pet“ už obsahuje záznam se stejnou hodnotou jedinečného indexu (Eva)."},
        {547,
            "The DELETE statement conflicted with the REFERENCE constraint \"fkOwner\". The conflict occurred in database \"Korvat\", "
            "table "
            "\"dbo.pet\", column 'owner'.",
            "Příkaz porušuje omezení „fkOwner“."},
        {515, "Cannot insert the value NULL into column 'name', table 'Korvat.dbo.owner'; column does not allow nulls. INSERT fails.",
            "Sloupec „name“ tabulky „owner“ nesmí být prázdný (NULL)."},
        {2628, "String or binary data would be truncated in table 'Korvat.dbo.owner', column 'name'. Truncated value: 'Eva a'.",
            "Text je delší, než dovoluje sloupec „name“ (Eva a)."},
        {8152, "String or binary data would be truncated.", "Text je delší, než dovoluje sloupec."},
        {245, "Conversion failed when converting the varchar value 'x''y' to data type int.", "Text „x''y“ nelze převést na typ int."},
        {1222, "Lock request time out period exceeded.", "Databáze je uzamčena jiným uživatelem, čekání bylo ukončeno."},
        {229, "The SELECT permission was denied on the object 'pet'.", "The SELECT permission was denied on the object 'pet'."},
    };
    for (const auto& one : cases) {
        server_.OnText([&](const QString& text) {
            // Matches the whole text, so nothing else sent over the connection meets the error.
            if (text == "SELECT 'x'") throw sql::SqlError(one.number, one.said);
        });
        EXPECT_EQ(Refusal([&] { database_->Execute("SELECT 'x'"); }), QString::number(one.number) + ' ' + one.told);
    }
}

TEST_F(ServerDatabaseTest, LettersWithoutAPlaceAreRefused)
{
    // The letter has no place in the code page of a varchar column and must not turn into another
    // one. A parameter, a literal and InsertRows() are tried in turn. "Nguyễn" is also one letter
    // too long for the column, so the check looks for the letter in the message.
    EXPECT_TRUE(Refusal([&] { database_->Execute("INSERT INTO t VALUES (1,@name)", {{"name", "Nguyễn"}}); }).contains("\"ễ\""));
    // Refused although the table is empty and no row would change.
    EXPECT_TRUE(Refusal([&] { database_->Execute("UPDATE t SET name='ễ'"); }).contains("\"ễ\""));
    EXPECT_TRUE(Refusal([&] { database_->InsertRows("t", {"id", "name"}, {1, "ễ"}); }).contains("\"ễ\""));
    // Comparing stores nothing, so here the letter is allowed and simply matches no row.
    EXPECT_EQ(database_->Execute("SELECT COUNT(*) FROM t WHERE name=@name", {{"name", "Nguyễn"}}).Value().ToInt(), 0);
    const QString two = QString::fromUtf8("c\u030C"); // a letter and its sign
    // Both ways, parameter and literal, have to join the two characters into the one letter that
    // the column can hold.
    database_->Execute("INSERT INTO t VALUES (1,@name)", {{"name", two}});
    database_->Execute("INSERT INTO t VALUES (2,'" + two + "')");
    EXPECT_EQ(Names(*database_), "č,č");
}

// An own field and an own table: where their columns come from is known as soon as they are there.
TEST_F(ServerDatabaseTest, ColumnsAreKnownByTheirTables)
{
    // Writes a column as alias.table.column, with "!" behind a key. A computed column comes from
    // no table and leaves just the two dots.
    const auto describe = [&](const char* query) {
        QStringList columns;
        for (const ResultColumn& column : database_->Describe(query))
            columns.append(column.tableAlias + '.' + column.baseTable + '.' + column.baseColumn + (column.key ? "!" : ""));
        return columns.join(' ');
    };
    EXPECT_EQ(describe("SELECT * FROM t"), "t.t.id! t.t.name");
    database_->Execute("ALTER TABLE t ADD own decimal(9,2)");
    database_->Execute("CREATE TABLE u (code char(3) NOT NULL PRIMARY KEY, t int)");
    // The plain name code is traced to u without a prefix, and b.own keeps the alias b, though a
    // and b are the same table t.
    EXPECT_EQ(describe("SELECT a.id,b.own,code,a.id+1 FROM t a INNER JOIN u ON u.t=a.id LEFT JOIN t b ON b.id=a.id"),
        "a.t.id! b.t.own u.u.code! ..");
    EXPECT_EQ(database_->Describe("SELECT own FROM t").at(0).scale, 2);
    // The columns of t have been described before, so these changes show that old knowledge is not
    // used again.
    database_->Execute("ALTER TABLE t ALTER COLUMN name varchar(50)");
    database_->Execute("ALTER TABLE t DROP COLUMN own");
    EXPECT_EQ(describe("SELECT * FROM t"), "t.t.id! t.t.name");
    EXPECT_EQ(database_->Describe("SELECT name FROM t").at(0).size, 50);
}

TEST_F(ServerDatabaseTest, OpensOnlyWhatItMay)
{
    // Returns the message of a failed opening, so that the checks below can look for its telling
    // part.
    const auto refusal = [](const ServerOptions& options) { return Refusal([&] { OpenServerDatabase(options); }); };
    ServerOptions options = Options();
    options.password = "wrong";
    EXPECT_TRUE(refusal(options).contains("Odmítl přihlašovací jméno „korvat“ nebo jeho heslo.")) << refusal(options).toStdString();
    // Would close a value in braces and begin a second PWD, so such a password is turned down.
    options.password = "a};PWD={b";
    EXPECT_TRUE(refusal(options).contains("nesmí obsahovat"));
    options = Options();
    // The line break would start a setting of its own, here one without encryption.
    options.host = "localhost\nencryption = off";
    EXPECT_TRUE(refusal(options).contains("není adresa"));
    // Version 13 is how SQL Server 2016 numbers itself.
    const kit::SqlServer old({.folder = folder_.path(), .version = 13});
    options.host = old.Host();
    EXPECT_TRUE(refusal(options).contains("SQL Server 2016 je příliš starý"));
}

// Wages and the password travel encrypted, to the server that is meant and no other.
TEST_F(ServerDatabaseTest, TheServerProvesWhoItIs)
{
    const QString address = "127.0.0.2"; // not this machine itself, as far as the program knows
    // Makes a self-signed certificate for the given address. The key and the certificate end up
    // together in file, for the server, and the certificate alone in file.crt, for the side that
    // has to trust it. This needs sh and openssl on the machine.
    const auto makeCertificate = [&](const QString& file, const QString& name) {
        QProcess openssl;
        openssl.start("sh",
            {"-c",
                "openssl req -x509 -newkey rsa:2048 -nodes -days 3 -subj /CN=test -addext subjectAltName=" + name + " -keyout " + file
                    + " -out " + file + ".crt 2>/dev/null && cat " + file + ".crt >>" + file});
        EXPECT_TRUE(openssl.waitForFinished() && openssl.exitCode() == 0);
        return file;
    };
    const QString own = makeCertificate(folder_.filePath("own.pem"), "IP:" + address),
                  other = makeCertificate(folder_.filePath("other.pem"), "IP:127.0.0.3");
    const struct {
        const char* what;
        QString certificate, trusted;
        bool opens;
    } cases[] = {
        {"signed by whom we trust", own, own + ".crt", true},
        {"by somebody else", own, other + ".crt", false},
        {"by nobody whom this machine knows", own, {}, false},
        {"in another server's name", other, other + ".crt", false},
        {"no encryption", {}, own + ".crt", false},
    };
    for (const auto& one : cases) {
        const kit::SqlServer server({.folder = folder_.path(), .address = address, .certificate = one.certificate});
        ServerOptions options = Options();
        options.host = server.Host();
        options.certificates = one.trusted;
        // A query is run as well, so "nothing" means a connection that works and not just one that
        // was opened.
        const QString refusal = Refusal([&] { EXPECT_EQ(OpenServerDatabase(options)->Execute("SELECT 7").Value().ToInt(), 7); });
        EXPECT_EQ(refusal == "nothing", one.opens) << one.what << ": " << refusal.toStdString();
    }
}
