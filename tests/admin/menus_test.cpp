// Actions and the menus in which they stand: where nodes go, and an administrator's own action from its typing to its menu.
#include "admin/action_rules.h"
#include "admin/actions_editor.h"
#include "admin/menu_nodes.h"
#include "admin/menu_structure.h"
#include "admin_test.h"
#include "controls/combo_edit.h"
#include "forms/forms.h"
#include <QMenu>

// Of two entries with one letter, each press only goes to the next one. Customers have one entry of the same text in common.
TEST_F(DatabaseTest, LettersLeadToOneEntryOfShippedMenus)
{
    EXPECT_EQ(
        Rows("SELECT lngLangCode,MIN(caption),MAX(caption) FROM (SELECT lngLangCode,menu,bar,dbo.ObjectText(6,action,lngID) AS caption "
             "FROM _Language CROSS JOIN (SELECT acs_actID AS action,acsParent_acsID AS menu,acsGroup AS bar FROM _ActionStruct "
             "UNION ALL SELECT actID,NULL,bar FROM _Actions INNER JOIN (VALUES ('actConfig',1),('actChangePass',1),('actExit',1),"
             "('actRightsMan',2),('actActions',2),('actMonitorSql',2),('actSystemInfo',3),('actAbout',3)) F (name,bar) ON name=actName) "
             "A) E WHERE CHARINDEX('&',caption)>0 GROUP BY lngLangCode,menu,bar,"
             "LOWER(SUBSTRING(caption,CHARINDEX('&',caption)+1,1)) HAVING COUNT(DISTINCT caption)>1"),
        QStringList());
}

struct MenuNodesTest : DatabaseTest {
    // At the top a to e, in c x to z.
    MenuNodesTest()
    {
        GetDB().Run("DELETE FROM _ActionStruct INSERT INTO _ActionStruct (acsID,acsParent_acsID,acsGroup,acsPosition) VALUES "
                    "('a',NULL,1,10),('b',NULL,1,20),('c',NULL,1,30),('d',NULL,1,40),('e',NULL,1,50),('x','c',1,10),('y','c',1,20),"
                    "('z','c',1,30),('o',NULL,2,5)");
    }
    static QString Stored()
    {
        return Rows("SELECT RTRIM(ISNULL(acsParent_acsID,''))+RTRIM(acsID)+CAST(acsPosition AS varchar(10)) FROM _ActionStruct WHERE "
                    "acsGroup=1 AND acsValid<>0 ORDER BY ISNULL(acsParent_acsID,''),acsPosition")
            .join(' ');
    }
};

TEST_F(MenuNodesTest, MoveWithTheirNeighbours)
{
    const QString before = Stored();
    const struct {
        const char *node, *target, *expected;
    } moves[] = {
        {"c", "a", "c10 a11 b12 d40 e50 cx10 cy20 cz30"}, // up: it takes the place, those between follow
        {"b", "d", "a10 c38 d39 b40 e50 cx10 cy20 cz30"}, // down
        {"a", "b", "b19 a20 c30 d40 e50 cx10 cy20 cz30"},
        {"b", "x", "a10 c20 d21 e22 cx10 cb11 cy12 cz13"}, // below another one: behind the target
        {"x", "d", "a10 b20 c30 d40 x41 e42 cy10 cz11"},
        {"z", "c", "a10 b20 c30 z31 d32 e33 cx10 cy20"}, // out of its submenu
        {"c", "c", nullptr},
        {"c", "y", nullptr},
        {"c", "gone", nullptr},
    };
    for (const auto& [node, target, expected] : moves) {
        GetDB().BeginTrans();
        if (expected)
            MoveMenuNode(node, target);
        else
            EXPECT_THROW(MoveMenuNode(node, target), Error) << target;
        EXPECT_EQ(Stored(), expected ? expected : before) << node << " to " << target;
        GetDB().RollbackTrans();
    }
    MoveMenuNodeInto("a", "c");
    EXPECT_THROW(MoveMenuNodeInto("c", "x"), Error);
    EXPECT_EQ(Stored(), "b10 c11 d12 e13 cx10 cy20 cz30 ca31");

    // What two scripts put at the same place can be told apart afterwards.
    GetDB().Run("UPDATE _ActionStruct SET acsPosition=1000 WHERE acsID IN ('b','c','d')");
    const QStringList order = Rows("SELECT acsID FROM _ActionStruct WHERE acsPosition=1000 ORDER BY acsPosition");
    MoveMenuNode(order.at(2), order.at(0));
    EXPECT_EQ(Rows("SELECT acsID FROM _ActionStruct WHERE acsPosition>=1000 ORDER BY acsPosition"),
        QStringList({order.at(2), order.at(0), order.at(1)}));
}

TEST_F(MenuNodesTest, AnErrorUndoesTheWholeMove)
{
    GetDB().Run("CREATE TRIGGER refuse ON _ActionStruct FOR UPDATE AS IF EXISTS (SELECT * FROM inserted WHERE acsID IN ('d','z')) "
                "RAISERROR('no', 16, 1)");
    const QString before = Stored();
    for (const auto& [node, target] : {std::pair("b", "e"), {"b", "x"}, {"x", "b"}}) {
        EXPECT_THROW(MoveMenuNode(node, target), Error);
        EXPECT_EQ(Stored(), before) << node;
    }
    EXPECT_THROW(DeleteMenuNode("c", false), Error);
    EXPECT_EQ(Stored(), before);
}

TEST_F(MenuNodesTest, ComeLastAndGoWithAllBelow)
{
    const QString separator = AddMenuNode(1, {}, {}), inside = AddMenuNode(1, "c", "A"), first = AddMenuNode(7, {}, "A");
    const auto place = [](const QString& node) {
        return Rows("SELECT RTRIM(acsParent_acsID),RTRIM(acs_actID),acsPosition,CAST(acsValid AS int) FROM _ActionStruct WHERE acsID='"
            + node + "'")
            .join(' ');
    };
    EXPECT_EQ(place(separator), "||51|1");
    EXPECT_EQ(place(inside), "c|A|31|1");
    EXPECT_EQ(place(first), "|A|1|1");
    DeleteMenuNode("c", false);
    EXPECT_EQ(place(inside), "c|A|31|0");
    EXPECT_THROW(AddMenuNode(1, "c", "A"), Error);
    DeleteMenuNode("c", true);
    EXPECT_EQ(place(inside), "");

    // An action goes from everywhere. Only rows that are really deleted take those below with them.
    GetDB().Run("UPDATE _ActionStruct SET acs_actID='S' WHERE acsID='b' INSERT INTO _ActionStruct (acsID,acsParent_acsID,acsGroup) VALUES "
                "('u','b',1),('v','u',1)");
    DeleteActionNodes("S", false);
    EXPECT_EQ(Rows("SELECT acsID FROM _ActionStruct WHERE acsID IN ('b','u','v') AND acsValid<>0 ORDER BY acsID").size(), 2);
    DeleteActionNodes("S", true);
    EXPECT_EQ(Rows("SELECT acsID FROM _ActionStruct WHERE acsID IN ('b','u','v')"), QStringList());
}

TEST_F(MenuNodesTest, ActionsHaveNamesOfTheirOwn)
{
    GetDB().Run("INSERT INTO _Actions (actID,actName,actValid) VALUES ('1','actMine',1),('2','actOld',0)");
    for (const char* const name : {"actNew_1", "_x", "actOld"}) EXPECT_NO_THROW(CheckActionName("3", name)) << name;
    EXPECT_NO_THROW(CheckActionName("1", "ACTMINE"));
    for (const char* const name : {"", "1act", "act-x", "act x", "actŽ", "actX\n", "ACTMINE"})
        EXPECT_THROW(CheckActionName("3", name), Error) << name;
}

TEST(HotKeys, AreStoredAsPressed)
{
    const std::pair<QKeyCombination, const char*> keys[] = {
        {Qt::CTRL | Qt::Key_K, "Ctrl+K"},
        {Qt::CTRL | Qt::SHIFT | Qt::Key_F7, "Ctrl+Shift+F7"},
        {Qt::KeypadModifier | Qt::Key_Insert, "Ins"},
        {Qt::CTRL | Qt::Key_Delete, "Ctrl+Del"},
        {Qt::ALT | Qt::Key_Backspace, "Alt+Backspace"},
        {QKeyCombination(Qt::Key_F7), "F7"},
        {QKeyCombination(Qt::Key_A), ""}, // typed everywhere
        {Qt::SHIFT | Qt::Key_Aacute, ""},
        {QKeyCombination(Qt::Key_PageDown), ""},
        {QKeyCombination(Qt::Key_Delete), ""},
        {QKeyCombination(Qt::Key_Return), ""},
        {Qt::KeypadModifier | Qt::Key_Left, ""},
        {QKeyCombination(Qt::Key_Tab), ""},
        {Qt::SHIFT | Qt::Key_Backtab, ""},
        {QKeyCombination(Qt::Key_Escape), ""},
        {Qt::CTRL | Qt::Key_Control, ""},
        {Qt::ALT | Qt::Key_Down, ""},
    };
    for (const auto& [key, text] : keys) EXPECT_EQ(HotKeyText(key), text);
    const QStringList usual = UsualHotKeys();
    EXPECT_EQ(usual.size(), 108);
    for (const QString& key : usual) EXPECT_EQ(QKeySequence::fromString(key).toString(QKeySequence::PortableText), key);
}

struct MenusTest : AdminTest {
    template <typename Form> Form& Open(const char* name)
    {
        if (!main) OpenMainWindow();
        GetForms()->OpenForm(name);
        Work();
        return dynamic_cast<Form&>(*GetForms()->FindOpenForm(name));
    }
    QAction* CodeList(const QString& text) const
    {
        const auto* const menu = main->findChild<QMenu*>("actCodeListsMenu");
        for (QAction* const entry : menu ? menu->actions() : QList<QAction*>())
            if (entry->text() == text) return entry;
        return nullptr;
    }
    static TfwTreeList& Tree() { return *Shown<TfwTreeList>("grdActionStruct"); }
    static TfwTreeListNode Find(const QString& name)
    {
        for (int record = 0; record < Tree().View().DataController.RecordCount(); ++record)
            if (Tree().NodeOf(record).Value(Tree().View().Items(1)).ToText() == name) return Tree().NodeOf(record);
        return {};
    }
    static QString Below(const QString& name)
    {
        QStringList names;
        for (const TfwTreeListNode node : Find(name).Children()) names += node.Value(Tree().View().Items(1)).ToText();
        return names.join(',');
    }
    static std::function<bool()> Told(const char* text, const char* button)
    {
        return [=] { return Answer(QString::fromUtf8(text), button); };
    }
};

TEST_F(MenusTest, AnOwnActionOpensItsListFromAMenu)
{
    auto& actions = Open<TfrmActions>("frmActions");
    EXPECT_TRUE(RunAction(actions, "actNew"));
    Work();
    for (const char* const text : {"act-moje", "&Moje střediska", "", "For", "pam605", ""}) Type(QString::fromUtf8(text));
    Keys({Qt::Key_E}, Qt::ControlModifier);
    {
        const Steps steps({Told("Chybné actName!", "OK")});
        Keys({Qt::Key_S}, Qt::ControlModifier); // no hot key: it saves here too
    }
    Work();
    Type("actMoje"); // the name has the focus again
    {
        const Steps steps({Told("Klávesu Ctrl+E už má akce actExport2XLS.", "OK")});
        EXPECT_TRUE(RunAction(actions, "actSave"));
    }
    Work();
    Keys({Qt::Key_F7}, Qt::ControlModifier | Qt::ShiftModifier);
    {
        const Steps steps({Told("„pam605“ mezi nimi není", "OK")}); // a report
        EXPECT_TRUE(RunAction(actions, "actSave"));
    }
    GetDB().Run("INSERT INTO _Containers (cnsID,cnsName,cnsType,cns_otgID) SELECT 'N','novy',3,sogID FROM _Organization");
    SetObserver(&observer);
    for (const char* const form : {"novy", "frmSeznamHS"}) { // the first one opens after the next start, too
        ASSERT_TRUE(actions.Rows().Edit());
        actions.Rows().SetValue("actExtInfo", form);
        EXPECT_TRUE(RunAction(actions, "actSave"));
    }
    EXPECT_EQ(observer.messages, QStringList());
    SetObserver(&shell);
    EXPECT_EQ(
        Rows("SELECT actType,actExtInfo,actHotKey,actGroup,otgName,COUNT(DISTINCT rigID),COUNT(DISTINCT lnt_lngID) FROM _Actions INNER "
             "JOIN _ObjectGroup ON otgID=act_otgID INNER JOIN _LangText ON lntObjectID=actID AND lntShortText='&Moje střediska' LEFT "
             "JOIN _RightObjects ON rigObjectID=actID AND rig_obtID=6 WHERE actName='actMoje' GROUP BY "
             "actType,actExtInfo,actHotKey,actGroup,otgName"),
        QStringList("5|frmSeznamHS|Ctrl+Shift+F7|1|Vlastní|1|2"));

    auto& structure = Open<TfrmActionStruct>("frmActionStruct");
    ASSERT_TRUE(Find("Číselníky").Focus());
    {
        const Steps steps({[this] {
            if (!Shown<TfwGrid>("grdActions") || !IsInDialog()) return false;
            Type("Moje");
            return true;
        }});
        EXPECT_TRUE(RunAction(structure, "actNewChild"));
    }
    Work();
    EXPECT_EQ(Tree().FocusedNode(), Find("Moje střediska"));

    WorkAs("admin", kPassword);
    ASSERT_TRUE(CodeList("&Moje střediska"));
    CodeList("&Moje střediska")->trigger();
    Work();
    EXPECT_TRUE(GetForms()->FindOpenForm("frmSeznamHS"));

    const QString jana = LogInAs("jana");
    WorkAs("jana", "heslo123");
    EXPECT_FALSE(CodeList("&Moje střediska"));
    GetDB().Run(
        "INSERT INTO _UsrGrpRights (ugr_usgID,ugr_rigID,ugrReadOnly) SELECT u2g_usgID,rigID,0 FROM _Users2Groups,_RightObjects INNER "
        "JOIN _Actions ON actID=rigObjectID WHERE u2gUser_usgID=@user AND actName='actMoje'",
        {{"user", jana}});
    WorkAs("jana", "heslo123");
    EXPECT_TRUE(CodeList("&Moje střediska"));
}

TEST_F(MenusTest, ActionsOfScreensGetTheirRightsBelowThem)
{
    auto& actions = Open<TfrmActions>("frmActions");
    IfwDEO& rows = *actions.GetDataEngine();
    const auto add = [&](const char* name, const Variant& group) {
        ASSERT_TRUE(rows.Append());
        rows.SetValue("actName", name);
        rows.SetValue("actType", 2);
        rows.SetValue("actExtInfo", "[ADMN]");
        rows.SetValue("actType", 3); // another type works with something else
        if (!group.IsNull()) rows.SetValue("actGroup", group);
        ASSERT_TRUE(rows.Post());
    };
    auto& group = *Shown<TfwComboBox>("cboGroup");
    for (const auto& [part, name] : {std::pair(1, "actPopup"), {2, "actTool"}}) {
        group.SetItemIndex(part);
        Work();
        add(name, {});
    }
    add("actFrame", 3);
    EXPECT_EQ(Rows("SELECT actName,actGroup,actExtInfo,CAST(actSystem AS int),COUNT(rigID) FROM _Actions LEFT JOIN _RightObjects ON "
                   "rigObjectID=actID WHERE actName IN ('actPopup','actTool','actFrame') GROUP BY actName,actGroup,actExtInfo,actSystem "
                   "ORDER BY actName"),
        QStringList({"actFrame|3||1|1", "actPopup|4||0|1", "actTool|2||0|0"}));
    const Steps steps({Told("Tato hodnota je systémová a nesmí být smazána.", "OK")});
    EXPECT_TRUE(RunAction(actions, "actDelete"));
}

TEST_F(MenusTest, WhatCameWithTheProgramKeepsItsName)
{
    const QString boss = LogInAs("vedouci");
    GetDB().Run("INSERT INTO _Users2Groups (u2g_usgID,u2gUser_usgID) VALUES (@group,@user)", {{"group", kAdminGroupID}, {"user", boss}});
    OpenMainWindow();
    WorkAs("vedouci", "heslo123");
    auto& actions = Open<TfrmActions>("frmActions");
    IfwDEO& rows = *actions.GetDataEngine();
    ASSERT_TRUE(rows.Locate("actName", {"actOsoby"}) && rows.Edit());
    rows.SetValue("actName", "actLide");
    EXPECT_THROW(rows.Post(), Error);
    rows.Cancel();
    ASSERT_TRUE(rows.Edit());
    rows.SetValue("lntShortText", "Lidé");
    EXPECT_TRUE(rows.Post());
    const Steps steps({Told("Tato hodnota je systémová a nesmí být smazána.", "OK")});
    EXPECT_TRUE(RunAction(actions, "actDelete"));
    EXPECT_EQ(
        Rows("SELECT lntShortText FROM _Actions INNER JOIN _LangText ON lntObjectID=actID AND lnt_lngID=1029 WHERE actName='actOsoby'"),
        QStringList("Lidé"));
}

TEST_F(MenusTest, EntriesMoveByKeysAndMouse)
{
    Open<TfrmActionStruct>("frmActionStruct");
    const auto top = [] {
        QStringList names;
        for (const TfwTreeListNode node : Tree().TopNodes()) names += node.Value(Tree().View().Items(1)).ToText();
        return names.join(',');
    };
    EXPECT_EQ(top(), "Osoby,Personalistika,Měsíční vstupy,Mzdy,Sestavy,Exporty,Číselníky,Podnikové zpracování");
    Tree().setFocus();
    Find("Mzdy").Focus();
    Keys({Qt::Key_Up, Qt::Key_Up, Qt::Key_Up}, Qt::AltModifier);
    EXPECT_EQ(top(), "Mzdy,Osoby,Personalistika,Měsíční vstupy,Sestavy,Exporty,Číselníky,Podnikové zpracování");
    Keys({Qt::Key_Right, Qt::Key_Down, Qt::Key_Right}, Qt::AltModifier); // nothing stands above it at first
    EXPECT_EQ(top(), "Osoby,Personalistika,Měsíční vstupy,Sestavy,Exporty,Číselníky,Podnikové zpracování");
    EXPECT_TRUE(Below("Osoby").endsWith(",Mzdy"));
    Keys({Qt::Key_Left, Qt::Key_Left}, Qt::AltModifier);
    EXPECT_EQ(top(), "Osoby,Mzdy,Personalistika,Měsíční vstupy,Sestavy,Exporty,Číselníky,Podnikové zpracování");

    const auto drop = [](const QString& node, const QString& target) {
        Find(node).Focus();
        Find(target).MakeVisible();
        Tree().OnStartDrag(Tree());
        const bool allowed = Tree().OnDragOver(&Tree(), Find(target));
        if (allowed) Tree().OnDragDrop(&Tree(), Find(target), {});
        return allowed;
    };
    EXPECT_FALSE(drop("Číselníky", "Organizace")) << "below itself";
    EXPECT_FALSE(drop("Číselníky", "Číselníky"));
    EXPECT_TRUE(drop("Exporty", "Organizace"));
    EXPECT_TRUE(Below("Číselníky").contains("Organizace,Exporty,"));
    EXPECT_TRUE(drop("Číselníky", "Osoby"));
    EXPECT_EQ(top(), "Číselníky,Osoby,Mzdy,Personalistika,Měsíční vstupy,Sestavy,Podnikové zpracování");
}

TEST_F(MenusTest, ADeletedActionLeavesItsMenu)
{
    GetDB().Run("UPDATE _Actions SET act_otgID=(SELECT TOP 1 sogID FROM _Organization) WHERE actName IN ('actCodeListsMenu','actOrganiz')");
    auto& actions = Open<TfrmActions>("frmActions");
    const auto remove = [&](const char* name) {
        ASSERT_TRUE(actions.LocateField("actName", name));
        const Steps steps({Told("Skutečně si přejete smazat tuto položku?", "Yes")});
        EXPECT_TRUE(RunAction(actions, "actDelete"));
    };
    const auto left = [] {
        return Rows("SELECT actName FROM _Actions WHERE actName IN ('actOrganiz','actCodeListsMenu','actProfese') ORDER BY 1");
    };
    remove("actOrganiz");
    Open<TfrmActionStruct>("frmActionStruct");
    EXPECT_FALSE(Below("Číselníky").contains("Organizace"));
    EXPECT_TRUE(Find("Sazebník profesí"));
    remove("actCodeListsMenu");
    EXPECT_EQ(left(), QStringList("actProfese"));
    EXPECT_EQ(Rows("SELECT acsID FROM _ActionStruct INNER JOIN _Actions ON actID=acs_actID WHERE actName='actProfese'"), QStringList());
    EXPECT_EQ(Rows("SELECT rigID FROM _RightObjects WHERE rig_obtID=6 AND rigObjectID NOT IN (SELECT actID FROM _Actions)"), QStringList());

    auto& structure = Open<TfrmActionStruct>("frmActionStruct");
    ASSERT_TRUE(Find("Osoby").Focus());
    const Steps steps({Told("Skutečně si přejete smazat tuto položku?", "Yes")});
    EXPECT_TRUE(RunAction(structure, "actDelete"));
    EXPECT_EQ(Tree().FocusedNode(), Find("Personalistika"));
    EXPECT_EQ(Rows("SELECT acsID FROM _ActionStruct WHERE acsParent_acsID IS NOT NULL AND acsParent_acsID NOT IN (SELECT acsID FROM "
                   "_ActionStruct)"),
        QStringList());
}
