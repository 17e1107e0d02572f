#include "forms/stored_settings.h"
#include "controls/grid_view.h"

namespace {

const QStringList kEveryView{"DataController.DataModeController.SmartRefresh", "DataController.DataModeController.SyncMode",
    "DataController.Options", "DataController.Summary.Options"};

const QStringList kTable{"OptionsCustomize.ColumnFiltering", "OptionsCustomize.ColumnGrouping", "OptionsCustomize.ColumnHiding",
    "OptionsCustomize.ColumnMoving", "OptionsCustomize.ColumnSorting", "OptionsCustomize.GroupBySorting", "OptionsCustomize.GroupRowSizing",
    "OptionsSelection.CellMultiSelect", "OptionsSelection.CellSelect", "OptionsSelection.MultiSelect", "OptionsView.BandHeaders",
    "OptionsView.CellAutoHeight", "OptionsView.Footer", "OptionsView.GroupByBox", "OptionsView.GroupFooters", "OptionsView.GroupRowStyle",
    "OptionsView.Header", "OptionsView.Indicator", "OptionsView.ShowEditButtons"};

const QStringList kCards{"LayoutDirection", "OptionsCustomize.CardExpanding", "OptionsCustomize.CardSizing",
    "OptionsCustomize.RowFiltering", "OptionsCustomize.RowMoving", "OptionsView.CardExpandButtonAlignment", "OptionsView.CardWidth",
    "OptionsView.CellAutoHeight", "OptionsView.CellTextMaxLineCount", "OptionsView.EmptyRows"};

const QStringList kChart{"Categories.SortOrder", "DiagramBar", "DiagramColumn", "Legend", "Title.Alignment", "Title.Position"};

const QStringList kColumn{"Tag", "FooterAlignmentHorz", "HeaderAlignmentHorz", "HeaderAlignmentVert", "Options.Focusing",
    "Options.IncSearch", "Options.ShowEditButtons", "Options.CellMerging", "Options.Grouping", "Options.HorzSizing", "Options.Moving",
    "Options.SortByDisplayText", "Options.Sorting", "SortOrder", "Width", "Visible", "Properties.Alignment.Horz", "Summary.FooterKind",
    "Summary.GroupFooterKind"};

const QStringList kFormat{"Summary.FooterFormat", "Summary.GroupFooterFormat", "Properties.EditMask", "Properties.ShowTime",
    "Properties.InputKind", "Properties.Kind", "Properties.DisplayFormat", "Properties.UseTimeFormatWhenUnfocused", "Properties.NullStyle",
    "Properties.ValueChecked", "Properties.ValueUnchecked"};

const QStringList kProgress{"Properties.Max", "Properties.OverloadValue", "Properties.ShowOverload", "Properties.ShowTextStyle"};

const QStringList kTree{"DataController.Options", "OptionsBehavior.AlwaysShowEditor", "OptionsBehavior.ImmediateEditor", "OptionsCustomize",
    "OptionsSelection.CellSelect", "OptionsSelection.MultiSelect", "OptionsView.BandHeaders", "OptionsView.Footer", "OptionsView.Header",
    "OptionsView.Indicator", "OptionsView.ShowEditButtons"};

const QStringList kTreeColumn{"Caption", "Options", "SortOrder", "Visible", "Width", "Properties.Alignment.Horz", "Summary.FooterKind"};

const QStringList kTreeFormat{"Summary.FooterFormat", "Properties.EditMask", "Properties.ShowTime", "Properties.InputKind",
    "Properties.Kind", "Properties.DisplayFormat"};

const QStringList kPivot{
    "Groups", "OptionsCustomize", "OptionsData.AnsiSort", "OptionsData.SummaryNullIgnore", "OptionsDataField", "OptionsView"};

const QStringList kPivotField{"AllowedAreas", "Area", "CustomTotals", "DisplayFormat", "GroupExpanded", "GroupInterval",
    "GroupIntervalRange", "Hidden", "SortBySummaryInfo", "SortOrder", "SummaryType", "SummaryVariation", "TopValueCount",
    "TopValueShowOthers", "TotalsVisibility", "Visible", "Width"};

}

QStringList StoredViewSettings(const TfwGridView& view)
{
    switch (view.GetKind()) {
    case TfwGridView::Kind::Card: return kEveryView + kCards;
    case TfwGridView::Kind::Chart: return kEveryView + kChart;
    default: return kEveryView + kTable;
    }
}

QStringList StoredColumnSettings(bool ownEditor) { return kColumn + (ownEditor ? kFormat : QStringList()) + kProgress; }
QStringList StoredTreeSettings() { return kTree; }
QStringList StoredTreeColumnSettings(bool ownEditor) { return kTreeColumn + (ownEditor ? kTreeFormat : QStringList()); }
QStringList StoredSeriesSettings() { return {"DisplayText", "SortOrder", "ValueCaptionFormat", "Visible"}; }
QStringList StoredPivotSettings() { return kPivot; }
QStringList StoredPivotFieldSettings() { return kPivotField; }
