// The typed tree between binder and emitter: names are resolved, types known, conversions explicit, views and inline functions expanded.
#pragma once
#include "sql/catalog.h"
#include "sql/result.h"
#include <functional>
#include <memory>
#include <optional>
#include <vector>

namespace sql {

struct FunctionDef;
struct BoundQuery;

// Where a parameter of the SQLite text gets its value from when it runs.
struct ParameterSource {
    enum Kind : uint8_t { Literal, Constant, Variable, System, Now };
    Kind kind = Constant;
    int index = 0; // literal's slot, variable's index, SystemVariable
    Value value; // Constant: also literals of expanded views and functions
    bool operator==(const ParameterSource&) const = default;
};

// What BoundExpr::input says besides the id of a BoundInput.
constexpr int kResultInput = -1; // in ORDER BY: a column of the query's own result, found by alias or position
constexpr int kInsertedInput = -2, kDeletedInput = -3; // in OUTPUT: the target's columns after and before the change
// BoundExpr::column: the rowid of a table.
constexpr int kRowId = -2;

enum class BoundKind : uint8_t {
    Parameter, // source
    Column, // input, column
    Negate,
    BitNot,
    Add, // numbers, or a date and (second) days
    Subtract, // numbers, a date and days, or two dates, which gives a date
    Multiply,
    Divide, // the divisor is checked for 0
    Modulo,
    Concat,
    BitAnd,
    BitOr,
    BitXor,
    Compare, // compare; both arguments have the same family
    And, // any number of arguments
    Or,
    Not,
    IsNull,
    Like, // text, pattern[, escape]
    InList, // the first argument among the others
    InQuery, // the first argument among the rows of query
    Exists, // query
    Scalar, // query as a value
    Case, // when, then, when, then.. [else]; an operand is already turned into comparisons
    Convert, // from the argument's type to `type`; style
    Round, // a computed decimal to the scale of `type`
    Call, // function with arguments; a date part is a constant text: 'year', 'quarter', 'month', 'dayofyear', 'day', 'week', 'weekday'..
    Aggregate, // function, distinct; with `window` over rows; COUNT(*) has no argument
    UserFunction, // module: run by the interpreter
    Collate, // collation
    Assign, // the variable source.index gets the first argument, and the value is the second: both computed before
    AssignFirst, // the same, but the second is computed afterwards
    Required, // the argument, which must not be NULL: for the column `name` of the table `source.value`
};

struct BoundExpr;
using BoundExprPtr = std::unique_ptr<BoundExpr>;

struct BoundOrder {
    BoundExprPtr expr;
    bool descending = false;
};

struct BoundWindow {
    std::vector<BoundExprPtr> partitionBy;
    std::vector<BoundOrder> orderBy;
    const WindowSpec* frame = nullptr; // its ROWS/RANGE part, if it has one
    BoundExprPtr fromCount, toCount;
};

// One node for all kinds: rewrites, comparing (GROUP BY) and copying then need no case by case.
struct BoundExpr {
    BoundKind kind = BoundKind::Parameter;
    SqlType type;
    bool nullable = true;
    bool binaryCollation = false; // text that compares byte by byte
    bool written = false; // Parameter: a literal that stands here in the text
    std::vector<BoundExprPtr> arguments;

    ParameterSource source; // Parameter
    int input = -1, column = -1; // Column: BoundInput::id and the place among its columns
    CompareOp compare = CompareOp::Equal;
    bool negated = false; // IsNull, Like, InList, InQuery, Exists
    bool distinct = false; // Aggregate
    bool tries = false; // Convert: NULL instead of an error
    // Convert: stored in the column `name`, so text that is too long raises 8152 instead of being cut (ConvertForColumn)
    bool assigns = false;
    std::string name;
    int style = 0; // Convert
    const FunctionDef* function = nullptr; // Call, Aggregate
    ModulePtr module; // UserFunction
    std::string collation; // Collate: "CZ" or "BINARY"
    std::unique_ptr<BoundQuery> query; // Scalar, Exists, InQuery
    std::unique_ptr<BoundWindow> window; // Aggregate
    std::vector<BoundOrder> orderBy; // Aggregate: STRING_AGG
};

enum class InputKind : uint8_t { Table, Query, CommonTable, Function, Values, Join };

// One thing in FROM.
struct BoundInput {
    InputKind kind = InputKind::Table;
    int id = 0; // unique within the statement: the emitter names it t<id>
    TablePtr table; // Table
    std::unique_ptr<BoundQuery> query; // Query, also an expanded view or inline function, and the inner query of an APPLY
    int commonTable = -1; // CommonTable: its id
    ModulePtr function; // Function: a multi-statement one, run by the interpreter
    std::vector<BoundExprPtr> arguments; // Function
    std::vector<std::vector<BoundExprPtr>> rows; // Values
    std::vector<ResultColumn> columns; // what it offers

    JoinKind join = JoinKind::Inner; // Join
    std::unique_ptr<BoundInput> left, right;
    BoundExprPtr on;
};
using BoundInputPtr = std::unique_ptr<BoundInput>;

struct BoundSelect {
    bool distinct = false;
    std::vector<BoundExprPtr> items;
    std::vector<BoundInputPtr> from;
    BoundExprPtr where;
    std::vector<BoundExprPtr> groupBy;
    BoundExprPtr having;
    // TOP of this branch alone; the outermost SELECT's own stands in BoundQuery::limit
    BoundExprPtr top;
};

struct BoundBody {
    std::unique_ptr<BoundSelect> select;
    SetOp op = SetOp::Union;
    std::unique_ptr<BoundBody> left, right;
};

struct BoundCommonTable {
    int id = 0; // the emitter names it c<id>
    bool recursive = false;
    std::unique_ptr<BoundQuery> query;
};

struct BoundQuery {
    std::vector<BoundCommonTable> with;
    std::unique_ptr<BoundBody> body;
    std::vector<BoundOrder> orderBy; // a column of a union is a Column with input -1
    BoundExprPtr limit, offset;
    bool limitIsPercent = false, withTies = false;
    bool givesOneRow = false; // TOP 1 of a subquery
    std::vector<ResultColumn> columns;
    std::optional<XmlClause> xml; // then the rows become one text: `columns` has that one column
    std::vector<std::string> xmlNames; // the elements round the items; "" = the text alone
    bool xmlUnescaped = false;
};

struct BoundAssignment {
    int column = 0; // in the target's columns
    BoundExprPtr value; // already converted to the column's type, checked for length and NULL
};

enum class BoundStatementKind : uint8_t { Query, Assign, SelectInto, Insert, Update, Delete, Scalar };

// One statement that becomes one SQLite statement.
struct BoundStatement {
    BoundStatementKind kind = BoundStatementKind::Query;
    std::unique_ptr<BoundQuery> query; // rows read: of SELECT, INSERT .. SELECT, and for Update and Delete see below
    std::vector<int> variables; // Assign: a variable for each column of query
    // Assign: the query reads a variable that it sets (SELECT @s = @s + x), so each row must see what the row before has set
    bool accumulates = false;
    BoundExprPtr scalar; // Scalar: one value, for the interpreter; conditions give 1, 0 or NULL

    TablePtr target; // SelectInto: the table as it has to be made; Insert, Update, Delete
    std::vector<int> columns; // Insert: the target's columns, in the order of rows or query
    std::vector<std::vector<BoundExprPtr>> rows; // Insert .. VALUES
    std::vector<BoundAssignment> set; // Update

    // Update and Delete: plain = `where` on the target alone, whose input has id 0. Otherwise `query` gives the target's rowid as its first
    // column and then the new values in the order of `set`, whose values are then empty.
    bool plain = true;
    BoundExprPtr where;

    std::vector<ResultColumn> outputColumns; // OUTPUT
    std::vector<BoundExprPtr> output;
    TablePtr outputInto;
};

// Shows every expression of a tree to `enter`, subqueries and their sources included; what stands below one is left out if it gives false.
using ExprVisitor = std::function<bool(const BoundExpr&)>;
void Visit(const BoundExpr& expr, const ExprVisitor& enter);
void Visit(const BoundQuery& query, const ExprVisitor& enter);

} // namespace sql
