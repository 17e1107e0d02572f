// Expressions of the syntax tree.
#pragma once
#include "sql/value.h"
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace sql {

struct Query;

// [[[server.]database.]schema.]name; missing parts are empty. Db..name leaves the schema empty.
struct ObjectName {
    std::string database;
    std::string schema;
    std::string name;
    uint32_t offset = 0;

    bool Empty() const { return name.empty(); }
    bool IsTemporary() const { return !name.empty() && name[0] == '#'; }
    bool IsTableVariable() const { return !name.empty() && name[0] == '@'; }
    std::string Text() const; // as one would write it, without brackets
};

constexpr int kNoSlot = -1;
constexpr int kNoPlan = -1;

enum class ExprKind : uint8_t {
    Literal,
    Null,
    Default,
    Column,
    Star,
    Variable,
    SystemVariable,
    Unary,
    Binary,
    Logical,
    Not,
    Compare,
    CompareQuery,
    IsNull,
    Between,
    Like,
    InList,
    InQuery,
    Exists,
    Case,
    Call,
    Cast,
    Collate,
    Subquery,
};

struct Expr {
    explicit Expr(ExprKind k)
        : kind(k)
    {
    }
    virtual ~Expr() = default;

    // The node as what `kind` says it is.
    template <typename T> const T& As() const { return static_cast<const T&>(*this); }

    const ExprKind kind;
    uint32_t offset = 0; // in the source of the batch
    // Expressions that the interpreter computes by themselves (SET, IF, arguments...) are numbered within the batch, together with
    // the statements; the executor keeps what it compiled under this number.
    int plan = kNoPlan;
};
using ExprPtr = std::unique_ptr<Expr>;

// `value` is that of the text which was parsed first: another text with the same cache key brings its own values. Whoever lets the value or
// a text's length shape what he makes, tells it to the binder (Binder::Pin).
struct LiteralExpr : Expr {
    LiteralExpr()
        : Expr(ExprKind::Literal)
    {
    }
    Value value;
    SqlType type;
    int slot = kNoSlot; // NormalisedText::literals[slot]
};

struct NullExpr : Expr {
    NullExpr()
        : Expr(ExprKind::Null)
    {
    }
};

// DEFAULT in VALUES, SET and EXEC
struct DefaultExpr : Expr {
    DefaultExpr()
        : Expr(ExprKind::Default)
    {
    }
};

struct ColumnExpr : Expr {
    ColumnExpr()
        : Expr(ExprKind::Column)
    {
    }
    ObjectName table; // empty if the column stands alone
    std::string name; // also the date part in DATEADD(day, ..)
};

// * or t.*: in a select list and in COUNT(*)
struct StarExpr : Expr {
    StarExpr()
        : Expr(ExprKind::Star)
    {
    }
    ObjectName table;
};

struct VariableExpr : Expr {
    VariableExpr()
        : Expr(ExprKind::Variable)
    {
    }
    int index = 0; // in Batch::variables
};

// @@ROWCOUNT and its like
enum class SystemVariable : uint8_t {
    RowCount,
    Error,
    Identity,
    Spid,
    TranCount,
    FetchStatus,
    ServerName,
    Version,
    NestLevel,
    ProcId,
    CursorRows,
    CurrentRow, // of a cursor; texts can't name it
};
struct SystemVariableExpr : Expr {
    SystemVariableExpr()
        : Expr(ExprKind::SystemVariable)
    {
    }
    SystemVariable variable = SystemVariable::RowCount;
};

enum class UnaryOp : uint8_t { Minus, Plus, BitNot };
struct UnaryExpr : Expr {
    UnaryExpr()
        : Expr(ExprKind::Unary)
    {
    }
    UnaryOp op = UnaryOp::Minus;
    ExprPtr operand;
};

enum class BinaryOp : uint8_t { Add, Subtract, Multiply, Divide, Modulo, BitAnd, BitOr, BitXor };
struct BinaryExpr : Expr {
    BinaryExpr()
        : Expr(ExprKind::Binary)
    {
    }
    BinaryOp op = BinaryOp::Add;
    ExprPtr left, right;
};

// A whole chain of ANDs or ORs: thousands of them must not become a deep tree.
struct LogicalExpr : Expr {
    LogicalExpr()
        : Expr(ExprKind::Logical)
    {
    }
    bool isAnd = true;
    std::vector<ExprPtr> operands; // two or more
};

struct NotExpr : Expr {
    NotExpr()
        : Expr(ExprKind::Not)
    {
    }
    ExprPtr operand;
};

enum class CompareOp : uint8_t { Equal, NotEqual, Less, LessEqual, Greater, GreaterEqual };
struct CompareExpr : Expr {
    CompareExpr()
        : Expr(ExprKind::Compare)
    {
    }
    CompareOp op = CompareOp::Equal;
    ExprPtr left, right;
};

// left > ALL (SELECT ..); ANY and SOME are the same
struct CompareQueryExpr : Expr {
    CompareQueryExpr()
        : Expr(ExprKind::CompareQuery)
    {
    }
    CompareOp op = CompareOp::Equal;
    bool all = false;
    ExprPtr left;
    std::unique_ptr<Query> query;
};

struct IsNullExpr : Expr {
    IsNullExpr()
        : Expr(ExprKind::IsNull)
    {
    }
    ExprPtr operand;
    bool negated = false;
};

struct BetweenExpr : Expr {
    BetweenExpr()
        : Expr(ExprKind::Between)
    {
    }
    ExprPtr operand, low, high;
    bool negated = false;
};

struct LikeExpr : Expr {
    LikeExpr()
        : Expr(ExprKind::Like)
    {
    }
    ExprPtr operand, pattern, escape; // escape may be missing
    bool negated = false;
};

struct InListExpr : Expr {
    InListExpr()
        : Expr(ExprKind::InList)
    {
    }
    ExprPtr operand;
    std::vector<ExprPtr> items;
    bool negated = false;
};

struct InQueryExpr : Expr {
    InQueryExpr()
        : Expr(ExprKind::InQuery)
    {
    }
    ExprPtr operand;
    std::unique_ptr<Query> query;
    bool negated = false;
};

struct ExistsExpr : Expr {
    ExistsExpr()
        : Expr(ExprKind::Exists)
    {
    }
    std::unique_ptr<Query> query;
};

struct CaseExpr : Expr {
    struct Branch {
        ExprPtr when; // a condition, or a value if there is an operand
        ExprPtr then;
    };
    CaseExpr()
        : Expr(ExprKind::Case)
    {
    }
    ExprPtr operand; // CASE operand WHEN value ..; may be missing
    std::vector<Branch> branches;
    ExprPtr otherwise; // may be missing
};

struct OrderItem {
    ExprPtr expr; // in a query's ORDER BY an integer literal is a column's position
    bool descending = false;
};

enum class FrameBound : uint8_t { UnboundedPreceding, Preceding, CurrentRow, Following, UnboundedFollowing };
struct WindowSpec {
    std::vector<ExprPtr> partitionBy;
    std::vector<OrderItem> orderBy;
    bool hasFrame = false;
    bool frameIsRows = true; // else RANGE
    FrameBound from = FrameBound::UnboundedPreceding, to = FrameBound::CurrentRow;
    ExprPtr fromCount, toCount; // of n PRECEDING, n FOLLOWING
};

// Every function but CAST and CONVERT: built in (no schema), aggregate, or the database's own (dbo.f). CURRENT_TIMESTAMP is GETDATE().
struct CallExpr : Expr {
    CallExpr()
        : Expr(ExprKind::Call)
    {
    }
    ObjectName name;
    std::vector<ExprPtr> arguments;
    bool distinct = false;
    std::unique_ptr<WindowSpec> over;
    std::vector<OrderItem> withinGroup; // STRING_AGG(..) WITHIN GROUP (ORDER BY ..)
};

struct CastExpr : Expr {
    CastExpr()
        : Expr(ExprKind::Cast)
    {
    }
    ExprPtr operand;
    SqlType type; // VARCHAR without a length already has its 30
    ExprPtr style; // CONVERT's third argument; may be missing
    bool tries = false; // TRY_CAST, TRY_CONVERT: NULL instead of an error
};

struct CollateExpr : Expr {
    CollateExpr()
        : Expr(ExprKind::Collate)
    {
    }
    ExprPtr operand;
    std::string collation; // "" = DATABASE_DEFAULT
};

// A query used as a value. With xmlValue it was written (SELECT .. FOR XML PATH(''), TYPE).value('.', type): the text unescaped.
struct SubqueryExpr : Expr {
    SubqueryExpr()
        : Expr(ExprKind::Subquery)
    {
    }
    std::unique_ptr<Query> query;
    bool xmlValue = false;
    SqlType type; // of xmlValue
};

} // namespace sql
