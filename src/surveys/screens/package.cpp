/*
 * Hands out a part whose registerForms enters three survey screens under the names they are opened
 * by; GetForms is not asked before that function runs.
 */
#include "surveys/screens/package.h"
#include "forms/forms.h"
#include "surveys/screens/earnings_survey.h"
#include "surveys/screens/salary_survey.h"

PackagePart SurveysPart()
{
    return {.registerForms =
                [] {
                    IfwForms& forms = *GetForms();
                    forms.RegisterMDIForm<TfrmExportISPV>("frmExportISPV");
                    forms.RegisterMDIForm<TfrmExportISPVPZ>("frmExportISPVPZ");
                    forms.RegisterMDIForm<TfrmExportISP>("frmExportISP");
                },
        .actions = {}};
}
