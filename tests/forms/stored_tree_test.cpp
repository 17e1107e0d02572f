// A tree whose records stand in a database.
#include "controls/virtual_db_tree.h"
#include "forms_test.h"

TEST_F(FormsTest, ABranchMovesWholeOrNotAtAll)
{
    GetDB().Run("DELETE FROM t WHERE id>4; UPDATE t SET kind=CASE WHEN id IN (2,3) THEN id-1 END");
    TfwDataSet units("SELECT id,name,amount,kind FROM t ORDER BY id", {.table = "t", .keyField = "id"});
    units.Refresh();
    IfwDEO& rows = units.GetDataSet();
    DataSource source;
    source.SetDataSet(&rows);
    TfwVirtualDBTree tree;
    tree.CreateColumn("name");
    tree.Bind(&source, {.KeyFieldName = "id", .ParentFieldName = "kind", .LevelFieldName = "amount", .ViewFieldName = "name"});
    tree.RunTogether = [](const std::function<bool()>& steps) { return GetDB().RunInTransaction(steps); };
    const QString parents = "SELECT id,kind FROM t ORDER BY id";
    const QStringList before = Rows(parents);

    rows.BeforePost = [](DataSet& unit) { return unit.Value("id") != 3; }; // the last one of the branch
    EXPECT_FALSE(tree.MoveNode(tree.FindNodeByKey(2), tree.FindNodeByKey(4)));
    EXPECT_EQ(Rows(parents), before);
    EXPECT_EQ(tree.FindNodeByKey(2).Parent(), tree.FindNodeByKey(1));
    rows.BeforePost = {};
    EXPECT_TRUE(tree.MoveNode(tree.FindNodeByKey(2), tree.FindNodeByKey(4)));
    EXPECT_EQ(Rows(parents), QStringList({"1|", "2|4", "3|2", "4|"}));
}
