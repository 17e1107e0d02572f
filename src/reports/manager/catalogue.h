// What the database stores of a report: its kind, its names, its layout and the texts in it.
#pragma once
#include "reports/engine/layout.h"
#include <optional>

struct StoredReport {
    QString repID, frmID;
    int kind = 0; // rep_rptID
    QString title, shortName; // in the user's language
    QString layout; // text of a layout; empty when there is none, or only that of another program
};
std::optional<StoredReport> FindStoredReport(const QString& code);

// Elements show the texts that are stored for them in this language.
void Translate(LayoutNode& layout, const QString& frmID, int language);
