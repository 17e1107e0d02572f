#include "payroll/monthly/package.h"
#include "forms/forms.h"
#include "payroll/monthly/inputs_by_code.h"
#include "payroll/monthly/rates_by_code.h"
#include "payroll/monthly/results_overview.h"

namespace {

void RegisterMonthlyForms()
{
    IfwForms& forms = *GetForms();
    forms.RegisterMDIForm<TfrmMesData>("frmMesData");
    forms.RegisterMDIForm<TfrmMesSazby>("frmMesSazby");
    forms.RegisterMDIForm<TfrmUVP>("frmUVP");
    forms.RegisterMDIForm<TfrmUVPDetail>("frmUVPDetail");
}

}

PayrollPart MonthlyPart() { return {.registerForms = RegisterMonthlyForms, .actions = {}}; }
