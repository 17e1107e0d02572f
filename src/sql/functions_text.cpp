// Functions over texts.
#include "sql/convert.h"
#include "sql/functions_impl.h"
#include "sql/letters.h"
#include "text/czech_order.h"
#include <algorithm>
#include <array>
#include <charconv>
#include <random>

namespace sql {

namespace {

// Implements the functions that take texts apart, search them and build them. Texts are UTF-8
// while SQL counts letters, so positions and lengths are turned into byte offsets by
// BytesOfLetters before a text is cut, and offsets back into letters by CountLetters. Each
// function reads its arguments from the FunctionCall and returns one result; leaving without one
// gives NULL. The table at the end ties names and argument counts to the code, and its traits
// decide whether a NULL argument reaches that code at all.
constexpr size_t kNowhere = std::string_view::npos;

size_t LengthArgument(const FunctionCall& call, int index, std::string_view function)
{
    const int64_t length = call.Integer(index);
    // Checked before the cast, which would turn a negative length into a huge one.
    if (length < 0) Fail(kInvalidLength, {function});
    return static_cast<size_t>(length);
}

// Blanks at the end do not count, those in front do: ' ab  ' has the length 3.
void TextLength(FunctionCall& call) { call.Return(static_cast<int64_t>(CountLetters(WithoutTrailingBlanks(call.Text(0))))); }

void TextLeft(FunctionCall& call)
{
    const std::string_view text = call.Text(0);
    call.Return(text.substr(0, BytesOfLetters(text, LengthArgument(call, 1, "LEFT"))));
}

void TextRight(FunctionCall& call)
{
    const std::string_view text = call.Text(0);
    const size_t wanted = LengthArgument(call, 1, "RIGHT"), all = CountLetters(text);
    // Skips the letters in front of the wanted ones; if the text has no more than `wanted`,
    // nothing is skipped and all of it is returned.
    call.Return(text.substr(BytesOfLetters(text, all > wanted ? all - wanted : 0)));
}

// Letters before the first one count for the length too: SUBSTRING('abc', 0, 2) is 'a'.
void TextPart(FunctionCall& call)
{
    // The end is reckoned from the start as given, before that is raised to 1. For start 0 and
    // length 2 the end is 2 and the start 1, which leaves one letter; for start -3 and length 2
    // the end is -1 and the result is empty.
    const int64_t end = call.Integer(1) + static_cast<int64_t>(LengthArgument(call, 2, "SUBSTRING"));
    const int64_t start = std::max<int64_t>(call.Integer(1), 1);
    if (end <= start) return call.Return(std::string_view());
    std::string_view text = call.Text(0);
    text.remove_prefix(BytesOfLetters(text, static_cast<size_t>(start - 1)));
    call.Return(text.substr(0, BytesOfLetters(text, static_cast<size_t>(end - start))));
}

void TextUpper(FunctionCall& call) { call.Return(std::string_view(text::Upper(call.Text(0)))); }
void TextLower(FunctionCall& call) { call.Return(std::string_view(text::Lower(call.Text(0)))); }

void TextReplace(FunctionCall& call)
{
    const std::string_view text = call.Text(0), sought = call.Text(1), instead = call.Text(2);
    size_t length = 0;
    // An empty text is never searched for, since a match without length would not move the loop
    // on. Without a match the argument goes back unchanged.
    size_t found = sought.empty() ? kNowhere : FindLetters(text, sought, 0, length);
    if (found == kNowhere) return call.ReturnArgument(0);
    std::string result;
    size_t at = 0;
    for (; found != kNowhere; found = FindLetters(text, sought, at, length)) {
        result.append(text.substr(at, found - at)).append(instead);
        // Steps over the length FindLetters reported for this match, not over the size of
        // `sought`. The search goes on behind it, so matches never overlap: 'aa' replaced by 'b'
        // in 'aaa' gives 'ba'.
        at = found + length;
    }
    call.Return(std::string_view(result.append(text.substr(at))));
}

// NULL instead of the new part only removes the old one.
void TextStuff(FunctionCall& call)
{
    // The function is registered as TakesNull for the sake of its last argument, so it has to test
    // the other three itself.
    if (call.IsNull(0) || call.IsNull(1) || call.IsNull(2)) return;
    const std::string_view text = call.Text(0);
    const int64_t start = call.Integer(1), length = call.Integer(2);
    // A start behind the last letter gives NULL, hence an empty text does so for any start.
    if (start < 1 || length < 0 || start > static_cast<int64_t>(CountLetters(text))) return;
    // For 'abcdef', start 2, length 3 and 'X', `from` is 1 and `size` is 3, which joins 'a', 'X'
    // and 'ef'.
    const size_t from = BytesOfLetters(text, static_cast<size_t>(start - 1));
    const size_t size = BytesOfLetters(text.substr(from), static_cast<size_t>(length));
    std::string result(text.substr(0, from));
    if (!call.IsNull(3)) result += call.Text(3);
    call.Return(std::string_view(result.append(text.substr(from + size))));
}

void TextReplicate(FunctionCall& call)
{
    const int64_t count = call.Integer(1);
    if (count < 0) return;
    constexpr size_t kLongest = 100'000'000;
    const std::string_view text = call.Text(0);
    // Multiplied as double, because the product of two large integers could wrap and pass the
    // test. It has to come before the reserve.
    if (text.size() * static_cast<double>(count) > kLongest) Fail(kTextTooLong, {"REPLICATE", "varchar(max)"});
    std::string result;
    result.reserve(text.size() * static_cast<size_t>(count));
    for (int64_t i = 0; i < count; ++i) result += text;
    call.Return(std::string_view(result));
}

void TextSpace(FunctionCall& call)
{
    constexpr int64_t kLongest = 8000;
    // A negative count gives NULL, and more than 8000 blanks are cut to 8000.
    if (call.Integer(0) >= 0) call.Return(std::string_view(std::string(static_cast<size_t>(std::min(call.Integer(0), kLongest)), ' ')));
}

void TextReverse(FunctionCall& call)
{
    const std::string_view text = call.Text(0);
    std::string result;
    for (size_t end = text.size(), at = end; at > 0;) {
        --at;
        // Bytes of the form 10xxxxxx continue a letter in UTF-8. The loop passes them until it
        // meets the letter's first byte and then copies the letter whole; reversing single bytes
        // would break any letter beyond ASCII.
        if ((text[at] & 0xC0) == 0x80) continue;
        result.append(text.substr(at, end - at));
        end = at;
    }
    call.Return(std::string_view(result));
}

void TextTranslate(FunctionCall& call)
{
    const auto letters = [](std::string_view text) {
        std::u32string list;
        for (const char *at = text.data(), *end = at + text.size(); at != end;) list += NextLetter(at, end);
        return list;
    };
    // Spread out to one element per letter, so that the same index names a pair in both lists.
    const std::u32string from = letters(call.Text(1)), to = letters(call.Text(2));
    // Equal lengths make every index found in `from` valid in `to`.
    if (from.size() != to.size()) Fail(kTranslateLengths);
    std::string result;
    for (char32_t letter : letters(call.Text(0))) {
        // Letter case is ignored in the search, but the replacement is taken as written: 'Abc'
        // with 'a' to 'x' gives 'xbc'. If `from` repeats a letter, the first one counts.
        const auto same = [&](char32_t other) { return FoldLetter(other) == FoldLetter(letter); };
        const auto found = std::find_if(from.begin(), from.end(), same);
        AppendLetter(result, found == from.end() ? letter : to[static_cast<size_t>(found - from.begin())]);
    }
    call.Return(std::string_view(result));
}

void TextConcat(FunctionCall& call)
{
    std::string result;
    for (int i = 0; i < call.Count(); ++i) {
        // A NULL counts as an empty text here instead of making the whole result NULL.
        if (!call.IsNull(i)) result += call.Text(i);
    }
    call.Return(std::string_view(result));
}

void TextConcatBetween(FunctionCall& call)
{
    const std::string_view separator = call.IsNull(0) ? std::string_view() : call.Text(0);
    std::string result;
    bool first = true;
    for (int i = 1; i < call.Count(); ++i) {
        if (call.IsNull(i)) continue;
        // The separator goes in front of each part but the first one that is not NULL. Skipped
        // parts leave no double separator: ',' with 'a', NULL and 'b' gives 'a,b'. An empty text
        // is still a part and gets its separator.
        if (!std::exchange(first, false)) result += separator;
        result += call.Text(i);
    }
    call.Return(std::string_view(result));
}

void TextIndex(FunctionCall& call)
{
    const std::string_view sought = call.Text(0), text = call.Text(1);
    // A start below 1 counts as 1, which also keeps the subtraction below from going negative.
    const int64_t start = call.Has(2) ? std::max<int64_t>(call.Integer(2), 1) : 1;
    size_t length = 0;
    const size_t from = BytesOfLetters(text, static_cast<size_t>(start - 1));
    const size_t found = sought.empty() ? kNowhere : FindLetters(text, sought, from, length);
    // `found` is a byte offset. The letters in front of it plus one make the position, and 0
    // stands for no match.
    call.Return(found == kNowhere ? int64_t{0} : static_cast<int64_t>(CountLetters(text.substr(0, found))) + 1);
}

// One byte of the Czech code page, which differs from Unicode above 127.
constexpr std::array<char16_t, 128> kCodePage = {0x20AC, 0x81, 0x201A, 0x83, 0x201E, 0x2026, 0x2020, 0x2021, 0x88, 0x2030, 0x160, 0x2039,
    0x15A, 0x164, 0x17D, 0x179, 0x90, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022, 0x2013, 0x2014, 0x98, 0x2122, 0x161, 0x203A, 0x15B, 0x165,
    0x17E, 0x17A, 0xA0, 0x2C7, 0x2D8, 0x141, 0xA4, 0x104, 0xA6, 0xA7, 0xA8, 0xA9, 0x15E, 0xAB, 0xAC, 0xAD, 0xAE, 0x17B, 0xB0, 0xB1, 0x2DB,
    0x142, 0xB4, 0xB5, 0xB6, 0xB7, 0xB8, 0x105, 0x15F, 0xBB, 0x13D, 0x2DD, 0x13E, 0x17C, 0x154, 0xC1, 0xC2, 0x102, 0xC4, 0x139, 0x106, 0xC7,
    0x10C, 0xC9, 0x118, 0xCB, 0x11A, 0xCD, 0xCE, 0x10E, 0x110, 0x143, 0x147, 0xD3, 0xD4, 0x150, 0xD6, 0xD7, 0x158, 0x16E, 0xDA, 0x170, 0xDC,
    0xDD, 0x162, 0xDF, 0x155, 0xE1, 0xE2, 0x103, 0xE4, 0x13A, 0x107, 0xE7, 0x10D, 0xE9, 0x119, 0xEB, 0x11B, 0xED, 0xEE, 0x10F, 0x111, 0x144,
    0x148, 0xF3, 0xF4, 0x151, 0xF6, 0xF7, 0x159, 0x16F, 0xFA, 0x171, 0xFC, 0xFD, 0x163, 0x2D9};
constexpr int64_t kAscii = 128, kBytes = 256;

void TextChar(FunctionCall& call)
{
    const int64_t code = call.Integer(0);
    // A code that does not fit in one byte gives NULL.
    if (code < 0 || code >= kBytes) return;
    std::string text;
    // Codes below 128 are the same in Unicode; the others index the table from 128 on, so 200
    // takes entry 72.
    AppendLetter(text, code < kAscii ? static_cast<char32_t>(code) : kCodePage[static_cast<size_t>(code - kAscii)]);
    call.Return(std::string_view(text));
}

void TextUnicodeChar(FunctionCall& call)
{
    constexpr int64_t kHighest = 0x10FFFF;
    // Numbers beyond the last code point of Unicode give NULL.
    if (call.Integer(0) < 0 || call.Integer(0) > kHighest) return;
    std::string text;
    AppendLetter(text, static_cast<char32_t>(call.Integer(0)));
    call.Return(std::string_view(text));
}

void TextAscii(FunctionCall& call)
{
    const std::string_view text = call.Text(0);
    if (text.empty()) return;
    const char* at = text.data();
    const char32_t letter = NextLetter(at, at + text.size());
    if (letter < kAscii) return call.Return(static_cast<int64_t>(letter));
    // Looks the table up backwards: the entry's index plus 128 is the code. A letter the code page
    // lacks gives '?'. Only the first letter of the text matters.
    const auto found = std::find(kCodePage.begin(), kCodePage.end(), letter);
    call.Return(found == kCodePage.end() ? int64_t{'?'} : kAscii + (found - kCodePage.begin()));
}

// STR(12.345, 8, 2) is '   12.35'; stars if the number has no room.
void TextNumber(FunctionCall& call)
{
    constexpr int64_t kUsualLength = 10, kLongest = 8000, kMostDecimals = 16;
    const int64_t length = call.Has(1) ? call.Integer(1) : kUsualLength;
    const int64_t decimals = call.Has(2) ? std::clamp<int64_t>(call.Integer(2), 0, kMostDecimals) : 0;
    if (length < 1 || length > kLongest) return;
    std::string text = FormatNumber(call.Number(0), {Kind::Decimal, 0, 38, static_cast<int>(decimals)});
    const size_t room = static_cast<size_t>(length);
    const size_t point = std::min(text.find('.'), text.size());
    // `point` is the width of the whole part with its sign. If even that is too wide, stars fill
    // the room: 12345 in 3 places is '***'.
    if (point > room) {
        text.assign(room, '*');
    } else if (text.size() > room) { // decimals give way
        // For 123.456 in 5 places with 3 decimals, the whole part takes 3 and the point 1, so one
        // decimal fits. The number is formatted anew instead of cut, so that it is rounded. With
        // no room behind the whole part the difference is -1, which max turns into 0.
        const int fit = std::max(0, static_cast<int>(room - point) - 1);
        text = FormatNumber(call.Number(0), {Kind::Decimal, 0, 38, fit});
    }
    // Blanks in front align the number to the right; the min keeps the count from wrapping below
    // zero.
    text.insert(0, room - std::min(text.size(), room), ' ');
    call.Return(std::string_view(text));
}

void TextQuoteName(FunctionCall& call)
{
    const std::string_view mark = call.Has(1) ? call.Text(1) : "[";
    // Either mark of a pair may be given. Its place in `kOpening` picks the opening and the
    // closing mark from the other two texts, so all three must stay equally long and in step.
    constexpr std::string_view kOpening = "[]'\"()<>{}`", kOpens = "[['\"((<<{{`", kCloses = "]]'\"))>>}}`";
    const size_t which = mark.empty() ? kNowhere : kOpening.find(mark[0]);
    // An unknown or empty mark gives NULL.
    if (which == kNowhere) return;
    std::string quoted(1, kOpens[which]);
    for (char c : call.Text(0)) {
        quoted += c;
        // Only the closing mark is doubled, since it alone could end the name early: 'a]b' becomes
        // '[a]]b]'.
        if (c == kCloses[which]) quoted += c;
    }
    call.Return(std::string_view(quoted += kCloses[which]));
}

void TextNewId(FunctionCall& call)
{
    static thread_local std::mt19937_64 generator{std::random_device{}()};
    std::array<char, 33> digits{};
    // Sets the version digit of a random UUID to 4. The next line sets the two top bits of the
    // lower half to 10, the standard variant; all other bits stay random.
    const uint64_t high = (generator() & ~uint64_t{0xF000}) | 0x4000;
    const uint64_t low = (generator() & ~(uint64_t{3} << 62)) | uint64_t{1} << 63;
    std::snprintf(
        digits.data(), digits.size(), "%016llX%016llX", static_cast<unsigned long long>(high), static_cast<unsigned long long>(low));
    std::string id = digits.data();
    // Inserted from the back, so that no dash shifts the places of the next ones. This gives
    // groups of 8, 4, 4, 4 and 12 digits.
    for (size_t at : {20, 16, 12, 8}) id.insert(at, 1, '-');
    call.Return(std::string_view(id));
}

// TakesNull stands at the three functions that ask IsNull themselves; without it a NULL would end
// the call before their code ran. t_newid is marked Varies so that SQLite does not use one id for
// several rows.
constexpr NativeFunction kTextFunctions[] = {
    {"t_len", 1, TextLength},
    {"t_left", 2, TextLeft},
    {"t_right", 2, TextRight},
    {"t_substring", 3, TextPart},
    {"t_upper", 1, TextUpper},
    {"t_lower", 1, TextLower},
    {"t_replace", 3, TextReplace},
    {"t_stuff", 4, TextStuff, NativeFunction::TakesNull},
    {"t_replicate", 2, TextReplicate},
    {"t_space", 1, TextSpace},
    {"t_reverse", 1, TextReverse},
    {"t_translate", 3, TextTranslate},
    {"t_concat", -1, TextConcat, NativeFunction::TakesNull},
    {"t_concat_ws", -1, TextConcatBetween, NativeFunction::TakesNull},
    {"t_charindex", 2, TextIndex},
    {"t_charindex", 3, TextIndex},
    {"t_char", 1, TextChar},
    {"t_nchar", 1, TextUnicodeChar},
    {"t_ascii", 1, TextAscii},
    {"t_str", -1, TextNumber},
    {"t_quotename", -1, TextQuoteName},
    {"t_newid", 0, TextNewId, NativeFunction::Varies},
};

}

std::span<const NativeFunction> TextFunctions() { return kTextFunctions; }

} // namespace sql
