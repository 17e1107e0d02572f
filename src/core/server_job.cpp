/*
 * Has a job run by leaving a row in the table Scheduler and, when asked to wait, watches
 * jobLastRun until it changes or the time is up. RunServerJob() connects, then calls Request(),
 * which remembers the last run and the row's id, and Wait(), which needs both and ends in
 * TellResult() or a warning. waitingJobs holds the jobs with a wait in progress, so that a second
 * wait for the same job is refused.
 */
#include "core/server_job.h"
#include "base/sql_literals.h"
#include "core/app.h"
#include "core/db.h"
#include "core/pump.h"
#include <QElapsedTimer>
#include <QThread>

namespace {

constexpr int kSecondsBetweenLooks = 5;
constexpr int kMillisecondsPerRound = 100;

QStringList waitingJobs;

class ServerJob {
public:
    ServerJob(std::shared_ptr<IfwDSFactory> connection, const QString& job)
        : connection_(std::move(connection))
        , job_(VarToQuotedStr(job))
    {
        connection_->GetStr("SELECT L.lntShortText FROM Jobs J INNER JOIN _LangText L ON J.jobID=L.lntObjectID WHERE L.lnt_lngID="
                + QString::number(GetApp().GetLanguageID()) + " AND J.jobID=" + job_,
            name_);
    }

    const QString& Name() const { return name_; }
    void Request();
    void Wait(int limitInMinutes);

private:
    Variant LastRun() { return Scalar("SELECT jobLastRun FROM Jobs WHERE jobID=" + job_); }
    Variant Scalar(const QString& sql) { return connection_->Value(sql); }
    void TellResult();

    std::shared_ptr<IfwDSFactory> connection_;
    // job_ and request_ are quoted once as SQL literals, so that the statements can append them as
    // they stand.
    QString job_, name_;
    QString request_; // the waiting row of Scheduler
    Variant lastRun_;
};

void ServerJob::Request()
{
    lastRun_ = LastRun(); // before the scheduler can see the request
    // A request that is still waiting is used again, so that asking twice leaves one row. Inactive
    // ones go first, together with their old result codes.
    connection_->Run("DELETE FROM Scheduler WHERE sch_jobID=" + job_ + " AND sch_sctID=0 AND schActive=0");
    const Variant waiting = Scalar("SELECT TOP 1 schID FROM Scheduler WHERE sch_jobID=" + job_ + " AND sch_sctID=0 AND schActive=1");
    request_ = VarToQuotedStr(waiting.IsNull() ? Variant(CreateGuidID()) : waiting);
    if (waiting.IsNull())
        connection_->Run("INSERT INTO Scheduler (schID, sch_jobID, sch_sctID, schRunTime, schTimeSeq, schActive) VALUES(" + request_ + ", "
            + job_ + ", 0, '2000-01-01 00:00:00', 'A;20000101~000000', 1)");
}

void ServerJob::TellResult()
{
    // Without a result nobody knows that the job went well.
    const Variant code = Scalar("SELECT schLastResultCode FROM Scheduler WHERE schID=" + request_);
    // 0 and below mean success; a code of 1, or none at all, leads to the error message with the
    // newest warning of this request.
    if (!code.IsNull() && code.ToInt() <= 0) {
        FwMessageDlg(QStringLiteral("Úkol %1 byl úspěšně dokončen.").arg(name_), DialogType::Information);
        return;
    }
    const Variant warning = Scalar("SELECT TOP 1 evlMessage FROM EventLog WHERE evlWarning=1 AND evl_schID=" + request_
        + " AND evl_jobID=" + job_ + " ORDER BY evlTime DESC");
    FwMessageDlg(QStringLiteral("Úkol %1 nebyl dokončen.").arg(name_) + "\r\n" + warning.ToText(), DialogType::Error);
}

void ServerJob::Wait(int limitInMinutes)
{
    QElapsedTimer sinceStart;
    sinceStart.start();
    for (qint64 looked = 0;;) {
        Pump();
        QThread::msleep(kMillisecondsPerRound);
        const qint64 seconds = sinceStart.elapsed() / 1000;
        if (seconds >= looked + kSecondsBetweenLooks) {
            looked = seconds;
            // Any difference counts, not a later time, so the clocks of the two machines don't
            // matter. The first look comes after 5 seconds.
            if (!LastRun().IsSame(lastRun_)) return TellResult();
        }
        // A limit of 2 ends the wait at 120 seconds. Only the waiting ends; the request is not
        // withdrawn from Scheduler.
        if (seconds >= qint64(limitInMinutes) * 60) {
            FwMessageDlg(QStringLiteral("Zpracování úkolu %1 překročilo přidělený časový limit.").arg(name_), DialogType::Warning);
            return;
        }
    }
}

}

void RunServerJob(const QString& connectionCode, const QString& job, int limitInMinutes, bool wait)
{
    auto connection = GetDB().GetFactory();
    try {
        connection->Connect(GetDB().GetFactoryByCode(connectionCode));
    } catch (const Error&) {
        FwMessageDlg(QStringLiteral("Připojení k FW Robotu se nezdařilo."), DialogType::Error);
        return;
    }

    ServerJob run(connection, job);
    // This comes before Request(), so a refused call leaves Scheduler as it is. Calls that don't
    // wait are not held back.
    if (wait && waitingJobs.contains(job)) {
        FwMessageDlg(QStringLiteral("Úkol %1 je již spuštěn.").arg(run.Name()), DialogType::Information);
        throw SilentAbort();
    }
    run.Request();
    const QString sent = QStringLiteral("Požadavek na spuštění úkolu %1 byl úspěšně odeslán na server.").arg(run.Name());
    if (!wait) {
        FwMessageDlg(sent, DialogType::Information);
        return;
    }

    struct Waiting {
        QString job;
        explicit Waiting(const QString& id)
            : job(id)
        {
            waitingJobs.append(job);
        }
        // Runs also when Wait() throws. Otherwise the job would stay in waitingJobs and further
        // waits for it would be refused.
        ~Waiting()
        {
            waitingJobs.removeOne(job);
            GetStatusWin().Close();
        }
    } waiting(job);
    GetStatusWin().Show(sent);
    run.Wait(limitInMinutes);
}
