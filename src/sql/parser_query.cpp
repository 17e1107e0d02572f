// SELECT and what stands in FROM.
#include "sql/names.h"
#include "sql/parser_impl.h"

namespace sql {

// Tells whether the "(" at the current token opens a query, by looking ahead without moving at_. A
// plain (SELECT is settled at once. With more parentheses in front, the group that starts at the
// second one is skipped and the token behind it decides: in ((SELECT 1) UNION SELECT 2) that is
// UNION, so yes; in ((SELECT 1) + 1) it is +, so no.
bool Parser::StartsQuery() const
{
    if (Is(Word::Select)) return true;
    if (!Is("(")) return false;
    size_t at = at_ + 1;
    while (IsSymbol(tokens_[at], "(")) ++at;
    if (tokens_[at].word != Word::Select) return false;
    if (at == at_ + 1) return true;

    // ((SELECT ..) + 1) and ((SELECT ..) a JOIN ..) are none: what follows the inner parenthesis tells.
    int depth = 0;
    at = at_ + 1;
    // The depth rises to 1 on the second parenthesis and is back at 0 once its partner is passed,
    // so `at` ends on the token after the group.
    do {
        depth += IsSymbol(tokens_[at], "(") - IsSymbol(tokens_[at], ")");
        ++at;
    } while (depth > 0 && at < tokens_.size());
    if (at >= tokens_.size()) return false;
    const Word next = tokens_[at].word;
    return IsSymbol(tokens_[at], ")") || next == Word::Union || next == Word::Except || next == Word::Intersect || next == Word::Order;
}

// Without WITH nothing is consumed and the list stays empty, so QueryWithTables() can call this
// for a plain SELECT too.
std::vector<CommonTable> Parser::With()
{
    std::vector<CommonTable> tables;
    if (!Take(Word::With)) return tables;
    do {
        CommonTable table;
        table.offset = Now().offset;
        table.name = Name();
        if (Is("(")) table.columns = NameList();
        Expect(Word::As);
        table.query = QueryInParentheses();
        tables.push_back(std::move(table));
    } while (Take(","));
    return tables;
}

QueryPtr Parser::QueryWithTables()
{
    const uint32_t offset = Now().offset;
    std::vector<CommonTable> with = With();
    QueryPtr query = SelectQuery();
    query->with = std::move(with);
    // Replaces the offset set by SelectQuery(), which points behind the common tables; the query
    // is to start at its WITH.
    query->offset = offset;
    return query;
}

// Reads both parentheses itself, so the caller must still stand on the "(". ORDER BY inside them
// belongs to the inner query, because SelectQuery() reads the tail as well.
QueryPtr Parser::QueryInParentheses()
{
    const DepthGuard guard(*this);
    Expect("(");
    QueryPtr query = SelectQuery();
    Expect(")");
    return query;
}

QueryPtr Parser::SelectQuery()
{
    auto query = std::make_unique<Query>();
    query->offset = Now().offset;
    query->body = Union();
    QueryTail(*query);
    // Taken after the tail, so that the end covers ORDER BY and FOR XML too.
    query->end = LastEnd();
    return query;
}

// Union() has already read all the terms, so the tail applies to the whole result: in SELECT a ..
// UNION SELECT b .. ORDER BY 1 the order is kept in the Query, not in the second SELECT.
void Parser::QueryTail(Query& query)
{
    if (Take(Word::Order)) {
        Expect(Word::By);
        query.orderBy = OrderList();
        if (IsPlain("OFFSET")) {
            // Only a single SELECT has a core here. For UNION and the like it is null, hence the
            // test before `top` is looked at.
            if (query.body->core && query.body->core->top) FailAt(Now(), kTopWithOffset, {});
            ++at_;
            query.skip = Value();
            if (!TakeAnyPlain({"ROWS", "ROW"})) Unexpected();
            if (Take(Word::Fetch)) {
                if (!TakeAnyPlain({"NEXT", "FIRST"})) Unexpected();
                query.fetch = Value();
                if (!TakeAnyPlain({"ROWS", "ROW"})) Unexpected();
                ExpectPlain("ONLY");
            }
        }
    }
    if (Is(Word::Compute)) Refuse("COMPUTE");
    if (Is(Word::For)) ForClause(query);
}

// Entered with at_ on FOR. The word behind it is examined first, and FOR is consumed only if the
// clause belongs to the query; otherwise at_ stays put for the caller.
void Parser::ForClause(Query& query)
{
    const ParserToken& what = Ahead(1);
    if (what.word == Word::Browse) {
        at_ += 2;
        return;
    }
    if (!IsPlain(what, "XML")) {
        if (IsPlain(what, "JSON")) Refuse("FOR JSON");
        return; // FOR READ ONLY and FOR UPDATE belong to the cursor
    }
    at_ += 2;
    if (!IsPlain("PATH")) Refuse("FOR XML " + TextOf(Now()));
    ++at_;
    query.xml = std::make_unique<XmlClause>();
    // The name used when PATH has no argument. PATH('item') replaces it with item.
    query.xml->element = "row";
    if (Take("(")) {
        query.xml->element = FixedText();
        Expect(")");
    }
    while (Take(",")) {
        if (!IsPlain("TYPE")) Refuse("FOR XML PATH, " + TextOf(Now()));
        ++at_;
        query.xml->type = true;
    }
}

// Builds a tree that leans left: a UNION b EXCEPT c becomes (a UNION b) EXCEPT c. INTERSECT binds
// tighter because each operand comes from Intersection(): a UNION b INTERSECT c becomes a UNION (b
// INTERSECT c).
std::unique_ptr<QueryBody> Parser::Union()
{
    std::unique_ptr<QueryBody> left = Intersection();
    while (Is(Word::Union) || Is(Word::Except)) {
        auto both = std::make_unique<QueryBody>();
        // Take() consumes EXCEPT here, while UNION is still the current token and is stepped over
        // below, where ALL may follow it.
        both->op = Take(Word::Except) ? SetOp::Except : SetOp::Union;
        if (both->op == SetOp::Union) {
            ++at_;
            if (Take(Word::All)) both->op = SetOp::UnionAll;
        }
        both->left = std::move(left);
        both->right = Intersection();
        left = std::move(both);
    }
    return left;
}

std::unique_ptr<QueryBody> Parser::Intersection()
{
    std::unique_ptr<QueryBody> left = QueryTerm();
    while (Take(Word::Intersect)) {
        auto both = std::make_unique<QueryBody>();
        both->op = SetOp::Intersect;
        both->left = std::move(left);
        both->right = QueryTerm();
        left = std::move(both);
    }
    return left;
}

// A single SELECT becomes a leaf with a core. Parentheses get no node of their own: the inner tree
// is returned as it is, and its place in the outer tree keeps the grouping.
std::unique_ptr<QueryBody> Parser::QueryTerm()
{
    const DepthGuard guard(*this);
    if (Take("(")) {
        std::unique_ptr<QueryBody> inner = Union();
        Expect(")");
        return inner;
    }
    auto body = std::make_unique<QueryBody>();
    body->core = Core();
    return body;
}

std::unique_ptr<SelectCore> Parser::Core()
{
    auto core = std::make_unique<SelectCore>();
    core->offset = Now().offset;
    Expect(Word::Select);
    core->distinct = Take(Word::Distinct);
    // ALL is what holds without DISTINCT anyway, so it is read over and leaves no trace. DISTINCT
    // ALL is not accepted.
    if (!core->distinct) Take(Word::All);
    core->top = Top();
    core->items = Items();
    if (Take(Word::Into)) core->into = NewTable();
    if (Take(Word::From)) core->from = Sources();
    if (Take(Word::Where)) core->where = Condition();
    if (Take(Word::Group)) {
        Expect(Word::By);
        // Tested before the list is read, since ROLLUP (a, b) has the form of a function call.
        if (IsPlain("ROLLUP") || IsPlain("CUBE") || IsPlain("GROUPING")) Refuse("GROUP BY " + TextOf(Now()));
        core->groupBy = ValueList();
        if (Is(Word::With)) Refuse("GROUP BY .. WITH " + TextOf(Ahead(1)));
    }
    if (Take(Word::Having)) core->having = Condition();
    return core;
}

// Null means no TOP. Without parentheses only a literal may follow, as in TOP 10 a; anything
// longer, such as TOP (@n + 1), needs them.
std::unique_ptr<TopClause> Parser::Top()
{
    if (!Take(Word::Top)) return nullptr;
    auto top = std::make_unique<TopClause>();
    if (Take("(")) {
        top->count = Value();
        Expect(")");
    } else if (IsLiteral(Now().kind)) {
        top->count = Literal();
    } else {
        Unexpected();
    }
    top->percent = Take(Word::Percent);
    // Both words are tested before either is consumed, so a WITH that is not followed by TIES
    // stays for others to read.
    if (Is(Word::With) && IsPlain(Ahead(1), "TIES")) {
        at_ += 2;
        top->withTies = true;
    }
    return top;
}

std::vector<SelectItem> Parser::Items()
{
    std::vector<SelectItem> items;
    do items.push_back(Item());
    while (Take(","));
    return items;
}

// Four forms, told apart by the current token and the one behind it: *, @a = value, alias = value,
// and a value with an alias that may follow.
SelectItem Parser::Item()
{
    SelectItem item;
    if (Is("*")) {
        item.expr = Make<StarExpr>(Now().offset);
        ++at_;
        return item;
    }
    const std::string_view next = Ahead(1).kind == TokenKind::Symbol ? Ahead(1).text : std::string_view();
    // An assignment is = or a two-character operator that ends in =. So @a += 1 assigns, while @a
    // <= 1, @a >= 1 and @a != 1 are excluded and do not pass for assignments.
    const bool assigns = Now().kind == TokenKind::Variable
        && (next == "=" || (next.size() == 2 && next[1] == '=' && next[0] != '<' && next[0] != '>' && next[0] != '!'));
    if (assigns) {
        item.variable = Variable();
        item.assignOp = AssignOperator();
        item.expr = Value();
        return item;
    }
    // In a select list a = b names the column a and compares nothing. The alias may also be a
    // string, as in 'total' = x + y.
    const bool named = next == "=" && (IsName() || Now().kind == TokenKind::Text || Now().kind == TokenKind::NText);
    if (named) { // alias = expression
        item.alias = IsName() ? Name() : FixedText();
        ++at_;
        item.expr = Value();
        return item;
    }
    item.expr = Value();
    item.alias = OptionalAlias();
    return item;
}

// AS makes the alias compulsory. Without it, a name or string is taken if there is one, and
// otherwise the result is empty.
std::string Parser::OptionalAlias()
{
    const bool as = Take(Word::As);
    if (IsName()) return Name();
    if (Now().kind == TokenKind::Text || Now().kind == TokenKind::NText) return FixedText();
    if (as) Unexpected();
    return {};
}

std::vector<TableSourcePtr> Parser::Sources()
{
    std::vector<TableSourcePtr> sources;
    do sources.push_back(Joined());
    while (Take(","));
    return sources;
}

// Joins lean left: a JOIN b ON .. JOIN c ON .. becomes (a JOIN b) JOIN c, as each finished join is
// handed on as the left side of the next.
TableSourcePtr Parser::Joined()
{
    TableSourcePtr left = Source();
    while (AtJoin()) left = JoinOnto(std::move(left));
    return left;
}

bool Parser::AtJoin() const
{
    switch (Now().word) {
    case Word::Join:
    case Word::Inner:
    case Word::Cross:
    case Word::Outer: return true;
    case Word::Left:
    case Word::Right:
    case Word::Full: return true;
    default: return false;
    }
}

// Consumes everything up to and including JOIN or APPLY. It must accept each word that AtJoin()
// reports, because both callers of JoinOnto() rely on that test.
JoinKind Parser::TakeJoin()
{
    if (Take(Word::Cross)) {
        if (TakePlain("APPLY")) return JoinKind::CrossApply;
        Expect(Word::Join);
        return JoinKind::Cross;
    }
    if (Take(Word::Outer)) {
        ExpectPlain("APPLY");
        return JoinKind::OuterApply;
    }
    JoinKind kind = JoinKind::Inner;
    if (Take(Word::Left)) {
        kind = JoinKind::Left;
    } else if (Take(Word::Right)) {
        kind = JoinKind::Right;
    } else if (Take(Word::Full)) {
        kind = JoinKind::Full;
    } else {
        Take(Word::Inner);
    }
    // OUTER is allowed only after LEFT, RIGHT or FULL; INNER OUTER JOIN fails at the Expect below.
    if (kind != JoinKind::Inner) Take(Word::Outer);
    if (!TakeAnyPlain({"LOOP", "HASH", "REMOTE"})) Take(Word::Merge); // hints
    Expect(Word::Join);
    return kind;
}

// One more table joined to `left`. In a JOIN b JOIN c ON .. ON .. the first ON belongs to b and c.
TableSourcePtr Parser::JoinOnto(TableSourcePtr left)
{
    const DepthGuard guard(*this);
    auto join = std::make_unique<TableSource>();
    join->kind = SourceKind::Join;
    join->offset = Now().offset;
    join->join = TakeJoin();
    join->left = std::move(left);
    join->right = Source();
    // These kinds have no ON. Going on would take an ON that belongs to an enclosing join, or fail
    // for want of one.
    if (join->join == JoinKind::Cross || join->join == JoinKind::CrossApply || join->join == JoinKind::OuterApply) return join;
    // In a JOIN b JOIN c ON x ON y, b is followed by JOIN, so b becomes the left side of a nested
    // join that takes c and ON x. Back here the next token is ON y, which completes the join with
    // a.
    while (!Is(Word::On)) {
        if (!AtJoin()) Unexpected();
        join->right = JoinOnto(std::move(join->right));
    }
    ++at_;
    join->on = Condition();
    return join;
}

TableSourcePtr Parser::Source()
{
    if (Is("(")) return SourceInParentheses();
    for (Word word : {Word::OpenXml, Word::OpenRowset, Word::OpenQuery, Word::ContainsTable, Word::FreeTextTable}) {
        if (Is(word)) Refuse(WordText(word));
    }
    auto source = std::make_unique<TableSource>();
    source->offset = Now().offset;
    source->name = ObjectOrVariable();
    if (SameName(source->name.name, "nodes") && Is("(")) Refuse("XML nodes()");
    // A parenthesis after the name holds either hints, t (NOLOCK), or arguments, f(1). Hints()
    // decides, and has already consumed the hints when it returns true.
    if (Is("(") && !Hints()) {
        ++at_;
        source->kind = SourceKind::Function;
        if (!Is(")")) {
            do source->arguments.push_back(Is(Word::Default) ? (++at_, Make<DefaultExpr>(LastEnd())) : Value());
            while (Take(","));
        }
        Expect(")");
    }
    SourceAlias(*source);
    return source;
}

// Handles three things that may follow "(": a query, VALUES, or a join put in parentheses for
// grouping. The first two are derived tables and need a name; the join is returned as its own
// tree, without one.
TableSourcePtr Parser::SourceInParentheses()
{
    const DepthGuard guard(*this);
    auto source = std::make_unique<TableSource>();
    source->offset = Now().offset;
    // StartsQuery() does not move, so QueryInParentheses() still finds the "(" it expects. The
    // other branch has to step over it itself.
    if (StartsQuery()) {
        source->kind = SourceKind::Query;
        source->query = QueryInParentheses();
    } else {
        ++at_;
        if (!Take(Word::Values)) {
            TableSourcePtr joined = Joined();
            Expect(")");
            return joined;
        }
        source->kind = SourceKind::Values;
        source->rows = Rows();
        Expect(")");
    }
    if (!Is(Word::As) && !IsName()) Unexpected(); // a derived table needs a name
    SourceAlias(*source);
    return source;
}

// Hints may stand before the alias, right after it, or after the column names, so they are tried
// at each place: t WITH (NOLOCK) a, t a (NOLOCK), t a WITH (NOLOCK).
void Parser::SourceAlias(TableSource& source)
{
    Hints();
    if (Is(Word::TableSample)) Refuse("TABLESAMPLE");
    const bool as = Take(Word::As);
    if (IsName()) {
        source.alias = Name();
        // The same question as after a table name: a (NOLOCK) is a hint, a (x, y) renames the
        // columns.
        if (Is("(") && !Hints()) source.columnAliases = NameList();
    } else if (as) {
        Unexpected();
    }
    Hints();
    if (Is(Word::Pivot) || Is(Word::Unpivot)) Refuse(WordText(Now().word));
}

// WITH (NOLOCK), or the old form without WITH: read over, since one writer at a time is all there is.
bool Parser::Hints()
{
    constexpr std::string_view kHints[] = {"NOLOCK", "READUNCOMMITTED", "UPDLOCK", "ROWLOCK", "HOLDLOCK", "TABLOCK", "TABLOCKX", "READPAST",
        "READCOMMITTED", "READCOMMITTEDLOCK", "REPEATABLEREAD", "SERIALIZABLE", "PAGLOCK", "XLOCK", "NOWAIT", "NOEXPAND", "INDEX",
        "FORCESEEK", "FORCESCAN", "FASTFIRSTROW", "SNAPSHOT", "KEEPIDENTITY"};
    // Nothing is consumed unless the result is true, because the callers go on to read the same
    // parenthesis as arguments or column names.
    const bool with = Is(Word::With);
    const size_t open = with ? 1 : 0;
    if (!IsSymbol(Ahead(open), "(")) return false;
    const ParserToken& first = Ahead(open + 1);
    bool known = false;
    for (std::string_view hint : kHints) known = known || IsPlain(first, hint);
    if (!known) return false;
    // Without WITH the hint could be the start of an argument. A comma or ")" must follow it, so
    // f(snapshot + 1) remains a function call.
    if (!with && !IsSymbol(Ahead(open + 2), ")") && !IsSymbol(Ahead(open + 2), ",")) return false;
    // Steps over WITH if there is one, so that SkipParentheses() starts on the "(".
    at_ += open;
    SkipParentheses();
    return true;
}

// Reads (1, 2), (3, DEFAULT). The lengths of the rows are not compared here.
std::vector<std::vector<ExprPtr>> Parser::Rows()
{
    std::vector<std::vector<ExprPtr>> rows;
    do {
        std::vector<ExprPtr> row;
        Expect("(");
        do row.push_back(Is(Word::Default) ? (++at_, Make<DefaultExpr>(LastEnd())) : Value());
        while (Take(","));
        Expect(")");
        rows.push_back(std::move(row));
    } while (Take(","));
    return rows;
}

// OPTION (..) is read over and leaves nothing in the tree. If it is absent, nothing is consumed.
void Parser::OptionClause()
{
    if (Take(Word::Option)) SkipParentheses();
}

} // namespace sql
