// Runs reports by their codes: the packages' handlers and the catalogue say what each prints.
#pragma once
#include "reports/manager/report.h"
#include "reports/manager/report_run.h"
#include <QHash>

class IfwDB;
class IfwDSFactory;

// What a handler fills.
class IfwInitReportParams {
public:
    const ReportRun& run;
    const ReportWindows& windows;

    void AddDataSet(const ReportSet& set); // throws Error without a name or data
    void SetReportObject(std::shared_ptr<void> object) { report_.owned.push_back(std::move(object)); } // lives as long as the report
    void SetAfterOutput(std::function<void()> done) { report_.afterOutput = std::move(done); }

private:
    friend class TfwReportManager;
    IfwInitReportParams(const ReportRun& run, const ReportWindows& windows, Report& report)
        : run(run)
        , windows(windows)
        , report_(report)
    {
    }
    Report& report_;
};

// A package that prints reports.
class IfwReportHandler {
public:
    virtual ~IfwReportHandler() = default;
    virtual void RunReport(const QString& code, IfwInitReportParams& destination) = 0;
    virtual QString GetLayout(const QString& code) const = 0; // shipped with the program; empty: it is made at the run
};

class TfwReportManager {
public:
    void RegisterReportHandler(std::shared_ptr<IfwReportHandler> handler, const QStringList& codes); // throws Error for a known code
    IfwReportHandler* FindReportHandler(const QString& code) const; // without regard to letter case

    // Throws Error when the report can't be made and SilentAbort when the user gave up: never a part of it.
    std::unique_ptr<Report> MakeReport(const ReportRun& run, const ReportWindows& windows = {});

private:
    QHash<QString, std::shared_ptr<IfwReportHandler>> handlers_; // by code in small letters
};
