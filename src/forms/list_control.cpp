#include "forms/list_control.h"

namespace {

class GridListControl final : public ListControl {
public:
    explicit GridListControl(TfwGrid& grid)
        : grid_(&grid)
    {
    }
    ~GridListControl() override
    {
        if (grid_) SetHook({});
    }
    QWidget& Widget() const override { return *grid_; }
    DataSource* GetDataSource() const override { return View() ? View()->DataController.GetDataSource() : nullptr; }
    std::vector<DataSet*> GetDataSets() const override
    {
        std::vector<DataSet*> dataSets;
        for (const TfwGridView* view : grid_->Views())
            if (DataSet* shown = view->DataController.GetDataSet(); shown && !std::count(dataSets.begin(), dataSets.end(), shown))
                dataSets.push_back(shown);
        return dataSets;
    }

    void SetEditing(bool editing) override
    {
        for (TfwGridView* view : grid_->Views()) {
            view->OptionsData.Editing = editing;
            view->OptionsBehavior.IncSearch = !editing;
        }
    }
    bool PostEditing() override { return !grid_->Site() || grid_->Site()->HandOverInput(); }
    bool Go(Move move) override
    {
        TfwGridView* const view = grid_->FocusedView();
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
        if (!View()) return {};
        const TfwGridDBDataController& data = View()->DataController;
        return {data.FocusedRecord() + 1, data.RecordCount()};
    }
    bool CanExpand() const override
    {
        const TfwGridLevel* level = grid_->ActiveLevel();
        return level && (level->Count() > 0 || (View() && !View()->DataController.GroupedColumns().empty()));
    }
    void ExpandAll(bool expanded) override
    {
        if (View()) View()->DataController.ExpandAll(expanded);
    }
    void ClearFilter() override
    {
        if (View()) View()->DataController.SetFilter({});
    }
    std::function<void()> SavePosition() override
    {
        TfwGridSite* const site = grid_->Site();
        if (!site) return [] {};
        const int record = View()->DataController.FocusedRecord();
        return [this, record, above = View()->DataController.FocusedRow() - site->TopLine(), site = QPointer(site)] {
            TfwGridView* const view = View();
            if (!site || !view || view->DataController.RecordCount() == 0) return;
            // Where the focused record went, that in its place.
            if (view->DataController.FocusedRecord() < 0 && record >= 0)
                view->DataController.FocusRecord(std::min(record, view->DataController.RecordCount() - 1));
            site->SetTopLine(std::max(0, view->DataController.FocusedRow() - above));
        };
    }
    void SetHook(std::function<void()> changed) override
    {
        for (TfwGridView* view : grid_->Views())
            if (changed)
                view->SetFocusedRecordHook([changed](QObject*) { changed(); });
            else
                view->SetFocusedRecordHook({});
    }

private:
    TfwGridView* View() const { return grid_->ActiveView(); }
    QPointer<TfwGrid> grid_;
};

}

std::unique_ptr<ListControl> MakeListControl(QWidget* control)
{
    if (auto* grid = dynamic_cast<TfwGrid*>(control)) return std::make_unique<GridListControl>(*grid);
    return nullptr;
}
