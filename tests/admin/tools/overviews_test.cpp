// Overviews that administrators define: how each kind shows its rows, who sees and who changes them.
#include "../admin_test.h"
#include "admin/duplicate_form.h"
#include "admin/tools/overviews.h"
#include "base/sql_literals.h"
#include "controls/chart_view.h"
#include "controls/pivot_grid.h"
#include "controls/tree_list.h"
#include "core/right_keys.h"
#include "forms/sql_text_edit.h"
#include <QTextEdit>

struct OverviewsTest : AdminTest {
    OverviewsTest() { RegisterOverviewPackage(); }

    TfrmAcViewer& Open()
    {
        if (!main) OpenMainWindow();
        GetForms()->OpenForm("frmViewer");
        Work();
        return dynamic_cast<TfrmAcViewer&>(*GetActiveMDIForm());
    }
    static QString Key(const QString& name)
    {
        return Value("SELECT lntObjectID FROM _LangText WHERE lnt_obtID=3 AND lnt_lngID=1029 AND lntShortText='" + name + "'").ToText();
    }
    static QStringList Offered()
    {
        QStringList names;
        for (const ImageComboItem& item : Shown<TfwImageComboBox>("cboView")->GetProperties().Items()) names += item.description;
        return names;
    }
    static QString Stored(const QString& id)
    {
        return Rows("SELECT sqcCommand,grwType,grwExtInfo,lntShortText,frmNote FROM _Forms INNER JOIN _GridView ON grw_frvID=frmID INNER "
                    "JOIN _SqlCommands ON sqcID=grw_sqcID INNER JOIN _LangText ON lntObjectID=frmID AND lnt_lngID=1029 AND lnt_obtID=3 "
                    "WHERE frmID='"
            + id + "'")
            .join('\n');
    }
    static QString Describe(const TfrmAcViewer& viewer)
    {
        QWidget* const control = viewer.GetMainGrid();
        if (const auto* const pivot = dynamic_cast<TfwDBPivotGrid*>(control)) return "pivot " + QString::number(pivot->Data.FieldCount());
        if (auto* const chart = dynamic_cast<TfwDBChart*>(control)) return "chart " + QString::number(chart->View().SeriesCount());
        if (const auto* const tree = dynamic_cast<TfwDBTreeList*>(control))
            return QStringLiteral("tree %1 %2").arg(tree->View().ItemCount()).arg(tree->TopNodes().size());
        auto* const grid = dynamic_cast<TfwGrid*>(control);
        if (!grid) return "nothing";
        if (const auto* const chart = dynamic_cast<TfwGridChartView*>(grid->ActiveView())) {
            const ChartData data = chart->Shown();
            return QStringLiteral("%1 %2").arg(chart->ActiveDiagram() == ChartKind::Bar ? "bars" : "columns").arg(chart->SeriesCount());
        }
        return QStringLiteral("%1 %2 %3")
            .arg(grid->ActiveView()->ClassName())
            .arg(grid->ActiveView()->VisibleItems().size())
            .arg(grid->ActiveView()->DataController.RecordCount());
    }
};

TEST_F(OverviewsTest, EachKindShowsTheRows)
{
    TfrmAcViewer& viewer = Open();
    EXPECT_EQ(Describe(viewer), "nothing");
    const QString id = Key("Mzdové položky");
    GetDB().Run(
        "UPDATE _SqlCommands SET sqcCommand='SELECT kzamKod,kzamParent,kzamUroven,kzamPouzit FROM cisKzam WHERE kzamKod LIKE ''1%''' "
        "WHERE sqcID=(SELECT grw_sqcID FROM _GridView WHERE grw_frvID='"
        + id + "')");
    const int rows = int(Value("SELECT COUNT(*) FROM cisKzam WHERE kzamKod LIKE '1%'").ToInt());
    const struct {
        const char *kind, *settings, *shown;
    } cases[] = {{"1", "", "TfwGridDBTableView 4 %1"}, {"2", "", "TfwGridDBBandedTableView 4 %1"}, {"7", "", "TfwGridDBCardView 4 %1"},
        {"3", "CVType=DB#CVCateg=kzamKod#CVSeries=kzamUroven;kzamPouzit#", "bars 2"},
        {"3", "CVCateg=kzamKod#CVSeries=kzamUroven#", "columns 1"}, {"4", "TVID=kzamKod#TVParent=kzamParent#TVRootval={NULL}#", "tree 4 1"},
        {"4", "TVID=kzamKod#TVParent=kzamParent#TVRootval=1#", "tree 4 %2"}, {"5", "", "pivot 4"}, {"6", "", "chart 0"},
        {"9", "", "nothing"}};
    const auto below = Value("SELECT COUNT(*) FROM cisKzam WHERE kzamParent='1'").ToInt() + 1;
    for (const auto& one : cases) {
        GetDB().Run("UPDATE _GridView SET grwType=@kind,grwExtInfo=@settings WHERE grw_frvID=@id",
            {{"kind", one.kind}, {"settings", one.settings}, {"id", id}});
        viewer.LoadOverview(id);
        Work();
        QString shown = one.shown;
        shown.replace("%1", QString::number(rows)).replace("%2", QString::number(below));
        EXPECT_EQ(Describe(viewer), shown) << one.kind;
        EXPECT_FALSE(IsInDialog());
        EXPECT_EQ(viewer.windowTitle(), "Mzdové položky");
    }
}

TEST_F(OverviewsTest, ALayoutBelongsToItsOverview)
{
    TfrmAcViewer& viewer = Open();
    const auto column = [&]() -> TfwGridColumn& { return dynamic_cast<TfwGrid&>(*viewer.GetMainGrid()).ActiveView()->Items(0); };
    viewer.LoadOverview(Key("Mzdové položky"));
    column().Width = 333;
    viewer.SaveLayout();
    viewer.LoadOverview(Key("Klasifikace zaměstn."));
    viewer.LoadOverview(Key("Mzdové položky"));
    EXPECT_EQ(column().Width(), 333);
    column().Width = 99;
    GetApp().NotifyPackages("BRMT", "cboGridViewsPropertiesEditValueChanged");
    EXPECT_EQ(column().Width(), 333);
    EXPECT_EQ(Value("SELECT pseObjectID FROM _PropertyStore WHERE pseStore IS NOT NULL"), Key("Mzdové položky"));
}

// What a user can arrange in each kind, and what it looks like.
TEST_F(OverviewsTest, LayoutsComeBackAfterTheNextStart)
{
    const QString id = Key("Mzdové položky");
    const auto viewOf = [](QWidget* control) -> TfwGridView& {
        auto* const tree = dynamic_cast<TfwDBTreeList*>(control);
        return tree ? tree->View() : *dynamic_cast<TfwGrid&>(*control).ActiveView();
    };
    const auto arrange = [&](QWidget* control) {
        if (auto* const pivot = dynamic_cast<TfwDBPivotGrid*>(control)) return pivot->Data.Fields(1).SetArea(PivotArea::Row);
        if (auto* const chart = dynamic_cast<TfwDBChart*>(control)) {
            chart->View().ActiveDiagram = ChartKind::Pie;
            chart->View().CreateSeries("mdkodId");
            return;
        }
        TfwGridView& view = viewOf(control);
        if (auto* const chart = dynamic_cast<TfwGridChartView*>(&view)) {
            chart->Legend.Position = ChartPosition::Left; // the overview itself says which diagram
            return;
        }
        view.Items(1).Width = 333;
        view.Items(0).SetVisible(false);
    };
    const auto describe = [&](QWidget* control) {
        if (auto* const pivot = dynamic_cast<TfwDBPivotGrid*>(control)) return QString::number(int(pivot->Data.Fields(1).Area()));
        if (auto* const chart = dynamic_cast<TfwDBChart*>(control))
            return QStringLiteral("%1 %2").arg(int(chart->View().ActiveDiagram())).arg(chart->View().SeriesCount());
        TfwGridView& view = viewOf(control);
        if (auto* const chart = dynamic_cast<TfwGridChartView*>(&view)) return QString::number(int(chart->Legend.Position()));
        return QStringLiteral("%1 %2").arg(view.Items(1).Width()).arg(view.Items(0).Visible());
    };
    const auto start = [&]() -> TfrmAcViewer& {
        WorkAs("clerk", "heslo123");
        RegisterOverviewPackage();
        TfrmAcViewer& viewer = Open();
        viewer.LoadOverview(id);
        return viewer;
    };
    Open();
    LogInAs("clerk");
    for (const char* const kind : {"1", "2", "3", "4", "5", "6", "7"}) {
        GetDB().Run("UPDATE _GridView SET grwType=@kind,grwExtInfo='TVID=Kód#TVParent=Název#TVRootval={NULL}#CVCateg=Kód#CVSeries=Kód#' "
                    "WHERE grw_frvID=@id DELETE FROM _PropertyStore",
            {{"kind", kind}, {"id", id}});
        TfrmAcViewer& viewer = start();
        const QString before = describe(viewer.GetMainGrid());
        arrange(viewer.GetMainGrid());
        const QString arranged = describe(viewer.GetMainGrid());
        EXPECT_NE(arranged, before) << kind;
        viewer.SaveLayout();
        EXPECT_EQ(describe(start().GetMainGrid()), arranged) << kind;
    }
}

TEST_F(OverviewsTest, OpensByTheNameOfItsForm)
{
    Open();
    const QString id = Key("Mzdové položky"), copy = DuplicateForm(id);
    SeeOnlyCentre("300");
    GetDB().Run("UPDATE _SqlCommands SET sqcCommand='SELECT kdaId FROM kdaPracPom WHERE kdaHs_hsId IN (SELECT hsId FROM cisStred WHERE "
                "hsCislo IN (#HS#,300)) #HSPRAVA#' WHERE sqcID IN (SELECT grw_sqcID FROM _GridView WHERE grw_frvID=@id)",
        {{"id", copy}});
    GetDB().Run("UPDATE _Forms SET frmType=2 WHERE frmID=@id UPDATE _GridView SET grwDefault=0,grwSystem=1 WHERE grw_frvID=@id",
        {{"id", copy}}); // as older ones are, which became reports
    TfwParams answers;
    answers.SetValue("HS", 100);
    answers.SetValue("FormCaption", "Poměry (100)");
    GetForms()->OpenForm("Copy1Ofvwr" + id, answers);
    Work();
    const auto& viewer = dynamic_cast<TfrmAcViewer&>(*GetActiveMDIForm());
    EXPECT_EQ(Describe(viewer),
        "TfwGridDBTableView 1 "
            + Value("SELECT COUNT(*) FROM kdaPracPom INNER JOIN cisStred ON hsId=kdaHs_hsId WHERE hsCislo='300'").ToText());
    EXPECT_EQ(viewer.windowTitle(), "Poměry (100)");
    EXPECT_EQ(Offered().size(), 3);

    GetDB().Run("UPDATE _Forms SET frmType=3 WHERE frmID=@id UPDATE _GridView SET grwDefault=1 WHERE grw_frvID=@id", {{"id", copy}});
    Open();
    EXPECT_TRUE(Offered().contains("Mzdové položky (Copy1Ofvwr" + id + ")"));
}

TEST_F(OverviewsTest, AQueryThatFailsChangesNothing)
{
    TfrmAcViewer& viewer = Open();
    const QString id = Key("Mzdové položky"), before = Stored(id);
    const Variant people = Value("SELECT COUNT(*) FROM kdOsoba");
    viewer.LoadOverview(id);
    const auto enter = [](const char* sql) {
        auto* const text = Shown<SqlTextEdit>("mmoSQL");
        if (text) text->setPlainText(sql);
        return text && Press("btnNext");
    };
    {
        const Steps steps(
            {[&] { return enter("SELECT nic FROM nikde"); }, [] { return Answer("Chyba při načítání podkladového dotazu gridu.", "OK"); },
                [&] { return enter("DELETE FROM kdOsoba"); }, [] { return Answer("SELECT", "OK"); }, [] { return Press("btnClose"); }});
        viewer.EditRecord();
    }
    EXPECT_EQ(Stored(id), before);
    EXPECT_EQ(Value("SELECT COUNT(*) FROM kdOsoba"), people);
    GetDB().Run("DELETE FROM _DataSets WHERE dst_frmID=@id", {{"id", id}});
    {
        const Steps steps({[&] { return TypeInto("edtName", "Střediska"); }, [&] { return enter("SELECT hsNazev FROM cisStred"); },
            [] { return Shown("mmoNote") && Press("btnNext"); }});
        viewer.EditRecord();
    }
    Work();
    EXPECT_EQ(Describe(viewer), "TfwGridDBTableView 1 5");
    EXPECT_EQ(viewer.windowTitle(), "Střediska");
    EXPECT_EQ(Stored(id), "SELECT hsNazev FROM cisStred|1||Střediska|");
    EXPECT_EQ(Rows("SELECT frcFieldName FROM _FormControls WHERE frc_frvID='" + id + "'"), QStringList("hsNazev"));
    EXPECT_EQ(Rows("SELECT dstName FROM _DataSets WHERE dst_frmID='" + id + "'"), QStringList("grdView")); // its filters need it

    GetDB().Run("UPDATE _SqlCommands SET sqcCommand='SELECT nic' WHERE sqcCommand LIKE '%cisStred'");
    EXPECT_TRUE(kit::answer("OK", [&] { viewer.LoadOverview(id); }).contains("Chyba při načítání"));
    EXPECT_EQ(Describe(viewer), "nothing");
}

TEST_F(OverviewsTest, TreesAndChartsAskForTheirFields)
{
    TfrmAcViewer& viewer = Open();
    const QString tree = Key("Klasifikace zaměstn."), chart = Key("Lidé ve střediscích");
    const QString sql = Stored(tree).section('|', 0, 0);
    viewer.LoadOverview(tree);
    {
        const Steps steps({[] { return Press("btnNext"); },
            [] {
                auto* const root = Shown<CustomEdit>("TVRootval");
                root->SelectAll();
                kit::key(root->Input(), Qt::Key_Delete);
                return root->Text().isEmpty();
            },
            [] { return !Shown("btnNext")->isEnabled(); }, [] { return Press("btnSetNull"); }, [] { return Press("btnNext"); },
            [] { return Shown("mmoNote") && Press("btnBack"); }, [] { return TypeInto("TVRootval", "1"); }, [] { return Press("btnNext"); },
            [] { return Shown("mmoNote") && Press("btnNext"); }});
        viewer.EditRecord();
    }
    EXPECT_EQ(Stored(tree), sql + "|4|TVID=Kód#TVParent=Nadřízený#TVRootval=1#|Klasifikace zaměstn.|");
    viewer.LoadOverview(chart);
    const QString before = Stored(chart);
    {
        const Steps steps({[] { return Press("btnNext"); }, [] { return Shown("grdSeries") && Press("btnNext"); },
            [] { return Shown("mmoNote") && Press("btnNext"); }});
        viewer.EditRecord();
    }
    EXPECT_EQ(Stored(chart), before);
    EXPECT_EQ(Describe(viewer), "columns 1");
}

TEST_F(OverviewsTest, OthersSeeWhatTheyHaveARightTo)
{
    TfrmAcViewer& own = Open();
    const QStringList all{"Klasifikace zaměstn.", "Lidé ve střediscích", "Mzdové položky"};
    EXPECT_EQ(Offered(), all);
    own.LoadOverview(Key("Mzdové položky"));
    EXPECT_TRUE(kit::becomes([&] { return Offers(own, "actEdit") && Offers(own, "actDelete"); }));
    for (const char* const name : {"Lidé ve střediscích", "Klasifikace zaměstn."}) // the second one is everybody's after all
        ASSERT_TRUE(GetDB().AddRightObject(CreateGuidID(), rights::kForms, obt::kForm, Key(name)));
    GetDB().Run(
        "INSERT INTO _UsrGrpRights (ugr_usgID,ugr_rigID,ugrReadOnly) SELECT @all,rigID,1 FROM _RightObjects WHERE rigObjectID=@form",
        {{"all", kAllUsersGroupID}, {"form", Key("Klasifikace zaměstn.")}});

    LogInAs("clerk");
    WorkAs("clerk", "heslo123");
    RegisterOverviewPackage();
    TfrmAcViewer& viewer = Open();
    EXPECT_EQ(Offered(), QStringList({"Klasifikace zaměstn.", "Mzdové položky"}));
    viewer.LoadOverview(Key("Mzdové položky"));
    Work();
    EXPECT_EQ(Describe(viewer).section(' ', 0, 0), "TfwGridDBTableView");
    EXPECT_TRUE(kit::becomes([&] { return Offers(viewer, "actRefresh"); }));
    for (const char* const action : {"actNew", "actEdit", "actDelete"}) EXPECT_FALSE(Offers(viewer, action)) << action;
    viewer.EditRecord();
    viewer.DeleteRecord();
    EXPECT_FALSE(IsInDialog());
    EXPECT_TRUE(kit::answer("OK", [&] { viewer.LoadOverview(Key("Lidé ve střediscích")); }).contains("Nenalezen formulář k volané akci."));
}

TEST_F(OverviewsTest, ADeletedOneLeavesNothing)
{
    TfrmAcViewer& viewer = Open();
    const QString id = Key("Mzdové položky");
    const auto left = [&] {
        return Rows("SELECT (SELECT COUNT(*) FROM _Forms WHERE frmID='" + id + "'),(SELECT COUNT(*) FROM _GridView WHERE grw_frvID='" + id
            + "'),(SELECT COUNT(*) FROM _SqlCommands WHERE sqcCommand LIKE '%mdkodPlati <> 0%'),(SELECT COUNT(*) FROM _LangText WHERE "
              "lntObjectID='"
            + id + "')");
    };
    viewer.LoadOverview(id);
    EXPECT_EQ(left(), QStringList("1|1|1|4"));
    kit::answer("Ne", [&] { viewer.DeleteRecord(); });
    EXPECT_EQ(left(), QStringList("1|1|1|4"));
    kit::answer("Ano", [&] { viewer.DeleteRecord(); });
    EXPECT_EQ(left(), QStringList("0|0|0|0"));
    EXPECT_EQ(Offered().size(), 2);
    EXPECT_EQ(Describe(viewer), "nothing");
}
