/*
 * Binds single statements against a small schema and checks what is known about them before they
 * run: result types, error numbers, the stored column behind a result, and which literals the
 * bound tree depends on. The fixture opens a database in memory and fills the catalogue from
 * kSchema. Bind then parses a text, prepares the frame with its literals and variables and hands
 * both to the binder. Answer turns the outcome into a short text, so that the tables of cases can
 * state types and refusals alike.
 */
#include "add_object.h"
#include "sql/binder.h"
#include "sql/error.h"
#include "sql/functions.h"
#include "sql/parser.h"
#include <gtest/gtest.h>
#include <sqlite3.h>

using namespace sql;

namespace {

// SQLite passes texts with their lengths and without a closing zero, so both sizes are needed. The
// result is negative, zero or positive, as a collation has to answer.
int CompareBytes(void*, int sizeA, const void* a, int sizeB, const void* b)
{
    return std::string_view(static_cast<const char*>(a), static_cast<size_t>(sizeA))
        .compare({static_cast<const char*>(b), static_cast<size_t>(sizeB)});
}

// The functions differ in shape because the tests below depend on it: isOpen reads no table, total
// reads wage into a variable, newest is a single RETURN around a query, and days fills a table of
// its own. Changing a column here changes the expected types in kTypes and the positions in
// insertFillsDefaults.
constexpr const char* kSchema[] = {
    "CREATE TABLE person (id INT IDENTITY PRIMARY KEY, name VARCHAR(30) NOT NULL, note TEXT, born DATETIME, hired DATE, active BIT NOT "
    "NULL DEFAULT 1, code CHAR(6))",
    "CREATE TABLE wage (id INT NOT NULL, person INT NOT NULL, amount DECIMAL(12,2), bonus MONEY, rate FLOAT, PRIMARY KEY (id, person))",
    "CREATE VIEW adults (person, label) AS SELECT id, name + ' ' + code FROM person WHERE born < '2000-01-01'",
    "CREATE FUNCTION dbo.wagesOf (@person INT) RETURNS TABLE AS RETURN (SELECT id AS wage, amount FROM wage WHERE person = @person)",
    "CREATE FUNCTION dbo.isOpen (@until DATETIME) RETURNS INT AS BEGIN DECLARE @r INT; SET @r = 0; IF @until IS NULL SET @r = 1; RETURN @r "
    "END",
    "CREATE FUNCTION dbo.total (@person INT) RETURNS DECIMAL(12,2) AS BEGIN DECLARE @r DECIMAL(12,2); SELECT @r = SUM(amount) FROM wage "
    "WHERE person = @person; RETURN @r END",
    "CREATE FUNCTION dbo.newest (@id INT) RETURNS DATETIME AS BEGIN RETURN (SELECT MAX(born) FROM person WHERE id <= @id) END",
    "CREATE FUNCTION dbo.days (@from DATETIME) RETURNS @r TABLE (day DATETIME, free BIT NOT NULL) AS BEGIN INSERT @r VALUES (@from, 0); "
    "RETURN END",
};

class BinderTest : public testing::Test {
protected:
    BinderTest()
    {
        sqlite3_open(":memory:", &db_);
        // The collation is registered before the catalogue touches the connection, since SQLite
        // refuses to compile a statement that sorts or compares by a collation it does not know.
        sqlite3_create_collation(db_, kCollation, SQLITE_UTF8, nullptr, CompareBytes);
        catalog_ = std::make_unique<Catalog>(db_);
        catalog_->Initialise();
        for (const char* text : kSchema) AddObject(*catalog_, text);
    }
    ~BinderTest() override
    {
        // Members are destroyed only after this body has run, so without the reset the catalogue
        // would outlive the connection it works on.
        catalog_.reset();
        sqlite3_close(db_);
    }

    // The first statement of `text`, which may use @number and @text.
    Bound Bind(const std::string& text)
    {
        Frame frame;
        // The two names given to the parser take the first variable slots in this order, which is
        // why slots 0 and 1 get their types below. The tree is also kept in the fixture, so it is
        // still there when the test looks at the result.
        frame.batch = batch_ = ParseBatch(text, {"@number", "@text"});
        NormalisedText normalised;
        Normalise(text, normalised);
        // Literals are taken from the normalised text in their order of appearance.
        for (const Token& token : normalised.literals) frame.literals.push_back(ReadLiteral(token));
        // Variables that the text declares itself have slots too, so the size comes from the batch
        // and not from the two names.
        frame.variables.resize(batch_->variables.size());
        frame.variables[0].type = {Kind::Int};
        frame.variables[1].type = {Kind::VarChar, 20};
        return Binder(*catalog_, frame).BindStatement(*batch_->statements.at(0));
    }

    // "int, varchar(30) null", or the number of the error.
    std::string Answer(const std::string& text)
    {
        try {
            const Bound bound = Bind(text);
            std::string types;
            // A statement without a query is described by its output columns. An accepted change
            // without output thus gives an empty text, which cannot be mistaken for an error
            // number.
            const auto& columns = bound.statement.query ? bound.statement.query->columns : bound.statement.outputColumns;
            for (const ResultColumn& column : columns)
                types += (types.empty() ? "" : ", ") + TypeText(column.type) + (column.nullable ? " null" : "");
            return types;
        } catch (const SqlError& error) {
            // The number is returned as text, so a case that binds against expectation shows its
            // types in the failure message, and one refused by mistake shows its number.
            return std::to_string(error.Number());
        }
    }

    sqlite3* db_ = nullptr;
    std::unique_ptr<Catalog> catalog_;
    // The tree of the latest Bind. The next Bind replaces it, so look at one result before binding
    // another text.
    std::shared_ptr<const Batch> batch_;
};

// The answer is what the fixture's Answer returns: the column types for kTypes, an error number
// for kRefusals.
struct Case {
    const char* text;
    const char* answer;
};

// Lengths and digits follow from the operands. The label is name + '-' + code, 30 + 1 + 6 = 37
// characters. For amount, decimal(12,2), a product has 12 + 12 + 1 = 25 digits with 2 + 2 = 4
// decimals. Divided by 3, a number of one digit, it keeps the larger of 6 and 2 + 1 + 1 decimals,
// so 6, and 12 - 2 + 6 = 16 digits. ISNULL with a literal removes null, and the outer side of a
// LEFT JOIN adds it: name is NOT NULL but becomes nullable there.
constexpr Case kTypes[] = {
    {"SELECT id, name, born FROM person", "int, varchar(30), datetime null"},
    {"SELECT amount + 1, amount * amount, amount / 3, bonus / 2, 7 / 2, rate * amount FROM wage",
        "decimal(13,2) null, decimal(25,4) null, decimal(16,6) null, money null, int, float null"},
    {"SELECT name + '-' + code, born + 1, born - born FROM person", "varchar(37) null, datetime null, datetime null"},
    {"SELECT '1' + 1, 2 + '3.5', NULL, NULL + 'a'", "int, int, int null, varchar(1) null"},
    {"SELECT CASE WHEN id = 1 THEN 1 ELSE amount END, ISNULL(amount, 0), COALESCE(NULL, bonus, 1.5), NULLIF(id, 0) FROM wage",
        "decimal(12,2) null, decimal(12,2), decimal(19,4), int null"},
    {"SELECT ISNULL(code, 'abcdefghij'), CONVERT(VARCHAR, id), CAST(id AS CHAR(4)), CONVERT(VARCHAR(10), born, 104) FROM person",
        "char(6), varchar(30), char(4), varchar(10) null"},
    {"SELECT SUM(amount), AVG(amount), SUM(id), MAX(bonus), COUNT(*) FROM wage",
        "decimal(38,2) null, decimal(38,6) null, int null, money null, int"},
    {"SELECT DATEADD(mm, 1, born), DATEDIFF(day, born, GETDATE()), YEAR('2024-01-01') FROM person", "datetime null, int null, int null"},
    {"SELECT id FROM person UNION SELECT amount FROM wage", "decimal(12,2) null"},
    {"SELECT NULL AS x UNION ALL SELECT name FROM person ORDER BY x", "varchar(30) null"},
    {"SELECT w.amount, p.name FROM person p LEFT JOIN wage w ON w.person = p.id", "decimal(12,2) null, varchar(30)"},
    {"SELECT p.name FROM wage w LEFT JOIN person p ON w.person = p.id", "varchar(30) null"},
    {"SELECT * FROM adults", "int, varchar(37) null"},
    {"SELECT a.label, w.* FROM adults a CROSS APPLY dbo.wagesOf(a.person) w", "varchar(37) null, int, decimal(12,2) null"},
    {"SELECT d.* FROM dbo.days(GETDATE()) d", "datetime null, bit"},
    {"SELECT dbo.isOpen(born), dbo.total(id) FROM person", "int null, decimal(12,2) null"},
    {"WITH t (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM t WHERE n < 9) SELECT n FROM t", "int"},
    {"SELECT ROW_NUMBER() OVER (ORDER BY SUM(amount)), person FROM wage GROUP BY person", "bigint, int"},
    {"SELECT STUFF((SELECT ',' + name FROM person ORDER BY name FOR XML PATH('')), 1, 1, '')", "nvarchar(max) null"},
    {"SELECT LEFT(code, 2), COUNT(*) FROM person GROUP BY LEFT(code, 2) ORDER BY LEFT(code, 2)", "varchar(6) null, int"},
    {"SELECT x.a FROM (VALUES (1), (2.5)) x (a)", "decimal(11,1)"},
    {"SELECT COUNT(*) FROM person p WHERE EXISTS (SELECT * FROM wage WHERE person = p.id) AND p.id IN (SELECT person FROM wage)", "int"},
    {"SELECT TOP 3 name AS n FROM person ORDER BY n, born", "varchar(30)"},
    {"SELECT name FROM person WHERE id > ALL (SELECT person FROM wage)", "varchar(30)"},
    {"SELECT xtype FROM sysobjects WHERE name = 'person'", "char(2) null"},
};

// Many rows are the refused neighbour of something allowed. born + 1 binds in kTypes because born
// is a DATETIME, while hired + 1 fails because hired is a DATE. An alias hides the table's name,
// so person.id is unknown beside person p. A number in ORDER BY is a position, so 2 fails with one
// column, whereas GROUP BY refuses even 1.
constexpr Case kRefusals[] = {
    // names
    {"SELECT nic FROM person", "207"},
    {"SELECT p.nic FROM person p", "207"},
    {"SELECT * FROM nic", "208"},
    {"SELECT * FROM #JMENO#", "40003"},
    {"SELECT id FROM person, wage", "209"},
    {"SELECT person.id FROM person p", "4104"},
    {"SELECT x.* FROM person", "107"},
    {"SELECT 1 FROM person a, wage a", "1011"},
    {"SELECT 1 FROM person, person", "1013"},
    {"SELECT 1 FROM person p JOIN wage w ON w.person = q.id JOIN person q ON q.id = p.id", "4104"},
    {"SELECT 1 FROM person p, (SELECT * FROM wage WHERE person = p.id) w", "4104"},
    {"SELECT nic(1)", "195"},
    {"SELECT dbo.nic(1)", "4121"},
    {"SELECT dbo.total()", "313"},
    {"SELECT LEFT('a')", "174"},
    {"SELECT DATEADD(nic, 1, GETDATE())", "155"},
    // groups
    {"SELECT name, COUNT(*) FROM person", "8120"},
    {"SELECT name FROM person GROUP BY id", "8120"},
    {"SELECT id FROM person GROUP BY id ORDER BY name", "8120"},
    {"SELECT id FROM person GROUP BY id HAVING name = 'a'", "8120"},
    {"SELECT id FROM person WHERE COUNT(*) > 1", "147"},
    {"SELECT SUM(COUNT(*)) FROM person", "130"},
    {"SELECT SUM(CASE WHEN id IN (SELECT id FROM person) THEN 1 END) FROM person", "130"},
    {"SELECT SUM(CASE WHEN EXISTS (SELECT * FROM person) THEN 1 END) FROM person", "130"},
    {"SELECT 1 FROM person GROUP BY 1", "164"},
    {"SELECT MAX(active) FROM person", "8117"},
    {"SELECT SUM(name) FROM person", "8117"},
    {"SELECT id FROM person WHERE ROW_NUMBER() OVER (ORDER BY id) = 1", "4108"},
    // queries
    {"SELECT * FROM (SELECT name FROM person ORDER BY name) p", "1033"},
    {"SELECT * FROM (SELECT id, id FROM person) p", "8156"},
    {"SELECT * FROM (SELECT id + 1 FROM person) p", "8155"},
    {"SELECT * FROM (SELECT id FROM person) p (a, b)", "8159"},
    {"SELECT id FROM person UNION SELECT id, person FROM wage", "205"},
    {"SELECT id FROM person WHERE id IN (SELECT id, person FROM wage)", "116"},
    {"SELECT DISTINCT name FROM person ORDER BY id", "145"},
    {"SELECT id FROM person UNION SELECT id FROM wage ORDER BY id + 1", "104"},
    {"SELECT name FROM person ORDER BY 2", "108"},
    {"WITH t (n) AS (SELECT 'a' UNION ALL SELECT n + 'b' FROM t) SELECT n FROM t", "240"},
    // conditions and types
    {"SELECT id FROM person WHERE active", "4145"},
    {"SELECT id FROM person WHERE note = 'a'", "402"},
    {"SELECT id FROM person ORDER BY note", "306"},
    {"SELECT name + active FROM person", "402"},
    {"SELECT 1 FROM person GROUP BY (SELECT 1)", "144"},
    {"SELECT active + active FROM person", "402"},
    {"SELECT name - code FROM person", "8117"},
    {"SELECT born * 2 FROM person", "8117"},
    {"SELECT hired + 1 FROM person", "206"},
    {"SELECT rate % 2 FROM wage", "402"},
    {"SELECT CAST(hired AS INT) FROM person", "206"},
    {"SELECT @number + @neznama", "137"},
    // changes
    {"INSERT person (nic) VALUES (1)", "207"},
    {"INSERT person (name, code) VALUES ('a')", "109"},
    {"INSERT person VALUES ('a')", "213"},
    {"INSERT person (name, name) VALUES ('a', 'b')", "264"},
    {"INSERT wage (id) SELECT GETDATE()", "257"},
    {"UPDATE person SET id = 1", "8102"},
    {"UPDATE person SET name = 'a', name = 'b'", "264"},
    {"UPDATE nic SET a = 1", "208"},
    {"DELETE sysobjects", "259"},
    {"SELECT id + 1 INTO #t FROM person", "1038"},
    {"SELECT @number = id, name FROM person", "141"},
};

TEST_F(BinderTest, resultColumnsHaveTypesWithoutRunning)
{
    for (const Case& c : kTypes) EXPECT_EQ(Answer(c.text), c.answer) << c.text;
}

TEST_F(BinderTest, refusesWhatTheServerRefuses)
{
    for (const Case& c : kRefusals) EXPECT_EQ(Answer(c.text), c.answer) << c.text;
}

TEST_F(BinderTest, survivesLongSums)
{
    // Builds a sum of that many ones: 3 gives SELECT 1+1+1. It needs at least 1, because the count
    // is lowered before it is tested and 0 would step past the end.
    const auto sum = [](int terms) {
        std::string text = "SELECT 1";
        while (--terms) text += "+1";
        return text;
    };
    EXPECT_EQ(Answer(sum(1500)), "int");
    // A sum nests deeper with each term. Beyond some depth the statement has to be refused with an
    // error that can be caught, because running out of stack would end the whole process.
    EXPECT_EQ(Answer(sum(15000)), "191");
}

TEST_F(BinderTest, columnsTellWhereTheyAreStored)
{
    // The origin is followed through the derived table and its star. Adding '' leaves the value
    // alone but makes the column an expression, so no stored column stands behind it any more.
    const Bound bound = Bind("SELECT v.id, v.name + '', v.name FROM (SELECT * FROM person) v");
    const auto& columns = bound.statement.query->columns;
    EXPECT_EQ(columns[0].baseTable + '.' + columns[0].baseColumn, "person.id");
    EXPECT_TRUE(columns[0].key && columns[0].identity);
    EXPECT_EQ(columns[1].baseTable, "");
    EXPECT_EQ(columns[2].baseColumn, "name");
    EXPECT_FALSE(columns[2].key);
}

TEST_F(BinderTest, updateReadsAllRowsFirstIfItReadsWhatItWrites)
{
    // A plain update may write row by row. Reading the row's own old value is harmless, and isOpen
    // reads no table. A total over wage is different: if a person has amounts 100 and 50, both
    // must become 150, but with the first already written the second would come out as 150 + 50 =
    // 200.
    EXPECT_TRUE(Bind("UPDATE wage SET amount = amount + 1 WHERE id = 1").statement.plain);
    EXPECT_TRUE(Bind("UPDATE person SET code = dbo.isOpen(born)").statement.plain);
    EXPECT_FALSE(Bind("UPDATE wage SET amount = dbo.total(person)").statement.plain);
    EXPECT_FALSE(Bind("UPDATE wage SET amount = (SELECT MAX(o.amount) FROM wage o WHERE o.person = wage.person)").statement.plain);
}

TEST_F(BinderTest, shortFunctionsBecomePartOfTheStatement)
{
    // The body of isOpen is put in place of the call, so no module is left to call. The function
    // total remains a call, and one that reads tables.
    EXPECT_FALSE(Bind("SELECT dbo.isOpen(born) FROM person").callsModules);
    EXPECT_TRUE(Bind("SELECT dbo.total(id) FROM person").modulesReadTables);
    // Both copies of the inserted body must be recognised as the same expression, or the selected
    // column would be refused as not grouped.
    EXPECT_EQ(Answer("SELECT dbo.isOpen(born) FROM person GROUP BY dbo.isOpen(born)"), "int null");
    // Written out, a subquery in GROUP BY or inside an aggregate is refused, as kRefusals shows.
    // The body of newest is such a subquery, yet a call to it has to stay allowed in both places.
    EXPECT_EQ(Answer("SELECT dbo.newest(id) FROM wage GROUP BY dbo.newest(id)"), "datetime null");
    EXPECT_EQ(Answer("SELECT MAX(dbo.newest(id)) FROM wage"), "datetime null");
}

TEST_F(BinderTest, literalsThatShapeTheTreeArePinned)
{
    // A pinned literal is one whose value the bound tree relies on, so another value would need
    // another tree. 'a' and 5 are merely compared. The 1 in ORDER BY picks a column, and 104 picks
    // a date format.
    EXPECT_TRUE(Bind("SELECT id FROM person WHERE name = 'a' AND id = 5").pinned.empty());
    EXPECT_EQ(Bind("SELECT id FROM person ORDER BY 1").pinned.size(), 1U);
    EXPECT_EQ(Bind("SELECT CONVERT(VARCHAR(10), born, 104) FROM person").pinned.size(), 1U);
    // Both 2s are pinned: the selected expression matches the grouped one only while they are
    // equal.
    EXPECT_EQ(Bind("SELECT LEFT(name, 2) FROM person GROUP BY LEFT(name, 2)").pinned.size(), 2U);
}

TEST_F(BinderTest, insertFillsDefaults)
{
    const Bound bound = Bind("INSERT person (name) VALUES ('a')");
    // Positions count from 0: name is 1 and active, which has a default, is 5. The identity id and
    // the nullable columns are left out.
    ASSERT_EQ(bound.statement.columns, (std::vector<int>{1, 5}));
    EXPECT_EQ(bound.statement.rows[0].size(), 2U);
}

}
