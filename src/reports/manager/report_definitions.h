// What administrators do with the reports of the catalogue, without windows. Each function writes all or nothing and throws Error; inside a
// transaction of whoever calls it, it is a part of that one. None asks anything.
#pragma once
#include "core/db.h"
#include "reports/engine/layout.h"
#include <QStringList>

// Forms take their reports from the catalogue anew, and whoever caches one reads it again.
void StampReport(const QString& repID);
void StampReportsOfDataSet(const QString& dstID);

// How a report and a data set are connected. With one of its own sets Default is the main one, which filters narrow; with one of a screen
// it is the report that this list prints unless another is chosen.
enum class ReportLink { None, Linked, Default };

struct ReportDefinition {
    QString name; // the internal one, by which it is run
    int kind = 1; // rep_rptID
    QString objectGroup;
    std::vector<std::pair<QString, ReportLink>> links = {}; // by dstID; a set that isn't named keeps its link
};
ReportDefinition ReadReportDefinition(const QString& repID); // with its valid links

// Reports are called like no other report and no screen. An empty `repID` is a new one.
bool IsReportNameFree(const QString& name, const QString& repID = {});
QString FreeReportName(const QString& name, int longest = 128); // followed by the smallest free number

// They answer the new repID.
QString CreateReport(const ReportDefinition& definition, const QString& title = {}); // its internal name is its title unless there is one
// All that belongs to the report, also what is hidden. With `copyDataSets` it gets sets of its own, under new names.
QString CopyReport(const QString& source, const ReportDefinition& definition, bool copyDataSets);
void ChangeReport(const QString& repID, const ReportDefinition& definition); // the program finds its own reports by their names: they stay

// Data sets are shared by reports, and found by their names.
bool IsDataSetNameFree(const QString& name, const QString& dstID = {});
QString FreeDataSetName(const QString& name); // followed by the smallest free number
QString CopyDataSet(const QString& dstID, const QString& objectGroup); // with its query; answers the copy's key. It is called the same.
void RenameDataSet(const QString& dstID, const QString& name);
// The report gets a copy of its own; answers its key. It is called the same, too.
QString ReplaceDataSetByCopy(const QString& dstID, const QString& repID);
// Its orders, its layout and the texts in it call the data set by the new name. Workbooks and letters stay as they are.
void RenameDataSetInReport(const QString& dstID, const QString& name, const QString& repID);
// The same in all reports that use it, for whoever writes its new name himself. True: a workbook or letter still looks for the old one.
bool FollowRenamedDataSet(const QString& dstID, const QString& from, const QString& to);
void RenameSetInLayout(LayoutNode& layout, const QString& from, const QString& to); // one that is being drawn
QStringList ReportsOfDataSet(const QString& dstID); // their titles
void DeleteReportDataSet(const QString& dstID);

// Those that no other report uses and that the user may change.
QStringList ReadOwnDataSets(const QString& repID);
// With all that hangs on it. `dataSets` go too.
void DeleteReport(const QString& repID, const QStringList& dataSets);

// The file of a workbook or letter. The check throws Error when it can't be filled, and so does saving it.
void CheckTemplateFile(const QString& repID, const QByteArray& content);
void SaveTemplateFile(const QString& repID, const QString& name, const QByteArray& content);
