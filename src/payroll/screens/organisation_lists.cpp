/*
 * Provides three editable lists about the employer: its representatives, the contact persons for
 * offices, and the pay dates of each period. Representatives are ordinary rows that can be added
 * and deleted. Contact persons are rows of the persons' table picked by the flag kdoKontOsoba, so
 * adding and deleting there switches the flag and reloads the list. Pay dates are two columns of
 * the existing periods, and only these dates are edited.
 */
#include "payroll/screens/organisation_lists.h"
#include "controls/grid_view.h"
#include "core/db.h"
#include "forms/form_container.h"
#include "forms/select_grid.h"
#include "payroll/registers/organisation.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"

namespace {

constexpr EditColumn kRepresentativeColumns[] = {
    {"statCode", "Kód", 70},
    {"statName", "Jméno", 190},
    {"statFunction", "Funkce", 170},
    {"statName2", "Jméno (v 7. pádě)", 190},
    {"statFunction2", "Funkce (v 7. pádě)", 170},
    {"statValid", "Platné"},
};

// Edits go to the person's own record in kdOsoba, so a phone number changed here is changed for
// the person as such. The name is only shown.
constexpr EditColumn kContactColumns[] = {
    EditColumn{"kdoInternalName", "Přímení a jméno", 240}.ReadOnly(),
    {"kdoJobPhone", "Telefon", 120},
    {"kdoMobilePhone", "Mobil", 120},
    {"kdoJobFax", "Fax", 120},
    {"kdoJobEmail", "E-mail", 230},
};

constexpr EditColumn kPayDateColumns[] = {
    EditColumn{"Obdobi", "Období", 90}.ReadOnly(),
    {"obdDatZaloha", "Záloha", 110},
    {"obdDatDoplatek", "Doplatek", 110},
};

// They are persons and months: what a list can't add or delete, the grid's own keys can't either.
void KeepRows(TfwDataSet& rows, TfwGridView& view)
{
    // Blocked in the data set as well as in the view. Contact persons still come and go, but
    // through MarkContactPersons, which doesn't insert or delete rows here.
    rows.InsertForbidden = true;
    rows.DeleteForbidden = true;
    view.OptionsData.Appending = false;
    view.OptionsData.Inserting = false;
    view.OptionsData.Deleting = false;
}

}

// Who acts for the employer

TfrmEditList::Setup TfrmOrgZastupci::GetSetup() const { return {"Zastupci", "pStatutZast", "statId", kRepresentativeColumns}; }

bool TfrmOrgZastupci::CheckBeforePost(DataSet& row)
{
    // Trimmed before the check, so that a code of mere spaces counts as missing and " 01 " is
    // stored as "01".
    for (const char* field : {"statCode", "statName"}) row.SetValue(field, row.Value(field).ToText().trimmed());
    return RequireValues({"statCode", "statName"});
}

// Whom offices may ask

TfrmEditList::Setup TfrmOrgKontOsoby::GetSetup() const { return {"KontOsoby", "kdOsoba", "kdoId", kContactColumns}; }

QString TfrmOrgKontOsoby::GetSQL() const
{
    // The condition is appended directly after the flag's test, so it must be empty or start with
    // its own AND.
    return "SELECT kdoId, kdoInternalName, kdoJobPhone, kdoMobilePhone, kdoJobFax, kdoJobEmail FROM kdOsoba WHERE kdoKontOsoba=1"
        + VisiblePersonsCondition() + " ORDER BY kdoInternalName";
}

bool TfrmOrgKontOsoby::InitForm(const TfwParams& params)
{
    if (!TfrmEditList::InitForm(params)) return false;
    KeepRows(FwRows(), View());
    return true;
}

bool TfrmOrgKontOsoby::CheckBeforePost(DataSet& person)
{
    // The query has already left out persons hidden from this user; the key is checked once more
    // at the moment of saving.
    return IsVisiblePerson(person.Value("kdoId")) || Refuse(QStringLiteral("Osoba nebyla nalezena."));
}

void TfrmOrgKontOsoby::RowSaved()
{
    TfrmEditList::RowSaved();
    // The employer's page takes the contact's name, phone and e-mail from this shared list.
    ShdGlob().Lists().Refresh("contactPersons");
}

// Offers persons who aren't contacts yet, marks the chosen ones and moves to the first of them.
// ISNULL makes a flag that was never set count as 0, so these persons are offered too.
void TfrmOrgKontOsoby::NewRecord()
{
    if (!CanChange()) return;
    // Declared before the dialog, so that it is destroyed after it: the dialog's source points to
    // this data set.
    TfwDataSet people("SELECT kdoId, kdoOsCis, kdoInternalName, hsCislo FROM acvOsobaIdent WHERE kdo_ppsId IN (1,3) AND kdoId IN (SELECT "
                      "kdoId FROM kdOsoba WHERE ISNULL(kdoKontOsoba,0)=0"
            + VisiblePersonsCondition() + ") ORDER BY kdoInternalName",
        {.keyField = "kdoId", .editable = false});
    people.Refresh();
    TfrmShdSelectGrid dialog;
    dialog.setWindowTitle(QStringLiteral("Výběr zaměstnanců"));
    dialog.srcVyber.SetDataSet(&people.GetDataSet());
    dialog.Columns = {{"kdoId", "ID", true}, {"kdoOsCis", "Číslo"}, {"kdoInternalName", "Jméno"}, {"hsCislo", "Středisko"}};
    dialog.SetColumns();
    if (!dialog.Execute()) return;
    const QString chosen = dialog.SelectedKeys("kdoId");
    if (chosen.isEmpty()) return;
    MarkContactPersons(chosen, true);
    // The marked persons appear in the rows only after the reload, so Locate has to follow it.
    // With "12,15,30" chosen, it looks for 12.
    RefreshData(false);
    Rows().Locate("kdoId", {chosen.section(',', 0, 0).toInt()});
}

void TfrmOrgKontOsoby::DeleteRecord()
{
    if (!CanChange() || Rows().IsEmpty()) return;
    // Covers all selected rows at once. The persons themselves stay; they merely no longer meet
    // the list's condition after the reload.
    MarkContactPersons(SelectedKeys().join(','), false);
    RefreshData(false);
}

bool TfrmOrgKontOsoby::CanChange() const
{
    // Without a container or a master form there is no employer to ask, and the list decides
    // alone.
    const TfwMDIForm* const employer = Container() ? Container()->GetMasterForm() : nullptr;
    // A row being edited blocks adding and deleting, since both end in a reload of the rows.
    return IsEditable() && (!employer || employer->IsEditable()) && !ToolBar().IsReadOnly() && Rows().Active() && !Rows().IsEditing();
}

void TfrmOrgKontOsoby::UpdateActionStates()
{
    TfrmEditList::UpdateActionStates();
    // Set after the base, because here adding and deleting depend on CanChange and not on whether
    // the data set accepts new rows.
    ToolBar().GetNewAction().SetEnabled(CanChange());
    ToolBar().GetDeleteAction().SetEnabled(CanChange() && !Rows().IsEmpty());
}

// When it pays

TfrmEditList::Setup TfrmOrgDatVyplat::GetSetup() const { return {"DatVyplat", "cisObdobi", "obdId", kPayDateColumns}; }

QString TfrmOrgDatVyplat::GetSQL() const
{
    // Descending by key, so the period with the highest obdId stands first. Obdobi is computed by
    // the query, which is why its column is read-only.
    return QStringLiteral(
        "SELECT obdId, dbo.acfGetObdText(obdId, 'RRRR/MM') AS Obdobi, obdDatZaloha, obdDatDoplatek FROM cisObdobi ORDER BY "
        "obdId DESC");
}

bool TfrmOrgDatVyplat::InitForm(const TfwParams& params)
{
    if (!TfrmEditList::InitForm(params)) return false;
    KeepRows(FwRows(), View());
    return true;
}

void TfrmOrgDatVyplat::UpdateActionStates()
{
    TfrmEditList::UpdateActionStates();
    // A period can't be removed from here, whatever state the base has just given the button.
    ToolBar().GetDeleteAction().SetEnabled(false);
}
