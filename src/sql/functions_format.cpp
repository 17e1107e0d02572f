// FORMAT(value, pattern[, culture]) for dates and numbers: patterns such as "dd.MM.yyyy" and "#,0.00".
#include "sql/convert.h"
#include "sql/functions_impl.h"
#include "sql/names.h"
#include <algorithm>
#include <cmath>

namespace sql {

namespace {

// Turns a number or a date into text by a pattern. FormatValue is the entry: it reads the packed
// type from the last argument, picks one of two cultures and hands the value to FormatDateBy or
// FormatNumberBy. The date side walks the pattern run by run, copying literals and replacing runs
// of field letters. The number side lets DigitsWithPoint make the digits and then sets the sign
// and the pattern's surrounding text around them. The culture supplies the decimal point, the
// thousands separator and the short date, and nothing else.
struct Culture {
    char point;
    std::string_view thousands;
    std::string_view shortDate;
};
// The separator of thousands is a text and not a char because the no-break space takes two bytes
// in UTF-8.
constexpr Culture kCzechCulture{',', "\u00A0", "dd.MM.yyyy"}, kOtherCulture{'.', ",", "M/d/yyyy"};

std::string Padded(int64_t number, size_t digits)
{
    std::string text = std::to_string(number);
    // The min keeps the subtraction from wrapping below zero, so a number that is already longer
    // stays whole: 7 in two digits is "07", 2024 in three is "2024".
    return text.insert(0, digits - std::min(digits, text.size()), '0');
}

std::string DateField(char field, size_t length, const DateParts& date)
{
    constexpr int kHalfDay = 12;
    switch (field) {
    // One or two letters take the year within its century: 2005 is "5" by "y", "05" by "yy" and
    // "2005" by "yyyy".
    case 'y': return length > 2 ? Padded(date.year, length) : Padded(date.year % 100, length);
    case 'M': return Padded(date.month, length);
    case 'd': return Padded(date.day, length);
    case 'H': return Padded(date.hour, length);
    // Hours 0 and 12 both leave the remainder 0 and show as 12, while 13 shows as 1.
    case 'h': return Padded(date.hour % kHalfDay ? date.hour % kHalfDay : kHalfDay, length);
    case 'm': return Padded(date.minute, length);
    case 's': return Padded(date.second, length);
    // Padded to three digits before the cut, because the digits are a fraction: 45 ms is "045", so
    // "ff" gives "04" and not "45".
    case 'f': return Padded(date.millisecond, 3).substr(0, length);
    default: return date.hour < kHalfDay ? "AM" : "PM";
    }
}

// Copies a quoted or escaped part of a pattern; false if there is none at `at`.
bool CopyLiteral(std::string_view pattern, size_t& at, std::string& out)
{
    const char mark = pattern[at];
    // A backslash that ends the pattern has nothing to escape; it falls through, gives false and
    // is copied by the caller like any other character.
    if (mark == '\\' && at + 1 < pattern.size()) {
        out += pattern[at + 1];
        at += 2;
        return true;
    }
    if (mark != '\'' && mark != '"') return false;
    // A quote that is never closed runs to the end of the pattern. Both min calls keep `at` within
    // the size, on which the caller's loop relies.
    const size_t end = std::min(pattern.find(mark, at + 1), pattern.size());
    out += pattern.substr(at + 1, end - at - 1);
    at = std::min(end + 1, pattern.size());
    return true;
}

std::string FormatDateBy(int64_t ms, std::string_view pattern, const Culture& culture)
{
    // Replaced before the check below, which refuses other patterns of one character; from here on
    // the short date is an ordinary pattern.
    if (pattern == "d") pattern = culture.shortDate;
    const bool namesMonthOrDay = pattern.find("MMM") != pattern.npos || pattern.find("ddd") != pattern.npos;
    if (pattern.size() == 1 || namesMonthOrDay) Fail(kNotSupported, {"FORMAT '" + std::string(pattern) + "'"});
    const DateParts date = SplitDate(ms);
    std::string out;
    for (size_t at = 0; at < pattern.size();) {
        if (CopyLiteral(pattern, at, out)) continue;
        const char field = pattern[at];
        // A run of one repeated character is one field, and its length chooses the form: "dd.MM"
        // splits into "dd", "." and "MM".
        const size_t end = std::min(pattern.find_first_not_of(field, at), pattern.size());
        if (std::string_view("yMdHhmsft").find(field) == std::string_view::npos) {
            out += pattern.substr(at, end - at);
        } else {
            out += DateField(field, end - at, date);
        }
        at = end;
    }
    return out;
}

// Digits with separators: at least `wholeDigits` before the point and `least` to `most` decimals.
std::string DigitsWithPoint(double value, size_t wholeDigits, int least, int most, bool groups, const Culture& culture)
{
    constexpr int kDecimalPrecision = 38;
    // Works on the absolute value; the caller puts the sign in front, so zeros and separators
    // added here end up behind it.
    std::string text = FormatNumber(std::fabs(value), {Kind::Decimal, 0, kDecimalPrecision, most});
    size_t point = std::min(text.find('.'), text.size());
    // Trailing zeros may go down to this size. With `least` 0 the point may go as well: "1.50"
    // becomes "1.5" and "2.00" becomes "2". A text without a point is already at its shortest, so
    // 100 keeps its zeros.
    const size_t shortest = least ? point + 1 + static_cast<size_t>(least) : point;
    while (text.size() > shortest && (text.back() == '0' || text.back() == '.')) text.pop_back();
    if (point < text.size()) text[point] = culture.point;
    // Without a 0 before the point in the pattern, a lone leading zero is dropped: 0.5 by "#.##"
    // is ".5". `point` must follow each change in front of it, as grouping starts from there.
    if (wholeDigits == 0 && text[0] == '0') {
        text.erase(0, 1);
        --point;
    }
    if (wholeDigits > point) {
        text.insert(0, wholeDigits - point, '0');
        point = wholeDigits;
    }
    // Goes from right to left, so an insertion never shifts a place still to come: 1234567 gets
    // separators at 4 and then at 1. The test for more than 3 keeps one from standing in front.
    for (size_t at = point; groups && at > 3; at -= 3) text.insert(at - 3, culture.thousands);
    return text;
}

std::string FormatNumberBy(double value, std::string_view pattern, const Culture& culture)
{
    const bool isStandard = !pattern.empty() && std::isalpha(static_cast<unsigned char>(pattern[0]))
        && pattern.find_first_not_of("0123456789", 1) == std::string_view::npos;
    const std::string sign = value < 0 ? "-" : "";
    if (isStandard) {
        // At most two digits are read, which keeps stoi within range; a letter alone means two
        // decimals.
        const int digits = pattern.size() > 1 ? std::stoi(std::string(pattern.substr(1, 2))) : 2;
        switch (std::toupper(static_cast<unsigned char>(pattern[0]))) {
        case 'N': return sign + DigitsWithPoint(value, 1, digits, digits, true, culture);
        case 'F': return sign + DigitsWithPoint(value, 1, digits, digits, false, culture);
        // Here the digits count whole places instead of decimals: 42 by "D5" is "00042".
        case 'D': return sign + DigitsWithPoint(value, pattern.size() > 1 ? static_cast<size_t>(digits) : 1, 0, 0, false, culture);
        case 'P': return sign + DigitsWithPoint(value * 100, 1, digits, digits, true, culture) + " %";
        default: Fail(kNotSupported, {"FORMAT '" + std::string(pattern) + "'"});
        }
    }
    // 0 is a digit that always stands, # one that may be missing, a comma between them groups thousands.
    const size_t first = std::min(pattern.find_first_of("0#"), pattern.size());
    const size_t last = std::min(pattern.find_last_of("0#"), pattern.size());
    if (first == pattern.size()) return std::string(pattern);
    const std::string_view mask = pattern.substr(first, last - first + 1);
    const size_t point = std::min(mask.find('.'), mask.size());
    // Without a point `point` is the size of the mask, and the min keeps substr from throwing; the
    // decimals are then empty.
    const std::string_view whole = mask.substr(0, point), decimals = mask.substr(std::min(point + 1, mask.size()));
    const auto zeros = [](std::string_view part) { return std::count(part.begin(), part.end(), '0'); };
    // For "#,0.00" this asks for one whole digit, exactly two decimals and groups, so 1234.5
    // becomes "1,234.50".
    const std::string digits = DigitsWithPoint(value, static_cast<size_t>(zeros(whole)), static_cast<int>(zeros(decimals)),
        static_cast<int>(decimals.size()), whole.find(',') != whole.npos, culture);
    return sign + std::string(pattern.substr(0, first)) + digits + std::string(pattern.substr(last + 1));
}

void FormatValue(FunctionCall& call)
{
    // The type is appended behind the written arguments, so a culture is present only when there
    // are four, and then at index 2.
    const SqlType type = call.Type(call.Count() - 1);
    const bool isCzech = call.Count() > 3 && call.Text(2).substr(0, 2) == "cs";
    const Culture& culture = isCzech ? kCzechCulture : kOtherCulture;
    if (IsText(type)) Fail(kWrongArgumentType, {TypeName(type.kind), "1", "FORMAT"});
    call.Return(std::string_view(
        IsDate(type) ? FormatDateBy(call.Integer(0), call.Text(1), culture) : FormatNumberBy(call.Number(0), call.Text(1), culture)));
}

constexpr NativeFunction kFormatFunctions[] = {{"t_format", 3, FormatValue}, {"t_format", 4, FormatValue}};

}

std::span<const NativeFunction> FormatFunctions() { return kFormatFunctions; }

} // namespace sql
