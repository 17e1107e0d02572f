// What the database stores of a report: its kind, its names, its layout and the texts in it.
#pragma once
#include "reports/engine/layout.h"
#include <QHash>
#include <optional>

struct StoredReport {
    QString repID, frmID;
    int kind = 0; // rep_rptID
    QString title, shortName; // in the user's language
    bool needsEverybody = false; // only for who sees all employees
    bool avoidsEditing = false; // it may not be exported to files that others can change
    QString layout; // text of a layout; empty when there is none, or only that of another program
};
std::optional<StoredReport> FindStoredReport(const QString& code);
QString StoredLayout(const QByteArray& repTemplate); // its text; empty when it is none of ours

// What the report's elements and columns are called in this language, by their names in small letters
QHash<QString, QString> ReadReportTexts(const QString& frmID, int language);
void Translate(LayoutNode& layout, const QString& frmID, int language);
