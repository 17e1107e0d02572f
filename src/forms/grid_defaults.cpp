// All grids of the program look and behave alike.
#include "core/ds.h"
#include "forms/forms_impl.h"
#include "forms/list_control.h"
#include <QScopedValueRollback>

namespace {

constexpr char kRowStyle[] = "FS__"; // a field that holds the style of the row; with a field's name behind it, that of its cell
constexpr char kStrongStyle[] = "FS__IgnoreColumnStyles__"; // wins over both

void SetCommon(TfwGridView& view)
{
    view.OptionsCustomize.ColumnFiltering = false;
    view.OptionsCustomize.ColumnSorting = true;
    GridOptionsBehavior& behavior = view.OptionsBehavior;
    for (Property<bool>* off : {&view.OptionsData.Deleting, &view.OptionsData.Inserting, &view.OptionsData.Appending}) *off = false;
    for (Property<bool>* on : {&behavior.FocusCellOnTab, &behavior.FocusCellOnCycle, &behavior.GoToNextCellOnEnter, &behavior.CellHints})
        *on = true;
    view.OptionsSelection.InvertSelect = true;
    view.OptionsSelection.HideFocusRect = true;
    view.OptionsView.GridLines = view.GetKind() == TfwGridView::Kind::Card ? GridLines::None : GridLines::Both;
    view.DataController.AnsiSort = true;
    for (int i = 0; i < view.ItemCount(); ++i)
        if (view.Items(i).FieldName().startsWith(QLatin1StringView(kRowStyle))) view.Items(i).SetHidden(true);
}

void SetForEditing(TfwGridView& view)
{
    view.OptionsBehavior.AlwaysShowEditor = false;
    view.OptionsBehavior.FocusFirstCellOnNewRecord = true;
    view.OptionsView.ShowEditButtons = ShowEditButtons::ForFocusedRecord;
}

void SetForBrowsing(TfwGridView& view)
{
    view.OptionsData.Editing = false;
    view.OptionsBehavior.IncSearch = true;
    view.OptionsSelection.MultiSelect = true;
    view.OptionsSelection.HideSelection = false;
    for (int i = 0; i < view.ItemCount(); ++i) view.Items(i).Options.SortByDisplayText = true;
}

// An incremental load brings the rows in the order of the database.
void SortInDatabase(TfwGridView& view)
{
    IfwDEO* const engine = GetDEOIntf(view.DataController.GetDataSet(), true);
    static bool sorting = false; // taking a column out again tells of another order
    if (!view.DataController.GridMode || !engine || sorting) return;
    const QScopedValueRollback guard(sorting, true);
    const CursorGuard cursor;
    for (;;) {
        IfwSQL& sql = engine->GetSQLIntf();
        sql.ClearOrder();
        const std::vector<GridDataColumn*> columns = view.DataController.SortedColumns();
        for (const GridDataColumn* column : columns)
            sql.AddOrderField(column->FieldName(),
                column->GetSortOrder() == SortOrder::Descending ? SortDirection::Descending : SortDirection::Ascending);
        try {
            if (engine->Active()) engine->Reopen(true);
            return;
        } catch (const Error& error) {
            FwMessageDlg(error.Text(), DialogType::Information);
            if (columns.empty()) return;
            view.DataController.SetSortOrder(*columns.back(), SortOrder::None); // that one can't be sorted by
        }
    }
}

template <typename Set> void SetUp(QWidget& control, const Set& set)
{
    auto* const grid = dynamic_cast<TfwGrid*>(&control);
    if (!grid) return;
    for (TfwGridView* view : grid->Views()) {
        SetCommon(*view);
        set(*view);
        if (!view->OnSortingChanged) view->OnSortingChanged = SortInDatabase;
        GetForms()->HookContentStyles(*view);
    }
}

}

void TfwFormsImpl::SetupEditGrid(QWidget& grid) { SetUp(grid, SetForEditing); }
void TfwFormsImpl::SetupBrowseGrid(QWidget& grid) { SetUp(grid, SetForBrowsing); }
void TfwFormsImpl::ApplyGridDefaults(QWidget& grid)
{
    SetUp(grid, [](TfwGridView&) {});
}

void TfwFormsImpl::HookContentStyles(TfwGridView& view)
{
    if (view.Styles.OnGetContentStyle) return;
    view.Styles.OnGetContentStyle = [this](TfwGridView& shown, int record, TfwGridColumn* column) -> const TfwStyle* {
        const DataSet* const dataSet = shown.DataController.GetDataSet();
        const TfwStyle* style = nullptr;
        const auto use = [&](const QString& name) {
            const Field* const field = dataSet->FindField(name);
            if (!field) return;
            if (const Variant& code = dataSet->ValueAt(record, field->Index()); !code.IsNull())
                if (const TfwStyle* known = catalog_.GetStyle(code.ToText())) style = known;
        };
        if (!dataSet || !dataSet->Active() || record < 0) return nullptr;
        use(kRowStyle);
        if (column && !column->FieldName().isEmpty()) use(kRowStyle + column->FieldName());
        use(kStrongStyle);
        return style;
    };
}
