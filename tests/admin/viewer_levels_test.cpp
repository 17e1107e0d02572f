// A list that an administrator makes from nothing: its form, its levels with their queries, and what it shows at once.
#include "admin/viewer_levels.h"
#include "admin_test.h"
#include "forms/form_container.h"
#include "forms/forms.h"
#include "forms/sql_text_edit.h"
#include "controls/control_data.h"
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
        main->grab().save("/tmp/w/lvl/a.png");
        Front().NewRecord();
        main->grab().save("/tmp/w/lvl/b.png");
        Work();
        main->grab().save("/tmp/w/lvl/c.png");
        EXPECT_TRUE(TypeInto("grpLevelvwsName", level.name));
        EXPECT_TRUE(TypeInto("grpLevelvwsOrder", level.order));
        if (!level.parent.isEmpty()) Record().SetValue("vws_vwsID", LevelID(level.parent));
        Record().SetValue("vwsType", int(level.kind));
        ChooseQuery(level.sql, level.key);
        Save();
    }
    static QString LevelID(const QString& name) { return Value("SELECT vwsID FROM _ViewerStructure WHERE vwsName='" + name + "'").ToText(); }
    TfwViewer* OpenList(const QString& name)
    {
        GetForms()->OpenForm(name);
        Work();
        return dynamic_cast<TfwViewer*>(GetForms()->FindOpenForm(name));
    }
};

TEST_F(ViewerLevelsTest, AListMadeFromNothingOpensAtOnce)
{
    NewForm("frmMojeStrediska");
    AddLevel({"Strediska", "10", kCentres});
    AddLevel({"Pomery", "20", kEmployments, "kdaId", "Strediska"});
    EXPECT_EQ(Rows("SELECT frmName,vwsName,vwsOrder,vwsType,vws_vwsID,sqcKeyField FROM _ViewerStructure INNER JOIN _Forms ON frmID=vws_frmID LEFT JOIN _SqlCommands ON sqcID=vws_sqcID WHERE frmName LIKE '%Moje%'"), QStringList());
    TfwViewer* const list = OpenList("frmMojeStrediska");
        main->grab().save("/tmp/w/lvl/d.png");
    ASSERT_TRUE(list);
    EXPECT_GT(list->GetRecordCount(), 1);
}
