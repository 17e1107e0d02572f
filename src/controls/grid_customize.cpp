// What a user arranges besides dragging headers: the column chooser, best widths and the popup menu.
#include "controls/grid_site.h"
#include <QDialog>
#include <QListWidget>
#include <QMenu>
#include <QTabWidget>
#include <QVBoxLayout>
#include <algorithm>

namespace {
// Ticked columns and bands are shown.
class GridCustomizer : public QDialog {
public:
    explicit GridCustomizer(TfwGridSite& site)
        : QDialog(site.window(), Qt::Tool)
        , view_(site.View())
    {
        setWindowTitle("Editor sloupců");
        setAttribute(Qt::WA_DeleteOnClose);
        auto* pages = new QTabWidget(this);
        auto* column = new QVBoxLayout(this);
        column->setContentsMargins(6, 6, 6, 6);
        column->addWidget(pages);
        if (view_.GetKind() == TfwGridView::Kind::Banded) pages->addTab(Bands(), "Pásma");
        pages->addTab(Columns(), "Sloupce");
        pages->setCurrentIndex(pages->count() - 1);
        resize(220, 320);
    }

private:
    QListWidget* List(const std::vector<std::pair<QString, bool>>& items, std::function<void(int, bool)> show)
    {
        auto* list = new QListWidget;
        for (const auto& [caption, shown] : items) {
            auto* item = new QListWidgetItem(caption, list);
            item->setCheckState(shown ? Qt::Checked : Qt::Unchecked);
        }
        connect(list, &QListWidget::itemChanged, this,
            [=](const QListWidgetItem* item) { show(list->row(item), item->checkState() == Qt::Checked); });
        return list;
    }
    QListWidget* Bands()
    {
        std::vector<std::pair<QString, bool>> items;
        for (int i = 0; i < view_.Bands.Count(); ++i) items.push_back({view_.Bands.Items(i).Caption(), view_.Bands.Items(i).Visible()});
        return List(items, [this](int index, bool show) { view_.Bands.Items(index).Visible = show; });
    }
    QListWidget* Columns()
    {
        std::vector<TfwGridColumn*> columns;
        std::vector<std::pair<QString, bool>> items;
        for (int i = 0; i < view_.ItemCount(); ++i)
            if (!view_.Items(i).Hidden()) columns.push_back(&view_.Items(i));
        for (const TfwGridColumn* column : columns) items.push_back({column->DisplayCaption(), column->Visible()});
        return List(items, [columns](int index, bool show) { columns[size_t(index)]->SetVisible(show); });
    }
    TfwGridView& view_;
};
}

bool TfwGridSite::IsCustomizing() const { return customizer_; }

void TfwGridSite::Customize(bool open)
{
    if (open == IsCustomizing()) return;
    if (!open) {
        delete customizer_.data();
    } else {
        customizer_ = new GridCustomizer(*this);
        customizer_->show();
    }
    if (view_.OnCustomization) view_.OnCustomization(view_);
}

int TfwGridSite::BestWidth(TfwGridColumn& item)
{
    constexpr int kMargins = 2 * GridTheme::kMargin + 3, kSortMark = 12;
    int width = theme_.TextWidth(item.DisplayCaption()) + kMargins + (item.GetSortOrder() == SortOrder::None ? 0 : kSortMark);
    const std::vector<int>& order = data_.Order();
    const int most = view_.OptionsBehavior.BestFitMaxRecordCount();
    const size_t count = most > 0 ? std::min(size_t(most), order.size()) : order.size();
    int widest = 0;
    for (size_t i = 0; i < count; ++i) widest = std::max(widest, theme_.TextWidth(item.TextOf(order[i])));
    const int indent = data_.IsTree() && item.Index() == 0 ? 3 * GridTheme::kIndent : 0;
    return std::max({width, widest + kMargins + indent, item.MinWidth()});
}

TfwGridSite* TfwGridView::Site() const { return dynamic_cast<TfwGridSite*>(observer_); }

void TfwGridView::Customize(bool open)
{
    if (Site()) Site()->Customize(open);
}

void TfwGridView::ApplyBestFit(TfwGridColumn* item)
{
    TfwGridSite* site = Site();
    if (!site) return;
    for (TfwGridColumn* column : item ? std::vector{item} : VisibleItems()) column->Width = site->BestWidth(*column);
}

void TfwGridSite::ShowMenu(const Hit& hit, const QPoint& at)
{
    QMenu menu(this);
    TfwGridColumn* item = hit.item;
    using Area = Hit::Area;
    if (hit.area == Area::Footer || hit.area == Area::GroupFooter) {
        if (!item) return;
        const bool ofGroups = hit.area == Area::GroupFooter;
        const TfwGridTableSummaryItem* sum = data_.FindSummary(item->Data(), ofGroups);
        const bool isNumber = !item->GetField() || IsNumberType(item->GetField()->Type());
        const bool hasOrder = isNumber || IsDateType(item->GetField()->Type());
        struct Choice {
            const char* text;
            SummaryKind kind;
            bool enabled;
        };
        for (const Choice& choice :
            {Choice{"Suma", SummaryKind::Sum, isNumber}, {"Minimum", SummaryKind::Min, hasOrder}, {"Maximum", SummaryKind::Max, hasOrder},
                {"Počet", SummaryKind::Count, true}, {"Průměr", SummaryKind::Average, isNumber}, {"Nic", SummaryKind::None, true}}) {
            if (choice.kind == SummaryKind::None) menu.addSeparator();
            QAction* action =
                menu.addAction(QString::fromUtf8(choice.text), this, [=, this] { data_.SetSummary(item->Data(), choice.kind, ofGroups); });
            action->setCheckable(true);
            action->setChecked((sum ? sum->Kind : SummaryKind::None) == choice.kind);
            action->setEnabled(choice.enabled);
        }
        menu.exec(at);
        return;
    }
    if (hit.record >= 0) {
        if (item) menu.addAction("Kopírovat buňku do schránky", this, [=, this] { CopyCell(*item); });
        menu.addAction("Kopírovat vybrané řádky do schránky", this, [this] { CopySelection(); });
        menu.addSeparator();
    }
    if (item && item->Options.Sorting() && view_.OptionsCustomize.ColumnSorting()) {
        for (const SortOrder order : {SortOrder::Ascending, SortOrder::Descending}) {
            QAction* action = menu.addAction(
                order == SortOrder::Ascending ? "Setřídit &vzestupně" : "Setřídit &sestupně", this, [=] { item->SetSortOrder(order); });
            action->setCheckable(true);
            action->setChecked(item->GetSortOrder() == order);
        }
    }
    menu.addAction("Zrušit třídění", this, [this] { data_.ClearSorting(); })->setEnabled(!data_.SortedColumns().empty());
    menu.addSeparator();
    if (view_.IsTable()) {
        if (item) menu.addAction("&Seskupit podle sloupce", this, [=, this] { item->SetGroupIndex(int(data_.GroupedColumns().size())); });
        menu.addAction("&Zrušit všechna seskupení", this, [this] { data_.ClearGrouping(); })->setEnabled(!data_.GroupedColumns().empty());
        const bool shown = view_.OptionsView.GroupByBox();
        menu.addAction(
            shown ? "Skrýt seskupovací panel" : "Zobrazit seskupovací panel", this, [=, this] { view_.OptionsView.GroupByBox = !shown; });
        menu.addSeparator();
    }
    if (item) menu.addAction("&Odebrat tento sloupec", this, [=] { item->SetVisible(false); });
    menu.addAction("Editor sloupců...", this, [this] { Customize(!IsCustomizing()); });
    menu.addSeparator();
    if (item) menu.addAction("Optimální velikost", this, [=, this] { view_.ApplyBestFit(item); });
    menu.addAction("Optimální velikost (všechny sloupce)", this, [this] { view_.ApplyBestFit(); });
    if (view_.OnPopupMenu) view_.OnPopupMenu(view_, menu, item);
    menu.exec(at);
}
