/*
 * Takes a user's record from an edit screen to its rows in _UsersGroups and _Users2Groups.
 * SaveUserAccount works on a copy of what was typed: it puts back what the caller may not change,
 * tidies the names, refuses or asks, and only then writes in one transaction. The name checks run
 * twice, because dialogs can stand open between the first check and the write. The caller's record
 * is replaced only after a successful save. An empty id tells a new user from an existing one.
 */
#include "admin/user_account.h"
#include "admin/rights.h"
#include "base/sql_literals.h"
#include "base/system.h"
#include "core/password.h"
#include "core/password_policy.h"
#include "core/query_rows.h"

namespace {

constexpr char kLoginTaken[] = "Přihlašovací jméno musí být jedinečné.";
constexpr char kDomainLoginTaken[] = "Doménové přihlašovací jméno musí být jedninečné.";

// The constant false lets a check tell the user, name the field and leave the saving in one return
// statement.
bool Refuse(const char* text, AccountField field, AccountField& where)
{
    where = field;
    FwMessageDlg(QString::fromUtf8(text), DialogType::Information);
    return false;
}

bool Ask(const QString& question, DialogType type) { return FwMessageDlg(question, type, mbYesNo) == DialogResult::Yes; }

// Letter case doesn't count: "Admin" is taken when "ADMIN" exists. The account's own row is left
// out, or saving it unchanged would be refused. An empty name is never taken, so several users can
// be without a domain login.
bool IsTaken(const char* column, const QString& name, const QString& user)
{
    return !name.isEmpty()
        && GetDB().Exists("_UsersGroups WHERE usgValid<>0 AND usgID<>@id AND UPPER(" + QString::fromLatin1(column) + ")=UPPER(@name)",
            {{"id", user}, {"name", name}});
}

// Names that two people can't share. Asked before the questions, and again when nobody else can write any more.
bool HasOwnNames(const UserAccount& account, AccountField& where)
{
    if (IsTaken("usgLoginName", account.loginName, account.id)) return Refuse(kLoginTaken, AccountField::LoginName, where);
    if (IsTaken("usgDomainLogin", account.domainLogin, account.id)) return Refuse(kDomainLoginTaken, AccountField::DomainLogin, where);
    return true;
}

Variant OrNull(const QString& text) { return text.isEmpty() ? Variant() : Variant(text); }

// Its statements belong together, so it runs inside a transaction. A new user first gets a bare
// row and two memberships, in a group with his own id and in that of all users; the UPDATE then
// fills new and existing rows alike.
void Write(const UserAccount& account, bool isNew)
{
    if (isNew) {
        GetDB().Run("INSERT INTO _UsersGroups (usgID,usgType) VALUES (@id,1)", {{"id", account.id}});
        for (const QString& group : {account.id, QString::fromLatin1(kAllUsersGroupID)})
            GetDB().Run("INSERT INTO _Users2Groups (u2g_usgID,u2gUser_usgID,u2gLastUpdated) VALUES (@group,@id,GETDATE())",
                {{"group", group}, {"id", account.id}});
    }
    GetDB().Run("UPDATE _UsersGroups SET usgLoginName=@login,usgName=@name,usgDomainLogin=@domain,usgSignature=@signature,"
                "usgBarcode=@barcode,usg_otgID=@objectGroup,usg_lngID=@language,usgAdmin=@admin,usgLastNodeID=@node,"
                "usgLastUpdated=GETDATE() WHERE usgID=@id",
        {{"login", account.loginName}, {"name", account.fullName}, {"domain", OrNull(account.domainLogin)},
            {"signature", OrNull(account.signature)}, {"barcode", OrNull(account.barcode)}, {"objectGroup", account.objectGroup},
            {"language", account.language}, {"admin", account.admin ? 1 : 0}, {"node", GetApp().GetNodeID()}, {"id", account.id}});
    // With no new password typed, the stored one and the date of its change stay untouched.
    if (!account.password) return;
    const bool mayBind = account.id == GetApp().GetUserID() || GetApp().IsBuiltInAdmin();
    const StoredPassword stored = StoredPassword::Of(account.id, *account.password, account.admin, mayBind);
    GetDB().Run("UPDATE _UsersGroups SET usgPass=@pass,usgInternal=@internal,usgGenerated=0,usgPassChanged=GETDATE() WHERE usgID=@id",
        {{"pass", stored.pass}, {"internal", OrNull(stored.internal)}, {"id", account.id}});
}

}

UserAccount NewUserAccount()
{
    UserAccount account;
    account.objectGroup = GetApp().GetObjectGroupID();
    account.language = int(GetDB().GetInt("SELECT TOP 1 lngID FROM _Language WHERE lngDefaultLang<>0"));
    return account;
}

UserAccount ReadUserAccount(const QString& user)
{
    QueryRows row("SELECT usgLoginName,usgName ,usgDomainLogin,usgSignature,usgBarcode,usg_otgID,usg_lngID,usgAdmin "
                  "FROM _UsersGroups WHERE usgType=1 AND usgValid<>0 AND usgID=@id",
        {{"id", user}});
    if (!row.Next()) throw Error(QStringLiteral("Uživatel už neexistuje."));
    const auto text = [&](const char* column) { return row[column].ToText(); };
    // Values go by position, so their order must follow the fields of UserAccount. The password is
    // left unset, which means "not changed".
    return {user, text("usgLoginName"), text("usgName"), text("usgDomainLogin"), text("usgSignature"), text("usgBarcode"),
        text("usg_otgID"), row.Int("usg_lngID"), row.Bool("usgAdmin")};
}

bool SaveUserAccount(UserAccount& typed, AccountField& where, const QString& barcodeLabel)
{
    where = AccountField::None;
    const bool isNew = typed.id.isEmpty();
    if (!isNew && !MayEditUser(typed.id)) throw Error(QString::fromUtf8(kNoRight));
    const UserAccount before = isNew ? NewUserAccount() : ReadUserAccount(typed.id);

    UserAccount account = typed;
    if (isNew) account.id = CreateGuidID();
    // Unless the built-in administrator saves, the flag returns to its former value, which is
    // false for a new user. The system user's own flag can't be changed even by him.
    if (!GetApp().IsBuiltInAdmin() || account.id == QLatin1StringView(kSystemUserID)) account.admin = before.admin;
    if (GetApp().GetObjectGroupID() != QLatin1StringView(kBaseObjectGroupID) || account.objectGroup.isEmpty())
        account.objectGroup = before.objectGroup;
    account.loginName = typed.loginName.trimmed();
    if (account.loginName.isEmpty()) return Refuse("Položka Přihlašovací jméno musí být vyplněna!", AccountField::LoginName, where);
    if (account.fullName.trimmed().isEmpty()) account.fullName = account.loginName;
    // An administrator keeps no domain login; one that was typed is dropped here, before it is
    // checked or looked up.
    account.domainLogin = account.admin ? QString() : typed.domainLogin.trimmed();
    const QString known = account.domainLogin.isEmpty() ? QString() : TfwDomainInfo::FindDomainAccount(account.domainLogin);
    if (!known.isEmpty()) account.domainLogin = known; // as the login will hear it

    if (!HasOwnNames(account, where)) return false;
    if (!account.domainLogin.isEmpty() && known.isEmpty()
        && !Ask(QStringLiteral("Vložené jméno domény není platné.\nPřejete si přesto založit uživatele?"), DialogType::Warning)) {
        where = AccountField::DomainLogin;
        return false;
    }
    // Becoming an administrator takes a new password too, since the stored form is made with the
    // admin flag.
    if (!account.password && (isNew || (account.admin && !before.admin)))
        return Refuse("Zadejte přístupové heslo.", AccountField::Password, where);
    if (account.password && !AcceptPassword(account.id, account.objectGroup, *account.password, account.confirmation)) {
        where = AccountField::Password;
        return false;
    }
    const bool shared = !account.barcode.isEmpty()
        && GetDB().Exists("_UsersGroups WHERE usgID<>@id AND usgBarcode=@code", {{"id", account.id}, {"code", account.barcode}});
    if (shared && !Ask(QStringLiteral("Zadaný %1 je již používán. Přesto uložit?").arg(barcodeLabel), DialogType::Confirmation))
        return false;

    const bool saved = GetDB().RunInTransaction([&] {
        if (!HasOwnNames(account, where)) return false;
        if (!isNew && !MayEditUser(account.id)) throw Error(QString::fromUtf8(kNoRight));
        Write(account, isNew);
        return true;
    });
    // The caller now also has the new id, so saving the same record again updates it and doesn't
    // insert another.
    if (saved) typed = account;
    return saved;
}
