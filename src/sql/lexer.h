// Cuts T-SQL text into tokens, and into the key under which the statement cache finds it again.
#pragma once
#include "sql/value.h"
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace sql {

enum class TokenKind : uint8_t {
    End,
    Word, // a name or keyword as written; keywords are told apart by the parser
    QuotedName, // [name] or "name"; text holds the inside, with doubled marks still doubled
    Variable, // @name, @@name
    Integer,
    Decimal, // 12.50
    Float, // 1e3
    Text, // 'text'; text holds the inside, with doubled quotes still doubled
    NText, // N'text'
    Hex, // 0x1F
    Money, // $12.50
    Symbol, // one or two characters: + - <= :: ...
};

// The inside of a quoted token as it is meant: each doubled mark stands for one.
std::string Undouble(std::string_view text, char mark);

constexpr bool IsLiteral(TokenKind kind) { return kind >= TokenKind::Integer && kind <= TokenKind::Money; }

struct Token {
    TokenKind kind = TokenKind::End;
    std::string_view text; // points into the source, without quotes
    uint32_t offset = 0; // of the first character in the source
    uint32_t end = 0; // behind the last one
};

// Reads one token after the other; skips blanks and comments. Raises 105 for a quote that is never closed.
class Lexer {
public:
    explicit Lexer(std::string_view source)
        : source_(source)
    {
    }
    Token Next();

private:
    void SkipBlanks();
    Token Quoted(TokenKind kind, char close, uint32_t start);
    Token Number(uint32_t start);

    std::string_view source_;
    uint32_t at_ = 0;
};

// What a literal token stands for. A decimal literal has the precision and scale that it is written with.
struct LiteralValue {
    Value value;
    SqlType type;
};
LiteralValue ReadLiteral(const Token& token);

// A statement text without its literals. Texts with equal keys parse to equal trees, except for the values of the literals.
struct NormalisedText {
    std::string key; // tokens with one blank between; each literal is a mark of its kind (for decimals also precision and scale)
    std::vector<Token> literals; // in the order of the text: the literal's place here is its `slot` in the tree
};
// Fills `out`, reusing its memory. Costs about as much as reading the text once.
void Normalise(std::string_view source, NormalisedText& out);

// 1-based line of `offset`, for messages.
int LineOf(std::string_view source, uint32_t offset);

} // namespace sql
