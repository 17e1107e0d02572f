/*
 * Builds the popup menus of grids, tree lists, pivots and footers. HookGridMenus places the
 * openers in static hooks of the controls, so it has to run before the first menu is wanted. Each
 * opening creates a menu on the heap and calls Show, which lets the subclass fill it in BuildItems
 * and then pops it up. The base class supplies the blocks that several menus share, and the
 * entries act directly on the view, column or pivot that the menu refers to. Nobody keeps a
 * pointer to a menu, as it deletes itself.
 */
#include "forms/grid_menus.h"
#include "forms/footer_sums.h"
#include "forms/grid_filters.h"
#include "forms/mdi_form.h"
#include "shell/guard.h"
#include "shell/image_list.h"
#include "shell/main_form.h"
#include <QActionGroup>

namespace {

// The entry is its own context for the connection, so the handler goes when the entry does.
// Running it through Guarded here spares the callers from doing so.
QAction* AddItem(QMenu& menu, const QString& text, std::function<void()> run, const char* picture = nullptr)
{
    QAction* const item = menu.addAction(picture ? GetPicture(QLatin1StringView(picture)) : QIcon(), text);
    QObject::connect(item, &QAction::triggered, item, [run = std::move(run)] { Guarded(run); });
    return item;
}

// The mark shows the state at the time the menu was built. Handlers don't read it back, they carry
// the value to set in their captures.
QAction* AddChecked(QMenu& menu, const QString& text, bool checked, std::function<void()> run, const char* picture = nullptr)
{
    QAction* const item = AddItem(menu, text, std::move(run), picture);
    item->setCheckable(true);
    item->setChecked(checked);
    return item;
}

void AddSums(QMenu& menu, TfwGridColumn& column, bool ofGroups)
{
    TfwGridDataController& data = column.View().DataController;
    auto* const choices = new QActionGroup(&menu); // one of them holds
    // Without a summary this is nullptr, which counts as None below, so the last choice is then
    // the checked one.
    const TfwGridTableSummaryItem* const sum = data.FindSummary(column.Data(), ofGroups);
    const Field* const field = column.GetField();
    // A column without a field has no type to go by and gets every choice. A date has an order but
    // no sum, which leaves minimum, maximum and count, and a text can only be counted or have no
    // summary.
    const bool isNumber = !field || IsNumberType(field->Type()), hasOrder = isNumber || IsDateType(field->Type());
    for (const auto& [text, kind, enabled] :
        {std::tuple("Suma", SummaryKind::Sum, isNumber), {"Minimum", SummaryKind::Min, hasOrder}, {"Maximum", SummaryKind::Max, hasOrder},
            {"Počet", SummaryKind::Count, true}, {"Průměr", SummaryKind::Average, isNumber}, {"Nic", SummaryKind::None, true}}) {
        if (kind == SummaryKind::None) menu.addSeparator();
        QAction* const choice = AddChecked(menu, QString::fromUtf8(text), (sum ? sum->Kind : SummaryKind::None) == kind,
            [&data, &column, ofGroups, kind = kind] { data.SetSummary(column.Data(), kind, ofGroups); });
        choice->setEnabled(enabled);
        choices->addAction(choice);
    }
    // Recomputing is offered only where the view allows it, and for the selected rows only if the
    // rows have keys as well.
    if (!CanRecomputeSums(column.View())) return;
    menu.addSeparator();
    AddItem(menu, QStringLiteral("Přepočítat souhrny"), [&view = column.View()] { RecomputeSums(view, false); });
    if (HasRowKeys(column.View()))
        AddItem(menu, QStringLiteral("Přepočítat souhrny - vybrané"), [&view = column.View()] { RecomputeSums(view, true); });
}

// A hit outside the footers opens the header menu even when no column was hit. In a footer a
// column is required, as there would be nothing to sum up, and without one no menu opens.
void ShowGridPopupMenu(TfwGridSite& site, const TfwGridSite::Hit& hit, const QPoint& at, bool byKey)
{
    using Area = TfwGridSite::Hit::Area;
    const bool ofGroups = hit.area == Area::GroupFooter;
    if (hit.area != Area::Footer && !ofGroups)
        (new TfwDBGridHeaderPopupMenu(site, hit, byKey))->Show(at);
    else if (hit.item)
        (new TfwDBGridFooterPopupMenu(site, *hit.item, ofGroups))->Show(at);
}

}

void HookGridMenus()
{
    TfwGridSite::PopupMenu = ShowGridPopupMenu;
    TfwGridSite::ShowError = [](QWidget*, const QString& text) { FwMessageDlg(text, DialogType::Error); };
    TfwDBPivotGrid::PopupMenu = [](TfwDBPivotGrid& pivot, TfwPivotField& field, const QPoint& at) {
        (new TfwDBPivotHeaderPopupMenu(pivot, field))->Show(at);
    };
}

// What all have in common

TfwCustomDBGridPopupMenu::TfwCustomDBGridPopupMenu(QWidget& control)
    : QMenu(&control)
    , control_(control)
{
    // Works only for a menu that was shown and then closed; Show sees to the other case.
    setAttribute(Qt::WA_DeleteOnClose);
}

void TfwCustomDBGridPopupMenu::Show(const QPoint& at)
{
    Guarded([&] {
        // Called from here and not from the constructor, where a virtual call wouldn't reach the
        // subclass yet.
        BuildItems();
        popup(at);
    });
    // popup() returns at once, so a menu that opened is visible here. If BuildItems failed,
    // popup() was skipped and no closing will ever delete the menu, so it is done by hand.
    if (!isVisible()) deleteLater();
}

void TfwCustomDBGridPopupMenu::AddFormItems(TfwGridColumn* column)
{
    TfwMDIForm* const form = FindMDIForm(&control_);
    if (!form || form != GetActiveMDIForm()) return; // in a dialog; users' entries work on the active screen
    if (QMenu* const views = form->GetContextViewsMenu()) addMenu(views);
    GetMainFormIntf()->AttachUserPopup(*this);
    // The screen is told after the context views and the users' entries are in. The column is
    // nullptr for pivots, and for grids when none was hit, so a handler has to expect that.
    form->ActionNotify(QStringLiteral("can_BeforePopup"), column);
    addSeparator();
}

// The entries outlive this call, so each keeps a copy of sort. With SortOrder::None neither of
// them is checked.
void TfwCustomDBGridPopupMenu::AddSorting(SortOrder now, const std::function<void(SortOrder)>& sort)
{
    for (const auto& [text, order, picture] :
        {std::tuple("Setřídit &vzestupně", SortOrder::Ascending, "sortUp"), {"Setřídit &sestupně", SortOrder::Descending, "sortDown"}})
        AddChecked(
            *this, QString::fromUtf8(text), now == order, [sort, order = order] { sort(order); }, picture);
}

// The callback receives the opposite of isOpen, so one entry both opens and closes the editor.
void TfwCustomDBGridPopupMenu::AddColumnEditor(bool isOpen, const std::function<void(bool open)>& customize)
{
    AddChecked(
        *this, QStringLiteral("Editor sloupců..."), isOpen, [=] { customize(!isOpen); }, "columns");
    addSeparator();
}

// Grids and tree lists

TfwDBGridHeaderPopupMenu::TfwDBGridHeaderPopupMenu(TfwGridSite& site, const TfwGridSite::Hit& hit, bool byKey)
    : TfwCustomDBGridPopupMenu(site)
    , site_(site)
    , view_(site.View())
    , column_(hit.item)
    , onRecord_(hit.record >= 0)
    , byKey_(byKey)
{
}

void TfwDBGridHeaderPopupMenu::BuildItems()
{
    AddFormItems(column_);
    // The view's own handler receives this menu and can add entries, which then stand between
    // those of the form and the standard ones.
    if (view_.OnPopupMenu) view_.OnPopupMenu(view_, *this, column_);
    addSeparator();
    AddCopying();

    TfwGridDataController& data = view_.DataController;
    // A tree list gets neither the grouping entries nor the column filters.
    const bool isTree = dynamic_cast<TfwCustomTreeList*>(&site_);
    // In a bound grid a column without a field has no values to sort by. An unbound grid has no
    // fields to ask for, so any column will do there.
    const bool mayHaveValues = column_ && (column_->GetField() || !data.IsBound());
    // Both the column and the view have to permit sorting.
    if (mayHaveValues && column_->Options.Sorting() && view_.OptionsCustomize.ColumnSorting())
        AddSorting(column_->GetSortOrder(), [column = column_](SortOrder order) { column->SetSortOrder(order); });
    // Clears the sorting of the whole grid, so it is offered without a column too and depends only
    // on whether anything is sorted.
    AddItem(
        *this, QStringLiteral("Zrušit třídění"), [&data] { data.ClearSorting(); }, "actRepSortCancel")
        ->setEnabled(!data.SortedColumns().empty());
    addSeparator();
    if (view_.IsTable() && !isTree) AddGrouping();
    if (column_)
        AddItem(*this, QStringLiteral("&Odebrat tento sloupec"), [&view = view_, column = column_] {
            // The focus moves on while the column is still visible, so that it isn't left on a
            // hidden one.
            if (view.Controller.FocusedItem() == column) view.Controller.FocusNextItem(true, true, false);
            column->SetVisible(false);
        });
    AddColumnEditor(site_.IsCustomizing(), [&view = view_](bool open) { view.Customize(open); });
    if (!isTree) AddColumnFilters(view_, *this, column_);
    addSeparator();
    if (column_) AddAlignment();
    if (column_)
        AddItem(
            *this, QStringLiteral("Optimální velikost"), [&view = view_, column = column_] { view.ApplyBestFit(column); }, "bestFit");
    addSeparator();
    AddItem(*this, QStringLiteral("Optimální velikost (všechny sloupce)"), [&view = view_] { view.ApplyBestFit(); });
    if (byKey_ && column_ && view_.OptionsView.Footer()) // with the mouse it has a menu of its own
        AddSums(*addMenu(QStringLiteral("Souhrn sloupce")), *column_, false);
}

void TfwDBGridHeaderPopupMenu::AddCopying()
{
    if (column_)
        AddItem(
            *this, QStringLiteral("Kopírovat buňku do schránky"), [&site = site_, column = column_] { site.CopyCell(*column); },
            "actEditCopy")
            ->setEnabled(view_.DataController.FocusedRecord() >= 0); // not on the heading of a group
    // Copying rows needs no particular column, a hit on a record is enough.
    if (column_ || onRecord_)
        AddItem(
            *this, QStringLiteral("Kopírovat vybrané řádky do schránky"), [&site = site_] { site.CopySelection(); }, "copyRows");
    addSeparator();
}

void TfwDBGridHeaderPopupMenu::AddGrouping()
{
    TfwGridDataController& data = view_.DataController;
    // The new group becomes the innermost: with two columns grouped already, the index is 2, the
    // third level. The number is read on the click, and the entry is disabled for a column that is
    // grouped already.
    if (column_ && (column_->GetField() || !data.IsBound()))
        AddItem(
            *this, QStringLiteral("&Seskupit podle sloupce"),
            [&data, column = column_] { column->SetGroupIndex(int(data.GroupedColumns().size())); }, "groupBy")
            ->setEnabled(column_->GroupIndex() < 0);
    AddItem(*this, QStringLiteral("&Zrušit všechna seskupení"), [&data] {
        data.ClearGrouping();
    })->setEnabled(!data.GroupedColumns().empty());
    // The state is captured, so the click does what the text of the entry says.
    const bool shown = view_.OptionsView.GroupByBox();
    AddItem(*this, shown ? QStringLiteral("Skrýt seskupovací panel") : QStringLiteral("Zobrazit seskupovací panel"),
        [&view = view_, shown] { view.OptionsView.GroupByBox = !shown; });
    addSeparator();
}

void TfwDBGridHeaderPopupMenu::AddAlignment()
{
    QMenu& alignments = *addMenu(QStringLiteral("&Zarovnání"));
    // Read once, so that the mark stands at the alignment in force when the menu opens.
    const HorzAlign now = column_->GetProperties().Alignment();
    for (const auto& [text, align, picture] : {std::tuple("Zarovnat vlevo", HorzAlign::Left, "actRichEditAlignLeft"),
             {"Zarovnat vpravo", HorzAlign::Right, "actRichEditAlignRight"}, {"Centrovat", HorzAlign::Center, "actRichEditAlignCenter"}})
        AddChecked(
            alignments, QString::fromUtf8(text), now == align,
            [column = column_, align = align] { column->GetProperties().Alignment = align; }, picture);
}

// Pivots

TfwDBPivotHeaderPopupMenu::TfwDBPivotHeaderPopupMenu(TfwDBPivotGrid& pivot, TfwPivotField& field)
    : TfwCustomDBGridPopupMenu(pivot)
    , pivot_(pivot)
    , field_(field)
{
}

void TfwDBPivotHeaderPopupMenu::BuildItems()
{
    AddFormItems(nullptr);
    TfwPivotData& data = pivot_.Data;
    // A pivot field without a field name gets no entries for sorting.
    if (!field_.FieldName().isEmpty()) AddSorting(field_.SortOrder(), [&field = field_](SortOrder order) { field.SortOrder = order; });
    // Asks about all fields, not just the one under the menu, because the entry below clears them
    // all. If only the third field is sorted, the entry is enabled over the first as well.
    bool anySorted = false;
    for (int i = 0; i < data.FieldCount(); ++i) anySorted = anySorted || data.Fields(i).SortOrder() != SortOrder::None;
    AddItem(
        *this, QStringLiteral("Zrušit třídění"),
        [&data] {
            // The loop is enclosed as a single update, so that the pivot needn't follow the change
            // of each field separately.
            data.BeginUpdate();
            for (int i = 0; i < data.FieldCount(); ++i) data.Fields(i).SortOrder = SortOrder::None;
            data.EndUpdate();
        },
        "actRepSortCancel")
        ->setEnabled(anySorted);
    addSeparator();
    AddItem(*this, QStringLiteral("&Odebrat tento sloupec"), [&field = field_] { field.Visible = false; });
    AddColumnEditor(pivot_.IsCustomizing(), [&pivot = pivot_](bool open) { pivot.Customize(open); });
    AddItem(
        *this, QStringLiteral("Optimální velikost"), [&pivot = pivot_, &field = field_] { pivot.ApplyBestFit(&field); }, "bestFit");
    addSeparator();
    AddItem(*this, QStringLiteral("Optimální velikost (všechny sloupce)"), [&pivot = pivot_] { pivot.ApplyBestFit(); });
}

// Footers

TfwDBGridFooterPopupMenu::TfwDBGridFooterPopupMenu(TfwGridSite& site, TfwGridColumn& column, bool ofGroups)
    : TfwCustomDBGridPopupMenu(site)
    , column_(column)
    , ofGroups_(ofGroups)
{
}

// The same choices that the header menu offers in a submenu when opened by key; there they concern
// the column footer only, here also those of groups.
void TfwDBGridFooterPopupMenu::BuildItems() { AddSums(*this, column_, ofGroups_); }
