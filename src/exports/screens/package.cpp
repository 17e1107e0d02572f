#include "exports/screens/package.h"
#include "exports/screens/insurer_overviews.h"
#include "exports/screens/payment_orders.h"
#include "forms/forms.h"

namespace {

void RegisterExportForms()
{
    GetForms()->RegisterMDIForm<TfrmPrikazy>("frmPrikazy");
    GetForms()->RegisterMDIForm<TfrmPrikazyZal>("frmPrikazyZal");
    GetForms()->RegisterMDIForm<TfrmZdrPojPPZ>("frmZdrPojPPZ");
}

}

PayrollPart ExportsPart() { return {.registerForms = RegisterExportForms, .actions = {}}; }
