// Fields that a company adds to records: their rows come, change and go with the record.
#include "controls/control_data.h"
#include "forms/entity_extender.h"
#include "forms/row_info.h"
#include "viewer_test.h"

// Gives each test a company's extension of the record form. Extend has to come before OpenRecord,
// because the panels are made from the stored definitions; Editor and Save then work on the opened
// list.
struct ExtenderTest : ViewerTest {
    // Filled by position, so a test names just the type and field and puts {} for places it skips:
    // {1, "must", {}, true} has no default value and is mandatory.
    struct Item {
        int type;
        QString field;
        QString defValue = {};
        bool mandatory = false, editable = true;
        QString position = {}, list = {};
    };
    // Null until OpenRecord has run; Editor and Save use it without a check.
    TfwViewer* list = nullptr;

    ExtenderTest()
    {
        // The same entity number that Extend writes to eex_entID, which ties the extensions to
        // this form.
        TfrmItemEdit::entity = 7;
        StoreViewer({"SELECT id,name,kind FROM t ORDER BY id"});
    }
    // One name serves as the ID, the internal name and the table name. COUNT(*) is taken before
    // the row is added, so the first extension gets order 0 and the second 1.
    static void Extend(const QString& name, const QString& columns, const std::vector<Item>& items)
    {
        // Names of tables and columns can't be SQL parameters, so they are put into the text; the
        // values below go as parameters.
        GetDB().Run(QStringLiteral("CREATE TABLE %1 (ID varchar(32) NOT NULL PRIMARY KEY, %2)").arg(name, columns));
        GetDB().Run("INSERT INTO EntityExtenders (eexID,eexIntName,eexTableName,eex_entID,eexOrder) SELECT @n,@n,@n,7,COUNT(*) FROM "
                    "EntityExtenders",
            {{"n", name}});
        for (size_t i = 0; i < items.size(); ++i) {
            const Item& item = items[i];
            // There is no column list, so the values must stand in the order of the table's
            // columns.
            GetDB().Run(
                "INSERT INTO EntityExtenderItems VALUES (@id,@name,@order,@type,@field,@mandatory,@editable,@value,@position,@list)",
                {{"id", CreateGuidID()}, {"name", name}, {"order", int(i)}, {"type", item.type}, {"field", item.field},
                    {"mandatory", item.mandatory}, {"editable", item.editable}, {"value", item.defValue}, {"position", item.position},
                    {"list", item.list}});
            // Gives the field its caption, such as "Pole must". Items are found by field name
            // alone, so a test with two extensions needs different field names, or the earlier one
            // would get a second text.
            GetDB().Run("INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText) SELECT 95,1029,eeiID,'Pole '+eeiIntName FROM "
                        "EntityExtenderItems WHERE eeiIntName=@field",
                {{"field", item.field}});
        }
    }
    // Page 1 shows the record, where the extension's editors are; page 0 is the list. A failed
    // ASSERT ends only this method.
    void OpenRecord()
    {
        list = Open();
        ASSERT_TRUE(list) << observer.messages.join('|').toStdString();
        list->SwitchPage(1);
    }
    // Asks each extension on the form in turn and takes the first that has the field. An unknown
    // field throws, so the reference is always to a real editor.
    CustomEdit& Editor(const QString& field) const
    {
        for (const TfwEntityExtender* extender : DescendantsOf<TfwEntityExtender>(Form(*list)))
            if (CustomEdit* const editor = extender->GetControl(field)) return *editor;
        throw Error("No field " + field);
    }
    QStringList Save() // answers what the user was told
    {
        observer.messages.clear();
        list->SaveRecord();
        // The messages are handed over and the observer is left empty, so a later check sees only
        // what comes after this save.
        return std::exchange(observer.messages, {});
    }
};

TEST_F(ExtenderTest, AnOlderRecordGetsItsFirstValue)
{
    // Record 1 has no row in "more" yet, so saving must create one with the defaults. "2,5" is
    // read with a decimal comma, and 46023 days after 1899-12-30 is 2026-01-01. The item "nothing"
    // has no column in the table and mustn't hinder the save.
    Extend("more", "txt varchar(20) NULL, num float NULL, flag bit NULL, day datetime NULL, note varchar(MAX) NULL",
        {{1, "txt"}, {7, "nothing"}, {2, "num", "2,5"}, {3, "flag", "1"}, {4, "day", "46023"},
            {6, "note", {}, false, true, "top:200;width:300"}});
    OpenRecord();
    kit::shown(main.get());
    Editor("txt").Input()->setFocus();
    kit::type(Editor("txt").Input(), "ú"); // still being typed when it is saved
    EXPECT_TRUE(list->IsEditing());
    EXPECT_EQ(Save(), QStringList());
    EXPECT_EQ(Rows("SELECT ID,txt,num,flag,CONVERT(varchar(10),day,23),note FROM more"), QStringList("1|ú|2,5|True|2026-01-01|"));
    // The note is placed by its own "top:200", with some tolerance, while num without a position
    // lines up under txt.
    EXPECT_GT(Editor("note").y(), 190);
    EXPECT_EQ(Editor("num").x(), Editor("txt").x());

    list->NextRecord();
    // Record 2 has no row and txt has no default value, so the editor must be empty and not keep
    // the "ú" of record 1.
    EXPECT_TRUE(Editor("txt").EditValue().IsNull());
    list->PriorRecord();
    EXPECT_EQ(Editor("txt").EditValue(), "ú");
    Editor("txt").SetEditValue("x");
    // With No as the answer, moving on drops the "x" and the stored "ú" stays.
    observer.answer = DialogResult::No;
    list->NextRecord();
    EXPECT_EQ(Value("SELECT txt FROM more"), "ú");

    Form(*list).SetReadOnly(true);
    EXPECT_FALSE(Editor("txt").CanModify());
}

TEST_F(ExtenderTest, RecordAndExtensionsAreSavedTogetherOrNotAtAll)
{
    Extend("more", "txt varchar(20) NULL", {{1, "txt"}});
    // The UNIQUE column makes the save fail in the second extension: "taken" already belongs to
    // another record. Neither the record nor the first extension may then be changed.
    Extend("late", "code varchar(20) NULL UNIQUE", {{1, "code"}});
    GetDB().Run("INSERT INTO late VALUES ('x','taken') INSERT INTO more VALUES ('1','old')");
    OpenRecord();
    Type(*list, "jiné");
    Editor("txt").SetEditValue("new");
    Editor("code").SetEditValue("taken");
    EXPECT_EQ(Save().size(), 1);
    EXPECT_EQ(NameOf(1), "name 1");
    EXPECT_EQ(Rows("SELECT ID,txt FROM more UNION ALL SELECT ID,code FROM late"), QStringList({"1|old", "x|taken"}));
    // After the failure the record is still being edited and the typed values are kept, so
    // correcting the code alone is enough for the next save.
    EXPECT_TRUE(list->IsEditing());
    EXPECT_EQ(Editor("txt").EditValue(), "new");

    Editor("code").SetEditValue("free");
    EXPECT_EQ(Save(), QStringList());
    EXPECT_EQ(NameOf(1), "jiné");
    EXPECT_EQ(Rows("SELECT ID,txt FROM more UNION ALL SELECT ID,code FROM late ORDER BY 2"), QStringList({"1|free", "1|new", "x|taken"}));

    // The foreign key stops the deletion of record 1, and its extension row must survive with it.
    // Once the reference is gone, the record takes its rows in both extensions along and only the
    // foreign "x" remains.
    GetDB().Run("CREATE TABLE holds (id int REFERENCES t(id)) INSERT INTO holds VALUES (1)");
    list->DeleteRecord();
    EXPECT_EQ(Value("SELECT COUNT(*) FROM more"), 1);
    GetDB().Run("DELETE FROM holds");
    list->DeleteRecord();
    EXPECT_EQ(Rows("SELECT ID FROM more UNION ALL SELECT ID FROM late"), QStringList("x"));
}

TEST_F(ExtenderTest, NewRecordsStartWithTheDefaults)
{
    // Both must and fixed are mandatory and have no default, but fixed can't be edited. The
    // message further down therefore names only "Pole must", and fixed is saved empty.
    Extend("more", "txt varchar(20) NULL, must varchar(20) NULL, fixed varchar(20) NULL",
        {{1, "txt", "usual"}, {1, "must", {}, true}, {1, "fixed", {}, true, false}});
    OpenRecord();
    list->NewRecord();
    EXPECT_EQ(Editor("txt").EditValue(), "usual");
    list->SwitchPage(0);
    // Defaults alone don't count as a change, so the new record is left without a question.
    EXPECT_EQ(observer.messages, QStringList()); // nothing was typed

    list->NewRecord();
    Editor("txt").SetEditValue("x");
    // Cancel stops the change of page, so the new record and its "x" are still there for the steps
    // that follow.
    observer.answer = DialogResult::Cancel;
    list->SwitchPage(0);
    EXPECT_EQ(observer.messages.size(), 1);
    Type(*list, "nový");
    // The record's own data set is reached through the binding of its id editor, and the key is
    // set there directly.
    IfwDEO& item = *GetDEOIntf(dynamic_cast<CustomEdit*>(FindControl(Form(*list), "grpItemid"))->Binding()->GetDataSet());
    item.SetValue("id", 50);
    EXPECT_EQ(Save(), QStringList("Tato databázová pole musí být vyplněna:\nPole must"));
    // A missing value in the extension holds back the record too, not just the extension's row.
    EXPECT_EQ(Value("SELECT COUNT(*) FROM t WHERE id=50"), 0);
    Editor("must").SetEditValue("y");
    EXPECT_EQ(Save(), QStringList());
    EXPECT_EQ(Rows("SELECT * FROM more"), QStringList("50|x|y|"));
}

TEST_F(ExtenderTest, ListsFollowTheRecord)
{
    // The list Q takes the record's kind in place of #MDST_kind#: kind 1 offers S and M, kind 0
    // only XL. The command B can't run at all.
    GetDB().Run("CREATE TABLE size (szID int NOT NULL, szKind int NOT NULL, szName varchar(20) NOT NULL)"
                " INSERT INTO size VALUES (1,1,'S'),(2,1,'M'),(3,0,'XL')"
                " INSERT INTO _SqlCommands (sqcID,sqcCommand,sqcKeyField,sqcListFields) VALUES"
                " ('Q','SELECT * FROM size WHERE szKind=#MDST_kind#','szID','szName'),('B','SELECT nonsense','szID','szName')");
    Extend("more", "sz int NULL, bad int NULL", {{5, "sz", {}, false, true, {}, "Q"}, {5, "bad", {}, false, true, {}, "B"}});
    GetDB().Run("INSERT INTO more VALUES ('1',2,7),('2',3,NULL)");
    OpenRecord();
    const auto offered = [&] {
        return dynamic_cast<LookupProperties&>(Editor("sz").OwnProperties()).ListSource()->GetDataSet()->RecordCount();
    };
    EXPECT_EQ(offered(), 2);
    EXPECT_EQ(Editor("sz").Text(), "M");
    // The list of this field can't be read, yet its value is kept and is still 7 after the save
    // below.
    EXPECT_EQ(Editor("bad").EditValue(), 7);
    list->NextRecord();
    EXPECT_EQ(offered(), 1);
    EXPECT_EQ(Editor("sz").Text(), "XL");

    IfwDEO& item = *GetDEOIntf(dynamic_cast<CustomEdit*>(FindControl(Form(*list), "grpItemkind"))->Binding()->GetDataSet());
    item.Edit();
    // The list is read again as soon as kind changes, before any save. It now offers sizes 1 and
    // 2, so the chosen 3 is no longer among them and is cleared, which the save stores as an empty
    // value.
    item.SetValue("kind", 1);
    EXPECT_EQ(offered(), 2);
    EXPECT_TRUE(Editor("sz").EditValue().IsNull());
    EXPECT_EQ(Save(), QStringList());
    EXPECT_EQ(Rows("SELECT * FROM more"), QStringList({"1|2|7", "2||"}));
}

TEST_F(ExtenderTest, ABrokenExtensionLeavesTheRecordUsable)
{
    Extend("good", "txt varchar(20) NULL", {{1, "txt"}});
    // The item names a column that the table doesn't have. This costs the user one message and
    // that one panel; the other extension and the record itself go on working.
    Extend("bad", "other varchar(20) NULL", {{1, "missing"}});
    OpenRecord();
    EXPECT_EQ(observer.messages.size(), 1);
    EXPECT_EQ(DescendantsOf<TfwEntityExtender>(Form(*list)).size(), 1);
    Type(*list, "jiné");
    Save();
    EXPECT_EQ(NameOf(1), "jiné");
}

// Without a form: whichever goes first takes itself out.
TEST_F(ExtenderTest, OwnerAndPanelsGoInAnyOrder)
{
    Extend("more", "txt varchar(20) NULL", {{1, "txt"}});
    GetDB().Run("INSERT INTO EntityItem (eitID,eit_entID,eitWhoInserted) VALUES ('1',7,'Jan'),('2',7,'Eva')");
    OpenMainWindow();
    // Both passes do the same work and differ only in what is destroyed first, the data set or the
    // two panels that follow it.
    for (const bool ownerFirst : {true, false}) {
        auto owner = std::make_unique<TfwDataSet>(
            "SELECT * FROM EntityItem WHERE eit_entID=7 ORDER BY eitID", TfwDataSetOptions{"EntityItem", "eitID"});
        auto host = std::make_unique<QWidget>(), info = std::make_unique<QWidget>();
        // An unknown extension gives null instead of a panel. The temporary widget lives to the
        // end of the statement, long enough for the call.
        EXPECT_FALSE(GetForms()->CreateEntityExtender(*std::make_unique<QWidget>(), *owner, "unknown"));
        TfwEntityExtender& extender = *GetForms()->CreateEntityExtender(*host, *owner, "more");
        GetForms()->CreateEntityRowInfoPanel(*info, *owner);
        // Only now are the rows read, after both panels have been created, so they have to learn
        // of the first record from the data set.
        owner->Refresh();
        const CustomEdit& who = *DescendantsOf<CustomEdit>(*info).front();
        EXPECT_EQ(who.EditValue(), "Jan");
        extender.GetControl("txt")->SetEditValue(ownerFirst ? "a" : "b");
        EXPECT_TRUE(owner->GetDataSet().Next()); // saves both
        EXPECT_EQ(who.EditValue(), "Eva");
        EXPECT_FALSE(who.isEnabled());
        // The second pass finds the row "1|a" left by the first and must change it to "1|b", not
        // add another.
        EXPECT_EQ(Rows("SELECT * FROM more"), QStringList(ownerFirst ? "1|a" : "1|b"));
        owner->GetDataSet().Prior();
        owner->GetDataSet().Append();
        // The new record starts without the earlier value; this call brings back what the record
        // before it had. Cancel then drops the new record, so it isn't pending when things are
        // destroyed.
        extender.RestoreLastValues(); // for whoever copies a record
        EXPECT_EQ(extender.GetControl("txt")->EditValue(), ownerFirst ? "a" : "b");
        owner->GetDataSet().Cancel();
        // In this pass the panels outlive the data set, and their own destruction must not reach
        // for it any more.
        if (ownerFirst) owner.reset();
        host.reset();
        info.reset();
        if (!ownerFirst) {
            // With the panels gone first, moving the data set must still succeed, which shows that
            // it no longer calls them.
            EXPECT_TRUE(owner->GetDataSet().Next());
        }
    }
}
