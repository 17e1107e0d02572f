// The dialog in which users make a chart of their own from the fields of its data.
#include "controls/button.h"
#include "controls/chart_view.h"
#include "controls/grid.h"
#include "controls/settings_list.h"
#include <QDialog>
#include <QScreen>
#include <QVBoxLayout>

namespace {
// FindEnumName's number picks the text here, so each list has to keep the order and length of its
// enum's names. The borders' three texts stand for Default, None and Single, and the sides' six
// for Default, None, Left, Top, Right and Bottom.
constexpr const char kChartAligns[] = "výchozí|na začátku|uprostřed|na konci", kChartBorders[] = "výchozí|žádný|jednoduchý",
                     kChartSides[] = "výchozí|skrýt|vlevo|nahoře|vpravo|dole";

// Choices stand in the order of the setting's values. "%" is the diagram shown.
struct ChartEditorRow {
    const char* caption;
    // Null makes the row a heading: Load then passes on the caption alone.
    const char* path = nullptr;
    // Null lets the property itself decide which editor it gets.
    const char* choices = nullptr;
};
// Rows appear in this order, each group below its heading. A path has to name a property that
// exists, as Load dereferences what it finds without a check.
const ChartEditorRow kChartEditorRows[] = {
    {"Nadpis"},
    {"Text", "Title.Text"},
    {"Zarovnání", "Title.Alignment", kChartAligns},
    {"Umístění", "Title.Position", kChartSides},
    {"Legenda"},
    {"Umístění", "Legend.Position", kChartSides},
    {"Zarovnání", "Legend.Alignment", kChartAligns},
    {"Rámeček", "Legend.Border", kChartBorders},
    {"Osa popisků"},
    {"Zobrazit", "%.AxisCategory.Visible"},
    {"Název", "%.AxisCategory.Title"},
    {"V opačném pořadí", "%.AxisCategory.CategoriesInReverseOrder"},
    {"Mřížka", "%.AxisCategory.GridLines"},
    {"Osa hodnot"},
    {"Zobrazit", "%.AxisValue.Visible"},
    {"Název", "%.AxisValue.Title"},
    {"Formát čísel", "%.AxisValue.TickMarkLabelFormat"},
    {"Mřížka", "%.AxisValue.GridLines"},
    {"Hodnoty"},
    {"Popis hodnot", "%.Values.CaptionPosition", "skrýt|uvnitř u osy|uprostřed|uvnitř na konci|za koncem"},
    {"Každý popisek jinou barvou", "%.Values.VaryColorsByCategory"},
};

// Edits go straight into the chart's view through the rows' setters, so closing the dialog has
// nothing left to store and there is no way to cancel.
class ChartEditor : public QDialog {
public:
    explicit ChartEditor(TfwDBChart& chart)
        : QDialog(&chart)
        , view_(chart.View())
        , grid_(this)
        , list_(grid_.AddView("TfwGridTableView"))
    {
        setWindowTitle("Nastavení grafu");
        auto* column = new QVBoxLayout(this);
        column->addWidget(&grid_);
        auto* close = new TfwButton("&Zavřít", this);
        connect(close, &QPushButton::clicked, this, &QDialog::accept);
        column->addWidget(close, 0, Qt::AlignRight);
        resize(QSize(450, 520).boundedTo(screen()->availableSize() * 9 / 10));
        // Every edit rebuilds all rows. Rows made for the former diagram would go on changing that
        // one's properties, since their getters and setters hold references to them.
        list_.OnEdited = [this] { Load(); }; // another kind of chart has settings of its own
        Load();
    }

private:
    // Makes a row that shows translated texts while the property keeps its enum name. Both ways go
    // through the position: a border of "None" is name 1 and shows as "žádný", and choosing
    // "jednoduchý", text 2, stores "Single". The property is held by reference and has to outlive
    // the row.
    SettingRow Choice(const char* caption, NamedProperty& property, const QString& choices)
    {
        const QStringList texts = choices.split('|');
        return {QString::fromUtf8(caption), list_.EditorFor("TfwImageComboBoxProperties", choices),
            [&property, texts] { return Variant(texts.value(FindEnumName(property.Choices(), property.Get().ToText()))); },
            [&property, texts](const Variant& value) {
                // A text outside the list leaves the property as it was. The position is used on
                // the names unchecked, so there may not be more texts than names.
                if (const qsizetype chosen = texts.indexOf(value.ToText()); chosen >= 0) property.Set(property.Choices()[chosen]);
            }};
    }

    // Builds the whole list from the present state of the view: the kind of chart, the category
    // field, a check box for each numeric field, then the fixed rows of the table.
    void Load()
    {
        std::vector<SettingRow> rows{{"Data"}};
        rows.push_back(Choice("Typ grafu", view_.ActiveDiagram, "sloupce|pruhy|čáry|koláč"));
        const DataSet* data = view_.DataController.GetDataSet();
        // The two lists run in parallel, a field's name and its label at the same position. The
        // empty pair in front lets users choose no category field. Without a data set it is the
        // only pair, and the loop over the values below doesn't run.
        QStringList names{""}, labels{""};
        for (int i = 0; data && i < data->FieldCount(); ++i)
            if (data->GetField(i).Visible) {
                names.push_back(data->GetField(i).Name());
                labels.push_back(data->GetField(i).Label());
            }
        rows.push_back({"Popisky podle", list_.EditorFor("TfwImageComboBoxProperties", labels.join('|')),
            [=, this] { return Variant(labels.value(names.indexOf(view_.Categories.FieldName()))); },
            [=, this](const Variant& label) {
                // An unknown label gives position -1 and so an empty name, the same as choosing
                // the empty entry.
                view_.Categories.SetFieldName(names.value(labels.indexOf(label.ToText())));
                view_.LayoutChanged();
            }});
        rows.push_back({"Zobrazené hodnoty"});
        // Starts at 1 to pass over the empty pair.
        for (qsizetype i = 1; i < names.size(); ++i) {
            const QString name = names[i];
            if (!IsNumberType(data->FieldByName(name).Type())) continue;
            rows.push_back(
                {labels[i], list_.EditorFor("TfwCheckBoxProperties"), [=, this] { return Variant(view_.FindSeries(name) != nullptr); },
                    [=, this](const Variant& shown) {
                        // Looked up again at each edit instead of being captured, because the
                        // series may have been made or deleted since the row was built. Acting
                        // only where box and series disagree avoids a second series for the same
                        // field.
                        const TfwGridChartSeries* series = view_.FindSeries(name);
                        if (shown.ToBool() && !series) view_.CreateSeries(name);
                        if (!shown.ToBool() && series) view_.DeleteSeries(series->Index());
                    }});
        }
        for (const ChartEditorRow& row : kChartEditorRows) {
            if (!row.path) {
                rows.push_back({QString::fromUtf8(row.caption)});
                continue;
            }
            // Puts the part name of the diagram shown in place of "%", so that one table serves
            // all kinds of chart.
            NamedProperty& property = *view_.Find(QString(row.path).replace("%", view_.Diagram().PartName()));
            if (row.choices)
                rows.push_back(Choice(row.caption, property, QString::fromUtf8(row.choices)));
            else
                rows.push_back({QString::fromUtf8(row.caption), list_.EditorFor(property), [&property] { return property.Get(); },
                    [&property](const Variant& value) { property.Set(value); }});
        }
        list_.Show(std::move(rows));
    }

    // The order matters: list_ is built from a view that grid_ creates, so grid_ has to stand
    // before it.
    TfwGridChartView& view_;
    TfwGrid grid_;
    SettingsList list_;
};
}

// Returns when the dialog is closed; the dialog lives just for this statement.
void EditChart(TfwDBChart& chart) { ChartEditor(chart).exec(); }
