#include "exports/screens/package.h"
#include "core/app.h"
#include "exports/screens/accounting.h"
#include "exports/screens/accounting_interface.h"
#include "exports/screens/employee_exports.h"
#include "exports/screens/export_parameters.h"
#include "exports/screens/insurer_notices.h"
#include "exports/screens/insurer_overviews.h"
#include "exports/screens/payment_orders.h"
#include "exports/screens/savings_bank.h"
#include "exports/screens/user_exports.h"
#include "forms/forms.h"
#include "payroll/corrections/system_adjustments.h"
#include "reports/manager/report_manager.h"

namespace {

void RegisterExportForms()
{
    SetExportDialog(AskExportParameters);
    SetCoverSheetPrinter([](const QString& report, int batchId) {
        if (IfwReportManager* const manager = GetApp().GetReportManager())
            manager->Run({.code = report, .parameters = {{"EIPID", batchId}}}, nullptr, false);
    });
    IfwForms& forms = *GetForms();
    forms.RegisterMDIForm<TfrmPrikazy>("frmPrikazy");
    forms.RegisterMDIForm<TfrmPrikazyZal>("frmPrikazyZal");
    forms.RegisterMDIForm<TfrmPodnikSpor>("frmPodnikSpor");
    forms.RegisterMDIForm<TfrmDefiniceUsrSql>("frmDefiniceUsrSql");
    forms.RegisterMDIForm<TfrmUcto>("frmUcto");
    forms.RegisterMDIForm<TfrmZdrPojPPZ>("frmZdrPojPPZ");
    forms.RegisterMDIForm<TfrmZmenyZdrPoj>("frmZmenyZdrPoj");
    forms.RegisterMDIForm<TfrmIfsParams>("frmIfsParams");
    forms.RegisterMDIForm<TfrmExportZamest>("frmExportZamest");
    SetIfsPaymentDialog(&ShowIfsPaymentParams);
    SetSystemAdjustment(kKeptPremiumsAdjustment, [](int closedMonth) { return ExportToIfs({.period = closedMonth}, "B"); });
}

}

PackagePart ExportsPart()
{
    const auto readNotices = [] {
        if (auto* const changes = dynamic_cast<TfrmZmenyZdrPoj*>(GetForms()->FindOpenForm("frmZmenyZdrPoj"))) changes->NoticeSent();
    };
    return {.registerForms = RegisterExportForms, .actions = {{kNoticeSent, readNotices}}};
}
