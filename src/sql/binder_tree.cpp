/*
 * Builds the nodes of bound expressions and decides where a value needs a conversion node.
 * Nullability and binary collation travel upwards as arguments are added, so a node's type has to
 * be set before its arguments. Comparisons bring their sides together through Comparable, while
 * values that share a result or go into a column pass through Unified, Converted or Stored, where
 * IsSubset tells whether a conversion can be left out. These functions take ownership of the
 * expression and may return it unchanged, retyped or wrapped, so callers must go on with the
 * result.
 */
#include "sql/binder_tree.h"
#include "sql/binder_types.h"
#include "sql/error.h"
#include <algorithm>

namespace sql {

namespace {

// A literal's length or size belongs to one text only, but the tree serves all texts with the same cache key; that knows how many digits a
// decimal has.
bool HasFixedLength(const BoundExpr& expr)
{
    const bool isDecimalValue = expr.kind == BoundKind::Parameter && FamilyOf(expr.type) == Family::Decimal;
    return isDecimalValue || expr.kind == BoundKind::Column || expr.kind == BoundKind::Convert || expr.kind == BoundKind::UserFunction;
}

bool HoldsLength(const SqlType& from, const SqlType& to)
{
    // kMaxLength is tested by itself and not compared as a size: varchar(max) holds any length,
    // but fits nothing shorter.
    return to.length == kMaxLength || (from.length != kMaxLength && from.length <= to.length);
}

bool HoldsNumber(const SqlType& from, const SqlType& to)
{
    // Whole digits and decimals must both fit. A decimal(5,2) fits decimal(6,3), which also has
    // three whole digits, but not decimal(6,4), which has two.
    if (FamilyOf(from) == Family::Decimal) return from.scale <= to.scale && from.precision - from.scale <= to.precision - to.scale;
    // Relies on Kind listing the integer types from narrow to wide.
    return from.kind <= to.kind;
}

// Whether every value of `from` is stored in the same way as a value of `to`.
bool IsSubset(const SqlType& from, const SqlType& to)
{
    if (from == to) return true;
    const Family family = FamilyOf(to);
    // Across families only a decimal going into a float counts; an integer going into a decimal
    // gets a conversion.
    if (FamilyOf(from) != family) return FamilyOf(from) == Family::Decimal && family == Family::Float;
    switch (family) {
    case Family::Text:
        if (to.kind == Kind::UniqueIdentifier) return false;
        return HoldsLength(from, to);
    case Family::Binary: return HoldsLength(from, to);
    case Family::Integer:
    case Family::Decimal: return HoldsNumber(from, to);
    case Family::DateTime: return to.kind == Kind::DateTime;
    default: return true;
    }
}

BoundExprPtr MakeConvert(BoundExprPtr expr, const SqlType& type, int style)
{
    BoundExprPtr node = MakeNode(BoundKind::Convert, type, std::move(expr));
    node->style = style;
    return node;
}

// Negation and CASE are computed only if something below them is: -price over a column is not,
// -(price * 2) is. The type test drops arguments that are not decimals, such as conditions.
bool IsComputedDecimal(const BoundExpr& expr)
{
    if (FamilyOf(expr.type) != Family::Decimal) return false;
    switch (expr.kind) {
    case BoundKind::Add:
    case BoundKind::Subtract:
    case BoundKind::Multiply:
    case BoundKind::Divide:
    case BoundKind::Modulo:
    case BoundKind::Call:
    case BoundKind::Aggregate: return true;
    case BoundKind::Negate:
    case BoundKind::Case:
        return std::any_of(
            expr.arguments.begin(), expr.arguments.end(), [](const BoundExprPtr& argument) { return IsComputedDecimal(*argument); });
    default: return false;
    }
}

}

BoundExprPtr MakeNode(BoundKind kind, const SqlType& type, BoundExprPtr a, BoundExprPtr b, BoundExprPtr c)
{
    auto node = std::make_unique<BoundExpr>();
    node->kind = kind;
    node->type = type;
    // Starts as not nullable, and AddArgument can only switch that on. Makers of leaf nodes set
    // the flag themselves.
    node->nullable = false;
    for (BoundExprPtr* argument : {&a, &b, &c}) {
        if (*argument) AddArgument(*node, std::move(*argument));
    }
    return node;
}

void AddArgument(BoundExpr& node, BoundExprPtr argument)
{
    node.nullable |= argument->nullable;
    // The collation stops at a node that isn't text, so a comparison of binary texts doesn't pass
    // it on.
    node.binaryCollation |= argument->binaryCollation && IsText(node.type);
    node.arguments.push_back(std::move(argument));
}

ResultColumn MakeResultColumn(std::string name, const SqlType& type, bool nullable)
{
    ResultColumn column;
    column.name = std::move(name);
    column.type = type;
    column.nullable = nullable;
    return column;
}

BoundExprPtr MakeConstant(Value value, const SqlType& type)
{
    BoundExprPtr node = MakeNode(BoundKind::Parameter, type);
    node->nullable = value.IsNull();
    node->source = {ParameterSource::Constant, 0, std::move(value)};
    return node;
}

BoundExprPtr MakeColumn(int input, int column, const ResultColumn& described)
{
    BoundExprPtr node = MakeNode(BoundKind::Column, described.type);
    node->nullable = described.nullable;
    node->input = input;
    node->column = column;
    return node;
}

BoundExprPtr MakeCompare(CompareOp op, BoundExprPtr left, BoundExprPtr right)
{
    const SqlType type = ComparisonType(OperatorText(op), left->type, right->type);
    // Only two columns can conflict. A literal or computed text takes part in the comparison
    // whatever its collation.
    const bool storedTexts = IsText(type) && left->kind == BoundKind::Column && right->kind == BoundKind::Column;
    if (storedTexts && left->binaryCollation != right->binaryCollation) {
        const auto collation = [](const BoundExpr& column) { return column.binaryCollation ? "BINARY" : "CZ"; };
        Fail(kCollationConflict, {collation(*left), collation(*right)});
    }
    BoundExprPtr node = MakeNode(BoundKind::Compare, {Kind::Bit}, Comparable(std::move(left), type), Comparable(std::move(right), type));
    node->compare = op;
    return node;
}

// NULL = NULL is unknown in SQL.
BoundExprPtr MakeUnknown() { return MakeCompare(CompareOp::Equal, MakeConstant({}, {Kind::Int}), MakeConstant({}, {Kind::Int})); }

// Goes by the kind of node and not by its type, so a bit column is a value and no condition.
bool IsCondition(const BoundExpr& expr)
{
    switch (expr.kind) {
    case BoundKind::Compare:
    case BoundKind::And:
    case BoundKind::Or:
    case BoundKind::Not:
    case BoundKind::IsNull:
    case BoundKind::Like:
    case BoundKind::InList:
    case BoundKind::InQuery:
    case BoundKind::Exists: return true;
    default: return false;
    }
}

BoundExprPtr Unified(BoundExprPtr expr, const SqlType& type)
{
    // NULL takes the wanted type without a new node. If the wanted type is itself NULL, the
    // expression keeps its own.
    if (expr->type.kind == Kind::Null || type.kind == Kind::Null) {
        if (type.kind != Kind::Null) expr->type = type;
        return expr;
    }
    CheckImplicitConversion(expr->type, type);
    // Texts stay as they are even when theirs is the longer type, so the result's type may differ
    // from `type`.
    const bool bothTexts = IsPlainText(expr->type) && IsPlainText(type);
    if (bothTexts || IsSubset(expr->type, type)) return expr;
    return MakeConvert(std::move(expr), type, 0);
}

BoundExprPtr Comparable(BoundExprPtr expr, const SqlType& type)
{
    if (IsNumber(expr->type) && IsNumber(type)) return Rounded(std::move(expr));
    if (IsDate(expr->type) && IsDate(type)) return expr;
    return Unified(std::move(expr), type);
}

BoundExprPtr Converted(BoundExprPtr expr, const SqlType& type, int style)
{
    // Only a constant NULL is retyped here; a NULL from elsewhere goes through the checks below.
    if (expr->type.kind == Kind::Null && expr->kind == BoundKind::Parameter && expr->source.kind == ParameterSource::Constant) {
        expr->type = type;
        return expr;
    }
    const bool sameText = IsText(expr->type) && type.length == kMaxLength;
    // A text literal's length isn't known for sure, so casting 'abc' to varchar(10) makes a node
    // although it would fit. With varchar(max) as the target the length doesn't matter.
    const bool known = HasFixedLength(*expr) || sameText || FamilyOf(type) == Family::DateTime;
    const bool fits = style == 0 && known && IsSubset(expr->type, type);
    if (fits && expr->type == type) return expr;
    // The value stays as it is and only counts as the other type, unless the node's own type says what it does.
    if (!fits || expr->kind == BoundKind::Convert || expr->kind == BoundKind::Round) return MakeConvert(std::move(expr), type, style);
    // A varchar(3) column cast to varchar(10) ends here. A Convert to varchar(3) must not, or it
    // would cut at ten characters instead of three.
    expr->type = type;
    return expr;
}

BoundExprPtr Stored(BoundExprPtr expr, const TableColumn& column)
{
    CheckImplicitConversion(expr->type, column.type);
    expr = Rounded(std::move(expr));
    // Kept only to compare addresses after the expression has been given away.
    const BoundExpr* value = expr.get();
    BoundExprPtr node = Converted(std::move(expr), column.type);
    // Without a new node the value fits anyway, or is a CAST of its own that must keep cutting.
    if (node.get() != value) {
        // Tells an assignment apart from a CAST, and names the column it is for.
        node->assigns = true;
        node->name = column.name;
    }
    return node;
}

BoundExprPtr StoredIn(const Table& table, int column, BoundExprPtr expr)
{
    const TableColumn& stored = table.columns[static_cast<size_t>(column)];
    BoundExprPtr value = Stored(std::move(expr), stored);
    // SQLite fills a NULL row id with a number of its own, so a value that may be NULL has to be
    // checked first. An identity column is left out, as it is meant to be numbered.
    if (column != table.RowIdColumn() || stored.identity || !value->nullable) return value;
    const SqlType type = value->type;
    BoundExprPtr required = MakeNode(BoundKind::Required, type, std::move(value));
    required->name = stored.name;
    required->source.value = table.name;
    required->nullable = false;
    return required;
}

BoundExprPtr Rounded(BoundExprPtr expr)
{
    if (!IsComputedDecimal(*expr)) return expr;
    // Copied first, because the call below gives the expression away. A Round node doesn't count
    // as computed, so rounding twice adds nothing.
    const SqlType type = expr->type;
    return MakeNode(BoundKind::Round, type, std::move(expr));
}

BoundExprPtr AsText(BoundExprPtr expr)
{
    if (IsText(expr->type)) return expr;
    return Unified(std::move(expr), {Kind::VarChar, kDefaultConvertLength});
}

} // namespace sql
