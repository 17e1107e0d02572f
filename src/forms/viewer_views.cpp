// Stored lists that are no grid: pivots and charts; and bars of progress in grids.
#include "controls/chart_view.h"
#include "controls/label_edit.h"
#include "controls/pivot_config.h"
#include "forms/viewer.h"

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

void TfwViewer::ShowGridConfig()
{
    if (auto* const chart = dynamic_cast<TfwDBChart*>(mainControl_.data())) return EditChart(*chart);
    auto* const pivot = dynamic_cast<TfwDBPivotGrid*>(mainControl_.data());
    if (!pivot) return TfwMDIForm::ShowGridConfig();
    TfrmPivotConfigForm dialog(this);
    dialog.SetPivotGrid(pivot);
    dialog.Execute();
}

void TfwViewer::ExportGrid(int kind, bool openDirectly)
{
    if (dynamic_cast<TfwGrid*>(mainControl_.data()))
        TfwMDIForm::ExportGrid(kind, openDirectly);
    else
        FwMessageDlg(QStringLiteral("Exportovat lze jen tabulky."), DialogType::Information);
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
