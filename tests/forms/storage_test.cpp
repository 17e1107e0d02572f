#include "controls/chart_view.h"
#include "controls/pivot_grid.h"
#include "controls/tree_list.h"
#include "forms/form_storage.h"
#include "forms/toolbar_proxy.h"
#include "forms_test.h"
#include <QFile>
#include <QtEndian>

namespace {

QByteArray Stream(char sign, int version, std::initializer_list<int> numbers)
{
    QByteArray bytes(1, sign);
    bytes += char(version);
    for (const int number : numbers) {
        const qint32 little = qToLittleEndian(qint32(number));
        bytes.append(reinterpret_cast<const char*>(&little), 4);
    }
    return bytes;
}

// Writes the places of columns and bands as they were written before.
struct OldStorage : TfwFormStorage {
    using TfwFormStorage::TfwFormStorage;
    std::map<QString, QByteArray> places; // by name
    void StoreHook(Hook hook, QObject& component, QByteArray& bytes) override
    {
        if (hook == Hook::AfterStore)
            bytes = places[component.objectName()];
        else
            TfwFormStorage::StoreHook(hook, component, bytes);
    }
};

std::unique_ptr<TfwGrid> MakeGrid(bool banded)
{
    auto grid = std::make_unique<TfwGrid>();
    grid->setObjectName("grd");
    TfwGridView& view = grid->AddView(banded ? "TfwGridBandedTableView" : "TfwGridTableView", "v");
    for (const char* name : {"a", "b", "c", "d"}) view.CreateItem().setObjectName(name);
    return grid;
}

QString Places(const TfwGridView& view)
{
    QString all;
    if (view.GetKind() != TfwGridView::Kind::Banded)
        for (const TfwGridColumn* column : view.VisibleItems()) all += column->objectName();
    else
        for (int band = 0; band < view.Bands.Count(); ++band, all += '|')
            for (const TfwGridColumn* column : view.Bands.Items(band).Columns()) all += column->objectName();
    return all;
}

struct FileObserver : TestObserver {
    QString file;
    QString AskFile(const FileQuestion&) override { return file; }
};

// The rows of t as a tree: 1 (3 (9) 4 5) 2 (6 7 8).
class TfrmTree : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    TfwDBTreeList* tree = nullptr;
    bool InitForm(const TfwParams&) override
    {
        auto* const items =
            new TfwDataSet("SELECT id,name,FLOOR(id/3) AS parent FROM t ORDER BY id", {.table = "t", .keyField = "id"}, this);
        auto* const source = new DataSource(this);
        source->SetDataSet(&items->GetDataSet());
        tree = new TfwDBTreeList(&Client());
        tree->setObjectName("trlItems");
        tree->Bind(source, "id", "parent", 0);
        tree->CreateColumn("id");
        tree->CreateColumn("name");
        items->GetDataSet().Open();
        RegisterGrids({tree});
        return true;
    }
};

}

TEST_F(FormsTest, PlacesOfColumnsAreReadAsEveryVersionWroteThem)
{
    OpenMainWindow();
    const struct {
        const char* what;
        bool banded;
        std::map<QString, QByteArray> places;
        const char* expected;
    } cases[] = {
        {"1", false, {{"a", Stream('$', 1, {3})}, {"b", Stream('$', 1, {2})}, {"c", Stream('$', 1, {1})}, {"d", Stream('$', 1, {0})}},
            "dcba"},
        {"2", false, {{"a", Stream('$', 2, {2})}, {"b", Stream('$', 2, {0})}, {"c", Stream('$', 2, {1})}, {"d", Stream('$', 2, {3})}},
            "bcad"},
        {"3", false, {{"d", Stream('$', 3, {-1, -1, 0})}}, "dabc"},
        {"foreign", false, {{"d", Stream('#', 3, {-1, -1, 0})}}, "abcd"},
        {"cut", false, {{"d", "$"}}, "abcd"},
        {"bands 1", true, {{"d", Stream('$', 1, {0})}}, "abcd|"},
        // band, column, lines, row
        {"bands 2", true,
            {{"v", Stream('$', 2, {2, 0, -1, -1, 50, 1, 0, -1, -1, 60, 1})}, {"a", Stream('$', 2, {1, 0, 1, 0})},
                {"b", Stream('$', 2, {0, 0, 1, 0})}, {"c", Stream('$', 2, {1, 0, 1, 0})}, {"d", Stream('$', 2, {0, 1, 1, 0})}},
            "bd|ca|"},
        // group, sorting, column, band, lines, row
        {"bands 3", true,
            {{"v", Stream('$', 3, {2, 0, -1, -1, 50, 1, 0, -1, -1, 60, 1})}, {"a", Stream('$', 3, {-1, -1, 1, 1, 1, 0})},
                {"b", Stream('$', 3, {-1, -1, 1, 0, 1, 0})}, {"c", Stream('$', 3, {-1, -1, 0, 1, 1, 0})},
                {"d", Stream('$', 3, {-1, -1, 0, 0, 1, 0})}},
            "db|ca|"},
        {"more bands than there are bytes", true, {{"v", Stream('$', 3, {1000000, 0})}}, "abcd|"},
    };
    for (const auto& c : cases) {
        const auto before = MakeGrid(c.banded), after = MakeGrid(c.banded);
        OldStorage old("frmItems");
        old.places = c.places;
        old.AddGrid(*before);
        old.SaveStore(c.what, 0, {});
        TfwFormStorage now("frmItems");
        now.AddGrid(*after);
        now.LoadStore(c.what, 0, {});
        EXPECT_EQ(Places(*after->ActiveView()), c.expected) << c.what;
    }
    EXPECT_TRUE(observer.messages.isEmpty()) << observer.messages.join('|').toStdString();
}

TEST_F(FormsTest, LayoutsTravelInFiles)
{
    OpenMainWindow();
    GetForms()->OpenForm("frmItems");
    FileObserver asked;
    asked.file = folder.filePath("vzhled");
    TfwGridColumn& name = *Items()->View().GetColumnByFieldName("name");
    const auto load = [&] {
        name.Width = 50;
        Items()->LoadLayout();
        return name.Width();
    };
    name.Width = 123;
    Items()->SaveLayoutTo();
    name.Width = 222;
    asked.answer = DialogResult::No;
    Items()->SaveLayoutTo(); // "vzhled.stg" is there by now
    EXPECT_EQ(asked.messages.size(), 1);

    asked.file += ".stg";
    EXPECT_EQ(load(), 123);
    ASSERT_TRUE(QFile::resize(asked.file, QFile(asked.file).size() - 10));
    asked.messages.clear();
    EXPECT_EQ(load(), 50);
    EXPECT_EQ(asked.messages, QStringList("Chyba při obnovení nastavení."));
    ASSERT_TRUE(QFile::remove(asked.file));
    EXPECT_EQ(load(), 50);
    EXPECT_EQ(asked.messages.last(), "Chyba v načítání nastavení.");
    SetObserver(&observer);
}

TEST_F(FormsTest, TreesHaveLayoutsAndAPositionToo)
{
    StoreForm("frmTree", "Strom");
    OpenMainWindow();
    GetForms()->RegisterMDIForm<TfrmTree>("frmTree");
    const auto open = [&]() -> TfrmTree& {
        GetForms()->OpenForm("frmTree");
        Settle();
        return *dynamic_cast<TfrmTree*>(GetForms()->FindOpenForm("frmTree"));
    };
    TfrmTree& form = open();
    const auto& toolbar = static_cast<TfwToolBarProxy&>(form.ToolBar());
    form.LastRecord(); // 2, while all that is below 1 is closed away
    EXPECT_EQ(form.GetFieldValue("id"), 2);
    EXPECT_EQ(toolbar.PositionLabel().text(), "000006");
    EXPECT_EQ(toolbar.TotalLabel().text(), "000009");
    EXPECT_TRUE(form.ToolBar().GetExpandAction().GetVisible());
    form.ExpandAll();
    form.LastRecord();
    EXPECT_EQ(toolbar.PositionLabel().text(), "000009");

    form.tree->GetColumnByFieldName("name")->SetColIndex(0);
    form.tree->GetColumnByFieldName("name")->Width = 321;
    form.tree->View().OptionsView.Footer = true;
    form.SaveLayout();
    form.CloseForm();
    Settle();
    const TfwGridView& view = open().tree->View();
    EXPECT_EQ(view.VisibleItems().front()->FieldName(), "name");
    EXPECT_EQ(view.VisibleItems().front()->Width(), 321);
    EXPECT_TRUE(view.OptionsView.Footer());
    EXPECT_TRUE(observer.messages.isEmpty()) << observer.messages.join('|').toStdString();
}

TEST_F(FormsTest, PivotsAndChartsComeBackAsTheyWereArranged)
{
    OpenMainWindow();
    struct Lists {
        TfwDBPivotGrid pivot;
        TfwDBChart chart;
        TfwFormStorage storage{"frmItems"};
        Lists()
        {
            pivot.setObjectName("pvt");
            chart.setObjectName("cht");
            for (const char* name : {"a", "b", "c", "d"}) pivot.Data.AddField(name);
            storage.AddPivotGrid(pivot);
            storage.AddComponent(chart);
        }
        QString Rows() const
        {
            QString names;
            for (const TfwPivotField* field : pivot.Data.FieldsIn(PivotArea::Row)) names += field->FieldName();
            return names;
        }
    };
    Lists before, after;
    for (const char* name : {"d", "b", "a"}) before.pivot.Data.FindField(name)->SetArea(PivotArea::Row);
    before.pivot.Data.OptionsView.RowTotals = false;
    before.chart.View().CreateSeries("amount").DisplayText = "Částka";
    before.chart.View().ActiveDiagram = ChartKind::Pie;
    ASSERT_EQ(before.Rows(), "dba");
    before.storage.SaveStore("X", 0, {});
    after.storage.LoadStore("X", 0, {});
    EXPECT_EQ(after.Rows(), "dba");
    EXPECT_FALSE(after.pivot.Data.OptionsView.RowTotals());
    EXPECT_EQ(after.chart.View().ActiveDiagram(), ChartKind::Pie);
    ASSERT_EQ(after.chart.View().SeriesCount(), 1);
    EXPECT_EQ(after.chart.View().Series(0).Caption(), "Částka");
}
