// Finds what a column's name means, and the literals whose values shape a tree.
#include "sql/binding.h"
#include "sql/error.h"
#include <algorithm>

namespace sql {

namespace {

constexpr std::string_view kDefaultSchema = "dbo";

int FindResultColumn(const std::vector<ResultColumn>& columns, std::string_view name)
{
    const auto found =
        std::find_if(columns.begin(), columns.end(), [&](const ResultColumn& column) { return SameName(column.name, name); });
    return found == columns.end() ? -1 : static_cast<int>(found - columns.begin());
}

bool EndsWithBinary(std::string_view collation) { return collation.ends_with("_BIN") || collation.ends_with("_BIN2"); }

const BoundSelect& FirstSelect(const BoundBody& body) { return body.select ? *body.select : FirstSelect(*body.left); }

bool IsBinaryColumn(const BoundInput& input, size_t column)
{
    if (input.kind == InputKind::Table) return EndsWithBinary(input.table->columns[column].collation);
    if (!input.query) return false;
    const auto& items = FirstSelect(*input.query->body).items;
    return column < items.size() && items[column]->binaryCollation;
}

bool SameSchema(std::string_view a, std::string_view b) { return SameName(a.empty() ? kDefaultSchema : a, b.empty() ? kDefaultSchema : b); }

}

Binding::Binding(const Catalog& catalog, const Frame& frame, Bound& bound)
    : catalog_(catalog)
    , frame_(frame)
    , bound_(bound)
{
    Environment& own = environments_.emplace_back();
    own.batch = frame.batch.get();
    own.module = frame.module;
    own.constantLiterals = frame.module != nullptr;
    environment_ = &own;
}

const Environment* Binding::AddEnvironment(const ModulePtr& module, std::map<int, Closure> variables, const std::string& database)
{
    Environment& added = environments_.emplace_back();
    added.batch = module->Tree().get();
    added.module = module;
    added.database = database;
    added.constantLiterals = true;
    added.commonsFrom = commons_.size();
    added.variables = std::move(variables);
    return &added;
}

bool Binding::IsConstant(const LiteralExpr& literal) const
{
    return environment_->constantLiterals || literal.slot < 0 || static_cast<size_t>(literal.slot) >= frame_.literals.size();
}

const Value& Binding::LiteralValueOf(const LiteralExpr& literal) const
{
    return IsConstant(literal) ? literal.value : frame_.literals[static_cast<size_t>(literal.slot)].value;
}

const SqlType& Binding::LiteralTypeOf(const LiteralExpr& literal) const
{
    return IsConstant(literal) ? literal.type : frame_.literals[static_cast<size_t>(literal.slot)].type;
}

void Binding::Pin(const LiteralExpr& literal)
{
    if (!IsConstant(literal)) PinSlot(literal.slot);
}

void Binding::PinSlot(int slot)
{
    const auto same = [&](const PinnedLiteral& pinned) { return pinned.slot == slot && !pinned.digits; };
    if (std::any_of(bound_.pinned.begin(), bound_.pinned.end(), same)) return;
    bound_.pinned.push_back({slot, frame_.literals[static_cast<size_t>(slot)].value});
}

void Binding::PinDigits(int slot, int digits)
{
    const auto same = [&](const PinnedLiteral& pinned) { return pinned.slot == slot; };
    if (std::none_of(bound_.pinned.begin(), bound_.pinned.end(), same)) bound_.pinned.push_back({slot, {}, digits});
}

// Whether TOP says 1: a subquery is then written in another way, so the number belongs to the tree.
bool Binding::IsOne(const BoundExpr& count)
{
    if (count.kind != BoundKind::Parameter) return false;
    if (count.source.kind == ParameterSource::Constant) return count.source.value == Value(1);
    if (count.source.kind != ParameterSource::Literal) return false;
    PinSlot(count.source.index);
    return frame_.literals[static_cast<size_t>(count.source.index)].value == Value(1);
}

// The length of a result column may come from the texts inside its expression.
void Binding::PinLengths(const BoundExpr& expr)
{
    if (expr.kind == BoundKind::Convert || IsCondition(expr)) return;
    if (expr.kind == BoundKind::Parameter && expr.source.kind == ParameterSource::Literal && IsText(expr.type)) PinSlot(expr.source.index);
    for (const BoundExprPtr& argument : expr.arguments) PinLengths(*argument);
}

bool Binding::IsVisibleAs(const ScopeInput& named, const ObjectName& qualifier) const
{
    if (!SameName(named.name, qualifier.name)) return false;
    if (named.object.Empty()) return qualifier.schema.empty() && qualifier.database.empty();
    const bool sameDatabase = qualifier.database.empty() || SameName(qualifier.database, named.object.database);
    return sameDatabase && (qualifier.schema.empty() || SameSchema(qualifier.schema, named.object.schema));
}

BoundExprPtr Binding::ColumnOf(const ScopeInput& named, int column) const
{
    const size_t index = static_cast<size_t>(column);
    BoundExprPtr expr = MakeColumn(named.input->id, column, named.input->columns[index]);
    expr->binaryCollation = IsText(expr->type) && IsBinaryColumn(*named.input, index);
    return expr;
}

BoundExprPtr Binding::BindColumn(const ColumnExpr& column)
{
    const bool qualified = !column.table.Empty();
    for (const Scope* scope = scope_; scope; scope = scope->parent) {
        const ScopeInput* found = nullptr;
        int index = -1;
        bool prefixKnown = false;
        for (size_t i = scope->visibleFrom; i < scope->inputs.size(); ++i) {
            const ScopeInput& named = scope->inputs[i];
            if (qualified && !IsVisibleAs(named, column.table)) continue;
            prefixKnown = qualified;
            const int at = FindResultColumn(named.input->columns, column.name);
            if (at < 0) continue;
            if (found) Fail(kAmbiguousColumn, {column.name});
            found = &named;
            index = at;
        }
        if (found) {
            deepestScope_ = std::max(deepestScope_, scope->depth);
            return ColumnOf(*found, index);
        }
        if (prefixKnown) break;
    }
    if (!qualified) Fail(kUnknownColumn, {column.name});
    for (const Scope* scope = scope_; scope; scope = scope->parent) {
        const auto matches = [&](const ScopeInput& named) { return IsVisibleAs(named, column.table); };
        if (std::any_of(scope->inputs.begin() + static_cast<std::ptrdiff_t>(scope->visibleFrom), scope->inputs.end(), matches))
            Fail(kUnknownColumn, {column.name});
    }
    Fail(kUnknownQualifier, {column.table.Text() + '.' + column.name});
}

void Binding::AddToScope(BoundInput& input, const std::string& alias, const ObjectName& object)
{
    ScopeInput added;
    added.name = alias.empty() ? object.name : alias;
    if (alias.empty()) added.object = object;
    added.input = &input;
    for (const ScopeInput& other : scope_->inputs) {
        if (!SameName(other.name, added.name) || !SameName(other.object.database, added.object.database)) continue;
        Fail(alias.empty() ? kTableTwice : kAliasTwice, {added.name});
    }
    for (ResultColumn& column : input.columns) {
        // One table may be inside two views, and twice inside one.
        if (!column.baseTable.empty()) column.tableAlias = column.tableAlias.empty() ? added.name : added.name + '.' + column.tableAlias;
    }
    scope_->inputs.push_back(std::move(added));
}

} // namespace sql
