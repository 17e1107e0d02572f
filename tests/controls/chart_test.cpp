// Charts: what is painted where, and layouts that come back.
#include "controls/chart_view.h"
#include "controls/grid.h"
#include "testkit.h"
#include <QApplication>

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
    if (!qEnvironmentVariableIsSet("SHOTS")) return;
    c.view->Series(0).Visible = true;
    c.view->Find("Categories.SortOrder")->Set("soNone");
    for (const char* kind : {"Column", "Bar", "Line", "Pie"}) {
        c.view->Find("ActiveDiagram")->Set(kind);
        c.view->DiagramPie.Values.CaptionPosition = ChartCaptions::Center;
        c.view->DiagramBar.AxisValue.Title = "Kč";
        c.grid.grab().save(QString("/tmp/chart_%1.png").arg(kind));
    }
}
