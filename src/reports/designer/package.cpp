#include "reports/designer/package.h"
#include "forms/forms.h"
#include "reports/designer/report_administration.h"

PayrollPart ReportDesignPart()
{
    const auto registerForms = [] { GetForms()->RegisterMDIForm<TfrmRepMan>("frmRepMan"); };
    return {.registerForms = registerForms, .actions = {}};
}
