// Records against a real database: all types and names, joined rows, other connections.
#include "core/factory.h"
#include "core/fw_data_set.h"
#include "core/query_rows.h"
#include <QThread>
#include <csignal>
#include <sys/resource.h>
#include <test_session.h>

// Writes a value and then NULL to one column after another of the same record, so a type has to
// work in both directions, from NULL and back to it.
TEST_F(DatabaseTest, ChangesColumnsOfAllTypesAgainAndAgain)
{
    // A closing bracket inside a bracketed name is doubled: the table is called "a ]b". With the
    // space in the key and the column named like a keyword, unquoted names would fail.
    GetDB().Run(
        "CREATE TABLE [a ]]b] ([the id] int NOT NULL PRIMARY KEY, m money, d decimal(12,2), r real, f float, dt datetime, "
        "sdt smalldatetime, da date, ti time, c char(10), [select] varchar(20), big bigint, b bit, vb varbinary(MAX), mx varchar(MAX))");
    GetDB().Run("INSERT INTO [a ]]b] ([the id]) VALUES (1),(2)");
    auto ds = GetDB().CreateDS("SELECT * FROM [a ]]b]", true);
    ds->GetSQLIntf().SetKeyField("the id");
    ds->Open();
    // Columns keep less than this moment holds. A datetime has steps of 1/300 s, so 2:04:59.999
    // becomes 2:05:00.000, and a smalldatetime has whole minutes. What is stored thus differs from
    // what was set, and the next change must still find its row.
    const DateTime moment(QDate(2024, 3, 31), QTime(2, 4, 59, 999));
    // Values that are easily damaged on the way: 2.55 and 0.1 have no exact binary form,
    // 9007199254740993 is 2^53+1 and doesn't fit a double, and the bytes with a zero inside need
    // their length given.
    const std::pair<const char*, std::vector<Variant>> changes[] = {{"m", {2.55, 1e9}}, {"d", {0.3, 1.15}}, {"r", {0.1, 0.7}},
        {"f", {0.1, 1e-300}}, {"dt", {moment, QDate(2020, 1, 1)}}, {"sdt", {moment, QDate(2020, 1, 1)}},
        {"da", {moment, QDate(2020, 1, 1)}},
        {"ti", {DateTime(QDate(1899, 12, 30), QTime(5, 6, 7, 8)), DateTime(QDate(1899, 12, 30), QTime(5, 6))}}, {"c", {"x ", "", "y"}},
        {"select", {"x  ", "X", "", "it's"}}, {"big", {qint64(9007199254740993), 1}}, {"b", {false, true}},
        {"vb", {QByteArray("a\0b", 3), QByteArray("c")}}, {"mx", {"long", "text"}}};
    for (const auto& [name, values] : changes)
        for (Variant value : values) {
            SCOPED_TRACE(name);
            ds->Edit();
            ds->SetValue(name, value);
            EXPECT_NO_THROW(EXPECT_TRUE(ds->Post()));
            ds->Edit();
            ds->SetValue(name, Variant());
            EXPECT_NO_THROW(EXPECT_TRUE(ds->Post()));
        }
    // The loop left NULL in [select] and row 2 never had a value there, so the filter fits no row.
    // Row 2 is still read because its key is to be kept; both settings take effect with Reopen.
    ds->GetSQLIntf().SetKeepID(2);
    ds->GetSQLIntf().SetFilter("InterParse.[select] IS NOT NULL");
    ds->Reopen(true);
    EXPECT_EQ(ds->Value("the id"), 2);
}

// No row gives a null value or false, while a missing table or column is an error and must not
// look like an empty result.
TEST_F(DatabaseTest, OneValueARowAndRowsByNameAreReadInOneLine)
{
    MakeTable(2);
    EXPECT_EQ(GetDB().Value("SELECT name FROM t WHERE id=@id", {{"id", 2}}), "name 2");
    EXPECT_TRUE(GetDB().Value("SELECT name FROM t WHERE id=3").IsNull());
    EXPECT_TRUE(GetDB().Exists("t WHERE id=@id", {{"id", 2}}));
    EXPECT_FALSE(GetDB().Exists("t WHERE id=3"));
    EXPECT_THROW(GetDB().Exists("missing"), DatabaseError);
    QString read;
    // Descending order puts row 2 first, hence "0,2 name 2" before "0,1 name 1". Column names are
    // found in either case, and amounts come with a decimal comma.
    QueryRows row("SELECT id,name,amount FROM t ORDER BY id DESC");
    while (row.Next())
        for (const QByteArray column : {"AMOUNT", "name"}) read += row.Text(column.constData()) + ' '; // names needn't outlive the call
    EXPECT_EQ(read, "0,2 name 2 0,1 name 1 ");
    EXPECT_THROW(QueryRows("SELECT id FROM t")["name"], Error);
}

TEST_F(DatabaseTest, ACopiedRecordLeavesTheRowsThatItOnlyShows)
{
    MakeTable(1);
    GetDB().Run("CREATE TABLE town (townID int NOT NULL PRIMARY KEY, townName varchar(50))");
    GetDB().Run("INSERT INTO town VALUES (1,'Praha')");
    // The first round shows only the name from the joined table, the second its key as well, which
    // would be enough to write a town. Neither may do so: afterwards there is one town, and t has
    // its first row and two copies.
    for (const char* columns : {"townName", "townID,townName"}) {
        TfwDataSet rows(QStringLiteral("SELECT t.*,%1 FROM t LEFT JOIN town ON townID=kind").arg(columns),
            {.table = "t", .keyField = "id", .keyKind = KeyKind::Numbered});
        rows.Refresh();
        // The record is copied before Append, which moves the data set to a new, empty row. The id
        // is left out so that the copy gets a number of its own.
        MemTable copy;
        copy.CopyFrom(rows.GetDataSet());
        rows.GetDataSet().Append();
        GetDB().CopyFieldValues(copy, rows.GetDataSet(), {"id"});
        EXPECT_TRUE(rows.GetDataSet().Post());
    }
    EXPECT_EQ(GetDB().GetInt("SELECT COUNT(*) FROM town"), 1);
    EXPECT_EQ(GetDB().GetInt("SELECT COUNT(*) FROM t"), 3);
}

// One Post writes to two tables. The query lists person first, but its home refers to town, so the
// town has to be inserted before it.
TEST_F(DatabaseTest, ARowWaitsForTheOneOfItsRecordThatItRefersTo)
{
    GetDB().Run("CREATE TABLE town (townID int NOT NULL PRIMARY KEY, townName varchar(50))");
    GetDB().Run("CREATE TABLE person (id int NOT NULL PRIMARY KEY, home int REFERENCES town)");
    auto ds = GetDB().CreateDS("SELECT person.*,town.* FROM person LEFT JOIN town ON townID=home", true);
    ds->GetSQLIntf().SetKeyField("id");
    ds->Open();
    const auto add = [&](int id, int home, int town) {
        ds->Append();
        ds->SetValue("id", id);
        ds->SetValue("home", home);
        ds->SetValue("townID", town);
        return ds->Post();
    };
    EXPECT_TRUE(add(1, 7, 7));
    // Town 9 could be inserted, but person 2 refers to town 8, which doesn't exist. The whole
    // record is taken back, so one town and one person remain.
    EXPECT_THROW(add(2, 8, 9), DatabaseError);
    EXPECT_EQ(GetDB().GetInt("SELECT COUNT(*) FROM person"), 1);
    EXPECT_EQ(GetDB().GetInt("SELECT COUNT(*) FROM town"), 1) << "nothing is left of a refused record";
}

// Both sides take their next number from the same table at the same time. If reading the highest
// number and inserting were not one step, two rows would claim the same id; the total is 50 + 50 +
// the first row = 101.
TEST_F(DatabaseTest, TwoConnectionsNumberTheirRecords)
{
    constexpr int kEach = 50;
    MakeTable(1);
    const std::unique_ptr<QThread> other(QThread::create([] {
        const auto database = OpenDatabase(ConnectionParts::Read("Database=Korvat"));
        for (int i = 0; i < kEach; ++i) {
            database->Begin();
            database->Execute("INSERT INTO t (id,name) SELECT MAX(id)+1,'other' FROM t");
            database->Commit();
        }
    }));
    other->start();
    TfwDataSet rows("SELECT * FROM t", {.table = "t", .keyField = "id", .keyKind = KeyKind::Numbered});
    rows.Refresh();
    for (int i = 0; i < kEach; ++i) {
        rows.GetDataSet().Append();
        EXPECT_NO_THROW(rows.GetDataSet().Post());
    }
    // The count is right only after the other thread has finished, and a QThread must not be
    // destroyed while it runs.
    other->wait();
    EXPECT_EQ(GetDB().GetInt("SELECT COUNT(*) FROM t"), 2 * kEach + 1);
}

TEST_F(DatabaseTest, ALostConnectionLeavesWhatWasTyped)
{
    MakeTable(2);
    TfwDataSet rows("SELECT * FROM t", {.table = "t", .keyField = "id"});
    rows.Refresh();
    rows.GetDataSet().Edit();
    rows.GetDataSet().SetValue("name", "typed");
    const auto factory = std::dynamic_pointer_cast<TfwDSFactory>(GetDBSys().GetDefaultFactory());
    // The work itself throws, which stands for a connection lost halfway. The factory reports the
    // loss to the observer and passes on a silent abort, so no message appears as well.
    EXPECT_THROW(factory->With([](Database&) { throw ConnectionLost(0, "gone", ""); }), SilentAbort);
    EXPECT_TRUE(observer.connectionLost);
    EXPECT_THROW(rows.GetDataSet().Post(), SilentAbort);
    // A failed Refresh must not drop the open edit: the Post after reconnecting saves "typed"
    // without setting it again.
    EXPECT_THROW(rows.Refresh(), SilentAbort);
    factory->OpenConnection();
    EXPECT_TRUE(rows.GetDataSet().Post());
    EXPECT_EQ(GetDB().GetInt("SELECT COUNT(*) FROM t WHERE name='typed'"), 1);
    EXPECT_TRUE(observer.messages.isEmpty());
}

// A limit for the size of files fails writing as a full disk does.
TEST_F(DatabaseTest, OnceThereIsRoomTheSameRecordCanBeSaved)
{
    MakeTable(1);
    TfwDataSet rows("SELECT * FROM t", {.table = "t", .keyField = "id"});
    rows.Refresh();
    rows.GetDataSet().Edit();
    rows.GetDataSet().SetValue("name", "typed");
    // By default this signal ends the process when a file grows past the limit. Ignored, it lets
    // the write fail with an error that the program can handle.
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit usual{};
    getrlimit(RLIMIT_FSIZE, &usual);
    // Only the soft limit is lowered; the hard one stays, so the usual value can be set again. The
    // limit holds for the whole process and is lifted before the checks that follow.
    const rlimit full{4096, usual.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    EXPECT_THROW(rows.GetDataSet().Post(), Error);
    setrlimit(RLIMIT_FSIZE, &usual);
    EXPECT_TRUE(rows.GetDataSet().Post());
    EXPECT_EQ(GetDB().GetInt("SELECT COUNT(*) FROM t WHERE name='typed'"), 1);
}

TEST_F(DatabaseTest, NobodyReadsAMessageInsideATransaction)
{
    // The inner statement fails, yet its message is held back until the outer transaction has
    // ended, since a dialog would keep locks while somebody reads it. For the same reason the
    // question is answered with Yes at once. Two messages have arrived at the end.
    GetDB().RunInTransaction([&] {
        GetDB().RunInTransaction([] { return GetDB().ExecSQL("nonsense"); });
        EXPECT_TRUE(observer.messages.isEmpty());
        EXPECT_EQ(FwMessageDlg("sure?", DialogType::Confirmation, mbYesNo), DialogResult::Yes);
        return true;
    });
    EXPECT_EQ(observer.messages.size(), 2);
}
