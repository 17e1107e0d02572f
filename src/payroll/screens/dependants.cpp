/*
 * Edits the family of a person and lets a member be handed back to a calling form. Whether the
 * member is a child decides which fields are used, how they are captioned and whether he can be
 * picked. A birth number is reduced to digits and checked in its editor; once it reaches the
 * field, FieldChanged derives the date of birth from it.
 */
#include "payroll/screens/dependants.h"
#include "controls/custom_edit.h"
#include "controls/grid_view.h"
#include "payroll/registers/birth_numbers.h"
#include "payroll/registers/dependants.h"
#include "payroll/registers/references.h"
#include "payroll/registers/shared_data.h"

namespace {

constexpr EditColumn kMemberColumns[] = {
    EditColumn{"TypOsobyLook", "Typ osoby", 130}.Picks("kddTypOsoby_cisId", "cis132", "cisPopis"),
    EditColumn{"TypOsobyNumKodLook", "Kód typu osoby"}.Picks("kddTypOsoby_cisId", "cis132", "cisNumKod").Hidden(),
    {"kddPrijmeni", "Příjmení", 120},
    {"kddJmeno", "Jméno", 100},
    {"kddRodJm", "Rodné příjmení", 110},
    {"kddRC", "Rodné číslo", 90},
    {"kddDatNar", "Datum narození", 110},
    {"kddVyzivovane", "Vyživované", 85},
    {"kddInvalida", "ZTP/P"},
    {"kddPoradi", "Pořadí", 55},
    {"kddUplatnitOd", "Pořadí od"},
    {"kddUplatnitDo", "Vyživuje do"},
    EditColumn{"SlevaObd", "Daň.zvýhod.", 95}.ReadOnly(),
};

}

TfrmOwnedList::Setup TfrmOsobaRodPris::GetSetup() const { return {"RodPris", "kddRodPrisl", "kddId", kMemberColumns}; }

QString TfrmOsobaRodPris::GetSQL() const
{
    // Grouping by kdc_kddId keeps a member with several matching rows on one line. The left join
    // keeps members without any; their SlevaObd is null.
    return QStringLiteral(
        "SELECT * FROM kddRodPrisl LEFT JOIN (SELECT kdc_kddId, CONVERT(BIT, 1) AS SlevaObd FROM kdcKdZmeny WHERE "
        "kdc_tcId=300 AND dbo.acfPlati4Obdobi(kdcDatumOd, kdcDatumDo, %1)=1 GROUP BY kdc_kddId) kdc ON kdc_kddId=kddId WHERE "
        "kdd_kdoId=%2")
        .arg(ShdGlob().CurrentPeriod().obdId)
        .arg(KeyText(GetPersonKey()));
}

bool TfrmOsobaRodPris::InitForm(const TfwParams& params)
{
    if (!TfrmOwnedList::InitForm(params) || !TakePerson(params)) return false;
    // Ten digits and the slash make eleven characters.
    constexpr int kWithSlash = 11;
    Rows().FieldByName("kddRC").OnGetText = [](const Field&, const Variant& value, QString& text, bool) {
        text = FormatRodneCislo(value.ToText());
    };
    EditProperties& number = FindItem("kddRC")->GetProperties();
    number.Find("MaxLength")->Set(kWithSlash);
    // The field holds digits and OnGetText formats them for display: 123456/7890 is stored as
    // 1234567890. An emptied editor gives null, not an empty text. On an error the text is
    // replaced by the reason.
    number.OnValidate = [this](CustomEdit&, Variant& value, QString& text, bool& error) {
        const QString digits = RodneCisloDigits(value.ToText());
        value = digits.isEmpty() ? Variant() : Variant(digits);
        const QString problem = CheckMemberNumber(Rows(), digits);
        error = !problem.isEmpty();
        if (error) text = problem;
    };
    return true;
}

bool TfrmOsobaRodPris::ApplyCallParams(const TfwParams& params, bool repeated)
{
    picksAnybody_ = !params.GetValue("cp_ExtraFilter").IsNull();
    return TfrmOwnedList::ApplyCallParams(params, repeated);
}

FieldUse TfrmOsobaRodPris::UseOf(const QString& field, int record) const
{
    const Variant kind = ValueAt(record, "kddTypOsoby_cisId");
    // The date can be typed only while there is no birth number, since otherwise it follows from
    // the number.
    if (field == "kddDatNar") return ValueAt(record, "kddRC").ToText().isEmpty() ? FieldUse::Edited : FieldUse::Shown;
    // While the kind is not chosen, both the order and the end date stay open.
    if (field == "kddPoradi" && !kind.IsNull() && !IsChild(kind)) return FieldUse::None;
    return field == "kddUplatnitDo" && IsChild(kind) ? FieldUse::None : FieldUse::Edited;
}

void TfrmOsobaRodPris::FieldChanged(Field& field)
{
    QDate born;
    // A number that yields no date leaves the present one alone, and an equal date is not written
    // again.
    if (field.Name() == "kddRC" && RodneCisloToDate(field.AsString(), born) && Rows().Value("kddDatNar").ToDate() != born)
        Rows().SetValue("kddDatNar", born);
}

void TfrmOsobaRodPris::ApplyRowRules()
{
    const Variant kind = ValueAt(CurrentRecord(), "kddTypOsoby_cisId");
    // A member without a kind gets the captions of a child.
    const bool isOther = !kind.IsNull() && !IsChild(kind);
    FindItem("kddVyzivovane")->Caption = isOther ? QStringLiteral("Vyživující") : QStringLiteral("Vyživované");
    FindItem("kddUplatnitOd")->Caption = isOther ? QStringLiteral("Vyživuje od") : QStringLiteral("Pořadí od");
    FindItem("kddUplatnitDo")->Caption = isOther ? QStringLiteral("Vyživuje do") : QStringLiteral(" ");
}

// CompleteDependant runs only once the date of birth and the kind are filled in.
bool TfrmOsobaRodPris::CheckBeforePost(DataSet&) { return RequireValues({"kddDatNar", "kddTypOsoby_cisId"}) && CompleteDependant(Rows()); }

QString TfrmOsobaRodPris::WhyKept() const { return IsReferenced("kddId", Rows().Value("kddId")) ? QString(kIsReferenced) : QString(); }

void TfrmOsobaRodPris::UpdateActionStates()
{
    TfrmOwnedList::UpdateActionStates();
    // What follows only disables the action, so a ban set by the base class stands. Unless anybody
    // may be picked, the member must be a child and marked as supported.
    if (picksAnybody_) return;
    const int record = CurrentRecord();
    if (!IsChild(ValueAt(record, "kddTypOsoby_cisId")) || !ValueAt(record, "kddVyzivovane").ToBool())
        ToolBar().GetReturnValueAction().SetEnabled(false);
}
