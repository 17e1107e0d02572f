/*
 * Tests the catalogue on real SQLite connections and the conversion of values between SQL types.
 * Two connections to one shared database show that a table created through one catalogue is found
 * by another after a refresh, with its types, keys and defaults. A second test rolls a transaction
 * back and expects the catalogue to return to its earlier state. The conversion test runs through
 * tables of values and of failures, with errors compared by number.
 */
#include "sql/catalog.h"
#include "sql/convert.h"
#include "sql/error.h"
#include "sql/native.h"
#include "sql/parser.h"
#include "text/czech_order.h"
#include <gtest/gtest.h>
#include <sqlite3.h>

using namespace sql;

namespace {

int CompareTexts(void*, int sizeA, const void* a, int sizeB, const void* b)
{
    return text::Compare(
        {static_cast<const char*>(a), static_cast<size_t>(sizeA)}, {static_cast<const char*>(b), static_cast<size_t>(sizeB)});
}

// Owns one SQLite connection. In the tests it is declared before the catalogue that uses it, so it
// is closed after that catalogue is gone. URI names are switched on because kShared is one.
struct Connection {
    explicit Connection(const char* path)
    {
        sqlite3_open_v2(path, &db, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_URI, nullptr);
        sqlite3_create_collation(db, "CZ", SQLITE_UTF8, nullptr, CompareTexts);
    }
    ~Connection() { sqlite3_close(db); }
    sqlite3* db = nullptr;
};

ObjectName Named(const char* name, const char* schema = "")
{
    ObjectName object;
    object.name = name;
    object.schema = schema;
    return object;
}

TablePtr Create(Catalog& catalog, const char* text)
{
    // The statement is a reference into the batch, so the batch has to stay alive until the table
    // has been created.
    const auto batch = ParseBatch(text);
    const auto& create = batch->statements.at(0)->As<CreateTableStatement>();
    return catalog.CreateTable(DescribeTable(create.name, create.table));
}

// Gives the number of the SqlError an action ends with, or 0 if it succeeds. Other exceptions pass
// through and fail the test.
int FailureOf(const std::function<void()>& action)
{
    try {
        action();
    } catch (const SqlError& error) {
        return error.Number();
    }
    return 0;
}

// The shared cache lets both connections open the same database in memory. It lasts as long as one
// of them stays open.
constexpr const char* kShared = "file:catalog?mode=memory&cache=shared";

TEST(Catalog, keepsTablesInTheFileAndSeesOthersChanges)
{
    Connection first(kShared), second(kShared);
    Catalog catalog(first.db), other(second.db);
    catalog.Initialise();
    Create(catalog,
        "CREATE TABLE cdStat (staId int IDENTITY(100,1) PRIMARY KEY, staNazev varchar(30) NOT NULL, staSazba decimal(9,2) DEFAULT (1.5))");
    Create(catalog,
        "CREATE TABLE cdOsoba (osoId int PRIMARY KEY, oso_staId int REFERENCES cdStat, osoNar datetime, UNIQUE (osoNar DESC, osoId))");

    // The second catalogue does not know the new tables yet. Refresh has to notice them, and the
    // changed generation tells its users that what they derived earlier is out of date.
    const uint64_t generation = other.Generation();
    other.Refresh();
    EXPECT_NE(other.Generation(), generation);
    const TablePtr state = other.FindTable(Named("CDSTAT", "dbo"));
    ASSERT_TRUE(state);
    EXPECT_EQ(TypeText(state->columns[2].type), "decimal(9,2)");
    EXPECT_EQ(state->columns[2].defaultText, "(1.5)");
    EXPECT_TRUE(state->columns[0].identity);
    const TablePtr person = other.FindTable(Named("cdOsoba"));
    // The reference names just the table, so the column is filled in from that table's primary
    // key.
    EXPECT_EQ(person->foreignKeys[0].referenced[0], "staId");
    EXPECT_EQ(other.IndexColumn(Named("cdOsoba"), 2, 1), "osoNar");

    RunNative(second.db, "INSERT INTO cdStat(staNazev) VALUES('Česko')");
    NativeStatement id(second.db, "SELECT staId FROM cdStat");
    EXPECT_TRUE(id.Step());
    // The row was inserted past the catalogue, straight through SQLite, and still begins at the
    // seed of IDENTITY(100,1), so the numbering is kept in the database itself.
    EXPECT_EQ(id.Integer(0), 100);
    // Ends the read. SQLite does not drop a table while a statement is still reading it, and the
    // drop below must fail for its own reason.
    id.Reset();
    EXPECT_EQ(FailureOf([&] { RunNative(second.db, "INSERT INTO cdStat(staNazev) VALUES(NULL)"); }), kNullNotAllowed);
    EXPECT_EQ(FailureOf([&] { RunNative(second.db, "PRAGMA foreign_keys=ON; INSERT INTO cdOsoba VALUES(1,5,0)"); }), kConstraintFailed);
    EXPECT_EQ(FailureOf([&] { other.DropTable(*other.FindTable(Named("cdStat"))); }), kStillReferenced);
    EXPECT_EQ(FailureOf([&] { Create(other, "CREATE TABLE CDstat (a int)"); }), kObjectExists);

    const TablePtr columns = other.FindTable(Named("columns", "information_schema"));
    ASSERT_TRUE(columns);
    // A system table is stored as the text of a query, so it can be put in brackets and read like
    // a table.
    NativeStatement described(
        second.db, "SELECT DATA_TYPE, NUMERIC_PRECISION, IS_NULLABLE FROM (" + columns->systemQuery + ") WHERE COLUMN_NAME='STASAZBA'");
    ASSERT_TRUE(described.Step());
    EXPECT_EQ(described.Text(0) + described.Text(1) + described.Text(2), "decimal9YES");
    EXPECT_EQ(other.FindTable(Named("columns", "sys"))->columns.size(), 8u);
}

TEST(Catalog, forgetsWhatWasRolledBack)
{
    Connection connection(":memory:");
    Catalog catalog(connection.db);
    catalog.Initialise();
    // Created before the transaction starts, so the rollback has to bring it back after the drop;
    // t and #new, created inside, have to vanish.
    Create(catalog, "CREATE TABLE #kept (a int)");
    catalog.Refresh();
    RunNative(connection.db, "BEGIN IMMEDIATE");
    Create(catalog, "CREATE TABLE t (a int)");
    Create(catalog, "CREATE TABLE #new (a int)");
    catalog.DropTable(*catalog.FindTable(Named("#kept")));
    const uint64_t generation = catalog.Generation();
    RunNative(connection.db, "ROLLBACK");
    // SQLite undoes its own tables, but what the catalogue remembers in memory has to be corrected
    // by this call.
    catalog.AfterRollback();
    EXPECT_FALSE(catalog.FindTable(Named("t")));
    EXPECT_FALSE(catalog.FindTable(Named("#new")));
    EXPECT_TRUE(catalog.FindTable(Named("#kept")));
    // The generation moves on and not back, otherwise something prepared inside the transaction
    // could pass for current.
    EXPECT_GT(catalog.Generation(), generation);
    // Creating t again succeeds only if neither the database nor the catalogue still holds it.
    Create(catalog, "CREATE TABLE t (a int)");
}

TEST(Convert, followsTheServersRules)
{
    const SqlType text{Kind::VarChar, 30}, whole{Kind::Int}, money = TypeByName("money"), date{Kind::DateTime}, day{Kind::Date};
    const SqlType decimal{Kind::Decimal, 0, 9, 2};
    const auto ms = [](const char* value) {
        int64_t result = 0;
        EXPECT_TRUE(ParseDate(value, result)) << value;
        return result;
    };
    // Decimals round as written: 2.675 gives 2.68, although the nearest binary number lies
    // slightly below it. Whole numbers are cut towards zero, so -2.9 gives -2. Lengths count
    // characters: the four of "žluť" take six bytes. A number too long for its text becomes "*".
    // Numbers turn into dates as days from 1 January 1900, so 45289 is the last day of 2023.
    const struct {
        Value value;
        SqlType from, to;
        int style;
        Value expected;
    } cases[] = {
        {"2.675", text, decimal, 0, 2.68},
        {-2.675, {Kind::Float}, decimal, 0, -2.68},
        {"", text, whole, 0, 0},
        {" 12 ", text, whole, 0, 12},
        {-2.9, decimal, whole, 0, -2},
        {123456, whole, {Kind::VarChar, 3}, 0, "*"},
        {"žluťoučký", text, {Kind::Char, 4}, 0, "žluť"},
        {1234567.891, money, text, 0, "1234567.89"},
        {1234567.891, money, text, 1, "1,234,567.89"},
        {1234567.891, {Kind::Float}, text, 0, "1.23457e+006"},
        {-0.001, decimal, text, 0, "0.00"},
        {ms("2024-02-29 13:05"), date, text, 104, "29.02.2024"},
        {ms("20240229"), date, text, 112, "20240229"},
        {ms("5. 1. 2024 1:02:03.4"), date, text, 121, "2024-01-05 01:02:03.400"},
        {ms("2024-01-05T13:05"), date, text, 0, "Jan  5 2024  1:05PM"},
        {ms("1899-12-31 18:00"), date, day, 0, ms("1899-12-31")},
        {45289, whole, date, 0, ms("2023-12-31")},
        {7, whole, {Kind::Bit}, 0, 1},
        {Value(), whole, text, 0, Value()},
    };
    for (const auto& test : cases) {
        EXPECT_EQ(Convert(test.value, test.from, test.to, test.style), test.expected)
            << &test - cases << ": " << TypeText(test.from) << " to " << TypeText(test.to);
    }
    // 12345678.5 has eight digits before the point and decimal(9,2) has room for 9 - 2 = 7. An
    // empty text, which converts to 0 as a whole number above, is refused for a decimal.
    const struct {
        Value value;
        SqlType to;
        int number;
    } failures[] = {{"a", whole, kTextToNumber}, {"3000000000", whole, kOverflow}, {"30.2.2024", date, kTextToDate},
        {"", decimal, kConvertFailed}, {"12345678.5", decimal, kOverflow}, {"1 1", whole, kTextToNumber},
        {"abcd", {Kind::VarChar, 3}, kTextTooLong}};
    for (const auto& test : failures) {
        EXPECT_EQ(FailureOf([&] { ConvertForColumn(test.value, text, test.to, "c"); }), test.number) << test.value.Text();
    }
    // Blanks at the end do not count as too long; they are cut off to fit, whereas a fourth letter
    // is an error.
    EXPECT_EQ(ConvertForColumn("abc  ", text, {Kind::VarChar, 3}, "c"), Value("abc"));
}

}
