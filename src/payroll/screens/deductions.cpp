/*
 * Edits the deductions of one person in a grid and on a record page. What a row takes depends on
 * four numbers gathered by ChoicesOf: code, method, dispatch and payee. UseOf and ApplyRowRules
 * put them to the rules of the register to open fields, show groups and word captions. The lists
 * of accounts and addresses belong to the person, so they are read again when the person changes
 * and when a value comes back from another screen. KontrolaSrazky has the last word before a row
 * is posted.
 */
#include "payroll/screens/deductions.h"
#include "controls/check_box.h"
#include "controls/grid.h"
#include "controls/label_edit.h"
#include "core/db.h"
#include "payroll/registers/deductions.h"

namespace {

constexpr char kCodeHolds[] = "mdkodPlati";

constexpr EditColumn kDeductionColumns[] = {
    Band("Položka"),
    EditColumn{"kds_mdkodId", ""}.Hidden(),
    EditColumn{kCodeHolds, ""}.Picks("kds_mdkodId", "deductionCodes", "mdkodPlati").Hidden(),
    EditColumn{"mdkodKodLook", "kód", 60}.Picks("kds_mdkodId", "deductionCodes", "mdkodKod;mdkodNazev"),
    EditColumn{"mdkodNazLook", "název", 200}.Picks("kds_mdkodId", "deductionCodes", "mdkodNazev;mdkodKod").Beside(),
    {"kdsDoklad", "doklad", 110},
    {"kdsNote", "poznámka", 110},
    ValidityBand(),
    {"kdsDatZac", "od"},
    {"kdsDatKonec", "do"},
    EditColumn{"Plati", "platí", 50}.ReadOnly(),
    Band("Parametry srážky"),
    EditColumn{"ZvPrispLook", "způsob výpočtu", 120}.Picks("kdsZvPrisp_cisId", "cis350", "cisPopis"),
    {"kdsDatDoruc", "datum"},
    {"kdsDluh", "dluh", 100},
    {"kdsPocet", "počet"},
    {"kdsSplatka", "stálá srážka"},
    {"kdsSplatkaM", "+/- stálá (jednorázová)"},
    {"kdsNesrazet", "Nesrážet"},
    Band("Odeslání"),
    EditColumn{"ZpusOdesLook", "způsob", 120}.Picks("kdsZpOdes_cisId", "cis340", "cisPopis"),
    EditColumn{"PrijemceLook", "příjemce", 200}.ReadOnly(),
    EditColumn{"SubjHromPlLook", "hromadně"}.Picks("kds_subId", "payees", "subHromPl").ReadOnly(),
    {"kdsNeodesilat", "neodesílat", 70},
    // For the record page and the rules
    EditColumn{"ZvPrispNumKodLook", ""}.Picks("kdsZvPrisp_cisId", "cis350", "cisNumKod").Hidden(),
    EditColumn{"ZpOdKodLook", ""}.Picks("kdsZpOdes_cisId", "cis340", "cisNumKod").Hidden(),
    EditColumn{"SubjNumKodLook", ""}.Picks("kds_subId", "payees", "cisNumKod").Hidden(),
    EditColumn{"SubjPrijLook", ""}.Picks("kds_subId", "payees", "subZkracNazev;subNazev").Hidden(),
    EditColumn{"UcetLook", ""}.Picks("kds_cucId", "ownAccounts", "Ucet").Hidden(),
    EditColumn{"AdresaLook", ""}.Picks("kds_adrId", "ownAddresses", "Adresa").Hidden(),
};

// The names must match the groups built in MakeRecordPage, because ApplyRowRules requires each of
// them.
constexpr const char* kGroupsOfCode[] = {"grpCastky", "grpZpusOdes", "grpPrijemce", "grpEvidCisla"};

const TfwStyle kEndedDeductionCode{.Color = {}, .TextColor = QColor(Qt::red), .Bold = {}};

}

TfrmOwnedList::Setup TfrmContainerSrazkyBase::GetSetup() const { return {"Srazky", "kdSrazky", "kdsId", kDeductionColumns}; }

QString TfrmContainerSrazkyBase::GetSQL() const
{
    return DeductionsSQL(DeductionKind::Deduction, KeyText(GetMasterValue())) + ValidityCondition();
}

void TfrmContainerSrazkyBase::MakeLists()
{
    AddList("deductionCodes", DeductionCodesSQL(DeductionKind::Deduction), "mdkodId");
    AddList("payees", kDeductionPayeesSQL, "subId");
    // Both lists start with the key 0 in place of a person. ReadOwnPayees gives them the query for
    // the real one.
    AddList("ownAccounts", DeductionAccountsSQL("0"), "cucId");
    AddList("ownAddresses", DeductionAddressesSQL("0"), "adrId");
}

std::vector<Node> TfrmContainerSrazkyBase::MakeRecordPage()
{
    // Control names are put together from group and field: kdsSplatka in grpCastky has the label
    // lblgrpCastkykdsSplatka. ApplyRowRules looks controls up by these names, so a renamed group
    // or a moved field has to be changed there as well.
    return {Picker("mdkodKodLook", "Kód a název srážky"), Picker("mdkodNazLook", ""), Date("kdsDatZac", "Platnost od"),
        Date("kdsDatKonec", "Platnost do"), Text("kdsDoklad", "Doklad"), Text("kdsNote", "Poznámka"),
        Group("grpCastky", "Částky",
            {Money("kdsDluh", "Dlužná částka"), Date("kdsDatDoruc", "Datum 1. doručení"), Money("kdsSplatka", "Stálá srážka"),
                Money("kdsSplatkaM", "Jednorázová sr."), Number("kdsPocet", "Počet"), Picker("ZvPrispLook", "Způsob výpočtu"),
                Check("kdsNesrazet", "Dočasně nesrážet")}),
        Group("grpZpusOdes", "Způsob odeslání",
            {Picker("ZpusOdesLook", "Způsob odeslání"), Picker("SubjPrijLook", "Příjemce (subjekt)"),
                Check("kdsNeodesilat", "Dočasně neodesílat"), Check("SubjHromPlLook", "Hromadná platba").ReadOnly(),
                Check("kdsPoplatek", "Poplatek za bankovní styk")}),
        Group("grpPrijemce", "Příjemce", {Picker("UcetLook", "Účet příjemce platby"), Picker("AdresaLook", "Adresát")}),
        Group("grpEvidCisla", "Evidenční čísla",
            {Text("kdsEvidCis1", "Evid.č.1 (číslo smlouvy/VS)"), Text("kdsEvidCis2", "Evid.č.2 (rodné číslo/SS)")})};
}

bool TfrmContainerSrazkyBase::InitForm(const TfwParams& params)
{
    if (!TfrmOwnedList::InitForm(params)) return false;
    FwRows().SetAutoCreateUpdateUser({}, {}, "kdsZmeKdo", "kdsZmeKdy");
    return true;
}

bool TfrmContainerSrazkyBase::ApplyCallParams(const TfwParams& params, bool repeated)
{
    // Payees are not tied to the person, so RefreshFromMaster does not renew them; they are read
    // again with each call of the form instead.
    GetList("payees").Refresh();
    return TfrmOwnedList::ApplyCallParams(params, repeated);
}

void TfrmContainerSrazkyBase::RefreshFromMaster()
{
    // The person's lists come before his rows. In the other order UcetLook and AdresaLook would be
    // looked up among the accounts and addresses of the previous person.
    ReadOwnPayees();
    TfrmOwnedList::RefreshFromMaster();
}

void TfrmContainerSrazkyBase::ReadOwnPayees()
{
    const QString person = KeyText(GetMasterValue());
    for (const auto& [name, sql] :
        {std::pair("ownAccounts", DeductionAccountsSQL(person)), {"ownAddresses", DeductionAddressesSQL(person)}}) {
        GetList(name).SetSQL(sql);
        GetList(name).Refresh();
    }
}

// What a row takes

DeductionChoices TfrmContainerSrazkyBase::ChoicesOf(int record) const
{
    // The code is the key stored in the row. The other three are cisNumKod values brought in by
    // hidden lookup columns, so those columns must stay in kDeductionColumns even though the grid
    // does not show them.
    const auto number = [&](const char* field) { return int(ValueAt(record, field).ToInt()); };
    return {.code = number("kds_mdkodId"),
        .method = number("ZvPrispNumKodLook"),
        .dispatch = number("ZpOdKodLook"),
        .payee = number("SubjNumKodLook")};
}

FieldUse TfrmContainerSrazkyBase::UseOf(const QString& field, int record) const
{
    const DeductionChoices choices = ChoicesOf(record);
    // TakesInput is asked first, so a field it accepts is open whether or not the code is known. A
    // field it turns down disappears under a known code, but stays visible in a new row that has
    // no code yet.
    if (TakesInput(choices, field)) return FieldUse::Edited;
    return IsKnownDeduction(choices) ? FieldUse::None : FieldUse::Shown; // until there is a code, nothing is out of place
}

void TfrmContainerSrazkyBase::ApplyRowRules()
{
    const DeductionChoices choices = ChoicesOf(CurrentRecord());
    const bool known = IsKnownDeduction(choices);
    // Without a known code the page is reduced to the code itself, the validity, the document and
    // the note.
    for (const char* group : kGroupsOfCode) RequireControl(*this, group).setVisible(known);
    const DeductionCaptions captions = CaptionsOf(choices);
    const auto label = [&](const char* name, const char* text) {
        RequireControl<TfwLabel>(*this, name).SetCaption(QString::fromUtf8(text));
    };
    label("lblgrpCastkykdsSplatka", captions.monthly);
    label("lblgrpCastkykdsSplatkaM", captions.once);
    label("lblgrpCastkykdsDatDoruc", captions.delivered);
    // A check box carries its own caption, while the three fields above have separate labels with
    // the prefix lbl.
    RequireControl<TfwCustomCheckBox>(*this, "grpCastkykdsNesrazet").SetCaption(QString::fromUtf8(captions.paused));
    RequireControl(*this, "mdkodNazLook").setToolTip(ValueAt(CurrentRecord(), "mdkodNazLook").ToText());
}

const TfwStyle* TfrmContainerSrazkyBase::StyleOf(int record, const TfwGridColumn& column) const
{
    const bool isCode = column.FieldName() == "mdkodKodLook" || column.FieldName() == "mdkodNazLook";
    // The hidden column mdkodPlati tells whether the code still holds. Only the two cells that
    // show the code turn red; the rest of the row gets no style from here.
    return isCode && !ValueAt(record, kCodeHolds).ToBool() ? &kEndedDeductionCode : nullptr;
}

std::optional<QString> TfrmContainerSrazkyBase::GetLookupFilter(const QString& column) const
{
    // The offer follows the current row: its code narrows the methods and the ways of dispatch, so
    // a different code brings a different choice. Accounts and addresses are narrowed by the
    // person instead.
    const int code = ChoicesOf(CurrentRecord()).code;
    if (column == "ZvPrispLook") return MethodsOfCode(code);
    if (column == "ZpusOdesLook") return DispatchesOfCode(code);
    if (column == "UcetLook" || column == "AdresaLook") return "sub_kdoId=" + KeyText(GetMasterValue());
    return QString();
}

bool TfrmContainerSrazkyBase::CheckBeforePost(DataSet& deduction)
{
    // The notice is set at each check, even one that ends in a refusal, and does not decide the
    // result. That comes from KontrolaSrazky, which also writes the reason into Refusal.
    Rows().Notice = TellOfFormerAccount(deduction);
    return KontrolaSrazky(deduction, Rows().Refusal);
}

// Payees that are chosen, or entered, on other screens

bool PrepareOwnPayee(FormCall& call, const Variant& kdoId)
{
    const auto endsIn = [&](const char* name) { return call.fieldNameEnd.compare(QLatin1StringView(name), Qt::CaseInsensitive) == 0; };
    if (!endsIn("_adrId") && !endsIn("_cucId")) return false;
    // Accounts and addresses are called by subject, not by person, so kdoId is first turned into
    // the subId of the subject with sub_tsId=1.
    const Variant subject = GetDB().Value("SELECT subId FROM cisSubject WHERE sub_tsId=1 AND sub_kdoId=@person", {{"person", kdoId}});
    // A person without such a subject leaves the call unhandled, and the caller can go on with its
    // usual preparation.
    if (subject.IsNull()) return false;
    call.handler.SetMasterValue(QStringLiteral("WhereValue"), subject);
    call.handled = true;
    return true;
}

bool TfrmContainerSrazkyBase::PrepareCalledForm(FormCall& call)
{
    // The person is taken from the row in hand; InitNewRow has filled kds_kdoId, so this works for
    // a row not yet stored. The base class is asked only when PrepareOwnPayee returns false.
    return PrepareOwnPayee(call, Rows().Value("kds_kdoId")) || TfrmOwnedList::PrepareCalledForm(call);
}

bool TfrmContainerSrazkyBase::AcceptLookupValue(const IfwAbstractData& data, const QString& keyField, bool check)
{
    // Both lists are read whatever keyField is, and before the base class takes the value, so that
    // it works with the fresh lists.
    ReadOwnPayees(); // it may be a new one
    return TfrmOwnedList::AcceptLookupValue(data, keyField, check);
}
