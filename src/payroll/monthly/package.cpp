#include "payroll/monthly/package.h"
#include "forms/forms.h"
#include "payroll/monthly/inputs_by_code.h"

namespace {

void RegisterMonthlyForms()
{
    IfwForms& forms = *GetForms();
    forms.RegisterMDIForm<TfrmMesData>("frmMesData");
}

}

PayrollPart MonthlyPart() { return {.registerForms = RegisterMonthlyForms, .actions = {}}; }
