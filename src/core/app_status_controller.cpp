/*
 * Writes a row for the running session, renews its time at each heartbeat and reacts to the state
 * stored in the settings. Start reads the state once and either refuses or inserts the row and
 * starts the timer. From then on each Beat opens the connection, renews the row, reads the state,
 * lets Obey act on it, closes the connection and sets the timer again. An announced end runs on a
 * second timer, which a pause of the heartbeat doesn't stop.
 */
#include "core/app_status_controller.h"
#include "base/sql_literals.h"
#include "core/app.h"
#include "core/new_database.h"
#include "core/pump.h"
#include <QSysInfo>

namespace {

// This and the two below are milliseconds: 40 seconds, 3 seconds, one minute.
constexpr int kHeartbeatInterval = 40000;
constexpr int kNoticeBeforeEnd = 3000;
constexpr int kMinute = 60000;

// The last value is no state of its own but the upper end of the range that Start refuses.
enum StateCode { kNormal = 0, kAskedToLeave = 11, kShutDown = 12, kExclusive = 21, kExclusiveShutDown = 22, kPackageStates = 100 };
// Codes for GetSystemParam, which reads settings of group 0.
enum SystemParam { kStateParam = 1, kDelayParam = 2, kExclusiveUserParam = 3 };

void ShowNotice(const QString& text) { GetSpecDialogWin().Show(text); }

}

TfwAppStatusController::TfwAppStatusController(std::shared_ptr<IfwDSFactory> connection)
    : connection_(std::move(connection))
{
    heartbeat_.setInterval(kHeartbeatInterval);
    // Single shot, so the interval counts from the end of a beat and a slow one never overlaps the
    // next.
    heartbeat_.setSingleShot(true);
    shutDown_.setSingleShot(true);
    connect(&heartbeat_, &QTimer::timeout, this, &TfwAppStatusController::Beat);
    connect(&shutDown_, &QTimer::timeout, this, &TfwAppStatusController::ShutDown);
    ServeInPump(&heartbeat_);
    ServeInPump(&shutDown_);
}

TfwAppStatusController::State TfwAppStatusController::ReadState()
{
    State state;
    state.code = int(GetAppSys().GetSystemParam(kStateParam, *connection_).ToInt());
    state.exclusiveUser = GetAppSys().GetSystemParam(kExclusiveUserParam, *connection_).ToText();
    const Variant used = connection_->Value("SELECT hash FROM _SchemaScripts WHERE name='version'");
    // Compares the version noted in the database with the one this program has: 121 there and 120
    // here is outdated, 120 and 120 is not. A program without a version number, and a text that is
    // no number, count as not outdated.
    state.isOutdated = GetScriptsVersion() > 0 && used.ToText().trimmed().toInt() > GetScriptsVersion();
    state.isExclusive = state.exclusiveUser.compare(GetApp().GetUserLogin(), Qt::CaseInsensitive) == 0;
    return state;
}

bool TfwAppStatusController::Start()
{
    // Closes the connection on each way out, a refusal included. Between beats none is held open;
    // Beat opens it again.
    struct Closer {
        IfwDSFactory& connection;
        ~Closer() { connection.CloseConnection(); }
    } closer{*connection_};

    State state;
    try {
        state = ReadState();
    } catch (const Error& error) { // who can't ask whether he may start doesn't
        FwMessageDlg(error.Text(), DialogType::Error);
        return false;
    }
    if (state.isOutdated) {
        FwMessageDlg(QString::fromUtf8(kNeedsNewerProgram), DialogType::Information);
        return false;
    }
    // The exclusive codes lie inside the refused range below, so they are handled first. The
    // chosen user has to get past both checks.
    const bool exclusive = state.code == kExclusive || state.code == kExclusiveShutDown;
    if (exclusive && !state.isExclusive) {
        FwMessageDlg(QStringLiteral("Uživateli %1 byl přidělen exkluzivní přístup k aplikaci.\r\nProsím zkuste se připojit později.")
                         .arg(state.exclusiveUser),
            DialogType::Information);
        return false;
    }
    // 11 and 12 refuse everyone, 0 and 101 let the start go on.
    if (!exclusive && state.code >= 1 && state.code <= kPackageStates) {
        FwMessageDlg(
            QStringLiteral("Start aplikace byl zakázán z technických důvodů.\r\nProsím zkuste to později."), DialogType::Information);
        return false;
    }

    const IfwApp& app = GetApp();
    // The process of the main connection, where the user's work runs, not that of the heartbeat's
    // connection.
    const qint64 process = GetDB().GetInt(QStringLiteral("SELECT @@SPID"));
    // In the order of the columns in the insert below.
    const QString values =
        QStringList{VarToQuotedStr(connection_->GetFactoryID()), connection_->FormatString(app.GetUserName()), "GETDATE()", "GETDATE()",
            connection_->FormatString(QSysInfo::machineHostName()), QString::number(process), VarToQuotedStr(app.GetUserID())}
            .join(',');
    const QString insert =
        "INSERT INTO _AppSessions (aseID,aseUser,aseStartTime,aseLastActivityTime,aseHostInfo,aseSPID,aseUserID) VALUES (";
    if (!connection_->ExecSQL(insert + values + ')')) return false;
    announced_ = false;
    heartbeat_.start();
    return true;
}

void TfwAppStatusController::Pause(bool pause)
{
    // A pause may come while a beat is running. Beat looks at this flag before it sets the timer
    // again, so the pause isn't undone.
    paused_ = pause;
    if (pause)
        heartbeat_.stop();
    else
        heartbeat_.start();
}

// A beat that fails is followed by the next one.
void TfwAppStatusController::Beat()
{
    heartbeat_.stop();
    try {
        connection_->OpenConnection();
        connection_->Run(
            "UPDATE _AppSessions SET aseLastActivityTime=GETDATE() WHERE aseID=" + VarToQuotedStr(connection_->GetFactoryID()));
        // While the connection is open, since Obey may read the delay through it.
        Obey(ReadState());
        // Put off until the beat is over, and skipped when the update or the reading of the state
        // has thrown.
        Later(this, [] { GetApp().NotifyPackages({}, kHeartbeat); });
    } catch (const Error&) {
    } catch (const SilentAbort&) {
    }
    connection_->CloseConnection();
    if (!paused_) heartbeat_.start();
}

void TfwAppStatusController::Obey(const State& state)
{
    // Goes before the state, so it holds even when that is normal and even for the user with
    // exclusive access.
    if (state.isOutdated) return AnnounceShutDown(kNeedsNewerProgram + QStringLiteral("\r\n")); // it would calculate by old rules
    switch (state.code) {
    case kAskedToLeave:
        // Not remembered as shown: it comes back at each beat as long as the state lasts.
        ShowNotice(QStringLiteral("Administrátor potřebuje provést změny v aplikaci.\r\nProsím ukončete svou práci a opusťte aplikaci."));
        break;
    case kShutDown: AnnounceShutDown(); break;
    case kExclusive:
        if (!state.isExclusive)
            ShowNotice(QStringLiteral(
                "Uživateli %1 byl přidělen exkluzivní přístup k aplikaci.\r\nProsím ukončete svoji práci a vypněte aplikaci.")
                           .arg(state.exclusiveUser));
        break;
    case kExclusiveShutDown:
        if (!state.isExclusive) AnnounceShutDown();
        break;
    default: break;
    }
}

void TfwAppStatusController::AnnounceShutDown(const QString& why)
{
    // The state is met again at each beat. Without this the countdown would start over every time
    // and never run out.
    if (announced_) return;
    announced_ = true;
    const Variant delay = GetAppSys().GetSystemParam(kDelayParam, *connection_);
    // No setting gives 5 minutes; 0 becomes 1 and 45 becomes 20.
    const int minutes = delay.IsNull() ? 5 : int(qBound(qint64(1), delay.ToInt(), qint64(20)));
    shutDown_.start(minutes * kMinute);
    ShowNotice(why + QStringLiteral("Prosím ukončete práci.\r\nAplikace bude ukončena za %1 minut.").arg(minutes));
}

void TfwAppStatusController::ShutDown()
{
    ShowNotice(QStringLiteral("Ukončuji aplikaci..."));
    // The same timer now serves the last notice. If the old connection stayed, its timeout would
    // call ShutDown again and set the timer back.
    disconnect(&shutDown_, &QTimer::timeout, nullptr, nullptr);
    connect(&shutDown_, &QTimer::timeout, this, [] { GetObserver().EndProgram(); });
    shutDown_.start(kNoticeBeforeEnd);
}
