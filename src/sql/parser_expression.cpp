// Expressions. Conditions and values share one grammar, because a parenthesis can open either; each place then says which it takes.
#include "sql/names.h"
#include "sql/parser_impl.h"

namespace sql {

ExprPtr Parser::Value()
{
    const size_t first = at_;
    ExprPtr expr = Sum();
    if (IsCondition(*expr)) Unexpected(tokens_[first]);
    return expr;
}

ExprPtr Parser::Condition()
{
    ExprPtr expr = Any();
    if (!IsCondition(*expr)) {
        SqlError error = MakeError(kNotACondition, {TextOf(Now())});
        throw error.AtLine(LineOf(batch_->source, Now().offset));
    }
    return expr;
}

ExprPtr Parser::Numbered(ExprPtr expr)
{
    expr->plan = batch_->planCount++;
    return expr;
}

bool Parser::IsCondition(const Expr& expr)
{
    switch (expr.kind) {
    case ExprKind::Logical:
    case ExprKind::Not:
    case ExprKind::Compare:
    case ExprKind::CompareQuery:
    case ExprKind::IsNull:
    case ExprKind::Between:
    case ExprKind::Like:
    case ExprKind::InList:
    case ExprKind::InQuery:
    case ExprKind::Exists: return true;
    case ExprKind::Call: return expr.As<CallExpr>().name.name == "UPDATE"; // of triggers; see ReservedFunction
    default: return false;
    }
}

ExprPtr Parser::Any() { return Chain(false); }

// Either all ORs of a condition, or all ANDs between two of them.
ExprPtr Parser::Chain(bool isAnd)
{
    const Word word = isAnd ? Word::And : Word::Or;
    const auto operand = [&] { return isAnd ? Negation() : Chain(true); };
    ExprPtr first = operand();
    if (!Is(word)) return first;
    auto chain = Make<LogicalExpr>(first->offset);
    chain->isAnd = isAnd;
    chain->operands.push_back(std::move(first));
    while (Take(word)) chain->operands.push_back(operand());
    for (const ExprPtr& part : chain->operands) {
        if (!IsCondition(*part)) throw MakeError(kNotACondition, {WordText(word)}).AtLine(LineOf(batch_->source, part->offset));
    }
    return chain;
}

ExprPtr Parser::Negation()
{
    if (!Is(Word::Not)) return Predicate();
    const DepthGuard guard(*this);
    auto negation = Make<NotExpr>(Now().offset);
    ++at_;
    negation->operand = Negation();
    if (!IsCondition(*negation->operand)) Fail(kNotACondition, {"NOT"});
    return negation;
}

namespace {

bool FindCompareOp(const Token& token, CompareOp& op)
{
    struct Entry {
        std::string_view text;
        CompareOp op;
    };
    constexpr Entry kOperators[] = {{"=", CompareOp::Equal}, {"<>", CompareOp::NotEqual}, {"!=", CompareOp::NotEqual},
        {"<", CompareOp::Less}, {"<=", CompareOp::LessEqual}, {"!>", CompareOp::LessEqual}, {">", CompareOp::Greater},
        {">=", CompareOp::GreaterEqual}, {"!<", CompareOp::GreaterEqual}};
    if (token.kind != TokenKind::Symbol) return false;
    for (const Entry& entry : kOperators) {
        if (token.text != entry.text) continue;
        op = entry.op;
        return true;
    }
    return false;
}

}

ExprPtr Parser::Predicate()
{
    ExprPtr left = Sum();
    CompareOp op{};
    const uint32_t offset = Now().offset;
    const bool compares = FindCompareOp(Now(), op);
    const bool negated = Is(Word::Not);
    const Word word = negated ? Ahead(1).word : Now().word;
    const bool tests = word == Word::Is || word == Word::Like || word == Word::Between || word == Word::In;
    if (!compares && !tests) return left;
    if (IsCondition(*left)) Unexpected();
    at_ += negated ? 2 : 1;
    if (compares) return Comparison(std::move(left), op);

    if (word == Word::Is) {
        auto test = Make<IsNullExpr>(offset);
        test->operand = std::move(left);
        test->negated = Take(Word::Not);
        Expect(Word::Null);
        return test;
    }
    if (word == Word::Between) {
        auto test = Make<BetweenExpr>(offset);
        test->operand = std::move(left);
        test->negated = negated;
        test->low = Value();
        Expect(Word::And);
        test->high = Value();
        return test;
    }
    if (word == Word::Like) {
        auto test = Make<LikeExpr>(offset);
        test->operand = std::move(left);
        test->negated = negated;
        test->pattern = Value();
        if (Take(Word::Escape)) test->escape = Value();
        return test;
    }
    return InItems(std::move(left), negated);
}

ExprPtr Parser::Comparison(ExprPtr left, CompareOp op)
{
    const uint32_t offset = tokens_[at_ - 1].offset;
    const bool all = Is(Word::All);
    if (all || Is(Word::Any) || Is(Word::Some)) {
        ++at_;
        auto test = Make<CompareQueryExpr>(offset);
        test->op = op;
        test->all = all;
        test->left = std::move(left);
        test->query = QueryInParentheses();
        return test;
    }
    auto test = Make<CompareExpr>(offset);
    test->op = op;
    test->left = std::move(left);
    test->right = Value();
    return test;
}

ExprPtr Parser::InItems(ExprPtr operand, bool negated)
{
    const uint32_t offset = Now().offset;
    if (!Is("(")) Unexpected();
    if (StartsQuery()) {
        auto test = Make<InQueryExpr>(offset);
        test->operand = std::move(operand);
        test->negated = negated;
        test->query = QueryInParentheses();
        return test;
    }
    auto test = Make<InListExpr>(offset);
    test->operand = std::move(operand);
    test->negated = negated;
    ++at_;
    test->items = ValueList();
    Expect(")");
    return test;
}

namespace {

bool FindOperator(const Token& token, std::string_view symbols, BinaryOp& op)
{
    constexpr std::string_view kSymbols = "+-*/%&|^"; // in the order of BinaryOp
    if (token.kind != TokenKind::Symbol || token.text.size() != 1 || symbols.find(token.text[0]) == std::string_view::npos) return false;
    op = static_cast<BinaryOp>(kSymbols.find(token.text[0]));
    return true;
}

}

ExprPtr Parser::Sum()
{
    ExprPtr left = Product();
    BinaryOp op{};
    while (FindOperator(Now(), "+-&|^", op)) {
        if (IsCondition(*left)) Unexpected();
        auto sum = Make<BinaryExpr>(Now().offset);
        ++at_;
        sum->op = op;
        sum->left = std::move(left);
        sum->right = Product();
        if (IsCondition(*sum->right)) Unexpected(tokens_[at_ - 1]);
        left = std::move(sum);
    }
    return left;
}

ExprPtr Parser::Product()
{
    ExprPtr left = Primary();
    BinaryOp op{};
    while (FindOperator(Now(), "*/%", op)) {
        if (IsCondition(*left)) Unexpected();
        auto product = Make<BinaryExpr>(Now().offset);
        ++at_;
        product->op = op;
        product->left = std::move(left);
        product->right = Primary();
        if (IsCondition(*product->right)) Unexpected(tokens_[at_ - 1]);
        left = std::move(product);
    }
    return left;
}

// An operand with what may follow it.
ExprPtr Parser::Primary()
{
    ExprPtr expr = Operand();
    while (Is(Word::Collate)) {
        auto collate = Make<CollateExpr>(Now().offset);
        ++at_;
        collate->operand = std::move(expr);
        collate->collation = Name();
        if (SameName(collate->collation, "DATABASE_DEFAULT")) collate->collation.clear();
        expr = std::move(collate);
    }
    return expr;
}

ExprPtr Parser::Operand()
{
    const ParserToken& token = Now();
    if (IsLiteral(token.kind)) return Literal();
    if (token.kind == TokenKind::Variable) return Variables();
    if (IsName(token)) return NameOrCall();
    if (Is("(")) return Parenthesised();
    if (token.kind == TokenKind::Word) return ReservedFunction();

    const DepthGuard guard(*this);
    auto unary = Make<UnaryExpr>(token.offset);
    if (Take("-")) {
        unary->op = UnaryOp::Minus;
    } else if (Take("+")) {
        unary->op = UnaryOp::Plus;
    } else if (Take("~")) {
        unary->op = UnaryOp::BitNot;
    } else {
        Unexpected();
    }
    unary->operand = Primary();
    if (IsCondition(*unary->operand)) Unexpected(token);
    return unary;
}

ExprPtr Parser::Literal()
{
    const ParserToken& token = tokens_[at_++];
    auto literal = Make<LiteralExpr>(token.offset);
    LiteralValue read = ReadLiteral(token);
    literal->value = std::move(read.value);
    literal->type = read.type;
    literal->slot = token.slot;
    return literal;
}

ExprPtr Parser::Variables()
{
    struct Entry {
        std::string_view name;
        SystemVariable variable;
    };
    constexpr Entry kSystemVariables[] = {{"@@ROWCOUNT", SystemVariable::RowCount}, {"@@ERROR", SystemVariable::Error},
        {"@@IDENTITY", SystemVariable::Identity}, {"@@SPID", SystemVariable::Spid}, {"@@TRANCOUNT", SystemVariable::TranCount},
        {"@@FETCH_STATUS", SystemVariable::FetchStatus}, {"@@SERVERNAME", SystemVariable::ServerName},
        {"@@VERSION", SystemVariable::Version}, {"@@NESTLEVEL", SystemVariable::NestLevel}, {"@@PROCID", SystemVariable::ProcId},
        {"@@CURSOR_ROWS", SystemVariable::CursorRows}};
    const ParserToken& token = Now();
    if (token.text.substr(0, 2) != "@@") {
        auto variable = Make<VariableExpr>(token.offset);
        variable->index = Variable();
        return variable;
    }
    for (const Entry& entry : kSystemVariables) {
        if (!SameName(entry.name, token.text)) continue;
        auto variable = Make<SystemVariableExpr>(token.offset);
        variable->variable = entry.variable;
        ++at_;
        return variable;
    }
    FailAt(token, kUnknownVariable, {token.text});
}

ExprPtr Parser::Parenthesised()
{
    const DepthGuard guard(*this);
    if (!StartsQuery()) {
        ++at_;
        ExprPtr inner = Any();
        Expect(")");
        return inner;
    }
    auto subquery = Make<SubqueryExpr>(Now().offset);
    subquery->query = QueryInParentheses();
    if (!Is(".")) return subquery;
    ++at_;
    if (!IsPlain("value")) Refuse("XML " + TextOf(Now()));
    ++at_;
    Expect("(");
    FixedText();
    Expect(",");
    const std::string type = FixedText();
    Expect(")");
    subquery->xmlValue = true;
    subquery->type = Parser(type, {}).Type();
    return subquery;
}

ExprPtr Parser::Case()
{
    const DepthGuard guard(*this);
    auto expr = Make<CaseExpr>(Now().offset);
    Expect(Word::Case);
    if (!Is(Word::When)) expr->operand = Value();
    while (Take(Word::When)) {
        CaseExpr::Branch branch;
        branch.when = expr->operand ? Value() : Condition();
        Expect(Word::Then);
        branch.then = Value();
        expr->branches.push_back(std::move(branch));
    }
    if (expr->branches.empty()) Unexpected();
    if (Take(Word::Else)) expr->otherwise = Value();
    Expect(Word::End);
    return expr;
}

// What starts with a reserved word and is yet an expression.
ExprPtr Parser::ReservedFunction()
{
    const ParserToken& token = Now();
    const auto call = [&](std::string_view name) {
        ++at_;
        ObjectName object;
        object.offset = token.offset;
        object.name = name;
        return object;
    };
    switch (token.word) {
    case Word::Null: ++at_; return Make<NullExpr>(token.offset);
    case Word::Case: return Case();
    case Word::Convert: return Convert(false);
    case Word::Try_Convert: return Convert(true);
    case Word::Exists: {
        auto exists = Make<ExistsExpr>(token.offset);
        ++at_;
        exists->query = QueryInParentheses();
        return exists;
    }
    case Word::Left:
    case Word::Right:
    case Word::Coalesce:
    case Word::NullIf:
    case Word::Identity:
        if (!IsSymbol(Ahead(1), "(")) Unexpected();
        return Call(call(WordText(token.word)));
    case Word::Update: // UPDATE(column) in a trigger
        if (!IsSymbol(Ahead(1), "(")) Unexpected();
        return Call(call("UPDATE"));
    case Word::Current_Timestamp:
    case Word::User:
    case Word::Current_User:
    case Word::Session_User:
    case Word::System_User: {
        auto expr = Make<CallExpr>(token.offset);
        expr->name = call(token.word == Word::Current_Timestamp ? "GETDATE" : WordText(token.word));
        return expr;
    }
    case Word::Contains:
    case Word::FreeText: Refuse(WordText(token.word));
    default: Unexpected();
    }
}

namespace {

// x.value(..) on an XML column, not dbo.value(..)
bool IsXmlMethod(const std::vector<std::string>& parts)
{
    constexpr std::string_view kMethods[] = {"value", "query", "nodes", "exist", "modify"};
    if (parts.size() < 2 || SameName(parts[parts.size() - 2], "dbo")) return false;
    return std::any_of(std::begin(kMethods), std::end(kMethods), [&](std::string_view method) { return SameName(method, parts.back()); });
}

}

ExprPtr Parser::NameOrCall()
{
    const uint32_t offset = Now().offset;
    std::vector<std::string> parts{Name()};
    while (Take(".")) {
        if (Take("*")) {
            auto star = Make<StarExpr>(offset);
            star->table = FromParts(std::move(parts), offset);
            return star;
        }
        parts.push_back(Is(".") ? std::string() : Name());
    }
    if (Is("(") && IsXmlMethod(parts)) Refuse("XML " + parts.back() + "()");
    if (Is("(")) return Call(FromParts(std::move(parts), offset));
    auto column = Make<ColumnExpr>(offset);
    column->name = std::move(parts.back());
    parts.pop_back();
    if (!parts.empty()) column->table = FromParts(std::move(parts), offset);
    return column;
}

ExprPtr Parser::Call(ObjectName name)
{
    if (name.schema.empty()) {
        if (SameName(name.name, "CAST")) return Cast(false);
        if (SameName(name.name, "TRY_CAST")) return Cast(true);
        if (SameName(name.name, "IIF")) return IfFunction();
    }
    const DepthGuard guard(*this);
    auto call = Make<CallExpr>(name.offset);
    call->name = std::move(name);
    Expect("(");
    if (Take(Word::Distinct)) {
        call->distinct = true;
    } else {
        Take(Word::All);
    }
    if (Is("*")) {
        call->arguments.push_back(Make<StarExpr>(Now().offset));
        ++at_;
    } else if (!Is(")")) {
        call->arguments = ValueList();
    }
    Expect(")");
    if (IsPlain("WITHIN") && Ahead(1).word == Word::Group) {
        at_ += 2;
        Expect("(");
        Expect(Word::Order);
        Expect(Word::By);
        call->withinGroup = OrderList();
        Expect(")");
    }
    if (Take(Word::Over)) call->over = Window();
    return call;
}

ExprPtr Parser::Cast(bool tries)
{
    const DepthGuard guard(*this);
    auto cast = Make<CastExpr>(tokens_[at_ - 1].offset);
    cast->tries = tries;
    Expect("(");
    cast->operand = Value();
    Expect(Word::As);
    cast->type = Type(true);
    Expect(")");
    return cast;
}

ExprPtr Parser::Convert(bool tries)
{
    const DepthGuard guard(*this);
    auto cast = Make<CastExpr>(Now().offset);
    cast->tries = tries;
    ++at_;
    Expect("(");
    cast->type = Type(true);
    Expect(",");
    cast->operand = Value();
    if (Take(",")) cast->style = Value();
    Expect(")");
    return cast;
}

// IIF(condition, a, b) is a short CASE.
ExprPtr Parser::IfFunction()
{
    const DepthGuard guard(*this);
    auto expr = Make<CaseExpr>(tokens_[at_ - 1].offset);
    CaseExpr::Branch branch;
    Expect("(");
    branch.when = Condition();
    Expect(",");
    branch.then = Value();
    Expect(",");
    expr->otherwise = Value();
    Expect(")");
    expr->branches.push_back(std::move(branch));
    return expr;
}

std::unique_ptr<WindowSpec> Parser::Window()
{
    auto window = std::make_unique<WindowSpec>();
    Expect("(");
    if (TakePlain("PARTITION")) {
        Expect(Word::By);
        window->partitionBy = ValueList();
    }
    if (Take(Word::Order)) {
        Expect(Word::By);
        window->orderBy = OrderList();
    }
    if (IsPlain("ROWS") || IsPlain("RANGE")) {
        window->hasFrame = true;
        window->frameIsRows = IsPlain("ROWS");
        ++at_;
        const bool between = Take(Word::Between);
        window->from = Bound(window->fromCount);
        if (between) {
            Expect(Word::And);
            window->to = Bound(window->toCount);
        }
    }
    Expect(")");
    return window;
}

FrameBound Parser::Bound(ExprPtr& count)
{
    if (Take(Word::Current)) {
        ExpectPlain("ROW");
        return FrameBound::CurrentRow;
    }
    const bool unbounded = TakePlain("UNBOUNDED");
    if (!unbounded) count = Value();
    if (TakePlain("PRECEDING")) return unbounded ? FrameBound::UnboundedPreceding : FrameBound::Preceding;
    ExpectPlain("FOLLOWING");
    return unbounded ? FrameBound::UnboundedFollowing : FrameBound::Following;
}

std::vector<OrderItem> Parser::OrderList()
{
    std::vector<OrderItem> items;
    do {
        OrderItem item;
        item.expr = Value();
        item.descending = !Take(Word::Asc) && Take(Word::Desc);
        items.push_back(std::move(item));
    } while (Take(","));
    return items;
}

std::vector<ExprPtr> Parser::ValueList()
{
    std::vector<ExprPtr> values;
    do values.push_back(Value());
    while (Take(","));
    return values;
}

bool Parser::StartsValue() const
{
    switch (Now().word) {
    case Word::None: return !AtEnd() && !Is(";") && !Is(")") && !Is(",");
    case Word::Null:
    case Word::Case:
    case Word::Convert:
    case Word::Try_Convert:
    case Word::Left:
    case Word::Right:
    case Word::Coalesce:
    case Word::NullIf:
    case Word::User:
    case Word::Current_User:
    case Word::Session_User:
    case Word::System_User:
    case Word::Current_Timestamp: return true;
    default: return false;
    }
}

} // namespace sql
