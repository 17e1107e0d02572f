// LIKE and PATINDEX: % any text, _ any letter, [a-f] and [^a-f] one letter of a set. Letter case is ignored unless the text compares
// bytewise.
#include "sql/functions_impl.h"
#include "sql/letters.h"
#include "text/czech_order.h"
#include <algorithm>
#include <vector>

namespace sql {

namespace {

// Tests texts against LIKE patterns. ReadPattern turns a pattern into a list of parts, which Kept
// stores with the pattern argument so that a constant pattern is not read again for each row.
// Matches then walks text and parts side by side and asks IsMatch about one letter at a time.
// Pattern letters are folded while reading and text letters while matching, so both steps must get
// the same `binary`. Results count letters, not bytes.
struct PatternPart {
    enum Kind : uint8_t { Letter, AnyLetter, AnyText, Set };
    Kind kind = Letter;
    bool negated = false;
    char32_t letter = 0;
    std::vector<std::pair<char32_t, char32_t>> ranges;
};
using PatternParts = std::vector<PatternPart>;

char32_t Folded(char32_t letter, bool binary) { return binary ? letter : FoldLetter(letter); }

// The set that begins behind '['; false if it is never closed, then '[' stands for itself and nothing matches.
bool ReadSet(const char*& at, const char* end, bool binary, PatternPart& set)
{
    set.kind = PatternPart::Set;
    if (at != end && *at == '^') {
        set.negated = true;
        ++at;
    }
    // A ']' that comes first is a member and not the end: "[]a]" holds ']' and 'a'.
    for (bool first = true; at != end; first = false) {
        if (*at == ']' && !first) {
            ++at;
            return true;
        }
        const char32_t low = Folded(NextLetter(at, end), binary);
        char32_t high = low;
        // A '-' makes a range only if a letter other than ']' follows it; in "[a-]" it is a member
        // itself. A single letter is stored as a range with equal ends.
        if (end - at > 1 && at[0] == '-' && at[1] != ']') {
            ++at;
            high = Folded(NextLetter(at, end), binary);
        }
        set.ranges.emplace_back(low, high);
    }
    return false;
}

PatternParts ReadPattern(std::string_view pattern, char32_t escape, bool binary)
{
    PatternParts parts;
    const char *at = pattern.data(), *end = at + pattern.size();
    while (at != end) {
        PatternPart part;
        const char32_t letter = NextLetter(at, end);
        // The letter behind the escape loses any special meaning. An escape that ends the pattern
        // has nothing to protect and is read like any other letter; 0 means that there is no
        // escape.
        if (escape && letter == escape && at != end) {
            part.letter = Folded(NextLetter(at, end), binary);
        } else if (letter == '%') {
            part.kind = PatternPart::AnyText;
            // Neighbouring % signs take the same texts as one, so only the first is kept.
            if (!parts.empty() && parts.back().kind == PatternPart::AnyText) continue;
        } else if (letter == '_') {
            part.kind = PatternPart::AnyLetter;
        } else if (letter == '[') {
            // The part is built anew to drop `negated`: an empty set matches no letter, but a
            // negated one left over from "[^" could match. ReadSet has used up the pattern by
            // then, so the loop ends as well.
            if (!ReadSet(at, end, binary, part)) part = {PatternPart::Set, false, 0, {}};
        } else {
            part.letter = Folded(letter, binary);
        }
        parts.push_back(std::move(part));
    }
    return parts;
}

int CompareOrder(char32_t a, char32_t b, bool binary)
{
    // Plain codes decide for bytewise matching and between ASCII letters. Other pairs are written
    // out as texts of one letter, because the Czech order compares texts.
    if (binary || (a < 0x80 && b < 0x80)) return a < b ? -1 : a > b;
    std::string left, right;
    AppendLetter(left, a);
    AppendLetter(right, b);
    return text::Compare(left, right);
}

bool IsMatch(const PatternPart& part, char32_t letter, bool binary)
{
    if (part.kind == PatternPart::AnyLetter) return true;
    if (part.kind == PatternPart::Letter) return part.letter == letter;
    const bool inside = std::any_of(part.ranges.begin(), part.ranges.end(), [&](const auto& range) {
        // The test for equality comes first and spares single letters in a set the costlier
        // comparison of order.
        return letter == range.first || (CompareOrder(range.first, letter, binary) <= 0 && CompareOrder(letter, range.second, binary) <= 0);
    });
    return inside != part.negated;
}

// Only the last % is ever tried again: what an earlier one could take, a later one can take too.
bool Matches(std::string_view text, const PatternParts& parts, size_t from, bool binary)
{
    const char *at = text.data(), *end = at + text.size(), *retryAt = nullptr;
    size_t part = from, retryPart = 0;
    for (;;) {
        if (part < parts.size() && parts[part].kind == PatternPart::AnyText) {
            // Remembers where to resume: the % takes nothing at first, and each failure below lets
            // it take one more letter. A % that ends the pattern accepts whatever is left.
            retryPart = ++part;
            retryAt = at;
            if (part == parts.size()) return true;
            continue;
        }
        // Blanks left at the end of the text do not count, so 'abc  ' is LIKE 'abc'.
        if (part == parts.size() && std::all_of(at, end, [](char c) { return c == ' '; })) return true;
        // NextLetter moves `at` even if the letter does not match. That does no harm, since the
        // failing path either returns or sets `at` back to `retryAt`.
        if (part < parts.size() && at != end && IsMatch(parts[part], Folded(NextLetter(at, end), binary), binary)) {
            ++part;
            continue;
        }
        // For "aab" and "%ab" the first try fails at the second 'a'; the % then takes one letter
        // and the rest matches. Without a % or without letters left for it, the match has failed.
        if (!retryAt || retryAt == end) return false;
        NextLetter(retryAt, end);
        at = retryAt;
        part = retryPart;
    }
}

char32_t EscapeOf(const FunctionCall& call)
{
    if (!call.Has(2) || call.Text(2).empty()) return 0;
    const std::string_view text = call.Text(2);
    const char* at = text.data();
    return NextLetter(at, at + text.size());
}

template <bool binary> void TextLike(FunctionCall& call)
{
    const auto& parts = call.Kept<PatternParts>(1, [&](std::string_view pattern) { return ReadPattern(pattern, EscapeOf(call), binary); });
    // The braces choose the integer overload of Return; a bare bool would fit the integer and the
    // double one equally well.
    call.Return(int64_t{Matches(call.Text(0), parts, 0, binary)});
}

void TextPatternIndex(FunctionCall& call)
{
    const auto& parts = call.Kept<PatternParts>(0, [](std::string_view pattern) { return ReadPattern(pattern, 0, false); });
    const std::string_view text = call.Text(1);
    // Without a leading % the pattern has to match from the first letter, so the result can only
    // be 1 or 0.
    const bool anywhere = !parts.empty() && parts[0].kind == PatternPart::AnyText;
    if (!anywhere) return call.Return(int64_t{Matches(text, parts, 0, false)});
    int64_t place = 1;
    for (const char *at = text.data(), *end = at + text.size(); at != end; ++place) {
        // Starts at part 1, behind the leading %, and tries each letter as the beginning in turn,
        // so the first hit is the leftmost: '%b%' in 'abc' gives 2.
        if (Matches({at, static_cast<size_t>(end - at)}, parts, 1, false)) return call.Return(place);
        NextLetter(at, end);
    }
    call.Return(int64_t{0});
}

constexpr NativeFunction kPatternFunctions[] = {
    {"t_like", 2, TextLike<false>},
    {"t_like", 3, TextLike<false>},
    {"t_like_binary", 2, TextLike<true>},
    {"t_like_binary", 3, TextLike<true>},
    {"t_patindex", 2, TextPatternIndex},
};

}

std::span<const NativeFunction> PatternFunctions() { return kPatternFunctions; }

} // namespace sql
