// GROUP BY and aggregates: which columns may stand beside them.
#include "sql/binder_types.h"
#include "sql/binding.h"
#include "sql/error.h"
#include <algorithm>

namespace sql {

void Binding::BindGroups(const SelectCore& core, BoundSelect& select)
{
    scope_->clause = Clause::GroupBy;
    for (const ExprPtr& expr : core.groupBy) {
        deepestScope_ = -1;
        BoundExprPtr group = Rounded(BindValue(*expr));
        if (deepestScope_ != scope_->depth) Fail(kGroupByConstant);
        if (IsLongObject(group->type)) Fail(kLongTextCompared);
        select.groupBy.push_back(std::move(group));
    }
}

void Binding::CheckGroups(const BoundSelect& select, const BoundQuery* query)
{
    if (select.distinct) {
        for (const BoundExprPtr& item : select.items) {
            if (IsLongObject(item->type)) Fail(kLongTextDistinct, {TypeName(item->type.kind)});
        }
    }
    if (select.groupBy.empty() && !select.having && !scope_->aggregates) return;
    for (const BoundExprPtr& item : select.items) CheckGrouped(*item, select);
    if (select.having) CheckGrouped(*select.having, select);
    if (!query) return;
    for (const BoundOrder& order : query->orderBy) CheckGrouped(*order.expr, select);
}

void Binding::CheckGrouped(const BoundExpr& expr, const BoundSelect& select)
{
    Visit(expr, [&](const BoundExpr& part) {
        if (part.kind == BoundKind::Aggregate && !part.window) return false;
        const auto same = [&](const BoundExprPtr& group) { return SameExpr(*group, part); };
        if (std::any_of(select.groupBy.begin(), select.groupBy.end(), same)) return false;
        if (part.kind != BoundKind::Column) return true;
        for (const ScopeInput& named : scope_->inputs) {
            if (named.input->id != part.input) continue;
            Fail(kColumnNotGrouped, {named.name + '.' + named.input->columns[static_cast<size_t>(part.column)].name});
        }
        return true;
    });
}

// Literals are equal by value, which then belongs to the tree.
bool Binding::SameParameter(const ParameterSource& a, const ParameterSource& b)
{
    const auto isLiteral = [](const ParameterSource& source) { return source.kind == ParameterSource::Literal; };
    if (!isLiteral(a) || !isLiteral(b)) return a == b;
    const auto valueOf = [&](const ParameterSource& source) { return frame_.literals[static_cast<size_t>(source.index)].value; };
    if (a.index == b.index) return true;
    if (valueOf(a) != valueOf(b)) return false;
    PinSlot(a.index);
    PinSlot(b.index);
    return true;
}

bool Binding::SameExpr(const BoundExpr& a, const BoundExpr& b)
{
    // The same value stands rounded where it is grouped and returned, but not inside a longer expression.
    if (a.kind != b.kind && a.kind == BoundKind::Round) return SameExpr(*a.arguments[0], b);
    if (a.kind != b.kind && b.kind == BoundKind::Round) return SameExpr(a, *b.arguments[0]);
    const auto shape = [](const BoundExpr& expr) {
        return std::tie(expr.kind, expr.input, expr.column, expr.compare, expr.negated, expr.distinct, expr.tries, expr.style,
            expr.function, expr.module, expr.collation);
    };
    if (shape(a) != shape(b) || a.arguments.size() != b.arguments.size()) return false;
    if (a.query || b.query || a.window || b.window) return false;
    if (a.kind == BoundKind::Convert && a.type != b.type) return false;
    if (a.kind == BoundKind::Parameter && !SameParameter(a.source, b.source)) return false;
    for (size_t i = 0; i < a.arguments.size(); ++i) {
        if (!SameExpr(*a.arguments[i], *b.arguments[i])) return false;
    }
    return true;
}

} // namespace sql
