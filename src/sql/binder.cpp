#include "sql/binder.h"
#include "sql/binder_types.h"
#include "sql/binding.h"
#include "sql/error.h"

namespace sql {

namespace {

template <typename ChangeKind>
Bound BindChangeOf(const Catalog& catalog, const Frame& frame, bool (Binding::*bind)(const ChangeKind&, bool), const ChangeKind& change)
{
    Bound bound;
    if ((Binding(catalog, frame, bound).*bind)(change, true)) return bound;
    bound = Bound();
    (Binding(catalog, frame, bound).*bind)(change, false);
    return bound;
}

}

Bound Binder::BindStatement(const Statement& statement)
{
    if (statement.kind == StatementKind::Update) return BindChangeOf(catalog_, frame_, &Binding::Update, statement.As<UpdateStatement>());
    if (statement.kind == StatementKind::Delete) return BindChangeOf(catalog_, frame_, &Binding::Delete, statement.As<DeleteStatement>());
    if (statement.kind == StatementKind::Select) return BindQuery(*statement.As<SelectStatement>().query);
    Bound bound;
    Binding(catalog_, frame_, bound).Insert(statement.As<InsertStatement>());
    return bound;
}

Bound Binder::BindQuery(const Query& query)
{
    Bound bound;
    Binding(catalog_, frame_, bound).Select(query);
    return bound;
}

Bound Binder::BindCursor(const Query& query)
{
    Bound bound;
    Binding binding(catalog_, frame_, bound);
    binding.Select(query);
    binding.AddRowIds(*bound.statement.query);
    return bound;
}

Bound Binder::BindValue(const Expr& expr, const SqlType* target)
{
    Bound bound;
    BoundExprPtr value = Rounded(Binding(catalog_, frame_, bound).BindValue(expr));
    if (target) {
        CheckImplicitConversion(value->type, *target);
        value = Converted(std::move(value), *target);
    }
    bound.statement.kind = BoundStatementKind::Scalar;
    bound.statement.scalar = std::move(value);
    return bound;
}

Bound Binder::BindSum(int variable, char op, const Expr& expr, const SqlType& target)
{
    Bound bound;
    BoundExprPtr sum = Rounded(Binding(catalog_, frame_, bound).BindSum(variable, op, expr));
    CheckImplicitConversion(sum->type, target);
    bound.statement.kind = BoundStatementKind::Scalar;
    bound.statement.scalar = Converted(std::move(sum), target);
    return bound;
}

Bound Binder::BindCondition(const Expr& condition)
{
    Bound bound;
    bound.statement.scalar = Binding(catalog_, frame_, bound).BindCondition(condition);
    bound.statement.kind = BoundStatementKind::Scalar;
    return bound;
}

Bound Binder::BindTableCondition(const Expr& condition, const Table& table)
{
    Bound bound;
    Binding(catalog_, frame_, bound).TableCondition(condition, table);
    return bound;
}

} // namespace sql
