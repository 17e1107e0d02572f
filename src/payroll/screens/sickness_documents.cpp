/*
 * Shows sickness documents in a grid and on a record page, and works out for each row which fields
 * take input, which groups are seen and what the pickers offer. ChoicesOf() condenses a row into
 * SicknessChoices, and the rules for editing, styles, filters and deletion decide from that. The
 * boxes for partly worked days and the text of work in between aren't bound to the row;
 * shownRecord_ and showingDays_ keep them in step with it. The work itself is edited in
 * TfrmCSSZPracePriND, for the period that GetWork() gives.
 */
#include "payroll/screens/sickness_documents.h"
#include "controls/check_box.h"
#include "controls/control_data.h"
#include "controls/date_edit.h"
#include "controls/grid_view.h"
#include "controls/label_edit.h"
#include "controls/mask_edit.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/shared_data.h"
#include "payroll/screens/sickness_work_days.h"
#include "shell/guard.h"
#include <QScopedValueRollback>

namespace {

// Picks() takes the document's key field, the name of a list from MakeLists() and the list's
// fields to show. Hidden columns are still needed: ChoicesOf() reads MdKlTypNd, and the record
// page has pickers named after others, such as KlVypLook and ROLook.
constexpr EditColumn kDocumentColumns[] = {
    Band("Zaměstnanec"),
    EditColumn{"CisloLook", "Číslo", 70}.Picks("mdn_kdaId", "employments", "kdaCisPrac").ReadOnly(),
    EditColumn{"JmenoLook", "Jméno"}.Picks("mdn_kdaId", "employments", "kdoInternalName").ReadOnly(),
    EditColumn{"StredLook", "HS"}.Picks("mdn_kdaId", "employments", "hsCisloNazev").ReadOnly(),
    EditColumn{"KategLook", "Kategorie", 80}.Picks("mdn_kdaId", "employments", "Kateg").ReadOnly(),
    Band("Doklad"),
    EditColumn{"MdKlTypNd", ""}.Picks("mdn_mdkodId", "sicknessKinds", "mdkodKl_typNd").Hidden(),
    EditColumn{"MdkodKodLook", "Kód"}.Picks("mdn_mdkodId", "sicknessKinds", "mdkodKod;mdkodNazev").Hidden(),
    EditColumn{"MdkodNazLook", "Druh", 140}.Picks("mdn_mdkodId", "sicknessKinds", "mdkodNazev;mdkodKod"),
    {"KarantPrisp", "KP", 35},
    {"mdnCisDok", "Číslo dokladu", 90},
    EditColumn{"DLOCisDok", "1.doklad", 75}.Picks("mdnCisDokPrvni", "firstDocuments", "Doklad;CisloRozh;DavkaOd"),
    {"mdnCisRozhod", "Číslo rozhodnutí", 110},
    EditColumn{"DLOCisRoz", ""}.Picks("mdnCisDokPrvni", "firstDocuments", "CisloRozh").Hidden(),
    EditColumn{"DLODavkaOd", ""}.Picks("mdnCisDokPrvni", "firstDocuments", "DavkaOd").Hidden(),
    EditColumn{"KlVypLook", ""}.Picks("mdnKlVyp", "supplements", "Popis").Hidden(),
    EditColumn{"ROLook", ""}.Picks("mdnCSSZROOd", "referencePeriods", "Obdobi").Hidden(),
    {"Zacatek", "Začátek"},
    {"KlPredano", "Předáno"},
    {"mdnNemocenOd", "Datum od"},
    {"mdnNemocenDo", "Datum do"},
    {"mdnHod1den", "Hod.nem.1.den", 105},
    {"mdnHodPoslDen", "Hod.nem.posl.den", 125},
    {"mdnPrumerMd", "Průměr"},
    {"mdnKdProplac", "Poč.zlikvid.KD", 105},
    {"mdnPdProplac", "Poč.zlikvid.PD", 105},
    {"mdnPenZadrzeno", "Doplatit"},
    {"mdnCisDokOpr", "Opravovaný dokl.č.", 130},
    {"mdnPenVd", "+/- Kč"},
};
// Two bands and four columns of the person make 6, so in a container the grid starts at MdKlTypNd.
// Adding or removing a column of the person has to change this number.
constexpr size_t kPersonColumns = 6; // the first ones, with both bands

// A control on the record page is named by its group and its field run together: "grpCSSZ" and
// "PraceVPrubehu" give "grpCSSZPraceVPrubehu". Renaming a group here means changing the names
// written out in full as well.
constexpr char kPeriodGroup[] = "grpObdobiDavky", kCorrectionGroup[] = "grpOprava", kPayGroup[] = "grpNahrada",
               kDebtGroup[] = "grpDoplatek", kInsurerGroup[] = "grpCSSZ", kAlcohol[] = "grpObdobiDavkymdnAlkohol",
               kWorkText[] = "grpCSSZPraceVPrubehu";
constexpr const char* kFirstDocumentFields[] = {"grpCSSZROLook", "grpCSSZmdnCSSZDatumOd", "grpCSSZmdnCisRozhod"};
constexpr const char* kContinuationFields[] = {"grpCSSZDLOCisRoz", "grpCSSZDLODavkaOd"};

struct PartialDay { // worked in part: the first and the last one
    const char *box, *hours, *shift;
};
constexpr PartialDay kPartialDays[] = {
    {"PraceVDenVzniku", "mdnCSSZHod1Den", "mdnCSSZPd1Den"}, {"PraceVDenUkonceni", "mdnCSSZHodPoslDen", "mdnCSSZPDPoslDen"}};

const TfwStyle kTakenOver{.Color = QColor(0xC0, 0xC0, 0xC0), .TextColor = {}, .Bold = {}};

// In place of a continuation's own number.
class FirstDecision final : public TfwMaskEditProperties {
public:
    QString number;
    QString DisplayText(const Variant&, const ValueContext&) const override { return number; }
};

}

TfrmEditList::Setup TfrmNemDavkyBase::GetSetup() const
{
    const std::span<const EditColumn> columns = kDocumentColumns;
    return {"NemDav", "mdNemDav", "mdnId", Container() ? columns.subspan(kPersonColumns) : columns};
}

void TfrmNemDavkyBase::MakeLists()
{
    // The names must match those used by Picks() in kDocumentColumns; the last argument is the
    // list's key column.
    AddList("sicknessKinds", kSicknessKindsSQL, "mdkodId");
    AddList("supplements", QString::fromUtf8(kSicknessSupplementsSQL), "KodSpec");
    AddList("referencePeriods", kReferencePeriodsSQL, "vkp_obdId");
    AddList("firstDocuments", FirstLongTermCaresSQL(), "Doklad");
}

std::vector<Node> TfrmNemDavkyBase::MakeRecordPage()
{
    const auto partialDay = [this](const PartialDay& day, const QString& caption) {
        return Check(day.box, caption).Free().Wide().Set("ImmediatePost", true).With([this, day](QWidget& box) {
            dynamic_cast<CustomEdit&>(box).OwnProperties().OnEditValueChanged = [this, day](CustomEdit& edit) {
                // While ShowPartialDays() sets the boxes itself, a change isn't the user's.
                // Without this test, showing a document with an unticked box could clear hours in
                // its row.
                if (!showingDays_) PartialDayTicked(day.hours, day.shift, dynamic_cast<TfwCustomCheckBox&>(edit).Checked());
            };
        });
    };
    const Node period = Picker("ROLook", "Rozhodné období do").With([this](QWidget& control) {
        dynamic_cast<CustomEdit&>(control).OwnProperties().OnValidate = [this](CustomEdit&, Variant& value, QString& text, bool& error) {
            // An empty period passes; any other must have a base for averages in this employment.
            error = !value.ToText().isEmpty() && !HasAverageBase(Rows().Value("mdn_kdaId"), value.ToText());
            if (error) text = QStringLiteral("Období %1 nenalezeno v podkladech pro průměry pro ND!").arg(value.ToText());
        };
    });
    const Node work = Edit("TfwButtonEditProperties", "PraceVPrubehu", "Práce v průběhu SU").Free().With([this](QWidget& control) {
        EditProperties& settings = dynamic_cast<CustomEdit&>(control).OwnProperties();
        // The text is put together by GetDnyText(), so it can't be typed over; the button opens
        // the days instead.
        settings.ReadOnly = true;
        settings.OnButtonClick = [this](CustomEdit&, int) { Guarded([this] { EditWork(); }); };
    });
    const Node irregular = Control("TfwLabel", "NestandardniRezim", {}).With([](QWidget& label) {
        dynamic_cast<TfwCustomLabel&>(label).SetCaption(QStringLiteral("(pouze v případě nestandardního režimu)"));
    });
    std::vector<Node> page = {
        Group("grpDoklad", "Nemocenská dávka",
            {Picker("MdkodKodLook", "Kód"), Picker("MdkodNazLook", "Druh"), Whole("mdnCisDok", "Interní číslo dokladu")}),
        Group(kPeriodGroup, "Dávka",
            {Date("mdnNemocenOd", "Dávka od"), Date("mdnNemocenDo", "Dávka do"), Date("mdnDatumOd", "Začátek dávky"),
                Check("mdnAlkohol", "Vliv alkoholu, drog ..."), Picker("DLOCisDok", "Pokračování dokladu"),
                Whole("mdnKdProplac", "Počet zlikvidovaných KD")}),
        Group(
            kCorrectionGroup, "Opravný doklad", {Whole("mdnCisDokOpr", "Číslo opravovaného dokladu"), Money("mdnPenVd", "Oprava +/- Kč")}),
        Group(kPayGroup, "Náhrada",
            {Money("mdnPrumerMd", "Průměr pro náhrady v Kč/hod"), Date("mdnOdchNeplOd", "Neplatit od"),
                Number("mdnKracDavky", "% krácení náhrady"), Check("mdnNeplaceno", "Neplatit celé"),
                Number("mdnHod1den", "Hodiny náhrady v prvním dnu"), Number("mdnHodPoslDen", "Hodiny náhrady v posled. dnu"),
                Number("mdnHodOd4Dne", "Hodiny náhrady k proplacení"), irregular, Picker("KlVypLook", "Specifikace")}),
        Group(kDebtGroup, "Nevyplacená náhrada z minulých období",
            {Money("mdnPenZadrzeno", "Vyplatit"), Money("Doplatit", "Zadržená částka")}),
        Group(kInsurerGroup, "Podklady pro ČSSZ",
            {period, Date("mdnCSSZDatumOd", "Platit od"), Text("mdnCisRozhod", "Číslo rozhodnutí"), Picker("DLOCisRoz", "Číslo rozhodnutí"),
                Picker("DLODavkaOd", "DLO od"), partialDay(kPartialDays[0], "Práce v den vzniku SU"),
                Number("mdnCSSZHod1Den", "Počet odpracovaných hodin"), Number("mdnCSSZPd1Den", "Délka směny podle rozvržení PD"),
                partialDay(kPartialDays[1], "Práce v den ukončení SU"), Number("mdnCSSZHodPoslDen", "Počet odpracovaných hodin"),
                Number("mdnCSSZPDPoslDen", "Délka směny podle rozvržení PD"), work, Check("KlPredano", "Předáno")})};
    // ApplyRowRules() fills this label under the same condition, so the two have to change
    // together.
    if (!Container()) page.insert(page.begin(), Control("TfwLabel", "pnlZamestnanec", {}));
    return page;
}

bool TfrmNemDavkyBase::InitForm(const TfwParams& params)
{
    if (!TfrmEditList::InitForm(params)) return false;
    FwRows().SetAutoCreateUpdateUser({}, {}, "mdnZmeKdo", "mdnZmeKdy");
    // The work rows hang on the employment and the document number, not on mdnId, so both values
    // come from the deleted row.
    FwRows().AddSubDataSet(
        TfwDataSet::SubKind::AfterDelete, "DELETE FROM SSZPracePriND WHERE pnd_kdaId=#mdn_kdaId# AND pndCisDokl=#mdnCisDok#");
    const auto markPast = [](EditProperties& settings) {
        if (auto* const date = dynamic_cast<TfwDateEditProperties*>(&settings)) date->OfPast = true;
    };
    // Grid columns and the editors on the page have separate settings, so both are gone through,
    // after the base InitForm() has succeeded. Editors that aren't for dates fail the cast and are
    // skipped.
    for (int i = 0; i < View().ItemCount(); ++i) markPast(View().Items(i).GetProperties());
    for (CustomEdit* const edit : DescendantsOf<CustomEdit>(*this)) markPast(edit->OwnProperties());
    View().OptionsData.Appending = false; // a document begins on its page
    View().OptionsData.Inserting = false;
    // One FirstDecision serves all rows and lives as long as this handler. Its number is
    // overwritten for each continuation asked about, so a result holds just until the next such
    // record is asked for.
    FindItem("mdnCisRozhod")->OnGetProperties = [this, first = std::make_shared<FirstDecision>()](
                                                    TfwGridColumn&, int record) -> EditProperties* {
        if (!ChoicesOf(record).isContinued) return nullptr;
        first->number = ValueAt(record, "DLOCisRoz").ToText();
        return first.get();
    };
    return true;
}

void TfrmNemDavkyBase::RefreshFromMaster()
{
    // Refreshed ahead of the rows, because their DLO columns look up their values in this list.
    GetList("firstDocuments").Refresh();
    TfrmEditList::RefreshFromMaster();
}

void TfrmNemDavkyBase::RowSaved()
{
    GetList("firstDocuments").Refresh(); // it may be one
    TfrmEditList::RowSaved();
}

void TfrmNemDavkyBase::TreeStateChanged()
{
    TfrmEditList::TreeStateChanged();
    // The state can change before the rows are open, and the rules read the current row.
    if (Rows().Active()) ApplyRowRules();
}

// An empty text means the document may be deleted. A document numbered 15 of type 2 with mdnZV 1
// is kept; a correction, type 1, isn't held back by its state.
QString TfrmNemDavkyBase::WhyKept() const
{
    const SicknessChoices choices = ChoicesOf(CurrentRecord());
    const bool isInSettlement = Rows().Value("mdnCisDok").ToInt() > 0 && choices.type > 1 && choices.state > 0;
    return isInSettlement ? QStringLiteral("Nelze zrušit doklad v likvidaci") : QString();
}

// What a document takes

SicknessChoices TfrmNemDavkyBase::ChoicesOf(int record) const
{
    // The type comes through the chosen kind, so it is 0 until there is one. A continuation is
    // recognised by the looked-up DLOCisDok, not by mdnCisDokPrvni itself.
    const auto number = [&](const char* field) { return int(ValueAt(record, field).ToInt()); };
    return {.code = number("mdn_mdkodId"),
        .type = number("MdKlTypNd"),
        .state = number("mdnZV"),
        .isContinued = number("DLOCisDok") > 0,
        .isOwed = number("vpnCisDokl") > 0,
        .isPaidLater = ValueAt(record, "Doplatit").ToDouble() != 0 || ValueAt(record, "mdnPenZadrzeno").ToDouble() != 0};
}

FieldUse TfrmNemDavkyBase::UseOf(const QString& field, int record) const
{
    // The last argument tells the grid from the record page, so a field can take input in one and
    // not in the other.
    return TakesInput(ChoicesOf(record), field, !IsRecordPage()) ? FieldUse::Edited : FieldUse::Shown;
}

std::optional<QString> TfrmNemDavkyBase::GetLookupFilter(const QString& column) const
{
    const SicknessChoices choices = ChoicesOf(CurrentRecord());
    // Once a kind is chosen, others are offered within its type alone: type 2 gives
    // "mdkodKl_typNd=2". A document without a kind gets the whole list.
    if (column == "MdkodKodLook" || column == "MdkodNazLook")
        return choices.type > 0 ? QStringLiteral("mdkodKl_typNd=%1").arg(choices.type) : QString();
    // First documents are offered from the same employment, and the document itself is left out so
    // that it can't continue itself.
    if (column == "DLOCisDok")
        return QStringLiteral("kdaId=%1 AND Doklad<>%2").arg(KeyText(Rows().Value("mdn_kdaId")), KeyText(Rows().Value("mdnCisDok")));
    // Keeps the supplements valid in the current period: for obdId 202405 the filter is "202405
    // BETWEEN ObdOd AND ObdDo".
    if (column == "KlVypLook") return QStringLiteral("%1 BETWEEN ObdOd AND ObdDo").arg(ShdGlob().CurrentPeriod().obdId);
    return QString();
}

const TfwStyle* TfrmNemDavkyBase::StyleOf(int record, const TfwGridColumn& column) const
{
    return column.FieldName() == "mdnCisRozhod" && ChoicesOf(record).isContinued ? &kTakenOver : nullptr;
}

void TfrmNemDavkyBase::ApplyRowRules()
{
    if (!IsRecordPage()) return;
    const SicknessChoices choices = ChoicesOf(CurrentRecord());
    // Sickness counts as insured too. Type 3, for example, shows the period group, hides the
    // correction and the debt, disables the pay group and enables the insurer's.
    const bool isCorrection = choices.type == 1, isSickness = choices.type == 2, isInsured = choices.type > 1;
    const auto show = [this](const char* control, bool shown) { RequireControl(*this, control).setVisible(shown); };
    show(kPeriodGroup, isInsured);
    show(kCorrectionGroup, isCorrection);
    show(kDebtGroup, isSickness && choices.isPaidLater);
    Enable(kPayGroup, isSickness);
    Enable(kInsurerGroup, isInsured);
    for (const char* field : kFirstDocumentFields) ShowField(field, !choices.isContinued);
    for (const char* field : kContinuationFields) ShowField(field, choices.isContinued);
    // One field, mdnAlkohol, has two meanings: for family care it stands for closed schools, so
    // whoever reads it has to look at the code as well.
    RequireControl<TfwCustomCheckBox>(*this, kAlcohol)
        .SetCaption(choices.code == payroll::codes::kFamilyCare ? QStringLiteral("Uzavření škol (celé placené)")
                                                                : QStringLiteral("Vliv alkoholu, drog ..."));
    if (!Container())
        RequireControl<TfwCustomLabel>(*this, "pnlZamestnanec")
            .SetCaption(Rows().Value("CisloLook").ToText() + ' ' + Rows().Value("JmenoLook").ToText());
    ShowPartialDays();
    // The exchange runs for a new document only, and the focus moves just when the type differs
    // from the last one seen. Later calls with the same type leave the focus where the user is
    // typing.
    if (Rows().State() == DataSetState::Insert && std::exchange(newType_, choices.type) != choices.type) FocusFirstInput(choices.type);
}

void TfrmNemDavkyBase::ShowField(const char* control, bool shown)
{
    RequireControl(*this, control).setVisible(shown);
    // Each field's label is named "lbl" and the name of its control; a field shown or hidden here
    // must have one.
    RequireControl(*this, QStringLiteral("lbl") + control).setVisible(shown);
}

void TfrmNemDavkyBase::FocusFirstInput(int type)
{
    // Without a type the kind comes first, a correction starts at the number it corrects, and
    // other types start at the first day of the benefit.
    const QString control = type == 0 ? "grpDokladMdkodKodLook"
        : type == 1                   ? QString(kCorrectionGroup) + "mdnCisDokOpr"
                                      : QString(kPeriodGroup) + "mdnNemocenOd";
    RequireControl(*this, control).setFocus();
}

// Work in between

// The boxes are the user's until another document is shown.
void TfrmNemDavkyBase::ShowPartialDays()
{
    // Put back to its former value on every way out, an exception included; otherwise later ticks
    // by the user would be ignored.
    const QScopedValueRollback showing(showingDays_, true);
    const bool isLocked = ToolBar().IsReadOnly(); // these aren't bound to the row, which locks the others
    const int record = int(Rows().Value("mdnId").ToInt());
    // True just for the first call after the document changes. Later calls must not read the boxes
    // from the row again: a box ticked a moment ago has no hours yet and would lose its tick.
    const bool isOther = std::exchange(shownRecord_, record) != record;
    for (const PartialDay& day : kPartialDays) {
        auto& box = RequireControl<TfwCustomCheckBox>(*this, QString(kInsurerGroup) + day.box);
        // Both values must be above zero: 3.5 hours with no length of shift leave the box
        // unticked.
        if (isOther) box.SetChecked(Rows().Value(day.hours).ToDouble() > 0 && Rows().Value(day.shift).ToDouble() > 0);
        box.setEnabled(!isLocked);
        for (const char* field : {day.hours, day.shift}) Enable(qPrintable(QString(kInsurerGroup) + field), box.Checked());
    }
    Enable(kWorkText, !isLocked);
    if (isOther) ShowWork();
}

void TfrmNemDavkyBase::PartialDayTicked(const char* hours, const char* shift, bool ticked)
{
    // Unticking empties both fields; ticking writes nothing. Fields already null are passed over,
    // so the row isn't put into editing for no change, and if Edit() fails the value stays.
    for (const char* field : {hours, shift})
        if (!ticked && !Rows().Value(field).IsNull() && (Rows().IsEditing() || Rows().Edit())) Rows().SetValue(field, {});
    ShowPartialDays();
}

SicknessWork TfrmNemDavkyBase::GetWork() const
{
    // The end is cut to the current period, the start isn't. In a period ending 31 May, a benefit
    // to 20 May ends on the 20th, while one to 12 June or without an end date ends on the 31st.
    const PayrollPeriod& period = ShdGlob().CurrentPeriod();
    const QDate end = Rows().Value("mdnNemocenDo").ToDate();
    return {.kdaId = int(Rows().Value("mdn_kdaId").ToInt()),
        .document = int(Rows().Value("mdnCisDok").ToInt()),
        .from = Rows().Value("mdnNemocenOd").ToDate(),
        .to = end.isValid() ? std::min(end, period.to) : period.to,
        .obdId = period.obdId};
}

void TfrmNemDavkyBase::ShowWork() { RequireControl<CustomEdit>(*this, kWorkText).SetEditValue(GetDnyText(GetWork())); }

void TfrmNemDavkyBase::EditWork()
{
    // Work rows refer to the document by its number and employment, so it has to be stored before
    // any can be added.
    if (Rows().State() == DataSetState::Insert) {
        FwMessageDlg(QStringLiteral("Uložte doklad"), DialogType::Information);
        return;
    }
    TfrmCSSZPracePriND(GetWork()).Execute();
    // The dialog stores its changes by itself, so the text is made anew however it was closed.
    ShowWork();
}
