#include "payroll/monthly/package.h"
#include "forms/forms.h"
#include "payroll/monthly/annual_tax.h"
#include "payroll/monthly/benefits_register.h"
#include "payroll/monthly/deductions_register.h"
#include "payroll/monthly/employment_month.h"
#include "payroll/monthly/group_earnings.h"
#include "payroll/monthly/inputs_by_code.h"
#include "payroll/monthly/pay_items.h"
#include "payroll/monthly/profit_shares.h"
#include "payroll/monthly/rates_by_code.h"
#include "payroll/monthly/results_overview.h"
#include "payroll/monthly/sickness_register.h"
#include "payroll/monthly/vacations.h"

namespace {

void RegisterMonthlyForms()
{
    IfwForms& forms = *GetForms();
    forms.RegisterMDIForm<TfrmKolVyd>("frmKolVyd");
    forms.RegisterMDIForm<TfrmMesData>("frmMesData");
    forms.RegisterMDIForm<TfrmRokVyrDan>("frmRokVyrDan");
    forms.RegisterMDIForm<TfrmPodily>("frmPodily");
    forms.RegisterMDIForm<TfrmVpaVyber>("frmVpaVyber");
    forms.RegisterMDIForm<TfrmPracPomerMesData>("frmPracPomerMesData");
    forms.RegisterMDIForm<TfrmMesSazby>("frmMesSazby");
    forms.RegisterMDIForm<TfrmUVP>("frmUVP");
    forms.RegisterMDIForm<TfrmUVPDetail>("frmUVPDetail");
    forms.RegisterMDIForm<TfrmDovolena>("frmDovolena");
    forms.RegisterMDIForm<TfrmNemDavkyHrom>("frmNemDavkyHrom");
    forms.RegisterMDIForm<TfrmBenefity>("frmBenefity");
    forms.RegisterMDIForm<TfrmSrazky>("frmSrazky");
}

}

PackagePart MonthlyPart() { return {.registerForms = RegisterMonthlyForms, .actions = {}}; }
