// What administrators do with the reports of the catalogue, without windows. Each throws Error and belongs into a transaction of whoever
// calls it, unless it says otherwise.
#pragma once
#include "core/db.h"
#include <QStringList>

// Forms take their reports from the catalogue anew, and whoever caches one reads it again.
void StampReport(const QString& repID);
void StampReportsOfDataSet(const QString& dstID);

// Data sets are shared by reports, and found by their names.
QString FreeDataSetName(const QString& name); // followed by the next free number
bool IsDataSetNameFree(const QString& name, const QString& dstID);
QString CopyDataSet(const QString& dstID, const QString& objectGroup); // with its query; answers the copy's key. It is called the same.
void RenameDataSet(const QString& dstID, const QString& name);
// The report gets a copy of its own; answers its key.
QString ReplaceDataSetByCopy(const QString& dstID, const QString& repID);
// Its orders and its layout call the data set by the new name. Workbooks and letters stay as they are.
void RenameDataSetInReport(const QString& dstID, const QString& name, const QString& repID);
void DeleteReportDataSet(const QString& dstID);

// Those that no other report uses.
QStringList ReadOwnDataSets(const QString& repID);
// With all that hangs on it. `dataSets` go too.
void DeleteReport(const QString& repID, const QStringList& dataSets);

// The file of a workbook or letter. Throws Error when it can't be filled; then nothing was written.
void SaveTemplateFile(const QString& repID, const QString& name, const QByteArray& content);
