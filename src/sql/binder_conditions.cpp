// Conditions over several values or a query.
#include "sql/binder_types.h"
#include "sql/binding.h"
#include "sql/error.h"

namespace sql {

namespace {

constexpr SqlType kTruth{Kind::Bit};

CompareOp Opposite(CompareOp op)
{
    constexpr CompareOp kOpposites[] = {
        CompareOp::NotEqual, CompareOp::Equal, CompareOp::GreaterEqual, CompareOp::Greater, CompareOp::LessEqual, CompareOp::Less};
    return kOpposites[static_cast<size_t>(op)];
}

}

BoundExprPtr Binding::BindLogical(const LogicalExpr& logical)
{
    BoundExprPtr chain = MakeNode(logical.isAnd ? BoundKind::And : BoundKind::Or, kTruth);
    for (const ExprPtr& operand : logical.operands) AddArgument(*chain, BindCondition(*operand));
    return chain;
}

BoundExprPtr Binding::BindBetween(const BetweenExpr& between)
{
    BoundExprPtr low = MakeCompare(CompareOp::GreaterEqual, BindValue(*between.operand), BindValue(*between.low));
    BoundExprPtr high = MakeCompare(CompareOp::LessEqual, BindValue(*between.operand), BindValue(*between.high));
    BoundExprPtr both = MakeNode(BoundKind::And, kTruth, std::move(low), std::move(high));
    return between.negated ? MakeNode(BoundKind::Not, kTruth, std::move(both)) : std::move(both);
}

BoundExprPtr Binding::BindLike(const LikeExpr& like)
{
    BoundExprPtr operand = AsText(BindValue(*like.operand));
    BoundExprPtr node = MakeNode(BoundKind::Like, kTruth, std::move(operand), AsText(BindValue(*like.pattern)));
    if (like.escape) AddArgument(*node, AsText(BindValue(*like.escape)));
    node->negated = like.negated;
    return node;
}

BoundExprPtr Binding::BindInList(const InListExpr& in)
{
    BoundExprPtr node = MakeNode(BoundKind::InList, kTruth);
    node->negated = in.negated;
    node->arguments.reserve(in.items.size() + 1);
    node->arguments.push_back(BindValue(*in.operand));
    for (const ExprPtr& item : in.items) node->arguments.push_back(BindValue(*item));
    SqlType type = node->arguments[0]->type;
    for (const BoundExprPtr& argument : node->arguments) type = ComparisonType("=", type, argument->type);
    for (BoundExprPtr& argument : node->arguments) argument = Comparable(std::move(argument), type);
    return node;
}

BoundExprPtr Binding::BindInQuery(const Expr& operand, const Query& query, bool negated)
{
    BoundExprPtr value = BindValue(operand);
    auto bound = BindQuery(query, QueryPlace::Value);
    if (bound->columns.size() != 1) Fail(kSubqueryColumns);
    const SqlType inner = bound->columns[0].type;
    const SqlType type = ComparisonType("=", value->type, inner);
    BoundExprPtr node = MakeNode(BoundKind::InQuery, kTruth, Comparable(std::move(value), type));
    node->negated = negated;

    // The subquery's own values need a conversion: done in a query round it, where DISTINCT and ORDER BY are behind.
    BoundExprPtr probe = Comparable(MakeColumn(0, 0, bound->columns[0]), type);
    if (probe->kind != BoundKind::Column) {
        bound = QueryOver(std::move(bound));
        BoundExprPtr& item = bound->body->select->items[0];
        item = Comparable(std::move(item), type);
        bound->columns[0].type = item->type;
    }
    node->query = std::move(bound);
    return node;
}

BoundExprPtr Binding::BindExists(const Query& query)
{
    BoundExprPtr node = MakeNode(BoundKind::Exists, kTruth);
    node->query = BindQuery(query, QueryPlace::Exists);
    return node;
}

BoundExprPtr Binding::BindCompareQuery(const CompareQueryExpr& compare)
{
    if (!compare.all && compare.op == CompareOp::Equal) return BindInQuery(*compare.left, *compare.query, false);
    if (compare.all && compare.op == CompareOp::NotEqual) return BindInQuery(*compare.left, *compare.query, true);
    if (!compare.all) return AnyOf(compare, compare.op);
    return MakeNode(BoundKind::Not, kTruth, AnyOf(compare, Opposite(compare.op)));
}

// x > ANY (q): a row for which it is true decides; else one for which it is unknown leaves it unknown.
BoundExprPtr Binding::AnyOf(const CompareQueryExpr& compare, CompareOp op)
{
    const auto rowWhere = [&](bool unknown) {
        auto inner = BindQuery(*compare.query, QueryPlace::Value);
        if (inner->columns.size() != 1) Fail(kSubqueryColumns);
        auto query = QueryOver(std::move(inner));
        BoundSelect& select = *query->body->select;
        select.where = MakeCompare(op, BindValue(*compare.left), std::move(select.items[0]));
        if (unknown) select.where = MakeNode(BoundKind::IsNull, kTruth, std::move(select.where));
        select.items[0] = MakeConstant(1, {Kind::Int});
        BoundExprPtr exists = MakeNode(BoundKind::Exists, kTruth);
        exists->query = std::move(query);
        return exists;
    };
    BoundExprPtr yes = rowWhere(false);
    return MakeNode(BoundKind::Or, kTruth, std::move(yes), MakeNode(BoundKind::And, kTruth, rowWhere(true), MakeUnknown()));
}

} // namespace sql
