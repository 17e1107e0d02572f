#include "controls/chart_view.h"
#include "controls/grid_site.h"
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QVBoxLayout>
#include <algorithm>

namespace {
LinkedProperty SortOrderOf(PropertyOwner* owner, GridDataColumn& column, TfwGridDataController& data)
{
    return {owner, "SortOrder", [&column] { return Variant(kSortOrderNames[int(column.GetSortOrder())]); },
        [&](const Variant& v) { data.SetSortOrder(column, SortOrder(std::max(0, FindEnumName(kSortOrderNames, v.ToText())))); }};
}
LinkedProperty FieldNameOf(PropertyOwner* owner, GridDataColumn& column)
{
    return {owner, "DataBinding.FieldName", [&column] { return Variant(column.FieldName()); },
        [&column](const Variant& v) { column.SetFieldName(v.ToText()); }};
}
}

struct TfwGridChartView::CategoriesPart : PropertyOwner {
    explicit CategoriesPart(TfwGridChartView& view)
        : PropertyOwner(&view, "Categories")
        , SortOrder(SortOrderOf(this, view.Categories, view.DataController))
        , FieldName(FieldNameOf(this, view.Categories))
    {
    }
    LinkedProperty SortOrder, FieldName;
};

TfwGridChartSeries::TfwGridChartSeries(TfwGridChartView& view)
    : view_(view)
    , data_(view.DataController.AddColumn())
    , sortOrder_(SortOrderOf(this, data_, view.DataController))
    , fieldName_(FieldNameOf(this, data_))
{
}

TfwGridChartSeries::~TfwGridChartSeries() { view_.DataController.RemoveColumn(data_); }

int TfwGridChartSeries::Index() const
{
    int index = 0;
    while (index < view_.SeriesCount() && &view_.Series(index) != this) ++index;
    return index;
}

QString TfwGridChartSeries::Caption() const
{
    if (!DisplayText().isEmpty()) return DisplayText();
    return data_.GetField() ? data_.GetField()->Label() : data_.FieldName();
}

void TfwGridChartSeries::PropertyChanged(const NamedProperty&) { view_.LayoutChanged(); }

TfwGridChartView::TfwGridChartView(bool bound, const QString& name)
    : TfwGridView(Kind::Chart, bound, name)
    , Categories(DataController.AddColumn())
    , categoriesPart_(std::make_unique<CategoriesPart>(*this))
{
}

TfwGridChartView::~TfwGridChartView() = default;

TfwGridChartSeries& TfwGridChartView::CreateSeries(const QString& fieldName)
{
    series_.push_back(std::make_unique<TfwGridChartSeries>(*this));
    TfwGridChartSeries& series = *series_.back();
    series.setObjectName(objectName() + fieldName);
    series.Data().SetFieldName(fieldName);
    LayoutChanged();
    return series;
}

void TfwGridChartView::DeleteSeries(int index)
{
    series_.erase(series_.begin() + index);
    LayoutChanged();
}

TfwGridChartSeries* TfwGridChartView::FindSeries(const QString& fieldName) const
{
    const auto found =
        std::ranges::find_if(series_, [&](const auto& s) { return s->Data().FieldName().compare(fieldName, Qt::CaseInsensitive) == 0; });
    return found == series_.end() ? nullptr : found->get();
}

const ChartDiagram& TfwGridChartView::Diagram() const
{
    switch (ActiveDiagram()) {
    case ChartKind::Bar: return DiagramBar;
    case ChartKind::Line: return DiagramLine;
    case ChartKind::Pie: return DiagramPie;
    default: return DiagramColumn;
    }
}

ChartData TfwGridChartView::Shown() const
{
    ChartData data;
    const std::vector<int>& order = DataController.Order();
    for (int record : order) data.categories.push_back(DataController.Text(record, Categories));
    for (const auto& series : series_) {
        if (!series->Visible()) continue;
        ChartSeries& shown = data.series.emplace_back(ChartSeries{series->Caption(), {}, series->ValueCaptionFormat()});
        shown.values.reserve(order.size());
        for (int record : order) {
            double value = 0;
            const bool isNumber = DataController.Value(record, series->Data()).ReadDouble(value);
            shown.values.push_back(isNumber ? std::optional(value) : std::nullopt);
        }
    }
    return data;
}

bool TfwGridChartView::PaintWhole(QPainter& painter, const QRect& rect)
{
    painter.fillRect(rect, Styles.Background.Color.value_or(Qt::white));
    PaintChart(painter, rect, Shown(), Diagram(), Legend, Title);
    return true;
}

// The control

TfwDBChart::TfwDBChart(QWidget* parent)
    : QFrame(parent)
    , view_(true)
    , site_(new TfwGridSite(view_, this))
{
    setFrameStyle(QFrame::NoFrame);
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->addWidget(site_);
    setFocusProxy(site_);
}

TfwDBChart::~TfwDBChart() { delete site_; } // before the view that it shows

namespace {
QJsonObject ValuesOf(const PropertyOwner& owner)
{
    QJsonObject values;
    for (const NamedProperty* property : owner.All())
        if (!property->Get().IsNull()) values[QLatin1String(property->Name())] = property->Get().ToText();
    for (const PropertyOwner* part : owner.Parts()) values[QLatin1String(part->PartName())] = ValuesOf(*part);
    return values;
}

void SetValuesOf(PropertyOwner& owner, const QJsonObject& values)
{
    for (auto value = values.begin(); value != values.end(); ++value) {
        if (value->isObject()) {
            if (PropertyOwner* part = owner.FindPart(value.key())) SetValuesOf(*part, value->toObject());
        } else if (NamedProperty* property = owner.Find(value.key())) {
            property->Set(value->toString());
        }
    }
}
constexpr const char* kChartParts[] = {"Categories", "DiagramBar", "DiagramColumn", "DiagramLine", "DiagramPie", "Legend", "Title"};
}

QByteArray TfwDBChart::SaveLayout() const
{
    QJsonObject layout{{"ActiveDiagram", view_.Find("ActiveDiagram")->Get().ToText()}};
    for (const char* part : kChartParts) layout[QLatin1String(part)] = ValuesOf(*view_.FindPart(part));
    QJsonArray series;
    for (int i = 0; i < view_.SeriesCount(); ++i) series.push_back(ValuesOf(view_.Series(i)));
    layout["Series"] = series;
    return QJsonDocument(layout).toJson(QJsonDocument::Compact);
}

void TfwDBChart::LoadLayout(const QByteArray& layout)
{
    QJsonObject values = QJsonDocument::fromJson(layout).object();
    if (values.isEmpty()) return;
    while (view_.SeriesCount() > 0) view_.DeleteSeries(0);
    for (const QJsonValue& series : values.take("Series").toArray()) SetValuesOf(view_.CreateSeries(), series.toObject());
    SetValuesOf(view_, values);
}
