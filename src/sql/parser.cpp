// Tokens, names and types of the parser, and its public functions.
#include "sql/parser.h"
#include "sql/names.h"
#include "sql/parser_impl.h"
#include <algorithm>
#include <charconv>

namespace sql {

std::string ObjectName::Text() const
{
    // An empty schema keeps its point when there is a database: "db" and "t" give "db..t".
    std::string text = database.empty() ? std::string() : database + '.';
    if (!schema.empty() || !database.empty()) text += schema + '.';
    return text + name;
}

Parser::Parser(std::string_view source, const std::vector<std::string>& variables)
    : batch_(std::make_shared<Batch>())
{
    // Tokens are views into text, so the batch takes its own copy first and the lexer reads that
    // copy. It must not change while tokens are in use.
    batch_->source = source;
    // The caller's variables are numbered first, in their order, and count as declared: declaring
    // one again in the text raises kVariableExists.
    for (const std::string& variable : variables) declared_.insert(VariableIndex(variable));
    Lexer lexer(batch_->source);
    int slot = 0;
    do {
        ParserToken token{lexer.Next()};
        // Only unquoted words are looked up, so [select] remains a name.
        if (token.kind == TokenKind::Word) token.word = FindWord(token.text);
        // Slots count the literals in text order, just as NormalisedText::literals does; a literal
        // skipped here would shift all later ones.
        if (IsLiteral(token.kind)) token.slot = slot++;
        tokens_.push_back(token);
    } while (tokens_.back().kind != TokenKind::End);
}

std::shared_ptr<const Batch> Parser::Run()
{
    while (!AtEnd()) AddStatement(batch_->statements);
    return batch_;
}

std::shared_ptr<const Batch> Parser::RunExpression(bool condition)
{
    // The expression is wrapped in a RETURN statement, so that callers get an ordinary Batch with
    // one statement. Anything left behind the expression is an error.
    auto statement = Make<ReturnStatement>(0);
    statement->value = condition ? ComputedCondition() : ComputedValue();
    if (!AtEnd()) Unexpected();
    statement->end = LastEnd();
    batch_->statements.push_back(std::move(statement));
    return batch_;
}

bool Parser::IsSymbol(const ParserToken& token, std::string_view symbol) { return token.kind == TokenKind::Symbol && token.text == symbol; }

bool Parser::IsPlain(const ParserToken& token, std::string_view word)
{
    // A quoted name never matches, so [max] is not taken for the word max.
    return token.kind == TokenKind::Word && token.text.size() == word.size() && SameName(token.text, word);
}

bool Parser::Take(Word word)
{
    if (!Is(word)) return false;
    ++at_;
    return true;
}

bool Parser::Take(std::string_view symbol)
{
    if (!Is(symbol)) return false;
    ++at_;
    return true;
}

bool Parser::TakePlain(std::string_view word)
{
    if (!IsPlain(word)) return false;
    ++at_;
    return true;
}

bool Parser::TakeAnyPlain(std::initializer_list<std::string_view> words)
{
    // Stops at the first match, so at most one word is consumed.
    return std::any_of(words.begin(), words.end(), [this](std::string_view word) { return TakePlain(word); });
}

void Parser::Expect(Word word)
{
    if (!Take(word)) Unexpected();
}

void Parser::Expect(std::string_view symbol)
{
    if (!Take(symbol)) Unexpected();
}

void Parser::ExpectPlain(std::string_view word)
{
    if (!TakePlain(word)) Unexpected();
}

void Parser::Unexpected(const ParserToken& token) const
{
    // At the end of the text the last word says more than nothing.
    const ParserToken& shown = token.kind == TokenKind::End && tokens_.size() > 1 ? tokens_[tokens_.size() - 2] : token;
    const std::string_view source = batch_->source;
    // Only the text before the token is searched. With the last line break at 6 and the token at
    // 10, the line starts at 7 and the token is character 4.
    const size_t lineStart = source.substr(0, token.offset).rfind('\n') + 1; // npos + 1 = 0
    const int line = LineOf(source, token.offset);
    const std::string place = "řádek " + std::to_string(line) + ", znak " + std::to_string(token.offset - lineStart + 1);
    SqlError error = MakeError(kSyntaxError, {TextOf(shown), place});
    throw error.AtLine(line);
}

void Parser::FailAt(const ParserToken& token, ErrorNumber number, std::initializer_list<std::string_view> details) const
{
    throw MakeError(number, details).AtLine(LineOf(batch_->source, token.offset));
}

std::string Parser::TextSince(size_t firstToken) const
{
    const uint32_t start = tokens_[firstToken].offset;
    return batch_->source.substr(start, LastEnd() - start);
}

void Parser::SkipParentheses()
{
    Expect("(");
    // The step to the next token comes after the count, so the closing parenthesis is consumed
    // too. For "(a (b) c)" the depth goes 1, 2, 1, 0. Without the check for the end, an unclosed
    // parenthesis would run past the last token.
    for (int depth = 1; depth > 0; ++at_) {
        if (AtEnd()) Unexpected();
        depth += Is("(") - Is(")");
    }
}

std::string Parser::Name()
{
    if (!IsName()) Unexpected();
    const ParserToken& token = tokens_[at_++];
    std::string name(token.text);
    if (token.kind == TokenKind::QuotedName) {
        // The closing mark is read back from the source, as the token's text lacks it: with ] the
        // inside a]]b means a]b, with " only doubled quotes shrink.
        name = Undouble(token.text, batch_->source[token.end - 1]);
        // A quoted name such as [#x#] is taken for a macro that nobody filled in; [#t] and [##]
        // pass.
        if (name.size() > 2 && name.front() == '#' && name.back() == '#') Fail(kUnreplacedMacro, {name});
    }
    return name;
}

std::vector<std::string> Parser::NameList()
{
    std::vector<std::string> names;
    Expect("(");
    do names.push_back(Name());
    while (Take(","));
    Expect(")");
    return names;
}

void Parser::KeyList(std::vector<std::string>& names, std::vector<bool>& descending)
{
    Expect("(");
    do {
        names.push_back(Name());
        // ASC is consumed and gives false, DESC gives true, neither gives false. Both lists grow
        // together, so one index serves for name and direction.
        descending.push_back(!Take(Word::Asc) && Take(Word::Desc));
    } while (Take(","));
    Expect(")");
}

ObjectName Parser::FromParts(std::vector<std::string> parts, uint32_t offset) const
{
    if (parts.size() > 3) Refuse("linked server");
    ObjectName name;
    name.offset = offset;
    // Parts are assigned from the right: {t} is a name, {s, t} adds the schema, {db, s, t} the
    // database.
    name.name = std::move(parts.back());
    if (parts.size() > 1) name.schema = std::move(parts[parts.size() - 2]);
    if (parts.size() > 2) name.database = std::move(parts[0]);
    return name;
}

ObjectName Parser::Object()
{
    const uint32_t offset = Now().offset;
    // A second point directly after the first stands for an empty part and is left for the loop to
    // take: "db..t" gives "db", "" and "t".
    std::vector<std::string> parts{Name()};
    while (Take(".")) parts.push_back(Is(".") ? std::string() : Name());
    return FromParts(std::move(parts), offset);
}

// The table that a statement makes. Servers look at all statements of a batch first, and then know a #t that was made twice.
ObjectName Parser::NewTable()
{
    const ParserToken& token = Now();
    ObjectName name = Object();
    // Names are folded first, so #T and #t clash. The token was kept from before Object moved on,
    // so the error points to the name.
    if (name.IsTemporary() && !created_.insert(FoldName(name.name)).second) FailAt(token, kTemporaryTwice, {name.name});
    return name;
}

ObjectName Parser::ObjectOrVariable()
{
    if (Now().kind != TokenKind::Variable) return Object();
    ObjectName name;
    name.offset = Now().offset;
    // Takes the spelling of the variable's first mention in the batch, which may differ in letter
    // case from the one here.
    name.name = batch_->variables[Variable()];
    return name;
}

int Parser::Variable()
{
    // @@names are refused here, so they never get a number among the variables.
    if (Now().kind != TokenKind::Variable || Now().text.substr(0, 2) == "@@") Unexpected();
    return VariableIndex(tokens_[at_++].text);
}

// A variable where it is declared.
int Parser::NewVariable()
{
    const ParserToken& token = Now();
    const int variable = Variable();
    if (!declared_.insert(variable).second) FailAt(token, kVariableExists, {token.text});
    return variable;
}

int Parser::VariableIndex(std::string_view name)
{
    // The index stands for the variable from here on. foldedVariables_ and batch_->variables must
    // grow together: @Id and then @ID both give the same index, and the batch keeps "@Id".
    const std::string folded = FoldName(name);
    const auto found = std::find(foldedVariables_.begin(), foldedVariables_.end(), folded);
    if (found != foldedVariables_.end()) return static_cast<int>(found - foldedVariables_.begin());
    foldedVariables_.push_back(folded);
    batch_->variables.emplace_back(name);
    return static_cast<int>(foldedVariables_.size()) - 1;
}

int Parser::Cursor()
{
    if (IsPlain("GLOBAL") && Ahead(1).kind == TokenKind::Word) ++at_;
    // A cursor variable keeps its @ and is listed among the cursors, not the variables, so @c and
    // c are two cursors.
    const std::string name = Now().kind == TokenKind::Variable ? std::string(tokens_[at_++].text) : Name();
    auto& cursors = batch_->cursors;
    const auto found = std::find_if(cursors.begin(), cursors.end(), [&](const std::string& cursor) { return SameName(cursor, name); });
    if (found != cursors.end()) return static_cast<int>(found - cursors.begin());
    cursors.push_back(name);
    return static_cast<int>(cursors.size()) - 1;
}

std::string Parser::FixedText()
{
    const ParserToken& token = Now();
    if (token.kind != TokenKind::Text && token.kind != TokenKind::NText) Unexpected();
    // The value becomes part of the tree, yet the statement key does not contain it. The slot and
    // raw text are recorded because texts with equal keys may differ here and then need different
    // trees.
    batch_->fixedLiterals.push_back({token.slot, std::string(token.text)});
    ++at_;
    return ReadLiteral(token).value.Text();
}

int64_t Parser::FixedInteger()
{
    const bool negative = Take("-");
    const ParserToken& token = Now();
    int64_t value = 0;
    if (token.kind != TokenKind::Integer) Unexpected();
    // Digits beyond 64 bits are refused. The sign is applied later to a value that is never
    // negative, so the negation cannot overflow.
    if (std::from_chars(token.text.data(), token.text.data() + token.text.size(), value).ec != std::errc()) Unexpected();
    batch_->fixedLiterals.push_back({token.slot, std::string(token.text)});
    ++at_;
    return negative ? -value : value;
}

SqlType Parser::Type(bool inCast)
{
    constexpr std::string_view kMissingTypes[] = {
        "xml", "sql_variant", "hierarchyid", "geography", "geometry", "timestamp", "rowversion", "datetimeoffset"};
    constexpr int kRealDigits = 24; // float(24) and less is real

    // A copy of the first token, so that errors found after the name and its numbers still point
    // to where the type begins.
    const ParserToken first = Now();
    std::string name;
    if (Take(Word::Double)) {
        ExpectPlain("precision");
        name = "float";
    } else {
        const bool national = Take(Word::National);
        if (Take(Word::Cursor)) return {Kind::Cursor};
        // "national varchar" becomes "nvarchar" and is then looked up like any other type name.
        name = (national ? "n" : "") + Name();
        if (Take(".")) name = Name(); // sys.varchar
    }
    for (std::string_view missing : kMissingTypes) {
        // Refused by name before the lookup, so a known but unsupported type is not reported as an
        // unknown one.
        if (SameName(missing, name)) Refuse(missing);
    }
    SqlType type = TypeByName(name);
    if (type.kind == Kind::Null || type.kind == Kind::Table) FailAt(first, kUnknownType, {name});
    // A length of 1 from TypeByName marks the types that take a length. It has to be read before
    // the cast default below replaces it.
    const bool hasLength = type.length == 1;
    if (hasLength && TakePlain("varying"))
        type = TypeByName(type.kind == Kind::Binary ? "varbinary" : type.kind == Kind::NChar ? "nvarchar" : "varchar");
    // In a cast, a type without a written length gets the conversion default instead of 1; a
    // length in parentheses still overrides it.
    if (hasLength && inCast) type.length = kDefaultConvertLength;
    if (!Take("(")) return type;

    if (hasLength) {
        type.length = TakePlain("max") ? kMaxLength : static_cast<int>(FixedInteger());
        if (type.length == 0) Unexpected(first);
    } else if (type.kind == Kind::Decimal) {
        type.precision = static_cast<int>(FixedInteger());
        type.scale = Take(",") ? static_cast<int>(FixedInteger()) : 0;
        // decimal(10) has scale 0; decimal(5, 6) is refused because the scale exceeds the
        // precision.
        if (type.precision < 1 || type.precision > 38 || type.scale < 0 || type.scale > type.precision) Unexpected(first);
    } else if (type.kind == Kind::Float) {
        // float(24) becomes real, float(25) stays float.
        if (FixedInteger() <= kRealDigits) type.kind = Kind::Real;
    } else if (IsDate(type)) {
        FixedInteger(); // digits of a second: always three here
    } else {
        Unexpected();
    }
    Expect(")");
    return type;
}

namespace {

template <typename F> std::shared_ptr<const Batch> ParseWith(std::string_view source, const std::vector<std::string>& variables, F run)
{
    try {
        // Constructed inside the try, because the constructor already cuts all tokens and an
        // unclosed quote raises there. The handler adds the statement's text to the error and
        // throws the same object on.
        Parser parser(source, variables);
        return run(parser);
    } catch (SqlError& error) {
        error.InStatement(source);
        throw;
    }
}

}

std::shared_ptr<const Batch> ParseBatch(std::string_view source, const std::vector<std::string>& variables)
{
    return ParseWith(source, variables, [](Parser& parser) { return parser.Run(); });
}

std::shared_ptr<const Batch> ParseExpression(std::string_view source)
{
    return ParseWith(source, {}, [](Parser& parser) { return parser.RunExpression(false); });
}

std::shared_ptr<const Batch> ParseCondition(std::string_view source)
{
    return ParseWith(source, {}, [](Parser& parser) { return parser.RunExpression(true); });
}

std::vector<std::string> SplitBatches(std::string_view script)
{
    constexpr std::string_view kBlanks = " \t\r";
    std::vector<std::string> batches;
    std::string batch;
    const auto finish = [&] {
        // Batches of nothing but blanks are dropped, so GO twice in a row or at the start makes no
        // empty batch.
        if (batch.find_first_not_of(" \t\r\n") != std::string::npos) batches.push_back(batch);
        batch.clear();
    };
    while (!script.empty()) {
        // The end lies behind the line break, or at the end of the script if there is none. It is
        // at least 1, so each round shortens the script.
        const size_t end = std::min(script.find('\n'), script.size() - 1) + 1;
        std::string_view word = script.substr(0, end - (script[end - 1] == '\n'));
        word.remove_prefix(std::min(word.find_first_not_of(kBlanks), word.size()));
        // For a blank line the search finds nothing, and npos + 1 = 0 leaves an empty word.
        word = word.substr(0, word.find_last_not_of(kBlanks) + 1);
        // The whole trimmed line has to be GO, in any letter case; "GO 5" stays in the batch as
        // text.
        if (SameName(word, "GO")) {
            finish();
        } else {
            // The line is added with its line break, so line numbers within the batch count from
            // the line after the last GO.
            batch += script.substr(0, end);
        }
        script.remove_prefix(end);
    }
    // The last batch needs no GO behind it.
    finish();
    return batches;
}

} // namespace sql
