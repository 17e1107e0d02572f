/*
 * Walks a bound tree depth first and shows each expression to a callback before anything below it.
 * The two Visit functions and the helpers call each other: an expression leads into its subquery,
 * a query into its WITH queries, body and sources, and those lead back to expressions. The walk
 * keeps no state of its own.
 */
#include "sql/bound.h"

namespace sql {

namespace {

void VisitAll(const std::vector<BoundExprPtr>& exprs, const ExprVisitor& enter)
{
    for (const BoundExprPtr& expr : exprs) {
        // An empty entry is skipped here, because Visit takes a reference and could not be given
        // one.
        if (expr) Visit(*expr, enter);
    }
}

void VisitAll(const std::vector<BoundOrder>& order, const ExprVisitor& enter)
{
    for (const BoundOrder& item : order) Visit(*item.expr, enter);
}

void VisitIf(const BoundExprPtr& expr, const ExprVisitor& enter)
{
    if (expr) Visit(*expr, enter);
}

void VisitInput(const BoundInput& input, const ExprVisitor& enter)
{
    if (input.query) Visit(*input.query, enter);
    VisitAll(input.arguments, enter);
    for (const auto& row : input.rows) VisitAll(row, enter);
    if (input.left) VisitInput(*input.left, enter);
    if (input.right) VisitInput(*input.right, enter);
    VisitIf(input.on, enter);
}

void VisitBody(const BoundBody& body, const ExprVisitor& enter)
{
    // Without a select this is a set operation, and then both sides must be there: they are
    // followed unchecked.
    if (!body.select) {
        VisitBody(*body.left, enter);
        VisitBody(*body.right, enter);
        return;
    }
    const BoundSelect& select = *body.select;
    VisitAll(select.items, enter);
    for (const BoundInputPtr& input : select.from) VisitInput(*input, enter);
    VisitIf(select.where, enter);
    VisitAll(select.groupBy, enter);
    VisitIf(select.having, enter);
    VisitIf(select.top, enter);
}

}

void Visit(const BoundExpr& expr, const ExprVisitor& enter)
{
    // False prunes only this subtree; the caller goes on with the siblings.
    if (!enter(expr)) return;
    VisitAll(expr.arguments, enter);
    VisitAll(expr.orderBy, enter);
    if (expr.query) Visit(*expr.query, enter);
    if (!expr.window) return;
    VisitAll(expr.window->partitionBy, enter);
    VisitAll(expr.window->orderBy, enter);
}

void Visit(const BoundQuery& query, const ExprVisitor& enter)
{
    for (const BoundCommonTable& common : query.with) Visit(*common.query, enter);
    VisitBody(*query.body, enter);
    VisitAll(query.orderBy, enter);
    VisitIf(query.limit, enter);
    VisitIf(query.offset, enter);
}

} // namespace sql
