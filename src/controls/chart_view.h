// A grid's view that draws its records as a chart, and the chart control that stands alone.
#pragma once
#include "controls/chart_painter.h"
#include "controls/grid_view.h"
#include <QFrame>

class TfwGridChartView;

class TfwGridChartSeries : public QObject, public PropertyOwner {
public:
    explicit TfwGridChartSeries(TfwGridChartView& view);
    ~TfwGridChartSeries() override;
    GridDataColumn& Data() const { return data_; }
    int Index() const;
    QString Caption() const; // the field's label where there is no text of its own
    void PropertyChanged(const NamedProperty& property) override;

    Property<QString> DisplayText{this, "DisplayText"};
    Property<QString> ValueCaptionFormat{this, "ValueCaptionFormat"};
    Property<bool> Visible{this, "Visible", true};

private:
    TfwGridChartView& view_;
    GridDataColumn& data_;
    LinkedProperty sortOrder_, fieldName_;
};

class TfwGridChartView : public TfwGridView {
public:
    explicit TfwGridChartView(bool bound, const QString& name = {});
    ~TfwGridChartView() override;

    GridDataColumn& Categories; // what stands below the columns
    TfwGridChartSeries& CreateSeries(const QString& fieldName = {});
    void DeleteSeries(int index);
    int SeriesCount() const { return int(series_.size()); }
    TfwGridChartSeries& Series(int index) const { return *series_.at(size_t(index)); }
    TfwGridChartSeries* FindSeries(const QString& fieldName) const;

    Property<ChartKind> ActiveDiagram{this, "ActiveDiagram"};
    ChartDiagram DiagramBar{this, "DiagramBar", ChartKind::Bar};
    ChartDiagram DiagramColumn{this, "DiagramColumn", ChartKind::Column};
    ChartDiagram DiagramLine{this, "DiagramLine", ChartKind::Line};
    ChartDiagram DiagramPie{this, "DiagramPie", ChartKind::Pie};
    const ChartDiagram& Diagram() const;
    ChartLegend Legend{this, "Legend"};
    ChartTitle Title{this, "Title"};

    ChartData Shown() const; // in the order and with the filter of the data controller
    bool PaintWhole(QPainter& painter, const QRect& rect) override;

private:
    struct CategoriesPart;
    std::unique_ptr<CategoriesPart> categoriesPart_;
    std::vector<std::unique_ptr<TfwGridChartSeries>> series_;
};

// A chart on its own. Users choose its fields, kind and looks by EditChart.
class TfwDBChart : public QFrame {
public:
    explicit TfwDBChart(QWidget* parent = nullptr);
    ~TfwDBChart() override;
    TfwGridChartView& View() { return view_; }
    DataSource* GetDataSource() const { return view_.DataController.GetDataSource(); }
    void SetDataSource(DataSource* source) { view_.DataController.SetDataSource(source); }
    // What users arranged, without the data.
    QByteArray SaveLayout() const;
    void LoadLayout(const QByteArray& layout); // what it doesn't know is passed over

private:
    TfwGridChartView view_;
    TfwGridSite* site_;
};

void EditChart(TfwDBChart& chart); // modal; every change shows at once
