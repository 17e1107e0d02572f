// The program's report manager: a report that is run from anywhere asks and shows itself in windows.
#pragma once
#include "payroll/screens/package.h"
#include "reports/manager/report_run.h"
#include <functional>

class QWidget;

// For ProgramParts. From then on GetApp() knows the manager; it lives as long as `owner`. Answers the panel "Reporty".
QWidget* CreateReportManager(QWidget* owner);
PackagePart ReportsPart(); // the payroll's reports, and the screens of this folder

// The open window of reports is one of these.
class IfwPreparedRun {
public:
    virtual ~IfwPreparedRun() = default;
    virtual std::optional<ReportRun> PreparedRun() const = 0;
};

// Opens the layout of a report with the data of this run. The package that can do it puts it here; else the panel doesn't offer it.
inline std::function<void(const ReportRun& run, IfwParamProvider* provider)> OpenReportDesigner;
