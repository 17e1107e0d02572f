/*
 * Folds, compares and quotes names. Folding, equality and ordering each have a shortcut for pure
 * ASCII and use text::Lower once a byte of 0x80 or more appears, so a change to one of them has to
 * be made in the others too. Quoting goes through one helper that doubles the inner mark.
 */
#include "sql/names.h"
#include "text/czech_order.h"
#include <algorithm>

namespace sql {

namespace {

char FoldAscii(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c; }

std::string Doubled(std::string_view text, char quote)
{
    std::string out(1, quote);
    for (char c : text) {
        out += c;
        if (c == quote) out += c;
    }
    return out += quote;
}

bool IsAscii(std::string_view text)
{
    return std::none_of(text.begin(), text.end(), [](char c) { return static_cast<unsigned char>(c) >= 0x80; });
}

}

std::string FoldName(std::string_view name)
{
    if (!IsAscii(name)) return text::Lower(name);
    std::string out(name);
    std::transform(out.begin(), out.end(), out.begin(), FoldAscii);
    return out;
}

bool SameName(std::string_view a, std::string_view b)
{
    if (a == b) return true;
    if (!IsAscii(a) || !IsAscii(b)) return text::Lower(a) == text::Lower(b);
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) { return FoldAscii(x) == FoldAscii(y); });
}

bool NameLess::operator()(std::string_view a, std::string_view b) const
{
    // One name in a map may be compared either way, depending on its partner. The order stays
    // consistent only while text::Lower treats ASCII letters as FoldAscii does.
    if (!IsAscii(a) || !IsAscii(b)) return text::Lower(a) < text::Lower(b);
    return std::lexicographical_compare(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) { return FoldAscii(x) < FoldAscii(y); });
}

std::string QuoteName(std::string_view name) { return Doubled(name, '"'); }

std::string WithFile(std::string_view text, std::string_view file)
{
    std::string out;
    for (char c : text) {
        if (c == '$') {
            out += QuoteName(file);
        } else {
            out += c;
        }
    }
    return out;
}

std::string QuoteText(std::string_view text) { return Doubled(text, '\''); }

} // namespace sql
