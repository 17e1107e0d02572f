/*
 * Tests how SQL text is composed, without any database. TfwSQL takes a statement, filters, keys
 * and an order and builds the final text, asking its host about fields and columns; the tests
 * compare that text. The other tests cover macros, the conditions that filter items make of typed
 * values, and the literals of each dialect. Typed dates and numbers are read by the current
 * Formats, which is state shared by the whole process.
 */
#include "base/formats.h"
#include "core/filter_date.h"
#include "core/sql_text.h"
#include <testkit.h>

// The dialect is a public member, so that one formatter can be switched from dialect to dialect
// within a test.
class ServerFormatter : public IfwSQLFormatter {
    SqlDialect GetDialect() const override { return dialect; }

public:
    SqlDialect dialect = SqlDialect::TSql;
};

struct TextHost : SqlTextHost { // stands for the data set
    ServerFormatter formatter;
    const IfwSQLFormatter& Formatter() const override { return formatter; }
    // Just Sort has an expression of its own. The empty text for other fields means that they are
    // ordered by their names.
    QString FieldExpression(const QString& field) const override { return field == "Sort" ? "InterParse.SortKey" : ""; }
    bool IsTextField(const QString&) override { return false; }
    // Every column but z exists, which lets the tests below use z as the unknown name.
    bool HasColumn(const QString& name) override { return name != "z"; }
    QString CollationWrap(bool) const override { return {}; }
    void CloseForNewText() override { }
};

struct SqlText : testing::Test {
    TextHost host;
    // Keeps a reference to host, which is therefore declared first and destroyed last.
    TfwSQL sql{host, kOwnProfile};

    QString Set(const QString& text)
    {
        sql.SetSQL(text);
        return Composed();
    }
    // Runs of white space shrink to one space, so expected texts needn't follow the line breaks of
    // the composer.
    QString Composed() { return sql.GetSQL().simplified(); }
};

namespace {

// Returns the same static table each time, so a new call replaces the row that earlier references
// show. The old fields and rows have to be cleared before the new fields are defined.
MemTable& OneRow(const std::vector<FieldDef>& fields, const std::vector<Variant>& values)
{
    static MemTable table;
    table.Close();
    table.ClearFields();
    table.EmptyTable();
    table.Define(fields);
    table.Open();
    table.AppendRow(values);
    table.First();
    return table;
}

}

TEST(DateFilters, MeanTheYearsOfDateFields)
{
    // Two digits of a year are completed in two places, in the date fields and in the filter. Both
    // must draw the line alike: 74 means 1974 and 49 means 2049.
    for (const auto& [typed, year] : {std::pair("7.11.74", 1974), {"7.11.49", 2049}, {"7.11.2003", 2003}}) {
        DateTime field;
        EXPECT_TRUE(Formats::Current().ReadDateTime(typed, field));
        EXPECT_EQ(field.Date(), QDate(year, 11, 7)) << typed;
        EXPECT_EQ(DateFilter::Read(typed).from.date(), field.Date()) << typed;
    }
}

TEST_F(SqlText, IsWrappedOnlyWhenSomethingIsPutRoundIt)
{
    // The macro becomes 0, so the query returns its columns but no rows. A procedure call is left
    // as it is.
    EXPECT_EQ(Set("SELECT a FROM t WHERE 1=#ForFields#"), "SELECT a FROM t WHERE 1=0");
    EXPECT_EQ(Set("EXEC p #ForFields#"), "EXEC p #ForFields#");

    // The limit goes into an outer query, and the order moves there with it, since T-SQL allows no
    // ORDER BY in a subquery without TOP.
    EXPECT_EQ(Set("/*INCLOAD*/SELECT a FROM t WHERE b=1 ORDER BY a"),
        "/*INCLOAD*/ SELECT TOP 1025 * FROM (SELECT a FROM t WHERE b=1 ) InterParse ORDER BY a");
    sql.GrowBlock();
    EXPECT_EQ(sql.RowLimit(), 4096);
    EXPECT_FALSE(Set("/*INCLOAD*/SELECT x.a FROM t x ORDER BY x.a").contains("ORDER BY")) << "the outer query knows no x";
    EXPECT_FALSE(Set("/*INCLOAD*/SELECT b AS a FROM t ORDER BY a,b").contains("ORDER BY")) << "nor b";
    // Replacing b by z turns the order into one that names a column the host doesn't know. The
    // name must be found inside CASE and ISNULL too, or the outer query would fail.
    for (const char* const order : {"CASE WHEN b IS NULL THEN 0 ELSE 1 END", "a,ISNULL([b],0) DESC"})
        EXPECT_FALSE(
            Set(QString("/*INCLOAD*/SELECT a,COUNT(*) AS c FROM t ORDER BY ") + QString(order).replace('b', 'z')).contains("ORDER BY"))
            << "an expression names it";
    // With a star the text doesn't show the columns, so the host is asked, and it knows both a and
    // b.
    EXPECT_TRUE(Set("/*INCLOAD*/SELECT * FROM t ORDER BY ISNULL(a,0),LEN(b)").endsWith("ORDER BY ISNULL(a,0),LEN(b)"));
    // The parentheses belong to the name and must not be taken for a function call. The column is
    // found after a table prefix and as an alias before an equals sign, and a star or a macro
    // leaves it possible.
    for (const char* const select : {"SELECT x.[b (c)],a", "SELECT a,[b (c)]=1", "SELECT *", "SELECT #Columns#"})
        EXPECT_TRUE(Set(QString("/*INCLOAD*/%1 FROM t ORDER BY [b (c)] DESC").arg(select)).endsWith("ORDER BY [b (c)] DESC")) << select;
    EXPECT_TRUE(Set("/*INCLOAD*/SELECT TOP 10 a FROM t").startsWith("/*INCLOAD*/SELECT TOP 10")) << "it says itself how many rows it wants";
}

TEST_F(SqlText, KeepsOneRowWhateverIsFilteredButNeverUnderAnotherMaster)
{
    Set("SELECT id,a FROM t");
    sql.SetKeyField("id");
    // Without a filter every row is there anyway, so the kept row needs no condition.
    sql.SetKeepID(7);
    EXPECT_FALSE(Composed().contains("WHERE"));
    sql.SetFilter("a>1");
    // The kept row is joined to the filter by OR, but the master condition stands outside with
    // AND. So row 7 passes a filter that it doesn't meet, yet never shows under a master it
    // doesn't belong to.
    sql.SetMasterCondition("[m]=3");
    EXPECT_EQ(Composed(),
        "SELECT * FROM (SELECT id,a FROM t ) InterParse WHERE (((a>1)) OR InterParse.id=7) AND [m]=3 ORDER BY (CASE WHEN InterParse.id=7 "
        "THEN 0 ELSE "
        "1 END)");

    // Asking for one record puts aside the filter, the kept row and the master condition. The
    // quote in the key is doubled.
    sql.SetRecordKey("x'y");
    EXPECT_EQ(Composed(), "SELECT * FROM (SELECT id,a FROM t ) InterParse WHERE id='x''y'");
    // Takes precedence over the record key, with a condition that no row can meet.
    sql.SetFieldsOnly(true);
    EXPECT_EQ(Composed(), "SELECT * FROM (SELECT id,a FROM t ) InterParse WHERE 0<>0");
}

TEST_F(SqlText, ExtendsATextThatIsWrappedAlready)
{
    Set("SELECT * FROM (SELECT a FROM t) InterParse WHERE a<>2 ORDER BY a");
    // The new condition goes into the existing WHERE instead of a second wrapping. Both parts get
    // brackets, so an OR inside one can't reach into the other.
    sql.SetFilter("a>1");
    EXPECT_EQ(Composed(), "SELECT * FROM (SELECT a FROM t) InterParse WHERE (a<>2) AND (a>1) ORDER BY a");
}

TEST_F(SqlText, OrdersByExpressionsAndQuotedNames)
{
    Set("SELECT a FROM t");
    sql.AddOrderField("Sort", SortDirection::Descending);
    sql.AddOrderField("a]b", SortDirection::Ascending);
    // Sort is replaced by the expression of the host, while the other name is put in brackets with
    // its closing bracket doubled.
    EXPECT_TRUE(Composed().endsWith("ORDER BY InterParse.SortKey DESC,InterParse.[a]]b]"));
}

TEST_F(SqlText, ReplacesMacrosOnceAndLeavesTheirValuesAlone)
{
    sql.SetSQL("SELECT #A#,#b#,#Unknown# FROM t -- #a");
    sql.SetFilter("x=#F#");
    sql.SetFilter("");
    // The three are A, b and Unknown. F went away with its filter, and #a has no closing sign.
    ASSERT_EQ(sql.Macros().size(), 3u);
    // The value looks like another macro on purpose. It has to stay as it is, which holds as long
    // as the text is gone through once.
    sql.Macros()[0].value = "'#b#'";
    sql.Macros()[1].value = 5;
    EXPECT_EQ(sql.GetExpandedSQL(), "SELECT '#b#',5,#Unknown# FROM t -- #a");
    // A new text starts with new macros, so the value given to A before is forgotten.
    sql.SetSQL("SELECT #A#");
    EXPECT_EQ(sql.GetExpandedSQL(), "SELECT #A#");
}

// A space can't be part of a name, so #a b# is skipped, and #X# counts as a repetition of x.
TEST(Macros, EndAtTheNextHashSign) { EXPECT_EQ(CollectMacroNames("#Date+1# #a b# #x##y# #X#"), (QStringList{"Date+1", "x", "y"})); }

TEST(FilterItem, BuildsItsCondition)
{
    using K = FilterKind;
    constexpr auto kText = FieldType::String;
    constexpr auto kDate = FieldType::DateTime;
    constexpr auto kBool = FieldType::Boolean;
    // A case gives the value in the current row, which Equal and NotEqual use, and the typed text,
    // which Match and NotMatch use. Negative conditions add IS NULL, because a comparison with
    // NULL is never true in SQL. Typed dates become a range without its end: *.3.2024 runs from 1
    // March up to, but not including, 1 April. Only 5.3.*, which has no single range, is compared
    // as text.
    const struct {
        K kind;
        FieldType type;
        Variant current, typed;
        const char* condition;
    } cases[] = {
        {K::Equal, kText, "100 %s", {}, "(c = '100 %s')"},
        {K::NotEqual, kText, "it's", {}, "(c <> 'it''s' OR c IS NULL)"},
        {K::Equal, kText, {}, {}, "(c IS NULL)"},
        {K::NotMatch, kText, {}, {}, "(c IS NOT NULL)"},
        {K::Match, kText, {}, "Nov*", "(c LIKE 'Nov%')"},
        {K::NotMatch, kText, {}, "50%", "(c NOT LIKE '50%' OR c IS NULL)"},
        {K::Match, FieldType::Float, {}, "12,5", "(c = 12.5)"},
        {K::NotEqual, kBool, false, {}, "(c = 1)"},
        {K::Equal, kBool, {}, {}, "(c = 0 OR c IS NULL)"},
        {K::Match, kDate, {}, "*.3.2024", "(c >= '2024-03-01 00:00:00.000' AND c < '2024-04-01 00:00:00.000')"},
        {K::NotMatch, kDate, {}, "5.3.2024 7:", "(c IS NULL OR (c < '2024-03-05 07:00:00.000' OR c >= '2024-03-05 08:00:00.000'))"},
        {K::Match, kDate, {}, "5.3.*", "(CONVERT(varchar(23),c,121) LIKE '%-03-05 %')"},
    };
    // Typed values such as 12,5 and 5.3.2024 can be read in these formats, so they are set before
    // any item is built.
    Formats::SetCurrent(Formats::ForLanguage(1029));
    const ServerFormatter formatter;
    for (const auto& c : cases) {
        const MemTable& table = OneRow({{"f", c.type, 50}}, {c.current});
        const TfwPopupFilterItem item(c.kind, table.GetField(0), "Sloupec", c.typed, "c", formatter);
        EXPECT_EQ(item.GetCondition(), c.condition);
        EXPECT_TRUE(item.GetDescription().startsWith("[Sloupec]"));
    }
    const MemTable& table = OneRow({{"f", kDate}}, {Variant()});
    // A word, an impossible date and a star alone are refused by the constructor already, so no
    // condition is ever made of them.
    for (const char* wrong : {"zítra", "32.13.2024", "*"})
        EXPECT_THROW(TfwPopupFilterItem(K::Match, table.GetField(0), "", wrong, "c", formatter), Error) << wrong;
}

TEST(FilterItem, TestsLoadedRowsByWildcards)
{
    const ServerFormatter formatter;
    const MemTable& table = OneRow({{"f", FieldType::String, 50}}, {"Říha (st.)"});
    const auto accepts = [&](FilterKind kind, const char* typed) {
        return TfwPopupFilterItem(kind, table.GetField(0), "", typed, "c", formatter).Accepts(table);
    };
    EXPECT_TRUE(accepts(FilterKind::MatchLoaded, "říha*"));
    // The pattern has to cover the whole text, so a part from its middle is not enough.
    EXPECT_FALSE(accepts(FilterKind::MatchLoaded, "ha"));
    // The pattern does fit: the percent sign takes the name and the space, the question mark the
    // last bracket, and the dot and the other bracket stand for themselves. The negative filter
    // therefore drops the row.
    EXPECT_FALSE(accepts(FilterKind::NotMatchLoaded, "%(st.?"));
}

TEST(SqlFormatter, WritesLiteralsOfEachDialect)
{
    ServerFormatter formatter;
    EXPECT_EQ(formatter.FormatVariant("it's"), "'it''s'");
    EXPECT_EQ(formatter.FormatVariant("a\r\nb"), "'a'+CHAR(13)+''+CHAR(10)+'b'");
    // This is 2 to the power of 53 plus 1, which a double can't hold; a detour through one would
    // change the last digit.
    EXPECT_EQ(formatter.FormatVariant(qint64(9007199254740993)), "9007199254740993");
    EXPECT_EQ(formatter.FormatVariant(0.1), "0.1");
    EXPECT_EQ(formatter.FormatVariant(Variant()), "NULL");
    EXPECT_EQ(formatter.FormatValue("12,5", FieldType::Float), "12.5");
    EXPECT_EQ(formatter.FormatValue(12.5, FieldType::Bcd), "12.5");
    // Text that isn't a number must not get into the statement, where it would stand without
    // quotes.
    EXPECT_THROW(formatter.FormatValue("1;DROP", FieldType::Integer), Error);
    // A text is not taken for a date, even when it looks like one.
    EXPECT_EQ(formatter.FormatDate("2024-03-05"), "NULL");
    EXPECT_EQ(formatter.QuoteName("a]b"), "[a]]b]");

    const DateTime date(QDate(2024, 3, 31), QTime(2, 4, 9)); // an hour that the summer time leaves out
    const struct {
        SqlDialect dialect;
        const char *date, *dateTime;
    } forms[] = {
        {SqlDialect::Access, "#3/31/2024#", "#3/31/2024 2.4.9#"},
        {SqlDialect::TSql, "'2024-03-31'", "'2024-03-31 02:04:09.000'"},
        {SqlDialect::Oracle, "TO_DATE('2024-03-31','YYYY-MM-DD')", "TO_DATE('2024-03-31 2:4:9','YYYY-MM-DD HH24:MI:SS')"},
        {SqlDialect::Ansi, "'03/31/2024'", "'03/31/2024 02:04:09'"},
    };
    for (const auto& form : forms) {
        formatter.dialect = form.dialect;
        EXPECT_EQ(formatter.DateToSQL(date), form.date);
        EXPECT_EQ(formatter.DateTimeToSQL(date), form.dateTime);
    }
}
