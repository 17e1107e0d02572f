// The pages of the grid configuration: each column and setting is a row of a table here.
#include "controls/combo_edit.h"
#include "controls/grid_config_form.h"
#include "controls/setting_texts.h"
#include <algorithm>

namespace {
// Class names of cell editors, as AddItem and EditorFor take them. Columns made with kPlaces get
// their choices anew on each load, the others have fixed ones.
constexpr const char kCheck[] = "TfwCheckBoxProperties", kNumber[] = "TfwSpinEditProperties", kTextLine[] = "TfwMaskEditProperties",
                     kChoice[] = "TfwImageComboBoxProperties", kPlaces[] = "TfwComboBoxProperties"; // of texts, and of numbers

bool IsTable(const TfwGridView& v) { return v.IsTable(); }
bool IsBanded(const TfwGridView& v) { return v.GetKind() == TfwGridView::Kind::Banded; }
bool IsCard(const TfwGridView& v) { return v.GetKind() == TfwGridView::Kind::Card; }
bool IsNoChart(const TfwGridView& v) { return v.GetKind() != TfwGridView::Kind::Chart; }
// Bound card views pass as well, since only charts are ruled out.
bool IsBoundTable(const TfwGridView& v) { return v.IsBound() && IsNoChart(v); }
bool IsAny(const TfwGridView&) { return true; }
// With a single band there is nothing to choose, so the setting is left out.
bool HasBands(const TfwGridView& v) { return IsBanded(v) && v.Bands.Count() > 1; }
bool HasPreview(const TfwGridView& v) { return v.IsTable() && v.PreviewVisible(); }

// No sorting is the empty text, which is also the first entry when "|Asc|Desc" is split at the
// bars.
const char* SortText(SortOrder order) { return order == SortOrder::Ascending ? "Asc" : order == SortOrder::Descending ? "Desc" : ""; }
SortOrder SortFromText(const QString& text)
{
    // Whatever is neither of the two texts, the empty one included, means unsorted.
    return text == "Asc" ? SortOrder::Ascending : text == "Desc" ? SortOrder::Descending : SortOrder::None;
}
// Index 2 shows as 3, and the setters take the 1 off again. A negative index, meaning not grouped,
// sorted or placed, shows as an empty cell.
Variant Place(int index) { return index < 0 ? Variant() : Variant(index + 1); } // users count from 1

// Columns

// An unsorted column comes to the wanted place at once; beyond the last one means the last.
void SetOrder(TfwGridColumn& item, const Variant& value)
{
    if (value.IsEmpty()) return item.SetSortOrder(SortOrder::None);
    // Has to come before the count below: the column itself must be among the sorted ones, or with
    // no other sorted column last would be -1 and the bounds of the clamp would be reversed.
    if (item.GetSortOrder() == SortOrder::None) item.SetSortOrder(SortOrder::Ascending);
    const int last = int(item.View().DataController.SortedColumns().size()) - 1;
    // With two columns sorted and this one just added, last is 2: a wanted 5 becomes 4 and is cut
    // to 2, a wanted 1 becomes 0.
    item.SetSortIndex(std::clamp(int(value.ToInt()) - 1, 0, last));
}

Variant Alignment(TfwGridColumn& item)
{
    // Asks for the alignment in effect for the field, not for the stored property, so a column
    // without a setting of its own still shows where its text stands. Without a left or right flag
    // it counts as centered.
    const Qt::Alignment align = item.GetProperties().TextAlignment(item.GetField());
    return align & Qt::AlignLeft ? "Left" : align & Qt::AlignRight ? "Right" : "Center";
}

// One row describes one column of the Columns page: LoadColumnsPage fills cells through get, and
// Edited writes a changed cell through set. The position in the table is the link between the two,
// as it equals the Index() of the page's column.
struct ColumnSetting {
    const char* caption;
    int option; // -1: always shown
    // Tells whether the setting makes sense for the view. Where it does not, the column is hidden
    // and get is not called.
    bool (*fits)(const TfwGridView&);
    const char* editor;
    // Split at the bars by MakePages. For kPlaces it stays empty, as LoadColumnsPage supplies the
    // numbers.
    const char* choices;
    Variant (*get)(TfwGridColumn&);
    // Gets the cell's value as the user left it, so limits and the step from places back to
    // indexes are dealt with here.
    void (*set)(TfwGridColumn&, const Variant&);
};
// Positions of rows in the table below, counted from 0. Inserting or moving a row there means
// adapting these, as LoadColumnsPage casts the editors of the first four and of kOrderPlace to
// combo boxes by these numbers.
enum ColumnPlace { kBandPlace = 4, kColPlace = 5, kRowPlace = 7, kGroupPlace = 8, kOrderPlace = 10 };
// The order of the rows is the order in which MakePages creates the page's columns. A setter may
// affect other grid columns too, as with places, sorting or the preview column, which is why
// Edited reloads the pages afterwards.
const ColumnSetting kColumnSettings[] = {
    {"Column", -1, IsAny, kTextLine, "", [](TfwGridColumn& c) { return Variant(c.DisplayCaption()); },
        [](TfwGridColumn& c, const Variant& v) { c.Caption = v.ToText(); }},
    {"Visible", gcocVisible, IsAny, kCheck, "", [](TfwGridColumn& c) { return Variant(c.Visible()); },
        [](TfwGridColumn& c, const Variant& v) { c.SetVisible(v.ToBool()); }},
    {"Width", gcocWidth, IsTable, kNumber, "", [](TfwGridColumn& c) { return Variant(c.Width()); },
        [](TfwGridColumn& c, const Variant& v) {
            // Marks the width as set on purpose along with storing it; the minimum width below
            // does without the mark.
            c.KeepsWidth = true;
            // Zero and negative entries end up as 1.
            c.Width = std::max(1, int(v.ToInt()));
        }},
    {"Min Width", gcocMinWidth, IsTable, kNumber, "", [](TfwGridColumn& c) { return Variant(c.MinWidth()); },
        [](TfwGridColumn& c, const Variant& v) { c.MinWidth = std::max(1, int(v.ToInt())); }},
    {"Band", gcocBandIndex, HasBands, kPlaces, "", [](TfwGridColumn& c) { return Place(c.BandIndex()); },
        [](TfwGridColumn& c, const Variant& v) { c.SetBandIndex(int(v.ToInt()) - 1); }},
    {"Col", gcocColIndex, IsAny, kPlaces, "", [](TfwGridColumn& c) { return Place(IsBanded(c.View()) ? c.ColIndex() : c.Index()); },
        [](TfwGridColumn& c, const Variant& v) {
            // Place 3 becomes index 2; 0 or less becomes the first place.
            const int place = std::max(0, int(v.ToInt()) - 1);
            // A banded view has a place of its own inside the band, other views know only the
            // position among all items. The getter above and the choices in LoadColumnsPage make
            // the same distinction, so change the three together. SetIndex reorders the items of
            // the view.
            IsBanded(c.View()) ? c.SetColIndex(place) : c.SetIndex(place);
        }},
    {"Lines", gcocLineCount, IsBanded, kNumber, "", [](TfwGridColumn& c) { return Variant(c.LineCount()); },
        [](TfwGridColumn& c, const Variant& v) { c.SetLineCount(int(v.ToInt())); }},
    {"Row", gcocRowIndex, IsBanded, kPlaces, "", [](TfwGridColumn& c) { return Place(c.RowIndex()); },
        [](TfwGridColumn& c, const Variant& v) { c.SetRowIndex(int(v.ToInt()) - 1); }},
    {"Grouping", gcocGrouping, IsTable, kPlaces, "", [](TfwGridColumn& c) { return Place(c.GroupIndex()); },
        [](TfwGridColumn& c, const Variant& v) { c.SetGroupIndex(int(v.ToInt()) - 1); }},
    {"Sort", gcocSort, IsAny, kChoice, "|Asc|Desc", [](TfwGridColumn& c) { return Variant(SortText(c.GetSortOrder())); },
        [](TfwGridColumn& c, const Variant& v) { c.SetSortOrder(SortFromText(v.ToText())); }},
    {"Order", gcocSort, IsAny, kPlaces, "", [](TfwGridColumn& c) { return Place(c.SortIndex()); }, SetOrder},
    {"Alignment", gcocAlignment, IsAny, kChoice, "Left|Right|Center", Alignment,
        [](TfwGridColumn& c, const Variant& v) {
            const QString text = v.ToText();
            // Any text besides the first two centers, matching what Alignment reports when it
            // finds neither flag.
            c.GetProperties().Alignment = text == "Left" ? HorzAlign::Left : text == "Right" ? HorzAlign::Right : HorzAlign::Center;
        }},
    {"Alignment Vertical", gcocAlignmentVert, IsAny, kChoice, "Top|Bottom|VCenter",
        [](TfwGridColumn& c) {
            const VertAlign align = c.GetProperties().AlignmentVert();
            // The text for centered is VCenter here, as in the choices; a text missing from the
            // choices could not be picked again.
            return Variant(align == VertAlign::Top ? "Top" : align == VertAlign::Bottom ? "Bottom" : "VCenter");
        },
        [](TfwGridColumn& c, const Variant& v) {
            const QString text = v.ToText();
            // VCenter is reached as the remaining case, so it needs no comparison of its own.
            c.GetProperties().AlignmentVert = text == "Bottom" ? VertAlign::Bottom : text == "Top" ? VertAlign::Top : VertAlign::Center;
        }},
    {"Preview", gcocPreview, HasPreview, kCheck, "", [](TfwGridColumn& c) { return Variant(c.View().PreviewColumn() == &c); },
        [](TfwGridColumn& c, const Variant& v) { c.View().SetPreviewColumn(v.ToBool() ? &c : nullptr); }},
    {"Cell Merging", gcocCellMerging, IsTable, kCheck, "", [](TfwGridColumn& c) { return Variant(c.Options.CellMerging()); },
        [](TfwGridColumn& c, const Variant& v) { c.Options.CellMerging = v.ToBool(); }},
};
}

// Brings the Columns page in line with the current view in three steps: which columns have a
// record, which places the combo boxes offer, and then the cells. Works on shown_ as left by the
// previous load, so it can be repeated after each edit.
void TfrmGridConfigForm::LoadColumnsPage()
{
    TfwGridView& page = *page_[Columns];
    // A record keeps its column while columns change places, so that the focus stays on what is being edited.
    std::vector<TfwGridColumn*> wanted;
    // Numbers in use, gathered over all items, also those that get no record. They become the
    // upper ends of the choices below.
    int groups = 0, sorted = 0, rows = 0, places = 0;
    for (int i = 0; i < view_->ItemCount(); ++i) {
        TfwGridColumn& item = view_->Items(i);
        // Hidden columns get no record except in card views. A preview column is listed even when
        // hidden, so that its check can be taken off here.
        if (!item.Hidden() || view_->GetKind() == TfwGridView::Kind::Card || &item == view_->PreviewColumn()) wanted.push_back(&item);
        // Index -1 adds nothing: columns with the group indexes -1, 0 and 1 give 2 groups.
        groups = std::max(groups, item.GroupIndex() + 1);
        sorted = std::max(sorted, item.SortIndex() + 1);
        rows = std::max(rows, item.RowIndex() + 1);
        // Outside banded views the places run through all items, so this ends up as their number.
        places = std::max(places, IsBanded(*view_) ? item.ColIndex() + 1 : i + 1);
    }
    // Compares pointers without following them, so entries from a view shown before simply drop
    // out.
    std::erase_if(shown_, [&](const TfwGridColumn* item) { return std::ranges::find(wanted, item) == wanted.end(); });
    // New columns go to the end. If shown_ holds A, B, C and the view now has C, A, D, the result
    // is A, C, D: A and C keep their relative order.
    for (TfwGridColumn* item : wanted)
        if (std::ranges::find(shown_, item) == shown_.end()) shown_.push_back(item);

    // The cast holds only for columns whose editor is kPlaces, so call it with nothing but the
    // ColumnPlace numbers.
    const auto choices = [&](int column) -> auto& { return static_cast<TfwComboBoxProperties&>(page.Items(column).GetProperties()).Items; };
    // Offers the numbers from 1 to last, on request after an empty entry that takes the column out
    // again.
    const auto offer = [&](int column, bool none, int last) {
        std::vector<ComboItem> items;
        if (none) items.emplace_back("");
        // There can be no more places than columns. With three columns, all grouped, groups + 1 is
        // 4 but the list ends at 3.
        for (int i = 1; i <= std::min(last, view_->ItemCount()); ++i) items.emplace_back(QString::number(i));
        choices(column) = std::move(items);
    };
    std::vector<ComboItem> bands;
    // Numbers follow the band's own index, not its rank among those shown: if the middle one of
    // three was removed, the choices are 1 and 3.
    for (const int band : ShownBands(view_->Bands)) bands.emplace_back(QString::number(band + 1));
    choices(kBandPlace) = std::move(bands);
    offer(kColPlace, false, places);
    offer(kRowPlace, false, rows + 1); // one more opens a new row
    // The extra number lets a column join behind the present groups: with two groups the choices
    // are empty, 1, 2 and 3. The sort order below works alike.
    offer(kGroupPlace, true, groups + 1);
    offer(kOrderPlace, true, sorted + 1);

    // Makes room before the cells are written. Record numbers are positions in shown_, which
    // Edited relies on to find the column again.
    page.DataController.SetRecordCount(int(shown_.size()));
    for (int column = 0; column < int(std::size(kColumnSettings)); ++column) {
        const ColumnSetting& setting = kColumnSettings[column];
        // The test for a negative option comes first, since -1 is no bit number that a set could
        // be asked for.
        page.Items(column).SetVisible(setting.fits(*view_) && (setting.option < 0 || HasOption(Columns, setting.option)));
        // Cells are filled even if the column is not offered. The page is sorted by Band, Col and
        // Row, and Col is hidden by default, so its values are needed all the same.
        for (size_t record = 0; record < shown_.size(); ++record)
            page.DataController.SetValue(
                int(record), page.Items(column).Data(), setting.fits(*view_) ? setting.get(*shown_[record]) : Variant());
    }
}

// Settings of the whole view

struct GridConfigSetting {
    using Form = TfrmGridConfigForm;
    // An empty caption makes a spacer row, and LoadSettingsPage also takes it as the end of a
    // group.
    const char* caption;
    // A value of the option enum that belongs to the page, or kBlank.
    int option;
    bool (*fits)(const TfwGridView&);
    const char* path; // "%" is the diagram shown; behind ":" a switch in a set of them; nullptr: a heading
    // Rows that stop after the path are check boxes.
    const char* editor = kCheck;
    // Get and Set recognise kSorting and kFooters by address, so pass those constants themselves
    // and not a literal with the same text.
    const char* choices = "";

    static std::span<const GridConfigSetting> Of(int page);
    static Variant Get(const GridConfigSetting& setting, TfwGridView& view);
    static void Set(const GridConfigSetting& setting, TfwGridView& view, const Variant& value);
    // For a chart showing bars, "%.Legend.Border" becomes "DiagramBar.Legend.Border", otherwise
    // "DiagramColumn.Legend.Border". It is worked out at each read and write, so a row follows the
    // diagram when that is switched. Headings have no path and must not get here.
    static QString PathIn(const GridConfigSetting& setting, const TfwGridView& view)
    {
        const auto* chart = dynamic_cast<const TfwGridChartView*>(&view);
        return QString(setting.path).replace("%", chart && chart->ActiveDiagram() == ChartKind::Bar ? "DiagramBar" : "DiagramColumn");
    }
};

namespace {
using Setting = GridConfigSetting;
constexpr int kBlank = -1; // shown when any of the rows since the last blank is
// These texts are stored as they are, without translation in Set, so each must be a name that its
// property accepts.
constexpr const char kAligns[] = "Center|Default|End|Start", kBorders[] = "Default|None|Single", kTicks[] = "Cross|Inside|None|Outside",
                     kOrientations[] = "Default|Horizontal|Vertical", kPositions[] = "Bottom|Default|Left|None|Right|Top";
// Wording for the user only: Get and Set translate it from and to the stored values.
constexpr const char kSorting[] = "|Asc|Desc", kFooters[] = "Invisible|Always Visible|Visible When Expanded";
// A mark and not a property path: Get and Set compare the address and go to the view's preview
// methods before any lookup.
constexpr const char kPreview[] = "Preview";

// Several rows can share one set behind the colon, such as the two for DataController.Options;
// each changes just its own name in it.
const Setting kDataSettings[] = {
    {"Gridmode", gcodGridMode, IsBoundTable, "DataController.DataModeController.GridMode"},
    {"Filter Case Insensitive", gcodFilterCaseInsensitive, IsAny, "DataController.Filter.Options:fcoCaseInsensitive"},
    {"Smart Refresh", gcodSmartRefresh, IsBoundTable, "DataController.DataModeController.SmartRefresh"},
    {"Ansi Sort", gcodAnsiSort, IsAny, "DataController.Options:dcoAnsiSort"},
    {"Sort Case Insensitve", gcodSortCaseInsensitive, IsAny, "DataController.Options:dcoCaseInsensitive"},
    {"Summary NULL Ignore", gcodSummaryNullIgnore, IsAny, "DataController.Summary.Options:soNullIgnore"},
    {"Summary Selected Records Only", gcodSummarySelectedRecordsOnly, IsAny, "DataController.Summary.Options:soSelectedRecords"},
};
// The first spacer depends on gcooGroupBox, not on the rows above it as the kBlank one does.
const Setting kOtherSettings[] = {
    {"GroupBox", gcooGroupBox, IsTable, "OptionsView.GroupByBox"},
    {"Footer", gcooFooter, IsTable, "OptionsView.Footer"},
    {"Group Footer", gcooGroupFooter, IsTable, "OptionsView.GroupFooters", kChoice, kFooters},
    {"", gcooGroupBox, IsTable, nullptr},
    {"New Item Row", gcooNewItem, IsTable, "OptionsView.NewItemRow"},
    {"Band Header", gcooBandHeader, IsBanded, "OptionsView.BandHeaders"},
    {"Header", gcooHeader, IsTable, "OptionsView.Header"},
    {"", kBlank, IsTable, nullptr},
    {"Cell Auto Height", gcooCellAutoHeight, IsNoChart, "OptionsView.CellAutoHeight"},
    {"Cell Text Max Line Count", gcooCellTextMaxLineCount, IsNoChart, "OptionsView.CellTextMaxLineCount", kNumber},
    {"Cell End Ellipse", gcooCellEndEllipse, IsNoChart, "OptionsView.CellEndEllipsis"},
    {"Column Autowidth", gcooColumnAutoWidth, IsTable, "OptionsView.ColumnAutoWidth"},
    {"Preview", gcooPreview, IsTable, kPreview},
    {"Card Width", gcooCardWidth, IsCard, "OptionsView.CardWidth", kNumber},
    {"Multiselect", gcooMultiSelect, IsNoChart, "OptionsSelection.MultiSelect"},
    {"Indicator", gcooIndicator, IsTable, "OptionsView.Indicator"},
};
// Of these, Cell Hints alone is offered unless the caller asks for more.
const Setting kBehaviorSettings[] = {
    {"Always Show Editor", gcovAlwaysShowEditor, IsAny, "OptionsBehavior.AlwaysShowEditor"},
    {"Best-Fit Max Recordcount", gcovBestFitMaxRecordCount, IsTable, "OptionsBehavior.BestFitMaxRecordCount", kNumber},
    {"Cell Hints", gcovCellHints, IsAny, "OptionsBehavior.CellHints"},
    {"Expand Master Row On DblClick", gcovExpandMasterRowOnDblClick, IsTable, "OptionsBehavior.ExpandMasterRowOnDblClick"},
    {"Focus Cell On Cycle", gcovFocusCellOnCycle, IsTable, "OptionsBehavior.FocusCellOnCycle"},
    {"Focus Cell On Tab", gcovFocusCellOnTab, IsAny, "OptionsBehavior.FocusCellOnTab"},
    {"Focus First Cell On New Record", gcovFocusFirstCellOnNewRecord, IsAny, "OptionsBehavior.FocusFirstCellOnNewRecord"},
    {"Goto Next Cell On Enter", gcovGotoNextCellOnEnter, IsAny, "OptionsBehavior.GoToNextCellOnEnter"},
    {"Immediate Editor", gcovImmediateEditor, IsAny, "OptionsBehavior.ImmediateEditor"},
    {"Incremental Search", gcovIncSearch, IsAny, "OptionsBehavior.IncSearch"},
    {"Navigator Hints", gcovNavigatorHints, IsAny, "OptionsBehavior.NavigatorHints"},
    {"Pull Focusing", gcovPullFocusing, IsTable, "OptionsBehavior.PullFocusing"},
};
// The spacers split the rows into general settings, moving about, editing, and bookmarks with the
// filter.
const Setting kNavigatorSettings[] = {
    {"Visible", gconVisible, IsAny, "OptionsView.Navigator"},
    {"Offset", gconNavigatorOffset, IsAny, "OptionsView.NavigatorOffset", kNumber},
    {"Confirm Delete", gconConfirmDelete, IsAny, "NavigatorButtons.ConfirmDelete"},
    {"", kBlank, IsAny, nullptr},
    {"First Button", gconFirstVisible, IsAny, "NavigatorButtons.First.Visible"},
    {"Prior Page Button", gconPriorPageVisible, IsAny, "NavigatorButtons.PriorPage.Visible"},
    {"Prior Button", gconPriorVisible, IsAny, "NavigatorButtons.Prior.Visible"},
    {"Next Button", gconNextVisible, IsAny, "NavigatorButtons.Next.Visible"},
    {"Next Page Button", gconNextPageVisible, IsAny, "NavigatorButtons.NextPage.Visible"},
    {"Refresh Button", gconRefreshVisible, IsAny, "NavigatorButtons.Refresh.Visible"},
    {"Last Button", gconLastVisible, IsAny, "NavigatorButtons.Last.Visible"},
    {"", kBlank, IsAny, nullptr},
    {"Insert Button", gconInsertVisible, IsAny, "NavigatorButtons.Insert.Visible"},
    {"Edit Button", gconEditVisible, IsAny, "NavigatorButtons.Edit.Visible"},
    {"Delete Button", gconDeleteVisible, IsAny, "NavigatorButtons.Delete.Visible"},
    {"Post Button", gconPostVisible, IsAny, "NavigatorButtons.Post.Visible"},
    {"Cancel Button", gconCancelVisible, IsAny, "NavigatorButtons.Cancel.Visible"},
    {"", kBlank, IsAny, nullptr},
    {"Save Bookmark Button", gconSaveBookmarkVisible, IsAny, "NavigatorButtons.SaveBookmark.Visible"},
    {"Goto Bookmark Button", gconGotoBookmarkVisible, IsAny, "NavigatorButtons.GotoBookmark.Visible"},
    {"Filter Button", gconFilterVisible, IsAny, "NavigatorButtons.Filter.Visible"},
};
// A heading carries the same option as the rows under it, so a section comes and goes as a whole.
// Captions repeat between sections; the path is what tells the rows apart.
const Setting kChartSettings[] = {
    {"Categories", gcotCategory, IsAny, nullptr},
    {"Sort Order", gcotCategory, IsAny, "Categories.SortOrder", kChoice, kSorting},
    {"Diagram Axis Category", gcotDiagramAxisCategory, IsAny, nullptr},
    {"Categories in reverse order", gcotDiagramAxisCategory, IsAny, "%.AxisCategory.CategoriesInReverseOrder"},
    {"Grid lines", gcotDiagramAxisCategory, IsAny, "%.AxisCategory.GridLines"},
    {"Tick mark kind", gcotDiagramAxisCategory, IsAny, "%.AxisCategory.TickMarkKind", kChoice, kTicks},
    {"Tick mark labels", gcotDiagramAxisCategory, IsAny, "%.AxisCategory.TickMarkLabels"},
    {"Tittle Alignment", gcotDiagramAxisCategory, IsAny, "%.AxisCategory.TitleAlignment", kChoice, kAligns},
    {"Value axis as max category", gcotDiagramAxisCategory, IsAny, "%.AxisCategory.ValueAxisAtMaxCategory"},
    {"Value axis between categories", gcotDiagramAxisCategory, IsAny, "%.AxisCategory.ValueAxisBetweenCategories"},
    {"Axis Category Visible", gcotDiagramAxisCategory, IsAny, "%.AxisCategory.Visible"},
    {"Diagram Axis Values", gcotDiagramAxisValues, IsAny, nullptr},
    {"Grid lines", gcotDiagramAxisValues, IsAny, "%.AxisValue.GridLines"},
    {"Tick mark kind", gcotDiagramAxisValues, IsAny, "%.AxisValue.TickMarkKind", kChoice, kTicks},
    {"Tick mark label format", gcotDiagramAxisValues, IsAny, "%.AxisValue.TickMarkLabelFormat", kTextLine},
    {"Tick mark labels", gcotDiagramAxisValues, IsAny, "%.AxisValue.TickMarkLabels"},
    {"Tittle align", gcotDiagramAxisValues, IsAny, "%.AxisValue.TitleAlignment", kChoice, kAligns},
    {"Axis Values Visible", gcotDiagramAxisValues, IsAny, "%.AxisValue.Visible"},
    {"Diagram Legend", gcotDiagramLegend, IsAny, nullptr},
    {"Alignment", gcotDiagramLegend, IsAny, "%.Legend.Alignment", kChoice, kAligns},
    {"Border", gcotDiagramLegend, IsAny, "%.Legend.Border", kChoice, kBorders},
    {"Key border", gcotDiagramLegend, IsAny, "%.Legend.KeyBorder", kChoice, kBorders},
    {"Orientation", gcotDiagramLegend, IsAny, "%.Legend.Orientation", kChoice, kOrientations},
    {"Position", gcotDiagramLegend, IsAny, "%.Legend.Position", kChoice, kPositions},
    {"Diagram Values", gcotDiagramValues, IsAny, nullptr},
    {"Border Width", gcotDiagramValues, IsAny, "%.Values.BorderWidth", kNumber},
    {"Caption position", gcotDiagramValues, IsAny, "%.Values.CaptionPosition", kChoice, "Center|InsideBase|InsideEnd|None|OutsideEnd"},
    {"Vary colors by category", gcotDiagramValues, IsAny, "%.Values.VaryColorsByCategory"},
    {"Chart Legend", gcotLegend, IsAny, nullptr},
    {"Alignment", gcotLegend, IsAny, "Legend.Alignment", kChoice, kAligns},
    {"Border", gcotLegend, IsAny, "Legend.Border", kChoice, kBorders},
    {"Key border", gcotLegend, IsAny, "Legend.KeyBorder", kChoice, kBorders},
    {"Orientation", gcotLegend, IsAny, "Legend.Orientation", kChoice, kOrientations},
    {"Position", gcotLegend, IsAny, "Legend.Position", kChoice, kPositions},
    {"Chart Tittle", gcotTittle, IsAny, nullptr},
    {"Alignment", gcotTittle, IsAny, "Title.Alignment", kChoice, kAligns},
    {"Position", gcotTittle, IsAny, "Title.Position", kChoice, kPositions},
};
}

// The spans point at tables that live as long as the program, which lets LoadSettingsPage keep
// references to single rows in its callbacks.
std::span<const GridConfigSetting> GridConfigSetting::Of(int page)
{
    switch (page) {
    case Form::Data: return kDataSettings;
    case Form::Other: return kOtherSettings;
    case Form::Behavior: return kBehaviorSettings;
    case Form::Navigator: return kNavigatorSettings;
    // Stands for the Chart page, but any page without a list of settings would land here as well.
    default: return kChartSettings;
    }
}

// Reads a setting in the form its editor shows. The special cases must mirror those in Set, or a
// cell would show something other than what was picked.
Variant GridConfigSetting::Get(const GridConfigSetting& setting, TfwGridView& view)
{
    if (setting.path == kPreview) return view.PreviewVisible();
    const QString path = PathIn(setting, view);
    // The part before the colon names the property; without a colon that is the whole path.
    const NamedProperty* property = view.Find(path.section(':', 0, 0));
    // A view without such a property shows an empty cell.
    if (!property) return {};
    const Variant value = property->Get();
    // A set reads like "[dcoAnsiSort,dcoCaseInsensitive]". Without its brackets it is split at the
    // commas and searched for the whole name, so a name that is part of a longer one does not
    // match.
    if (path.contains(':')) return value.ToText().remove('[').remove(']').split(',').contains(path.section(':', 1));
    // The position in kSortOrderNames is taken as the value of the enum, so both must have the
    // same order. A negative result of the search counts as entry 0.
    if (setting.choices == kSorting) return SortText(SortOrder(std::max(0, FindEnumName(kSortOrderNames, value.ToText()))));
    if (setting.choices != kFooters) return value;
    // Read from the typed option, as the wording for the user differs from the stored names.
    const GroupFooters footers = view.OptionsView.GroupFooters();
    return footers == GroupFooters::Invisible    ? "Invisible"
        : footers == GroupFooters::AlwaysVisible ? "Always Visible"
                                                 : "Visible When Expanded";
}

// Counterpart of Get: turns the edited value back into what the property stores.
void GridConfigSetting::Set(const GridConfigSetting& setting, TfwGridView& view, const Variant& value)
{
    if (setting.path == kPreview) return view.SetPreviewVisible(value.ToBool());
    const QString path = PathIn(setting, view), text = value.ToText();
    NamedProperty* property = view.Find(path.section(':', 0, 0));
    // Without such a property the edit is dropped.
    if (!property) return;
    if (path.contains(':')) {
        const QString name = path.section(':', 1);
        // Skipping empty parts matters for an empty set: "[]" must give no names, not one empty
        // name that would be written back.
        QStringList names = property->Get().ToText().remove('[').remove(']').split(',', Qt::SkipEmptyParts);
        // Taken out first in either case, so ticking a switch that is already on does not list it
        // twice.
        names.removeAll(name);
        if (value.ToBool()) names.push_back(name);
        // The set goes back without brackets: ticking dcoCaseInsensitive where "[dcoAnsiSort]" was
        // stored writes "dcoAnsiSort,dcoCaseInsensitive".
        property->Set(names.join(','));
    } else if (setting.choices == kSorting) {
        // "Asc" goes through SortOrder::Ascending to the stored name at that position; an empty
        // choice goes through SortOrder::None.
        property->Set(kSortOrderNames[int(SortFromText(text))]);
    } else if (setting.choices == kFooters) {
        view.OptionsView.GroupFooters = text == "Invisible" ? GroupFooters::Invisible
            : text == "Always Visible"                      ? GroupFooters::AlwaysVisible
                                                            : GroupFooters::VisibleWhenExpanded;
    } else {
        property->Set(value);
    }
}

// Picks the rows of the table that fit the view and are offered, and gives each real setting an
// editor and callbacks. It has to run again when another view is chosen, as the selection of rows
// is made for the present one.
void TfrmGridConfigForm::LoadSettingsPage(Page page)
{
    std::vector<SettingRow> rows;
    bool anyAbove = false;
    for (const GridConfigSetting& setting : GridConfigSetting::Of(page)) {
        const bool isBlank = setting.option == kBlank;
        // A spacer asks for rows above it instead of an option. Charts get no rows on the Other
        // page.
        const bool shown =
            setting.fits(*view_) && (isBlank ? anyAbove : HasOption(page, setting.option)) && (page != Other || IsNoChart(*view_));
        // An empty caption resets this, so two spacers do not meet. If only Visible and Edit
        // Button are offered on the Navigator page, a spacer follows Visible, but the next one is
        // left out because no row came between.
        anyAbove = *setting.caption && (anyAbove || shown);
        if (!shown) continue;
        SettingRow& row = rows.emplace_back(SettingRow{SettingText(QString::fromUtf8(setting.caption))});
        // Headings and spacers stop here, with no editor and nothing to read or write.
        if (!setting.path) continue;
        row.editor = settings_[page]->EditorFor(setting.editor, setting.choices);
        // The row is held by reference, which its static table allows, while view_ is read through
        // this at each call, so it must be set whenever the list asks for a value.
        row.get = [&setting, this] { return GridConfigSetting::Get(setting, *view_); };
        row.set = [&setting, this](const Variant& value) { GridConfigSetting::Set(setting, *view_, value); };
    }
    settings_[page]->Show(std::move(rows));
}

// Builds the empty pages once; the Load methods fill them for a view. Editing takes two ways: the
// first three pages report to Edited, the lists of settings write through their rows' own
// callbacks.
void TfrmGridConfigForm::MakePages()
{
    const auto makeTable = [this](Page page, const char* caption) -> TfwGridView& {
        TfwGridView& view = pages_.AddView("TfwGridBandedTableView", caption);
        view.Level()->Caption = SettingText(caption);
        view.OptionsView.BandHeaders = false;
        view.OptionsCustomize.ColumnGrouping = false;
        // Kept under the page's number, by which the Load methods and Edited find it.
        page_[page] = &view;
        return view;
    };
    TfwGridView& bands = makeTable(Bands, "Bands");
    // Edited hands EditBand the column's index, so the order of these AddItem calls is part of how
    // an edit is understood.
    AddItem(bands, "Index", kNumber).Options.Editing = false;
    AddItem(bands, "Caption", kTextLine).Width = 220;
    AddItem(bands, "Fixed Kind", kChoice, {"Left", "Right", "None"}).Width = 90;
    AddItem(bands, "Visible", kCheck);
    AddItem(bands, "Band", kPlaces);
    bands.OnFocusedRecordChanged = [this](TfwGridView&) { UpdateBandButtons(); };

    TfwGridView& columns = makeTable(Columns, "Columns");
    // Adds the page's columns in table order, which makes Index() usable as an index into
    // kColumnSettings.
    for (const ColumnSetting& setting : kColumnSettings)
        AddItem(columns, setting.caption, setting.editor, QString(setting.choices).split('|'));
    // Makes room for the caption and a margin of 24. The first column holds names, so its width is
    // set afterwards and replaces this one.
    for (int i = 0; i < columns.ItemCount(); ++i) columns.Items(i).Width = fontMetrics().horizontalAdvance(columns.Items(i).Caption()) + 24;
    columns.Items(0).Width = 170;
    // The name is needed to tell the records apart, so it is shown in any case; the option only
    // decides whether it can be edited.
    columns.Items(0).Options.Editing = HasOption(Columns, gcocCaption);
    // Records follow the places of the columns they stand for, although shown_ itself keeps its
    // order when columns move.
    for (const int column : {kBandPlace, kColPlace, kRowPlace}) columns.Items(column).SetSortOrder(SortOrder::Ascending);

    TfwGridView& series = makeTable(Series, "Series");
    TfwGridColumn& name = AddItem(series, "Serie", kTextLine);
    // Names the record only; the columns after it are what can be changed.
    name.Options.Editing = false;
    name.Width = 200;
    AddItem(series, "Sort", kChoice, {"", "Asc", "Desc"});
    AddItem(series, "Value Caption Format", kTextLine).Width = 150;
    AddItem(series, "Visible", kCheck);

    for (const auto& [page, caption] : {std::pair(Data, "Data Options"), std::pair(Chart, "Chart Options"),
             std::pair(Other, "Other Options"), std::pair(Behavior, "Behavior"), std::pair(Navigator, "Navigator")}) {
        page_[page] = &pages_.AddView("TfwGridTableView", caption);
        page_[page]->Level()->Caption = SettingText(caption);
        // Works on the view just made, so that has to exist first.
        settings_[page] = std::make_unique<SettingsList>(*page_[page]);
        // A setting here can alter other pages: switching Preview on, for instance, makes the
        // Preview column fit on the Columns page.
        settings_[page]->OnEdited = [this] { RefreshPages(); };
    }
    for (const Page page : {Bands, Columns, Series}) {
        page_[page]->OptionsBehavior.GoToNextCellOnEnter = true;
        // The page is captured by value, since the loop variable is gone by the time an edit
        // arrives.
        page_[page]->OnEditValueChanged = [this, page](TfwGridView&, TfwGridColumn& item) { Edited(page, item); };
    }
}

// Writes one edited value into the view that is configured, and shows everything that follows from it.
void TfrmGridConfigForm::Edited(Page page, TfwGridColumn& item)
{
    // Loading writes cells too, and taking that for edits would write values back into the view
    // halfway through.
    if (!ready_ || !view_) return;
    const TfwGridDataController& data = page_[page]->DataController;
    // The event names the column only, so the record is taken from the focus. Without a focused
    // one there is nothing to write to.
    const int record = data.FocusedRecord();
    if (record < 0) return;
    const Variant value = data.Value(record, item.Data());
    switch (page) {
    case Bands: EditBand(item.Index(), value); break;
    // The page's column picks the setting and the record picks the grid column, both by position,
    // so shown_ must still be as it was when the page was loaded.
    case Columns: kColumnSettings[item.Index()].set(*shown_[size_t(record)], value); break;
    case Series: EditSeries(item.Index(), value); break;
    default: return;
    }
    // Shows what was accepted, not what was typed: a width of 0 comes back as 1. Other records may
    // change as well, for instance when a column takes over a place in the sort order.
    RefreshPages();
}
