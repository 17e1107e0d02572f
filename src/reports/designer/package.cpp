#include "reports/designer/package.h"
#include "reports/designer/designer.h"
#include "reports/printing/program_reports.h"

PackagePart ReportDesignPart()
{
    const auto registerForms = [] {
        OpenReportDesigner = [](const ReportRun& run, IfwParamProvider* provider) { OpenDesigner(run, provider); };
    };
    return {.registerForms = registerForms, .actions = {}};
}
