/*
 * Gathers what the focused report is to be run with: answers, a stored filter, a stored order and
 * picked records. Show saves the choices of the report that goes under its key, loads parameters
 * and options of the new one and puts back what was remembered for it; loading_ keeps the filter's
 * change handler quiet meanwhile. A report either picks records or shows the filter row, and picks
 * come from a separate window while it is open, otherwise from cboSelect. MakeRun turns all this
 * into a ReportRun, and GetParamValue answers macros from the same state.
 */
#include "reports/printing/report_choices_panel.h"
#include "base/formats.h"
#include "controls/button.h"
#include "core/app.h"
#include "core/db.h"
#include "core/ds.h"
#include "forms/filter_editor.h"
#include "forms/filter_params.h"
#include "forms/forms.h"
#include "reports/manager/report_definitions.h"
#include "reports/manager/report_offer.h"
#include "reports/printing/report_selection.h"
#include "reports/printing/sort_groups_editor.h"
#include "shell/guard.h"
#include "shell/image_list.h"
#include "shell/side_panels.h"
#include <QBoxLayout>
#include <QLabel>
#include <QScopedValueRollback>

namespace {

constexpr char kLanguage[] = "RepLang", kKeyField[] = "FilterID", kCodeField[] = "UserCode";
constexpr int kPictureSize = 16;
// Show clears the kinds in kOfReport, while Remember saves kAll, so the panel's own parameters are
// saved with each report without being removed between them.
constexpr unsigned kOfReport = fpCondition | fpDataSetParam, kAll = kOfReport | fpOwn;

void SetOptions(TfwImageComboBox& combo, const std::vector<StoredChoice>& options)
{
    std::vector<ImageComboItem> items;
    const StoredChoice* chosen = nullptr;
    for (const StoredChoice& option : options) {
        items.push_back({option.id, option.caption});
        // The highest preference above 0 wins, and the first of equals, since the comparison is
        // strict: with 0, 2, 2 the second option is chosen, with 0, 0 none is and the box stays
        // empty.
        if (option.preference > (chosen ? chosen->preference : 0)) chosen = &option;
    }
    combo.GetProperties().Items = items;
    combo.SetEditValue(chosen ? Variant(chosen->id) : Variant());
}

// What was chosen stays, unless it is gone.
void ReplaceOptions(TfwImageComboBox& combo, const std::vector<StoredChoice>& options)
{
    // Read before SetOptions, which puts the preferred option into the box.
    const Variant chosen = combo.EditValue();
    SetOptions(combo, options);
    const auto isChosen = [&](const StoredChoice& option) { return chosen == Variant(option.id); };
    // A choice that is gone leaves the box empty; the preferred option doesn't step in for it.
    combo.SetEditValue(std::any_of(options.begin(), options.end(), isChosen) ? chosen : Variant());
}

// Climbs the parents until one is a TfwSidePanels. The result is nullptr when the panel stands
// elsewhere, so callers have to check it.
TfwSidePanels* SidePanelsRound(const QWidget& panel)
{
    for (QWidget* widget = panel.parentWidget(); widget; widget = widget->parentWidget())
        if (auto* const found = dynamic_cast<TfwSidePanels*>(widget)) return found;
    return nullptr;
}

}

ReportChoicesPanel::ReportChoicesPanel(std::function<QString(const QString& code)> procedureOf, QWidget* parent)
    : QWidget(parent)
    , editFilters_("actRepFilter", [this] { EditFilters(); })
    , cancelFilter_("actRepFilterCancel", [this] { cboFilter->SetEditValue({}); })
    , editSorts_("actRepSort", [this] { EditSortGroups(); })
    , cancelSort_("actRepSortCancel", [this] { cboSort->SetEditValue({}); })
    , procedureOf_(std::move(procedureOf))
    , params_(new TfrmFilterParams(this))
{
    setObjectName("pnlBottom");
    auto* const rows = new QVBoxLayout(this);
    rows->setContentsMargins(0, 0, 0, 0);
    rows->addWidget(params_, 1);
    // Evaluated at each call, so the answer follows report_ without being set again in Show.
    // MakeRun asks the same function.
    params_->HasReportHandler = [this] { return !report_.repID.isEmpty() && !procedureOf_(report_.code).isEmpty(); };
    params_->show();
    // From here on GetParamValue can be called by the tools, for instance from ReplaceMacros in
    // LoadOptions. The destructor has to take the registration back.
    GetTools().RegisterMacroResolver(this);
    AddLanguage();

    cboFilter = AddChoice(
        *rows, "cboFilter", "filter", {editFilters_.MakeButton("btnFilter", this), cancelFilter_.MakeButton("btnCancelFilter", this)});
    filterRow_ = cboFilter->parentWidget();
    // Show and EditFilters change this box several times while loading_ is set, and call
    // FilterChanged themselves once the final choice is in it.
    cboFilter->GetProperties().OnEditValueChanged = [this](CustomEdit&) {
        if (!loading_) Guarded([this] { FilterChanged(); });
    };
    AddSelection(*rows);
    cboSort =
        AddChoice(*rows, "cboSort", "actRepSort", {editSorts_.MakeButton("btnSort", this), cancelSort_.MakeButton("btnCancelSort", this)});
    UpdateStates();
}

ReportChoicesPanel::~ReportChoicesPanel()
{
    GetTools().UnregisterMacroResolver(this);
    // Detached while selection_ still exists: the members are destroyed after this body, and the
    // combo box, as a child widget, later still.
    selectionSource_.SetDataSet(nullptr);
}

// The combo box is a child of its row, and the constructor relies on that to get filterRow_, so
// hiding the row hides the picture and buttons as well. The buttons come as children of the panel;
// adding them to the layout moves them into the row.
TfwImageComboBox* ReportChoicesPanel::AddChoice(
    QBoxLayout& rows, const char* name, const char* picture, std::initializer_list<QWidget*> buttons)
{
    auto* const row = new QWidget(this);
    auto* const line = new QHBoxLayout(row);
    line->setContentsMargins(0, 0, 0, 0);
    auto* const image = new QLabel(row);
    image->setPixmap(GetPicture(picture).pixmap(kPictureSize));
    line->addWidget(image);
    auto* const combo = new TfwImageComboBox(row);
    combo->setObjectName(name);
    combo->GetProperties().DropDownListStyle = DropDownStyle::FixedList;
    combo->GetProperties().ImmediatePost = true;
    line->addWidget(combo, 1);
    for (QWidget* button : buttons) line->addWidget(button);
    rows.addWidget(row);
    return combo;
}

// Called once, from the constructor. Whoever wants the value reads it back under kLanguage, as
// Language does, and a change goes on to OnLanguageChanged if somebody has set it.
void ReportChoicesPanel::AddLanguage()
{
    TfwParamCreateInfo info;
    info.name = kLanguage;
    info.caption = InLanguage("Jazyk", "Language");
    info.editor = FilterEditor::SqlList;
    info.value = GetApp().GetLanguageID();
    info.lookupSQL = "SELECT * FROM [_Language] WHERE lngActive<>0";
    info.keyField = "lngID";
    info.listFields = "lngLangCode";
    info.onChange = [this] {
        if (OnLanguageChanged) OnLanguageChanged();
    };
    params_->AddOwnParam(info);
}

void ReportChoicesPanel::AddSelection(QBoxLayout& rows)
{
    selectRow_ = new QWidget(this);
    auto* const line = new QHBoxLayout(selectRow_);
    line->setContentsMargins(0, 0, 0, 0);
    cboSelect = new TfwLookupComboBox(selectRow_);
    cboSelect->setObjectName("cboSelect");
    TfwLookupComboBoxProperties& list = cboSelect->GetProperties();
    list.ListSource = &selectionSource_;
    list.KeyFieldNames = kKeyField;
    list.ListFieldNames = kCodeField;
    list.ImmediatePost = true;
    // The records are read anew whenever the list drops down. selection_ can be used without a
    // check because UpdateStates enables the box only while there is one.
    list.OnInitPopup = [this](CustomEdit&) {
        const CursorGuard cursor(CursorKind::Hourglass);
        Guarded([this] { selection_->Reopen(false); });
    };
    line->addWidget(cboSelect, 1);
    btnSelect = new TfwButton("> > >", selectRow_);
    btnSelect->setObjectName("btnSelect");
    connect(btnSelect, &QPushButton::clicked, this, [this] { Guarded([this] { ToggleSelection(); }); });
    line->addWidget(btnSelect);
    rows.addWidget(selectRow_);
}

// What is shown

void ReportChoicesPanel::Show(const OfferedReport& report, bool isContext)
{
    const CursorGuard cursor(CursorKind::Hourglass);
    // Must precede the change of report_: Remember stores the contents of the controls under
    // report_.repID, and both still belong to the old report here.
    Remember();
    if (selectionWindow_) selectionWindow_->CloseForm();
    report_ = report;
    isContext_ = isContext;
    loading_ = true;
    // A shared_ptr made with a deleter calls it even for nullptr, so loading_ is reset on every
    // way out of Show, an exception included.
    const std::shared_ptr<void> loaded(nullptr, [this](void*) { loading_ = false; });
    for (CustomEdit* combo : std::initializer_list<CustomEdit*>{cboFilter, cboSort, cboSelect}) combo->SetDroppedDown(false);
    params_->ClearParams(kOfReport, true);
    params_->ResetValues();
    if (!report_.repID.isEmpty()) params_->LoadReportParams(report_.repID);
    proposed_ = ProposeTimes();
    LoadOptions();

    const auto known = memorized_.find(report_.repID);
    const auto choose = [](TfwImageComboBox& combo, const Variant& value) { // unless it is gone
        // Null is accepted too: a user who had emptied the box gets it back empty, not with the
        // preferred option that LoadOptions has just set.
        if (value.IsNull() || combo.GetProperties().IndexOf(value) >= 0) combo.SetEditValue(value);
    };
    if (known != memorized_.end()) {
        choose(*cboFilter, known->second.filter);
        choose(*cboSort, known->second.sortGroup);
    }
    // The parameters are reloaded for the chosen filter before LoadValues, so that the remembered
    // answers meet the final set of parameters.
    if (ChosenFilter()) FilterChanged();
    if (known != memorized_.end()) {
        params_->LoadValues(known->second.answers, kAll);
        // Answers to times last only as long as the proposal they were given against. If March was
        // proposed and the user typed February, February returns while March is still proposed;
        // once April is, the lists differ and April overwrites it. Other answers stay.
        if (known->second.proposed != proposed_) ProposeTimes(); // payslips of the month before would be printed
    }
    UpdateStates();
}

// The days and months that the window of reports would propose
QStringList ReportChoicesPanel::ProposeTimes()
{
    // Does two things: writes each time into params_ and returns their texts, which Show compares
    // with the remembered ones. A second call therefore overwrites whatever was answered for those
    // times.
    QStringList times;
    for (const ReportParameter& parameter : ReadReportParameters(procedureOf_(report_.code)).all) {
        if (!parameter.IsTime()) continue;
        params_->SetFilterParamValue(parameter.code, parameter.value);
        times.append(parameter.value.ToText());
    }
    return times;
}

void ReportChoicesPanel::Remember()
{
    if (report_.repID.isEmpty()) return;
    // What is still being typed has to be posted first, or SaveValues would miss it.
    params_->PostEditing();
    MemorizedParams& choices = memorized_[report_.repID];
    choices.filter = cboFilter->EditValue();
    choices.sortGroup = cboSort->EditValue();
    choices.proposed = proposed_;
    params_->SaveValues(choices.answers, kAll);
}

void ReportChoicesPanel::ForgetAnswers()
{
    // Stores the filter and order of the shown report, which survive; just the answers are cleared
    // below, for every remembered report.
    Remember();
    for (auto& [report, choices] : memorized_) choices.answers.Clear();
    const OfferedReport shown = std::exchange(report_, {}); // or they would be remembered again
    Show(shown, isContext_);
}

void ReportChoicesPanel::LoadOptions()
{
    // Kind 2 has filters everywhere, kinds from 4 up only outside the list in front, and others
    // none. A report of kind 5 thus loses its filters when it is shown as a context report.
    const bool hasReport = !report_.repID.isEmpty(), hasFilters = report_.kind == 2 || (report_.kind > 3 && !isContext_);
    filters_ = hasReport && hasFilters ? ReadReportFilters(report_.repID) : std::vector<StoredChoice>();
    SetOptions(*cboFilter, filters_);
    SetOptions(*cboSort, hasReport ? ReadSortGroups(report_.repID) : std::vector<StoredChoice>());
    cboSelect->Clear();
    // The source lets go of the old data set before reset destroys it.
    selectionSource_.SetDataSet(nullptr);
    selection_.reset();
    selectionSQL_ = PicksRecords() ? ReadSelectionQuery(report_.repID) : QString();
    if (selectionSQL_.isEmpty()) return;
    // selectionSQL_ itself keeps its macros. They are replaced here for the combo box and again in
    // ToggleSelection, so the window gets the values of the moment it opens.
    selection_ = GetDB().CreateDS(GetTools().ReplaceMacros(selectionSQL_));
    selectionSource_.SetDataSet(selection_.get());
}

void ReportChoicesPanel::UpdateStates()
{
    const bool hasReport = !report_.repID.isEmpty(), mayDefine = GetApp().CanAdministerReports();
    // The two rows take turns: exactly one of them is shown. Definitions need the administrator's
    // right, but cancelling a choice doesn't. While the window is open the combo box is disabled
    // and its button isn't, because the button also closes the window.
    filterRow_->setVisible(!PicksRecords());
    selectRow_->setVisible(PicksRecords());
    cboFilter->setEnabled(hasReport);
    cboSort->setEnabled(hasReport);
    cboSelect->setEnabled(selection_ && !selectionWindow_);
    btnSelect->setEnabled(bool(selection_));
    editFilters_.SetEnabled(hasReport && !PicksRecords() && mayDefine);
    cancelFilter_.SetEnabled(hasReport && !PicksRecords());
    editSorts_.SetEnabled(hasReport && mayDefine);
    cancelSort_.SetEnabled(hasReport);
}

// The pointer leads into filters_ and is valid only until that vector is assigned again, as
// LoadOptions and EditFilters do.
const StoredChoice* ReportChoicesPanel::ChosenFilter() const
{
    for (const StoredChoice& filter : filters_)
        if (cboFilter->EditValue() == Variant(filter.id)) return &filter;
    return nullptr;
}

void ReportChoicesPanel::FilterChanged()
{
    const CursorGuard cursor(CursorKind::Hourglass);
    const StoredChoice* const filter = ChosenFilter();
    params_->ReloadReportParams(report_.repID, filter ? filter->id : QString(), filter ? filter->condition : QString());
}

void ReportChoicesPanel::EditFilters()
{
    if (!EditObjectFilters(int(FilterObject::Report), report_.repID, cboFilter->EditValue().ToText())) return;
    filters_ = ReadReportFilters(report_.repID);
    {
        const QScopedValueRollback loads(loading_, true);
        ReplaceOptions(*cboFilter, filters_);
    }
    // Needed even when the same filter is still chosen, since its condition may have been edited.
    FilterChanged();
    StampReport(report_.repID);
}

void ReportChoicesPanel::EditSortGroups()
{
    if (!TfrmRepOrderBy(report_.repID).Execute()) return;
    // No loading_ is needed here, as cboSort has no change handler and no parameters depend on it.
    ReplaceOptions(*cboSort, ReadSortGroups(report_.repID));
    StampReport(report_.repID);
}

// Records that are picked

void ReportChoicesPanel::ToggleSelection()
{
    if (selectionWindow_) {
        // The button's text, auto-hiding and states are put back by SelectionClosed, which the
        // window's destroyed signal calls.
        selectionWindow_->CloseForm();
        return;
    }
    const TfwSidePanels* const panels = SidePanelsRound(*this);
    wasAutoHide_ = panels && panels->IsAutoHide();
    if (wasAutoHide_) SetAutoHide(false); // the new window would hide it
    selectionWindow_ = TfrmRepManagerSelect::Open(report_, GetTools().ReplaceMacros(selectionSQL_));
    if (!selectionWindow_) {
        // No window means no destroyed signal either, so auto-hiding is restored by a direct call.
        SelectionClosed();
        return;
    }
    connect(selectionWindow_, &QObject::destroyed, this, &ReportChoicesPanel::SelectionClosed);
    cboSelect->Clear();
    btnSelect->setText("< < <");
    UpdateStates();
}

void ReportChoicesPanel::SelectionClosed()
{
    selectionWindow_ = nullptr; // still there while it tells that it goes
    btnSelect->setText("> > >");
    if (wasAutoHide_) SetAutoHide(true);
    UpdateStates();
}

void ReportChoicesPanel::SetAutoHide(bool autoHide)
{
    TfwSidePanels* const panels = SidePanelsRound(*this);
    if (!panels) return;
    // The open panel is noted before the mode changes, so that the same one can be opened again
    // afterwards.
    const int open = panels->OpenIndex();
    panels->SetAutoHide(autoHide);
    panels->OpenPanel(open);
}

void ReportChoicesPanel::AddPickedRecords(ReportChoices& choices) const
{
    const auto add = [&](const DataSet& rows, int row) {
        const Field& key = rows.FieldByName(kKeyField);
        choices.keys.append(GetDB().FormatValue(rows.ValueAt(row, key.Index()), key.Type()));
        if (const Field* const code = rows.FindField(kCodeField)) choices.codes.append(rows.ValueAt(row, code->Index()).ToText());
    };
    // An open window decides alone: with no rows picked in it no key is added, and the combo box
    // isn't asked.
    if (selectionWindow_)
        for (const int row : selectionWindow_->PickedRows()) add(selectionWindow_->Rows(), row);
    else if (selection_ && selection_->Active() && !selection_->IsEmpty()) {
        // Without a valid choice the current record still supplies a key, but its code is dropped,
        // so the run's texts name no record. RecNo counts from 1 and rows from 0: record 3 is row
        // 2.
        const bool isChosen = !cboSelect->EditValue().IsNull() && selection_->Locate(kKeyField, {cboSelect->EditValue()});
        add(*selection_, selection_->RecNo() - 1);
        if (!isChosen) choices.codes.clear();
    }
}

// The run

bool ReportChoicesPanel::GetParamValue(const QString& name, Variant& value)
{
    // The chosen records are answered here, whatever the case of the name; all other names go to
    // GetReportValue. The filter's text is put together only for names that end with FilterInfo.
    if (name.compare(QLatin1StringView(kChosenRecords), Qt::CaseInsensitive) == 0) {
        ReportChoices choices;
        if (PicksRecords()) AddPickedRecords(choices);
        return value = ChosenRecordsText(choices.codes), true;
    }
    const bool wantsInfo = name.endsWith("FilterInfo", Qt::CaseInsensitive);
    return GetReportValue({report_.repID, Language(), wantsInfo ? params_->GetFilterText() : QString()}, name, value);
}

bool ReportChoicesPanel::PostEditing() { return params_->PostEditing(); }

int ReportChoicesPanel::Language() const { return int(params_->GetFilterParamValue(kLanguage).ToInt(GetApp().GetLanguageID())); }

QString ReportChoicesPanel::LanguageCode() const
{
    return GetDB().GetLanguages().LookupValue("lngID", {Language()}, "lngLangCode").ToText();
}

// Reads posted values only. PostEditing is a separate step to take before it, and its false means
// that there is an entry which was refused.
ReportRun ReportChoicesPanel::MakeRun() const
{
    ReportChoices choices;
    if (PicksRecords()) AddPickedRecords(choices);
    if (const StoredChoice* const filter = ChosenFilter()) {
        choices.filteredSet = params_->GetFilterValues().dataSetName;
        choices.condition = params_->WithAnswers(filter->condition, GetDB());
    }
    choices.sortGroup = cboSort->EditValue().ToText();
    const bool isHandled = params_->HasReportHandler(); // procedures know what to say without a day
    // An unanswered date stays null when a procedure makes the report, and becomes the default of
    // its type otherwise. Values of other types get their default in both cases.
    for (const TfwFilterValue& answer : params_->GetDataSetValues().items)
        choices.values.emplace_back(
            answer.name, isHandled && IsDateType(answer.type) ? answer.value : GetDB().NullToDefault(answer.value, answer.type));
    choices.description = params_->GetFilterText();
    choices.isAboutList = IsContextReport();
    return {.code = report_.code, .language = Language(), .choices = choices};
}
