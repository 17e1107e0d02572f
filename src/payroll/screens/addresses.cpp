/*
 * Edits the addresses in cisAdresy of the subject that GetMasterKey names. The base class supplies
 * the query and the checks before a row is posted or deleted, both of which need the subject to be
 * visible. The classes for a person, a subject and the employer decide whose key is used and which
 * columns are hidden or renamed. Saving an address of the employer also refreshes shared data.
 */
#include "payroll/screens/addresses.h"
#include "controls/grid_view.h"
#include "core/db.h"
#include "payroll/registers/addresses.h"
#include "payroll/registers/references.h"
#include "payroll/registers/repeated_values.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/subjects.h"
#include "payroll/screens/shared_package.h"

namespace {

constexpr char kMunicipality[] = "adrKodZUJ"; // of places of work
constexpr int kWorkPlaceWidth = 290;

constexpr EditColumn kAddressColumns[] = {
    Band("Adresa"),
    {"adrUlice", "Ulice", 150},
    {"adrCisloPopis", "Číslo popisné", 95},
    {"adrCisloOrient", "Číslo orientační", 115},
    EditColumn{"adrCislo", "Číslo p/o", 70}.ReadOnly(),
    EditColumn{"adrMisto", "Obec", 140}.Learns(),
    {"adrCast", "Část obce", 120},
    EditColumn{"PscLook", "PSČ", 60}.Picks("adr_pscKod", "postcodes", "pscKod;pscPosta"),
    EditColumn{"PostaLook", "Pošta", 120}.Picks("adr_pscKod", "postcodes", "pscPosta;pscKod").Beside(),
    EditColumn{"StatLook", "Stát", 170}.Picks("adr_czemKod", "countries", "czemNazevKod"),
    EditColumn{"NutsLook", "Území", 120}.Picks("adr_nutsKod", "regions", "UzemiKod"),
    {"adrRUIAN", "Kód adresního místa", 130},
    {kMunicipality, "Kód ZUJ", 80},
    Band("Kontakt"),
    {"adrOsoba", "Kontaktní osoba", 140},
    {"adrTel", "Tel", 90},
    {"adrLinka", "Linka", 50},
    {"adrFax", "Fax", 90},
    {"adrMobil", "Mobil", 90},
    {"adrEmail", "E-mail", 150},
    Band("Použití"),
    {"adrDefault", "Trvalé bydliště", 110},
    {"adrKontakt", "Kontaktní adresa", 115},
    {"adrCizinecCR", "Adresa cizince v ČR", 135},
    {"adrRezidence", "Adresa ve státě rezidence", 170},
    {"adrVlastnik", "Pro složenky", 85},
    {"adrPopis", "Komentář", 150},
};

}

TfrmOwnedList::Setup TfrmAdresyBase::GetSetup() const { return {"Adresa", "cisAdresy", "adrId", kAddressColumns}; }

QString TfrmAdresyBase::GetSQL() const
{
    return "SELECT * FROM cisAdresy WHERE adr_subId=" + KeyText(GetMasterKey()) + GetExtraCondition();
}

bool TfrmAdresyBase::InitForm(const TfwParams& params)
{
    if (!TfrmOwnedList::InitForm(params)) return false;
    // PassOnAddress runs while the row still exists. The handler returns true whatever happens
    // there, so it doesn't hold up the deletion; reasons against one belong in WhyKept.
    Rows().BeforeDelete = [](DataSet& address) {
        PassOnAddress(address);
        return true;
    };
    return true;
}

bool TfrmAdresyBase::CheckBeforePost(DataSet& address)
{
    // Comes before CompleteAddress, so that nothing is filled in for a subject that is out of
    // sight.
    if (!IsSubjectVisible(address.Value("adr_subId"))) return Refuse(kSubjectGone);
    // The caption is read from the column at this moment, because FitColumns renames adrDefault
    // according to the owner.
    return CompleteAddress(Rows(), FindItem("adrDefault")->DisplayCaption());
}

QString TfrmAdresyBase::WhyKept() const
{
    if (!IsSubjectVisible(Rows().Value("adr_subId"))) return kSubjectGone;
    // An empty text means that nothing stands in the way of deleting the address.
    return IsReferenced("adrId", Rows().Value("adrId")) ? QString(kIsReferenced) : QString();
}

// Of a person

bool TfrmOsobaAdresy::InitForm(const TfwParams& params)
{
    if (!TfrmAdresyBase::InitForm(params)) return false;
    HideColumns({"adrOsoba", "adrVlastnik", kMunicipality});
    return true;
}

Variant TfrmOsobaAdresy::GetMasterKey() const
{
    // The person is a row of the container, so there is no key to be had without one.
    if (!Container()) throw Error(QStringLiteral("Formulář není FormContainer"));
    return MasterValue("subId");
}

// Where he lives comes first: no registration goes out without it.
void TfrmOsobaAdresy::InitNewRow(DataSet& address)
{
    TfrmAdresyBase::InitNewRow(address);
    // Only saved addresses are asked about. The first one starts as the permanent residence in CZ;
    // once such an address exists, further ones start without the mark and without a country.
    if (GetDB().Exists("cisAdresy WHERE adrDefault=1 AND adr_subId=" + KeyText(GetMasterKey()))) return;
    address.SetValue("adrDefault", true);
    address.SetValue("adr_czemKod", "CZ");
}

// Of a subject

bool TfrmSubAdresy::ApplyCallParams(const TfwParams& params, bool repeated)
{
    // The subject has to be taken first, since the query and the owner's kind both depend on its
    // key. If that fails, the base isn't called.
    return TakeSubject(params) && TfrmAdresyBase::ApplyCallParams(params, repeated);
}

int TfrmSubAdresy::GetOwnerKind() const { return GetSubjectKind(GetSubjectKey()).type; }

void TfrmSubAdresy::FitColumns(int subjectType)
{
    const bool isPerson = subjectType == kPerson;
    // The second argument shows the columns again for a person, so the form can pass from one type
    // of subject to another and back.
    HideColumns({"adrKontakt", "adrVlastnik", "adrCizinecCR", "adrRezidence"}, !isPerson);
    HideColumns({kMunicipality});
    FindItem("adrDefault")->Caption = isPerson ? QStringLiteral("Trvalé bydliště") : QStringLiteral("Výchozí");
    FindItem("adrOsoba")->Caption = isPerson ? QStringLiteral("Jméno adresáta") : QStringLiteral("Kontaktní osoba");
}

// Of the employer

bool TfrmOrgAdresy::ApplyCallParams(const TfwParams& params, bool repeated)
{
    if (!Container()) {
        // Standing alone, the form finds the employer itself and takes the highest subId if there
        // are several. MAX gives a row with NULL when there is none, hence the test for null
        // rather than for a missing row.
        employer_ = GetDB().Value("SELECT MAX(subId) FROM cisSubject WHERE sub_tsId=@type", {{"type", kEmployer}});
        if (employer_.IsNull()) {
            FwMessageDlg(QStringLiteral("Není uvedena žádná adresa organizace"), DialogType::Warning);
            return false;
        }
    }
    return TfrmAdresyBase::ApplyCallParams(params, repeated);
}

// employer_ is filled only without a container, so the two sources mustn't be swapped.
Variant TfrmOrgAdresy::GetMasterKey() const { return Container() ? GetSubjectKey() : employer_; }

void TfrmOrgAdresy::FitColumns(int)
{
    HideColumns({"adrCizinecCR", "adrRezidence"});
    // Without a container the contact columns are left out and the addresses serve as places of
    // work.
    if (!Container()) HideColumns({"adrOsoba", "adrTel", "adrLinka", "adrFax", "adrMobil", "adrEmail"});
    FindItem("adrDefault")->Caption = QStringLiteral("Výchozí");
    FindItem("adrPopis")->Caption = QStringLiteral("Komentář/Místo výkonu práce v pracovní smlouvě");
    FindItem("adrPopis")->Width = kWorkPlaceWidth;
}

void TfrmOrgAdresy::RowSaved()
{
    TfrmAdresyBase::RowSaved();
    // Work addresses are offered from a shared list, which would go on showing the old text
    // without this refresh.
    ShdGlob().Lists().Refresh("workAddresses");
    ReloadEmployer();
}

// Chosen is where somebody works: such an address has its municipality.
void TfrmOrgAdresy::UpdateActionStates()
{
    TfrmAdresyBase::UpdateActionStates();
    // Runs after the base has set the states and only ever switches the action off, so a reason
    // the base has for disabling it stays in force.
    if (ValueAt(CurrentRecord(), kMunicipality).IsEmpty()) ToolBar().GetReturnValueAction().SetEnabled(false);
}
