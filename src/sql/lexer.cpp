#include "sql/lexer.h"
#include "sql/error.h"
#include <algorithm>
#include <array>
#include <cctype>
#include <charconv>

namespace sql {

namespace {

enum CharClass : uint8_t { kBlank = 1, kDigit = 2, kWordStart = 4, kWordPart = 8 };

constexpr std::array<uint8_t, 256> MakeClasses()
{
    std::array<uint8_t, 256> classes{};
    for (int c = 0; c <= ' '; ++c) classes[c] = kBlank;
    for (int c = '0'; c <= '9'; ++c) classes[c] = kDigit | kWordPart;
    for (int c = 'a'; c <= 'z'; ++c) classes[c] = classes[c - 32] = kWordStart | kWordPart;
    for (int c = 0x80; c < 256; ++c) classes[c] = kWordStart | kWordPart;
    classes['_'] = classes['#'] = kWordStart | kWordPart;
    classes['@'] = classes['$'] = kWordPart;
    return classes;
}
constexpr auto kClasses = MakeClasses();

bool Is(char c, uint8_t charClass) { return kClasses[static_cast<unsigned char>(c)] & charClass; }

// The place behind all characters of that class.
uint32_t EndOf(std::string_view text, uint32_t at, uint8_t charClass)
{
    while (at < text.size() && Is(text[at], charClass)) ++at;
    return at;
}

// What ends a symbol of two characters, by its first one.
std::string_view SecondCharacters(char first)
{
    switch (first) {
    case '<': return "=>";
    case '>':
    case '+':
    case '-':
    case '*':
    case '/':
    case '%':
    case '&':
    case '|':
    case '^': return "=";
    case '!': return "=<>";
    case ':': return ":";
    default: return {};
    }
}

constexpr int kLongestShortText = 8000; // beyond it a literal is VARCHAR(MAX)

LiteralValue TextLiteral(const Token& token)
{
    Value value(Undouble(token.text, '\''));
    const std::string& text = value.Text();
    const auto length = std::count_if(text.begin(), text.end(), [](char c) { return (c & 0xC0) != 0x80; });
    const Kind kind = token.kind == TokenKind::NText ? Kind::NVarChar : Kind::VarChar;
    const int typeLength = length > kLongestShortText ? kMaxLength : std::max<int>(1, static_cast<int>(length));
    return {std::move(value), {kind, typeLength}};
}

LiteralValue HexLiteral(std::string_view digits)
{
    std::string bytes;
    size_t at = 0;
    const auto add = [&](size_t count) {
        unsigned byte = 0;
        std::from_chars(digits.data() + at, digits.data() + at + count, byte, 16);
        bytes += static_cast<char>(byte);
        at += count;
    };
    if (digits.size() % 2) add(1);
    while (at < digits.size()) add(2);
    const int length = std::max<int>(1, static_cast<int>(bytes.size()));
    return {Value(Blob{std::move(bytes)}), {Kind::VarBinary, length}};
}

double ReadDouble(std::string_view text)
{
    double value = 0;
    std::from_chars(text.data(), text.data() + text.size(), value);
    return value;
}

SqlType DecimalType(std::string_view text)
{
    const size_t point = std::min(text.find('.'), text.size());
    size_t whole = 0; // digits before the point, without leading zeros
    for (size_t i = 0; i < point; ++i) {
        if (whole || text[i] != '0') ++whole;
    }
    const int scale = point < text.size() ? static_cast<int>(text.size() - point - 1) : 0;
    return {Kind::Decimal, 0, std::max(1, static_cast<int>(whole) + scale), scale};
}

LiteralValue IntegerLiteral(std::string_view text)
{
    int64_t value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc()) return {Value(ReadDouble(text)), DecimalType(text)};
    return {Value(value), {value > INT32_MAX ? Kind::BigInt : Kind::Int}};
}

// Literals of one mark are interchangeable in a tree: the mark holds all of the type but a text's length.
void AppendMark(const Token& token, std::string& key)
{
    constexpr size_t kSurelyInt = 9; // digits
    key += static_cast<char>(1 + static_cast<int>(token.kind) - static_cast<int>(TokenKind::Integer));
    if (token.kind == TokenKind::Integer && token.text.size() <= kSurelyInt) return;
    if (token.kind != TokenKind::Integer && token.kind != TokenKind::Decimal) return;
    const SqlType type = token.kind == TokenKind::Decimal ? DecimalType(token.text) : IntegerLiteral(token.text).type;
    key += static_cast<char>(' ' + static_cast<int>(type.kind));
    key += static_cast<char>(' ' + std::min(type.precision, 90));
    key += static_cast<char>(' ' + std::min(type.scale, 90));
}

}

void Lexer::SkipBlanks()
{
    const uint32_t size = static_cast<uint32_t>(source_.size());
    while (at_ < size) {
        if (Is(source_[at_], kBlank)) {
            ++at_;
        } else if (source_[at_] != '-' && source_[at_] != '/') {
            return;
        } else if (source_.compare(at_, 2, "--") == 0) {
            at_ = static_cast<uint32_t>(std::min(source_.find('\n', at_), source_.size()));
        } else if (source_.compare(at_, 2, "/*") == 0) {
            int depth = 0; // comments nest
            do {
                const bool opens = source_.compare(at_, 2, "/*") == 0;
                const bool closes = source_.compare(at_, 2, "*/") == 0;
                depth += opens - closes;
                at_ += opens || closes ? 2 : 1;
            } while (depth > 0 && at_ < size);
            if (depth > 0) Fail(kUnclosedQuote, {"*/"});
        } else {
            return;
        }
    }
}

Token Lexer::Quoted(TokenKind kind, char close, uint32_t start)
{
    const uint32_t first = at_;
    for (;;) {
        const size_t found = source_.find(close, at_);
        if (found == std::string_view::npos) {
            SqlError error = MakeError(kUnclosedQuote, {source_.substr(start, 40)});
            throw error.AtLine(LineOf(source_, start));
        }
        at_ = static_cast<uint32_t>(found) + 1;
        if (at_ < source_.size() && source_[at_] == close) {
            ++at_;
            continue;
        }
        return {kind, source_.substr(first, found - first), start, at_};
    }
}

Token Lexer::Number(uint32_t start)
{
    const auto digits = [&] { at_ = EndOf(source_, at_, kDigit); };
    const auto at = [&](uint32_t i) { return i < source_.size() ? source_[i] : '\0'; };
    TokenKind kind = TokenKind::Integer;
    if (at(at_) == '0' && (at(at_ + 1) | 32) == 'x') {
        at_ += 2;
        while (std::isxdigit(static_cast<unsigned char>(at(at_)))) ++at_;
        return {TokenKind::Hex, source_.substr(start + 2, at_ - start - 2), start, at_};
    }
    digits();
    if (at(at_) == '.') {
        kind = TokenKind::Decimal;
        ++at_;
        digits();
    }
    if ((at(at_) | 32) == 'e') {
        const uint32_t sign = at(at_ + 1) == '+' || at(at_ + 1) == '-';
        if (Is(at(at_ + 1 + sign), kDigit)) {
            kind = TokenKind::Float;
            at_ += 1 + sign;
            digits();
        }
    }
    return {kind, source_.substr(start, at_ - start), start, at_};
}

std::string Undouble(std::string_view text, char mark)
{
    std::string out;
    out.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        out += text[i];
        if (text[i] == mark) ++i;
    }
    return out;
}

Token Lexer::Next()
{
    const uint32_t size = static_cast<uint32_t>(source_.size());
    at_ = EndOf(source_, at_, kBlank);
    if (at_ < size && (source_[at_] == '-' || source_[at_] == '/')) SkipBlanks();
    const uint32_t start = at_;
    if (start >= size) return {TokenKind::End, {}, size, size};
    const char c = source_[start];
    const char next = start + 1 < size ? source_[start + 1] : '\0';

    const bool isNText = next == '\'' && (c | 32) == 'n';
    if ((Is(c, kWordStart) || c == '@') && !isNText) {
        at_ = EndOf(source_, start + 1, kWordPart);
        const std::string_view text = source_.substr(start, at_ - start);
        if (c == '#' && text.size() > 2 && text.back() == '#') Fail(kUnreplacedMacro, {text});
        return {c == '@' ? TokenKind::Variable : TokenKind::Word, text, start, at_};
    }
    if (c == '\'') return ++at_, Quoted(TokenKind::Text, '\'', start);
    if (isNText) return at_ += 2, Quoted(TokenKind::NText, '\'', start);
    if (c == '[') return ++at_, Quoted(TokenKind::QuotedName, ']', start);
    if (c == '"') return ++at_, Quoted(TokenKind::QuotedName, '"', start);
    if (Is(c, kDigit) || (c == '.' && Is(next, kDigit))) return Number(start);
    if (c == '$' && (Is(next, kDigit) || next == '.')) {
        ++at_;
        Token token = Number(at_);
        return {TokenKind::Money, token.text, start, token.end};
    }
    at_ += next && SecondCharacters(c).find(next) != std::string_view::npos ? 2 : 1;
    return {TokenKind::Symbol, source_.substr(start, at_ - start), start, at_};
}

LiteralValue ReadLiteral(const Token& token)
{
    switch (token.kind) {
    case TokenKind::Integer: return IntegerLiteral(token.text);
    case TokenKind::Decimal: return {Value(ReadDouble(token.text)), DecimalType(token.text)};
    case TokenKind::Float: return {Value(ReadDouble(token.text)), {Kind::Float}};
    case TokenKind::Money: return {Value(ReadDouble(token.text)), TypeByName("money")};
    case TokenKind::Hex: return HexLiteral(token.text);
    case TokenKind::Text:
    case TokenKind::NText: return TextLiteral(token);
    default: return {};
    }
}

void Normalise(std::string_view source, NormalisedText& out)
{
    out.key.clear();
    out.literals.clear();
    Lexer lexer(source);
    for (Token token = lexer.Next(); token.kind != TokenKind::End; token = lexer.Next()) {
        if (IsLiteral(token.kind)) {
            AppendMark(token, out.key);
            out.literals.push_back(token);
        } else if (token.kind == TokenKind::QuotedName) {
            out.key += '[';
            out.key += token.text;
            out.key += source[token.offset] == '"' ? '"' : ']';
        } else {
            out.key.append(token.text);
        }
        out.key += ' ';
    }
}

int LineOf(std::string_view source, uint32_t offset)
{
    return 1 + static_cast<int>(std::count(source.begin(), source.begin() + std::min<size_t>(offset, source.size()), '\n'));
}

} // namespace sql
