#include "viewer_test.h"
#include <QScrollBar>

TEST_F(ViewerTest, ARowIsOpenedEditedAndSaved)
{
    StoreViewer({"SELECT id,name,kind,'' AS FS__ FROM t WHERE id<9 #ExtraFilter# ORDER BY id"});
    TfwViewer* const list = Open();
    ASSERT_TRUE(list) << observer.messages.join('|').toStdString();
    EXPECT_EQ(list->GetRecordCount(), 8);
    EXPECT_FALSE(View(*list).GetColumnByFieldName("FS__")->Visible());

    View(*list).DataController.FocusRecord(2);
    list->SwitchPage(1);
    ASSERT_TRUE(list->ViewerFlag());
    EXPECT_EQ(Form(*list).GetFieldValue("name"), "name 3");
    Settle();
    EXPECT_FALSE(list->ToolBar().GetSaveAction().GetEnabled());
    Type(*list, "jiné");
    Settle();
    EXPECT_TRUE(list->ToolBar().GetSaveAction().GetEnabled());
    list->SaveRecord();
    EXPECT_EQ(NameOf(3), "jiné");
    EXPECT_EQ(list->GetFieldValue("name"), "jiné");

    list->NextRecord(); // the form follows the list
    EXPECT_EQ(Form(*list).GetKeyValue(), 4);
    Type(*list, "změna");
    observer.answer = DialogResult::No;
    list->NextRecord();
    EXPECT_EQ(NameOf(4), "name 4");
    EXPECT_EQ(Form(*list).GetKeyValue(), 5);

    TfwParams params;
    params.SetValue("cp_ExtraFilter", "AND kind=1");
    Open(params);
    EXPECT_EQ(list->GetRecordCount(), 4);
}

TEST_F(ViewerTest, ARefusedSaveStaysOnTheRecord)
{
    StoreViewer({"SELECT id,name,kind FROM t ORDER BY id"});
    TfwViewer* const list = Open();
    list->SwitchPage(1);
    TfrmItemEdit::refused = "špatně";
    const std::function<void()> leave[] = {[&] { View(*list).DataController.FocusRecord(4); }, [&] { list->NextRecord(); },
        [&] { list->LastRecord(); }, [&] { list->SwitchPage(0); }, [&] { list->RefreshForm(); }, [&] { list->NewRecord(); },
        [&] { list->CloseForm(); }, [&] { EXPECT_FALSE(main->close()); }};
    Type(*list, "špatně");
    for (const auto& way : leave) {
        way();
        Settle();
        ASSERT_TRUE(list->ViewerFlag());
        EXPECT_EQ(list->GetFieldValue("id"), 1);
        EXPECT_EQ(View(*list).DataController.FocusedRecord(), 0);
        EXPECT_EQ(Form(*list).GetFieldValue("name"), "špatně");
    }
    EXPECT_EQ(NameOf(1), "name 1");
    TfrmItemEdit::refused.clear();
    EXPECT_TRUE(list->CloseForm());
    EXPECT_EQ(NameOf(1), "špatně");
}

TEST_F(ViewerTest, NewRowsAreFoundOrExplained)
{
    StoreViewer({"/*INCLOAD*/SELECT id,name,kind FROM t WHERE kind<5 ORDER BY name"});
    TfwViewer* const list = Open();
    for (const int kind : {1, 7}) {
        observer.messages.clear();
        list->NewRecord();
        ASSERT_TRUE(list->IsInserting());
        Type(*list, "nový");
        IfwDEO& data = *GetDEOIntf(dynamic_cast<CustomEdit*>(FindControl(Form(*list), "grpItemname"))->Binding()->GetDataSet());
        data.SetValue("id", 100 + kind);
        data.SetValue("kind", kind);
        list->SaveRecord();
        EXPECT_EQ(NameOf(100 + kind), "nový");
        EXPECT_EQ(list->GetFieldValue("id") == 100 + kind, kind == 1);
        EXPECT_EQ(observer.messages.value(0).contains("nevyhověl aplikovanému filtru"), kind == 7);
        EXPECT_EQ(Form(*list).GetKeyValue(), list->GetFieldValue("id"));
    }
}

TEST_F(ViewerTest, SelectedRowsAreDeletedTogetherOrNotAtAll)
{
    StoreViewer({"SELECT id,name,kind FROM t ORDER BY id"});
    TfwViewer* const list = Open();
    TfwGridDataController& rows = View(*list).DataController;
    const auto select = [&] {
        rows.FocusRow(2);
        rows.SelectRow(2, TfwGridDataController::Select::Only);
        rows.SelectRow(4, TfwGridDataController::Select::Range);
        ASSERT_EQ(rows.SelectedCount(), 3);
    };
    const struct {
        int undeletable; // refused before the transaction, or inside it when negative
        int left;
    } cases[] = {{4, kRows}, {-4, kRows}, {0, kRows - 3}};
    for (const auto& c : cases) {
        TfrmItemEdit::undeletable = c.undeletable;
        select();
        observer.messages.clear();
        list->DeleteRecord();
        EXPECT_EQ(observer.messages, QStringList("Skutečně si přejete smazat tuto položku?"));
        EXPECT_EQ(GetDB().GetInt("SELECT COUNT(*) FROM t"), c.left);
        EXPECT_EQ(list->GetRecordCount(), c.left);
    }
    EXPECT_EQ(list->GetFieldValue("id"), 6); // the next one
}

TEST_F(ViewerTest, LongListsComeInBlocksInTheOrderOfTheDatabase)
{
    GetDB().Run("INSERT INTO t SELECT 100+A.id*1000+B.id*100+C.id*10+D.id,'x',1,1 FROM t A,t B,t C,t D");
    StoreViewer({"/*INCLOAD*/SELECT id,name,kind FROM t ORDER BY id"});
    TfwViewer* const list = Open();
    const int first = list->GetRecordCount();
    ASSERT_LT(first, 2000);
    QScrollBar* const bar = dynamic_cast<TfwGrid*>(list->GetMainGrid())->Site()->verticalScrollBar();
    bar->setValue(bar->maximum()); // without moving the focus
    Settle();
    EXPECT_GT(list->GetRecordCount(), first);
    EXPECT_EQ(list->GetFieldValue("id"), 1);
    EXPECT_TRUE(list->LocateKey(100 + 9999));

    View(*list).DataController.SetSortOrder(View(*list).GetColumnByFieldName("id")->Data(), SortOrder::Descending);
    View(*list).Controller.GoToFirst();
    EXPECT_EQ(list->GetFieldValue("id"), 100 + 9999);
    View(*list).DataController.SetGroupIndex(View(*list).GetColumnByFieldName("kind")->Data(), 0);
    EXPECT_EQ(list->GetRecordCount(), kRows + kRows * kRows * kRows * kRows);
}

TEST_F(ViewerTest, DetailsFollowTheMasterThatIsOpened)
{
    const QString root = StoreViewer({"SELECT id,name,kind FROM t ORDER BY id"});
    StoreLevel({}, {"SELECT id,name FROM t WHERE id<#MDST_id# ORDER BY id", 1, {}, root, "Lower"});
    StoreLevel({}, {"SELECT id,name FROM t WHERE name=#MDST_name#", 1, {}, root, "Same"});
    GetDB().Run("UPDATE t SET name='O''Neill #MDST_id#' WHERE id=3");
    TfwViewer* const list = Open();
    ASSERT_EQ(list->RootLevel().Details().size(), 2u);
    TfwViewerLevel &lower = *list->RootLevel().Details()[0], &same = *list->RootLevel().Details()[1];
    for (const int id : {3, 5}) {
        View(*list).DataController.FocusRecord(id - 1);
        View(*list).OnDetailExpanding(View(*list), id - 1);
        EXPECT_EQ(lower.GetRecordCount(), id - 1);
    }
    View(*list).DataController.FocusRecord(2);
    View(*list).Level()->SetActiveDetail(same.View()->Level());
    View(*list).OnDetailTabChanged(View(*list), *same.View()->Level());
    EXPECT_EQ(same.GetRecordCount(), 1);
    EXPECT_EQ(same.GetFieldValue("id"), 3);
}

TEST_F(ViewerTest, KeptFieldsFollowTheQuery)
{
    const QString level = StoreViewer({"SELECT id,name FROM t"});
    Open()->CloseForm();
    Settle();
    QString cache;
    const QString kept = "SELECT vwsFieldsCache FROM _ViewerStructure WHERE vwsID='" + level + '\'';
    GetDB().GetStr(kept, cache);
    EXPECT_TRUE(cache.startsWith("3|id|0|0;1|name|")) << cache.toStdString();
    GetDB().Run("UPDATE _SqlCommands SET sqcCommand='SELECT id,kind FROM t' WHERE sqcID=@id", {{"id", level}});
    TfwViewer* const list = Open();
    ASSERT_TRUE(list);
    EXPECT_EQ(list->GetFieldValue("kind"), 1);
    EXPECT_TRUE(View(*list).GetColumnByFieldName("kind"));
    EXPECT_FALSE(View(*list).GetColumnByFieldName("name"));
    GetDB().GetStr(kept, cache);
    EXPECT_TRUE(cache.contains("kind") && !cache.contains("name")) << cache.toStdString();
}

TEST_F(ViewerTest, ParametersNameTheSelectedRows)
{
    StoreViewer({"SELECT id,name,kind FROM t ORDER BY id"});
    TfwViewer* const list = Open();
    TfwGridDataController& rows = View(*list).DataController;
    const auto param = [&](const char* name) {
        Variant value;
        return list->GetParamValue(name, value) ? value.ToText() : QString("?");
    };
    rows.FocusRow(6);
    EXPECT_EQ(param(":Filter"), "7");
    rows.SelectRow(6, TfwGridDataController::Select::Only);
    rows.SelectRow(8, TfwGridDataController::Select::Toggle);
    EXPECT_EQ(param(":Filter"), "7,9");
    EXPECT_EQ(param(":CONTEXT_ORDER_TABLE"), "(SELECT 7 AS ID,0 AS ORD UNION SELECT 9 AS ID,1 AS ORD)");
    EXPECT_EQ(param(":SeekID"), "7");
    Variant value;
    const struct {
        const char* text;
        Variant value;
    } literals[] = {{"(n)3,5", 3.5}, {"(N)12", 12}, {"(s)12", "12"}, {"(d)", {}}};
    for (const auto& literal : literals) {
        EXPECT_TRUE(ReadTypedLiteral(literal.text, value));
        EXPECT_TRUE(value.IsSame(literal.value)) << literal.text;
    }
    EXPECT_FALSE(ReadTypedLiteral("kdoId", value));
}
