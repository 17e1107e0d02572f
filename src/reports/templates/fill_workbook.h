// Workbooks as reports: a table, a query or a pivot named like a data set gets its rows. Nothing leads back to a database: queries and
// connections go.
#pragma once
#include "reports/engine/report_set.h"
#include <QHash>

class OfficePackage;

constexpr char kWorkbookPart[] = "xl/workbook.xml";
OfficePackage OpenWorkbook(const QByteArray& file); // throws Error for other files and older formats

struct WorkbookChoices {
    QHash<QString, QString> captions = {}; // of fields, by their names in small letters: headers get them
    bool lockSheets = false; // those that got rows
};

// Throws Error when it can't be filled. Without data sets only connections go.
QByteArray FillWorkbook(const QByteArray& file, const std::vector<ReportSet>& sets, const WorkbookChoices& choices = {});

// Whoever stores a template finds out at once: throws the Error that filling it would.
void CheckWorkbookTemplate(const QByteArray& file, const QStringList& setNames);
