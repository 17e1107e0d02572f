/*
 * Lists and edits the addresses of one subject from cisAdresy. The base class supplies columns,
 * query and checks, and asks the derived list whose addresses they are and which to leave out. The
 * list of a person takes its key from the form above it.
 */
#include "payroll/core/addresses.h"
#include "controls/grid_view.h"
#include "payroll/registers/addresses.h"
#include "payroll/registers/references.h"

namespace {

// The Look columns show a text from another register but store its key, such as adr_pscKod, which
// postcode and post office share.
constexpr EditColumn kAddressColumns[] = {
    Band("Adresa"),
    {"adrUlice", "Ulice", 150},
    {"adrCisloPopis", "Číslo popisné", 95},
    {"adrCisloOrient", "Číslo orientační", 115},
    EditColumn{"adrCislo", "Číslo p/o", 70}.ReadOnly(),
    EditColumn{"adrMisto", "Obec", 140}.Learns(),
    {"adrCast", "Část obce", 120},
    EditColumn{"PscLook", "PSČ", 60}.Picks("adr_pscKod", "postcodes", "pscKod;pscPosta"),
    EditColumn{"PostaLook", "Pošta", 120}.Picks("adr_pscKod", "postcodes", "pscPosta;pscKod"),
    EditColumn{"StatLook", "Stát", 170}.Picks("adr_czemKod", "countries", "czemNazevKod"),
    EditColumn{"NutsLook", "Území", 120}.Picks("adr_nutsKod", "regions", "UzemiKod"),
    {"adrRUIAN", "Kód adresního místa", 130},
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

TfrmEditList::Setup TfrmAdresyBase::GetSetup() const { return {"Adresa", "cisAdresy", "adrId", kAddressColumns}; }

QString TfrmAdresyBase::GetSQL() const
{
    // The extra condition is appended as it stands, so it has to begin with " AND".
    return "SELECT * FROM cisAdresy WHERE adr_subId=" + KeyText(GetMasterKey()) + GetExtraCondition();
}

bool TfrmAdresyBase::CheckBeforePost(DataSet&) { return CompleteAddress(Rows(), FindItem("adrDefault")->DisplayCaption()); }

// An empty text means that the address may be deleted.
QString TfrmAdresyBase::WhyKept() const { return IsReferenced("adrId", Rows().Value("adrId")) ? QString(kIsReferenced) : QString(); }

// Of a person

bool TfrmOsobaAdresy::InitForm(const TfwParams& params)
{
    // The base has to build the columns before any can be hidden.
    if (!TfrmAdresyBase::InitForm(params)) return false;
    HideColumns({"adrOsoba", "adrVlastnik"});
    return true;
}

Variant TfrmOsobaAdresy::GetMasterKey() const
{
    // The person's key exists only in a surrounding container. Without one the list stops here,
    // rather than query with no subject.
    if (!Container()) throw Error(QStringLiteral("Formulář není FormContainer"));
    return MasterValue("subId");
}
