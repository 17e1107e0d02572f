// Charts: what is painted where, and layouts that come back.
#include "controls/chart_view.h"
#include "controls/grid.h"
#include "testkit.h"
#include <QApplication>
#include <QTabBar>
#include <QTimer>

namespace {
struct Charted {
    Charted()
    {
        table.Define({{"Mesic", FieldType::String, 20}, {"Mzdy", FieldType::Float}, {"Odmeny", FieldType::Float}});
        table.AppendRow({"leden", 1200000.0, 90000.0});
        table.AppendRow({"únor", 1150000.0, Variant()});
        table.AppendRow({"březen", 1310000.0, -60000.0});
        table.Open();
        source.SetDataSet(&table);
        view = dynamic_cast<TfwGridChartView*>(&grid.AddView("TfwGridDBChartView", "graf"));
        view->DataController.SetDataSource(&source);
        view->Categories.SetFieldName("Mesic");
        view->CreateSeries("Mzdy").DisplayText = "Mzdy bez náhrad a příplatků";
        view->CreateSeries("Odmeny");
        view->Title.Text = "Vyplacené mzdy a odměny";
        view->DiagramColumn.Values.CaptionPosition = ChartCaptions::OutsideEnd;
        grid.resize(700, 360);
    }
    MemTable table;
    DataSource source;
    TfwGrid grid;
    TfwGridChartView* view;
};
}

TEST(Chart, ShowsRecordsInTheirOrder)
{
    Charted c;
    c.view->Find("Categories.SortOrder")->Set("soDescending");
    const ChartData data = c.view->Shown();
    EXPECT_EQ(data.categories.join(','), "únor,leden,březen");
    EXPECT_FALSE(data.series[1].values[0]); // a gap, not a zero
    c.view->Series(0).Visible = false;
    EXPECT_EQ(c.view->Shown().series.size(), 1u);
    c.view->Series(0).Visible = true;
    c.view->Find("Categories.SortOrder")->Set("soNone");
    for (const char* kind : {"Column", "Bar", "Line", "Pie"}) {
        c.view->Find("ActiveDiagram")->Set(kind);
        c.view->DiagramPie.Values.CaptionPosition = ChartCaptions::Center;
        c.view->DiagramBar.AxisValue.Title = "Kč";
        kit::picture(&c.grid, QString("chart_") + kind);
    }
}

TEST(Chart, UsersMakeTheirOwnAndItComesBack)
{
    Charted c;
    TfwDBChart chart;
    chart.resize(500, 300);
    chart.SetDataSource(&c.source);
    chart.show();
    QTimer::singleShot(0, &chart, [&] {
        QWidget* dialog = QApplication::activeModalWidget();
        auto* grid = dynamic_cast<TfwGrid*>(dialog->findChild<QTabBar*>()->parentWidget()->parentWidget());
        TfwGridView& list = *grid->ActiveView();
        const auto set = [&](int record, const Variant& value) {
            list.DataController.FocusRecord(record);
            list.DataController.SetFocusedValue(list.Items(1).Data(), value);
            list.OnEditValueChanged(list, list.Items(1));
        };
        set(1, "pruhy");
        set(2, "Mesic");
        set(5, true); // the second amount
        kit::picture(dialog, "chart_editor");
        dialog->close();
    });
    EditChart(chart);
    TfwDBChart other;
    other.SetDataSource(&c.source);
    other.LoadLayout("nonsense");
    other.LoadLayout(chart.SaveLayout());
    EXPECT_EQ(other.View().ActiveDiagram(), ChartKind::Bar);
    EXPECT_EQ(other.View().Shown().categories.join(','), "leden,únor,březen");
    ASSERT_EQ(other.View().SeriesCount(), 1);
    EXPECT_EQ(other.View().Series(0).Caption(), "Odmeny");
}
