// Calls of built-in functions and aggregates: what their arguments become and which type they give.
#include "sql/binder_types.h"
#include "sql/binding.h"
#include "sql/error.h"
#include "sql/functions.h"
#include <algorithm>

namespace sql {

namespace {

struct DatePart {
    std::string_view name;
    std::string_view written;
};
constexpr DatePart kDateParts[] = {
    {"year", "year"},
    {"year", "yy"},
    {"year", "yyyy"},
    {"quarter", "quarter"},
    {"quarter", "qq"},
    {"quarter", "q"},
    {"month", "month"},
    {"month", "mm"},
    {"month", "m"},
    {"dayofyear", "dayofyear"},
    {"dayofyear", "dy"},
    {"dayofyear", "y"},
    {"day", "day"},
    {"day", "dd"},
    {"day", "d"},
    {"week", "week"},
    {"week", "wk"},
    {"week", "ww"},
    {"weekday", "weekday"},
    {"weekday", "dw"},
    {"weekday", "w"},
    {"iso_week", "iso_week"},
    {"iso_week", "isowk"},
    {"iso_week", "isoww"},
    {"hour", "hour"},
    {"hour", "hh"},
    {"minute", "minute"},
    {"minute", "mi"},
    {"minute", "n"},
    {"second", "second"},
    {"second", "ss"},
    {"second", "s"},
    {"millisecond", "millisecond"},
    {"millisecond", "ms"},
};

// SQLite has these two itself; their types are only known here.
constexpr FunctionDef kIsNullFunction{"ISNULL", 2, 2, "x", ResultRule::Special, {}, "ifnull"};
constexpr FunctionDef kCoalesceFunction{"COALESCE", 2, -1, "x", ResultRule::Special, {}, "coalesce"};

constexpr FunctionDef kUpdatedFunction{"UPDATE", 1, 1, "x", ResultRule::Fixed, {Kind::Int}, "t_updated", false, false, false};

constexpr SqlType kFloat{Kind::Float}, kInt{Kind::Int}, kDateTime{Kind::DateTime}, kAnyText{Kind::VarChar, 8000};
constexpr int kSumPrecision = 38, kLeastAverageScale = 6;

char LetterOf(const FunctionDef& function, size_t argument)
{
    return function.arguments[std::min(argument, function.arguments.size() - 1)];
}

std::string_view DatePartNamed(const Expr& expr, std::string_view function)
{
    const std::string_view written = expr.kind == ExprKind::Column ? std::string_view(expr.As<ColumnExpr>().name) : std::string_view("?");
    const auto part =
        std::find_if(std::begin(kDateParts), std::end(kDateParts), [&](const DatePart& p) { return SameName(p.written, written); });
    if (part == std::end(kDateParts)) Fail(kBadOption, {written, function});
    return part->name;
}

SqlType AsVarying(const SqlType& type)
{
    if (!IsText(type)) return kAnyText;
    const bool wide = type.kind == Kind::NChar || type.kind == Kind::NVarChar || type.kind == Kind::NText;
    return {wide ? Kind::NVarChar : Kind::VarChar, type.length};
}

SqlType WithoutDecimals(SqlType type)
{
    if (type.kind == Kind::Decimal) type.scale = 0;
    return type;
}

// Results that depend on more than a rule of the function table says.
SqlType SpecialType(std::string_view name, const std::vector<BoundExprPtr>& arguments)
{
    const auto typeOf = [&](size_t i) { return i < arguments.size() ? arguments[i]->type : kInt; };
    if (name == "DATEADD") return typeOf(2);
    if (name == "FLOOR" || name == "CEILING") return WithoutDecimals(typeOf(0));
    if (name == "REPLACE" || name == "STUFF" || name == "REPLICATE")
        return typeOf(0).length == kMaxLength ? AsVarying(typeOf(0)) : SqlType{AsVarying(typeOf(0)).kind, kAnyText.length};
    if (name == "CONCAT" || name == "CONCAT_WS") {
        SqlType type{Kind::VarChar, 0};
        for (const BoundExprPtr& argument : arguments) type = OperatorType(BinaryOp::Add, type, AsVarying(argument->type));
        return type;
    }
    return typeOf(0);
}

SqlType ResultType(const FunctionDef& function, const std::vector<BoundExprPtr>& arguments)
{
    switch (function.rule) {
    case ResultRule::Fixed: return function.result;
    case ResultRule::FirstArgument: return arguments.empty() ? function.result : arguments[0]->type;
    case ResultRule::Text: return arguments.empty() ? kAnyText : AsVarying(arguments[0]->type);
    case ResultRule::Common: {
        SqlType type;
        for (const BoundExprPtr& argument : arguments) type = CommonType(type, argument->type);
        return type;
    }
    case ResultRule::Special: break;
    }
    return SpecialType(function.name, arguments);
}

bool IsSumOrAverage(std::string_view name) { return name == "SUM" || name == "AVG"; }

void CheckAggregated(std::string_view name, const SqlType& type)
{
    const bool isExtreme = name == "MIN" || name == "MAX";
    const bool needsNumber = IsSumOrAverage(name) || name.starts_with("STDEV") || name.starts_with("VAR");
    const bool wrong = (needsNumber && (!IsNumber(type) || type.kind == Kind::Bit))
        || (isExtreme && (type.kind == Kind::Bit || IsLongObject(type))) || (name.starts_with("COUNT") && IsLongObject(type));
    if (wrong) Fail(kWrongOperandType, {type.kind == Kind::Null ? "NULL" : TypeName(type.kind), name});
}

SqlType AggregateType(const FunctionDef& function, const std::vector<BoundExprPtr>& arguments)
{
    if (function.name == "STRING_AGG") return arguments[0]->type.length == kMaxLength ? AsVarying(arguments[0]->type) : kAnyText;
    if (!IsSumOrAverage(function.name)) return ResultType(function, arguments);
    SqlType type = arguments[0]->type;
    switch (FamilyOf(type)) {
    case Family::Integer: return type.kind == Kind::BigInt ? type : kInt;
    case Family::Float: return kFloat;
    default: break;
    }
    if (type.kind != Kind::Decimal) return {Kind::Money, 0, 19, 4};
    type.precision = kSumPrecision;
    if (function.name == "AVG") type.scale = std::max(type.scale, kLeastAverageScale);
    return type;
}

void CheckArgumentCount(const FunctionDef& function, size_t count)
{
    const int given = static_cast<int>(count);
    if (given >= function.minArguments && (function.maxArguments < 0 || given <= function.maxArguments)) return;
    Fail(kArgumentCount, {function.name, std::to_string(given)});
}

}

BoundExprPtr Binding::BindCall(const CallExpr& call)
{
    if (!call.name.schema.empty()) return BindUserFunction(call);
    if (BoundExprPtr rewritten = BindRewritten(call)) return rewritten;
    const FunctionDef* function = FindFunction(call.name.name);
    if (!function) Fail(kUnknownFunction, {call.name.name});
    return function->aggregate || function->windowOnly || call.over ? BindAggregate(call, *function) : BindBuiltIn(call, *function);
}

// Functions that are other expressions in disguise, or whose type only their arguments tell.
BoundExprPtr Binding::BindRewritten(const CallExpr& call)
{
    const auto isCalled = [&](std::string_view name, size_t least, size_t most) {
        if (!SameName(call.name.name, name)) return false;
        if (call.arguments.size() < least || call.arguments.size() > most)
            Fail(kArgumentCount, {name, std::to_string(call.arguments.size())});
        return true;
    };
    const auto& arguments = call.arguments;
    if (isCalled("GETDATE", 0, 0) || isCalled("CURRENT_TIMESTAMP", 0, 0) || isCalled("SYSDATETIME", 0, 0)) {
        BoundExprPtr now = MakeNode(BoundKind::Parameter, kDateTime);
        now->source = {ParameterSource::Now, 0, {}};
        return now;
    }
    if (isCalled("UPDATE", 1, 1)) return BindUpdated(*arguments[0]);
    if (isCalled("IIF", 3, 3)) {
        BoundExprPtr choice =
            MakeNode(BoundKind::Case, {}, BindCondition(*arguments[0]), BindValue(*arguments[1]), BindValue(*arguments[2]));
        return FinishCase(std::move(choice));
    }
    if (isCalled("NULLIF", 2, 2)) {
        BoundExprPtr left = BindValue(*arguments[0]);
        BoundExprPtr equal = MakeCompare(CompareOp::Equal, std::move(left), BindValue(*arguments[1]));
        return FinishCase(MakeNode(BoundKind::Case, {}, std::move(equal), MakeConstant({}, {}), BindValue(*arguments[0])));
    }
    if (isCalled("CHOOSE", 2, SIZE_MAX)) {
        BoundExprPtr choice = MakeNode(BoundKind::Case, {});
        for (size_t i = 1; i < arguments.size(); ++i) {
            choice->arguments.push_back(MakeCompare(CompareOp::Equal, BindValue(*arguments[0]), MakeConstant(static_cast<int>(i), kInt)));
            choice->arguments.push_back(BindValue(*arguments[i]));
        }
        return FinishCase(std::move(choice));
    }
    if (isCalled("ISNULL", 2, 2)) {
        BoundExprPtr value = Rounded(BindValue(*arguments[0]));
        BoundExprPtr instead = Rounded(BindValue(*arguments[1]));
        const SqlType type = value->type.kind == Kind::Null ? instead->type : value->type;
        CheckImplicitConversion(instead->type, type);
        instead = IsText(type) ? Converted(std::move(instead), type) : Unified(std::move(instead), type);
        const bool nullable = value->nullable && instead->nullable;
        BoundExprPtr node = MakeNode(BoundKind::Call, type, Unified(std::move(value), type), std::move(instead));
        node->function = &kIsNullFunction;
        node->nullable = nullable;
        return node;
    }
    if (!isCalled("COALESCE", 2, SIZE_MAX)) return nullptr;
    BoundExprPtr node = MakeNode(BoundKind::Call, {});
    node->function = &kCoalesceFunction;
    std::vector<BoundExprPtr> values;
    for (const ExprPtr& argument : arguments) {
        values.push_back(Rounded(BindValue(*argument)));
        node->type = CommonType(node->type, values.back()->type);
    }
    const bool nullable = std::all_of(values.begin(), values.end(), [](const BoundExprPtr& value) { return value->nullable; });
    for (BoundExprPtr& value : values) AddArgument(*node, Unified(std::move(value), node->type));
    node->nullable = nullable;
    return node;
}

// IF UPDATE(column): whether the statement that has started the trigger sets it.
BoundExprPtr Binding::BindUpdated(const Expr& column)
{
    const auto rows = frame_.localTables.find("inserted");
    if (rows == frame_.localTables.end() || column.kind != ExprKind::Column) Fail(kUnknownFunction, {kUpdatedFunction.name});
    const std::string& name = column.As<ColumnExpr>().name;
    if (rows->second->FindColumn(name) < 0) Fail(kUnknownColumn, {name});
    BoundExprPtr updated = MakeNode(BoundKind::Call, kInt, MakeConstant(name, kAnyText));
    updated->function = &kUpdatedFunction;
    return MakeCompare(CompareOp::Equal, std::move(updated), MakeConstant(1, kInt));
}

BoundExprPtr Binding::BindArgument(const CallExpr& call, size_t index, char rule)
{
    const Expr& expr = *call.arguments[index];
    if (rule == 'p') return MakeConstant(DatePartNamed(expr, call.name.name), {Kind::VarChar, kDefaultConvertLength});
    BoundExprPtr value = Rounded(BindValue(expr));
    const SqlType type = value->type;
    const auto refuse = [&] { Fail(kWrongArgumentType, {TypeName(type.kind), std::to_string(index + 1), call.name.name}); };
    switch (rule) {
    case 't':
        if (IsLongObject(type)) refuse();
        return AsText(std::move(value));
    case 's':
        if (type.kind != Kind::Null && !IsPlainText(type) && FamilyOf(type) != Family::Binary) refuse();
        [[fallthrough]];
    case 'T': return AsText(std::move(value));
    case 'i':
        if (IsDate(type) || IsLongObject(type)) refuse();
        return FamilyOf(type) == Family::Integer ? std::move(value) : Converted(std::move(value), kInt);
    case 'n':
        if (IsDate(type) || IsLongObject(type)) refuse();
        return IsNumber(type) ? std::move(value) : Unified(std::move(value), kFloat);
    case 'd':
        if (IsLongObject(type)) refuse();
        return IsDate(type) ? std::move(value) : Unified(std::move(value), kDateTime);
    default: return value;
    }
}

BoundExprPtr Binding::BindBuiltIn(const CallExpr& call, const FunctionDef& function)
{
    CheckArgumentCount(function, call.arguments.size());
    // NEWID() in a function's variable must not be computed again for each use of the variable.
    if (inlineDepth_ && !function.constant) throw NotInlined();
    BoundExprPtr node = MakeNode(BoundKind::Call, {});
    node->function = &function;
    for (size_t i = 0; i < call.arguments.size(); ++i) node->arguments.push_back(BindArgument(call, i, LetterOf(function, i)));
    const bool isWhole = function.name == "FLOOR" || function.name == "CEILING";
    if (isWhole && FamilyOf(node->arguments[0]->type) == Family::Integer) return std::move(node->arguments[0]);

    node->type = ResultType(function, node->arguments);
    for (const BoundExprPtr& argument : node->arguments) node->binaryCollation |= IsText(node->type) && argument->binaryCollation;
    // Even functions over values that are never NULL may give it: CHARINDEX doesn't, DATEADD out of range raises, OBJECT_ID does.
    node->nullable = true;
    return node;
}

std::vector<BoundOrder> Binding::BindPlainOrder(const std::vector<OrderItem>& items)
{
    std::vector<BoundOrder> order;
    for (const OrderItem& item : items) {
        if (item.expr->kind == ExprKind::Literal) Fail(kOrderByConstant);
        order.push_back({Rounded(BindValue(*item.expr)), item.descending});
        if (IsLongObject(order.back().expr->type)) Fail(kLongTextCompared);
    }
    return order;
}

std::unique_ptr<BoundWindow> Binding::BindWindow(const WindowSpec& window)
{
    auto bound = std::make_unique<BoundWindow>();
    for (const ExprPtr& expr : window.partitionBy) bound->partitionBy.push_back(Rounded(BindValue(*expr)));
    bound->orderBy = BindPlainOrder(window.orderBy);
    if (window.hasFrame) bound->frame = &window;
    if (window.fromCount) bound->fromCount = BindValue(*window.fromCount);
    if (window.toCount) bound->toCount = BindValue(*window.toCount);
    return bound;
}

BoundExprPtr Binding::BindAggregate(const CallExpr& call, const FunctionDef& function)
{
    if (function.windowOnly && !call.over) Fail(kWindowNeeded, {function.name});
    if (call.over && (!scope_ || (scope_->clause != Clause::Select && scope_->clause != Clause::OrderBy))) Fail(kWindowNotAllowed);
    if (!call.over && insideAggregate_) Fail(kAggregateInside);
    const bool countsRows = call.arguments.size() == 1 && call.arguments[0]->kind == ExprKind::Star && function.name.starts_with("COUNT");
    CheckArgumentCount(function, call.arguments.size());

    BoundExprPtr node = MakeNode(BoundKind::Aggregate, {});
    node->function = &function;
    node->distinct = call.distinct;
    const int outside = std::exchange(deepestScope_, -1);
    {
        Temporarily<bool> inside(insideAggregate_, insideAggregate_ || !call.over);
        for (size_t i = 0; i < call.arguments.size() && !countsRows; ++i)
            node->arguments.push_back(BindArgument(call, i, LetterOf(function, i)));
        node->orderBy = BindPlainOrder(call.withinGroup);
    }
    if (!node->arguments.empty()) CheckAggregated(function.name, node->arguments[0]->type);
    if (!call.over) {
        // It belongs to the query whose columns it reads, which may be one further out.
        Scope* owner = scope_;
        while (owner && deepestScope_ >= 0 && owner->depth != deepestScope_) owner = owner->parent;
        if (!owner) owner = scope_; // the deepest columns are those of a subquery inside it
        if (!owner || owner->clause == Clause::Where || owner->clause == Clause::From) Fail(kAggregateNotAllowed);
        if (owner->clause == Clause::GroupBy) Fail(kGroupBySubquery);
        owner->aggregates = true;
    } else {
        node->window = BindWindow(*call.over);
    }
    deepestScope_ = std::max(deepestScope_, outside);
    node->type = AggregateType(function, node->arguments);
    const bool ranks = function.windowOnly && function.rule == ResultRule::Fixed;
    node->nullable = !ranks && !function.name.starts_with("COUNT");
    return node;
}

} // namespace sql
