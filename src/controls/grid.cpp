#include "controls/grid.h"
#include <QApplication>
#include <QTabBar>
#include <QVBoxLayout>
#include <algorithm>

// Levels

GridLevelPanel::GridLevelPanel(TfwGridLevel& parent, QWidget* owner)
    : QWidget(owner)
    , level_(parent)
    , tabs_(new QTabBar(this))
{
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(0);
    column->addWidget(tabs_);
    tabs_->setDocumentMode(true);
    tabs_->setExpanding(false);
    tabs_->setFocusPolicy(Qt::TabFocus); // arrows choose other details
    tabs_->setPalette(QApplication::palette()); // not that of the grid's frame
    connect(tabs_, &QTabBar::currentChanged, this, [this](int index) {
        if (rebuilding_ || index < 0 || index >= int(shown_.size())) return;
        TfwGridLevel& chosen = *shown_[size_t(index)];
        level_.SetActiveDetail(&chosen);
        Rebuild();
        if (OnTabChanged) OnTabChanged(chosen);
    });
    Rebuild();
}

GridLevelPanel::~GridLevelPanel() = default;

void GridLevelPanel::Rebuild()
{
    rebuilding_ = true;
    shown_.clear();
    while (tabs_->count() > 0) tabs_->removeTab(0);
    for (int i = 0; i < level_.Count(); ++i) {
        TfwGridLevel& child = level_.Items(i);
        if (!child.Visible() || !child.GridView()) continue;
        shown_.push_back(&child);
        tabs_->addTab(child.Caption.isEmpty() ? QString::number(i + 1) : child.Caption);
        if (&child == level_.ActiveDetail()) tabs_->setCurrentIndex(tabs_->count() - 1);
    }
    tabs_->setVisible(shown_.size() > 1);
    rebuilding_ = false;
    TfwGridView* view = level_.ActiveDetail() ? level_.ActiveDetail()->GridView() : nullptr;
    if (site_ && &site_->View() == view) return;
    delete site_.data();
    if (view) {
        site_ = new TfwGridSite(*view, this);
        layout()->addWidget(site_);
        setFocusProxy(site_);
    }
    if (OnSiteChanged) OnSiteChanged();
}

void GridLevelPanel::ShowMaster(int record)
{
    const TfwGridView* master = level_.GridView();
    if (!master) return;
    for (int i = 0; i < level_.Count(); ++i) {
        TfwGridView* view = level_.Items(i).GridView();
        if (!view || view->DataController.MasterKeyFieldNames.isEmpty()) continue;
        std::vector<Variant> values;
        for (const QString& name : view->DataController.MasterKeyFieldNames.split(';', Qt::SkipEmptyParts)) {
            const DataSet* data = master->DataController.GetDataSet();
            const TfwGridColumn* column = master->GetColumnByFieldName(name);
            if (data && data->FindField(name))
                values.push_back(data->ValueAt(record, data->FindField(name)->Index()));
            else
                values.push_back(column ? master->DataController.Value(record, column->Data()) : Variant());
        }
        view->DataController.SetMasterValues(std::move(values));
    }
}

bool GridLevelPanel::FollowsMaster() const
{
    const TfwGridView* view = site_ ? &site_->View() : nullptr;
    const DataSet* data = view ? view->DataController.GetDataSet() : nullptr;
    return data && data->MasterSource() && level_.GridView()
        && data->MasterSource()->GetDataSet() == level_.GridView()->DataController.GetDataSet();
}

int GridLevelPanel::PreferredHeight(int most) const
{
    constexpr int kBorders = 8, kLeast = 60;
    const int tabs = shown_.size() > 1 ? tabs_->sizeHint().height() : 0;
    return std::max(kLeast, (site_ ? site_->ContentHeight(most - tabs - kBorders) : 0) + tabs + kBorders);
}

// Grid

TfwGrid::TfwGrid(QWidget* parent)
    : QFrame(parent)
    , panel_(new GridLevelPanel(root_, this))
{
    setFrameStyle(QFrame::Box | QFrame::Plain);
    QPalette border = palette();
    border.setColor(QPalette::WindowText, QColor(0xC0, 0xC0, 0xC0));
    setPalette(border);
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(1, 1, 1, 1);
    column->addWidget(panel_);
    setFocusProxy(panel_);
    root_.OnChange = [this](TfwGridLevel& level) { LevelChanged(level); };
    panel_->OnTabChanged = [this](TfwGridLevel& level) {
        if (OnActiveTabChanged) OnActiveTabChanged(*this, level);
    };
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget* before, QWidget* now) { FocusMoved(before, now); });
}

TfwGrid::~TfwGrid()
{
    disconnect(qApp, nullptr, this, nullptr);
    root_.OnChange = {};
    delete panel_; // sites before the views that they show
}

void TfwGrid::LevelChanged(const TfwGridLevel& level)
{
    const auto views = Views();
    if (std::ranges::find(views, focusedView_) == views.end()) focusedView_ = nullptr;
    if (&level == &root_ || level.Parent() == &root_) panel_->Rebuild();
    for (TfwGridSite* site = Site(); site && site->Detail(); site = site->Detail()->Site())
        if (&site->Detail()->Level() == level.Parent() || &site->Detail()->Level() == &level) site->Detail()->Rebuild();
}

void TfwGrid::FocusMoved(QWidget*, QWidget* now)
{
    const bool inside = now && isAncestorOf(now);
    if (inside) {
        QWidget* widget = now;
        while (widget && !dynamic_cast<TfwGridSite*>(widget)) widget = widget->parentWidget();
        TfwGridView* view = widget ? &static_cast<TfwGridSite*>(widget)->View() : nullptr;
        TfwGridView* before = std::exchange(focusedView_, view ? view : focusedView_);
        if (before != focusedView_ && OnFocusedViewChanged) OnFocusedViewChanged(*this, focusedView_, before);
    }
    if (inside == entered_ || (!inside && QApplication::activePopupWidget())) return;
    entered_ = inside;
    if (const Hook hook = inside ? enterHook_ : exitHook_) hook(this);
    if (const auto& event = inside ? OnEnter : OnExit) event(*this);
}

std::vector<TfwGridView*> TfwGrid::Views() const
{
    std::vector<TfwGridView*> views;
    const std::function<void(const TfwGridLevel&)> add = [&](const TfwGridLevel& level) {
        if (level.GridView()) views.push_back(level.GridView());
        for (int i = 0; i < level.Count(); ++i) add(level.Items(i));
    };
    add(root_);
    return views;
}

TfwGridView* TfwGrid::FocusedView() const
{
    const auto views = Views();
    return std::ranges::find(views, focusedView_) != views.end() && SiteOf(*focusedView_) ? focusedView_ : ActiveView();
}

TfwGridSite* TfwGrid::SiteOf(const TfwGridView& view) const
{
    for (TfwGridSite* site = Site(); site; site = site->Detail() ? site->Detail()->Site() : nullptr)
        if (&site->View() == &view) return site;
    return nullptr;
}

TfwGridView& TfwGrid::AddView(const QString& className, const QString& name, TfwGridLevel* below)
{
    auto view = CreateGridView(className, name);
    Q_ASSERT_X(view, "TfwGrid::AddView", qPrintable(className));
    return (below ? *below : root_).Add().SetGridView(std::move(view));
}
