#include "payroll/monthly/sickness_register.h"
#include "forms/select_grid.h"
#include "payroll/registers/monthly_inputs.h"
#include "payroll/registers/visible_people.h"

namespace {

int ChooseEmployment() // 0: none
{
    try {
        TfwDataSet people(OfferedEmploymentsSQL(), {.keyField = "Id", .editable = false});
        people.Refresh();
        TfrmShdSelectGrid dialog;
        dialog.srcVyber.SetDataSet(&people.GetDataSet());
        dialog.MultiSelect = false;
        dialog.Columns = {{"kdaId", "", true}, {"kdaCisPrac", QStringLiteral("Číslo")},
            {"kdoInternalName", QStringLiteral("Příjmení a jméno, titul")}, {"hsCisloNazev", QStringLiteral("Číslo a název HS")},
            {"kdaDatKonPV", "Konec PPV"}};
        dialog.SetColumns();
        return dialog.Execute() ? int(people.GetDataSet().Value("kdaId").ToInt()) : 0;
    } catch (const Error& error) {
        FwMessageDlg(QStringLiteral("Chyba při vytváření gridu\r\n") + error.Text(), DialogType::Error);
        return 0;
    }
}

}

QString TfrmNemDavkyHrom::GetCondition() const { return "WHERE 1=1" + OfVisibleEmployments("mdn_kdaId"); }

void TfrmNemDavkyHrom::NewRecord()
{
    if (!CheckPendingChanges(true)) return;
    employment_ = ChooseEmployment();
    if (employment_ > 0) TfrmNemDavkyBase::NewRecord();
}
