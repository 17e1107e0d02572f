// Lets the user tick the wage codes that a report is narrowed to.
#pragma once
#include <QStringList>

// What is ticked belongs to one report: whoever asks keeps the ids with the report's other parameters.
bool PickWageCodes(const QString& reportCode, QStringList& ids); // false: cancelled, nothing changes
QString WageCodesText(const QStringList& ids); // their codes, as far as they fit a parameter's field
