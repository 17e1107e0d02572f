// Runs reports by their codes: the packages' handlers and the catalogue say what each prints.
#pragma once
#include "base/properties.h"
#include "reports/manager/report.h"
#include "reports/manager/report_run.h"
#include "reports/manager/stored_sets.h"
#include <QHash>

// What a handler fills.
class IfwInitReportParams {
public:
    const ReportRun& run;
    const ReportWindows& windows;

    void AddDataSet(const ReportSet& set); // throws Error without a name or data
    int DataSetCount() const { return int(report_.sets.size()); } // those of the catalogue come first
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

// Whoever runs a report may name others that are printed behind it: his IfwParamProvider is one of these too.
class IfwMergedReports {
public:
    virtual ~IfwMergedReports() = default;
    virtual QStringList GetMergedReports(const QString& code) = 0;
};

using Reports = std::vector<std::unique_ptr<Report>>;

// Shows and sends what was made: the preview, or a test.
class ReportViewer {
public:
    virtual ~ReportViewer() = default;
    virtual void Show(Reports reports, bool modal) = 0;
    virtual void Email(std::unique_ptr<Report> report) = 0; // as a PDF
    virtual QString Export(std::unique_ptr<Report> report, int exportType) = 0; // silently; answers the file's name
    virtual void OpenFile(const QString& /*file*/) { } // in the program that the user has for it
    virtual void OpenAddress(const QString& /*link*/) { } // of a file or a page elsewhere
    virtual void OpenScreen(const QString& /*code*/, const TfwParams& /*chosen*/) { } // of a report that is one
};

// All that forms and packages want of reports. GetApp() knows who does it.
class IfwReportManager {
public:
    virtual ~IfwReportManager() = default;
    virtual void RegisterReportHandler(std::shared_ptr<IfwReportHandler> handler, const QStringList& codes) = 0; // throws for a known code
    virtual void RunReport(const QString& code, IfwParamProvider* provider, bool modal) = 0;
    virtual void Run(const ReportRun& run, IfwParamProvider* provider, bool modal) = 0; // with what was chosen for it
    virtual std::unique_ptr<Report> MakeData(const ReportRun& run, IfwParamProvider* provider) = 0; // for whoever reads its rows
    virtual void EmailReport(const QString& code, IfwParamProvider* provider) = 0;
    virtual QString ExportReport(const QString& code, IfwParamProvider* provider, int exportType) = 0;
};

void LogReport(const QString& code); // each run is in the log of what users did

class TfwReportManager : public IfwReportManager {
public:
    explicit TfwReportManager(ReportViewer* viewer = nullptr, const ReportWindows& windows = {}) // not owned
        : viewer_(viewer)
        , windows_(windows)
    {
    }

    void RegisterReportHandler(std::shared_ptr<IfwReportHandler> handler, const QStringList& codes) override;
    void RunReport(const QString& code, IfwParamProvider* provider, bool modal) override { Run({.code = code}, provider, modal); }
    void Run(const ReportRun& run, IfwParamProvider* provider, bool modal) override;
    std::unique_ptr<Report> MakeData(const ReportRun& run, IfwParamProvider* provider) override
    {
        return MakeData(run, WindowsWith(provider));
    }
    std::unique_ptr<Report> MakeData(const ReportRun& run, const ReportWindows& windows) { return MakeFor(Use::Rows, run, windows); }
    ReportWindows WindowsWith(IfwParamProvider* provider) const;
    void EmailReport(const QString& code, IfwParamProvider* provider) override;
    QString ExportReport(const QString& code, IfwParamProvider* provider, int exportType) override;

    IfwReportHandler* FindReportHandler(const QString& code) const; // without regard to letter case
    // Copies and renamed reports have no procedure of their own: the code of the one that makes their data, else their own
    QString ProcedureOf(const QString& code) const;
    ReportRun RunOfProcedure(ReportRun run) const; // calls that one, for the report that was run
    QString ShippedLayoutOf(const QString& code) const; // empty: it is made at the run

    // Throws Error when the report can't be made and SilentAbort when the user gave up: never a part of it.
    std::unique_ptr<Report> MakeReport(const ReportRun& run, const ReportWindows& windows = {})
    {
        return MakeFor(Use::Pages, run, windows);
    }
    // What a run would send for the query, for people who try it in another program
    QString FillSQL(const StoredQuery& query, const QString& repID, ReportRun run, IfwParamProvider* provider) const;
    // With the reports that the provider wants behind it. One of those that fails is named to the user; the others are printed.
    Reports MakeReports(const ReportRun& run, const ReportWindows& windows);

private:
    enum class Use { Pages, Rows, File };
    std::unique_ptr<Report> MakeFor(Use use, ReportRun run, const ReportWindows& windows);
    std::unique_ptr<Report> FillReport(Use use, const ReportRun& run, const ReportWindows& windows, const QString& repID);

    ReportViewer* viewer_;
    ReportWindows windows_;
    QHash<QString, std::shared_ptr<IfwReportHandler>> handlers_; // by code in small letters
    ReportConnections connections_;
};
