/*
 * Runs the data set layer against a real database: tests prepare tables with plain SQL, work
 * through a data set, and then ask the database itself what was stored. Data sets come either from
 * GetDB().CreateDS, with key and filter set through GetSQLIntf(), or from TfwDataSet, which adds
 * lookups, automatic values, masters and dependent statements. Changes by other users are imitated
 * by GetDB().Run behind the back of an open data set. The key, macros and filters have to be in
 * place before the opening or reopening that should use them. Messages to the user are collected
 * in observer.
 */
#include "base/sql_literals.h"
#include "core/fw_data_set.h"
#include <QCoreApplication>
#include <test_session.h>

namespace {

// A query loaded in blocks shows one row more than this after opening, 1025 in all, as the tests
// below count.
constexpr int kFirstBlock = 1024;

}

TEST_F(DatabaseTest, LiteralsComeBackAsTheyWere)
{
    // 9007199254740993 is 2^53 + 1, which a double cannot hold: a detour through one would bring
    // back a number ending in 992. The text has a quote, a percent sign, a line break and a letter
    // outside ASCII.
    for (const Variant& value : {Variant("it's 100 %\t\r\n[x] ř"), Variant(qint64(9007199254740993)), Variant(0.1), Variant(-1.5e-7)}) {
        Variant read;
        ASSERT_TRUE(GetDB().GetValue("SELECT " + GetDB().FormatVariant(value), read));
        EXPECT_EQ(read, value);
    }
}

// One value ends the literal of the other if the macro in it is replaced.
TEST_F(DatabaseTest, TypedValuesAreNeverPartOfTheStatement)
{
    MakeTable(3);
    const QString name = "#wanted##wanted#";
    GetDB().Run("UPDATE t SET name=@name WHERE id=2", {{"name", name}});
    const auto ds = GetDB().CreateDS("SELECT * FROM t WHERE name<>#wanted#");
    ds->GetSQLIntf().SetKeyField("id");
    ds->SetMacro("wanted", GetDB().FormatVariant(";DELETE FROM t--"));
    ds->Open();
    const Field& field = ds->FieldByName("name");
    ASSERT_TRUE(ds->GetSQLIntf().AddFilterItem(FilterKind::Match, field, "name", name));
    ASSERT_TRUE(ds->GetSQLIntf().AddFilterItem(FilterKind::Match, field, "name", name + "%"));
    // The two filter items and this condition are all met by row 2 alone, whose name looks like
    // two macros. One record found and three rows left in the table show that the name was
    // compared as text and the macro's value never ran.
    ds->GetSQLIntf().SetFilter("name=" + VarToSQLStr(name));
    ds->Reopen(true);
    EXPECT_EQ(ds->RecordCount(), 1);
    EXPECT_EQ(GetDB().GetInt("SELECT COUNT(*) FROM t"), 3);
}

TEST_F(DatabaseTest, ScalarQueriesTellErrorsFromNothing)
{
    // No row gives 0 without a message, while a failed query gives -1 and one message. For ExecSQL
    // the first flag keeps the failure silent and returns false, and the second turns it into an
    // exception.
    EXPECT_EQ(GetDB().GetInt("SELECT usgType FROM _UsersGroups WHERE usgID='x'"), 0);
    EXPECT_TRUE(observer.messages.isEmpty());
    EXPECT_EQ(GetDB().GetInt("SELECT nothing FROM nowhere"), -1);
    EXPECT_EQ(observer.messages.size(), 1);
    EXPECT_FALSE(GetDB().ExecSQL("DELETE FROM nowhere", true));
    EXPECT_EQ(observer.messages.size(), 1);
    EXPECT_THROW(GetDB().ExecSQL("DELETE FROM nowhere", true, true), DatabaseError);
}

// Rows that are deleted, or not for this user, must not cost a reading at each record that names them.
TEST_F(DatabaseTest, AListIsReadAgainForRowsThatOthersHaveAdded)
{
    MakeTable(3);
    TfwDataSet list("SELECT * FROM t", {.keyField = "id", .editable = false}),
        rows("SELECT #named# AS named,'n#named#' AS text", {.editable = false});
    // The row read for 9 has named 9 and text "n9". The first lookup goes from the number to the
    // name, the second from the name back to the id, both through the same list.
    rows.AddLookup("shown", "named", "name", list.GetDataSet(), "id");
    rows.AddLookup("number", "text", "id", list.GetDataSet(), "name"); // by another field of the same list
    // The filter itself depends on a lookup, so the row is visible only once its name has been
    // found. Lookups are thus also evaluated while the rows are being filtered.
    rows.GetDataSet().OnFilterRecord = [](const DataSet& row) { return row.Value("shown").ToText().startsWith('n'); };
    rows.GetDataSet().SetFiltered(true);
    int readings = 0;
    list.GetDataSet().AfterOpen = [&](DataSet&) { ++readings; };
    // The first reading of the value may find it missing and ask for the list to be read again.
    // That happens later, from the event loop, so events are handled before the value is read a
    // second time.
    const auto shown = [&](int named) {
        GetDSIntf(&rows.GetDataSet())->SetMacro("named", QString::number(named));
        rows.Refresh();
        (void)rows.GetDataSet().Value("shown");
        for (int i = 0; i < 3; ++i) QCoreApplication::processEvents();
        return rows.GetDataSet().Value("shown").ToText();
    };
    EXPECT_EQ(shown(1), "name 1");
    GetDB().Run("INSERT INTO t VALUES (9,'n9',0,0)");
    EXPECT_EQ(shown(9), "n9");
    EXPECT_EQ(rows.GetDataSet().Value("number"), 9);
    // Counted from here, after the list was read for row 9. Keys that no row has must not cause
    // another reading, neither the first time nor when 50 comes again.
    readings = 0;
    for (const int missing : {50, 51, 50}) EXPECT_EQ(shown(missing), "");
    EXPECT_EQ(readings, 0);
}

TEST_F(DatabaseTest, LoadsInBlocksAndStaysOnTheRecord)
{
    MakeTable(3000);
    auto ds = GetDB().CreateDS("/*INCLOAD*/SELECT * FROM t ORDER BY id");
    ds->GetSQLIntf().SetKeyField("id");
    ds->Open();
    EXPECT_EQ(ds->RecordCount(), kFirstBlock + 1);
    EXPECT_FALSE(ds->AllRowsLoaded());
    ds->SetRecNo(kFirstBlock + 1);
    EXPECT_TRUE(ds->HasMoreRows());

    // The new row sorts before everything loaded. If the position were kept as a number, or the
    // first block read again, the record would shift or the count would be 3001 instead of 3000.
    GetDB().Run("INSERT INTO t VALUES (0,'before all others',0,0)");
    ds->FetchMore(false);
    EXPECT_EQ(ds->Value("id"), kFirstBlock + 1) << "the record, not its number";
    EXPECT_EQ(ds->RecordCount(), 3000) << "the others are not read again";
    EXPECT_TRUE(ds->AllRowsLoaded());

    ds->Close();
    ds->GetSQLIntf().SetFilter("id<>5"); // begins with the first block again
    ds->Open();
    EXPECT_EQ(ds->RecordCount(), kFirstBlock + 1);
    int scrolls = 0;
    ds->AfterScroll = [&](DataSet&) { ++scrolls; };
    // Record 2500 lies beyond the first 1025 rows, so Locate has to load more. AfterScroll must
    // still run once, for the final position, and a search that fails leaves the data set where it
    // was.
    EXPECT_TRUE(ds->Locate("id", {2500}));
    EXPECT_EQ(ds->Value("name"), "name 2500");
    EXPECT_EQ(scrolls, 1);
    EXPECT_FALSE(ds->Locate("id", {5}));
    EXPECT_EQ(ds->Value("id"), 2500);
}

TEST_F(DatabaseTest, BlocksGoOnWhereTheLastOneEnded)
{
    MakeTable(6000);
    // The data is made hard to continue in: a third of the names are null, another third are equal
    // to the database though written differently, and every fifth amount is null. A block that
    // ends among such rows must neither skip nor repeat any.
    GetDB().Run("UPDATE t SET name=NULL WHERE id%3=0");
    GetDB().Run("UPDATE t SET name=CASE WHEN id%2=0 THEN 'Č' ELSE 'č ' END WHERE id%3=1"); // equal to the letter case and blanks
    GetDB().Run("UPDATE t SET amount=NULL WHERE id%5=0");
    const auto ids = [](const DataSet& rows) {
        std::vector<qint64> found;
        for (int row = 0; row < rows.RecordCount(); ++row) found.push_back(rows.ValueAt(row, rows.FieldByName("id").Index()).ToInt());
        return found;
    };
    for (const char* order : {"", "ORDER BY name", "ORDER BY name DESC,[amount]", "ORDER BY kind,amount DESC", "ORDER BY id DESC",
             "ORDER BY ISNULL(amount,0)", "ORDER BY 3"}) {
        SCOPED_TRACE(order);
        // The reference is read in one go with id as the last sorting column, so ties have one
        // right order: "ORDER BY name" becomes "ORDER BY name,id". The blocks get the bare order
        // and must arrive at the same sequence.
        auto all = GetDB().CreateDS(QString("SELECT id,name,amount,kind FROM t %1%2id").arg(order, *order ? "," : "ORDER BY "));
        // An order that already names id would name it twice, so its reference is written out
        // separately.
        if (QString(order).contains("id")) all->SetSQL("SELECT id,name,amount,kind FROM t ORDER BY id DESC");
        all->Open();
        auto blocks = GetDB().CreateDS(QString("/*INCLOAD*/SELECT id,name,amount,kind FROM t ") + order);
        blocks->GetSQLIntf().SetKeyField("id");
        blocks->Open();
        // Also stops when a round brings no new rows, so a failure shows up in the comparison
        // below and not as an endless loop.
        for (int last = 0; !blocks->AllRowsLoaded() && last < blocks->RecordCount();) {
            last = blocks->RecordCount();
            blocks->Last();
            EXPECT_TRUE(blocks->HasMoreRows());
            blocks->FetchMore(false);
        }
        EXPECT_EQ(ids(*blocks), ids(*all));
    }

    // A row that moved behind the first block meanwhile is not shown twice, and a new one is no sign of the end.
    auto ds = GetDB().CreateDS("/*INCLOAD*/SELECT * FROM t ORDER BY kind DESC,id", true);
    ds->GetSQLIntf().SetKeyField("id");
    ds->Open();
    ds->Edit();
    ds->SetValue("kind", -1);
    EXPECT_TRUE(ds->Post());
    ds->Delete();
    ds->Last();
    EXPECT_TRUE(ds->HasMoreRows());
    // The next block arrives while a record is being edited. The typed text must survive it, and
    // the later Post must still find its record.
    ds->Edit();
    ds->SetValue("name", "being typed");
    ds->FetchMore(false);
    EXPECT_EQ(ds->Value("name"), "being typed");
    EXPECT_TRUE(ds->Post());
    ds->FetchMore(true);
    EXPECT_EQ(ds->Value("name"), "being typed");
    EXPECT_EQ(ds->RecordCount(), 5999);

    // What is called a key may be none: a person with several employments.
    auto twice = GetDB().CreateDS("/*INCLOAD*/SELECT id/3 AS person,id,kind FROM t ORDER BY kind");
    // Whole-number division gives ids 3, 4 and 5 the same person, 1. Rows must not be dropped as
    // duplicates because of such a key, so all 5999 have to arrive.
    twice->GetSQLIntf().SetKeyField("person");
    twice->Open();
    EXPECT_FALSE(twice->Locate("id", {-1}));
    twice->FetchMore(false);
    twice->FetchMore(true);
    EXPECT_EQ(twice->RecordCount(), 5999);

    // Another filter than that of the loaded rows.
    ds->SetSQL("/*INCLOAD*/SELECT * FROM t");
    ds->Open();
    // The filter changes while unfiltered rows are loaded, so the next block cannot simply be
    // added to them. The 1999 rows are ids 1 to 2000 without the record deleted above.
    ds->GetSQLIntf().SetFilter("id<=2000");
    ds->FetchMore(false);
    EXPECT_EQ(ds->RecordCount(), 1999);
}

TEST_F(DatabaseTest, ReopensOnTheSameRecord)
{
    MakeTable(5);
    auto ds = GetDB().CreateDS("SELECT * FROM t WHERE kind<>#KIND# ORDER BY id");
    ds->SetMacro("KIND", "7");
    ds->Reopen(false);
    ds->Locate("id", {4});
    GetDB().Run("DELETE FROM t WHERE id=2");
    ds->Reopen(true);
    EXPECT_EQ(ds->Value("id"), 4);
    // The piece without "=" must do no harm. New macros close the data set, and reopening uses
    // them: of the four rows left, three have a kind other than 0.
    ds->SetMacros("KIND=0;nonsense");
    EXPECT_FALSE(ds->Active());
    ds->Reopen(true);
    EXPECT_EQ(ds->RecordCount(), 3);
}

TEST_F(DatabaseTest, WritesChangedColumnsToEachTable)
{
    MakeTable(3);
    GetDB().Run("CREATE TABLE u (uid int NOT NULL PRIMARY KEY, u_id int, note varchar(50))");
    GetDB().Run("INSERT INTO u VALUES (10,1,'first')");
    auto ds = GetDB().CreateDS("SELECT t.id,t.name,t.amount,u.uid,u.u_id,u.note FROM t LEFT JOIN u ON u_id=id ORDER BY id", true);
    ds->GetSQLIntf().SetKeyField("id");
    ds->Open();
    ds->Edit();
    ds->SetValue("name", "changed");
    ds->SetValue("note", "changed too");
    // Only changed columns are written and compared, so this foreign change to amount is no
    // conflict. Reading the record back then brings the 99 in.
    GetDB().Run("UPDATE t SET amount=99 WHERE id=1"); // by somebody else, another column
    EXPECT_TRUE(ds->Post());
    EXPECT_EQ(ds->Value("amount"), 99) << "the record is read back";
    EXPECT_EQ(GetDB().GetInt("SELECT COUNT(*) FROM t,u WHERE id=1 AND name='changed' AND uid=10 AND note='changed too'"), 1);

    ds->Next(); // has no row in u yet
    ds->Edit();
    // The join has no row of u for id 2, so these values must become an INSERT into u and not an
    // UPDATE that hits nothing.
    ds->SetValue("uid", 11);
    ds->SetValue("u_id", 2);
    ds->SetValue("note", "new");
    EXPECT_TRUE(ds->Post());
    EXPECT_EQ(GetDB().GetInt("SELECT COUNT(*) FROM u"), 2);

    ds->Edit();
    ds->SetValue("name", "mine");
    // Here the other user changed the very column being edited. Post must refuse and not overwrite
    // "theirs".
    GetDB().Run("UPDATE t SET name='theirs' WHERE id=2");
    EXPECT_THROW(ds->Post(), Error);
    EXPECT_TRUE(ds->IsEditing()) << "what was typed is still there";
    ds->Cancel();
    EXPECT_TRUE(ds->Delete());
    EXPECT_EQ(GetDB().GetInt("SELECT COUNT(*) FROM t"), 2);
    EXPECT_EQ(GetDB().GetInt("SELECT COUNT(*) FROM u"), 2) << "only the record itself";

    ds = GetDB().CreateDS("SELECT COUNT(*) AS n FROM t", true);
    ds->Open();
    ds->Edit();
    ds->SetValue("n", 5);
    EXPECT_THROW(ds->Post(), Error) << "no table could take it";
}

TEST_F(DatabaseTest, DetailsFollowTheirMaster)
{
    MakeTable(4);
    GetDB().Run("CREATE TABLE u (uid int NOT NULL PRIMARY KEY, u_id int)");
    GetDB().Run("INSERT INTO u VALUES (10,1),(11,1),(12,3)");
    TfwDataSet master("SELECT * FROM t ORDER BY id", {.table = "t", .keyField = "id"});
    TfwDataSet detail("SELECT * FROM u ORDER BY uid", {.table = "u", .keyField = "uid", .keyKind = KeyKind::Numbered});
    // The detail shows the rows whose u_id equals the master's key: 10 and 11 for master 1, none
    // for master 2. A row appended there gets u_id 2 by itself, and its numbered key is 13, one
    // above the highest, 12.
    detail.SetMasterDataSet(&master, "u_id");
    master.Refresh();
    detail.Refresh();
    EXPECT_EQ(detail.GetDataSet().RecordCount(), 2);
    master.GetDataSet().Next();
    EXPECT_EQ(detail.GetDataSet().RecordCount(), 0);
    EXPECT_TRUE(detail.GetDataSet().Append());
    EXPECT_TRUE(detail.GetDataSet().Post());
    EXPECT_EQ(GetDB().GetInt("SELECT u_id FROM u WHERE uid=13"), 2);
}

TEST_F(DatabaseTest, FillsAndChecksRecords)
{
    GetDB().Run(
        "CREATE TABLE r (id char(32) NOT NULL PRIMARY KEY, name varchar(50), copy varchar(50), flag bit, who varchar(50), ed varchar(50), "
        "code int NOT NULL, valid bit NOT NULL DEFAULT 1)");
    TfwDataSet rows("SELECT * FROM r", {.table = "r", .keyField = "id"});
    rows.AddAutoFill("id", AutoFill::NewKey);
    rows.AddAutoFill("copy", AutoFill::Value, true, "default");
    // Two rules fill the same column. The fixed value comes first and the copy of name second, and
    // once name is "x" the copy is what gets stored.
    rows.AddAutoFill("copy", AutoFill::CopyOfField, true, "name");
    rows.SetAutoCreateUpdateUser("", "who", "ed", "");
    IfwDEO& ds = rows.GetDataSet();
    ds.MandatoryFields = {{"name", "Název"}};
    rows.PrepareFields();
    ds.FieldByName("flag").Required = true;
    ds.FieldByName("code").DisplayLabel = "Kód";
    rows.Refresh();
    ASSERT_TRUE(ds.Append());
    // The automatic values are already filled in, but they must not count as something the user
    // has typed.
    EXPECT_FALSE(ds.Modified());
    // Blanks alone count as empty, so the mandatory field refuses them before anything reaches the
    // database.
    ds.SetValue("name", "  ");
    EXPECT_FALSE(ds.Post());
    EXPECT_EQ(observer.messages, QStringList("Tato databázová pole musí být vyplněna:\nNázev"));
    ds.SetValue("name", "x");
    std::string refusal; // the database's own
    try {
        // This time code is missing, which the database itself refuses. Its error has to come back
        // as a sentence with the field's label, "Kód".
        ds.Post();
    } catch (const Error& error) {
        refusal = error.what();
    }
    EXPECT_EQ(refusal, "Pole „Kód“ musí být vyplněno.");
    ds.SetValue("code", 1);
    EXPECT_TRUE(ds.Post());
    EXPECT_EQ(ds.Value("id").ToText().size(), 32);
    EXPECT_EQ(GetDB().GetInt("SELECT COUNT(*) FROM r WHERE copy='x' AND flag=0 AND who='Administrátor' AND ed='Administrátor'"), 1);
    // Nobody set valid, so the 1 is the column's default, seen because the record is read back
    // after Post. Setting it to null later stores 0, as the column takes no nulls.
    EXPECT_EQ(ds.Value("valid"), 1);
    ds.Edit();
    ds.SetValue("valid", {});
    EXPECT_TRUE(ds.Post());
    EXPECT_EQ(ds.Value("valid"), 0);
    rows.InsertForbidden = true;
    EXPECT_THROW(ds.Append(), Error);
}

TEST_F(DatabaseTest, ARefusedDeleteLeavesTheTexts)
{
    GetDB().Run("CREATE TABLE p (id int NOT NULL PRIMARY KEY)");
    GetDB().Run("CREATE TABLE c (id int NOT NULL PRIMARY KEY, p_id int REFERENCES p(id))");
    GetDB().Run("INSERT INTO p VALUES (1),(2)");
    GetDB().Run("INSERT INTO c VALUES (1,1)");
    GetDB().Run("CREATE TABLE note (p_id int)");
    GetDB().Run("INSERT INTO note VALUES (1),(2)");
    TfwDataSet rows("SELECT * FROM p ORDER BY id", {.table = "p", .keyField = "id"});
    // Runs before the record itself is deleted, with #id# taken from that record. Record 1 is
    // referred to from c, so its delete fails and the notes removed a moment earlier must come
    // back. Nothing refers to 2, which goes together with its note.
    rows.AddSubDataSet(TfwDataSet::SubKind::BeforeDelete, "DELETE FROM note WHERE p_id=#id#");
    rows.Refresh();
    EXPECT_FALSE(rows.GetDataSet().DeleteRecord(true, true));
    EXPECT_EQ(observer.messages.last(), "Záznam nelze odstranit, pravděpodobně na něj existuje odkaz.");
    EXPECT_EQ(GetDB().GetInt("SELECT COUNT(*) FROM note"), 2);
    rows.GetDataSet().Last();
    EXPECT_TRUE(rows.GetDataSet().DeleteRecord(true, true));
    EXPECT_EQ(GetDB().GetInt("SELECT COUNT(*) FROM note"), 1);
}

TEST_F(DatabaseTest, NewTextsReachTheLanguagesThatHaveNone)
{
    const QString id = "11111111111111111111111111111111";
    // The English text exists before the Czech one is entered. Post may pass a new text on only to
    // languages without one, so "English" must stay, and the object ends up with two rows and no
    // duplicates.
    GetDB().SetLangText(6, id, {1033, "", "English", ""});
    TfwDataSet texts("SELECT * FROM _LangText WHERE lnt_obtID=6 AND lnt_lngID=1029", {.table = "_LangText"});
    texts.AddLangText(6, "lntObjectID", true, true);
    texts.Refresh();
    texts.GetDataSet().Append();
    texts.GetDataSet().SetValue("lntObjectID", id);
    texts.GetDataSet().SetValue("lntShortText", "Česky");
    EXPECT_TRUE(texts.GetDataSet().Post());
    QString english;
    GetDB().GetStr("SELECT lntShortText FROM _LangText WHERE lnt_lngID=1033 AND lntObjectID='" + id + "'", english);
    EXPECT_EQ(english, "English");
    EXPECT_EQ(GetDB().GetInt("SELECT COUNT(*) FROM _LangText WHERE lntObjectID='" + id + "'"), 2);
}
