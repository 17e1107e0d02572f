/*
 * Takes the program from its start to its end: command line, list of databases, login with a
 * forced change of password, main window, and the ways it is told to close. Dialogs wait for an
 * answer, so the user's part is prepared as steps or passed as a function that runs while the
 * answer is given. The later tests work on single parts, the watch over the connection and the
 * controller of the application's state, and call them directly instead of waiting for time to
 * pass.
 */
#include "core/app_status_controller.h"
#include "core/databases.h"
#include "core/factory.h"
#include "core/password.h"
#include "shell/exe_params.h"
#include "shell/start.h"
#include <QAbstractButton>
#include <QFile>
#include <QLabel>
#include <QMdiArea>
#include <QMenuBar>
#include <shell_test.h>

namespace {
// ASSERT_TRUE leaves only this function, not the test that called it, and needs a void return
// type. Opening for writing empties the file, so a second call replaces the earlier settings.
void WriteFile(const QString& name, const QByteArray& content)
{
    QFile file(name);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(content);
}
}

TEST_F(ShellTest, FromTheLoginToTheEnd)
{
    LogInAs("mzdova", "Stare1");
    GetApp().SetParam(15, 15001, true);
    GetApp().SetParam(15, 15003, true);
    GetApp().SetParam(15, 15006, 30);
    // A password last changed 31 days ago is reported as expired at the login.
    GetDB().Run("UPDATE _UsersGroups SET usg_otgID=(SELECT TOP 1 sogID FROM _Organization),usgPassChanged=DATEADD(day,-31,GETDATE()) WHERE "
                "usgLoginName='mzdova'");
    WriteFile(folder.filePath("ini/DB.ini"), "[DB]\nCount=1\n[DB1]\nHost=file\nAlias=Firma\n");

    // Set up before StartApplication, which returns only after the dialogs are done. The steps
    // follow the order of the dialogs: a wrong password, the right but expired one, a new one that
    // is refused, and one that is accepted.
    const Steps user({
        [] { return TypeInto("edUserName", "mzdova") && TypeInto("edPassword", "nevim") && Press("btnLogin"); },
        [] { return Answer("Chybné přihlašovací jméno nebo heslo.", "OK"); },
        [] { return TypeInto("edPassword", "Stare1") && Press("btnLogin"); },
        [] { return Answer("Platnost přístupového hesla vyprchala.", "OK"); },
        [] {
            // "noveheslo" has no capital letter and is refused. The dialog stays open with the old
            // password still filled in, so the next attempt types only the two new fields.
            return TypeInto("edOldPassword", "Stare1") && TypeInto("edNewPassword", "noveheslo") && TypeInto("edConfirm", "noveheslo")
                && Press("btnOK");
        },
        [] { return Answer("velké písmeno", "OK"); },
        [] { return TypeInto("edNewPassword", "NoveHeslo") && TypeInto("edConfirm", "NoveHeslo") && Press("btnOK"); },
    });
    const auto window = StartApplication({}, {}, shell);
    ASSERT_TRUE(window);
    EXPECT_EQ(MenuEntries(*window->menuBar()), QStringList({"Moduly", "Úpravy", "Okno", "Nápověda"}));
    EXPECT_EQ(MenuEntries(*window->findChild<QMenu*>("actModulesMenu")).last(3), QStringList({"Změna hesla...", "-", "Konec"}));
    // The new password must have been stored, not just accepted by the dialog.
    EXPECT_EQ(GetAppSys().LoginUser({.userName = "mzdova", .password = "NoveHeslo"}), LoginResult::OK);

    kit::answer("OK", [&] { EXPECT_TRUE(window->RunAction("actAbout")); });
    EXPECT_EQ(kit::answer("Ne", [&] { window->RunAction("actExit"); }), "Skutečně si přejete zavřít aplikaci?");
    EXPECT_TRUE(window->isVisible());
    shell.ConnectionLost();
    // Once the connection is lost, the progress window has a button that ends the program.
    const auto closeAfterLoss = [] { Shown("InProg")->findChild<QAbstractButton*>()->click(); };
    // Enter must choose No here, so the window stays open until the question is answered with Ano.
    EXPECT_TRUE(kit::answer(kit::kEnterMeansNo, closeAfterLoss).contains("Co není uložené, se ztratí."))
        << "it stands where another button was";
    EXPECT_TRUE(window->isVisible());
    kit::answer("Ano", closeAfterLoss);
    EXPECT_FALSE(window->isVisible());
}

TEST(Start, ReadsTheCommandLine)
{
    // Keys are read in any case, and only the first colon divides, so "Action:actA:b" gives
    // "actA:b". A bad number or an unknown word makes the whole line invalid and leaves the
    // defaults, -1 for the database and 0 for the language.
    const struct {
        QStringList words;
        bool valid;
        QString user, action;
        int database, language;
    } cases[] = {
        {{"user:Jana Nová", "DBID:3"}, true, "Jana Nová", "", 3, 0},
        {{"Action:actA:b", "Lang:1033"}, true, "", "actA:b", -1, 1033},
        {{"DbId:abc", "Lang:x"}, false, "", "", -1, 0},
        {{"something:else", "word"}, false, "", "", -1, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.words.join(' ').toStdString());
        TfwCoreExeParams params;
        EXPECT_EQ(params.Parse(c.words), c.valid);
        EXPECT_EQ(params.user, c.user);
        EXPECT_EQ(params.action, c.action);
        EXPECT_EQ(params.database, c.database);
        EXPECT_EQ(params.language, c.language);
    }
}

TEST_F(ShellTest, OffersTheDatabases)
{
    // Writes a fresh DB.ini with three databases and reads it back; -1 means that no database was
    // asked for.
    const auto selected = [&](const char* settings, int wanted) {
        WriteFile(folder.filePath("ini/DB.ini"),
            QByteArray("[DB]\nCount=3\n") + settings + "\n[DB1]\nHost=srv;x\n[DB2]\nDbPostfix=b\n[DB3]\nAlias=C\n");
        return DatabaseList::Read(wanted);
    };
    // Settings count from 1 and the selection from 0, so Default=2 selects 1. Default=9 lies
    // beyond the list and ends at the last entry, 2. An explicit wish for 3 goes before the
    // default.
    EXPECT_EQ(selected("Default=2", -1).selected, 1);
    EXPECT_EQ(selected("Default=9", -1).selected, 2);
    EXPECT_EQ(selected("Default=2", 3).selected, 2);
    const DatabaseList list = selected("LastAsDefault=1\nDefault=2", -1);
    list.Remember(list.entries[2]);
    // DB.ini has been written anew since Remember, so the remembered choice is kept outside it,
    // and it wins over Default=2.
    EXPECT_EQ(selected("LastAsDefault=1\nDefault=2", -1).selected, 2);
    // Without an alias the caption is made of host and database. The semicolon in the host must
    // survive the connection text, where it could be mistaken for a separator.
    EXPECT_EQ(list.entries[0].caption, "srv;x - Korvat");
    EXPECT_EQ(ConnectionParts::Read(list.entries[0].ConnectionText()).host, "srv;x");
    EXPECT_EQ(list.entries[1].database, "Korvat_b");
    EXPECT_EQ(DatabaseList{}.selected, -1);
}

// The state that administrators set reaches people also while a long run shows its progress.
TEST_F(ShellTest, TellsOfTheApplicationState)
{
    TfwAppStatusController session(GetDBSys().CloneForSession());
    ASSERT_TRUE(session.Start());
    GetProgressWin().Show("Výpočet");
    // An empty notice means that the user must be told nothing. With state 21 that depends on the
    // name: ADMIN causes no notice, another name does.
    const struct {
        int state;
        const char* exclusive;
        const char* notice;
    } cases[] = {{0, "", ""}, {5, "", ""}, {112, "", ""}, {11, "", "Administrátor potřebuje provést změny"}, {21, "ADMIN", ""},
        {21, "jiný", "Uživateli jiný byl přidělen"}, {22, "jiný", "Aplikace bude ukončena za 5 minut."}, {12, "", ""}};
    // Finds the notice as the visible window that has a button, which the progress window shown
    // above must not have. It then closes the notice, so that the next case does not read the old
    // one.
    const auto notice = [] {
        QString text;
        for (const QWidget* window : QApplication::topLevelWidgets())
            if (window->isVisible() && window->findChild<QAbstractButton*>()) text = window->findChild<QLabel*>("Message")->text();
        GetSpecDialogWin().Close();
        return text;
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.state);
        GetApp().SetParam(0, 1, c.state);
        GetApp().SetParam(0, 3, c.exclusive);
        session.Beat();
        const QString told = notice();
        EXPECT_TRUE(*c.notice ? told.contains(c.notice) : told.isEmpty()) << told.toStdString();
    }
    // The state is reset so that the next notice can come only from the changed version. The
    // second controller starts before that change and notices it at its next beat.
    GetApp().SetParam(0, 1, 0);
    TfwAppStatusController older(GetDBSys().CloneForSession());
    ASSERT_TRUE(older.Start());
    GetDB().Run("UPDATE _SchemaScripts SET hash='99' WHERE name='version'");
    older.Beat();
    EXPECT_TRUE(notice().contains("Aplikace bude ukončena za 5 minut."));
    GetStatusWin().Close(); // of the other kind: stays open
    EXPECT_TRUE(Shown("InProg"));
    GetProgressWin().Close();
    EXPECT_FALSE(Shown("InProg"));
}

TEST_F(ShellTest, BringsALostConnectionBack)
{
    bool mayClose = false;
    // The watch asks this function before it ends the program; changing mayClose later changes the
    // answer.
    TfwConnectionWatch watch([&] { return mayClose; });
    watch.Lost();
    EXPECT_TRUE(watch.IsLost());
    EXPECT_FALSE(Shown("InProg")->findChild<QAbstractButton*>()->hasFocus()) << "a Space typed on would end the program";
    SetDatabaseOpener([](const ConnectionParts&) -> std::unique_ptr<Database> { throw Error("no server"); });
    watch.Reconnect();
    // The normal opener is put back before the assertion, which could leave the test and would let
    // the failing one stay in place.
    SetDatabaseOpener({});
    ASSERT_TRUE(watch.IsLost());
    EXPECT_TRUE(Shown("InProg")) << "the user can close the program";
    // The same call succeeds once the server answers, takes the window away and leaves a working
    // connection.
    watch.Reconnect();
    EXPECT_FALSE(watch.IsLost());
    EXPECT_FALSE(Shown("InProg"));
    EXPECT_EQ(GetDB().GetInt("SELECT 1"), 1);

    watch.Lost();
    // mayClose is still false, so the click must leave the window open for another try.
    Shown("InProg")->findChild<QAbstractButton*>()->click();
    ASSERT_TRUE(Shown("InProg")) << "a screen refused to close";
    mayClose = true;
    Shown("InProg")->findChild<QAbstractButton*>()->click();
    EXPECT_FALSE(Shown("InProg"));
}
