// The calculation log: findings for the clerk, the flag that keeps a month from being closed, and texts to show after the run.
#pragma once
#include "payroll/calc/results.h"
#include <QStringList>
#include <functional>
#include <variant>
#include <vector>

namespace payroll {

// Tasks that write to the log, and marks of a row.
constexpr const char* kRunTask = "DOPLATEK";
constexpr const char* kCheckTask = "KONTROLA"; // the monthly check, and what the run finds for it
constexpr const char* kFault = "**"; // must be corrected
constexpr const char* kReason = "DUVOD"; // says why a relief is doubted

struct Finding {
    QString zprava{};
    const char* znak = "K";
    const char* priznak = ""; // kFault, kReason or nothing
    const char* uloha = nullptr; // the log's own, unless the finding belongs to another one
    bool defect = false; // a gross defect: the month can't be closed before it is corrected
    int code = 0; // above 0: value goes with the message
    double value = 0;
};

struct RunLog {
    bool isOfCheck = false; // the monthly check writes, not the run
    std::vector<ProtocolRow> rows; // in the order of writing
    bool grossDefects = false;
    QStringList messages; // shown in one box once the run has ended and its lock is free
};

// Appends a row for one employment.
void ZapisProtokol(RunLog& log, int kdaId, int obdId, const Finding& finding);

// Runs one phase. An exception becomes the message "chyba při výpočtu " + phase with its text, a row of kind "E" and a gross
// defect, and the answer false. The check says "chyba při kontrole ".
bool GuardPhase(RunLog& log, int kdaId, int obdId, const QString& phase, const std::function<void()>& body);

// How many findings are marked, by the column of the protocol that shows it.
QString CountOfFaults(qsizetype faults);

// A date as messages show it.
QString DateText(QDate date);

} // namespace payroll
