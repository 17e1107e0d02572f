/*
 * Shows what a report asks for as lines of a grid and keeps the answers in its own copy of the
 * parameters. Show makes an editor for each parameter and then the rows, whose getters and setters
 * refer straight into that copy; a new value passes the check in OnValidate and is stored by Set,
 * which may change what the lists offer. Editors and parameters belong together by their index, so
 * the parameters must not be moved or reordered while they are shown. Call Post before reading
 * Parameters, or what is still being typed is missed.
 */
#include "reports/printing/parameter_card.h"
#include "base/formats.h"
#include "controls/combo_edit.h"
#include "controls/edit_kinds.h"
#include "controls/grid.h"
#include "controls/mask_edit.h"
#include "controls/number_edit.h"
#include "controls/ticks.h"
#include "forms/forms.h"
#include "reports/printing/wage_code_picker.h"
#include "shell/guard.h"

namespace {

constexpr int kMostNumber = 9999;
constexpr int kWidths[] = {200, 320}; // captions are short, names of orders long
constexpr const char* kRisks[] = {"Bez rizika", "Hasič/Záchranář", "Ostatní rizika"}; // a letter of the value for each

// Letters without a case of their own, 'O' among them, get a list to choose from.
const char* EditorClass(QChar type)
{
    switch (type.toLatin1()) {
    case 'C': return "TfwCheckComboBoxProperties";
    case 'D': return "TfwDateEditProperties";
    case 'K': return "TfwButtonEditProperties";
    case 'L': return "TfwCheckBoxProperties";
    case 'N': return "TfwSpinEditProperties";
    default: return "TfwImageComboBoxProperties";
    }
}

// "101" ticks the first and the third box; a letter other than 1 counts as not ticked.
Variant TicksOfText(const QString& text)
{
    std::vector<bool> ticks;
    for (const QChar letter : text) ticks.push_back(letter == '1');
    return TicksValue(ticks);
}

QString TextOfTicks(const Variant& value)
{
    QString text;
    for (const bool ticked : TicksOf(value, std::size(kRisks))) text += ticked ? '1' : '0';
    return text;
}

}

ParameterCard::ParameterCard(QWidget& parent)
    : grid_(new TfwGrid(&parent))
{
    grid_->setObjectName("grdParams");
    TfwGridView& view = grid_->AddView("TfwGridTableView", "grdParamsView");
    // The general defaults go first, so that the options set below win over them.
    GetForms()->ApplyGridDefaults(*grid_);
    view.OptionsData.Editing = true;
    view.OptionsView.ColumnAutoWidth = true;
    view.OptionsView.GroupByBox = false;
    lines_ = std::make_unique<SettingsList>(view);
    for (const int column : {0, 1}) view.Items(column).Width = kWidths[column];
}

ParameterCard::~ParameterCard()
{
    delete grid_; // it paints with the editors
}

// Without a site no editor can be open, so there is nothing to refuse.
bool ParameterCard::Post() { return !grid_->Site() || grid_->Site()->CloseEditor(true); }

void ParameterCard::Show(ReportParameters parameters)
{
    // The open editor and the rows refer to the old parameters and editors. Both are let go before
    // those are replaced, and what was typed isn't stored.
    if (grid_->Site()) grid_->Site()->CloseEditor(false);
    lines_->Show({});
    parameters_ = std::move(parameters);
    grid_->ActiveView()->MissingChoice = parameters_.report.isEmpty() ? InLanguage("Vyberte sestavu.", "Choose a report.") : QString();
    editors_.clear();
    for (const ReportParameter& parameter : parameters_.all) editors_.push_back(MakeEditor(parameter));
    OfferOptions();
    Fill();
}

void ParameterCard::Fill()
{
    std::vector<SettingRow> rows;
    for (const ReportParameter& parameter : parameters_.all) rows.push_back(MakeRow(parameter));
    lines_->Show(std::move(rows));
}

SettingRow ParameterCard::MakeRow(const ReportParameter& parameter)
{
    // The index comes from the address, so the parameter has to be an element of parameters_.all
    // itself; a copy would give a wrong editor. What is shown may differ from what is stored:
    // ticks for 'C', codes for the ids of 'K'.
    return {.caption = parameter.name,
        .editor = editors_[size_t(&parameter - parameters_.all.data())].get(),
        .get = [&parameter]() -> Variant {
            if (parameter.type == 'C') return TicksOfText(parameter.value.ToText());
            if (parameter.type == 'K') return WageCodesText(parameter.value.ToText().split(',', Qt::SkipEmptyParts));
            return parameter.value;
        },
        .set = [this, &parameter](const Variant& value) { Set(parameter, value); }};
}

std::unique_ptr<EditProperties> ParameterCard::MakeEditor(const ReportParameter& parameter)
{
    std::unique_ptr<EditProperties> editor = CreateEditProperties(EditorClass(parameter.type));
    editor->Alignment = HorzAlign::Left;
    editor->ImmediatePost = true; // a choice counts as soon as it is made
    // A refusal puts its reason in the place of the text. The reference to the parameter holds
    // until the next Show.
    editor->OnValidate = [this, &parameter](CustomEdit&, Variant& value, QString& text, bool& isRefused) {
        const QString reason = parameters_.WhyRefused(parameter, value);
        if (reason.isEmpty()) return;
        text = reason;
        isRefused = true;
    };
    // Posting at once would store the steps of typing too: 2, 20 and 202 on the way to 2024.
    if (auto* const number = dynamic_cast<TfwSpinEditProperties*>(editor.get())) {
        number->MinValue = parameter.least;
        number->MaxValue = kMostNumber;
        number->ImmediatePost = false; // half a year is none
    }
    if (auto* const risks = dynamic_cast<TfwCheckComboBoxProperties*>(editor.get())) {
        std::vector<CheckComboItem> items;
        for (const char* risk : kRisks) items.push_back({QString::fromUtf8(risk), {}});
        risks->Items = items;
    }
    if (parameter.type == 'K') {
        editor->ReadOnly = true; // codes are picked
        editor->OnButtonClick = [this, id = parameter.id](CustomEdit&, int) { Guarded([&] { PickCodes(id); }); };
    }
    return editor;
}

void ParameterCard::Set(const ReportParameter& parameter, const Variant& value)
{
    // The line shows codes while the value holds ids, so the shown text must not be stored.
    // PickCodes writes the ids.
    if (parameter.type == 'K') return;
    parameters_.Set(parameter.id, parameter.type == 'C' ? Variant(TextOfTicks(value)) : value);
    if (parameter.type == 'O') OfferOptions();
}

void ParameterCard::OfferOptions()
{
    for (size_t i = 0; i < editors_.size(); ++i) {
        // Editors of other kinds have no options and are passed over.
        auto* const list = dynamic_cast<TfwImageComboBoxProperties*>(editors_[i].get());
        if (!list) continue;
        std::vector<ImageComboItem> items;
        for (const ReportOption& option : parameters_.Options(parameters_.all[i])) items.push_back({option.value, option.text});
        // A list whose options are the same is left alone, including the one whose choice is just
        // being stored.
        if (list->Items() != items) list->Items = items;
    }
}

void ParameterCard::PickCodes(int id)
{
    // The id comes from MakeEditor, so it is found as long as the same parameters are shown.
    const auto parameter = std::ranges::find(parameters_.all, id, &ReportParameter::id);
    QStringList ids = parameter->value.ToText().split(',', Qt::SkipEmptyParts);
    if (!PickWageCodes(parameters_.report, ids)) return;
    parameter->value = ids.join(',');
    // Closed without storing, since the editor still holds the old text. Fill then makes the rows
    // anew and they read the new ids.
    if (grid_->Site()) grid_->Site()->CloseEditor(false); // and the focus with it
    Fill();
    grid_->setFocus();
}
