// Lets the user tick the wage codes that a report is narrowed to.
#pragma once
#include <QStringList>

// What is ticked belongs to one report: whoever asks keeps it with the report's other parameters.
struct WageCodeChoice {
    QStringList ids;
    QString text; // their codes, as far as they fit a parameter's field
};
bool PickWageCodes(const QString& reportCode, WageCodeChoice& choice); // false: cancelled, nothing changes
