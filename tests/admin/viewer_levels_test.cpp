// A list that an administrator makes from nothing: its form, its levels with their queries, and what it shows at once.
#include "admin/viewer_levels.h"
#include "admin_test.h"
#include "controls/control_data.h"
#include "forms/form_container.h"
#include "forms/forms.h"
#include "forms/sql_text_edit.h"
#include <QTextEdit>

struct ViewerLevelsTest : AdminTest {
    static constexpr char kCentres[] = "SELECT hsId,hsCislo,hsNazev FROM cisStred ORDER BY hsCislo";
    static constexpr char kEmployments[] = "SELECT kdaId,kdaCisPrac FROM kdaPracPom WHERE kdaHs_hsId=#MDST_hsId# ORDER BY kdaCisPrac";

    static TfwViewer& Front() { return dynamic_cast<TfwViewer&>(*GetActiveMDIForm()); }
    void Save()
    {
        Front().SaveRecord();
        Work();
    }
    // Its record, with the page of its levels in front.
    void NewForm(const QString& name)
    {
        if (!main) OpenMainWindow();
        GetForms()->OpenContainer("frmFormsContainer", {}, {}, {});
        Work();
        Front().NewRecord();
        EXPECT_TRUE(TypeInto("grpFormfrmName", name));
        EXPECT_TRUE(TypeInto("grpFormlntShortText", name));
        Save();
        Front().Container()->ShowInnerForm("frmViewerStructure", true);
        Work();
        if (Front().GetFormName() == "frmForms") Keys({Qt::Key_F6}, Qt::ControlModifier);
    }
    static void ChooseQuery(const QString& sql, const QString& key)
    {
        const Steps steps({[&] {
                               auto* const text = Shown<SqlTextEdit>("mmoCommand");
                               if (text) text->setPlainText(sql);
                               return text != nullptr;
                           },
            [&] { return TypeInto("sqcKeyField", key); }, [] { return Press("btnOK"); }});
        EXPECT_TRUE(Press("grpLevelbtnQuery"));
    }
    struct Level {
        QString name, order, sql, key = "hsId", parent = {};
        ViewerKind kind = ViewerKind::Table;
    };
    static DataSet& Record() { return *Shown<CustomEdit>("grpLevelvwsName")->Binding()->GetDataSet(); }
    void AddLevel(const Level& level)
    {
        Front().NewRecord();
        Work();
        EXPECT_TRUE(TypeInto("grpLevelvwsName", level.name));
        EXPECT_TRUE(TypeInto("grpLevelvwsOrder", level.order));
        if (!level.parent.isEmpty()) Record().SetValue("vws_vwsID", LevelID(level.parent));
        Record().SetValue("vwsType", int(level.kind));
        ChooseQuery(level.sql, level.key);
        Save();
    }
    static QString LevelID(const QString& name) // the newest: the sample company has lists of its own
    {
        return Value("SELECT TOP 1 vwsID FROM _ViewerStructure WHERE vwsName='" + name + "' ORDER BY vwsLastUpdated DESC").ToText();
    }
    // In a new window, which comes to the front.
    TfwViewer& OpenList(const QString& name)
    {
        GetForms()->OpenForm(name);
        Work();
        EXPECT_EQ(Front().GetFormName(), name);
        return Front();
    }
    void Close(TfwViewer& list)
    {
        list.CloseForm();
        Work();
    }
    static QString Columns(const TfwGridView& view)
    {
        QStringList fields;
        for (const TfwGridColumn* column : view.VisibleItems()) fields += column->FieldName();
        return fields.join(',');
    }
    void ChooseLevel(const QString& name, int page)
    {
        Front().SwitchPage(0);
        Work();
        EXPECT_TRUE(Front().LocateKey(LevelID(name)));
        Front().SwitchPage(page);
        Work();
    }
};

TEST_F(ViewerLevelsTest, AListMadeFromNothingOpensAtOnce)
{
    NewForm("frmMojeStrediska");
    AddLevel({"Strediska", "10", kCentres});
    AddLevel({"Pomery", "20", kEmployments, "kdaId", "Strediska"});
    AddLevel({"Adresa", "30", "SELECT hsId,hsNazev FROM cisStred WHERE hsId=#MDST_hsId#", "hsId", "Strediska"});
    {
        TfwViewer& list = OpenList("frmMojeStrediska");
        EXPECT_EQ(list.GetRecordCount(), 5);
        EXPECT_EQ(Columns(*list.RootLevel().View()), "hsId,hsCislo,hsNazev");
        ASSERT_EQ(list.RootLevel().Details().size(), 2u);
        TfwGridView& view = *list.RootLevel().View();
        view.OnDetailExpanding(view, 0);
        EXPECT_EQ(list.RootLevel().Details()[0]->GetRecordCount(),
            Value("SELECT COUNT(*) FROM kdaPracPom INNER JOIN cisStred ON hsId=kdaHs_hsId WHERE hsCislo='100'"));
        Close(list);
    }
    ChooseLevel("Strediska", 1); // it was opened meanwhile
    ChooseQuery("SELECT hsId,hsNazev AS Jmeno FROM cisStred WHERE hsCislo>'100'", "hsId");
    Save();
    // The other one's query is changed by a script, and one of its columns gets a name.
    GetDB().Run(
        "UPDATE _SqlCommands SET sqcCommand='SELECT kdaId,kdaDatVZPV FROM kdaPracPom WHERE kdaHs_hsId=#MDST_hsId#' WHERE sqcKeyField="
        "'kdaId' AND sqcCommand LIKE '%#MDST_hsId#%'"
        " INSERT INTO _FormControls (frcID,frc_frvID,frcParentGrid,frcFieldName) SELECT 'C',frmID,'grdPomeryView','kdaDatVZPV' FROM "
        "_Forms WHERE frmName='frmMojeStrediska'"
        " INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText) VALUES (4,1029,'C','Nástup')");
    ChooseLevel("Pomery", 1);
    EXPECT_TRUE(TypeInto("grpLevelvwsName", "Zamestnani")); // its columns keep their captions
    Save();
    TfwViewer& list = OpenList("frmMojeStrediska");
    EXPECT_EQ(list.GetRecordCount(), 4);
    EXPECT_EQ(Columns(*list.RootLevel().View()), "hsId,Jmeno");
    TfwViewerLevel& employments = *list.RootLevel().Details()[0];
    list.RootLevel().View()->OnDetailExpanding(*list.RootLevel().View(), 0);
    EXPECT_GT(employments.GetRecordCount(), 1);
    EXPECT_EQ(Columns(*employments.View()), "kdaId,kdaDatVZPV");
    EXPECT_EQ(employments.View()->GetColumnByFieldName("kdaDatVZPV")->DisplayCaption(), "Nástup");
}

TEST_F(ViewerLevelsTest, AnyKindOfListOpensWithAnyQuery)
{
    NewForm("frmMojeStrediska");
    AddLevel({"Strediska", "10", kCentres});
    for (int kind = 1; kind <= 8; ++kind) {
        SCOPED_TRACE(kind);
        GetDB().Run("UPDATE _ViewerStructure SET vwsType=@kind WHERE vwsName='Strediska'", {{"kind", kind}});
        TfwViewer& list = OpenList("frmMojeStrediska");
        EXPECT_EQ(list.GetRecordCount(), 5);
        if (kind == 1) list.SaveLayout();
        Close(list);
    }
    GetDB().Run("UPDATE _ViewerStructure SET vwsType=1,vwsName='Jina' WHERE vwsID=@id", {{"id", LevelID("Strediska")}});
    EXPECT_EQ(Columns(*OpenList("frmMojeStrediska").RootLevel().View()), "hsId,hsCislo,hsNazev") << "the layout is of other columns";
}

TEST_F(ViewerLevelsTest, LevelsStandInOneOrderAndNeverBelowThemselves)
{
    NewForm("frmMojeStrediska");
    AddLevel({"A", "1", kCentres});
    AddLevel({"B", "2", kCentres, "hsId", "A"});
    AddLevel({"C", "3", kCentres, "hsId", "B"});
    AddLevel({"Graf", "4", kCentres, "hsId", {}, ViewerKind::Chart});
    const QString form = Value("SELECT frmID FROM _Forms WHERE frmName='frmMojeStrediska'").ToText();
    const auto parents = [&](const char* level) {
        QString names;
        for (const auto& [id, name] : PossibleParents(form, LevelID(level))) names += name;
        return names;
    };
    EXPECT_EQ(parents("A") + '/' + parents("B") + '/' + parents("C") + '/' + parents("Graf"), "/A/AB/ABC");

    {
        const Steps told({[] { return Answer("Tento interní název už má jiná úroveň.", "OK"); }});
        AddLevel({"a", "9", kCentres});
    }
    EXPECT_TRUE(TypeInto("grpLevelvwsName", "D"));
    GetDB().Run("CREATE TRIGGER diskFull ON _ViewerStructure FOR UPDATE AS RAISERROR('full',16,1)");
    {
        const Steps told({[] { return Answer("full", "OK"); }});
        Save();
    }
    EXPECT_TRUE(Front().IsInserting()) << "it can be saved again";
    GetDB().Run("DROP TRIGGER diskFull");
    Save();
    GetDB().Run("DELETE FROM _ViewerStructure WHERE vwsID=@id", {{"id", LevelID("D")}});

    ChooseLevel("B", 1);
    EXPECT_TRUE(TypeInto("grpLevelvwsOrder", "3"));
    kit::answer("OK", [] { Front().SaveRecord(); });
    EXPECT_TRUE(Front().IsEditing());
    EXPECT_TRUE(TypeInto("grpLevelvwsOrder", "5"));
    Save();
    EXPECT_EQ(Rows("SELECT vwsName FROM _ViewerStructure WHERE vws_frmID='" + form + "' ORDER BY vwsOrder"),
        QStringList({"A", "C", "Graf", "B"}));

    ChooseLevel("A", 1);
    Record().Edit();
    Record().SetValue("vwsType", int(ViewerKind::Chart));
    {
        const Steps told({[] { return Answer("Jsou pod ní další úrovně", "OK"); }});
        Save();
    }
    Record().Cancel();

    // Whoever opens the list is asked for parameters of its first level.
    ChooseLevel("A", 0);
    EXPECT_TRUE(kit::becomes([] { return Offers(Front(), "actRepSelectParams"); }));
    ChooseLevel("B", 0);
    EXPECT_TRUE(kit::becomes([] { return !Offers(Front(), "actRepSelectParams"); }));

    const auto remove = [&](const char* level) {
        ChooseLevel(level, 0);
        const int before = Front().GetRecordCount();
        kit::answer("Ano", [] { Front().DeleteRecord(); });
        Work();
        return before > Front().GetRecordCount();
    };
    const Variant queries = Value("SELECT COUNT(*) FROM _SqlCommands");
    {
        const Steps told({[] { return Answer("smazat tuto", "Yes"); }, [] { return Answer("jsou pod ní další", "OK"); }});
        Front().DeleteRecord();
    }
    EXPECT_TRUE(remove("C"));
    EXPECT_TRUE(remove("B"));
    EXPECT_EQ(Value("SELECT COUNT(*) FROM _SqlCommands").ToInt(), queries.ToInt() - 2);
}

TEST_F(ViewerLevelsTest, ShippedListsAreOnlyReadByAdministratorsOfTheInstallation)
{
    OpenMainWindow();
    const QString boss = LogInAs("vedouci");
    GetDB().Run("INSERT INTO _Users2Groups (u2g_usgID,u2gUser_usgID) VALUES (@group,@user) UPDATE _UsersGroups SET usg_otgID=(SELECT TOP 1 "
                "sogID FROM _Organization) WHERE usgID=@user",
        {{"group", kAdminGroupID}, {"user", boss}});
    WorkAs("vedouci", "heslo123");
    NewForm("frmMojeStrediska");
    EXPECT_FALSE(Front().IsEditLocked());
    TfwViewer& forms = dynamic_cast<TfwViewer&>(*Front().Container()->GetMasterForm());
    ASSERT_TRUE(forms.LocateField("frmName", "frmOsobaViewer"));
    Work();
    EXPECT_EQ(Front().GetRecordCount(), 1);
    EXPECT_TRUE(Front().IsEditLocked());
    EXPECT_FALSE(Offers(Front(), "actRepSelectParams"));
}
