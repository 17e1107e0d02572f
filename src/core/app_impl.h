// The application object.
#pragma once
#include "core/app.h"
#include "core/app_status_controller.h"
#include "core/db.h"
#include <map>
#include <optional>

// One object serves two interfaces: IfwApp for the whole program, IfwAppSys for its start and main
// window. Many getters only return what a login, SetLanguage or a setter has stored, so their
// answers are right only after that step. StartSession belongs after the login, because the
// session's row carries the user's name and ID.
class TfwAppImpl final : public IfwApp, public IfwAppSys {
public:
    TfwAppImpl();

    QString GetUserID() const override { return user_.id; }
    QString GetUserLogin() const override { return user_.login; }
    QString GetUserName() const override { return user_.name; }
    QString GetUserSignature() const override { return user_.signature; }
    QString GetUserObjectGroupID() const override { return user_.objectGroup; }
    // The built-in administrator counts even if his row lacks the flag.
    bool IsAdmin() const override { return user_.isAdmin || IsBuiltInAdmin(); }
    // False before a login, when the ID is still empty. The comparison is case-sensitive.
    bool IsBuiltInAdmin() const override { return user_.id == QLatin1StringView(kSystemUserID); }
    bool IsDeveloperMode() const override { return IsBuiltInAdmin(); }
    bool IsDomainLogin() const override { return domainLogin_; }

    // The default of ignoreAdmin is declared in IfwApp only. Calls through that interface may
    // leave it out, calls on this class must give it; the same holds for the language and date
    // parameters below.
    Right GetRight(const QString& rightObject, bool ignoreAdmin) const override { return GetUserRight(user_.id, rightObject, ignoreAdmin); }
    Right GetUserRight(const QString& user, const QString& rightObject, bool ignoreAdmin) const override;
    bool IsInGroup(const QString& group) const override;
    bool CanEditDefaults() const override { return canEditDefaults_; }
    bool CanAdministerReports() const override;
    bool HasViewerRight1() const override;
    bool HasViewerRight2() const override;
    QString GetObjectGroupID() const override;
    bool IsInObjectGroup(const QString& objectGroup) const override;
    bool CanModifyObjectGroup(const QString& objectGroup) const override;
    bool CanEditObjectGroup(const QString& objectGroup) const override;

    int GetLanguageID() const override { return language_; }
    int GetCodePage() const override { return codePage_; }
    // Not a member like the code page: the font settings hold the charset, and SetLanguage writes
    // it there.
    int GetCharset() const override;
    int GetLanguageCodePage(int language) const override;
    int GetLanguageCharset(int language) const override;
    QString GetCollationWrap(bool suffix, int language) const override;

    QString GetAppPath() const override { return appPath_; }
    QString GetIniPath() const override { return iniPath_; }
    QString GetDataPath() const override { return dataPath_; }
    QString GetGlobalIniFile() const override { return globalIniFile_; }
    QString GetUserIniFile() const override { return userIniFile_; }
    QString GetUserDefaultsIniFile() const override { return userDefaultsIniFile_; }
    QString GetTempFolder() const override;
    void SetAppPath(const QString& folder) override;
    void SetIniPath(const QString& folder) override;
    void SetDataPath(const QString& folder) override;
    // Stored as given, without the slash that folders get. A later SetAppPath replaces it by
    // Global.ini in the program's ini folder.
    void SetGlobalIniFile(const QString& file) override { globalIniFile_ = file; }
    void SetUserIniFile(const QString& file) override { userIniFile_ = file; }
    void SetUserDefaultsIniFile(const QString& file) override { userDefaultsIniFile_ = file; }

    Variant GetParam(int group, int code, DateTime date) const override;
    bool SetParam(int group, int code, const Variant& value, DateTime date) override;
    QString GetVersion(const QString& id) const override;
    QString GetCoreVersion() const override { return QLatin1StringView(kCoreVersion); }
    bool CheckVersion(const QString& id, const QString& expected) override;

    int GetNodeID() const override { return node_; }
    // WriteLog puts this number into each row it makes; a row that already waits keeps the number
    // it was made with.
    void SetNodeID(int node) override { node_ = node; }
    int GetInstallationType() const override;
    bool IsTerminalInstall() const override { return terminal_; }
    bool GetSessionFlag() const override { return sessionFlag_; }
    void SetSessionFlag(bool flag) override { sessionFlag_ = flag; }
    QStringList GetActiveSessions() const override;
    void WriteLog(const QString& logType, const QString& message) override;

    void RegisterActionNotifyCatcher(std::shared_ptr<IfwActionNotify> package, const QString& code) override
    {
        // The list of packages shares the ownership, so a registered package lives on when the
        // caller lets go of it.
        packages_.Register(std::move(package), code);
    }
    void NotifyPackages(const QString& code, const QString& name, const std::any& data) override { packages_.Notify(code, name, data); }
    IfwReportManager* GetReportManager() const override { return reportManager_; }
    // Only the pointer is kept and nothing here deletes it. Whoever owns the manager has to set
    // nullptr before destroying it, or GetReportManager returns a dangling pointer.
    void SetReportManager(IfwReportManager* manager) override { reportManager_ = manager; }

    LoginResult LoginUser(const TfwAppInitParams& params) override;
    void SetLanguage(int language) override;
    bool CheckCoreVersion() override;
    const Package* FindPackage(const QString& code) const override { return packages_.Find(code); }
    bool PackageCommand(const QString& command) override { return packages_.Command(command); }
    bool StartSession() override;
    void PauseSession(bool pause) override;
    bool IsPackageBeingChanged() const override { return false; } // all packages are parts of the program
    void WriteWaitingLog() override;
    Variant GetSystemParam(int code, IfwDBBase& connection) const override;

private:
    // Who works now. Before a login all is empty and the flag is false, so neither administrator's
    // test succeeds.
    struct User {
        QString id, login, name, signature, objectGroup;
        bool isAdmin = false;
        int language = 0;
    };
    using Cached = std::optional<bool>;
    bool HasFullRight(const char* rightObject, Cached& cached) const;
    bool AskVersion(const QString& id, const QString& expected, const QString& question) const;
    void TakeOver(const ResultSet& found, int language);
    void ChooseSettingsFiles();
    QString InsertIntoLog() const; // of the rows that wait

    User user_;
    bool domainLogin_ = false, canEditDefaults_ = false, terminal_ = false, sessionFlag_ = false;
    // Czech and its code page, a matching pair that holds until SetLanguage is called. Change one
    // only with the other.
    int node_ = 0, language_ = 1029, codePage_ = 1250;
    QString appPath_, iniPath_, dataPath_, globalIniFile_, userIniFile_, userDefaultsIniFile_;
    // Empty means not asked yet, which differs from a stored no. They are mutable because the
    // methods that answer are const.
    mutable Cached canAdministerReports_, viewerRight1_, viewerRight2_;
    // Filled by GetLanguageCodePage, which doesn't ask the table again for a language found here.
    mutable std::map<int, int> codePages_; // of languages that are not active
    // Each entry is a whole row in parentheses, already quoted, so that joining them by commas
    // gives the VALUES of one insert.
    QStringList waitingLog_; // rows of _Log, as values
    TfwPackages packages_;
    // Empty until StartSession. It stands after the packages because members are destroyed in
    // reverse order: the heartbeat, which notifies packages, ends before they do.
    std::unique_ptr<TfwAppStatusController> session_;
    // Not owned.
    IfwReportManager* reportManager_ = nullptr;
};
