#include "sql/letters.h"
#include "text/czech_order.h"
#include <algorithm>
#include <array>

namespace sql {

namespace {

constexpr char32_t kPlainLetters = 0x180; // Latin with all Czech letters

bool Continues(char byte) { return (byte & 0xC0) == 0x80; }

char32_t LowerOf(char32_t letter)
{
    std::string text;
    AppendLetter(text, letter);
    const std::string lower = text::Lower(text);
    const char* at = lower.data();
    return NextLetter(at, at + lower.size());
}

std::array<char32_t, kPlainLetters> MakeFolding()
{
    std::array<char32_t, kPlainLetters> folding{};
    for (char32_t letter = 0; letter < kPlainLetters; ++letter) folding[letter] = LowerOf(letter);
    return folding;
}

// Whether a letter case could matter.
bool HasCases(std::string_view text)
{
    return std::any_of(text.begin(), text.end(), [](char c) { return (c & 0x80) || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); });
}

// How many bytes of `text` are `sought`; npos = it doesn't begin with it.
size_t MatchedBytes(std::string_view text, std::string_view sought)
{
    const char *at = text.data(), *end = at + text.size();
    const char *wanted = sought.data(), *wantedEnd = wanted + sought.size();
    while (wanted != wantedEnd) {
        if (at == end || FoldLetter(NextLetter(at, end)) != FoldLetter(NextLetter(wanted, wantedEnd))) return std::string_view::npos;
    }
    return static_cast<size_t>(at - text.data());
}

}

char32_t NextLetter(const char*& at, const char* end)
{
    const auto lead = static_cast<unsigned char>(*at++);
    if (lead < 0xC2) return lead;
    const int more = lead < 0xE0 ? 1 : lead < 0xF0 ? 2 : 3;
    if (end - at < more || !std::all_of(at, at + more, Continues)) return lead;
    char32_t letter = lead & (0x3F >> more);
    for (int i = 0; i < more; ++i) letter = letter << 6 | (*at++ & 0x3F);
    return letter;
}

void AppendLetter(std::string& text, char32_t letter)
{
    const auto more = [&](int shift) { text += static_cast<char>(0x80 | (letter >> shift & 0x3F)); };
    if (letter < 0x80) {
        text += static_cast<char>(letter);
    } else if (letter < 0x800) {
        text += static_cast<char>(0xC0 | letter >> 6);
        more(0);
    } else if (letter < 0x10000) {
        text += static_cast<char>(0xE0 | letter >> 12);
        more(6);
        more(0);
    } else {
        text += static_cast<char>(0xF0 | letter >> 18);
        more(12);
        more(6);
        more(0);
    }
}

char32_t FoldLetter(char32_t letter)
{
    static const std::array<char32_t, kPlainLetters> kFolding = MakeFolding();
    return letter < kPlainLetters ? kFolding[letter] : LowerOf(letter);
}

size_t CountLetters(std::string_view text)
{
    return static_cast<size_t>(std::count_if(text.begin(), text.end(), [](char c) { return !Continues(c); }));
}

size_t BytesOfLetters(std::string_view text, size_t letters)
{
    if (letters >= text.size()) return text.size();
    size_t at = 0;
    for (; at < text.size(); ++at) {
        if (!Continues(text[at]) && letters-- == 0) break;
    }
    return at;
}

size_t FindLetters(std::string_view text, std::string_view sought, size_t from, size_t& length)
{
    length = sought.size();
    if (!HasCases(sought)) return text.find(sought, from);
    for (size_t at = from; at < text.size(); ++at) {
        if (Continues(text[at])) continue;
        const size_t matched = MatchedBytes(text.substr(at), sought);
        if (matched == std::string_view::npos) continue;
        length = matched;
        return at;
    }
    return std::string_view::npos;
}

std::string_view WithoutTrailingBlanks(std::string_view text)
{
    while (!text.empty() && text.back() == ' ') text.remove_suffix(1);
    return text;
}

} // namespace sql
