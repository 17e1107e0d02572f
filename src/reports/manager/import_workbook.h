// Workbooks that fetch their rows from databases become reports: each of their queries gets a data set, the workbook is the template.
#pragma once
#include <QByteArray>
#include <QString>

void CheckWorkbook(const QString& file); // throws Error that says why it can't become a report
// Answers the new report (repID). Throws, and belongs into a transaction of whoever calls it.
QString ImportWorkbook(const QString& file);
// Those by which its queries log in. Excel asks for them when it needs them.
QByteArray RemovePasswords(const QByteArray& workbook);
