// Who may change whom, what reaches a user, and what is left of him.
#include "admin/rights.h"
#include "admin/user_account.h"
#include "base/sql_literals.h"
#include "core/right_keys.h"
#include <test_session.h>

struct RightsTest : DatabaseTest {
    // Saved by the built-in administrator, who is logged in at first.
    QString AddUser(const QString& login, bool admin = false, const QString& password = "heslo123")
    {
        UserAccount account = NewUserAccount();
        account.loginName = login;
        account.admin = admin;
        account.password = account.confirmation = password;
        AccountField where;
        EXPECT_TRUE(SaveUserAccount(account, where, "kód"));
        return account.id;
    }
    static LoginResult LogIn(const QString& login, const QString& password = "heslo123")
    {
        return GetAppSys().LoginUser({.userName = login, .password = password});
    }
    static QString RightOf(const char* form) // the form's right object
    {
        return Value(QStringLiteral("SELECT rigID FROM _RightObjects INNER JOIN _Forms ON frmID=rigObjectID WHERE frmName='%1'").arg(form))
            .ToText();
    }
    static QString AddGroup(const QString& name)
    {
        const QString id = CreateGuidID();
        GetDB().Run("INSERT INTO _UsersGroups (usgID,usgType,usgName) VALUES (@id,2,@name)", {{"id", id}, {"name", name}});
        return id;
    }
};

// A new user is in the group of all users. Only administrators let somebody into the payroll's.
TEST_F(RightsTest, PayIsForThePayrollsGroup)
{
    const QString user = AddUser("novy"), payroll = Value("SELECT usgID FROM _UsersGroups WHERE usgName='Mzdová účtárna'").ToText();
    const auto has = [&](const char* names) {
        return Rows(
            QStringLiteral("SELECT DISTINCT name FROM (SELECT frmID AS id,frmName AS name FROM _Forms UNION SELECT actID,actName FROM "
                           "_Actions UNION SELECT repID,frmName FROM _Reports INNER JOIN _Forms ON frmID=rep_frmID) o INNER JOIN "
                           "_RightObjects ON rigObjectID=id INNER JOIN _UsrGrpRights ON ugr_rigID=rigID INNER JOIN _Users2Groups ON "
                           "u2g_usgID=ugr_usgID WHERE u2gUser_usgID='%1' AND name IN (%2) ORDER BY 1")
                .arg(user, QLatin1StringView(names)));
    };
    constexpr char kPay[] = "'actCistPrij','actUVP','actVypocetDoplatkuMzdy','frmMesData','frmPracPomerMesData','frmSrazky','frmUVP','"
                            "frmVP2EMail','pam602','pam7931'";
    EXPECT_EQ(has("'actPracPomery','frmPracPomerViewer'").size(), 2);
    EXPECT_EQ(has(kPay), QStringList());
    AddUser("ucetni");
    ASSERT_EQ(LogIn("ucetni"), LoginResult::OK);
    EXPECT_THROW(SetMembership(payroll, user, true, Revoked::Deleted), Error);
    ASSERT_EQ(LogIn("admin", kPassword), LoginResult::OK);
    SetMembership(payroll, user, true, Revoked::Deleted);
    EXPECT_EQ(has(kPay).size(), 10);
}

TEST_F(RightsTest, OnlyAdministratorsChangeAdministrators)
{
    const QString users[] = {kSystemUserID, AddUser("prvni", true), AddUser("druhy", true), AddUser("ucetni"), AddUser("jina")};
    enum { BuiltIn, First, Second, Clerk, Other };
    const struct {
        const char* login;
        int self;
        const char *edit, *remove; // one letter for each of the users
    } cases[] = {
        {"admin", BuiltIn, "+++++", "-++++"},
        {"prvni", First, "-+-++", "---++"},
        {"ucetni", Clerk, "---++", "----+"},
    };
    const QString group = AddGroup("Personalisté"), open = RightOf("frmOsobaViewer"), guarded = RightOf("frmRights");
    for (const auto& who : cases) {
        ASSERT_EQ(LogIn(who.login, who.self == BuiltIn ? kPassword : "heslo123"), LoginResult::OK);
        QString edit, remove;
        for (const QString& user : users) {
            edit += MayEditUser(user) ? '+' : '-';
            remove += CheckHolderDeletion(user) ? '+' : '-';
        }
        EXPECT_EQ(edit, who.edit) << who.login;
        EXPECT_EQ(remove, who.remove) << who.login;

        const bool admin = who.self != Clerk;
        const auto refused = [](auto change) {
            try {
                change();
                return false;
            } catch (const Error&) {
                return true;
            }
        };
        EXPECT_EQ(refused([&] { SetMembership(kAdminGroupID, users[Clerk], true, Revoked::Deleted); }), !admin) << who.login;
        EXPECT_EQ(refused([&] { SetGrant(users[Clerk], guarded, Right::Full, Revoked::Deleted); }), !admin) << who.login;
        EXPECT_FALSE(refused([&] { SetMembership(group, users[Clerk], true, Revoked::Deleted); })) << who.login;
        EXPECT_FALSE(refused([&] { SetGrant(group, open, Right::Full, Revoked::Deleted); })) << who.login;
        if (admin) {
            SetMembership(kAdminGroupID, users[Clerk], false, Revoked::Deleted);
            SetGrant(users[Clerk], guarded, Right::None, Revoked::Deleted);
        }
    }
    // A group with a right of administrators is theirs, whatever it is called.
    LogIn("admin", kPassword);
    SetGrant(group, guarded, Right::ReadOnly, Revoked::Deleted);
    LogIn("ucetni");
    EXPECT_THROW(SetMembership(group, users[Clerk], true, Revoked::Deleted), Error);
    EXPECT_FALSE(CheckHolderDeletion(group));
    // Nor does he get round such a right: by the password of somebody who has it, by a second right, by one that it hangs below.
    const QString action = Value("SELECT actID FROM _Actions WHERE actName='actMonitorSql'").ToText(), folder = CreateGuidID(),
                  below = CreateGuidID();
    LogIn("admin", kPassword);
    SetMembership(group, users[Other], true, Revoked::Deleted);
    GetDB().AddRightObject(folder, {}, obt::kRightObject, {});
    GetDB().AddRightObject(below, folder, obt::kRightObject, {});
    EXPECT_EQ(CountToggledRights(folder), 2);
    ToggleAdministratorsRight(below);
    EXPECT_EQ(CountToggledRights(folder), 1);
    for (const auto& [login, may] : {std::pair("prvni", true), {"ucetni", false}}) {
        LogIn(login);
        EXPECT_EQ(MayEditUser(users[Other]), may) << login;
        EXPECT_EQ(CheckNewRight(obt::kAction, action, open), may) << login;
        EXPECT_EQ(CheckRightDeletion(folder), may) << login;
    }
    UserAccount account = ReadUserAccount(users[First]);
    AccountField where;
    EXPECT_THROW(SaveUserAccount(account, where, "kód"), Error);
    account = ReadUserAccount(users[Clerk]);
    account.admin = true;
    EXPECT_TRUE(SaveUserAccount(account, where, "kód"));
    EXPECT_FALSE(ReadUserAccount(users[Clerk]).admin);
}

TEST_F(RightsTest, AUserIsSavedWithAPasswordThatLogsHimIn)
{
    const QString id = AddUser("Novák");
    EXPECT_EQ(LogIn("novák"), LoginResult::OK);
    EXPECT_EQ(GetApp().GetUserName(), "Novák");
    EXPECT_TRUE(GetApp().IsInGroup(kAllUsersGroupID));
    LogIn("admin", kPassword);
    GetApp().SetParam(15, 15001, true); // the policy: 6 letters, a digit
    GetApp().SetParam(15, 15004, true);

    const struct {
        const char *login, *domain;
        std::optional<QString> password;
        const char* confirmation;
        bool admin, saved;
        AccountField where;
        const char* told;
    } cases[] = {
        {"NOVÁK", "", "heslo123", "heslo123", false, false, AccountField::LoginName, "Přihlašovací jméno musí být jedinečné."},
        {" ", "", "heslo123", "heslo123", false, false, AccountField::LoginName, "Položka Přihlašovací jméno musí být vyplněna!"},
        {"dvořák", "", {}, "", false, false, AccountField::Password, "Zadejte přístupové heslo."},
        {"dvořák", "", "", "", false, false, AccountField::Password, "Zadejte přístupové heslo."},
        {"dvořák", "", "beze slov", "beze slov", false, false, AccountField::Password, "Přístupové heslo musí obsahovat min. 1 číslo."},
        {"dvořák", "", "heslo123", "heslo124", false, false, AccountField::Password, "Heslo k potvrzení je jiné než zadané."},
        {"dvořák", "FIRMA\\dvorak", "heslo123", "heslo123", false, true, AccountField::None,
            "Vložené jméno domény není platné.\nPřejete si přesto založit uživatele?"},
        {"dvořák2", "firma\\DVORAK", "heslo123", "heslo123", false, false, AccountField::DomainLogin,
            "Doménové přihlašovací jméno musí být jedninečné."},
        {"správce", "FIRMA\\dvorak", "heslo123", "heslo123", true, true, AccountField::None, ""},
    };
    for (const auto& typed : cases) {
        observer.messages.clear();
        UserAccount account = NewUserAccount();
        account.loginName = typed.login;
        account.domainLogin = typed.domain;
        account.password = typed.password;
        account.confirmation = typed.confirmation;
        account.admin = typed.admin;
        AccountField where;
        EXPECT_EQ(SaveUserAccount(account, where, "kód"), typed.saved) << typed.login;
        EXPECT_EQ(where, typed.where) << typed.told;
        EXPECT_EQ(observer.messages.join('|'), typed.told);
    }
    EXPECT_EQ(LogIn("správce"), LoginResult::OK);
    EXPECT_TRUE(GetApp().IsAdmin());
    EXPECT_EQ(Value("SELECT COUNT(*) FROM _UsersGroups WHERE usgType=1"), 4) << "refused ones left nothing";

    // What was typed is all that changes.
    UserAccount account = ReadUserAccount(id);
    account.signature = "jn";
    AccountField where;
    EXPECT_TRUE(SaveUserAccount(account, where, "kód"));
    EXPECT_EQ(LogIn("novák"), LoginResult::OK);
    EXPECT_EQ(GetApp().GetUserSignature(), "jn");
    LogIn("admin", kPassword);
    account.admin = true;
    EXPECT_FALSE(SaveUserAccount(account, where, "kód")) << "his old password isn't bound to the flag";
}

TEST_F(RightsTest, GrantsReachAUserOneWay)
{
    const QString user = AddUser("novák"), group = AddGroup("Personalisté"), right = RightOf("frmOsobaViewer");
    SetMembership(group, user, true, Revoked::Deleted);
    SetGrant(kAllUsersGroupID, right, Right::None, Revoked::MarkedInvalid);
    const auto shown = [&](const char* function, const QString& holder) {
        return Rows(QStringLiteral("SELECT ISNULL(CAST(IsRO AS varchar(9)),'-') FROM dbo.%1('%2',1029) WHERE ID='%3'")
                        .arg(QLatin1StringView(function), holder, right))
            .join(',');
    };
    const struct {
        QString holder;
        Right level;
        Right reaches;
        const char *ofUser, *ofGroup;
    } steps[] = {
        {group, Right::ReadOnly, Right::ReadOnly, "1", "1"},
        {user, Right::Full, Right::Full, "0", "1"},
        {user, Right::None, Right::ReadOnly, "1", "1"},
        {group, Right::None, Right::None, "", ""},
        {group, Right::Full, Right::Full, "0", "0"},
        {user, Right::ReadOnly, Right::Full, "0", "0"},
    };
    for (const Revoked revoked : {Revoked::Deleted, Revoked::MarkedInvalid}) {
        SetGrant(user, right, Right::None, revoked);
        for (const auto& step : steps) {
            SetGrant(step.holder, right, step.level, revoked);
            EXPECT_EQ(GetApp().GetUserRight(user, right), step.reaches);
            EXPECT_EQ(shown("RightUserRights", user), step.ofUser);
            EXPECT_EQ(shown("RightUserRightsStruct", user), step.ofUser);
            EXPECT_EQ(shown("RightGroupRights", group), step.ofGroup);
        }
    }
    // The tree holds what the right hangs below; a loop in it ends somewhere.
    EXPECT_EQ(Rows("SELECT RName,IsRO FROM dbo.RightGroupRights('" + group + "',1033) ORDER BY RName"),
        QStringList({"Forms|", "Persons [F]|False", "Rights|"}));
    EXPECT_THROW(MoveRight(rights::kAll, right), Error) << "it hangs below it";
    EXPECT_THROW(MoveRight(right, right), Error);
    const QString all = Value("SELECT COUNT(*) FROM _RightObjects").ToText();
    GetDB().Run("UPDATE _RightObjects SET rigParent_rigID=@right WHERE rigID='FA6390FC5ACD428F99A7D3E7B256C282'", {{"right", right}});
    EXPECT_EQ(Value("SELECT COUNT(*) FROM dbo.RightObjectStruct(1029)").ToText(), all);
    EXPECT_EQ(Value("SELECT COUNT(*) FROM dbo.RightGroupRights('" + group + "',1029)"), 3);
}

TEST_F(RightsTest, AUserIsDeletedWholeOrNotAtAll)
{
    const QString user = AddUser("novák");
    const char* const owned =
        "SELECT (SELECT COUNT(*) FROM _UsersGroups WHERE usgID='%1'),(SELECT COUNT(*) FROM _Users2Groups WHERE u2gUser_usgID='%1'),"
        "(SELECT COUNT(*) FROM _PropertyStore WHERE pse_usgID='%1'),(SELECT COUNT(*) FROM _Filters WHERE flt_usgID='%1'),"
        "(SELECT COUNT(*) FROM _Filters WHERE fltPublic=1),(SELECT COUNT(*) FROM _FiltersColumn)";
    const auto left = [&] { return Rows(QString::fromLatin1(owned).arg(user)).join(','); };
    GetDB().Run("INSERT INTO _PropertyStore (pseID,pseObjectID,pse_usgID) VALUES ('P','x',@user)"
                " INSERT INTO _Filters (fltID,fltObjectID,flt_usgID,fltPublic) VALUES ('OWN','x',@user,0),('ALL','x',@user,1)"
                " INSERT INTO _FiltersColumn (flcID,flc_fltID,flcRow) VALUES ('C1','OWN',1),('C2','ALL',1)",
        {{"user", user}});
    const QString before = left();
    EXPECT_EQ(before, "1|2|1|2|1|2");
    GetDB().Run("CREATE TABLE keeps (c char(32) REFERENCES _FiltersColumn(flcID)) INSERT INTO keeps VALUES ('C1')");
    EXPECT_FALSE(DeleteUserOrGroup(user));
    EXPECT_EQ(left(), before);
    GetDB().Run("DELETE FROM keeps");
    EXPECT_TRUE(DeleteUserOrGroup(user, false));
    EXPECT_EQ(left(), before) << "marked invalid";
    EXPECT_EQ(Rows("SELECT fltID FROM _Filters WHERE fltValid<>0"), QStringList("ALL"));
    EXPECT_EQ(LogIn("novák"), LoginResult::UnknownUser);
    GetDB().Run("UPDATE _UsersGroups SET usgValid=1 WHERE usgID=@id", {{"id", user}});
    EXPECT_TRUE(DeleteUserOrGroup(user));
    EXPECT_EQ(left(), "0|0|0|0|1|1") << "filters that others use stay";
    observer.messages.clear();
    EXPECT_FALSE(DeleteUserOrGroup(kAllUsersGroupID));
    EXPECT_EQ(observer.messages, QStringList("Tato hodnota je systémová a nesmí být smazána."));
}
