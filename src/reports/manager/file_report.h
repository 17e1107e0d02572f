// Reports of kinds 4 and 5: a workbook or a document of the catalogue with the report's rows in it, for the program that the user has for
// it.
#pragma once
#include "reports/manager/catalogue.h"
#include "reports/manager/report.h"

constexpr int kWorkbookReport = 4, kDocumentReport = 5; // rep_rptID
inline bool IsFileReport(int kind) { return kind == kWorkbookReport || kind == kDocumentReport; }

struct TemplateFile {
    QString name; // "Smlouva.docx"
    QByteArray content;
};
TemplateFile ReadTemplateFile(const QString& repID); // throws Error when the catalogue has none

// They answer the file's full name. It outlives the program, as people go on working on it.
QString MakeWorkbook(const StoredReport& stored, int language, const Report& report); // with headers in this language
QString MakeDocument(const QString& repID, const Report& report);
