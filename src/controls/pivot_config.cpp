/*
 * Edits the layout of a pivot grid in a dialog. Execute copies the grid's fields, custom totals
 * and groups into four tables in memory, lets the pages edit those, and writes them back only when
 * the dialog was accepted. ID ties the tables together: custom totals follow the current field,
 * and group members the current group. On the way back fields are applied before groups, since the
 * fields have to be moved while no groups exist. The View page works without tables: its rows get
 * and set the grid's properties directly.
 */
#include "controls/pivot_config.h"
#include "controls/button.h"
#include "controls/combo_edit.h"
#include "controls/form_builder.h"
#include "controls/grid.h"
#include "controls/lists.h"
#include "controls/look.h"
#include "controls/page_control.h"
#include "controls/setting_texts.h"
#include <QHBoxLayout>
#include <QScopeGuard>
#include <QScreen>
#include <algorithm>

namespace {
std::vector<ImageComboItem> ChoicesOf(const char* const* names)
{
    std::vector<ImageComboItem> items;
    // The position is the value stored: the third name stands for 2. The list must end with a null
    // pointer, and its order must be that of the enum that the value is cast to.
    for (int value = 0; names[value]; ++value) items.push_back({value, SettingText(QString::fromLatin1(names[value]))});
    return items;
}

void SetChoices(EditProperties& properties, std::vector<ImageComboItem> items)
{
    // The cast is unchecked: the editor must have been made with TfwImageComboBoxProperties, as
    // the callers here do.
    static_cast<TfwImageComboBoxProperties&>(properties).Items = std::move(items);
}

Node ChoiceOf(const char* field, const char* caption, const char* const* names)
{
    // Keeps only the pointer, so the names must still be there when the editor is made and this is
    // called.
    return Edit("TfwImageComboBoxProperties", field, SettingText(caption)).With([names](QWidget& control) {
        SetChoices(static_cast<CustomEdit&>(control).OwnProperties(), ChoicesOf(names));
    });
}

TfwGridColumn& AddPivotColumn(TfwGridView& view, const char* field, const char* caption, int width, const char* editor = nullptr)
{
    TfwGridColumn& column = view.CreateColumn(field);
    column.Caption = SettingText(caption);
    column.Width = width;
    if (editor) column.SetPropertiesClass(editor);
    column.GetProperties().ImmediatePost = true;
    return column;
}

// A table with the buttons to add and delete its records.
TfwGridView& AddEditableView(TfwGrid& grid, const char* name, DataSource& source, TfwGridLevel* below = nullptr)
{
    // With a level in below, the view becomes a detail of it, as the fields under a group.
    TfwGridView& view = grid.AddView("TfwGridDBTableView", name, below);
    view.DataController.SetDataSource(&source);
    view.OptionsView.Navigator = true;
    view.OptionsData.DeletingConfirmation = false;
    for (const NavigatorButton button : {NavigatorButton::PriorPage, NavigatorButton::NextPage, NavigatorButton::Refresh,
             NavigatorButton::Filter, NavigatorButton::First, NavigatorButton::Last, NavigatorButton::Edit})
        view.NavigatorButtons.Button(button) = false;
    return view;
}
}

TfrmPivotConfigForm::TfrmPivotConfigForm(QWidget* parent)
    : QDialog(parent)
{
    setObjectName("frmPivotConfigForm");
    setWindowTitle(SettingText("PivotTable Config"));
    // LoadFields appends its 17 values by position, so the order here and there must stay the
    // same.
    Fields.Define({{"ID", FieldType::Integer}, {"Name", FieldType::String}, {"Caption", FieldType::String}, {"Area", FieldType::Integer},
        {"AreaIndex", FieldType::Integer}, {"DisplayFormat", FieldType::String}, {"GroupExpanded", FieldType::Boolean},
        {"GroupInterval", FieldType::Integer}, {"GroupIntervalRange", FieldType::Integer}, {"SortOrder", FieldType::Integer},
        {"SortBySummaryField", FieldType::Integer}, {"SortBySummaryType", FieldType::Integer}, {"TopValueCount", FieldType::Integer},
        {"TopValueShowOthers", FieldType::Boolean}, {"TotalsVisibility", FieldType::Integer}, {"SummaryType", FieldType::Integer},
        {"SummaryVariation", FieldType::Integer}});
    // ApplyFields reads by position: 1 is DisplayFormat, 2 is SummaryType.
    CustomTotals.Define({{"ID", FieldType::Integer}, {"DisplayFormat", FieldType::String}, {"SummaryType", FieldType::Integer}});
    FieldGroups.Define({{"ID", FieldType::Integer}, {"Caption", FieldType::String}, {"Area", FieldType::Integer},
        {"AreaIndex", FieldType::Integer}, {"Visible", FieldType::Boolean}});
    GroupFields.Define({{"ID", FieldType::Integer}, {"Field", FieldType::Integer}});
    fieldsSource_.SetDataSet(&Fields);
    totalsSource_.SetDataSet(&CustomTotals);
    groupsSource_.SetDataSet(&FieldGroups);
    groupFieldsSource_.SetDataSet(&GroupFields);
    CustomTotals.OnNewRecord = [](DataSet& totals) { totals.SetValue("SummaryType", int(PivotSummary::Sum)); };
    CustomTotals.AfterInsert = [](DataSet& totals) { totals.SetModified(); }; // it is complete: another one doesn't replace it
    FieldGroups.OnNewRecord = [this](DataSet& groups) {
        // Goes on from LoadGroups: after two groups with 0 and 1 a new one gets 2. The number only
        // ties members to their group and isn't written to the grid.
        groups.SetValue("ID", nextGroup_++);
        groups.SetValue("Area", int(PivotArea::Row));
        groups.SetValue("AreaIndex", 0);
        groups.SetValue("Visible", true);
    };
}

TfrmPivotConfigForm::~TfrmPivotConfigForm()
{
    // Works on a copy, as each deletion changes children(). Qt itself would delete the children
    // only after the members, tables included, are gone.
    for (QObject* child : std::vector<QObject*>(children().begin(), children().end())) // controls before the tables that they show
        if (child->isWidgetType()) delete child;
}

bool TfrmPivotConfigForm::Execute()
{
    if (!grid_) return false;
    for (MemTable* table : {&Fields, &CustomTotals, &FieldGroups, &GroupFields}) {
        table->EmptyTable();
        table->Open();
    }
    LoadFields();
    LoadGroups();
    // From here on CustomTotals counts only the records of the current field, and GroupFields
    // those of the current group; ApplyFields and ApplyGroups rely on that.
    CustomTotals.SetMasterLink(&fieldsSource_, "ID", "ID");
    GroupFields.SetMasterLink(&groupsSource_, "ID", "ID");
    // Built at the first run, not in the constructor, since the lists of fields to choose from are
    // read from grid_.
    if (!std::exchange(made_, true)) {
        auto* column = new QVBoxLayout(this);
        auto* pages = new TfwPageControl(this);
        MakeFieldsPage(*MakePage(*pages, "Fields"));
        MakeGroupsPage(*MakePage(*pages, "Groups"));
        MakeViewPage(*MakePage(*pages, "View"));
        column->addWidget(pages, 1);
        auto* close = new TfwButton(SettingText("&Close"), this);
        // Details are posted before their masters, and the dialog closes only when nothing was
        // refused. A failed Post or a SilentAbort returns quietly, an Error is shown first; each
        // keeps the dialog open.
        connect(close, &QPushButton::clicked, this, [this] {
            // What is still in an editor or an unposted record belongs to the layout too.
            for (MemTable* table : {&CustomTotals, &GroupFields, &Fields, &FieldGroups}) try {
                    if (table->IsEditing() && !table->Post()) return;
                } catch (const Error& error) {
                    return TfwGridSite::ShowError(this, error.Text());
                } catch (const SilentAbort&) {
                    return;
                }
            accept();
        });
        column->addWidget(close, 0, Qt::AlignRight);
        // On a screen with 800 x 600 available this gives 720 x 540.
        resize(QSize(900, 600).boundedTo(screen()->availableSize() * 9 / 10));
    }
    ShowOptions();
    // Other code can run while the dialog is open, so grid_ is tested again.
    if (exec() != Accepted || !grid_) return false;
    grid_->Data.BeginUpdate();
    // Both steps count as one update, which ends even when one of them throws.
    const auto done = qScopeGuard([this] { grid_->Data.EndUpdate(); });
    ApplyFields();
    ApplyGroups();
    return true;
}

// Working tables

void TfrmPivotConfigForm::LoadFields()
{
    const TfwPivotData& data = grid_->Data;
    for (int i = 0; i < data.FieldCount(); ++i) {
        const TfwPivotField& f = data.Fields(i);
        // The grid names the sort field, while the table keeps its index, as the editor's list
        // does; without such a field the value is null.
        const TfwPivotField* sortField = data.FindField(f.SortBySummaryField());
        Fields.AppendRow({i, f.FieldName(), f.DisplayCaption(), int(f.Area()), f.AreaIndex(), f.DisplayFormat(), f.GroupExpanded(),
            int(f.GroupInterval()), f.GroupIntervalRange(), int(f.SortOrder()), sortField ? Variant(sortField->Index()) : Variant(),
            int(f.SortBySummaryType()), f.TopValueCount(), f.TopValueShowOthers(), int(f.TotalsVisibility()), int(f.SummaryType()),
            int(f.SummaryVariation())});
        for (const PivotCustomTotal& total : f.CustomTotals()) CustomTotals.AppendRow({i, total.format, int(total.type)});
    }
    Fields.Resync();
    Fields.First();
}

void TfrmPivotConfigForm::LoadGroups()
{
    nextGroup_ = 0;
    for (const PivotFieldGroup& group : grid_->Data.Groups()) {
        // The place of a group is taken from its first field; an empty group gets the row area at
        // 0.
        const TfwPivotField* first = group.fields.empty() ? nullptr : group.fields.front();
        FieldGroups.AppendRow(
            {nextGroup_, group.caption, int(first ? first->Area() : PivotArea::Row), first ? first->AreaIndex() : 0, group.visible});
        for (const TfwPivotField* field : group.fields) GroupFields.AppendRow({nextGroup_, field->Index()});
        ++nextGroup_;
    }
    FieldGroups.Resync();
    FieldGroups.First();
}

// Leaves the grid without groups, so ApplyGroups has to follow.
void TfrmPivotConfigForm::ApplyFields()
{
    TfwPivotData& data = grid_->Data;
    data.SetGroups({}); // members would take each other along
    struct Place {
        TfwPivotField* field;
        PivotArea area;
        int index;
    };
    std::vector<Place> places;
    // Walking through Fields also moves CustomTotals along, which the loop over the totals needs.
    for (bool more = Fields.First() && !Fields.IsEmpty(); more; more = Fields.Next()) {
        const auto number = [&](const char* name) { return int(Fields.Value(name).ToInt()); };
        const int id = number("ID");
        if (id < 0 || id >= data.FieldCount()) continue;
        TfwPivotField& field = data.Fields(id);
        places.push_back({&field, PivotArea(number("Area")), number("AreaIndex")});
        // An unchanged caption is not written, so that the field's own Caption stays as it was.
        if (const QString caption = Fields.Value("Caption").ToText(); caption != field.DisplayCaption()) field.Caption = caption;
        field.SortOrder = SortOrder(number("SortOrder"));
        if (const Variant sortField = Fields.Value("SortBySummaryField"); !sortField.IsNull()) {
            field.SortBySummaryField = data.Fields(int(sortField.ToInt())).FieldName();
            field.SortBySummaryType = PivotSummary(number("SortBySummaryType"));
        }
        field.DisplayFormat = Fields.Value("DisplayFormat").ToText();
        field.TopValueCount = number("TopValueCount");
        field.TopValueShowOthers = Fields.Value("TopValueShowOthers").ToBool();
        field.TotalsVisibility = PivotTotals(number("TotalsVisibility"));
        field.SummaryType = PivotSummary(number("SummaryType"));
        field.SummaryVariation = PivotVariation(number("SummaryVariation"));
        field.GroupExpanded = Fields.Value("GroupExpanded").ToBool();
        field.GroupInterval = PivotInterval(number("GroupInterval"));
        field.GroupIntervalRange = number("GroupIntervalRange");
        std::vector<PivotCustomTotal> totals;
        // The whole list is replaced, so totals deleted in the dialog disappear from the field.
        for (int i = 0; i < CustomTotals.RecordCount(); ++i)
            totals.push_back({PivotSummary(CustomTotals.ValueAt(i, 2).ToInt()), CustomTotals.ValueAt(i, 1).ToText()});
        field.CustomTotals = std::move(totals);
    }
    // In ascending order each lands on its final place.
    std::ranges::stable_sort(places, {}, &Place::index);
    // Moved only now, when everything is read: with one field at 1 and another at 0, the second is
    // placed first and the other then lands behind it. Equal indexes keep the table's order, and
    // areas may mix, as only the order within each counts.
    for (const Place& place : places) {
        place.field->SetArea(place.area);
        place.field->SetAreaIndex(place.index);
    }
}

void TfrmPivotConfigForm::ApplyGroups()
{
    TfwPivotData& data = grid_->Data;
    std::vector<PivotFieldGroup> groups;
    std::vector<std::pair<int, int>> places; // index and area, beside the groups
    for (bool more = FieldGroups.First() && !FieldGroups.IsEmpty(); more; more = FieldGroups.Next()) {
        // The reference holds until the next emplace_back, which may move the vector's contents.
        PivotFieldGroup& group =
            groups.emplace_back(PivotFieldGroup{FieldGroups.Value("Caption").ToText(), FieldGroups.Value("Visible").ToBool()});
        places.emplace_back(FieldGroups.Value("AreaIndex").ToInt(), FieldGroups.Value("Area").ToInt());
        for (int i = 0; i < GroupFields.RecordCount(); ++i) {
            const Variant& field = GroupFields.ValueAt(i, 1);
            if (!field.IsNull()) group.fields.push_back(&data.Fields(int(field.ToInt())));
        }
    }
    // Before the moves: members now go along with each other, so moving the first field places its
    // group.
    data.SetGroups(std::move(groups));
    std::vector<std::pair<std::pair<int, int>, TfwPivotField*>> moves;
    // groups has been moved away, so the fields come from data, matched to places by position. An
    // empty group has no field to move and is left out.
    for (size_t i = 0; i < places.size(); ++i)
        if (!data.Groups()[i].fields.empty()) moves.emplace_back(places[i], data.Groups()[i].fields.front());
    std::ranges::stable_sort(moves, {}, [](const auto& move) { return move.first.first; });
    for (const auto& [place, field] : moves) {
        field->SetArea(PivotArea(place.second));
        field->SetAreaIndex(place.first);
    }
}

// Pages

TfwTabSheet* TfrmPivotConfigForm::MakePage(TfwPageControl& pages, const char* caption)
{
    auto* page = new TfwTabSheet(&pages);
    page->SetCaption(SettingText(caption));
    // The sheet joined already in its constructor, its parent being a page control; this call then
    // returns at once.
    page->SetPageControl(&pages);
    return page;
}

void TfrmPivotConfigForm::MakeFieldsPage(TfwTabSheet& page)
{
    auto* row = new QHBoxLayout(&page);
    auto* list = new TfwGrid(&page);
    TfwGridView& names = list->AddView("TfwGridDBTableView", "grdFields");
    // The list and the editors beside it share fieldsSource_, so the line chosen here decides
    // which field they show.
    names.DataController.SetDataSource(&fieldsSource_);
    names.OptionsData.Editing = false;
    names.OptionsView.Header = false;
    names.OptionsView.ColumnAutoWidth = true;
    names.OptionsSelection.CellSelect = false;
    AddPivotColumn(names, "Caption", "Caption", 180);
    list->setFixedWidth(ForLetters(190));
    row->addWidget(list);

    const std::vector<ImageComboItem> fields = [&] {
        std::vector<ImageComboItem> items;
        for (int i = 0; i < grid_->Data.FieldCount(); ++i) items.push_back({i, grid_->Data.Fields(i).FieldName()});
        return items;
    }();
    const Node settings = Page("tabField", "",
        {Group("grpArea", SettingText("Area"),
             {ChoiceOf("Area", "Area", kPivotAreaNames), Edit("TfwSpinEditProperties", "AreaIndex", SettingText("Index"))}),
            Group("grpTotals", SettingText("Totals"),
                {ChoiceOf("TotalsVisibility", "Visibility:", kPivotTotalsNames),
                    ChoiceOf("SummaryType", "Summary Type", kPivotSummaryNames),
                    ChoiceOf("SummaryVariation", "Summary Variation:", kPivotVariationNames)}),
            Group("grpSorting", SettingText("Sorting"),
                {ChoiceOf("SortOrder", "Order", kSortOrderNames),
                    Edit("TfwImageComboBoxProperties", "SortBySummaryField", SettingText("Sort By Summary Field:"))
                        .With([fields](QWidget& control) { SetChoices(static_cast<CustomEdit&>(control).OwnProperties(), fields); }),
                    ChoiceOf("SortBySummaryType", "Type", kPivotSummaryNames)}),
            Group("grpDisplay", SettingText("Display"), {Text("DisplayFormat", SettingText("Format:"))}),
            Group("grpTopValues", SettingText("Top Values"),
                {Whole("TopValueCount", SettingText("Top count:")), Check("TopValueShowOthers", SettingText("Show others:"))}),
            Group("grpGroup", SettingText("Group"),
                {Check("GroupExpanded", SettingText("Group Expanded:")), ChoiceOf("GroupInterval", "Group Interval:", kPivotIntervalNames),
                    Whole("GroupIntervalRange", SettingText("Interval Range:"))})});
    auto* right = new QVBoxLayout;
    row->addLayout(right, 1);
    // Every name leads to the one source, so a node's field is a column of Fields.
    right->addWidget(FormBuilder([this](const QString&) { return &fieldsSource_; }).Build(settings, &page));

    auto* box = new TfwGroupBox(&page);
    box->SetCaption(SettingText("Custom Totals"));
    auto* inside = new QVBoxLayout(box);
    auto* totals = new TfwGrid(box);
    totals->setMinimumHeight(90);
    // Shows the totals of the field chosen on the left, through the master link.
    TfwGridView& view = AddEditableView(*totals, "grdCustomTotals", totalsSource_);
    SetChoices(
        AddPivotColumn(view, "SummaryType", "Type", 160, "TfwImageComboBoxProperties").GetProperties(), ChoicesOf(kPivotSummaryNames));
    AddPivotColumn(view, "DisplayFormat", "Format", 200);
    inside->addWidget(totals);
    right->addWidget(box, 1);
}

void TfrmPivotConfigForm::MakeGroupsPage(TfwTabSheet& page)
{
    auto* column = new QVBoxLayout(&page);
    auto* grid = new TfwGrid(&page);
    column->addWidget(grid);
    TfwGridView& groups = AddEditableView(*grid, "grdGroups", groupsSource_);
    AddPivotColumn(groups, "Caption", "Caption", 220);
    SetChoices(AddPivotColumn(groups, "Area", "Area", 120, "TfwImageComboBoxProperties").GetProperties(), ChoicesOf(kPivotAreaNames));
    AddPivotColumn(groups, "AreaIndex", "Index", 70, "TfwSpinEditProperties");
    AddPivotColumn(groups, "Visible", "Visible", 70, "TfwCheckBoxProperties");
    // Hangs below the groups, so each group opens onto its own members.
    TfwGridView& members = AddEditableView(*grid, "grdGroupFields", groupFieldsSource_, groups.Level());
    std::vector<ImageComboItem> fields;
    // Stores the index, which ApplyGroups turns back into a field; users see the caption.
    for (int i = 0; i < grid_->Data.FieldCount(); ++i) fields.push_back({i, grid_->Data.Fields(i).DisplayCaption()});
    SetChoices(AddPivotColumn(members, "Field", "Field", 260, "TfwImageComboBoxProperties").GetProperties(), std::move(fields));
}

void TfrmPivotConfigForm::MakeViewPage(TfwTabSheet& page)
{
    auto* column = new QVBoxLayout(&page);
    optionsGrid_ = new TfwGrid(&page);
    column->addWidget(optionsGrid_);
    // ShowOptions fills this list, so the page must be made before it runs.
    options_ = std::make_unique<SettingsList>(optionsGrid_->AddView("TfwGridTableView", "grdView"));
}

void TfrmPivotConfigForm::ShowOptions()
{
    // Made anew at each run, as the rows point at properties of the present grid_, which must
    // outlive their use.
    std::vector<SettingRow> rows;
    for (PropertyOwner* part : grid_->Data.Parts()) {
        // A part is a heading with a name only; its properties follow, indented by four spaces.
        rows.push_back({SettingText(QString::fromLatin1(part->PartName()))});
        for (NamedProperty* property : part->All())
            rows.push_back({"    " + SettingText(QString::fromLatin1(property->Name())), options_->EditorFor(*property),
                [property] { return property->Get(); }, [property](const Variant& value) { property->Set(value); }});
    }
    options_->Show(std::move(rows));
}
