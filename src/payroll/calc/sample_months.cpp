#include "payroll/calc/sample_months.h"
#include "data/database.h"
#include "payroll/calc/run.h"
#include <QDir>

namespace payroll {

namespace {

struct WillingClerk : RunObserver {
    bool Ask(const QString&) override { return true; }
};

void Work(const char* what, RunResult (*work)(const RunRequest&, Database&, RunObserver&), const RunRequest& request, Database& database)
{
    WillingClerk clerk;
    const RunResult result = work(request, database, clerk);
    if (result.outcome == RunOutcome::Done && !result.grossDefects) return;
    QStringList reasons = result.messages;
    for (const ProtocolRow& finding : result.findings)
        if (finding.zprPriznak == QLatin1StringView(kFault))
            reasons.append(QStringLiteral("%1 %2").arg(finding.zpr_kdaId).arg(finding.zprZprava));
    throw Error(QStringLiteral("%1 %2: %3").arg(QString::fromUtf8(what)).arg(result.obdId).arg(reasons.join('\n')));
}

}

void LiveSampleMonths(Database& database, const QString& scripts)
{
    const QDir folder(scripts + QStringLiteral("/sample/months"));
    const QStringList months = folder.entryList({QStringLiteral("*.sql")}, QDir::Files, QDir::Name);
    const SqlResult user = database.Execute("SELECT usgID,usgName FROM _UsersGroups WHERE usgLoginName='ADMIN'");
    const RunRequest request{.userId = user.sets.at(0).At(0, 0).ToText(), .userName = user.sets[0].At(0, 1).ToText(), .sessionId = "0"};
    for (const QString& month : months) {
        QFile script(folder.filePath(month));
        if (!script.open(QIODevice::ReadOnly)) throw Error(QStringLiteral("%1: %2").arg(script.fileName(), script.errorString()));
        database.Execute(QString::fromUtf8(script.readAll()));
        if (month == months.last()) return;
        Work("Výpočet", Run, request, database);
        Work("Uzávěrka", CloseMonth, request, database);
    }
}

} // namespace payroll
