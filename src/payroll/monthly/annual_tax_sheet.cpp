/*
 * Shows one person's settlement as a numbered form whose totals follow the entered amounts.
 * AddCalculatedTax adds the calculated fields to the dataset and fills them from ComputeAnnualTax,
 * CheckEnteredAmounts refuses amounts out of bounds, and AnnualTaxSheet binds an edit to each line
 * by its field name. Both functions keep references to the limits, and the second also to the
 * dataset, so these have to outlive the handlers. ShowPerson and ShowAmounts describe the current
 * row and have to be called again when it changes.
 */
#include "payroll/monthly/annual_tax_sheet.h"
#include "controls/control_data.h"
#include <QBoxLayout>
#include <QGridLayout>

namespace {

// Pairs a dataset field with the member of AnnualTax that fills it. The same table creates the
// fields, fills them and tells the sheet which lines are read-only.
struct CalculatedField {
    const char* name;
    double payroll::AnnualTax::*value;
};
// A calculated line of kSheet has to be listed here under the same name; otherwise IsCalculated
// says no and the sheet builds an edit that can be typed into.
constexpr CalculatedField kCalculated[] = {{"DilciZakl", &payroll::AnnualTax::DilciZakl}, {"OdpCelk", &payroll::AnnualTax::OdpCelk},
    {"DanZaklad", &payroll::AnnualTax::DanZaklad}, {"DanVypoc", &payroll::AnnualTax::DanVypoc},
    {"SlevyCelk", &payroll::AnnualTax::SlevyCelk}, {"DanRok", &payroll::AnnualTax::DanRok}, {"Preplatek", &payroll::AnnualTax::Preplatek},
    {"DanSleva", &payroll::AnnualTax::DanSleva}, {"DanBonus", &payroll::AnnualTax::DanBonus},
    {"DanPoSleve", &payroll::AnnualTax::DanPoSleve}, {"RozdilPoSleve", &payroll::AnnualTax::RozdilPoSleve},
    {"RozdilNaBonusu", &payroll::AnnualTax::RozdilNaBonusu}, {"Doplatek", &payroll::AnnualTax::Doplatek},
    {"Dopl31A", &payroll::AnnualTax::Dopl31A}, {"Dopl31B", &payroll::AnnualTax::Dopl31B}, {"KVyrovnani", &payroll::AnnualTax::KVyrovnani}};

// The lines of the sheet that the tax office prescribes, in three columns.
struct SheetLine {
    const char *number, *field, *caption;
};
// The place of a line comes from its index in kSheet, not from its printed number. There are 34
// entries, and the line of insurance is added as place 34, so three columns of 12 hold them all
// with one place left.
constexpr int kLinesOfColumn = 12;
constexpr SheetLine kSheet[] = {
    {"1", "rdaPrijCelk", "Úhrn příjmů od všech plátců"},
    {"2", "DilciZakl", "Dílčí základ daně"},
    {"3", "rdaOdpDary", "Dary"},
    {"4", "rdaOdpUrok", "Úroky z úvěru na bydlení"},
    {"5", "rdaOdpPPS", "Penzijní připojištění"},
    {"6", "rdaOdpDPS", "Doplňkové penzijní spoření"},
    {"7", "rdaOdpPenze", "Penzijní pojištění"},
    {"8", "rdaOdpZivot", "Životní pojištění"},
    {"9", "rdaOdpDIP", "Dlouhodobý investiční produkt"},
    {"10", "rdaOdpPDP", "Pojištění dlouhodobé péče"},
    {"11", "OdpCelk", "Nezdanitelné částky celkem"},
    {"12", "DanZaklad", "Základ daně zaokrouhlený"},
    {"13", "DanVypoc", "Vypočtená daň"},
    {"14", "rdaDanSnizZakl", "Sleva na poplatníka"},
    {"15", "rdaDanSnizManz", "Sleva na manžela/ku"},
    {"16", "rdaDanSnizInvC", "Invalidita 1. a 2. stupně"},
    {"17", "rdaDanSnizInvP", "Invalidita 3. stupně"},
    {"18", "rdaDanSnizInvT", "Držitel průkazu ZTP/P"},
    {"19", "rdaDanSnizExekuce", "Zastavená exekuce"},
    {"20", "SlevyCelk", "Slevy celkem"},
    {"21", "DanRok", "Daň po slevách"},
    {"22", "rdaDanZal", "Úhrn sražených záloh"},
    {"23", "Preplatek", "Přeplatek bez zvýhodnění"},
    {"24", "rdaDanZvyhod", "Daňové zvýhodnění na děti"},
    {"25", "DanSleva", "- z toho sleva na dani"},
    {"26", "DanBonus", "- z toho daňový bonus"},
    {"27", "DanPoSleve", "Daň po slevě na děti"},
    {"28", "RozdilPoSleve", "Rozdíl na dani"},
    {"29", "rdaBonusVyplac", "Vyplacené měsíční bonusy"},
    {"30", "RozdilNaBonusu", "Rozdíl na bonusu"},
    {"31", "Doplatek", "Doplatek ze zúčtování"},
    {"a", "Dopl31A", "- přeplatek na dani"},
    {"b", "Dopl31B", "- doplatek na bonusu"},
    {"32", "KVyrovnani", "K vyrovnání"},
};

// They are entered, and never below 0.
constexpr const char* kEnteredAmounts[] = {"rdaOdpDary", "rdaOdpUrok", "rdaOdpPPS", "rdaOdpDPS", "rdaOdpPenze", "rdaOdpZivot", "rdaOdpDIP",
    "rdaOdpPDP", "rdaDanSnizZakl", "rdaDanSnizManz", "rdaDanSnizInvC", "rdaDanSnizInvP", "rdaDanSnizInvT", "rdaDanSnizExekuce"};

bool IsCalculated(const QString& field)
{
    return std::ranges::any_of(kCalculated, [&](const CalculatedField& known) { return field == known.name; });
}

}

bool IsEnteredAmount(const QString& field)
{
    return std::ranges::any_of(kEnteredAmounts, [&](const char* known) { return field == known; });
}

// Gives each entered field its own handler, which captures the field's name. WhyNotAmount gets the
// typed value beside the row, since other amounts of the row may matter to the bound. An empty
// reason accepts the value; any other is thrown as an error and so reaches the user as its text.
void CheckEnteredAmounts(DataSet& settlements, const payroll::AnnualTaxLimits& limits)
{
    for (const char* name : kEnteredAmounts)
        settlements.FieldByName(name).OnValidate = [&settlements, &limits, name](Field&, const Variant& value) {
            const QString reason = WhyNotAmount(RowOf<payroll::AnnualTaxRow>(settlements), name, value.ToDouble(), limits);
            if (!reason.isEmpty()) throw Error(reason);
            return true;
        };
}

void AddCalculatedTax(TfwDataSet& settlements, const payroll::AnnualTaxLimits& limits)
{
    for (const CalculatedField& field : kCalculated) settlements.AddField(FieldType::Float, field.name);
    // One call of ComputeAnnualTax fills all the calculated fields of a row, so they always agree
    // with each other. The handler is assigned, which replaces one set earlier on the same
    // dataset.
    settlements.GetDataSet().OnCalcFields = [&limits](DataSet& row) {
        const payroll::AnnualTax tax = ComputeAnnualTax(RowOf<payroll::AnnualTaxRow>(row), limits);
        for (const CalculatedField& field : kCalculated) row.SetValue(field.name, tax.*field.value);
    };
}

AnnualTaxSheet::AnnualTaxSheet(QWidget& page, DataSource& settlements, QWidget& wanted)
    : QWidget(&page)
    , settlements_(settlements)
{
    auto* const rows = new QVBoxLayout(this);
    rows->addLayout(MakeHead(wanted));
    auto* const lines = new QGridLayout;
    lines->setVerticalSpacing(2);
    FormBuilder builder([this](const QString&) { return &settlements_; });
    // Puts one line at its place and returns its widgets, number, caption and edit, so that a
    // caller can hide the line as a whole.
    const auto add = [&](const SheetLine& line, int place) {
        // The division comes first and drops the remainder: place 14 gives row 2 and 14 / 12 * 4 =
        // 4, so the line takes grid columns 4, 5 and 6. The fourth column of a block is the gap
        // before the next one.
        const int row = place % kLinesOfColumn, column = place / kLinesOfColumn * 4;
        const Node amount = Money(line.field, {});
        QWidget* const edit = builder.Build(IsCalculated(line.field) ? amount.ReadOnly() : amount, this);
        // Tab passes over a calculated amount, so the keyboard goes straight from one entered
        // field to the next, while a click still reaches it.
        if (IsCalculated(line.field)) dynamic_cast<CustomEdit&>(*edit).Input()->setFocusPolicy(Qt::ClickFocus); // to be copied
        std::vector<QWidget*> cells;
        for (const char* const text : {line.number, line.caption}) {
            auto* const caption = new TfwLabel(this);
            caption->SetCaption(QString::fromUtf8(text));
            caption->SetBuddy(edit);
            cells.push_back(caption);
        }
        cells.push_back(edit);
        for (int cell = 0; cell < int(cells.size()); ++cell) lines->addWidget(cells[size_t(cell)], row, column + cell);
        return cells;
    };
    for (int i = 0; i < int(std::size(kSheet)); ++i) add(kSheet[i], i);
    // Place 34 is row 10 of the third block, below the last line of kSheet. Its widgets are kept
    // for FitToYear.
    ofInsurance_ = add({"", kTaxedInsurance, "Úhrn pojistného"}, int(std::size(kSheet))); // has no number of its own
    // These indexes follow from the four grid columns per block: 3 and 7 are the gaps, while 2, 6
    // and 10 hold the edits and take the spare width. Another number of cells in a line would
    // shift them.
    for (const int gap : {3, 7}) lines->setColumnMinimumWidth(gap, 24);
    for (const int amounts : {2, 6, 10}) lines->setColumnStretch(amounts, 1);
    rows->addLayout(lines);
    rows->addStretch(1);
}

QLayout* AnnualTaxSheet::MakeHead(QWidget& wanted)
{
    auto* const head = new QHBoxLayout;
    // The loop goes over the addresses of the members, so each label is created and stored in its
    // own pointer. The red ones are coloured afterwards, when all three exist.
    for (const auto& [label, name] :
        {std::pair(&lblOsoba_, "lblOsoba"), {&lblVyrovnano_, "lblVyrovnano"}, {&lblUpozorneni_, "lblUpozorneni"}}) {
        *label = new TfwLabel(this);
        (*label)->setObjectName(name);
        (*label)->Style().Own.Bold = true;
        (*label)->UpdateAccessStyle();
        head->addWidget(*label);
        head->addStretch(1);
    }
    for (TfwCustomLabel* const label : {lblVyrovnano_, lblUpozorneni_}) {
        label->Style().Own.TextColor = QColor(Qt::red);
        label->UpdateAccessStyle();
    }
    lblVyrovnano_->SetCaption(QStringLiteral("V Y R O V N Á N O"));
    head->addWidget(&wanted);
    return head;
}

// The line is the last one in its block, so hiding it moves no other line.
void AnnualTaxSheet::FitToYear(const payroll::AnnualTaxLimits& limits)
{
    for (QWidget* const control : ofInsurance_) control->setVisible(limits.TaxesInsurance());
}

// The test for a row comes first, so no value is read from an empty dataset. Without a person the
// name is cleared and the red mark hidden, or those of the previous one would remain.
void AnnualTaxSheet::ShowPerson()
{
    const bool hasRow = !Rows().IsEmpty();
    lblOsoba_->SetCaption(hasRow ? Rows().Value("kdoOsCis").ToText() + "  " + Rows().Value("kdoInternalName").ToText() : QString());
    lblVyrovnano_->setVisible(hasRow && Rows().Value("rdaKlVyrov").ToBool());
}

void AnnualTaxSheet::ShowHint(const QString& text) { lblUpozorneni_->SetCaption(text); }

// Finds the edits by the field they are bound to. One without a binding gets an empty name, which
// is in neither table, and is left alone. The hints depend on the other values of the settlement,
// so they are made anew at each call.
void AnnualTaxSheet::ShowAmounts(const payroll::AnnualTaxLimits& limits)
{
    const auto settlement = RowOf<payroll::AnnualTaxRow>(Rows());
    for (CustomEdit* const edit : DescendantsOf<CustomEdit>(*this)) {
        const QString field = edit->Binding() ? edit->Binding()->FieldName() : QString();
        if (IsEnteredAmount(field)) edit->setToolTip(HintOfAmount(settlement, field, limits));
        if (!IsCalculated(field)) continue;
        edit->setEnabled(true); // though nobody types there
        // An amount of -350 turns red, while 0 or more drops the own colour again. Without that
        // reset the red of one person would stay for the next.
        edit->Style().Own.TextColor = edit->EditValue().ToDouble() < 0 ? std::optional<QColor>(Qt::red) : std::nullopt;
        edit->UpdateAccessStyle();
    }
}
