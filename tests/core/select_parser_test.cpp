/*
 * Checks how a statement is cut into its clauses, by comparing the pieces with a table of expected
 * ones. The first test builds a parser for each row of the table and asks it for the pieces one by
 * one; the second passes statements that are no SELECT and expects them back uncut. Apart from
 * TOP, which is taken out of the select list, the pieces joined in order give the statement again,
 * with its spaces, comments and case.
 */
#include "core/select_parser.h"
#include <testkit.h>

namespace {

// A clause that the statement lacks is an empty text. The pieces keep their trailing spaces, so
// they can be joined without adding any.
struct Split {
    const char* sql;
    // What stands before the main SELECT, such as WITH or DECLARE.
    const char* prefix;
    const char* top;
    const char* select; // without TOP
    const char* from;
    const char* where;
    // HAVING belongs to this piece.
    const char* groupBy;
    const char* orderBy;
    const char* tail;
};

// Keywords in quotes, brackets, comments or parentheses don't cut: in the third row the inner FROM
// and WHERE stay in the select list. TOP leaves two spaces behind and ends with one itself, even
// in "TOP(3)a", where the text had none.
const Split kSplits[] = {
    {"SELECT a FROM t WHERE x = 'ORDER BY' ORDER BY a", "", "", "SELECT a ", "FROM t ", "WHERE x = 'ORDER BY' ", "", "ORDER BY a", ""},
    {"SELECT a FROM t WHERE (x=')') AND y=1 GROUP BY a HAVING COUNT(*) > 1 ORDER BY a", "", "", "SELECT a ", "FROM t ",
        "WHERE (x=')') AND y=1 ", "GROUP BY a HAVING COUNT(*) > 1 ", "ORDER BY a", ""},
    {"SELECT (SELECT MAX(b) FROM u WHERE u.a=t.a) m FROM t", "", "", "SELECT (SELECT MAX(b) FROM u WHERE u.a=t.a) m ", "FROM t", "", "", "",
        ""},
    {"WITH c AS (SELECT 1 x) SELECT x FROM c", "WITH c AS (SELECT 1 x) ", "", "SELECT x ", "FROM c", "", "", "", ""},
    {"SELECT TOP 10 a FROM t", "", "TOP 10 ", "SELECT  a ", "FROM t", "", "", "", ""},
    {"select top 10 a from t", "", "top 10 ", "select  a ", "from t", "", "", "", ""},
    {"SELECT DISTINCT TOP (@n) PERCENT a FROM t", "", "TOP (@n) PERCENT ", "SELECT DISTINCT  a ", "FROM t", "", "", "", ""},
    {"SELECT TOP 5 WITH TIES a FROM t ORDER BY a", "", "TOP 5 WITH TIES ", "SELECT  a ", "FROM t ", "", "", "ORDER BY a", ""},
    {"SELECT TOP(3)a FROM t", "", "TOP(3) ", "SELECT  a ", "FROM t", "", "", "", ""},
    {"SELECT [FROM], \"WHERE\" FROM t.[ORDER BY]", "", "", "SELECT [FROM], \"WHERE\" ", "FROM t.[ORDER BY]", "", "", "", ""},
    {"SELECT a /* FROM x */ FROM t -- WHERE\n WHERE b=1", "", "", "SELECT a /* FROM x */ ", "FROM t -- WHERE\n ", "WHERE b=1", "", "", ""},
    {"SELECT a FROM t ORDER /*!*/ BY a DESC OPTION(FAST 64)", "", "", "SELECT a ", "FROM t ", "", "", "ORDER /*!*/ BY a DESC ",
        "OPTION(FAST 64)"},
    {"SELECT t.FROMt, FROMt FROM t", "", "", "SELECT t.FROMt, FROMt ", "FROM t", "", "", "", ""},
    {"DECLARE @a int /*BEGIN_PARSE*/ SELECT @a", "DECLARE @a int /*BEGIN_PARSE*/ ", "", "SELECT @a", "", "", "", "", ""},
};

}

TEST(SelectParser, CutsAtTopLevelKeywordsOnly)
{
    for (const Split& split : kSplits) {
        SCOPED_TRACE(split.sql);
        const TfwSelectParser parser(split.sql);
        EXPECT_TRUE(parser.IsSelect());
        EXPECT_EQ(parser.GetPrefix(), split.prefix);
        EXPECT_EQ(parser.GetTop(), split.top);
        EXPECT_EQ(parser.GetSelectWithoutTop(), split.select);
        EXPECT_EQ(parser.GetFrom(), split.from);
        EXPECT_EQ(parser.GetWhere(), split.where);
        EXPECT_EQ(parser.GetGroupBy(), split.groupBy);
        EXPECT_EQ(parser.GetOrderBy(), split.orderBy);
        EXPECT_EQ(parser.GetTail(), split.tail);
    }
}

TEST(SelectParser, LeavesOtherStatementsWhole)
{
    // WITH alone doesn't make a SELECT, nor does the one in its parentheses; the statement after
    // them decides.
    for (const char* sql : {"UPDATE t SET a = 1", "EXEC p 1", "WITH c AS (SELECT 1 x) UPDATE c SET x=2", ""}) {
        const TfwSelectParser parser(sql);
        EXPECT_FALSE(parser.IsSelect()) << sql;
        EXPECT_EQ(parser.GetPrefix(), sql);
    }
}
