/*
 * Turns a value of one SQL type into another, choosing the way by the family of the target type.
 * Convert settles NULL first and then hands over to a helper for text, whole numbers, doubles,
 * dates or bytes, which looks at what the value holds and calls Fail where no result is possible.
 * ConvertForColumn puts a check for lost characters in front of the same path. Decimals and money
 * come out as doubles, so RoundToScale gives them their digits both on conversion and when they
 * are written as text.
 */
#include "sql/convert.h"
#include "sql/error.h"
#include "sql/names.h"
#include <algorithm>
#include <array>
#include <cfloat>
#include <charconv>
#include <cmath>

namespace sql {

namespace {

std::string_view TrimBlanks(std::string_view text)
{
    // If there are only blanks, this becomes the size of the text, so substr gives an empty result
    // instead of throwing.
    const size_t first = std::min(text.find_first_not_of(" \t\r\n"), text.size());
    const size_t last = text.find_last_not_of(" \t\r\n");
    return text.substr(first, last == std::string_view::npos ? 0 : last + 1 - first);
}

// How many bytes the first `length` characters take.
size_t BytesOf(std::string_view text, int length)
{
    size_t at = 0;
    for (int count = 0; at < text.size(); ++at) {
        // In UTF-8 a byte of the form 10xxxxxx continues a character. For "čaj" and length 1 the
        // loop stops at byte 2, behind the whole first letter, so a cut does not split it.
        const bool startsCharacter = (text[at] & 0xC0) != 0x80;
        if (startsCharacter && count++ == length) break;
    }
    return at;
}

std::string Cut(std::string text, const SqlType& to)
{
    // A text has at least as many bytes as characters, so one that fits by bytes needs no
    // counting.
    if (to.length != kMaxLength && text.size() > static_cast<size_t>(to.length)) text.resize(BytesOf(text, to.length));
    return text;
}

// The exponent must not be negative, as it is an index into the table; callers pass an absolute
// value or precision less scale.
double PowerOfTen(int exponent)
{
    constexpr std::array kPowers = {1.0, 1e1, 1e2, 1e3, 1e4, 1e5, 1e6, 1e7, 1e8, 1e9, 1e10, 1e11, 1e12, 1e13, 1e14, 1e15, 1e16, 1e17, 1e18};
    return exponent < static_cast<int>(kPowers.size()) ? kPowers[exponent] : std::pow(10, exponent);
}

// Takes numbers that are held as integers as well, where Double alone would not do.
double AsDouble(const Value& value) { return value.IsInteger() ? static_cast<double>(value.Integer()) : value.Double(); }

// The whole text has to be a number: "12 kg" leaves a rest and fails. Empty text fails too, as do
// "inf" and "nan", which from_chars would accept.
bool ReadNumber(std::string_view text, double& number)
{
    text = TrimBlanks(text);
    // from_chars knows a minus but no plus.
    if (!text.empty() && text[0] == '+') text.remove_prefix(1);
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() && std::isfinite(number);
}

// As T-SQL writes a float: six digits, the exponent with three.
std::string FloatText(double value)
{
    std::array<char, 40> buffer{};
    std::snprintf(buffer.data(), buffer.size(), "%g", value);
    std::string text = buffer.data();
    const size_t exponent = text.find('e');
    // From its e on, "1e+20" has four characters and becomes "1e+020"; "1e+100" has its three
    // digits already.
    if (exponent != std::string::npos && text.size() - exponent == 4) text.insert(exponent + 2, "0");
    return text;
}

std::string FixedText(double value, int scale)
{
    std::array<char, 400> buffer{};
    // Rounding comes first because printf goes by the binary value and would make 2.67 of 2.675.
    const int length = std::snprintf(buffer.data(), buffer.size(), "%.*f", scale, RoundToScale(value, scale));
    std::string text(buffer.data(), length);
    if (text[0] == '-' && text.find_first_not_of("-0.") == std::string::npos) text.erase(0, 1); // no -0.00
    return text;
}

std::string MoneyText(double value, int style)
{
    constexpr int kWithThousands = 1, kWithFourDigits = 2;
    std::string text = FixedText(value, style == kWithFourDigits ? 4 : 2);
    if (style != kWithThousands) return text;
    // In "1234567.50" the point is at 7, so commas go in at 4 and 1, giving 1,234,567.50. The
    // higher limit for negative numbers keeps "-123.00" from getting a comma behind its minus.
    for (int at = static_cast<int>(text.find('.')) - 3; at > (text[0] == '-' ? 1 : 0); at -= 3) text.insert(at, ",");
    return text;
}

// Takes lower case and surrounding braces, but returns upper case without braces, so that the same
// id has one spelling.
std::string GuidText(std::string_view text)
{
    constexpr std::string_view kPattern = "XXXXXXXX-XXXX-XXXX-XXXX-XXXXXXXXXXXX";
    std::string guid(TrimBlanks(text));
    if (guid.size() == kPattern.size() + 2 && guid.front() == '{') guid = guid.substr(1, kPattern.size());
    bool fits = guid.size() == kPattern.size();
    for (size_t i = 0; fits && i < guid.size(); ++i) {
        guid[i] = static_cast<char>(std::toupper(static_cast<unsigned char>(guid[i])));
        fits = kPattern[i] == '-' ? guid[i] == '-' : std::isxdigit(static_cast<unsigned char>(guid[i])) != 0;
    }
    if (!fits) Fail(kConvertFailed, {"varchar", "uniqueidentifier"});
    return guid;
}

std::string ToText(const Value& value, const SqlType& from, const SqlType& to, int style)
{
    switch (FamilyOf(from)) {
    case Family::Integer: {
        std::string text = std::to_string(value.Integer());
        const bool fits = to.length == kMaxLength || text.size() <= static_cast<size_t>(to.length);
        return fits ? text : "*"; // T-SQL's own way of saying that a whole number has no room
    }
    case Family::Decimal: {
        const bool isMoney = from.kind == Kind::Money || from.kind == Kind::SmallMoney;
        const std::string text = isMoney ? MoneyText(AsDouble(value), style) : FixedText(AsDouble(value), from.scale);
        // A decimal without room is an error and is not cut, since fewer digits would show another
        // number.
        if (to.length != kMaxLength && text.size() > static_cast<size_t>(to.length)) Fail(kOverflow, {text, TypeText(to)});
        return text;
    }
    case Family::Float: return FloatText(AsDouble(value));
    case Family::DateTime: return FormatDate(value.Integer(), from, style);
    // The byte 41 hex comes out as itself with style 0, as 0x41 with style 1 and as 41 with other
    // styles.
    case Family::Binary: return style == 0 ? value.Bytes() : (style == 1 ? "0x" : "") + HexText(value.Bytes());
    default: return value.IsText() ? value.Text() : std::string();
    }
}

struct Range {
    int64_t low, high;
};

Range RangeOf(Kind kind)
{
    switch (kind) {
    case Kind::TinyInt: return {0, 255};
    case Kind::SmallInt: return {INT16_MIN, INT16_MAX};
    case Kind::Int: return {INT32_MIN, INT32_MAX};
    default: return {INT64_MIN, INT64_MAX};
    }
}

int64_t Whole(double value, const SqlType& to)
{
    constexpr double kLimit = 9223372036854775807.0;
    // The fraction is dropped towards zero: 2.9 gives 2 and -2.9 gives -2.
    const double whole = std::trunc(value);
    // As a double the limit is rounded up to 2^63, which int64_t cannot hold, hence the strict
    // comparison before the cast. Its negated form also catches NaN.
    if (!(std::fabs(whole) < kLimit)) Fail(kOverflow, {FloatText(value), TypeText(to)});
    return static_cast<int64_t>(whole);
}

int64_t ToInteger(const Value& value, const SqlType& from, const SqlType& to)
{
    int64_t number = 0;
    if (value.IsText()) {
        std::string_view text = TrimBlanks(value.Text());
        if (to.kind == Kind::Bit && (SameName(text, "true") || SameName(text, "false"))) return SameName(text, "true");
        if (!text.empty() && text[0] == '+') text.remove_prefix(1);
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
        // Empty text leaves number at 0 and passes. "12.5" stops at the point and raises the
        // error, so fractions in text are not dropped quietly.
        if (!text.empty() && (error != std::errc() || end != text.data() + text.size())) Fail(kTextToNumber, {value.Text(), TypeText(to)});
    } else if (value.IsBlob()) {
        // The first byte is the highest: 0x0102 gives 258. With more than eight bytes the leading
        // ones are shifted out. The shift is done unsigned because the sign bit may be reached.
        for (unsigned char byte : value.Bytes()) number = static_cast<int64_t>(static_cast<uint64_t>(number) << 8 | byte);
    } else if (IsDate(from)) { // days, noon counts for the next one
        number = static_cast<int64_t>(std::floor(static_cast<double>(value.Integer()) / kDayMs + 0.5));
    } else {
        number = value.IsInteger() ? value.Integer() : Whole(value.Double(), to);
    }
    // Comes before the range check, since every number other than 0 counts as 1 for a bit, 256
    // too.
    if (to.kind == Kind::Bit) return number != 0;
    const Range range = RangeOf(to.kind);
    if (number < range.low || number > range.high) Fail(kOverflow, {std::to_string(number), TypeText(to)});
    return number;
}

double ToDouble(const Value& value, const SqlType& from, const SqlType& to)
{
    const bool isDecimal = to.kind == Kind::Decimal;
    double number = 0;
    if (value.IsText()) {
        const bool isEmpty = TrimBlanks(value.Text()).empty();
        // Empty text is 0 for floats and money but an error for Decimal.
        if (isEmpty ? isDecimal : !ReadNumber(value.Text(), number)) Fail(kConvertFailed, {"varchar", TypeText(to)});
    } else if (value.IsBlob()) {
        Fail(kConvertFailed, {TypeText(from), TypeText(to)});
    } else {
        number = IsDate(from) ? static_cast<double>(value.Integer()) / kDayMs : AsDouble(value);
    }
    // The detour through float drops the digits that a Real cannot keep.
    if (FamilyOf(to) != Family::Decimal) return to.kind == Kind::Real ? static_cast<float>(number) : number;
    number = RoundToScale(number, to.scale);
    // Checked after rounding: a decimal(5,2) has to stay below 1000, and 999.996 reaches it only
    // once it is rounded to 1000.00.
    if (std::fabs(number) >= PowerOfTen(to.precision - to.scale)) Fail(kOverflow, {FloatText(number), TypeText(to)});
    return number;
}

int64_t ToDate(const Value& value, const SqlType& from, const SqlType& to, int style)
{
    constexpr int64_t kMinuteMs = 60'000;
    int64_t ms = 0;
    if (value.IsText()) {
        if (!ParseDate(value.Text(), ms, style)) Fail(kTextToDate, {value.Text()});
    } else if (value.IsBlob()) {
        Fail(kConvertFailed, {TypeText(from), TypeText(to)});
    } else if (IsDate(from)) {
        ms = value.Integer();
    } else {
        const double days = AsDouble(value);
        // This bound keeps the product within int64_t for llround; NaN fails here as well.
        if (!(std::fabs(days) < 1e8)) Fail(kDateOverflow, {FloatText(days)});
        ms = std::llround(days * kDayMs);
    }
    if (!IsValidDate(SplitDate(ms))) Fail(kDateOverflow, {FormatDate(ms, {Kind::DateTime}, 121)});
    // The remainder takes the sign of ms, so a day is added for times before 1900: -1 gives the
    // last millisecond of a day and not -1.
    const int64_t timeOfDay = ((ms % kDayMs) + kDayMs) % kDayMs;
    switch (to.kind) {
    case Kind::Date: return ms - timeOfDay;
    case Kind::Time: return timeOfDay;
    // Half a minute goes up, so 23:59:30 becomes midnight of the next day.
    case Kind::SmallDateTime: return ms - timeOfDay + (timeOfDay + kMinuteMs / 2) / kMinuteMs * kMinuteMs;
    default: return ms;
    }
}

Blob ToBytes(const Value& value, const SqlType& from, const SqlType& to)
{
    std::string bytes;
    if (value.IsInteger()) {
        // The source type decides the width, highest byte first: 258 as an int gives 00 00 01 02,
        // as a smallint 01 02.
        const int size = from.kind == Kind::BigInt || IsDate(from) ? 8 : from.kind == Kind::SmallInt ? 2 : from.kind == Kind::Int ? 4 : 1;
        for (int i = size - 1; i >= 0; --i) bytes += static_cast<char>(value.Integer() >> (8 * i));
    } else if (value.IsDouble()) {
        Fail(kConvertFailed, {TypeText(from), TypeText(to)});
    } else {
        bytes = value.IsText() ? value.Text() : value.Bytes();
    }
    if (to.length != kMaxLength && bytes.size() > static_cast<size_t>(to.length)) bytes.resize(to.length);
    return {bytes};
}

}

Value Convert(const Value& value, const SqlType& from, const SqlType& to, int style)
{
    // The helpers expect a value, so NULL has to leave before them; it stays NULL for every target
    // type.
    if (value.IsNull()) return {};
    switch (FamilyOf(to)) {
    case Family::Text:
        return to.kind == Kind::UniqueIdentifier ? GuidText(ToText(value, from, to, style)) : Cut(ToText(value, from, to, style), to);
    case Family::Integer: return ToInteger(value, from, to);
    case Family::Decimal:
    case Family::Float: return ToDouble(value, from, to);
    case Family::DateTime: return ToDate(value, from, to, style);
    case Family::Binary: return ToBytes(value, from, to);
    default: return value;
    }
}

Value ConvertForColumn(const Value& value, const SqlType& from, const SqlType& to, std::string_view name)
{
    if (FamilyOf(to) != Family::Text || to.length == kMaxLength || !value.IsText()) return Convert(value, from, to);
    const std::string& text = value.Text();
    const size_t fits = text.size() <= static_cast<size_t>(to.length) ? text.size() : BytesOf(text, to.length);
    // From the first character that does not fit, only blanks may follow: for a length of 3, "abc
    // " passes and is cut by Convert, while "abcd" fails.
    if (text.find_first_not_of(' ', fits) != std::string::npos) Fail(kTextTooLong, {name, TypeText(to)});
    return Convert(value, from, to);
}

// Scales the digits in question up to a whole number, rounds and scales back. 1.005 times 100 is
// 100.49999999999999 as a double; the small factor lifts it over the half, so the result is 1.01.
// A negative scale rounds before the point: 1250 at -2 becomes 12.5, then 13, then 1300.
double RoundToScale(double value, int scale)
{
    constexpr double kAllDigitsUsed = 4503599627370496.0; // 2^52: beyond it a double has no fraction
    const double power = PowerOfTen(std::abs(scale));
    const double scaled = scale < 0 ? value / power : value * power;
    // Also returns NaN and infinity unchanged, as neither compares below the limit.
    if (!(std::fabs(scaled) < kAllDigitsUsed)) return value;
    // The product may lie a hair below the half that the decimal text means.
    const double rounded = std::round(scaled * (1 + 4 * DBL_EPSILON));
    return scale < 0 ? rounded * power : rounded / power;
}

std::string HexText(std::string_view bytes)
{
    constexpr std::string_view kDigits = "0123456789ABCDEF";
    std::string text;
    for (unsigned char byte : bytes) {
        text += kDigits[byte >> 4];
        text += kDigits[byte & 15];
    }
    return text;
}

std::string FormatNumber(double value, const SqlType& type)
{
    if (FamilyOf(type) == Family::Decimal) return FixedText(value, type.scale);
    std::array<char, 40> buffer{};
    // Without a given precision to_chars writes the fewest digits that read back as the same
    // double, so 0.1 stays 0.1.
    const auto end = std::to_chars(buffer.data(), buffer.data() + buffer.size(), value).ptr;
    return std::string(buffer.data(), end);
}

} // namespace sql
