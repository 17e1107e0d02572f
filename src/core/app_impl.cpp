// Language, folders and the session of the application object.
#include "core/app_impl.h"
#include "base/font_settings.h"
#include "base/formats.h"
#include "base/sql_literals.h"
#include "base/temp_folder.h"
#include "core/ds.h"
#include "core/factory.h"
#include "core/query_rows.h"
#include "data/sessions.h"
#include <QCoreApplication>
#include <QDir>
#include <sys/stat.h>

namespace {

constexpr int kDefaultCodePage = 1250;

// Built at the first call of GetApp or GetAppSys, which hand out the same object under two
// interfaces. The constructor then looks for the QCoreApplication, so a call before that exists
// takes the current directory as the program's folder.
TfwAppImpl& App()
{
    static TfwAppImpl app;
    return app;
}

// An empty folder stays empty, since a slash alone would mean the root of the file system.
QString AsFolder(const QString& folder) { return folder.isEmpty() || folder.endsWith('/') ? folder : folder + '/'; }

// From a Windows code page to the charset number of fonts. Whatever isn't listed, 1250 included,
// gets 238.
int CharsetOf(int codePage)
{
    switch (codePage) {
    case 1251: return 204;
    case 1252: return 0;
    case 1254: return 162;
    case 1257: return 186;
    default: return 238;
    }
}

Variant OfActiveLanguage(int language, const QString& field) { return GetDB().GetLanguages().LookupValue("lngID", {language}, field); }

}

IfwApp& GetApp() { return App(); }
IfwAppSys& GetAppSys() { return App(); }

// Payslips and filings leave as files: those that are new are for their owner and his group alone.
TfwAppImpl::TfwAppImpl()
{
    // The mask can be read only by setting it: the inner call sets 0 and returns the old one, the
    // outer call puts that back with all bits for others added. 022 becomes 027.
    umask(umask(0) | S_IRWXO);
    SetAppPath(QCoreApplication::instance() ? QCoreApplication::applicationDirPath() : QDir::currentPath());
}

void TfwAppImpl::SetAppPath(const QString& folder)
{
    // The folders below and the global settings file are derived anew, so this must come before
    // SetIniPath, SetDataPath and SetGlobalIniFile or it undoes them.
    appPath_ = AsFolder(folder);
    iniPath_ = appPath_ + "ini/";
    dataPath_ = appPath_ + "data/";
    globalIniFile_ = iniPath_ + "Global.ini";
}

void TfwAppImpl::SetIniPath(const QString& folder)
{
    iniPath_ = AsFolder(folder);
    QDir().mkpath(iniPath_);
}

void TfwAppImpl::SetDataPath(const QString& folder) { dataPath_ = AsFolder(folder); }

QString TfwAppImpl::GetTempFolder() const { return GetTempDirectory(); }

int TfwAppImpl::GetCharset() const { return TfwFontSettings::Current().Charset; }

// Asks the active languages first, then what was found before, then the table.
int TfwAppImpl::GetLanguageCodePage(int language) const
{
    Variant codePage = OfActiveLanguage(language, "lngCodePage");
    if (codePage.IsNull()) {
        const auto known = codePages_.find(language);
        if (known != codePages_.end()) return known->second;
        GetDB().GetValue(QStringLiteral("SELECT lngCodePage FROM [_Language] WHERE lngID=%1").arg(language), codePage);
        // The default is remembered too, so a language without a code page is looked up in the
        // table only once.
        codePages_[language] = int(codePage.ToInt(kDefaultCodePage));
    }
    return int(codePage.ToInt(kDefaultCodePage));
}

int TfwAppImpl::GetLanguageCharset(int language) const { return CharsetOf(GetLanguageCodePage(language)); }

QString TfwAppImpl::GetCollationWrap(bool suffix, int language) const
{
    // The two halves are asked for separately and must be given the same language, or their
    // parentheses don't match when only one is empty. Round a column c they give (SELECT value
    // FROM FW_x.dbo.ChangeCollation(CAST(c AS varbinary(MAX)))).
    const QString collation = OfActiveLanguage(language ? language : language_, "lngCollation").ToText().trimmed();
    if (collation.isEmpty()) return {};
    return suffix ? QStringLiteral(" AS varbinary(MAX))))") : "(SELECT value FROM FW_" + collation + ".dbo.ChangeCollation(CAST(";
}

void TfwAppImpl::SetLanguage(int language)
{
    // The code page must be known before the charset is derived from it. Fonts and formats are
    // settings of the whole program, and GetCharset reads the charset back from there.
    language_ = language;
    codePage_ = GetLanguageCodePage(language);
    TfwFontSettings::Current().Charset = CharsetOf(codePage_);
    TfwFontSettings::Current().CodePage = codePage_;
    Formats::SetCurrent(Formats::ForLanguage(language));
}

int TfwAppImpl::GetInstallationType() const { return int(qMax(qint64(0), GetDB().GetInt("SELECT TOP 1 sogType FROM _Organization"))); }

QStringList TfwAppImpl::GetActiveSessions() const
{
    QStringList sessions;
    for (QueryRows row(SessionsAtWorkSQL(), {{"own", GetDB().GetFactoryID()}}); row.Next();) sessions.append(row.Text("Who"));
    return sessions;
}

// Rows that can't be written at once wait for the next one.
void TfwAppImpl::WriteLog(const QString& logType, const QString& message)
{
    const QString type = VarToQuotedStr(logType);
    try {
        // One query answers two questions: what time the server has, and whether this type is
        // logged. Null means that the type is unknown or switched off.
        const Variant now = GetDB().Value("SELECT GETDATE() FROM _LogType WHERE lgtValid=1 AND lgtID=" + type);
        if (now.IsNull()) return;
        // In the order of the columns in InsertIntoLog. The time is fixed here, so a row that
        // waits keeps the time of its event.
        const QStringList values{VarToQuotedStr(CreateGuidID()), type, VarToSQLStr(message), VarToSQLStr(user_.login),
            QString::number(node_), GetDB().FormatDateTime(now)};
        waitingLog_.append('(' + values.join(',') + ')');
        // When others hold the table the rows stay in the list, and the next call sends them along
        // with its own in one statement.
        if (RunUnlessOthersWrite(InsertIntoLog())) waitingLog_.clear();
    } catch (const Error& error) {
        // Rows that the server refused are dropped, or they would make each later insert fail as
        // well.
        waitingLog_.clear();
        FwMessageDlg(error.Text(), DialogType::Error);
    } catch (const SilentAbort&) { // the action that is logged goes on
    }
}

QString TfwAppImpl::InsertIntoLog() const
{
    // Needs at least one waiting row, otherwise VALUES would be followed by nothing.
    return "INSERT INTO _Log (logID,log_lgtID,logMessage,logWhoUpdated,logLastNodeID,logLastUpdated) VALUES " + waitingLog_.join(',');
}

void TfwAppImpl::WriteWaitingLog()
{
    if (waitingLog_.isEmpty()) return;
    GetDB().Run(InsertIntoLog());
    // Reached only when the insert hasn't thrown, so a failure keeps the rows.
    waitingLog_.clear();
}

bool TfwAppImpl::StartSession()
{
    if (session_) return false;
    // The session gets a connection apart from the one that GetDB works with.
    session_ = std::make_unique<TfwAppStatusController>(GetDBSys().CloneForSession());
    return session_->Start();
}

void TfwAppImpl::PauseSession(bool pause)
{
    if (session_) session_->Pause(pause);
}
