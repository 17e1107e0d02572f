// Data sets that the catalogue has for a report: stored queries, narrowed and ordered by what was chosen.
#pragma once
#include "reports/manager/report.h"
#include "reports/manager/report_run.h"

class IfwDSFactory;

// Connections to other databases stay open for the next report.
class ReportConnections {
public:
    IfwDSFactory& GetConnectionDB(const QString& conID); // throws Error for one that can't be used

private:
    std::map<QString, std::shared_ptr<IfwDSFactory>> open_;
};

struct StoredQuery {
    QString name; // of the data set, as orders and filters call it
    QString sql, defaults; // "name=value;name=value" for macros that nobody answers
};
// Gives a data set the query with all that was chosen for it; it isn't opened.
void PrepareReportDataSet(IfwDEO& query, const StoredQuery& stored, const ReportRun& run, IfwParamProvider* provider);

QString SentText(IfwDEO& query); // as the database gets it, with the statements that run before it

// Throws SilentAbort when the user doesn't answer a question.
void AddStoredSets(
    const QString& repID, const ReportRun& run, const ReportWindows& windows, ReportConnections& connections, Report& report);

// Throws when the data set can't be ordered so. One that needs answers to be read isn't tried.
void TryReportOrder(const QString& repID, const QString& dataSet, const QString& order);
// The stored order's column lists by the names of their data sets
ReportValues ReadSortGroup(const QString& obgID);
