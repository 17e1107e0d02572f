/*
 * Cuts a statement into clauses by walking over it once, without building a syntax tree. At each
 * place the constructor asks KeywordAt() whether a keyword ends the current clause; if not,
 * SkipNested() jumps over texts, quoted names, comments and parentheses, so keywords inside them
 * are not seen. The stretches are then cut from the last clause back to the first, and SplitTop()
 * takes the TOP part out of the SELECT clause. The free functions at the end rewrite whole
 * statements.
 */
#include "core/select_parser.h"
#include <array>

namespace {

constexpr QLatin1StringView kParseMarker("/*BEGIN_PARSE*/");

bool IsBlank(QChar c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; }

// The place behind what must not be looked into: a text, a quoted or bracketed name, a comment, parentheses. `at` itself when
// none of these begins there.
qsizetype SkipNested(const QString& text, qsizetype at);

// `at` stands on the opening character. In 'it''s' the doubled apostrophe is passed over and the
// result is the place behind the last one; without a closing character it is the end of the text.
qsizetype SkipQuoted(const QString& text, qsizetype at, QChar end)
{
    for (++at; at < text.size(); ++at)
        if (text[at] == end) {
            if (at + 1 >= text.size() || text[at + 1] != end) return at + 1;
            ++at; // doubled: stands for itself
        }
    return text.size();
}

// Block comments nest, as in Transact-SQL: the depth goes up at each opening and down at each
// closing, and the comment ends where it is back at 0. A line comment ends before its line break,
// an unclosed block at the end of the text.
qsizetype SkipComment(const QString& text, qsizetype at)
{
    if (text.mid(at, 2) == u"--") {
        while (at < text.size() && text[at] != '\r' && text[at] != '\n') ++at;
        return at;
    }
    int depth = 0;
    while (at < text.size()) {
        const auto two = QStringView(text).mid(at, 2);
        if (two == u"/*") ++depth;
        if (two == u"*/") --depth;
        at += two == u"/*" || two == u"*/" ? 2 : 1;
        if (depth == 0) break;
    }
    return at;
}

bool CommentBegins(const QString& text, qsizetype at)
{
    const auto two = QStringView(text).mid(at, 2);
    return two == u"--" || two == u"/*";
}

qsizetype SkipNested(const QString& text, qsizetype at)
{
    const QChar c = text[at];
    if (c == '\'' || c == '"') return SkipQuoted(text, at, c);
    if (c == '[') return SkipQuoted(text, at, ']');
    if (CommentBegins(text, at)) return SkipComment(text, at);
    if (c != '(') return at;
    // A closing parenthesis inside a text or comment must not count, so the content is skipped by
    // the same rules, inner parentheses included.
    ++at;
    while (at < text.size() && text[at] != ')') {
        const qsizetype next = SkipNested(text, at);
        at = next == at ? at + 1 : next;
    }
    return qMin(at + 1, text.size());
}

qsizetype SkipBlanks(const QString& text, qsizetype at)
{
    while (at < text.size())
        if (IsBlank(text[at]))
            ++at;
        else if (CommentBegins(text, at))
            at = SkipComment(text, at);
        else
            break;
    return at;
}

// The place behind the word when it stands there as a whole, else -1.
qsizetype MatchWord(const QString& text, qsizetype at, QStringView word)
{
    if (QStringView(text).mid(at, word.size()).compare(word, Qt::CaseInsensitive) != 0) return -1;
    // The neighbours decide whether the word is whole: FROM counts in ")FROM[t]", but not in
    // "DATEFROM" or "t.FROM".
    if (at > 0 && !QStringView(u"\t\n\r \")*/]'").contains(text[at - 1])) return -1;
    const qsizetype end = at + word.size();
    return end == text.size() || QStringView(u"\t\n\r \"(*-/['").contains(text[end]) ? end : -1;
}

// The order is that of the clauses in a statement; the constructor needs it when it cuts
// backwards.
enum Clause { kStart, kSelect, kFrom, kWhere, kGroupBy, kOrderBy, kTail, kClauses };

struct ClauseKeyword {
    QStringView word;
    QStringView second; // "BY"
    Clause begins;
    unsigned endsClauses; // bits of the clauses that it ends
};
constexpr unsigned In(std::initializer_list<Clause> clauses)
{
    unsigned bits = 0;
    for (Clause c : clauses) bits |= 1u << c;
    return bits;
}
constexpr unsigned kBeforeTail = In({kSelect, kFrom, kWhere, kGroupBy, kOrderBy});
// A keyword counts only in the clauses it can end. After UNION a second SELECT stays in the clause
// before it, since SELECT ends kStart alone. HAVING without GROUP BY begins the WHERE part; behind
// GROUP BY it stays in that clause.
constexpr ClauseKeyword kKeywords[] = {
    {u"SELECT", {}, kSelect, In({kStart})},
    {u"FROM", {}, kFrom, In({kSelect})},
    {u"WHERE", {}, kWhere, In({kFrom})},
    {u"HAVING", {}, kWhere, In({kFrom})},
    {u"GROUP", u"BY", kGroupBy, In({kFrom, kWhere})},
    {u"ORDER", u"BY", kOrderBy, In({kFrom, kWhere, kGroupBy})},
    {u"COMPUTE", {}, kTail, kBeforeTail & ~In({kSelect})},
    {u"FOR", {}, kTail, kBeforeTail},
    {u"OPTION", {}, kTail, kBeforeTail},
};

// The keyword that ends the clause at this place; `behind` is the place after it.
const ClauseKeyword* KeywordAt(const QString& text, qsizetype at, Clause clause, qsizetype& behind)
{
    for (const ClauseKeyword& keyword : kKeywords) {
        if (!(keyword.endsClauses & 1u << clause)) continue;
        behind = MatchWord(text, at, keyword.word);
        if (behind > 0 && !keyword.second.isEmpty()) behind = MatchWord(text, SkipBlanks(text, behind), keyword.second);
        if (behind > 0) return &keyword;
    }
    return nullptr;
}

qsizetype ParseStart(const QString& text)
{
    // An odd number of apostrophes before the marker means that it stands inside a text; then
    // parsing starts at 0.
    const qsizetype marker = text.indexOf(kParseMarker);
    return marker >= 0 && text.left(marker).count('\'') % 2 == 0 ? marker + kParseMarker.size() : 0;
}

}

TfwSelectParser::TfwSelectParser(const QString& text)
{
    const qsizetype start = ParseStart(text);
    const qsizetype firstWord = SkipBlanks(text, start);
    isSelect_ = MatchWord(text, firstWord, u"SELECT") > 0 || MatchWord(text, firstWord, u"WITH") > 0;
    if (!isSelect_) {
        prefix_ = text;
        return;
    }

    std::array<qsizetype, kClauses> begins;
    begins.fill(-1);
    Clause clause = kStart;
    qsizetype orderList = 0;
    // A WITH needs no care of its own: its inner SELECT stands in parentheses and is skipped, so
    // the first SELECT outside them begins the clause.
    for (qsizetype at = start; at < text.size() && clause != kTail;) {
        qsizetype behind = 0;
        if (const ClauseKeyword* keyword = KeywordAt(text, at, clause, behind)) {
            clause = keyword->begins;
            begins[clause] = at;
            if (clause == kOrderBy) orderList = behind;
            at = behind;
        } else {
            const qsizetype next = SkipNested(text, at);
            at = next == at ? at + 1 : next;
        }
    }
    if (clause == kStart) { // a WITH before something else
        isSelect_ = false;
        prefix_ = text;
        return;
    }

    qsizetype end = text.size();
    QString* const parts[kClauses] = {nullptr, &select_, &from_, &where_, &groupBy_, &orderBy_, &tail_};
    // Each clause reaches to the beginning of the next one present. In "SELECT a FROM t ORDER BY
    // a" the beginnings are 0, 9 and 16, so ORDER BY gets 16 to 26, FROM 9 to 16 and SELECT 0 to
    // 9.
    for (int part = kTail; part > kStart; --part) {
        if (begins[part] < 0) continue;
        *parts[part] = text.mid(begins[part], end - begins[part]);
        if (part == kOrderBy) orderByList_ = text.mid(orderList, end - orderList);
        end = begins[part];
    }
    prefix_ = text.left(end);
    SplitTop();
}

// "SELECT DISTINCT TOP 10 a" gives the top "TOP 10 " and keeps DISTINCT in selectWithoutTop_.
// Without TOP, selectWithoutTop_ is the whole clause and top_ stays empty.
void TfwSelectParser::SplitTop()
{
    selectWithoutTop_ = select_;
    qsizetype at = SkipBlanks(select_, 6); // behind SELECT
    for (QStringView word : {u"DISTINCT", u"ALL"})
        if (const qsizetype behind = MatchWord(select_, at, word); behind > 0) at = SkipBlanks(select_, behind);
    const qsizetype top = at;
    at = MatchWord(select_, top, u"TOP");
    if (at < 0) return;

    at = SkipBlanks(select_, at);
    if (at < select_.size() && select_[at] == '(')
        at = SkipNested(select_, at);
    else
        while (at < select_.size() && (select_[at].isLetterOrNumber() || select_[at] == '@' || select_[at] == '_')) ++at;
    if (const qsizetype percent = MatchWord(select_, SkipBlanks(select_, at), u"PERCENT"); percent > 0) at = percent;
    if (const qsizetype with = MatchWord(select_, SkipBlanks(select_, at), u"WITH"); with > 0)
        if (const qsizetype ties = MatchWord(select_, SkipBlanks(select_, with), u"TIES"); ties > 0) at = ties;

    top_ = select_.mid(top, at - top) + ' ';
    selectWithoutTop_ = select_.left(top) + (at < select_.size() && IsBlank(select_[at]) ? QString() : QString(' ')) + select_.mid(at);
}

QStringList TfwSelectParser::SplitList(const QString& list)
{
    QStringList parts;
    qsizetype begin = 0;
    for (qsizetype at = 0; at < list.size();) {
        if (list[at] == ',') {
            parts.append(list.mid(begin, at - begin).trimmed());
            begin = at + 1;
        }
        const qsizetype next = SkipNested(list, at);
        at = next == at ? at + 1 : next;
    }
    // An empty part between two commas is kept, one behind the last comma is not: "a,,b," gives a,
    // an empty part and b.
    if (const QString last = list.mid(begin).trimmed(); !last.isEmpty()) parts.append(last);
    return parts;
}

QString TfwSelectParser::GetWhereCondition() const
{
    const QString where = where_.trimmed();
    // 6 and 5 are the lengths of HAVING and WHERE. An empty clause gives an empty condition.
    return where.mid(where.startsWith(u"HAVING", Qt::CaseInsensitive) ? 6 : 5).trimmed();
}

QString GetSQLWithoutOrderBy(const QString& select)
{
    const TfwSelectParser parts(select);
    if (!parts.IsSelect()) return select;
    QStringList clauses;
    for (const QString& clause :
        {parts.GetPrefix(), parts.GetSelect(), parts.GetFrom(), parts.GetWhere(), parts.GetGroupBy(), parts.GetTail()})
        if (!clause.trimmed().isEmpty()) clauses.append(clause.trimmed());
    return clauses.join(' ');
}

QString ParametersToMacros(const QString& sql)
{
    const auto isNameChar = [&](qsizetype at) { return at >= 0 && at < sql.size() && (sql[at].isLetterOrNumber() || sql[at] == '_'); };
    QString text;
    for (qsizetype at = 0, next = 0; at < sql.size(); at = next) {
        // Parentheses are entered, not skipped, since parameters inside them count too: "f(:id)"
        // becomes "f(#id#)".
        next = sql[at] == '(' ? at + 1 : std::max(at + 1, SkipNested(sql, at));
        // A colon before a digit, behind a name or beside another colon begins no parameter, so
        // "a::b" stays.
        const bool isParameter = sql[at] == ':' && isNameChar(next) && !sql[next].isDigit() && !isNameChar(at - 1) && !text.endsWith(':');
        while (isParameter && isNameChar(next)) ++next;
        text += isParameter ? '#' + sql.mid(at + 1, next - at - 1) + '#' : sql.mid(at, next - at);
    }
    return text;
}

QString ConvertSQLToMSSQL(const QString& sql)
{
    static constexpr const char* kReplacements[][2] = {
        {"NVL", "ISNULL"}, {"SYSDATE", "GETDATE()"}, {"||", "+"}, {"LENGTH", "LEN"}, {"FROM DUAL", ""}};
    QString text = sql;
    // The replacements run in turn, each on the result of the one before: "nvl(a,0)||b" becomes
    // "ISNULL(a,0)+b".
    for (const auto& [from, to] : kReplacements) text.replace(QLatin1StringView(from), QLatin1StringView(to), Qt::CaseInsensitive);
    return text;
}
