// Stored lists that are no grid: pivots, charts and events over time; and bars of progress in grids.
#include "controls/chart_view.h"
#include "controls/label_edit.h"
#include "controls/pivot_grid.h"
#include "core/pump.h"
#include "forms/form_storage.h"
#include "forms/gantt_panel.h"
#include "forms/viewer.h"
#include "shell/guard.h"

QWidget* TfwViewer::BuildPivot()
{
    auto* const pivot = new TfwDBPivotGrid(gridPage_);
    pivot->setObjectName("pvg" + root_->Info().name);
    pivot->Data.SetDataSource(&root_->Source());
    pivot->Data.CreateAllFields();
    return pivot;
}

QWidget* TfwViewer::BuildChart()
{
    auto* const chart = new TfwDBChart(gridPage_);
    chart->setObjectName("crt" + root_->Info().name);
    chart->SetDataSource(&root_->Source());
    return chart;
}

TfwGanttPanel* TfwViewer::Gantt() const { return dynamic_cast<TfwGanttPanel*>(mainControl_.data()); }

QWidget* TfwViewer::BuildGantt()
{
    const NamedItems& info = root_->Info().extInfo;
    auto* const panel = new TfwGanttPanel(gridPage_,
        {.timeLine = info["Gantt_HideTimeGridView"] != "1",
            .day = info["Gantt_HideDayView"] != "1",
            .week = info["Gantt_HideWeekView"] != "1",
            .sidePanel = GetGanttSidePanel(),
            .sideCaption = GetGanttSidePanelCaption()});
    panel->setObjectName("ganttViewer");
    panel->OnRangeChanged = [this](const QDateTime& from, const QDateTime& till) { GanttDateRangeChanged(from, till); };
    panel->Chart().OnSelect = [this](const Variant& id) {
        Guarded([&] {
            if (CheckPendingChanges(true) && root_->LocateKey(id)) RowChanged();
        });
    };
    panel->Chart().OnDoubleClick = [this](const Variant& id) {
        if (root_->LocateKey(id)) Later(this, [this] { Guarded([this] { RowDoubleClicked(); }); });
    };
    Storage().AddProperties(
        *panel, {"TimeLineZoom", "ViewType", "ShowCalendar", "ShowControlBox", "DateNavigatorWidth", "DateNavigatorHeight"});
    root_->Data().AfterOpenLast = [this](DataSet&) { LoadGantt(); };
    root_->Data().AfterRefresh = [this](DataSet&) { LoadGantt(); };
    return panel;
}

void TfwViewer::LoadGantt()
{
    if (!Gantt()) return;
    const QString centre = root_->ReplaceLevelMacros(root_->Info().extInfo["Gantt_CenterDate"]).remove('\'').trimmed();
    DateTime date = DateTime::Now();
    if (!centre.isEmpty()) Variant(centre).ReadDateTime(date);
    GanttChart& chart = Gantt()->Chart();
    const std::vector<Variant> before = chart.Selected();
    const Variant current = root_->GetKeyValue();
    Gantt()->Load(root_->Data(), date.ToQDateTime());
    if (!before.empty() && !chart.Focus(before.back())) chart.Focus(current); // beside the one that is gone
    if (!chart.Selected().empty()) root_->LocateKey(chart.Selected().back()); // what is highlighted is opened and deleted
}

bool TfwViewer::HasCurrentRow() const
{
    if (ViewerFlag()) return !current_->IsDataEmpty();
    return current_->IsOnRow() && (!Gantt() || !Gantt()->Chart().Selected().empty());
}

bool TfwViewer::ForEachSelected(const std::function<bool()>& call)
{
    if (!Gantt() || ViewerFlag()) return current_->ForEachSelected(call);
    const std::vector<Variant> events = Gantt()->Chart().Selected();
    return std::all_of(events.begin(), events.end(), [&](const Variant& id) { return root_->LocateKey(id) && call(); });
}

bool TfwViewer::LocateKey(const Variant& key)
{
    const bool found = root_->LocateKey(key);
    if (found && Gantt()) Gantt()->Chart().Focus(key);
    return found;
}

std::vector<Variant> TfwViewer::SelectedKeys() const
{
    return Gantt() && !Gantt()->Chart().Selected().empty() ? Gantt()->Chart().Selected() : current_->SelectedKeys();
}

// More than 100 % is a full red bar.
void TfwViewer::HookProgressBars(TfwGridView& view)
{
    for (int i = 0; i < view.ItemCount(); ++i) {
        if (!dynamic_cast<TfwProgressBarProperties*>(&view.Items(i).GetProperties())) continue;
        view.Items(i).OnGetProperties = [this](TfwGridColumn& column, int record) -> EditProperties* {
            const double value = column.View().DataController.Value(record, column.Data()).ToDouble();
            if (value <= 100) return nullptr;
            std::unique_ptr<EditProperties>& bar = fullBars_[value];
            if (!bar) {
                bar = column.GetProperties().Clone();
                auto& full = dynamic_cast<TfwProgressBarProperties&>(*bar);
                full.Max = value;
                full.OverloadValue = value;
                full.ShowOverload = true;
            }
            return bar.get();
        };
    }
}
