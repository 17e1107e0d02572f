// A payroll run from the question to the released lock.
#include "payroll/calc/run.h"
#include "data/transaction.h"
#include "payroll/calc/phases.h"
#include <QElapsedTimer>

namespace payroll {

namespace {
double Seconds(QElapsedTimer& timer) { return double(timer.restart()) / 1000; }

// Says in the period's row who ran the payroll, when, on which inputs, and whether it found gross defects.
void StampPeriod(
    Database& database, const RunRequest& request, const RunContext& run, const DateTime& started, const QString& inputsRead, bool defects)
{
    database.Execute(
        "UPDATE cisObdobi SET obdStav=1,obdPrevazHod=@hours,obdDatZac=ISNULL(obdDatZac,@first),obdDatKon=ISNULL(obdDatKon,@last),"
        "obdVypocet_usgId=@userId,obdVypocetUsgName=@userName,obdVypocetOd=@started,obdVypocetDo=@ended,"
        "obdVypocetErr=CASE WHEN @whole=1 THEN @defects ELSE obdVypocetErr END,obdVypocetVstupy=@inputs WHERE obdId=@obdId",
        {{"hours", run.parameters.prevailingDay}, {"first", run.firstDay}, {"last", run.lastDay}, {"userId", request.userId},
            {"userName", request.userName}, {"started", started}, {"ended", run.listRun ? started : database.Now()},
            {"whole", !run.listRun}, {"defects", defects},
            {"inputs", run.listRun ? Variant() : Variant(MarkOfInputs(database, run, inputsRead))}, {"obdId", run.obdId}});
    // The flexible fund of working time starts anew in the middle and at the end of the year.
    if (run.customer.flexibleFund && run.month % 6 == 0) database.Execute("UPDATE akdaPracPom SET kdaFlexiFond=NULL");
}

void ReportDefects(const RunContext& run, RunLog& log)
{
    if (!log.grossDefects) return;
    QString text = QStringLiteral("!!! Zjištěny hrubé závady !!!\r\n");
    if (!run.listRun) text += QStringLiteral("\r\n!!! Pokud neopravíte, měsíc nepůjde uzavřít !!!\r\nProtokol na sestavě pam652");
    log.messages.append(text);
}

// Everything within the transaction. False: the user interrupted.
bool Calculate(Database& database, const RunRequest& request, RunObserver& observer, const DateTime& started, RunContext& run,
    RunOutput& output, RunResult& result)
{
    QElapsedTimer timer;
    timer.start();
    Transaction transaction(database);
    const QString inputsRead = run.listRun ? QString() : MarkOfReadInputs(database, run);
    PripravTabulky(database, request, run, output);
    LoadTables(database, run);
    RunData data = LoadData(database, request, run, observer);
    const EditedRows loaded(data);
    result.loadSeconds = Seconds(timer);

    if (run.parameters.collectiveWage) VypocetKolektivu(run, data, output);
    CompanyState company{run, data, output, {}, {}};
    if (observer.Interrupted() || !VypocetHrubeMzdy(company, observer)) return false;
    result.computeSeconds = Seconds(timer);

    CheckEntries(database, request, run, output.log);
    WriteResults(database, company, loaded, observer);
    StampPeriod(database, request, run, started, inputsRead, output.log.grossDefects);
    transaction.Commit();
    result.writeSeconds = Seconds(timer);

    result.lines = int(company.lines.size());
    for (const auto& person : company.persons) {
        int employments = 0;
        for (const EmploymentState& employment : person->employments) {
            employments += employment.calculated;
            result.lines += int(employment.lines.size());
        }
        result.employments += employments;
        result.persons += employments > 0;
    }
    return true;
}

RunOutcome Work(Database& database, const RunRequest& request, RunObserver& observer, RunOutput& output, RunResult& result)
{
    QStringList& messages = output.log.messages;
    try {
        if (!ObtainRunLock(database, request, observer, messages)) return RunOutcome::Refused;
        const HeldLock lock(database, request.sessionId);
        const DateTime started = database.Now();
        RunContext run;
        const bool isReady = PripravaVypoctu(database, request, observer, run, output);
        result.obdId = run.obdId;
        if (!isReady) return RunOutcome::Refused;
        if (!Calculate(database, request, observer, started, run, output, result)) return RunOutcome::Interrupted;
        ReportDefects(run, output.log);
        return RunOutcome::Done;
    } catch (const ConnectionLost&) {
        throw;
    } catch (const std::exception& e) {
        messages.append(QStringLiteral("chyba při výpočtu \r\n") + QString::fromUtf8(e.what()));
        return RunOutcome::Failed;
    }
}

const char* ClosingComment(RunOutcome outcome)
{
    switch (outcome) {
    case RunOutcome::Done: return "Výpočet proběhl OK ..";
    case RunOutcome::Interrupted: return "Výpočet přerušen ..";
    default: return "Výpočet pro chybu ukončen ..";
    }
}
}

RunResult Run(const RunRequest& request, Database& database, RunObserver& observer)
{
    RunResult result;
    if (request.persons.empty() && !observer.Ask(QString::fromUtf8(kStartQuestion))) {
        result.outcome = RunOutcome::Declined;
        return result;
    }
    RunOutput output;
    result.outcome = Work(database, request, observer, output, result);
    const auto faults = std::ranges::count(output.log.rows, QLatin1StringView(kFault), &ProtocolRow::zprPriznak);
    const QString found = faults > 0 && result.outcome == RunOutcome::Done ? CountOfFaults(faults) + "\n\n" : QString();
    observer.NastavPrubeh(0, 0, found + QString::fromUtf8(ClosingComment(result.outcome)));
    result.grossDefects = output.log.grossDefects;
    result.messages = output.log.messages;
    if (result.outcome == RunOutcome::Done) result.findings = std::move(output.log.rows);
    return result;
}

} // namespace payroll
