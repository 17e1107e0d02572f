#include "sql/error.h"
#include "sql/lexer.h"
#include "sql/parser.h"
#include <gtest/gtest.h>

using namespace sql;

namespace {

struct Refusal {
    const char* text;
    int number;
    const char* says; // part of the message
};

TEST(Parser, refusesWithNumberPlaceAndWord)
{
    const Refusal cases[] = {
        {"SELECT a FROM t WHERE", kSyntaxError, "WHERE"},
        {"SELECT a,\n  FROM t", kSyntaxError, "„FROM“ (řádek 2, znak 3)"},
        {"SELECT a>1 FROM t", kSyntaxError, ">"},
        {"SELECT (a=1) FROM t", kSyntaxError, "("},
        {"SELECT CASE WHEN a THEN 1 END", kNotACondition, "THEN"},
        {"SELECT a FROM t WHERE a", kNotACondition, ""},
        {"SELECT a FROM t WHERE (a=1)+1=2", kSyntaxError, "+"},
        {"SELECT * FROM (SELECT a FROM t)", kSyntaxError, ")"},
        {"SELECT 'abc", kUnclosedQuote, "'abc"},
        {"SELECT a FROM t WHERE id=#KDAID#", kUnreplacedMacro, "#KDAID#"},
        {"SELECT a FROM t PIVOT (SUM(a) FOR b IN (c)) p", kNotSupported, "PIVOT"},
        {"MERGE t USING s ON 1=1", kNotSupported, "MERGE"},
        {"GRANT SELECT ON t TO x", kNotSupported, "GRANT"},
        {"SELECT a FROM t FOR XML AUTO", kNotSupported, "FOR XML AUTO"},
        {"SELECT a.b.value('c', 'int') FROM t", kNotSupported, "XML value()"},
        {"SELECT a FROM srv.db.dbo.t", kNotSupported, "linked server"},
        {"DECLARE @a sql_variant", kNotSupported, "sql_variant"},
        {"DECLARE @a varchr(5)", kUnknownType, "varchr"},
        {"SELECT 1 CREATE VIEW v AS SELECT 1 AS a", kMustBeFirst, "CREATE VIEW"},
        {"IF 1=1 UPDATE t SET a=1 b=2", kSyntaxError, "b"},
        {"SET NOCOUNTS ON", kBadOption, "NOCOUNTS"},
    };
    for (const Refusal& test : cases) {
        try {
            ParseBatch(test.text);
            ADD_FAILURE() << "accepted: " << test.text;
        } catch (const SqlError& error) {
            EXPECT_EQ(error.Number(), test.number) << test.text << ": " << error.Text();
            EXPECT_NE(error.Text().find(test.says), std::string::npos) << test.text << ": " << error.Text();
            EXPECT_EQ(error.Statement(), test.text);
        }
    }
}

// Writes a tree with all its parentheses, as far as the cases below need it.
std::string Show(const Expr& expr)
{
    switch (expr.kind) {
    case ExprKind::Column: return expr.As<ColumnExpr>().name;
    case ExprKind::Literal: return std::to_string(expr.As<LiteralExpr>().value.Integer());
    case ExprKind::Subquery: return "query";
    case ExprKind::Binary: {
        const auto& binary = expr.As<BinaryExpr>();
        return "(" + Show(*binary.left) + "+-*/%&|^"[static_cast<int>(binary.op)] + Show(*binary.right) + ")";
    }
    case ExprKind::Compare: return "(" + Show(*expr.As<CompareExpr>().left) + "?" + Show(*expr.As<CompareExpr>().right) + ")";
    case ExprKind::Not: return "!" + Show(*expr.As<NotExpr>().operand);
    case ExprKind::Logical: {
        std::string text;
        for (const ExprPtr& operand : expr.As<LogicalExpr>().operands)
            text += (text.empty() ? "(" : expr.As<LogicalExpr>().isAnd ? " and " : " or ") + Show(*operand);
        return text + ")";
    }
    default: return "other";
    }
}

std::string Show(const TableSource& source)
{
    if (source.kind != SourceKind::Join) return source.alias.empty() ? source.name.name : source.alias;
    return "(" + Show(*source.left) + " " + Show(*source.right) + ")";
}

const SelectCore& OnlySelect(const std::shared_ptr<const Batch>& batch)
{
    return *batch->statements.at(0)->As<SelectStatement>().query->body->core;
}

TEST(Parser, bindsOperatorsAndJoinsAsTheServerDoes)
{
    const std::pair<const char*, const char*> conditions[] = {
        {"a=1 OR b=2 AND NOT c=3 OR d=4", "((a?1) or ((b?2) and !(c?3)) or (d?4))"},
        {"a-b-c*2=1", "(((a-b)-(c*2))?1)"},
        {"((a+1)*2)=((b))", "(((a+1)*2)?b)"},
        {"((SELECT 1)+1)=((SELECT 2))", "((query+1)?query)"},
        {"((a=1))", "(a?1)"},
    };
    for (const auto& [text, tree] : conditions) {
        const auto batch = ParseCondition(text);
        EXPECT_EQ(Show(*batch->statements[0]->As<ReturnStatement>().value), tree) << text;
    }
    const std::pair<const char*, const char*> joins[] = {
        {"a JOIN b ON 1=1 LEFT JOIN c ON 1=1", "((a b) c)"},
        {"a JOIN b LEFT JOIN c ON 1=1 ON 1=1", "(a (b c))"},
        {"(a JOIN b ON 1=1) JOIN ((SELECT 1 AS x UNION SELECT 2) UNION SELECT 3) d ON 1=1", "((a b) d)"},
        {"a (NOLOCK) CROSS APPLY dbo.f(a.x) f", "(a f)"},
    };
    for (const auto& [text, tree] : joins) {
        const auto batch = ParseBatch("SELECT * FROM " + std::string(text));
        EXPECT_EQ(Show(*OnlySelect(batch).from[0]), tree) << text;
    }
}

TEST(Parser, survivesLongAndDeepTexts)
{
    std::string longText = "SELECT a FROM t WHERE a=0", deepText;
    for (int i = 1; i < 5000; ++i) longText += " OR a=" + std::to_string(i);
    const auto batch = ParseBatch(longText);
    EXPECT_EQ(OnlySelect(batch).where->As<LogicalExpr>().operands.size(), 5000u);
    for (const char* opening : {"(", "-", "NOT ", "CASE WHEN 1=1 THEN ", "(SELECT "}) {
        deepText = "SELECT ";
        for (int i = 0; i < 10000; ++i) deepText += opening;
        EXPECT_THROW(ParseBatch(deepText), SqlError) << opening;
    }
}

TEST(Parser, numbersWhatRunsAndSplitsScripts)
{
    const auto batch = ParseBatch("DECLARE @b int IF @A=@b SELECT @B=1 ELSE EXEC aTables_Create", {"@a"});
    EXPECT_EQ(batch->variables, (std::vector<std::string>{"@a", "@b"}));
    EXPECT_EQ(batch->planCount, 5); // DECLARE, the condition, IF and both branches
    EXPECT_EQ(SplitBatches("a\nGO\n\n go \r\nb 'GO'\ngo2").size(), 2u);
}

TEST(Lexer, givesEqualKeysForTextsThatDifferInLiteralsOnly)
{
    const auto key = [](const char* text) {
        NormalisedText normalised;
        Normalise(text, normalised);
        return normalised.key;
    };
    EXPECT_EQ(key("SELECT a FROM t WHERE b=1 AND c='x'"), key("SELECT a  FROM t /* ' */ WHERE b=99 AND c='it''s' -- end"));
    const std::pair<const char*, const char*> different[] = {{"b=1", "b='1'"}, {"b=1", "b=3000000000"}, {"b=1.5", "b=1.25"},
        {"[a b]", "a b"}, {"b", "B"}, {"'a'", "N'a'"}, {"a", "\"a\""}, {"1", "@a"}};
    for (const auto& [a, b] : different) EXPECT_NE(key(a), key(b)) << a << " and " << b;
}

}
