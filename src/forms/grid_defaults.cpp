// All grids of the program look and behave alike.
#include "core/ds.h"
#include "forms/forms_impl.h"
#include "forms/list_control.h"
#include "shell/guard.h"
#include <QScopedValueRollback>

namespace {

constexpr char kRowStyle[] = "FS__"; // a field that holds the style of the row; with a field's name behind it, that of its cell
constexpr char kStrongStyle[] = "FS__IgnoreColumnStyles__"; // wins over both

// The prefix covers all three kinds: the row's field, those of cells such as FS__Price, and the
// strong one. Hidden as well as invisible.
void HideStyleColumns(TfwGridView& view)
{
    for (int i = 0; i < view.ItemCount(); ++i)
        if (view.Items(i).FieldName().startsWith(QLatin1StringView(kRowStyle), Qt::CaseInsensitive)) {
            view.Items(i).SetVisible(false);
            view.Items(i).SetHidden(true);
        }
}

// For tables and cards, whatever their use. Runs before SetForEditing or SetForBrowsing, which add
// to it, and leaves Editing alone, so a grid set up as Own keeps its choice.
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
    // Set per column, so the columns have to exist by now.
    for (int i = 0; i < view.ItemCount(); ++i) view.Items(i).Options.SortByDisplayText = true;
}

// Trees keep more of their own ways.
void SetUpTree(TfwGridView& view, bool browsing)
{
    view.OptionsView.GridLines = GridLines::Both;
    view.DataController.AnsiSort = true;
    view.OptionsBehavior.FocusFirstCellOnNewRecord = !browsing;
    // A tree for editing keeps its own values for what follows.
    if (!browsing) return;
    view.OptionsData.Editing = false;
    view.OptionsBehavior.IncSearch = true;
    view.OptionsBehavior.CellHints = true;
    view.DataController.SummaryNullIgnore = true;
}

// Nothing that was typed may go with the rows that are read again.
bool PostEdited(TfwGridView& view, DataSet& dataSet)
{
    // Starts as false, so an error on the way counts as not posted.
    bool posted = false;
    // The text in the open editor goes to the data set first; posting before that would leave it
    // out.
    Guarded([&] { posted = (!view.Site() || view.Site()->HandOverInput()) && (!dataSet.IsEditing() || dataSet.Post()); });
    return posted;
}

// Replaces the order of the query with the sorted columns, the first of them as the leading key.
void TellOrder(IfwSQL& sql, const TfwGridView& view)
{
    sql.ClearOrder();
    for (const GridDataColumn* column : view.DataController.SortedColumns())
        sql.AddOrderField(
            column->FieldName(), column->GetSortOrder() == SortOrder::Descending ? SortDirection::Descending : SortDirection::Ascending);
}

// An incremental load brings the rows in the order of the database.
void SortInDatabase(TfwGridView& view)
{
    IfwDEO* const engine = GetDEOIntf(view.DataController.GetDataSet(), true);
    static bool sorting = false; // taking a column out again tells of another order
    // Outside GridMode, or without an engine behind the data, the query is left alone.
    if (!view.DataController.GridMode || !engine || sorting) return;
    const QScopedValueRollback guard(sorting, true);
    TellOrder(engine->GetSQLIntf(), view);
    if (!engine->Active() || !PostEdited(view, *engine)) return; // the next time that it is read
    // Taken while the rows are still open, for use after a failed attempt.
    const auto mark = engine->GetMark();
    // Each failure takes out the last sorted column and tries again: A, B, C, then A, B, then A,
    // then no order at all. If that fails too, no column is left and the loop ends.
    for (;;) {
        try {
            // A failed attempt leaves the engine closed, with no current row to start from. The
            // mark then leads back to the row of before.
            const bool failedBefore = !engine->Active();
            engine->Reopen(true);
            if (failedBefore) engine->GotoMark(mark);
            return;
        } catch (const Error& error) {
            FwMessageDlg(error.Text(), DialogType::Information);
        }
        const std::vector<GridDataColumn*> columns = view.DataController.SortedColumns();
        if (columns.empty()) return;
        view.DataController.SetSortOrder(*columns.back(), SortOrder::None); // that one can't be sorted by
        TellOrder(engine->GetSQLIntf(), view);
    }
}

// Selecting all means every row of the query, not those that came so far.
void LoadAllRows(TfwGridTableController& controller)
{
    Guarded([&] {
        if (IfwDEO* const engine = GetDEOIntf(controller.View().DataController.GetDataSet(), true)) engine->FetchMore(true);
    });
}

enum class Use { Edit, Browse, Own };

// A control for which MakeListControl gives no list has no views, and nothing happens. Own stands
// for the common part alone.
void SetUp(QWidget& control, Use use)
{
    const std::unique_ptr<ListControl> list = MakeListControl(&control);
    for (TfwGridView* view : list ? list->GetViews() : std::vector<TfwGridView*>()) {
        HideStyleColumns(*view);
        GetForms()->HookContentStyles(*view);
        if (list->IsTree()) {
            // A tree set up as Own gets just the hidden style columns and the content styles. No
            // tree gets the sorting and select-all hooks below.
            if (use != Use::Own) SetUpTree(*view, use == Use::Browse);
            continue;
        }
        SetCommon(*view);
        if (use == Use::Edit) SetForEditing(*view);
        if (use == Use::Browse) SetForBrowsing(*view);
        // A handler that the form has set stays, and such a grid isn't sorted by SortInDatabase.
        // The hook for selecting all is replaced in any case.
        if (!view->OnSortingChanged) view->OnSortingChanged = SortInDatabase;
        view->Controller.SelectAllHook = LoadAllRows;
    }
}

}

void TfwFormsImpl::SetupEditGrid(QWidget& grid) { SetUp(grid, Use::Edit); }
void TfwFormsImpl::SetupBrowseGrid(QWidget& grid) { SetUp(grid, Use::Browse); }
void TfwFormsImpl::ApplyGridDefaults(QWidget& grid) { SetUp(grid, Use::Own); }

void TfwFormsImpl::HookContentStyles(TfwGridView& view)
{
    // The first handler stays, so setting up a grid twice does no harm. The one set here holds
    // this, so the object must outlive the view's use of it.
    if (view.Styles.OnGetContentStyle) return;
    view.Styles.OnGetContentStyle = [this](TfwGridView& shown, int record, TfwGridColumn* column) -> const TfwStyle* {
        const DataSet* const dataSet = shown.DataController.GetDataSet();
        if (record < 0 || (dataSet && !dataSet->Active())) return nullptr;
        const TfwStyle* style = nullptr;
        const auto use = [&](const QString& name) {
            Variant code;
            if (const Field* field = dataSet ? dataSet->FindField(name) : nullptr)
                code = dataSet->ValueAt(record, field->Index());
            else if (const TfwGridColumn* of = dataSet ? nullptr : shown.GetColumnByFieldName(name))
                code = shown.DataController.Value(record, of->Data());
            // A missing field, a null or an unknown name leaves the style found so far.
            if (const TfwStyle* known = code.IsNull() ? nullptr : catalog_.GetStyle(code.ToText())) style = known;
        };
        // From weak to strong, and the last one found replaces the others whole; they aren't
        // merged. With FS__ naming one style and FS__Price another, the Price cell gets the second
        // and the rest of the row the first.
        use(kRowStyle);
        if (column && !column->FieldName().isEmpty()) use(kRowStyle + column->FieldName());
        use(kStrongStyle);
        return style;
    };
}
