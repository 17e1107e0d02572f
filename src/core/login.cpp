// Who logs in, and with which rights.
#include "base/ini_file.h"
#include "base/sql_literals.h"
#include "base/system.h"
#include "base/texts.h"
#include "core/app_impl.h"
#include "core/ds.h"
#include "core/password.h"
#include "core/right_keys.h"
#include <QDir>
#include <QFileInfo>
#include <QStandardPaths>

namespace {

// Pastes the column into the statement, so it has to be a fixed name from the code; the name
// itself is bound as a parameter. A blank name answers a set without rows before any query, so it
// can't match a user whose column is blank too.
ResultSet FindUser(const QString& column, const QString& name, bool withAdmins)
{
    if (name.trimmed().isEmpty()) return {};
    const QString sql = "SELECT * FROM [_UsersGroups] WHERE usgType=1 AND usgValid<>0 AND UPPER(" + column + ")=UPPER(@name)"
        + (withAdmins ? "" : " AND usgAdmin=0");
    return GetDB().Run(sql, {{"name", name}}).sets.at(0);
}

// Reads the first row only: the caller must have seen that there is one.
Variant Of(const ResultSet& user, const char* column) { return user.At(0, user.Find(QLatin1StringView(column))); }

bool SameKey(const QString& a, const QString& b) { return a.compare(b, Qt::CaseInsensitive) == 0; }

}

// A domain login asks for no password; the other way checks the user, then the duty to log in by
// domain, then the password. The state of the program changes only after the last check, so a
// refused login leaves the user before in place.
LoginResult TfwAppImpl::LoginUser(const TfwAppInitParams& params)
{
    // The name of a domain's user comes from the operating system alone.
    const QString account = TfwDomainInfo::IsDomainAccountOfOtherMachine() ? TfwDomainInfo::GetUserNameSamCompatible() : QString();
    if (params.domainLogin) {
        const ResultSet found = FindUser("usgDomainLogin", account, false);
        // An empty account means there is no domain account to go by; a filled one that no user
        // carries gets its own answer.
        if (found.Rows() == 0) return account.isEmpty() ? LoginResult::UnknownUser : LoginResult::NoDomainUser;
        domainLogin_ = true;
        TakeOver(found, params.languageID);
        return LoginResult::OK;
    }

    const ResultSet found = FindUser("usgLoginName", params.userName, true);
    if (found.Rows() == 0) return LoginResult::UnknownUser;
    const QString id = Of(found, "usgID").ToText();
    // The administrator's flag is ignored here, so it exempts nobody by itself. Read-only isn't
    // enough either: only the full right counts.
    const auto needsNoDomain = [this](
                                   const QString& user) { return GetUserRight(user, rights::kNoDomainLoginNeeded, true) == Right::Full; };
    // The duty holds only in databases that list this right object at all.
    if (GetDB().GetBool("SELECT COUNT(*) FROM [_RightObjects] WHERE rigID=" + VarToQuotedStr(rights::kNoDomainLoginNeeded))) {
        const ResultSet accountUser = FindUser("usgDomainLogin", account, false);
        // Either user can lift the duty: the one who belongs to the system account, or the one
        // named in the dialog. With no account found and only a read-only right for the named one,
        // the login is refused.
        const bool exempt = accountUser.Rows() > 0 && needsNoDomain(Of(accountUser, "usgID").ToText());
        if (!exempt && !needsNoDomain(id)) return LoginResult::DomainLoginRequired;
    }

    // The id and the administrator's flag enter the comparison because they also went into
    // StoredPassword::Of when the password was set.
    const StoredPassword stored{Of(found, "usgPass").ToText().trimmed(), Of(found, "usgInternal").ToText().trimmed()};
    if (!stored.Matches(id, params.password, Of(found, "usgAdmin").ToBool())) return LoginResult::WrongPassword;
    domainLogin_ = false;
    TakeOver(found, params.languageID);
    // Only a reminder: the user is logged in already and the answer stays OK.
    if (Of(found, "usgGenerated").ToBool())
        FwMessageDlg(
            QStringLiteral("Kvůli zvýšení bezpečnosti systému znovuzadejte, prosím,\r\nsvé heslo pomocí nástroje \"Změna hesla\"."),
            DialogType::Warning);
    return LoginResult::OK;
}

// The user has to be set first, since his language and login name decide what follows. The row
// must exist.
void TfwAppImpl::TakeOver(const ResultSet& found, int language)
{
    user_ = {Of(found, "usgID").ToText(), Of(found, "usgLoginName").ToText(), Of(found, "usgName").ToText(),
        Of(found, "usgSignature").ToText(), Of(found, "usg_otgID").ToText(), Of(found, "usgAdmin").ToBool(),
        int(Of(found, "usg_lngID").ToInt(1029))};
    // These answers were cached for the user before; emptied, they are asked for again at first
    // use.
    canAdministerReports_ = viewerRight1_ = viewerRight2_ = std::nullopt;
    // Zero stands for no wish. A language that the database doesn't list is passed over as well,
    // and the user's own is taken.
    const bool known = language && !GetDB().GetLanguages().LookupValue("lngID", {language}, "lngID").IsNull();
    SetLanguage(known ? language : user_.language);
    canEditDefaults_ = GetRight(rights::kEditDefaults, false) != Right::None;
    terminal_ = IniFile(globalIniFile_).ReadString("Settings", "IsTerminal") == "1";
    ChooseSettingsFiles();
}

// A user's own files begin as copies of the shared ones. Where he can't write beside the program they lie in his configuration folder.
void TfwAppImpl::ChooseSettingsFiles()
{
    QString folder = iniPath_;
    if (!QFileInfo(folder).isWritable()) {
        folder = QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + "/Korvat/";
        QDir().mkpath(folder);
    }
    // For a login "novak" that TextToFileName leaves alone, the files are novak.ini and
    // novak_dv.ini, copied from Default.ini and Default_dv.ini. Those always come from the
    // program's folder, even when the copies lie elsewhere. An existing file is kept, and the path
    // is answered whether or not a copy was made.
    const auto choose = [&](const char* suffix) {
        const QString file = folder + TextToFileName(user_.login) + suffix;
        if (!QFile::exists(file)) QFile::copy(iniPath_ + "Default" + suffix, file);
        return file;
    };
    userIniFile_ = choose(".ini");
    userDefaultsIniFile_ = choose("_dv.ini");
}

// One row for each right object that the user's valid groups grant. The minimum lets the stronger
// grant win: read-only 1 from one group and 0 from another give 0, the full right. The cast is
// needed because MIN doesn't take a bit. It is used as a subquery, so it must stay without ORDER
// BY.
QString EffectiveRightsSQL(const QString& user)
{
    return "SELECT U.ugr_rigID AS rigID,MIN(CAST(U.ugrReadOnly AS int)) AS readOnly FROM [_UsrGrpRights] U INNER JOIN [_Users2Groups] G ON "
           "U.ugr_usgID=G.u2g_usgID WHERE G.u2gUser_usgID="
        + VarToQuotedStr(user) + " AND G.u2gValid<>0 AND U.ugrValid<>0 GROUP BY U.ugr_rigID";
}

Right TfwAppImpl::GetUserRight(const QString& user, const QString& rightObject, bool ignoreAdmin) const
{
    if (!ignoreAdmin) {
        // The current user is judged by IsAdmin, the system user always passes, and for others the
        // table decides.
        const bool admin = SameKey(user, user_.id) ? IsAdmin()
                                                   : SameKey(user, kSystemUserID)
                || GetDB().GetBool("SELECT usgAdmin FROM [_UsersGroups] WHERE usgValid<>0 AND usgID=" + VarToQuotedStr(user));
        if (admin) return Right::Full;
    }
    // Stays null when no valid group grants the object, which means no right; 1 becomes read-only
    // and 0 full.
    Variant readOnly;
    GetDB().GetValue("SELECT readOnly FROM (" + EffectiveRightsSQL(user) + ") R WHERE rigID=" + VarToQuotedStr(rightObject), readOnly);
    return readOnly.IsNull() ? Right::None : readOnly.ToBool() ? Right::ReadOnly : Right::Full;
}

// An administrator counts as a member of every group, also of one that doesn't exist.
bool TfwAppImpl::IsInGroup(const QString& group) const
{
    return IsAdmin()
        || GetDB().GetBool("SELECT COUNT(*) FROM [_Users2Groups] WHERE u2g_usgID=" + VarToQuotedStr(group)
            + " AND u2gUser_usgID=" + VarToQuotedStr(user_.id) + " AND u2gValid<>0");
}

// The first call asks the database and later ones repeat its answer, so a right changed meanwhile
// shows only after TakeOver has emptied the cache. Read-only counts as no.
bool TfwAppImpl::HasFullRight(const char* rightObject, Cached& cached) const
{
    if (!cached) cached = GetRight(rightObject, false) == Right::Full;
    return *cached;
}

bool TfwAppImpl::CanAdministerReports() const { return HasFullRight(rights::kAdministerReports, canAdministerReports_); }
bool TfwAppImpl::HasViewerRight1() const { return HasFullRight(rights::kViewerRight1, viewerRight1_); }
bool TfwAppImpl::HasViewerRight2() const { return HasFullRight(rights::kViewerRight2, viewerRight2_); }

QString TfwAppImpl::GetObjectGroupID() const
{
    QString group;
    GetDB().GetStr("SELECT TOP 1 sogID FROM _Organization", group);
    return group;
}

// A user of the base group belongs to all groups. The exception asks for IsBuiltInAdmin, so
// IsAdmin alone doesn't open a foreign group.
bool TfwAppImpl::IsInObjectGroup(const QString& objectGroup) const
{
    return IsBuiltInAdmin() || SameKey(user_.objectGroup, objectGroup) || SameKey(user_.objectGroup, kBaseObjectGroupID);
}

// Here the group of the database's organization decides, not that of the user: he may be in a
// group and still not be allowed to modify it.
bool TfwAppImpl::CanModifyObjectGroup(const QString& objectGroup) const
{
    const QString own = GetObjectGroupID();
    return IsBuiltInAdmin() || SameKey(own, objectGroup) || SameKey(own, kBaseObjectGroupID);
}

bool TfwAppImpl::CanEditObjectGroup(const QString& objectGroup) const { return IsDeveloperMode() || IsInObjectGroup(objectGroup); }
