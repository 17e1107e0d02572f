// Letters weigh by table: one primary weight for the place in the alphabet, one secondary weight for the accent.
#include "text/czech_order.h"
#include <array>
#include <cstdint>

namespace text {
namespace {

// Weights fit in a byte of the sort key; 0 is never one, 1 ends the primary part.
enum : std::uint8_t { kEnd = 0, kAccents = 1, kFirstSymbol = 2, kOtherSymbol = 133, kDigits = 134, kLetters = 144, kOther = 255 };
// The position makes the weight: c is at 2, č at 3, h at 8, ch at 9 and i at 10. Moving a letter
// changes the order and the keys.
constexpr std::u16string_view kAlphabet = u"abc\u010Ddefgh\u0001ijklmnopqr\u0159s\u0161tuvwxyz\u017E"; // \1 is "ch"
// The letter must be in the alphabet: for another one npos wraps round to 143, the weight of the
// digit 9.
constexpr std::uint8_t LetterWeight(char16_t letter) { return std::uint8_t(kLetters + kAlphabet.find(letter)); }
constexpr std::uint8_t kCh = LetterWeight(1);
constexpr std::uint8_t kC = LetterWeight(u'c');

// The letters under the accents of U+00C0 to U+017F, and of the Vietnamese U+1EA0 to U+1EF9.
constexpr std::string_view kBase = "aaaaaaaceeeeiiiidnooooo*ouuuuyts"
                                   "aaaaaaaceeeeiiiidnooooo*ouuuuyty"
                                   "aaaaaaccccccccddddeeeeeeeeeegggggggghhhhiiiiiiiiiiiijjkkkllllllllll"
                                   "nnnnnnnnnoooooooorrrrrrssssssssttttttuuuuuuuuuuuuwwyyyzzzzzzs";
constexpr std::string_view kVietnamese = "aaaaaaaaaaaaaaaaaaaaaaaaeeeeeeeeeeeeeeeeiiii"
                                         "oooooooooooooooooooooooouuuuuuuuuuuuuuyyyyyyyy";
// Both tables are indexed by the distance from their first character, so one letter too few would
// shift the base of all that follow.
static_assert(kBase.size() == 0x180 - 0xC0 && kVietnamese.size() == 0x1EFA - 0x1EA0);

constexpr char32_t ToLower(char32_t c)
{
    if (c < 0x80) return c >= 'A' && c <= 'Z' ? c + 32 : c;
    if (c < 0x100) return c >= 0xC0 && c <= 0xDE && c != 0xD7 ? c + 32 : c;
    if (c < 0x180) {
        if (c == 0x130) return 'i';
        if (c == 0x178) return 0xFF;
        // These have no partner beside them; the rule for pairs below would turn U+0138 into
        // U+0139 and U+017F into U+0180.
        if (c == 0x131 || c == 0x138 || c == 0x149 || c == 0x17F) return c;
        // Capitals are even here, as Ř U+0158 before ř U+0159, except in these two ranges, as Ž
        // U+017D before ž U+017E.
        bool oddIsUpper = (c >= 0x139 && c <= 0x148) || c >= 0x179;
        return (c & 1) == char32_t(oddIsUpper) ? c + 1 : c;
    }
    if (c == 0x1A0 || c == 0x1AF) return c + 1;
    if (c >= 0x391 && c <= 0x3AB && c != 0x3A2) return c + 32;
    if (c >= 0x400 && c <= 0x40F) return c + 80;
    if (c >= 0x410 && c <= 0x42F) return c + 32;
    // In these ranges the capital has the even code, so setting the last bit leaves a small letter
    // as it is.
    if ((c >= 0x460 && c <= 0x481) || (c >= 0x48A && c <= 0x4BF) || (c >= 0x4D0 && c <= 0x52F)) return c | 1;
    if ((c >= 0x1E00 && c <= 0x1E95) || (c >= 0x1EA0 && c <= 0x1EFF)) return c | 1;
    return c;
}

constexpr char32_t ToUpper(char32_t c)
{
    if (c < 0x80) return c >= 'a' && c <= 'z' ? c - 32 : c;
    if (c == 0xFF) return 0x178;
    if (c == 0x131) return 'I';
    if (c == 0x17F) return 'S';
    if (c == 0x1B0 || c == 0x1A1) return c - 1;
    if (c == 0x3C2) return 0x3A3;
    // The distances that ToLower adds, tried backwards: for ё U+0451 the steps 1 and 32 find no
    // capital, but 80 finds U+0401.
    constexpr int steps[] = {1, 32, 80};
    for (int step : steps)
        if (ToLower(c) == c && ToLower(c - step) == c) return c - step;
    return c;
}

struct Weight {
    std::uint8_t primary = 0;
    std::uint8_t accent = 0;
};

// Symbols are numbered in the order of their codes. U+0001 must be one of them, although the
// alphabet has it, because there it stands for "ch".
constexpr std::array<Weight, 0x180> MakeWeights()
{
    std::array<Weight, 0x180> weights;
    std::uint8_t symbol = kFirstSymbol;
    for (char32_t c = 0; c < weights.size(); ++c) {
        char32_t lower = ToLower(c);
        // The no-break space sorts as a space with an accent. The space has its weight by now, as
        // the loop goes upwards.
        if (c == 0xA0)
            weights[c] = {weights[' '].primary, 1};
        else if (c >= '0' && c <= '9')
            weights[c] = {std::uint8_t(kDigits + (c - '0')), 0};
        else if (kAlphabet.find(char16_t(lower)) != kAlphabet.npos && lower != 1)
            weights[c] = {LetterWeight(char16_t(lower)), 0};
        else if (c >= 0xC0 && kBase[c - 0xC0] != '*') {
            // Numbered by the small letter, so that Á and á agree: á U+00E1 gives 2, ě U+011B
            // gives 33 + 27 = 60.
            int accent = lower < 0x100 ? int(lower) - 0xDF : 33 + int(lower) - 0x100;
            weights[c] = {LetterWeight(char16_t(kBase[c - 0xC0])), std::uint8_t(accent)};
        } else
            weights[c] = {symbol++, 0};
    }
    return weights;
}
constexpr auto kWeights = MakeWeights();
// U+00F7 is the last to get a symbol weight. They fill 2 to 132, so one more symbol would run into
// kOtherSymbol.
static_assert(kWeights[0xF7].primary < kOtherSymbol);

// One letter of the order. `primary` holds the weight in its top byte and, for what has no weight of its own, the
// character below it.
struct Unit {
    // The end is below every real weight, so a text that ends first stands first.
    std::uint32_t primary = kEnd;
    std::uint8_t accent = 0;
};

Unit RareUnit(char32_t c)
{
    // Capital and small letters alternate, so halving the distance gives both the same accent. The
    // numbers run from 162 to 206, above the 160 that kWeights reaches.
    if (c >= 0x1EA0 && c <= 0x1EF9)
        return {std::uint32_t(LetterWeight(char16_t(kVietnamese[c - 0x1EA0]))) << 24, std::uint8_t(162 + (c - 0x1EA0) / 2)};
    if (c == 0x1A0 || c == 0x1A1) return {std::uint32_t(LetterWeight(u'o')) << 24, 210};
    if (c == 0x1AF || c == 0x1B0) return {std::uint32_t(LetterWeight(u'u')) << 24, 210};
    bool symbol = c >= 0x2000 && c < 0x2C00;
    // Characters that share a top byte are ordered by the code below it, taken from the small
    // letter to ignore case.
    return {std::uint32_t(symbol ? kOtherSymbol : kOther) << 24 | std::uint32_t(ToLower(c)), 0};
}

// A byte that is no UTF-8 reads as a character of its own, so that every text has a place.
char32_t Decode(const char*& p, const char* end)
{
    auto byte = [&](int i) { return std::uint8_t(p[i]); };
    auto follows = [&](int n) {
        // A sequence cut short by the end of the text is refused before a byte past it is read.
        if (end - p <= n) return false;
        for (int i = 1; i <= n; ++i)
            if ((byte(i) & 0xC0) != 0x80) return false;
        return true;
    };
    char32_t lead = byte(0);
    // Stays when the bytes form no sequence: a lone 0xFF becomes U+DCFF, and p moves on by one
    // byte.
    char32_t c = 0xDC00 + lead;
    int more = 0;
    if (lead < 0x80)
        c = lead;
    else if (lead >= 0xC2 && lead < 0xE0 && follows(1))
        c = (lead & 0x1F) << 6 | (byte(1) & 0x3F), more = 1;
    else if (lead >= 0xE0 && lead < 0xF0 && follows(2))
        c = (lead & 0x0F) << 12 | (byte(1) & 0x3F) << 6 | (byte(2) & 0x3F), more = 2;
    else if (lead >= 0xF0 && lead < 0xF5 && follows(3))
        c = (lead & 0x07) << 18 | (byte(1) & 0x3F) << 12 | (byte(2) & 0x3F) << 6 | (byte(3) & 0x3F), more = 3;
    p += more + 1;
    return c;
}
char32_t Decode(const char16_t*& p, const char16_t* end)
{
    char32_t c = *p++;
    // Half of a surrogate pair without its partner is returned as it stands.
    if ((c & 0xFC00) != 0xD800 || p == end || (*p & 0xFC00) != 0xDC00) return c;
    return 0x10000 + ((c & 0x3FF) << 10) + (*p++ & 0x3FF);
}

// Takes one letter and moves p past it. The order needs joinCh, while HasPrefix goes without it to
// find "c" in "Chata".
template <bool joinCh, typename Char> inline Unit Next(const Char*& p, const Char* end)
{
    if (p == end) return {};
    char32_t c = std::make_unsigned_t<Char>(*p);
    if (c < 0x80)
        ++p;
    else if (sizeof(Char) == 1 && c >= 0xC2 && c < 0xC6 && end - p > 1 && (p[1] & 0xC0) == 0x80) {
        c = (c & 0x1F) << 6 | (p[1] & 0x3F); // what Czech needs, without a call
        p += 2;
    } else if ((c = Decode(p, end)) >= kWeights.size())
        return RareUnit(c);
    Weight weight = kWeights[c];
    // The accent is checked because ç also weighs as c, yet makes no "ch" with an h after it.
    if (joinCh && weight.primary == kC && weight.accent == 0 && p != end && (*p == Char('h') || *p == Char('H'))) {
        ++p;
        return {std::uint32_t(kCh) << 24, 0};
    }
    return {std::uint32_t(weight.primary) << 24, weight.accent};
}

// Accents decide only when all primary weights are equal: "rada" stands before "ráda", but "ráda"
// before "radar".
template <typename Char> int CompareUnits(std::basic_string_view<Char> a, std::basic_string_view<Char> b)
{
    const Char *p = a.data(), *pEnd = p + a.size(), *q = b.data(), *qEnd = q + b.size();
    int accents = 0;
    for (;;) {
        // The same plain character on both sides; a c may begin a ch, and the rest needs a closer look.
        while (p != pEnd && q != qEnd && *p == *q && std::make_unsigned_t<Char>(*p) < 0x80 && (*p | 32) != 'c') ++p, ++q;
        Unit x = Next<true>(p, pEnd), y = Next<true>(q, qEnd);
        if (x.primary != y.primary) return x.primary < y.primary ? -1 : 1;
        if (x.primary == kEnd) return accents;
        if (accents == 0 && x.accent != y.accent) accents = x.accent < y.accent ? -1 : 1;
    }
}

// "řád" gives the primary weights 164, 144, 148, then the separator 1, then 1 for the plain ř and
// 3 for the á; the d at the end is left out.
template <typename Char> std::string KeyOf(std::basic_string_view<Char> s)
{
    std::string key, accents;
    key.reserve(s.size() + 8);
    size_t plain = 0; // letters without accent since the last one with
    const Char *p = s.data(), *end = p + s.size();
    for (Unit unit = Next<true>(p, end); unit.primary != kEnd; unit = Next<true>(p, end)) {
        key += char(unit.primary >> 24);
        // Many characters share these two weights, so the code follows in groups of 7 bits: U+20AC
        // gives 133, 0x80, 0xC1, 0xAC. The top bit keeps zero bytes out.
        if (std::uint8_t top = unit.primary >> 24; top == kOther || top == kOtherSymbol)
            for (int shift : {14, 7, 0}) key += char(0x80 | (unit.primary >> shift & 0x7F));
        if (unit.accent == 0) {
            ++plain;
            continue;
        }
        // Plain letters are written only once an accent follows them, which keeps the accents in
        // step with their letters.
        accents.append(plain, char(1));
        accents += char(unit.accent + 1);
        plain = 0;
    }
    // The separator is below every primary weight, so a text that goes on with another letter
    // sorts after this one, whatever the accents.
    if (!accents.empty()) (key += char(kAccents)) += accents;
    return key;
}

// An empty prefix fits every text. A text that ends before the prefix yields kEnd and fails, and
// accents must agree: "rada" does not start with "rá".
template <typename Char> bool HasPrefix(std::basic_string_view<Char> s, std::basic_string_view<Char> prefix)
{
    const Char *p = s.data(), *pEnd = p + s.size(), *q = prefix.data(), *qEnd = q + prefix.size();
    for (;;) {
        Unit wanted = Next<false>(q, qEnd);
        if (wanted.primary == kEnd) return true;
        Unit unit = Next<false>(p, pEnd);
        if (unit.primary != wanted.primary || unit.accent != wanted.accent) return false;
    }
}

// Three bytes are enough, because the folds change nothing above U+FFFF and Map copies what they
// leave alone.
void Append(std::string& out, char32_t c)
{
    if (c < 0x80)
        out += char(c);
    else if (c < 0x800)
        (out += char(0xC0 | c >> 6)) += char(0x80 | (c & 0x3F));
    else
        ((out += char(0xE0 | c >> 12)) += char(0x80 | (c >> 6 & 0x3F))) += char(0x80 | (c & 0x3F));
}

template <typename Fold> std::string Map(std::string_view s, Fold fold)
{
    std::string out;
    out.reserve(s.size());
    const char *p = s.data(), *end = p + s.size();
    while (p != end) {
        const char* start = p;
        char32_t c = Decode(p, end), mapped = fold(c);
        if (mapped == c)
            out.append(start, p);
        else
            Append(out, mapped);
    }
    return out;
}

}

int Compare(std::string_view a, std::string_view b) { return CompareUnits(a, b); }
int Compare(std::u16string_view a, std::u16string_view b) { return CompareUnits(a, b); }
std::string SortKey(std::string_view s) { return KeyOf(s); }
std::string SortKey(std::u16string_view s) { return KeyOf(s); }
bool StartsWith(std::string_view s, std::string_view prefix) { return HasPrefix(s, prefix); }
bool StartsWith(std::u16string_view s, std::u16string_view prefix) { return HasPrefix(s, prefix); }
std::string Upper(std::string_view s) { return Map(s, ToUpper); }
std::string Lower(std::string_view s) { return Map(s, ToLower); }

}
