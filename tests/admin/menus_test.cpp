// Actions and the menus in which they stand: where nodes go, and an administrator's own action from its typing to its menu.
#include "admin/action_rules.h"
#include "admin/actions_editor.h"
#include "admin/menu_nodes.h"
#include "admin/menu_structure.h"
#include "admin_test.h"
#include "forms/forms.h"
#include <QDropEvent>
#include <QMenuBar>
#include <QMimeData>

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
    static QStringList CodeLists(const QWidget& window) { return MenuEntries(*window.findChild<QMenu*>("actCodeListsMenu")); }
};

TEST_F(MenusTest, AnOwnActionOpensItsListFromAMenu)
{
    auto& actions = Open<TfrmActions>("frmActions");
    EXPECT_TRUE(RunAction(actions, "actNew"));
    Work();
    Type("act-moje");
    Type("&Moje střediska");
    Keys({Qt::Key_Return}); // no hint
    Type("For");
    Type("frmHSViewer");
    {
        const Steps steps({[] { return Answer("Chybné actName!", "OK"); }});
        EXPECT_TRUE(RunAction(actions, "actSave"));
    }
}
