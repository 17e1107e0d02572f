// Values and conditions.
#include "sql/binder_types.h"
#include "sql/binding.h"
#include "sql/convert.h"
#include "sql/emitting.h"
#include "sql/error.h"
#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>

namespace sql {

namespace {

// SQLite nests expressions 1000 deep; longer chains become balanced trees.
constexpr size_t kLongestPlainChain = 50;

std::string Balanced(const std::vector<std::string>& parts, std::string_view op, size_t from, size_t to)
{
    std::string text = "(";
    if (to - from <= kLongestPlainChain) {
        for (size_t i = from; i < to; ++i) {
            if (i > from) text += op;
            text += parts[i];
        }
    } else {
        const size_t middle = from + (to - from) / 2;
        text += Balanced(parts, op, from, middle);
        text += op;
        text += Balanced(parts, op, middle, to);
    }
    return text += ')';
}

// a+b+c is a tree that leans to the left: its leaves in order.
void CollectChain(const BoundExpr& expr, std::vector<const BoundExpr*>& leaves)
{
    const BoundExpr* at = &expr;
    while (at->kind == expr.kind) {
        for (size_t i = at->arguments.size() - 1; i > 0; --i) leaves.push_back(at->arguments[i].get());
        at = at->arguments[0].get();
    }
    leaves.push_back(at);
    std::reverse(leaves.begin(), leaves.end());
}

std::string NumberText(double number)
{
    std::array<char, 40> buffer{};
    std::string text(buffer.data(), std::to_chars(buffer.data(), buffer.data() + buffer.size(), number).ptr);
    return text.find_first_of(".e") == std::string::npos ? text + ".0" : text;
}

std::string BytesText(std::string_view bytes) { return "x'" + HexText(bytes) + '\''; }

// Literals of other lengths share the statement, and the length of what is converted never matters.
int64_t SourceType(SqlType type)
{
    if (IsText(type) || FamilyOf(type) == Family::Binary) type.length = 0;
    return PackType(type);
}

int WholeDigits(const SqlType& type)
{
    const SqlType decimal = AsDecimal(type);
    return decimal.precision - decimal.scale;
}

// Whether a decimal may have more digits than its scale says.
bool NeedsRounding(const BoundExpr& expr)
{
    const auto any = [&] {
        return std::any_of(
            expr.arguments.begin(), expr.arguments.end(), [](const BoundExprPtr& argument) { return NeedsRounding(*argument); });
    };
    switch (expr.kind) {
    case BoundKind::Add:
    case BoundKind::Subtract:
    case BoundKind::Multiply:
    case BoundKind::Divide:
    case BoundKind::Modulo: return FamilyOf(expr.type) != Family::Integer;
    case BoundKind::Negate:
    case BoundKind::Case: return any();
    case BoundKind::Call: return expr.function->name == "POWER" || any();
    case BoundKind::Aggregate: return expr.function->name == "AVG" || (expr.function->name != "SUM" && any());
    default: return false;
    }
}

// Calls of one or two functions deep would cost more than what SQLite does itself.
bool FitsWithoutCheck(const SqlType& from, const SqlType& to)
{
    if (FamilyOf(from) != Family::Integer) return false;
    return FamilyOf(to) == Family::Float || (FamilyOf(to) == Family::Decimal && WholeDigits(from) <= WholeDigits(to));
}

}

std::string_view CollationOf(const BoundExpr& expr)
{
    if (expr.binaryCollation) return "BINARY";
    return expr.type.kind == Kind::UniqueIdentifier ? "NOCASE" : kCollation;
}

std::string Emitting::Hand(std::string text)
{
    auto& handed = border_->handed;
    const auto found = std::find(handed.begin(), handed.end(), text);
    const size_t index = static_cast<size_t>(found - handed.begin());
    if (found == handed.end()) handed.push_back(std::move(text));
    return border_->before + std::to_string(static_cast<size_t>(border_->first) + index);
}

std::string Emitting::Values(const std::vector<BoundExprPtr>& exprs, size_t from)
{
    std::string text;
    for (size_t i = from; i < exprs.size(); ++i) {
        if (i > from) text += ',';
        text += Value(*exprs[i]);
    }
    return text;
}

std::string Emitting::Sorted(const BoundExpr& expr)
{
    std::string value = Value(expr);
    if (!IsText(expr.type) || expr.kind == BoundKind::Column || expr.kind == BoundKind::Collate) return value;
    return value.append(" COLLATE ").append(CollationOf(expr));
}

std::string Emitting::OrderItem(const BoundExpr& expr, bool descending) { return Sorted(expr) + (descending ? " DESC" : ""); }

std::string Emitting::Constant(const sql::Value& value)
{
    if (value.IsNull()) return "NULL";
    if (value.IsInteger()) return value.Integer() < 0 ? '(' + std::to_string(value.Integer()) + ')' : std::to_string(value.Integer());
    if (value.IsText() && value.Text().find('\0') == std::string::npos) return QuoteText(value.Text());
    if (value.IsDouble()) return value.Double() < 0 ? '(' + NumberText(value.Double()) + ')' : NumberText(value.Double());
    return value.IsBlob() ? BytesText(value.Bytes()) : "CAST(" + BytesText(value.Text()) + " AS TEXT)";
}

std::string Emitting::Parameter(const ParameterSource& source)
{
    if (source.kind == ParameterSource::Constant) return Constant(source.value);
    if (source.kind == ParameterSource::Variable) {
        const auto assigned = assigned_.find(source.index);
        if (assigned != assigned_.end()) return assigned->second;
        if (accumulated_.count(source.index)) return "t_variable(" + std::to_string(source.index) + ')';
    }
    if (border_ && border_->parameters) {
        Border* const border = border_;
        std::string outer;
        {
            Temporarily<Border*> outside(border_, border->outer);
            outer = Parameter(source);
        }
        return Hand(std::move(outer));
    }
    const auto [number, isNew] = numbers_.try_emplace({source.kind, source.index}, static_cast<int>(plan_.parameters.size()) + 1);
    if (isNew) plan_.parameters.push_back(source);
    return '?' + std::to_string(number->second);
}

std::string Emitting::Column(const BoundExpr& column)
{
    const size_t index = static_cast<size_t>(column.column);
    if (plainTable_ && column.input <= 0) return QuoteName(plainTable_->columns[index].name);
    if (border_ && border_->outside.count(column.input)) {
        Border* const border = border_;
        std::string outer;
        {
            Temporarily<Border*> outside(border_, border->outer);
            outer = Column(column);
        }
        return Hand(std::move(outer));
    }
    const Named& source = named_.at(column.input);
    if (!source.columns.empty()) return source.columns[index];
    std::string text = 't' + std::to_string(column.input) + '.';
    if (column.column == kRowId) return text += RowIdName(*source.input->table);
    if (source.input->table) return text += QuoteName(source.input->table->columns[index].name);
    return text += source.input->kind == InputKind::Values ? "column" + std::to_string(index + 1) : 'c' + std::to_string(index);
}

std::string Emitting::Value(const BoundExpr& expr)
{
    const auto argument = [&](size_t i) { return Value(*expr.arguments[i]); };
    switch (expr.kind) {
    case BoundKind::Parameter: return Parameter(expr.source);
    case BoundKind::Column: return Column(expr);
    case BoundKind::Negate: return "(-" + argument(0) + ')';
    case BoundKind::BitNot: return expr.type.kind == Kind::Bit ? "(1-" + argument(0) + ')' : "(~" + argument(0) + ')';
    case BoundKind::Add:
    case BoundKind::Subtract:
    case BoundKind::Multiply:
    case BoundKind::Divide:
    case BoundKind::Modulo: return Arithmetic(expr);
    case BoundKind::Concat: {
        std::string text = Chain(expr, "||");
        return FamilyOf(expr.type) == Family::Binary ? "CAST(" + text + " AS BLOB)" : text;
    }
    case BoundKind::BitAnd: return '(' + argument(0) + '&' + argument(1) + ')';
    case BoundKind::BitOr: return '(' + argument(0) + '|' + argument(1) + ')';
    case BoundKind::BitXor: return "((" + argument(0) + '|' + argument(1) + ")-(" + argument(0) + '&' + argument(1) + "))";
    case BoundKind::Compare: return Compare(expr);
    case BoundKind::And: return Chain(expr, " AND ");
    case BoundKind::Or: return Chain(expr, " OR ");
    case BoundKind::Not: return "(NOT " + argument(0) + ')';
    case BoundKind::IsNull: return '(' + argument(0) + (expr.negated ? " IS NOT NULL)" : " IS NULL)");
    case BoundKind::Like: return Like(expr);
    case BoundKind::InList:
    case BoundKind::InQuery: return In(expr);
    case BoundKind::Exists: return (expr.negated ? "(NOT EXISTS(" : "(EXISTS(") + Query(*expr.query) + "))";
    case BoundKind::Scalar: return SingleValue(*expr.query);
    case BoundKind::Case: return Case(expr);
    case BoundKind::Convert: return Conversion(expr);
    case BoundKind::Round: return Rounding(expr);
    case BoundKind::Call: return Call(expr);
    case BoundKind::Aggregate: return Aggregate(expr);
    case BoundKind::UserFunction: return UserCall(expr);
    case BoundKind::Assign: return "t_assign(" + std::to_string(expr.source.index) + ',' + Values(expr.arguments) + ')';
    case BoundKind::AssignFirst:
        return "ifnull(t_assign(" + std::to_string(expr.source.index) + ',' + argument(0) + ",NULL)," + argument(1) + ')';
    case BoundKind::Required:
        return "ifnull(" + argument(0) + ",t_missing(" + QuoteText(expr.name) + ',' + QuoteText(expr.source.value.Text()) + "))";
    case BoundKind::Collate: return '(' + argument(0) + " COLLATE " + expr.collation + ')';
    }
    return {};
}

// AND, OR and || may be grouped at will.
std::string Emitting::Chain(const BoundExpr& expr, std::string_view op)
{
    std::vector<const BoundExpr*> leaves;
    CollectChain(expr, leaves);
    std::vector<std::string> parts;
    parts.reserve(leaves.size());
    for (const BoundExpr* leaf : leaves) parts.push_back(Value(*leaf));
    return Balanced(parts, op, 0, parts.size());
}

std::string Emitting::Arithmetic(const BoundExpr& expr)
{
    if (IsDate(expr.type)) return DateShift(expr);
    const bool isWhole = FamilyOf(expr.type) == Family::Integer;
    const auto argument = [&](size_t i) { return Value(*expr.arguments[i]); };
    const auto divisor = [&] {
        const BoundExpr& value = *expr.arguments[1];
        const bool isConstant = value.kind == BoundKind::Parameter && value.source.kind == ParameterSource::Constant;
        const bool isSafe = isConstant && value.source.value.IsInteger() && value.source.value.Integer() != 0;
        return isSafe ? Value(value) : "t_divisor(" + Value(value) + ')';
    };
    switch (expr.kind) {
    case BoundKind::Add:
    case BoundKind::Subtract: return Sum(expr);
    case BoundKind::Multiply: return Chain(expr, "*");
    case BoundKind::Modulo: return isWhole ? '(' + argument(0) + '%' + divisor() + ')' : "t_mod(" + argument(0) + ',' + argument(1) + ')';
    default: break;
    }
    const bool bothWhole = FamilyOf(expr.arguments[0]->type) == Family::Integer && FamilyOf(expr.arguments[1]->type) == Family::Integer;
    const std::string dividend = !isWhole && bothWhole ? "CAST(" + argument(0) + " AS REAL)" : argument(0);
    return '(' + dividend + '/' + divisor() + ')';
}

// a-b+c-d.. as it stands, or, where that is too long for SQLite, as (a+c..)-(b+d..).
std::string Emitting::Sum(const BoundExpr& expr)
{
    const auto isSum = [](const BoundExpr& part) {
        return (part.kind == BoundKind::Add || part.kind == BoundKind::Subtract) && !IsDate(part.type);
    };
    std::vector<std::pair<bool, const BoundExpr*>> terms; // whether it is subtracted
    const BoundExpr* first = &expr;
    for (; isSum(*first); first = first->arguments[0].get())
        terms.emplace_back(first->kind == BoundKind::Subtract, first->arguments[1].get());
    std::vector<std::string> added{Value(*first)}, subtracted;
    std::string text = '(' + added[0];
    for (auto term = terms.rbegin(); term != terms.rend(); ++term) {
        const std::string value = Value(*term->second);
        (term->first ? subtracted : added).push_back(value);
        text += (term->first ? '-' : '+') + value;
    }
    if (terms.size() < kLongestPlainChain) return text += ')';
    text = Balanced(added, "+", 0, added.size());
    return subtracted.empty() ? text : '(' + text + '-' + Balanced(subtracted, "+", 0, subtracted.size()) + ')';
}

// A date and days, or two dates.
std::string Emitting::DateShift(const BoundExpr& expr)
{
    const BoundExpr& shift = *expr.arguments[1];
    std::string text = Value(shift);
    if (IsNumber(shift.type)) {
        text += '*' + std::to_string(kDayMs);
        if (FamilyOf(shift.type) != Family::Integer) text = "CAST(round(" + text + ") AS INTEGER)";
    }
    return '(' + Value(*expr.arguments[0]) + (expr.kind == BoundKind::Subtract ? '-' : '+') + text + ')';
}

// SQLite takes the collation of a column by itself; a computed text needs it written.
std::string Emitting::Compare(const BoundExpr& compare)
{
    const BoundExpr &left = *compare.arguments[0], &right = *compare.arguments[1];
    const std::string op(OperatorText(compare.compare));
    std::string text = Value(left);
    const bool knowsCollation = left.kind == BoundKind::Column || right.kind == BoundKind::Column;
    if (IsText(left.type) && IsText(right.type) && (!knowsCollation || text.find(" COLLATE ") != std::string::npos)) {
        const bool binary = left.binaryCollation || right.binaryCollation;
        text.append(" COLLATE ").append(binary ? "BINARY" : CollationOf(left));
    }
    return '(' + text + op + Value(right) + ')';
}

std::string Emitting::In(const BoundExpr& expr)
{
    const BoundExpr& value = *expr.arguments[0];
    const std::string rows = expr.query ? Query(*expr.query) : Values(expr.arguments, 1);
    return '(' + Sorted(value) + (expr.negated ? " NOT IN (" : " IN (") + rows + "))";
}

std::string Emitting::Like(const BoundExpr& expr)
{
    const bool binary = expr.arguments[0]->binaryCollation || expr.arguments[1]->binaryCollation;
    const std::string call = (binary ? "t_like_binary(" : "t_like(") + Values(expr.arguments) + ')';
    return expr.negated ? "(NOT " + call + ')' : call;
}

// A CASE in the ELSE of another, as functions with many IFs leave it, goes on with the same one: SQLite's parser nests about 15 deep.
void Emitting::AddBranches(const BoundExpr& choice, std::string& text)
{
    const auto& arguments = choice.arguments;
    for (size_t i = 0; i + 1 < arguments.size(); i += 2) text += " WHEN " + Value(*arguments[i]) + " THEN " + Value(*arguments[i + 1]);
    if (arguments.size() % 2 == 0) return;
    const BoundExpr& otherwise = *arguments.back();
    if (otherwise.kind == BoundKind::Case) return AddBranches(otherwise, text);
    text += " ELSE " + Value(otherwise);
}

std::string Emitting::Case(const BoundExpr& expr)
{
    std::string text = "(CASE";
    AddBranches(expr, text);
    return text += " END)";
}

std::string Emitting::Conversion(const BoundExpr& expr)
{
    const BoundExpr& operand = *expr.arguments[0];
    const std::string value = Value(operand);
    // What is stored with that type already, or comes with it. Texts that come differ in length.
    const bool isKept = operand.kind == BoundKind::Column || (operand.kind == BoundKind::Parameter && !IsText(expr.type));
    if (isKept && operand.type == expr.type) return value;
    if (!expr.tries && FitsWithoutCheck(operand.type, expr.type)) return "CAST(" + value + " AS REAL)";
    constexpr int kLongestWhole = 20;
    const bool isWholeAsText = FamilyOf(operand.type) == Family::Integer && IsText(expr.type) && expr.type.kind != Kind::UniqueIdentifier;
    if (isWholeAsText && (expr.type.length == kMaxLength || expr.type.length >= kLongestWhole)) return "CAST(" + value + " AS TEXT)";
    const std::string types = ',' + std::to_string(SourceType(operand.type)) + ',' + std::to_string(PackType(expr.type)) + ',';
    if (expr.assigns) return "t_store(" + value + types + QuoteText(expr.name) + ')';
    return (expr.tries ? "t_try_convert(" : "t_convert(") + value + types + std::to_string(expr.style) + ')';
}

std::string Emitting::Rounding(const BoundExpr& expr)
{
    const BoundExpr& operand = *expr.arguments[0];
    const std::string value = Value(operand);
    return NeedsRounding(operand) ? "t_scale(" + value + ',' + std::to_string(expr.type.scale) + ')' : value;
}

std::string Emitting::Call(const BoundExpr& call)
{
    const FunctionDef& function = *call.function;
    const bool hasUnit =
        function.name.starts_with("DATE") && !call.arguments.empty() && function.name != "DATEFROMPARTS" && function.name != "DATALENGTH";
    std::string arguments = Values(call.arguments, hasUnit ? 1 : 0);
    if (hasUnit) {
        const DateUnit unit = DateUnitOf(call.arguments[0]->source.value.Text());
        arguments = std::to_string(static_cast<int>(unit)) + ',' + arguments;
    }
    if (function.typed) arguments += ',' + std::to_string(PackType(call.arguments[0]->type));
    return std::string(function.sqlite) + '(' + arguments + ')';
}

std::string Emitting::UserCall(const BoundExpr& call)
{
    plan_.modules.push_back(call.module);
    std::string text = "udf(" + ModuleKey(*call.module);
    for (const BoundExprPtr& argument : call.arguments) text += ',' + Value(*argument);
    return text += ')';
}

// Whether it belongs to the rows behind the border and not to a subquery on this side.
bool Emitting::IsBehindBorder(const BoundExpr& aggregate) const
{
    if (!border_ || border_->parameters) return false;
    bool reads = aggregate.arguments.empty() && !insideQuery_;
    Visit(aggregate, [&](const BoundExpr& part) {
        reads |= part.kind == BoundKind::Column && border_->outside.count(part.input) > 0;
        return !reads;
    });
    return reads;
}

std::string Emitting::Aggregate(const BoundExpr& aggregate)
{
    if (!IsBehindBorder(aggregate)) return AggregateCall(aggregate) + (aggregate.window ? " OVER " + Window(*aggregate.window) : "");
    std::string text;
    {
        Temporarily<Border*> outside(border_, border_->outer);
        text = Aggregate(aggregate);
    }
    return Hand(std::move(text));
}

std::string Emitting::AggregateCall(const BoundExpr& aggregate)
{
    const std::string_view name = aggregate.function->name;
    if (aggregate.arguments.empty()) return std::string(aggregate.function->sqlite) + (name.starts_with("COUNT") ? "(*)" : "()");
    const BoundExpr& value = *aggregate.arguments[0];
    if (name == "STRING_AGG" && !aggregate.orderBy.empty()) {
        std::string text = "t_string_agg(" + Values(aggregate.arguments);
        for (const BoundOrder& order : aggregate.orderBy) text += ',' + Value(*order.expr) + (order.descending ? ",1" : ",0");
        return text += ')';
    }
    const std::string distinct = aggregate.distinct ? "DISTINCT " : "";
    if (name == "SUM" || name == "AVG") {
        std::string function = name == "SUM" ? "sum" : "avg";
        if (FamilyOf(value.type) == Family::Decimal) function = "t_" + function + std::to_string(std::min(value.type.scale, kMostSumScale));
        if (FamilyOf(value.type) == Family::Integer && name == "AVG") function = "t_avg";
        // An exact sum rounds each value by itself.
        const BoundExpr& summed = value.kind == BoundKind::Round ? *value.arguments[0] : value;
        return function + '(' + distinct + Value(summed) + ')';
    }
    std::string text = std::string(aggregate.function->sqlite) + '(' + distinct + Sorted(value);
    for (size_t i = 1; i < aggregate.arguments.size(); ++i) text += ',' + Value(*aggregate.arguments[i]);
    return text += ')';
}

std::string Emitting::WindowEdge(FrameBound bound, const BoundExpr* count)
{
    switch (bound) {
    case FrameBound::UnboundedPreceding: return "UNBOUNDED PRECEDING";
    case FrameBound::Preceding: return Value(*count) + " PRECEDING";
    case FrameBound::CurrentRow: return "CURRENT ROW";
    case FrameBound::Following: return Value(*count) + " FOLLOWING";
    default: return "UNBOUNDED FOLLOWING";
    }
}

std::string Emitting::Window(const BoundWindow& window)
{
    std::vector<std::string> partitions, order, clauses;
    for (const BoundExprPtr& expr : window.partitionBy) partitions.push_back(Sorted(*expr));
    for (const BoundOrder& item : window.orderBy) order.push_back(OrderItem(*item.expr, item.descending));
    if (!partitions.empty()) clauses.push_back("PARTITION BY " + Joined(partitions, ","));
    if (!order.empty()) clauses.push_back("ORDER BY " + Joined(order, ","));
    if (const WindowSpec* frame = window.frame) {
        clauses.push_back((frame->frameIsRows ? "ROWS BETWEEN " : "RANGE BETWEEN ") + WindowEdge(frame->from, window.fromCount.get())
            + " AND " + WindowEdge(frame->to, window.toCount.get()));
    }
    return '(' + Joined(clauses, " ") + ')';
}

} // namespace sql
