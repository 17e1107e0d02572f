/*
 * Hooks the report designer into the program: the registration step fills the global
 * OpenReportDesigner function and registers the administration screen as an MDI form.
 */
#include "reports/designer/package.h"
#include "forms/forms.h"
#include "reports/designer/designer.h"
#include "reports/designer/report_administration.h"
#include "reports/printing/program_reports.h"

PackagePart ReportDesignPart()
{
    const auto registerForms = [] {
        OpenReportDesigner = [](const ReportRun& run, IfwParamProvider* provider) { OpenDesigner(run, provider); };
        GetForms()->RegisterMDIForm<TfrmRepMan>("frmRepMan");
    };
    return {.registerForms = registerForms, .actions = {}};
}
