// A company on the firm's own server: from the empty database to the entry that the login offers.
#include "base/ini_file.h"
#include "base/sql_literals.h"
#include "core/database_move.h"
#include "core/databases.h"
#include "core/factory.h"
#include "core/new_database.h"
#include "core/secrets.h"
#include "data/engine_file.h"
#include <QDir>
#include <QFile>
#include <sql_server.h>
#include <test_session.h>
#include <testkit.h>
#include <text_rows.h>
#include <thread>

// Runs a server over the folder of the test database, so a file in that folder is a database
// there. The base class comes first because the server needs the folder, and login and password
// follow the server because they are read from it.
struct CompanyOnServer : DatabaseTest {
    kit::SqlServer server{{.folder = folder.path()}}; // has the company of the file, too
    const QString login = server.Settings().login, password = server.Settings().password;

    CompanyOnServer()
    {
        // The connection returned is dropped at once; what counts is the empty file that stays.
        for (const char* name : {"Korvat_nova", "Korvat_prazdna", "Cizi"})
            OpenEngineFile(folder.filePath(QString::fromLatin1(name) + ".db"), {.create = true});
    }
    std::unique_ptr<Database> Open(const QString& database, bool forSession = false) const
    {
        return OpenOnServer(
            {.host = server.Host(), .database = database, .login = login, .password = password, .isOwn = true, .forSession = forSession});
    }
    // Gives "nothing" when the work succeeds, so a test can expect success and failure in the same
    // way.
    static QString Refusal(const std::function<void()>& work)
    {
        try {
            work();
            return "nothing";
        } catch (const Error& error) {
            return error.Text();
        }
    }
};

// Fills an empty database from a script of one table, after three servers that must be refused:
// one with a foreign collation, one that is case-sensitive and one where the login doesn't own the
// database.
TEST_F(CompanyOnServer, BeginsInAnEmptyDatabase)
{
    QDir(folder.path()).mkpath("scripts/schema");
    QFile script(folder.filePath("scripts/schema/100.sql"));
    ASSERT_TRUE(script.open(QFile::WriteOnly));
    script.write(
        "CREATE TABLE _UsersGroups (usgID char(32), usgType int, usgAdmin bit, usgPass varchar(200), usgInternal varchar(200), "
        "usgPassChanged datetime, usgLastUpdated datetime)\nGO\nINSERT INTO _UsersGroups (usgID,usgType,usgAdmin) VALUES ('1',1,1)");
    script.close();
    const auto fill = [&] {
        FillDatabase({{}, folder.filePath("scripts"), kPassword, {}, {}}, [&](bool forSession) { return Open("Korvat_nova", forSession); });
    };
    for (const auto& [collation, owns, reason] : {std::tuple("SQL_Latin1_General_CP1_CI_AS", true, "řazení SQL_Latin1_General_CP1_CI_AS"),
             {"Czech_CS_AS", true, "Czech_CI_AS."}, {"Czech_CI_AS", false, "není vlastníkem"}}) {
        // Serves the same folder, so the refusals concern the very database that is filled below.
        // That filling succeeds only if they left nothing behind, because a filled database is
        // refused.
        const kit::SqlServer other({.folder = folder.path(), .collation = collation, .ownsDatabases = owns});
        const QString refusal = Refusal([&] {
            FillDatabase({{}, folder.filePath("scripts"), kPassword, {}, {}}, [&](bool forSession) {
                return OpenOnServer(
                    {.host = other.Host(), .database = "Korvat_nova", .login = login, .password = password, .forSession = forSession});
            });
        });
        EXPECT_TRUE(refusal.contains(reason)) << refusal.toStdString();
    }
    fill();
    // The script inserts the user without a password, so the one found here was set by
    // FillDatabase.
    EXPECT_FALSE(Open("Korvat_nova")->Execute("SELECT usgPass FROM _UsersGroups").Value().ToText().isEmpty());
    EXPECT_TRUE(Refusal(fill).contains("--connect"));
}

// Moves a file that holds more than the program's own tables: an added table, column and trigger,
// a reserved word as a name, NULL, and bytes that begin with zero. The first move breaks off
// halfway, the second succeeds and a third is refused.
TEST_F(CompanyOnServer, TakesOverEverythingThatAFileHolds)
{
    const std::unique_ptr<Database> file = OpenEngineFile(folder.filePath("Korvat.db"));
    file->Execute("CREATE TABLE kdOsobaMy (ID varchar(32) NOT NULL PRIMARY KEY, [order] varchar(40), photo varbinary(max))");
    // The varchar column can't hold "ễ" on the server, which stores a plain "e" there.
    // MoveToServer has to report the replacement.
    file->Execute("INSERT INTO kdOsobaMy VALUES ('1','Příliš žluťoučký ễ',NULL),('2',NULL,0x00FF)");
    file->Execute("ALTER TABLE cisBanka ADD own varchar(10)");
    file->Execute("INSERT INTO vhpPriBanka (vhp_obdId) VALUES (202605) " // a row that goes with another one
                  "INSERT INTO vpsPlatSraz (vps_vhpId,vps_kdsId,vps_kdoId,vps_mdkodId,vpsPen) SELECT vhpId,1,1,7900,100 FROM vhpPriBanka");
    file->Execute("CREATE TRIGGER TL_cisBanka ON cisBanka FOR DELETE AS UPDATE kdOsobaMy SET [order]='deleted'");
    QStringList replaced;
    const auto move = [&] {
        const auto open = [&](bool forSession) { return Open("Korvat_nova", forSession); };
        replaced = MoveToServer(*file, kit::source("database"), open);
    };
    // Gives up at a statement in the middle of the move, to show that the database then counts as
    // empty and the move can be repeated.
    server.OnText([](const QString& text) {
        if (text.contains("DELETE FROM [kdOsobaMy]")) throw kit::SqlServer::GivesUp{{sql::kUserError, "no room"}};
    });
    EXPECT_TRUE(Refusal(move).contains("Nic se nepřeneslo."));
    server.OnText({});
    EXPECT_TRUE(Refusal([&] { CheckFilledDatabase(*Open("Korvat_nova")); }).contains("je prázdná")) << "nobody works in a half of it";
    EXPECT_EQ(Refusal(move), "nothing");
    EXPECT_EQ(replaced, QStringList("kdOsobaMy: „Příliš žluťoučký ễ“ → „Příliš žluťoučký e“"));
    EXPECT_TRUE(Refusal(move).contains("--connect"));
    // Brings the file in line with the one replaced character, so that the comparison below can
    // demand equal rows in the tables.
    file->Execute("UPDATE kdOsobaMy SET [order]='Příliš žluťoučký e' WHERE ID='1'");

    const std::unique_ptr<Database> moved = Open("Korvat_nova");
    for (const QString& table : file->Tables()) {
        // Sessions belong to the connections of one place, so their rows may differ.
        if (table == "_AppSessions" || table == "_SessionScripts") continue;
        const QString rows = "SELECT * FROM [" + table + "] ORDER BY 1";
        EXPECT_EQ(TextRows(moved->Execute(rows)), TextRows(file->Execute(rows))) << table.toStdString();
    }
    // Fires the trigger that was created in the file, which proves that it came along and works.
    moved->Execute("DELETE FROM cisBanka");
    EXPECT_EQ(moved->Execute("SELECT [order] FROM kdOsobaMy").Value(), "deleted");
}

// Add returns a number that starts at 1, while `selected` is an index from 0. Korvat_treti has no
// file of its name and changes nothing; Korvat_firma has one, so its entry 4 is selected, index 3.
// With true as the second argument the new entry is selected under another name as well.
TEST_F(CompanyOnServer, IsOfferedBeforeTheFileThatItCameFrom)
{
    const auto add = [&](const QString& host, const char* database) {
        return DatabaseList::Add({host, QString::fromLatin1(database), {}, {}, 0, {}});
    };
    add("file", "Korvat_firma");
    add("file", "Korvat_jina");
    EXPECT_EQ(DatabaseList::Read(-1).selected, 0);
    EXPECT_EQ(add(server.Host(), "Korvat_treti"), 3);
    EXPECT_EQ(DatabaseList::Read(-1).selected, 0);
    EXPECT_EQ(add(server.Host(), "Korvat_firma"), 4);
    EXPECT_EQ(DatabaseList::Read(-1).selected, 3);
    EXPECT_EQ(DatabaseList::Add({server.Host(), "Korvat_jinak", {}, {}, 0, {}}, true), 5);
    EXPECT_EQ(DatabaseList::Read(-1).selected, 4) << "whatever it is called there";
}

TEST_F(CompanyOnServer, IsOpenedByItsNumber)
{
    const auto add = [&](const char* database, const QString& secret) {
        return DatabaseList::Add({server.Host(), QString::fromLatin1(database), login, secret, 0, {}});
    };
    EXPECT_EQ(add("Korvat_prazdna", password), 1);
    // The same server and database again give the same number 2: the entry is overwritten and the
    // later password counts.
    EXPECT_EQ(add("Korvat", "old"), 2);
    EXPECT_EQ(add("Korvat", password), 2);
    // The server has no such database, so no entry is made and number 3 stays unknown below.
    EXPECT_TRUE(Refusal([&] { add("Mzdy", password); }).contains("„Mzdy“"));
    const IniFile entries(GetApp().GetIniPath() + "DB.ini");
    // The entry doesn't hold the password as typed; UnscrambleHex gives it back.
    EXPECT_FALSE(entries.ReadString("DB2", "Pswd").contains(password));
    EXPECT_EQ(UnscrambleHex(entries.ReadString("DB2", "Pswd")), password);

    EXPECT_TRUE(Refusal([] { ConnectTo("1"); }).contains("je prázdná"));
    EXPECT_TRUE(Refusal([] { ConnectTo("3"); }).contains("číslo 3"));
    ConnectTo("2");
    EXPECT_EQ(GetAppSys().LoginUser({.userName = "admin", .password = kPassword}), LoginResult::OK);
    EXPECT_EQ(GetDB().GetConnectionInfo(), server.Host() + "/Korvat");

    // Outside databases are beside it, unless they say where.
    const QString id = CreateGuidID();
    // Only the database is named. Server and login are taken from the current connection, as the
    // result "/Cizi" on the same host shows.
    GetDB().Run(
        "INSERT INTO _Connections (conID,conCode,conType,conConnection) VALUES (@id,'C','12','Initial Catalog=Cizi')", {{"id", id}});
    const std::shared_ptr<IfwDSFactory> outside = GetDB().ConnectFactoryByID(id);
    EXPECT_EQ(outside->GetConnectionInfo(), server.Host() + "/Cizi");
    EXPECT_EQ(outside->GetTableNames(), QStringList());
    outside->Run("CREATE TABLE zbozi (id int NOT NULL PRIMARY KEY, nazev varchar(20))");
    const auto goods = outside->CreateDS("SELECT * FROM zbozi", true);
    goods->Open();
    goods->Append();
    goods->SetValue("id", 1);
    goods->SetValue("nazev", "Šroub");
    EXPECT_TRUE(goods->Post());
    EXPECT_EQ(outside->GetInt("SELECT COUNT(*) FROM zbozi WHERE nazev='Šroub'"), 1);
}

TEST_F(CompanyOnServer, WhatIsWrittenInPassingWaitsForNobody)
{
    DatabaseList::Add({server.Host(), "Korvat", login, password, 0, {}});
    ConnectTo("1");
    // Only the statement with "slowly" is held up, for 2.5 seconds, which must be longer than
    // RunUnlessOthersWrite is ready to wait. It then gives false instead of an error, and the next
    // call shows that the connection can still be used.
    server.OnText([](const QString& text) {
        if (text.contains("slowly")) std::this_thread::sleep_for(std::chrono::milliseconds(2500));
    });
    EXPECT_FALSE(RunUnlessOthersWrite("UPDATE _Log SET logMessage='slowly'"));
    EXPECT_TRUE(RunUnlessOthersWrite("UPDATE _Log SET logMessage='at once'"));
}
