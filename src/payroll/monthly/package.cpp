#include "payroll/monthly/package.h"
#include "forms/forms.h"
#include "payroll/monthly/annual_tax.h"
#include "payroll/monthly/inputs_by_code.h"
#include "payroll/monthly/rates_by_code.h"

namespace {

void RegisterMonthlyForms()
{
    IfwForms& forms = *GetForms();
    forms.RegisterMDIForm<TfrmMesData>("frmMesData");
    forms.RegisterMDIForm<TfrmRokVyrDan>("frmRokVyrDan");
    forms.RegisterMDIForm<TfrmMesSazby>("frmMesSazby");
}

}

PayrollPart MonthlyPart() { return {.registerForms = RegisterMonthlyForms, .actions = {}}; }
