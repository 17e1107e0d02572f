// States, events and records of data sets, on memory tables and on a set that loads its rows like a database.
#include "data/data_source.h"
#include "testkit.h"
#include <QTemporaryDir>

namespace {

// The names are chosen for Czech sorting, where Č has a place of its own and Ch follows H. By name
// the order is therefore Čermák, Hájek, Chalupa.
void FillPersons(MemTable& table)
{
    table.Define({{"Id", FieldType::Integer}, {"Name", FieldType::String, 10}, {"Wage", FieldType::Float}});
    table.AppendRow({1, "Chalupa", 300.0});
    table.AppendRow({2, "Čermák", 100.0});
    table.AppendRow({3, "Hájek", 200.0});
    table.Open();
}

// Reads by position, so the current record doesn't move and a record being edited isn't posted.
QString Names(const DataSet& dataSet)
{
    QStringList names;
    int field = dataSet.FieldByName("Name").Index();
    for (int i = 0; i < dataSet.RecordCount(); ++i) names << dataSet.ValueAt(i, field).ToText();
    return names.join(' ');
}

// Everything that a refused or failed operation must leave alone.
QString Picture(const DataSet& dataSet)
{
    return QStringLiteral("%1 | state %2 record %3 modified %4 name %5")
        .arg(Names(dataSet))
        .arg(int(dataSet.State()))
        .arg(dataSet.RecNo())
        .arg(dataSet.Modified())
        .arg(dataSet.FieldByName("Name").AsString());
}

// Rows of a "server"; each change goes there, inside something like a transaction.
class ServerSet : public DataSet {
public:
    std::vector<std::vector<Variant>> server;
    // The number of rows that loading takes from the server; the rest waits for FetchMore.
    int limit = 1000;
    bool broken = false, refuses = false; // what was done, when all of it is there
    QString key = "Id";
    // Adds the rows behind the limit and lets Resync put them in their places. The limit grows
    // too, so that a later refresh loads as many rows as are shown now.
    void FetchMore()
    {
        for (size_t i = size_t(limit); i < server.size(); ++i) AddRow(server[i]);
        limit = int(server.size());
        Resync();
    }

protected:
    QString KeyFields() const override { return key; }
    void LoadRows() override
    {
        SetFieldDefs({{"Id", FieldType::Integer}, {"Name", FieldType::String, 10}});
        for (int i = 0; i < std::min(limit, int(server.size())); ++i) AddRow(server[size_t(i)]);
        // Fails after the rows have been added, the worst moment: the set has to throw them away
        // and show the old ones.
        if (broken) throw Error("connection lost");
    }
    void WriteInsert(Row& row) override
    {
        // The server gives the number, and writing it into the row is how the data set learns it.
        // With two rows stored, the new one gets 3.
        row[0] = int(server.size()) + 1;
        server.push_back(row);
    }
    // Finds the row by all its values, so old must be exactly what the server holds.
    void WriteUpdate(const Row& old, Row& row) override { *std::find(server.begin(), server.end(), old) = row; }
    void WriteDelete(const Row& old) override { server.erase(std::find(server.begin(), server.end(), old)); }
    bool Atomically(const std::function<bool()>& steps) override
    {
        // A copy of all rows plays the part of the transaction and is put back when the steps
        // throw, return false or are refused. The refusal is looked at after the steps have run,
        // so there is something to undo.
        auto before = server;
        try {
            if (steps() && !refuses) return true;
        } catch (...) {
            server = before;
            throw;
        }
        server = before;
        return false;
    }
};

}

TEST(DataSet, RefusedOrFailedEventsChangeNothingAndKeepWhatWasTyped)
{
    // The events are given as pointers to members, so one loop can set and clear a different pair
    // for each operation.
    struct Case {
        const char* what;
        DataSet::Before DataSet::*before;
        DataSet::After DataSet::*after;
        bool typing; // the record is being changed when the operation starts
        std::function<bool(DataSet&)> run;
    };
    // Used for two cases: leaving a changed record posts it first, while leaving an unchanged one
    // just scrolls.
    auto scroll = [](DataSet& dataSet) { return dataSet.Last(); };
    const Case cases[] = {
        {"edit", &DataSet::BeforeEdit, &DataSet::AfterEdit, false, [](DataSet& dataSet) { return dataSet.Edit(); }},
        {"append", &DataSet::BeforeInsert, &DataSet::AfterInsert, false, [](DataSet& dataSet) { return dataSet.Append(); }},
        {"defaults", &DataSet::BeforeInsert, &DataSet::OnNewRecord, false, [](DataSet& dataSet) { return dataSet.Insert(); }},
        {"post", &DataSet::BeforePost, &DataSet::AfterPost, true, [](DataSet& dataSet) { return dataSet.Post(); }},
        {"move posts", &DataSet::BeforePost, &DataSet::AfterPost, true, scroll},
        {"cancel", &DataSet::BeforeCancel, &DataSet::AfterCancel, true, [](DataSet& dataSet) { return dataSet.Cancel(); }},
        {"delete", &DataSet::BeforeDelete, &DataSet::AfterDelete, false, [](DataSet& dataSet) { return dataSet.Delete(); }},
        {"delete while typing", &DataSet::BeforeDelete, &DataSet::AfterDelete, true, [](DataSet& dataSet) { return dataSet.Delete(); }},
        {"scroll", &DataSet::BeforeScroll, &DataSet::AfterScroll, false, scroll},
        {"close", &DataSet::BeforeClose, nullptr, true, [](DataSet& dataSet) { return dataSet.Close(); }},
    };
    for (const char* index : {"", "Name"})
        for (const Case& c : cases)
            for (bool isNew : {false, true}) {
                SCOPED_TRACE(QString("%1, index '%2', new record %3").arg(c.what, index).arg(isNew).toStdString());
                MemTable table;
                FillPersons(table);
                table.SetIndexFieldNames(index);
                // This record is the last one neither by position nor by name, so moving to the
                // last record always changes something.
                table.Locate("Id", {2});
                // Without typing there is no new record, so this round would repeat the previous
                // one.
                if (isNew && !c.typing) continue;
                if (c.typing) {
                    isNew ? table.Insert() : table.Edit();
                    table.SetValue("Name", "Žižka");
                    if (isNew && QString(c.what).startsWith("delete")) continue; // gives up the new record
                }
                // The same table now goes through a refusal, an error before, an error after and
                // at last a success. Each failure must restore this state, because the next step
                // starts from it.
                QString before = Picture(table);
                table.*c.before = [](DataSet&) { return false; };
                EXPECT_FALSE(c.run(table));
                EXPECT_EQ(Picture(table), before);
                // The return type has to be written out: a lambda that just throws would return
                // void and not fit the event.
                table.*c.before = [](DataSet&) -> bool { throw Error("before"); };
                EXPECT_THROW(c.run(table), Error);
                EXPECT_EQ(Picture(table), before);
                table.*c.before = nullptr;
                // Closing has no event afterwards, so its case ends here.
                if (!c.after) continue;
                table.*c.after = [](DataSet&) { throw SilentAbort(); };
                EXPECT_THROW(c.run(table), SilentAbort);
                EXPECT_EQ(Picture(table), before);
                table.*c.after = nullptr;
                EXPECT_TRUE(c.run(table));
                EXPECT_NE(Picture(table), before);
            }
}

TEST(DataSet, FailedPostLeavesNothingOnTheServerAndCanBeRepeated)
{
    ServerSet set;
    set.server = {{1, "a"}, {2, "b"}};
    set.Open();
    set.Append();
    set.SetValue("Name", "c");
    // Changes the record during the post. When the post fails, this change must be taken back as
    // well, and the user sees what he typed.
    set.BeforePost = [](DataSet& typed) {
        typed.SetValue("Name", "filled in");
        return true;
    };
    set.AfterPost = [](DataSet&) { throw Error("no"); };
    EXPECT_THROW(set.Post(), Error);
    EXPECT_EQ(set.Value("Name"), "c") << "the next try fills it in anew";
    set.BeforePost = nullptr;
    EXPECT_EQ(set.server.size(), 2u);
    // The row was written and numbered before AfterPost threw. Keeping the number would show a
    // record that the server doesn't have.
    EXPECT_TRUE(set.Value("Id").IsNull()); // the server's number went with its row
    set.AfterPost = nullptr;
    // This time the steps succeed and the refusal comes at the end, without any error. Post must
    // not take that for success.
    set.refuses = true;
    EXPECT_FALSE(set.Post());
    EXPECT_TRUE(set.State() == DataSetState::Insert && set.Modified()) << "it isn't saved, and doesn't look so";
    EXPECT_EQ(set.server.size(), 2u);
    set.refuses = false;
    EXPECT_TRUE(set.Post());
    EXPECT_EQ(set.server.size(), 3u);
    EXPECT_EQ(Names(set), "a b c");
    // The number comes from the server and reaches the current record after the successful post.
    EXPECT_EQ(set.Value("Id").ToInt(), 3);
    set.refuses = true;
    EXPECT_FALSE(set.Delete());
    EXPECT_EQ(Names(set), "a b c");
}

TEST(DataSet, RefreshKeepsRecordAndBookmarksByKeyAndOldRowsWhenItFails)
{
    ServerSet set;
    set.server = {{1, "a"}, {2, "b"}, {3, "c"}};
    set.Open();
    Bookmark first = set.GetBookmark();
    set.Locate("Id", {3});
    Bookmark third = set.GetBookmark();
    // Record 1 is gone, 4 is new, 3 has another name, and the order has changed.
    set.server = {{4, "d"}, {3, "C"}, {2, "b"}};
    set.broken = true;
    EXPECT_THROW(set.Refresh(), Error);
    EXPECT_EQ(Names(set), "a b c");
    set.broken = false;
    EXPECT_TRUE(set.Refresh());
    EXPECT_EQ(Names(set), "d C b");
    // The current record was the third and has the key 3, which now stands second. Its bookmark
    // still holds, while that of the deleted record doesn't.
    EXPECT_EQ(set.RecNo(), 2);
    EXPECT_EQ(set.GetBookmark(), third);
    EXPECT_FALSE(set.BookmarkValid(first));
    // A mark outlives closing the set and finds its record again, which a bookmark doesn't.
    DataSet::RecordMark mark = set.GetMark();
    set.Close();
    set.Open();
    EXPECT_FALSE(set.BookmarkValid(third));
    EXPECT_TRUE(set.GotoMark(mark));
    EXPECT_EQ(set.Value("Id").ToInt(), 3);
    // Without a key nothing tells which record is which, so old bookmarks go nowhere.
    set.key.clear();
    third = set.GetBookmark();
    set.Refresh();
    // Without a key the position is all that can be kept.
    EXPECT_EQ(set.RecNo(), 2);
    EXPECT_FALSE(set.BookmarkValid(third));
}

TEST(DataSet, MoreRowsComeWhileARecordIsEdited)
{
    ServerSet set;
    // As 7 and 50 have no common divisor, the names are the numbers 0 to 49, each once, in mixed
    // order. So the rows that come later belong between those already loaded.
    for (int i = 1; i <= 50; ++i) set.server.push_back({i, QString::number(i * 7 % 50)});
    set.limit = 10;
    set.SetIndexFieldNames("Name DESC");
    set.Open();
    set.Locate("Id", {5});
    set.Edit();
    set.SetValue("Name", "typed");
    // The new rows are sorted in around the edited record, which must stay current and keep its
    // typed text.
    set.FetchMore();
    EXPECT_EQ(set.RecordCount(), 50);
    EXPECT_EQ(set.Value("Id").ToInt(), 5);
    EXPECT_EQ(set.Value("Name").ToText(), "typed");
    EXPECT_TRUE(set.Post());
    EXPECT_EQ(set.RecNo(), 1); // letters stand after digits
    QStringList names = Names(set).split(' '), sorted = names;
    // Sorts by the same comparison as the index, in descending order, to check the place of every
    // row.
    std::sort(sorted.begin(), sorted.end(), [](auto& a, auto& b) { return Variant::Compare(a, b) > 0; });
    EXPECT_EQ(names, sorted);
}

TEST(DataSet, BookmarksNameTheirRecordOverInsertDeleteAndSorting)
{
    MemTable table;
    FillPersons(table);
    // The bookmarks are taken before anything changes and have to name the same records through
    // all the steps below.
    Bookmark chalupa = table.BookmarkAt(0), cermak = table.BookmarkAt(1), hajek = table.BookmarkAt(2);
    // Insert puts the new record before the current one, here the first, and not at the end.
    table.Insert();
    table.SetValue("Name", "Adam");
    table.Post();
    Bookmark adam = table.GetBookmark();
    EXPECT_EQ(Names(table), "Adam Chalupa Čermák Hájek");
    table.SetIndexFieldNames("Name");
    EXPECT_EQ(Names(table), "Adam Čermák Hájek Chalupa"); // "ch" follows "h"
    EXPECT_EQ(table.GetBookmark(), adam);
    // Bookmarks compare by the present order, in which Hájek stands before Chalupa.
    EXPECT_EQ(table.CompareBookmarks(hajek, chalupa), -1);
    EXPECT_TRUE(table.GotoBookmark(hajek));
    EXPECT_TRUE(table.Delete());
    EXPECT_EQ(table.GetBookmark(), chalupa); // the next one
    EXPECT_FALSE(table.GotoBookmark(hajek));
    table.SetIndexFieldNames("");
    EXPECT_EQ(Names(table), "Adam Chalupa Čermák");
    // Counted from zero and by the order without an index.
    EXPECT_EQ(table.IndexOf(cermak), 2);
    table.Append();
    // Giving up a new record returns to the one that was current before.
    table.Cancel();
    EXPECT_EQ(table.GetBookmark(), chalupa);
    table.Close();
    table.Open();
    EXPECT_EQ(Names(table), "Adam Chalupa Čermák");
    // A memory table keeps its rows over closing, but not its bookmarks.
    EXPECT_FALSE(table.BookmarkValid(cermak));
}

TEST(DataSet, WalkingVisitsEachRecordOnceThoughEditingHidesThem)
{
    MemTable table;
    FillPersons(table);
    // A record with no wage is hidden, so the loop below hides each record it sets to 0 as soon as
    // that is posted.
    table.OnFilterRecord = [](const DataSet& record) { return record.Value("Wage").ToDouble() > 0; };
    table.SetFiltered(true);
    QStringList visited;
    // Next posts the edit, and the record vanishes from under the cursor. The walk must then go on
    // with the following one, neither skipping nor repeating any.
    for (table.First(); !table.Eof(); table.Next()) {
        visited << table.Value("Name").ToText();
        table.Edit();
        // The second record is edited but not changed, so it alone stays visible.
        if (visited.size() != 2) table.SetValue("Wage", 0);
    }
    EXPECT_EQ(visited.join(' '), "Chalupa Čermák Hájek");
    EXPECT_EQ(Names(table), "Čermák");
    table.SetFiltered(false);
    EXPECT_EQ(table.RecordCount(), 3);
}

TEST(DataSet, LocatesBySeveralFieldsPartsAndLetterCase)
{
    MemTable table;
    table.Define({{"Id", FieldType::Integer}, {"Name", FieldType::String}, {"Day", FieldType::Date}});
    // Each Id is there twice, first with Novák and then with a numbered name: rows 140 and 141
    // both have the Id 70. Searches by Id alone must find the first of the two.
    for (int i = 0; i < 300; ++i)
        table.AppendRow({i / 2, i % 2 ? QString("Řezníček%1").arg(i) : QString("Novák"), QDate(2024, 1, 1).addDays(i)});
    table.Open();
    struct Case {
        const char* fields;
        std::vector<Variant> values;
        int options;
        int record; // -1: nothing found
    };
    // A number given as text is converted, but 70.5 must not be rounded to an Id. The part
    // Řezníček14 fits row 141 first, as row 14 is a Novák. A null doesn't match any name here.
    const Case cases[] = {
        {"Id", {70}, 0, 140},
        {"Id", {"70"}, 0, 140},
        {"Id", {70.5}, 0, -1},
        {"Id", {"x"}, 0, -1},
        {"Id;Name", {70, "Řezníček141"}, 0, 141},
        {"id; name", {70, "řezníček141"}, 0, -1},
        {"Id;Name", {70, "řezníček141"}, LocateCaseInsensitive, 141},
        {"Name", {"Řezníček14"}, LocatePartialKey, 141},
        {"Name", {"řezníček14"}, LocatePartialKey, -1},
        {"Name", {"ŘEZNÍČEK14"}, LocatePartialKey | LocateCaseInsensitive, 141},
        {"Day", {QDate(2024, 1, 11)}, 0, 10},
        {"Name", {Variant()}, 0, -1},
    };
    for (int round = 0; round < 8; ++round) // later rounds go through an index
        for (const Case& c : cases) {
            SCOPED_TRACE(std::string(c.fields) + " " + c.values.back().ToText().toStdString() + " round " + std::to_string(round));
            // Starts from a record that no case looks for, so a failed search can be seen to leave
            // it alone. Record numbers count from one, unlike the rows in the cases.
            table.SetRecNo(200);
            EXPECT_EQ(table.Locate(c.fields, c.values, c.options), c.record >= 0);
            EXPECT_EQ(table.RecNo(), c.record >= 0 ? c.record + 1 : 200);
        }
    // The index follows edits, and a record that is being typed is found by what is stored.
    table.Locate("Id", {70});
    table.Edit();
    table.SetValue("Id", 1000);
    // The typed Id is not stored yet, so nothing is found before Post.
    EXPECT_EQ(table.LookupValue("Id", {1000}, "Name"), Variant());
    table.Post();
    EXPECT_EQ(table.LookupValue("Id", {1000}, "Name"), Variant("Novák"));
    // The first record with the Id 70 has moved away from it, so the index now has to give the
    // second one.
    EXPECT_EQ(table.LookupValue("Id", {70}, "Name"), Variant("Řezníček141"));
    // The number of values must agree with the number of fields, and the fields must exist;
    // otherwise the search throws instead of saying that nothing was found.
    EXPECT_THROW(table.Locate("Id;Name", {1}), Error);
    EXPECT_THROW(table.Locate("Nothing", {1}), Error);
}

TEST(DataSet, FilesKeepEveryValueAndAFailedOneChangesNothing)
{
    QTemporaryDir folder;
    QString file = folder.filePath("rows.xml");
    MemTable table;
    table.Define({{"Text", FieldType::Memo}, {"Number", FieldType::Float}, {"When", FieldType::DateTime}, {"Data", FieldType::Blob},
        {"Big", FieldType::LargeInt}, {"Yes", FieldType::Boolean}});
    // Values that a careless file format would lose: line ends, a control character and half a
    // surrogate pair, which XML can't hold as they are, milliseconds, a zero byte, and 2 to the
    // power of 53 plus 1. The sum 0.1 + 0.2 needs all its digits. Empty texts and empty data must
    // stay different from null.
    std::vector<std::vector<Variant>> rows = {
        {QString("a\r\n\t<&\"ř ") + QChar(1) + QChar(0xD800), 0.1 + 0.2, DateTime(QDate(2024, 2, 29), QTime(1, 2, 3, 4)),
            QByteArray("\0\xff", 2), qint64(9007199254740993), true},
        {QString(" \r\n "), -1e300, Variant(), QByteArray(""), Variant(), false},
        {QString(""), Variant(), Variant(), Variant(), Variant(), Variant()}};
    for (const auto& row : rows) table.AppendRow(row);
    table.Open();
    table.SaveToFile(file);
    MemTable loaded;
    // The table starts with other fields and rows, so loading has to replace both.
    FillPersons(loaded);
    EXPECT_TRUE(loaded.LoadFromFile(file));
    // The loaded rows must belong to the table itself and survive closing.
    loaded.Close();
    loaded.Open();
    ASSERT_EQ(loaded.RecordCount(), 3);
    for (int i = 0; i < 3; ++i)
        for (int field = 0; field < 6; ++field)
            EXPECT_TRUE(loaded.ValueAt(i, field).IsSame(rows[size_t(i)][size_t(field)])) << "row " << i << " field " << field;
    QFile broken(file);
    ASSERT_TRUE(broken.open(QIODevice::ReadWrite));
    // Cuts off the end alone, so the rows before it may have been read by the time the damage
    // shows. The table must still keep what it had.
    broken.resize(broken.size() - 20);
    broken.close();
    EXPECT_THROW(loaded.LoadFromFile(file), Error);
    EXPECT_EQ(loaded.RecordCount(), 3);
    // The folder doesn't exist, and a save that can't be written has to be reported.
    EXPECT_THROW(loaded.SaveToFile(folder.filePath("missing/rows.xml")), Error);
}
