// The application object: who works, in which language, with which folders, rights and settings.
#pragma once
#include "base/variant.h"
#include "core/packages.h"
#include <QStringList>

class IfwDBBase;
class IfwReportManager;

enum class Right { None, ReadOnly, Full };

constexpr char kCoreVersion[] = "0243";
constexpr char kSystemUserID[] = "58160267022211D7983200E0983F00A5"; // the built-in administrator
constexpr char kBaseObjectGroupID[] = "3EDCC491435B4394B1F217E408E85519"; // its users belong to every object group
constexpr char kAdminGroupID[] = "AA736EA763454ABD925A7CDC2A2FF32C";
constexpr char kAllUsersGroupID[] = "403486B4C18248A999C4FBABD0DAECCC";

// Folders end with a slash. Languages are named by their locale number: 1029 is Czech, 1033 English.
class IfwApp {
public:
    virtual ~IfwApp() = default;

    // The user
    virtual QString GetUserID() const = 0; // usgID
    virtual QString GetUserLogin() const = 0; // the login name
    virtual QString GetUserName() const = 0; // the full name
    virtual QString GetUserSignature() const = 0;
    virtual QString GetUserObjectGroupID() const = 0;
    virtual bool IsAdmin() const = 0; // has the administrator's flag or is the built-in administrator
    virtual bool IsBuiltInAdmin() const = 0;
    virtual bool IsDeveloperMode() const = 0; // technical tabs, test gateways: while the built-in administrator works
    virtual bool IsDomainLogin() const = 0;

    // Rights. Administrators have every right unless that is to be ignored; a full right of one group beats a read-only one of another.
    virtual Right GetRight(const QString& rightObject, bool ignoreAdmin = false) const = 0;
    virtual Right GetUserRight(const QString& user, const QString& rightObject, bool ignoreAdmin = false) const = 0;
    virtual bool IsInGroup(const QString& group) const = 0;
    virtual bool CanEditDefaults() const = 0; // shared default layouts and default values
    virtual bool CanAdministerReports() const = 0; // stored filters and reports
    virtual bool HasViewerRight1() const = 0; // layouts of grids
    virtual bool HasViewerRight2() const = 0; // layouts of forms

    // Object groups say who may change shipped and own screens.
    virtual QString GetObjectGroupID() const = 0; // the installation's own group
    virtual bool IsInObjectGroup(const QString& objectGroup) const = 0; // the user
    virtual bool CanModifyObjectGroup(const QString& objectGroup) const = 0; // by the installation's group
    virtual bool CanEditObjectGroup(const QString& objectGroup) const = 0; // by the user's group

    // Language. A wrap stands round a column in ORDER BY and is empty when the language has no collation of its own.
    virtual int GetLanguageID() const = 0;
    virtual int GetCodePage() const = 0;
    virtual int GetCharset() const = 0;
    virtual int GetLanguageCodePage(int language) const = 0;
    virtual int GetLanguageCharset(int language) const = 0;
    virtual QString GetCollationWrap(bool suffix, int language = 0) const = 0; // 0: the session's language

    // Folders and settings files
    virtual QString GetAppPath() const = 0;
    virtual QString GetIniPath() const = 0;
    virtual QString GetDataPath() const = 0; // where embedded databases lie
    virtual QString GetGlobalIniFile() const = 0;
    virtual QString GetUserIniFile() const = 0;
    virtual QString GetUserDefaultsIniFile() const = 0;
    virtual QString GetTempFolder() const = 0; // the user's own, gone when the program ends
    virtual void SetAppPath(const QString& folder) = 0;
    virtual void SetIniPath(const QString& folder) = 0; // made when it is missing
    virtual void SetDataPath(const QString& folder) = 0;
    virtual void SetGlobalIniFile(const QString& file) = 0;
    virtual void SetUserIniFile(const QString& file) = 0;
    virtual void SetUserDefaultsIniFile(const QString& file) = 0;

    // Settings of the database by group, code and the day they hold; null when there is none.
    virtual Variant GetParam(int group, int code, DateTime date = DateTime::Now()) const = 0;
    virtual bool SetParam(int group, int code, const Variant& value, DateTime date = DateTime::Now()) = 0; // false: no such row
    virtual QString GetVersion(const QString& id) const = 0;
    virtual QString GetCoreVersion() const = 0;
    virtual bool CheckVersion(const QString& id, const QString& expected) = 0; // asks; false: the user wants to close the program

    // The session
    virtual int GetNodeID() const = 0; // written into the ..LastNodeID columns
    virtual void SetNodeID(int node) = 0;
    virtual int GetInstallationType() const = 0; // switches customer-specific behaviour; 0 when not set
    virtual bool IsTerminalInstall() const = 0;
    virtual bool GetSessionFlag() const = 0; // the user's password never expires
    virtual void SetSessionFlag(bool flag) = 0;
    virtual QStringList GetActiveSessions() const = 0; // of the others: "computer=user"
    virtual void WriteLog(const QString& logType, const QString& message) = 0; // never stops the action that is logged

    // Packages
    virtual void RegisterActionNotifyCatcher(std::shared_ptr<IfwActionNotify> package, const QString& code) = 0;
    virtual void NotifyPackages(const QString& code, const QString& name, const std::any& data = {}) = 0;

    virtual IfwReportManager* GetReportManager() const = 0; // nullptr before the main window has made it
    virtual void SetReportManager(IfwReportManager* manager) = 0;
};

struct TfwAppInitParams {
    QString userName;
    QString password;
    bool domainLogin = false; // the user is the one whom the operating system knows
    int languageID = 0; // 0: the user's own
};

enum class LoginResult { OK, UnknownUser, WrongPassword, DomainLoginRequired, NoDomainUser };

// What only the program's start and its main window use.
class IfwAppSys {
public:
    virtual ~IfwAppSys() = default;
    virtual LoginResult LoginUser(const TfwAppInitParams& params) = 0;
    virtual void SetLanguage(int language) = 0;
    virtual bool CheckCoreVersion() = 0; // asks; false: the user wants to close the program
    virtual const Package* FindPackage(const QString& code) const = 0;
    virtual bool PackageCommand(const QString& command) = 0;

    // The heartbeat keeps the session's row alive and obeys the state that administrators set.
    virtual bool StartSession() = 0; // false: the start is refused, and the user was told why
    virtual void PauseSession(bool pause) = 0;
    virtual bool IsPackageBeingChanged() const = 0;
    virtual void WriteWaitingLog() = 0; // the program ends: rows of the activity log that others' work kept back
    // A setting of group 0 that holds today, read through a connection of the caller's choice. Throws.
    virtual Variant GetSystemParam(int code, IfwDBBase& connection) const = 0;
};

// For queries over many right objects: a query of (rigID, readOnly) with a row for each object that the user has a right on. A full
// right of one group beats a read-only one of another.
QString EffectiveRightsSQL(const QString& user);

IfwApp& GetApp();
IfwAppSys& GetAppSys();
