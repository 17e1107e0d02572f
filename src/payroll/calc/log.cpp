#include "payroll/calc/log.h"
#include <exception>

namespace payroll {

void ZapisProtokol(RunLog& log, int kdaId, int obdId, const Finding& finding)
{
    ProtocolRow row;
    row.zpr_kdaId = kdaId;
    row.zpr_obdId = obdId;
    row.zprZprava = finding.zprava;
    row.zprZnak = QString::fromUtf8(finding.znak);
    row.zprPriznak = QString::fromUtf8(finding.priznak);
    row.zprUloha = QString::fromUtf8(finding.uloha ? finding.uloha : log.isOfCheck ? kCheckTask : kRunTask);
    row.zprDatumKdy = QDateTime::currentDateTime();
    if (finding.code > 0) {
        row.zprCode = finding.code;
        row.zprValue = finding.value;
    }
    log.rows.push_back(std::move(row));
    if (finding.defect) log.grossDefects = true;
}

bool GuardPhase(RunLog& log, int kdaId, int obdId, const QString& phase, const std::function<void()>& body)
{
    QString reason;
    try {
        body();
        return true;
    } catch (const std::exception& e) {
        reason = QString::fromUtf8(e.what());
    } catch (...) {
        reason = QStringLiteral("neznámá chyba");
    }
    const QString text = (log.isOfCheck ? QStringLiteral("chyba při kontrole ") : QStringLiteral("chyba při výpočtu ")) + phase;
    log.messages.append(text + "\r\n" + reason);
    ZapisProtokol(log, kdaId, obdId, {.zprava = text, .znak = log.isOfCheck ? "K" : "E", .priznak = kFault, .defect = true});
    return false;
}

QString CountOfFaults(qsizetype faults) { return QStringLiteral("Nálezy s \"Ano\" ve sloupci \"Hrubá závada\" protokolu: %1").arg(faults); }

QString DateText(QDate date) { return date.toString(QStringLiteral("dd.MM.yyyy")); }

} // namespace payroll
