#include "forms/list_control.h"
#include "controls/chart_view.h"
#include "controls/grid_print.h"
#include "controls/org_chart.h"
#include "controls/pivot_grid.h"
#include "controls/tree_list.h"

namespace {

// Grids and tree lists: views with a window that shows the one in front.
class ViewListControl : public ListControl {
public:
    DataSource* GetDataSource() const override { return GetView() ? GetView()->DataController.GetDataSource() : nullptr; }
    std::vector<DataSet*> GetDataSets() const override
    {
        std::vector<DataSet*> dataSets;
        for (const TfwGridView* view : GetViews())
            if (DataSet* shown = view->DataController.GetDataSet(); shown && !std::count(dataSets.begin(), dataSets.end(), shown))
                dataSets.push_back(shown);
        return dataSets;
    }

    void LayPaper(QPagedPaintDevice& device) const override
    {
        if (GetView()) ::LayPaper(*GetView(), device);
    }
    void Print(QPagedPaintDevice& device, const QString& title, const QString& origin) const override
    {
        if (GetView()) PrintGrid(*GetView(), device, {.title = title, .origin = origin});
    }
    void SetEditing(bool editing) override
    {
        for (TfwGridView* view : GetViews()) {
            view->OptionsData.Editing = editing;
            view->OptionsBehavior.IncSearch = !editing;
        }
    }
    bool PostEditing() override { return !Site() || Site()->HandOverInput(); }
    bool Go(Move move) override
    {
        TfwGridView* const view = FocusedView();
        if (!view) return false;
        TfwGridTableController& controller = view->Controller;
        switch (move) {
        case Move::First: return controller.GoToFirst();
        case Move::Prior: return controller.GoToPrev();
        case Move::Next: return controller.GoToNext();
        case Move::Last: return controller.GoToLast();
        }
        return false;
    }
    Position GetPosition() const override
    {
        if (!GetView()) return {};
        const TfwGridDBDataController& data = GetView()->DataController;
        return {data.FocusedRecord() + 1, data.RecordCount()};
    }
    bool HasRecordInHand() const override
    {
        const TfwGridView* const view = FocusedView();
        return !view || view->DataController.FocusedRecord() >= 0 || view->DataController.SelectedCount() > 1;
    }
    void ClearFilter() override
    {
        if (GetView()) GetView()->DataController.SetFilter({});
    }
    std::function<void()> SavePosition() override
    {
        TfwGridSite* const site = Site();
        if (!site) return [] {};
        const TfwGridDBDataController& data = GetView()->DataController;
        const int record = data.FocusedRecord();
        const bool isOnGroup = record < 0 && data.FocusedRow() >= 0;
        return [this, record, isOnGroup, above = data.FocusedRow() - site->TopLine(), site = QPointer(site)] {
            TfwGridView* const view = GetView();
            if (!site || !view || view->DataController.RecordCount() == 0) return;
            TfwGridDBDataController& data = view->DataController;
            int row = data.FocusedRow(); // possibly a closed group: nobody has chosen one of its records
            while (isOnGroup && row > 0 && data.RecordOfRow(row) >= 0) --row;
            if (row < 0 && record >= 0)
                data.FocusRecord(std::min(record, data.RecordCount() - 1));
            else if (row != data.FocusedRow())
                data.GoToRow(row);
            site->SetTopLine(std::max(0, view->DataController.FocusedRow() - above));
        };
    }

protected:
    virtual TfwGridView* GetView() const = 0; // in front; nullptr: none
    virtual TfwGridView* FocusedView() const { return GetView(); }
    virtual TfwGridSite* Site() const = 0;
    bool hooked_ = false; // by this one: there may be others for the same control
};

class GridListControl final : public ViewListControl {
public:
    explicit GridListControl(TfwGrid& grid)
        : grid_(&grid)
    {
    }
    ~GridListControl() override
    {
        if (grid_ && hooked_) SetHook({});
    }
    QWidget& Widget() const override { return *grid_; }
    std::vector<TfwGridView*> GetViews() const override { return grid_->Views(); }
    bool CanExpand() const override
    {
        const TfwGridLevel* level = grid_->ActiveLevel();
        return level && (level->Count() > 0 || (GetView() && !GetView()->DataController.GroupedColumns().empty()));
    }
    void ExpandAll(bool expanded) override
    {
        if (GetView()) GetView()->DataController.ExpandAll(expanded);
    }
    void SetHook(std::function<void()> changed) override
    {
        hooked_ = bool(changed);
        for (TfwGridView* view : grid_->Views())
            if (changed)
                view->SetFocusedRecordHook([changed](QObject*) { changed(); });
            else
                view->SetFocusedRecordHook({});
    }

private:
    TfwGridView* GetView() const override { return grid_->ActiveView(); }
    TfwGridView* FocusedView() const override { return grid_->FocusedView(); }
    TfwGridSite* Site() const override { return grid_->Site(); }
    QPointer<TfwGrid> grid_;
};

class TreeListControl final : public ViewListControl {
public:
    explicit TreeListControl(TfwCustomTreeList& tree)
        : tree_(&tree)
    {
    }
    ~TreeListControl() override
    {
        if (tree_ && hooked_) SetHook({});
    }
    QWidget& Widget() const override { return *tree_; }
    std::vector<TfwGridView*> GetViews() const override { return {GetView()}; }
    bool IsTree() const override { return true; }
    bool CanExpand() const override { return true; }
    void ExpandAll(bool expanded) override { tree_->ExpandAll(expanded); }
    Position GetPosition() const override
    {
        const TfwGridDBDataController& data = GetView()->DataController;
        return {PlaceOf(data.FocusedRecord()), data.RecordCount()};
    }
    void SetHook(std::function<void()> changed) override
    {
        hooked_ = bool(changed);
        const auto hook = changed ? [changed](QObject*) { changed(); } : IfwTreeListHooks::NodesHook();
        tree_->SetFocusedRecordHook(hook);
        tree_->SetExpandedHook(hook);
        tree_->SetCollapsedHook(hook);
    }

private:
    TfwGridView* GetView() const override { return &tree_->View(); }
    TfwGridSite* Site() const override { return tree_; }
    // From 1, with the nodes that are closed away: the node itself, those round it and all that stand before them.
    int PlaceOf(int record) const
    {
        const TfwGridDataController& data = tree_->View().DataController;
        int place = 0;
        for (; record >= 0; record = data.ParentRecord(record)) {
            ++place;
            for (const int sibling : data.ChildrenOf(data.ParentRecord(record))) {
                if (sibling == record) break;
                place += SizeOf(sibling);
            }
        }
        return place;
    }
    int SizeOf(int record) const
    {
        std::vector<int> nodes{record};
        for (size_t next = 0; next < nodes.size(); ++next) {
            const std::vector<int> children = tree_->View().DataController.ChildrenOf(nodes[next]);
            nodes.insert(nodes.end(), children.begin(), children.end());
        }
        return int(nodes.size());
    }
    QPointer<TfwCustomTreeList> tree_;
};

// They show sums of records, not one after the other.
class PivotListControl final : public ListControl {
public:
    explicit PivotListControl(TfwDBPivotGrid& pivot)
        : pivot_(pivot)
    {
    }
    QWidget& Widget() const override { return pivot_; }
    DataSource* GetDataSource() const override { return pivot_.Data.GetDataSource(); }
    std::vector<DataSet*> GetDataSets() const override { return {GetDataSet()}; }
    Position GetPosition() const override { return {GetDataSet()->RecNo(), GetDataSet()->RecordCount()}; }
    void Print(QPagedPaintDevice& device, const QString& title, const QString& origin) const override
    {
        PrintPivot(pivot_.Data, device, title, origin);
    }

private:
    TfwDBPivotGrid& pivot_;
};

class ChartListControl final : public ViewListControl {
public:
    explicit ChartListControl(TfwDBChart& chart)
        : chart_(chart)
    {
    }
    QWidget& Widget() const override { return chart_; }
    std::vector<TfwGridView*> GetViews() const override { return {GetView()}; }

private:
    TfwGridView* GetView() const override { return &chart_.View(); }
    TfwGridSite* Site() const override { return nullptr; }
    TfwDBChart& chart_;
};

class OrgChartListControl final : public ListControl {
public:
    explicit OrgChartListControl(TfwOrgChart& chart)
        : chart_(&chart)
    {
    }
    ~OrgChartListControl() override
    {
        if (chart_ && hooked_) SetHook({});
    }
    QWidget& Widget() const override { return *chart_; }
    DataSource* GetDataSource() const override { return chart_->GetDataSource(); }
    std::vector<DataSet*> GetDataSets() const override { return {GetDataSet()}; }
    Position GetPosition() const override { return {GetDataSet()->RecNo(), GetDataSet()->RecordCount()}; }
    void Print(QPagedPaintDevice& device, const QString& title, const QString& origin) const override
    {
        chart_->Print(device, title, origin);
    }
    bool CanExpand() const override { return true; }
    void ExpandAll(bool expanded) override { chart_->ExpandAll(expanded); }
    bool IsTree() const override { return true; }
    void SetHook(std::function<void()> changed) override
    {
        hooked_ = bool(changed);
        chart_->OnSelected = chart_->OnFolded = std::move(changed);
    }

private:
    QPointer<TfwOrgChart> chart_;
    bool hooked_ = false;
};

}

std::unique_ptr<ListControl> MakeListControl(QWidget* control)
{
    if (auto* grid = dynamic_cast<TfwGrid*>(control)) return std::make_unique<GridListControl>(*grid);
    if (auto* tree = dynamic_cast<TfwCustomTreeList*>(control)) return std::make_unique<TreeListControl>(*tree);
    if (auto* pivot = dynamic_cast<TfwDBPivotGrid*>(control)) return std::make_unique<PivotListControl>(*pivot);
    if (auto* chart = dynamic_cast<TfwDBChart*>(control)) return std::make_unique<ChartListControl>(*chart);
    if (auto* chart = dynamic_cast<TfwOrgChart*>(control)) return std::make_unique<OrgChartListControl>(*chart);
    return nullptr;
}
