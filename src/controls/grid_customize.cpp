// What a user arranges besides dragging headers: the column chooser and best widths.
#include "controls/grid_site.h"
#include "controls/look.h"
#include "controls/roomy_rows.h"
#include <QDialog>
#include <QListWidget>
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
        // The dialog is a child of the window, not of the site, yet view_ comes from the site, so
        // the site's end has to take the dialog along.
        connect(&site, &QObject::destroyed, this, &QObject::deleteLater);
        auto* pages = new QTabWidget(this);
        auto* column = new QVBoxLayout(this);
        column->setContentsMargins(6, 6, 6, 6);
        column->addWidget(pages);
        if (view_.GetKind() == TfwGridView::Kind::Banded) pages->addTab(Bands(), "Pásma");
        pages->addTab(Columns(), "Sloupce");
        // Columns are added last, so this picks their page whether or not the bands page precedes
        // it.
        pages->setCurrentIndex(pages->count() - 1);
        pages->currentWidget()->setFocus();
        resize(ForLetters(220), ForLetters(320));
    }

private:
    // Builds a ticked list whose row numbers match the positions in items, which lets show find
    // its object by index. Sorting or moving rows would break that.
    QListWidget* List(const std::vector<std::pair<QString, bool>>& items, std::function<void(int, bool)> show)
    {
        auto* list = new QListWidget;
        list->setItemDelegate(new RoomyRows(list));
        for (const auto& [caption, shown] : items) {
            auto* item = new QListWidgetItem(caption, list);
            item->setCheckState(shown ? Qt::Checked : Qt::Unchecked);
        }
        list->setCurrentRow(0);
        // Connected after filling, because setCheckState on an item already in the list emits
        // itemChanged and would call show while the list is being built.
        connect(list, &QListWidget::itemChanged, this,
            [=](const QListWidgetItem* item) { show(list->row(item), item->checkState() == Qt::Checked); });
        return list;
    }
    QListWidget* Bands()
    {
        std::vector<std::pair<QString, bool>> items;
        // These pointers may outlive their bands, so the callback compares them with the bands
        // still present and does not follow them.
        std::vector<const TfwGridBand*> bands;
        for (int i = 0; i < view_.Bands.Count(); ++i) {
            bands.push_back(&view_.Bands.Items(i));
            items.push_back({bands.back()->Caption(), bands.back()->Visible()});
        }
        return List(items, [this, bands](int index, bool show) {
            for (int i = 0; i < view_.Bands.Count(); ++i) // some may be gone
                if (&view_.Bands.Items(i) == bands[size_t(index)]) view_.Bands.Items(i).Visible = show;
        });
    }
    QListWidget* Columns()
    {
        // Guarded pointers turn null when a column is destroyed, and the callback then ignores the
        // tick.
        std::vector<QPointer<TfwGridColumn>> columns;
        std::vector<std::pair<QString, bool>> items;
        // Hidden columns are skipped, so a row is an index into columns and not into the view:
        // with item 1 hidden, row 1 is item 2.
        for (int i = 0; i < view_.ItemCount(); ++i)
            if (!view_.Items(i).Hidden()) columns.push_back(&view_.Items(i));
        for (const TfwGridColumn* column : columns) items.push_back({column->DisplayCaption(), column->Visible()});
        return List(items, [columns](int index, bool show) {
            if (TfwGridColumn* column = columns[size_t(index)]) column->SetVisible(show);
        });
    }
    TfwGridView& view_;
};
}

bool TfwGridSite::IsCustomizing() const { return customizer_; }

void TfwGridSite::Customize(bool open)
{
    if (open == IsCustomizing()) return;
    if (!open) {
        // Nothing resets customizer_ here, so it must clear itself when the dialog goes, or
        // IsCustomizing would stay true.
        delete customizer_.data();
    } else {
        customizer_ = new GridCustomizer(*this);
        customizer_->show();
        customizer_->activateWindow(); // tool windows don't take the keyboard by themselves
    }
    if (view_.OnCustomization) view_.OnCustomization(view_);
}

static constexpr int kMargins = 2 * GridTheme::kMargin + 3;

int TfwGridSite::HeadingWidth(const TfwGridColumn& item) const
{
    constexpr int kSortMark = 12;
    return theme_.TextWidth(item.DisplayCaption()) + kMargins + (item.GetSortOrder() == SortOrder::None ? 0 : kSortMark);
}

int TfwGridSite::BestWidth(TfwGridColumn& item)
{
    const int width = HeadingWidth(item);
    const std::vector<int>& order = data_.Order();
    const int most = view_.OptionsBehavior.BestFitMaxRecordCount();
    // A limit of zero or less measures all records. Otherwise the first ones in Order() count: 100
    // of 250 with a limit of 100.
    const size_t count = most > 0 ? std::min(size_t(most), order.size()) : order.size();
    int widest = 0;
    for (size_t i = 0; i < count; ++i) widest = std::max(widest, theme_.TextWidth(item.TextOf(order[i])));
    // The first column of a tree gets room for three indents, whatever the real depth.
    const int indent = data_.IsTree() && item.Index() == 0 ? 3 * GridTheme::kIndent : 0;
    return std::max(theme_.Kept(std::max(width, widest + kMargins + indent)), item.MinWidth());
}

// Null when there is no observer or it is of another kind, so callers must check.
TfwGridSite* TfwGridView::Site() const { return dynamic_cast<TfwGridSite*>(observer_); }

void TfwGridView::Customize(bool open)
{
    if (Site()) Site()->Customize(open);
}

void TfwGridView::ApplyBestFit(TfwGridColumn* item)
{
    TfwGridSite* site = Site();
    if (!site) return;
    // Without an item all visible columns are fitted. The conditional yields a vector of its own,
    // so setting widths can't disturb the walk.
    for (TfwGridColumn* column : item ? std::vector{item} : VisibleItems()) column->Width = site->BestWidth(*column);
}
