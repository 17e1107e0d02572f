/*
 * Tests the session layer against a real database file that the DatabaseTest fixture provides
 * together with a logged-in administrator. Users, rights, registers and screens are mostly written
 * by plain SQL and then read through the application objects, so the tests also fix which tables
 * and columns those objects go by. Several tests open a second connection to the same database to
 * see how locks and waiting behave. The rest covers the reading of connection texts and the
 * storing of logins in them.
 */
#include "base/sql_literals.h"
#include "base/system.h"
#include "core/app_status_controller.h"
#include "core/doc_num_reg.h"
#include "core/factory.h"
#include "core/password.h"
#include "core/right_keys.h"
#include "core/secrets.h"
#include <QFile>
#include <test_session.h>

namespace {

// The id must exist before the password is stored, because StoredPassword::Of takes the id and the
// admin flag along with the password. The user also becomes a member of a group that has his own
// id.
QString AddUser(const QString& login, const QString& password, bool admin = false)
{
    const QString id = CreateGuidID();
    const StoredPassword stored = StoredPassword::Of(id, password, admin);
    GetDB().Run("INSERT INTO _UsersGroups (usgID,usgType,usgName,usgLoginName,usgPass,usgInternal,usgAdmin,usg_lngID) VALUES "
                "(@id,1,@login,@login,@pass,@internal,@admin,1029)",
        {{"id", id}, {"login", login}, {"pass", stored.pass}, {"internal", stored.internal}, {"admin", admin}});
    GetDB().Run("INSERT INTO _Users2Groups (u2g_usgID,u2gUser_usgID) VALUES (@id,@id)", {{"id", id}});
    return id;
}

// Takes the id of a user or of a group alike, as both are kept in _UsersGroups.
void Grant(const QString& holder, const QString& right, bool readOnly)
{
    GetDB().Run("INSERT INTO _UsrGrpRights (ugr_usgID,ugr_rigID,ugrReadOnly) VALUES (@holder,@right,@readOnly)",
        {{"holder", holder}, {"right", right}, {"readOnly", readOnly}});
}

}

TEST_F(DatabaseTest, NewFilesAreForTheirOwnerAndHisGroup)
{
    WriteFile(folder.filePath("pasky.txt"), "29217");
    // Covers the bits for others alone; what the group may do is left open.
    EXPECT_FALSE(QFile::permissions(folder.filePath("pasky.txt")) & (QFile::ReadOther | QFile::WriteOther));
}

TEST_F(DatabaseTest, LogsInByNameAndPassword)
{
    AddUser("o'neil", "x");
    const QString other = AddUser("boss", "x", true);
    const auto login = [](const char* name, const char* password) {
        return GetAppSys().LoginUser({.userName = name, .password = password});
    };
    // The name is found whatever its letter case, and the quote in it doesn't end any SQL text.
    // Afterwards GetUserLogin gives the name as it is stored, not as it was typed.
    EXPECT_EQ(login("O'Neil", "x"), LoginResult::OK);
    EXPECT_EQ(GetApp().GetUserLogin(), "o'neil");
    EXPECT_TRUE(QFile::exists(GetApp().GetIniPath()));
    // Unlike the name, the password must agree in letter case.
    EXPECT_EQ(login("O'Neil", "X"), LoginResult::WrongPassword);
    EXPECT_EQ(login("nobody' OR 1=1--", "x"), LoginResult::UnknownUser);
    EXPECT_EQ(login("boss", "x"), LoginResult::OK);
    // Both password columns have to fit together: with usgInternal emptied, the same password that
    // worked a moment ago is refused.
    GetDB().Run("UPDATE _UsersGroups SET usgInternal='' WHERE usgID=@id", {{"id", other}});
    EXPECT_EQ(login("boss", "x"), LoginResult::WrongPassword) << "set by somebody who may not";
    EXPECT_EQ(GetAppSys().LoginUser({.userName = "admin", .password = "", .domainLogin = true}), LoginResult::UnknownUser);
}

TEST_F(DatabaseTest, AddsUpTheRightsOfAllGroups)
{
    const QString user = AddUser("user", "x"), right = CreateGuidID();
    IfwApp& app = GetApp();
    // The right of the named user counts, not that of the one who asks, so the answer stays None
    // until something is granted.
    EXPECT_EQ(app.GetUserRight(user, right), Right::None) << "asked by an administrator";
    Grant(user, right, true);
    EXPECT_EQ(app.GetUserRight(user, right), Right::ReadOnly);
    // Membership in the group of all users is an ordinary row too. The group grants Full and the
    // user himself has ReadOnly, and the stronger of the two wins.
    GetDB().Run("INSERT INTO _Users2Groups (u2g_usgID,u2gUser_usgID) VALUES (@g,@u)", {{"g", kAllUsersGroupID}, {"u", user}});
    Grant(kAllUsersGroupID, right, false);
    EXPECT_EQ(app.GetUserRight(user, right), Right::Full);
    // A grant marked as not valid no longer counts, so the answer falls back to the user's own
    // ReadOnly.
    GetDB().Run("UPDATE _UsrGrpRights SET ugrValid=0 WHERE ugr_usgID=@g", {{"g", kAllUsersGroupID}});
    EXPECT_EQ(app.GetUserRight(user, right), Right::ReadOnly);
    // The administrator has Full without any grant. With true as the second argument the same
    // question yields None.
    EXPECT_EQ(app.GetRight(right), Right::Full);
    EXPECT_EQ(app.GetRight(right, true), Right::None);
}

TEST_F(DatabaseTest, ReadsAndWritesSettings)
{
    IfwApp& app = GetApp();
    EXPECT_EQ(app.GetParam(15, 15002), 6);
    EXPECT_TRUE(app.SetParam(15, 15002, 8));
    EXPECT_EQ(app.GetParam(15, 15002), 8);
    // The third argument asks for the value as of a day. There was none in 1999, so the result is
    // null and not the present 8.
    EXPECT_TRUE(app.GetParam(15, 15002, DateTime(QDate(1999, 1, 1))).IsNull());
    // A parameter that doesn't exist is not created; the call says false.
    EXPECT_FALSE(app.SetParam(99, 1, 5));
    // Macros turn into quoted SQL literals, and an unknown one stays as it was written.
    EXPECT_EQ(GetTools().ReplaceMacros("#UserName#,#x#"), "'admin',#x#");
    // The doubled quotes belong to this literal, so the stored name is U dvou 'koček'. The macro
    // has to double them again for its own literal.
    GetDB().Run("UPDATE sysOrganiz SET orgNazev='U dvou ''koček''',orgZkracNazev='Kočky'");
    EXPECT_EQ(GetTools().ReplaceMacros("#OrgName#,#OrgShortName#,#OrgID#"), "'U dvou ''koček''','Kočky','" + app.GetObjectGroupID() + "'");
}

TEST_F(DatabaseTest, DrawsEachNumberOnce)
{
    const QString table = CreateGuidID(), definition = CreateGuidID(), reg = CreateGuidID();
    GetDB().Run("CREATE TABLE doc (docID int NOT NULL PRIMARY KEY, doc_nrgID char(32), docNo varchar(20), docValid bit)");
    // These rows lead from the register to the column it numbers: register, definition, table doc,
    // column docNo.
    GetDB().Run("INSERT INTO _Tables (tblID,tblName,tblPrefix) VALUES (@t,'doc','doc')", {{"t", table}});
    GetDB().Run("INSERT INTO _NumRegDefinition (nrdID,nrd_tblID,nrdNRFieldName) VALUES (@d,@t,'docNo')", {{"d", definition}, {"t", table}});
    GetDB().Run(
        "INSERT INTO _NumReg (nrgID,nrg_nrdID,nrgPrefix,nrgLenght,nrgMinValue) VALUES (@r,@d,'FA',8,1)", {{"r", reg}, {"d", definition}});
    IfwDocNumReg& numbers = GetDB().GetDocNumReg();
    // The length 8 includes the prefix: FA takes two characters, so the number 1 is padded to six
    // digits.
    EXPECT_EQ(numbers.NextNumber(reg), "FA000001");
    const auto add = [&](int id, const char* number) {
        GetDB().Run("INSERT INTO doc VALUES (@id,@reg,@number,1)", {{"id", id}, {"reg", reg}, {"number", number}});
    };
    // Compared as texts, FA999999 would be the greatest, and the next number would be FA1000000,
    // which exists already. As numbers the greatest is 1000000, so 1000001 follows, even though it
    // is longer than the set length.
    add(1, "FA999999");
    add(2, "FA1000000");
    EXPECT_EQ(numbers.NextNumber(reg), "FA1000001") << "as numbers, not as texts";
    // An unknown register gives a fixed text and no error.
    EXPECT_EQ(numbers.NextNumber("x"), "UNK");
    add(3, "FA?");
    EXPECT_THROW(numbers.NextNumber(reg), Error) << "not a number that may exist already";
    // The unreadable number has to go, or NextNumber below would throw as well.
    GetDB().Run("DELETE FROM doc WHERE docID=3");

    GetDB().BeginTrans();
    // Drawing a number inside a transaction keeps a lock until that transaction ends, so two users
    // can't draw the same one.
    numbers.NextNumber(reg);
    auto other = OpenDatabase(ConnectionParts::Read("Database=Korvat"));
    // Returning false gives up the wait, so the blocked statement fails instead of hanging the
    // test.
    other->onWait = [](double) { return false; };
    EXPECT_THROW(other->Execute("UPDATE _NumReg SET nrgPrefix=nrgPrefix"), DatabaseError) << "others wait for this transaction";
    GetDB().RollbackTrans();
}

TEST_F(DatabaseTest, RemovesAllOfAScreenOrNothing)
{
    const QString form = CreateGuidID(), view = CreateGuidID(), right = CreateGuidID();
    // One sum over five tables. The fresh database has rows in them already, so the test compares
    // with the count taken at the start.
    const auto left = [] {
        return GetDB().GetInt(
            "SELECT (SELECT COUNT(*) FROM _Forms)+(SELECT COUNT(*) FROM _FormView)+(SELECT COUNT(*) FROM _FormControls)+(SELECT "
            "COUNT(*) FROM _LangText WHERE lnt_obtID=3)+(SELECT COUNT(*) FROM _UsrGrpRights)");
    };
    const qint64 others = left();
    GetDB().Run("INSERT INTO _Forms (frmID,frmName) VALUES (@f,'frmX')", {{"f", form}});
    GetDB().Run("INSERT INTO _FormView (frvID,frv_frmID) VALUES (@v,@f)", {{"v", view}, {"f", form}});
    GetDB().Run("INSERT INTO _FormControls (frcID,frc_frvID) VALUES (@c,@v)", {{"c", CreateGuidID()}, {"v", view}});
    EXPECT_TRUE(GetDB().AddRightObject(right, rights::kForms, obt::kForm, form));
    EXPECT_TRUE(GetDB().GetLangTexts(obt::kForm, form, false, {{1033, "", "Form", ""}}));
    // Three rows were inserted by hand above; AddRightObject and GetLangTexts added the other
    // three.
    EXPECT_EQ(left(), others + 6);
    // A foreign key from outside makes the deletion of the form fail. The rows that depend on the
    // form must then still be there, and the user gets exactly one message.
    GetDB().Run("CREATE TABLE keeps (f char(32) REFERENCES _Forms(frmID))");
    GetDB().Run("INSERT INTO keeps VALUES (@f)", {{"f", form}});
    EXPECT_FALSE(GetDBSys().DeleteForm(form));
    EXPECT_EQ(left(), others + 6);
    EXPECT_EQ(observer.messages.size(), 1);
    GetDB().Run("DELETE FROM keeps");
    EXPECT_TRUE(GetDBSys().DeleteForm(form));
    EXPECT_EQ(left(), others);
}

TEST_F(DatabaseTest, KeepsTheSessionAliveAndObeysTheState)
{
    // Each call builds a controller on a session of its own and drops it when the statement ends,
    // so the starts don't disturb one another.
    const auto start = [] { return TfwAppStatusController(GetDBSys().CloneForSession()).Start(); };
    EXPECT_TRUE(start());
    EXPECT_TRUE(GetApp().GetActiveSessions().isEmpty()) << "only the others";
    GetApp().SetParam(0, 1, 5);
    EXPECT_FALSE(start());
    // This state refuses the start as well, until parameter 3 names the user who may still come
    // in. The name is given there with a capital letter and fits all the same.
    GetApp().SetParam(0, 1, 21);
    EXPECT_FALSE(start());
    GetApp().SetParam(0, 3, "Admin");
    EXPECT_TRUE(start());
}

TEST_F(DatabaseTest, WhatWaitsForTheLogIsWrittenAtTheEnd)
{
    const QString type = Value("SELECT TOP 1 lgtID FROM _LogType WHERE lgtValid=1").ToText();
    const auto other = OpenDatabase(ConnectionParts::Read("Database=Korvat"));
    other->Begin();
    // Sets the column to itself: nothing changes, but the other connection now holds the lock for
    // writing.
    other->Execute("UPDATE _Organization SET sogType=sogType");
    GetApp().WriteLog(type, "zápis");
    other->Rollback();
    // WriteLog returned without an error although it couldn't write. The entry is kept aside, and
    // the end of the lock alone doesn't bring it into the table; WriteWaitingLog does.
    EXPECT_EQ(Value("SELECT COUNT(*) FROM _Log WHERE logMessage='zápis'"), 0);
    GetAppSys().WriteWaitingLog();
    EXPECT_EQ(Value("SELECT COUNT(*) FROM _Log WHERE logMessage='zápis'"), 1);
}

// Who is logged in stands beside the database, and a saved copy comes without it.
TEST_F(DatabaseTest, ACopyOfTheDatabaseAloneIsEnough)
{
    const QString copy = folder.filePath("copy.db");
    // The connection is closed first, so that the file is complete when it is copied.
    GetDBSys().GetDefaultFactory()->CloseConnection();
    ASSERT_TRUE(QFile::copy(folder.filePath("Korvat.db"), copy));
    const auto database = OpenDatabaseFile(copy, false);
    EXPECT_EQ(database->Execute("SELECT COUNT(*) FROM _AppSessions").sets.at(0).At(0, 0).ToInt(), 0);
    database->CheckFile();
}

TEST(ConnectionParts, AreReadAsOtherProgramsWriteThem)
{
    // Three ways of writing the same connection: lines, an OLE DB string and an ODBC string. The
    // semicolon in the password is protected by quotes or braces, and the empty Jet password must
    // not replace the real one.
    for (const char* text : {"Host=SRV\nDatabase=Mzdy\nLogin=sa\nPswd=\"a;b\"",
             "Provider=X;Data Source=SRV;Initial Catalog=Mzdy;User ID=sa;Password='a;b';Jet OLEDB:Database Password=\"\"",
             "ODBC;DRIVER={SQL Server};SERVER=SRV;DATABASE=Mzdy;UID=sa;PWD={a;b}"}) {
        const ConnectionParts parts = ConnectionParts::Read(text);
        EXPECT_EQ(parts.host + '|' + parts.database + '|' + parts.login + '|' + parts.password, "SRV|Mzdy|sa|a;b");
        const QString hidden = ConnectionParts::Replace(text, &ConnectionParts::password, "#PASS#");
        // A replacement that stopped at the semicolon would leave the tail ;b of the password in
        // the text.
        EXPECT_TRUE(hidden.contains("=sa") && hidden.contains("=#PASS#") && !hidden.contains(";b"));
    }
}

TEST_F(DatabaseTest, StoredConnectionsTakeLoginsAsTheyAre)
{
    const QString login = ScrambleHex("a;b"), password = ScrambleHex("#Date#\"x");
    // The same text is scrambled differently each time, so stored values can't be compared with
    // one another.
    EXPECT_NE(login, ScrambleHex("a;b"));
    GetDB().Run("INSERT INTO _Connections (conID,conCode,conType,conConnection,conLogin,conPass) VALUES "
                "(@id,'C','3','Database=D#YYYY#;Login=#LOGIN#;"
                "Pswd=#pass#',@l,@p)",
        {{"id", CreateGuidID()}, {"l", login}, {"p", password}});
    // The values are chosen to break a simple replacement: the login has a semicolon, the password
    // a quote and something that looks like a macro. Both must come back unchanged, while #YYYY#
    // in the text itself is expanded.
    const ConnectionParts parts = ConnectionParts::Read(GetDB().GetFactoryByCode("C"));
    EXPECT_EQ(parts.login, "a;b");
    EXPECT_EQ(parts.password, "#Date#\"x");
    EXPECT_EQ(parts.database, "D" + QString::number(QDate::currentDate().year()));
    EXPECT_EQ(GetDB().GetFactoryByCode("unknown"), "");
    GetDB().Run("UPDATE _Connections SET conPass='00'");
    // A password that can't be unscrambled is an error, whereas an unknown code above gives an
    // empty text.
    EXPECT_THROW(GetDB().GetFactoryByCode("C"), Error);
}
