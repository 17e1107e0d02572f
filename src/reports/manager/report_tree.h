// What the panel "Reporty" offers: reports in their folders, those of a screen, and what can be chosen for one of them.
#pragma once
#include <QString>
#include <vector>

struct OfferedReport {
    QString repID, code, caption;
    int kind = 0; // rep_rptID
    QString extension; // of the template's file, for workbooks and documents: ".xls"
    bool isDefault = false; // has the focus at first
};

struct ReportFolder {
    QString caption;
    std::vector<ReportFolder> folders; // none is empty
    std::vector<OfferedReport> reports;
};

// Only those that the user has a right to.
ReportFolder ReadReportFolders(); // without those that belong to a screen
std::vector<OfferedReport> ReadContextReports(const QString& frmID, const QString& dataSet); // of a screen and its list

struct StoredChoice { // a stored filter or order
    QString id, caption;
    int preference = 0; // the highest one is chosen at first; 0: never
    QString condition; // of a filter
};
std::vector<StoredChoice> ReadReportFilters(const QString& repID);
std::vector<StoredChoice> ReadSortGroups(const QString& repID);

QString ReadSelectionQuery(const QString& repID); // kind 1: of the records that can be picked; empty when there is none
