// Dates as text and as milliseconds since 1900-01-01.
#include "sql/convert.h"
#include <algorithm>
#include <array>
#include <chrono>
#include <cstring>
#include <ctime>
#include <vector>

namespace sql {

namespace {

// Days since 1900-01-01 in the proleptic Gregorian calendar; years are counted from March, so that the leap day comes last.
constexpr int64_t kDaysFromYear0 = 693901; // 0000-03-01 to 1900-01-01

// For 1900-01-01 the year counted is 1899, with era 4, year 299 of it and day 306, which add up to
// 693901 and so give 0.
int64_t DaysOf(int year, int month, int day)
{
    const int64_t y = month <= 2 ? year - 1 : year;
    // Division cuts towards zero, so negative years are moved down first to land in the era
    // before.
    const int64_t era = (y >= 0 ? y : y - 399) / 400;
    const int64_t yearOfEra = y - era * 400;
    // Gives the days before a month counted from March: 0 for March, 31 for April, 61 for May.
    const int64_t dayOfYear = (153 * (month + (month > 2 ? -3 : 9)) + 2) / 5 + day - 1;
    return era * 146097 + yearOfEra * 365 + yearOfEra / 4 - yearOfEra / 100 + dayOfYear - kDaysFromYear0;
}

// The month must be 1 to 12, as it is an index. 2000 is a leap year and 1900 is not.
int DaysInMonth(int year, int month)
{
    constexpr std::array kDays = {31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
    const bool isLeap = year % 4 == 0 && (year % 100 != 0 || year % 400 == 0);
    return month == 2 && isLeap ? 29 : kDays[month - 1];
}

struct StylePattern {
    int style;
    std::string_view pattern; // Y 2024, y 24, M, D, h, m, s, f milliseconds; N month's name, d day with blank, H hour of 12, p AM
};
// The entry for style 0 has to stay first, because FormatDate falls back to it for styles that are
// not listed.
constexpr StylePattern kPatterns[] = {{0, "N d Y H:mp"}, {100, "N d Y H:mp"}, {1, "M/D/y"}, {101, "M/D/Y"}, {2, "y.M.D"}, {102, "Y.M.D"},
    {3, "D/M/y"}, {103, "D/M/Y"}, {4, "D.M.y"}, {104, "D.M.Y"}, {5, "D-M-y"}, {105, "D-M-Y"}, {8, "h:m:s"}, {24, "h:m:s"}, {108, "h:m:s"},
    {10, "M-D-y"}, {110, "M-D-Y"}, {11, "y/M/D"}, {111, "Y/M/D"}, {12, "yMD"}, {112, "YMD"}, {14, "h:m:s:f"}, {114, "h:m:s:f"},
    {20, "Y-M-D h:m:s"}, {120, "Y-M-D h:m:s"}, {21, "Y-M-D h:m:s.f"}, {25, "Y-M-D h:m:s.f"}, {121, "Y-M-D h:m:s.f"}, {23, "Y-M-D"},
    {126, "Y-M-DTh:m:s.f"}, {127, "Y-M-DTh:m:s.f"}};
constexpr int kIsoStyle = 121;

// Pads with zeros but does not cut: a number with more digits keeps them.
std::string Digits(int number, int count)
{
    std::string text = std::to_string(number);
    return text.size() >= static_cast<size_t>(count) ? text : std::string(count - text.size(), '0') + text;
}

std::string PartText(char part, const DateParts& date)
{
    constexpr std::array kMonths = {"Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
    const auto padded = [](int number) { return number < 10 ? ' ' + std::to_string(number) : std::to_string(number); };
    switch (part) {
    case 'Y': return Digits(date.year, 4);
    case 'y': return Digits(date.year % 100, 2);
    case 'M': return Digits(date.month, 2);
    case 'D': return Digits(date.day, 2);
    case 'h': return Digits(date.hour, 2);
    case 'm': return Digits(date.minute, 2);
    case 's': return Digits(date.second, 2);
    case 'f': return Digits(date.millisecond, 3);
    case 'N': return kMonths[date.month - 1];
    case 'd': return padded(date.day);
    // Hours 0 and 12 both show as 12, and 13 shows as 1.
    case 'H': return padded(date.hour % 12 ? date.hour % 12 : 12);
    case 'p': return date.hour < 12 ? "AM" : "PM";
    // Separators and the T of ISO stand for themselves.
    default: return std::string(1, part);
    }
}

// The numbers of a text with what stands before each: "5.1.2024" gives 5, .1, .2024
struct NumberPart {
    char before = 0;
    int value = 0;
    int digits = 0;
};

// Each character that is no digit closes the number before it and becomes the mark of the next. A
// mark other than a blank needs a number directly before it, so "5..1" and "5 .1" are refused.
bool SplitNumbers(std::string_view text, std::vector<NumberPart>& parts)
{
    // Eight digits are enough for YYYYMMDD and keep the value within an int.
    constexpr int kMostDigits = 8;
    NumberPart part;
    for (char c : text) {
        if (c >= '0' && c <= '9') {
            part.value = part.value * 10 + (c - '0');
            if (++part.digits > kMostDigits) return false;
            continue;
        }
        if (part.digits == 0 && c != ' ') return false;
        if (part.digits > 0) parts.push_back(part);
        part = {part.digits == 0 && part.before ? part.before : c, 0, 0}; // "5. 1. 2024" counts as "5.1.2024"
    }
    // Refuses a text that ends in a separator, such as "5.1.".
    if (part.digits == 0) return false;
    parts.push_back(part);
    return true;
}

// Two digits up to 49 mean 20xx, from 50 on 19xx: 49 gives 2049 and 50 gives 1950. Three or more
// digits stand as written.
int FullYear(const NumberPart& part)
{
    constexpr int kLastOfThisCentury = 49;
    if (part.digits > 2) return part.value;
    return part.value + (part.value <= kLastOfThisCentury ? 2000 : 1900);
}

// Fills in the day and sets used to the count of numbers it took, which is where ReadTime goes on.
// The numbers are not checked here; IsValidDate does that later.
bool ReadDay(const std::vector<NumberPart>& parts, int style, size_t& used, DateParts& date)
{
    const NumberPart& first = parts[0];
    if (first.digits == 8) { // 20240531
        date.year = first.value / 10000;
        date.month = first.value / 100 % 100;
        date.day = first.value % 100;
        used = 1;
        return true;
    }
    const bool isTime = parts.size() > 1 && parts[1].before == ':';
    // A time alone leaves used at 0 and the day at the default of 1900-01-01.
    if (isTime) return true;
    // Both separators must be the same, so "5.1/2024" is no date.
    if (parts.size() < 3 || parts[1].before != parts[2].before || !std::strchr(".-/", parts[1].before)) return false;
    const bool yearFirst = first.digits == 4;
    // Without one of these styles the day comes first: "5/1/2024" is 5 January, but 1 May with
    // style 101. A first number of four digits is the year whatever the style.
    const bool monthFirst = style == 1 || style == 101 || style == 10 || style == 110;
    date.year = FullYear(parts[yearFirst ? 0 : 2]);
    date.month = parts[yearFirst || !monthFirst ? 1 : 0].value;
    date.day = parts[yearFirst ? 2 : monthFirst ? 1 : 0].value;
    used = 3;
    return true;
}

bool ReadTime(const std::vector<NumberPart>& parts, size_t at, DateParts& date)
{
    // A day without a time is complete and keeps midnight.
    if (at == parts.size()) return true;
    const size_t count = parts.size() - at;
    // After a day the time must follow a blank or T; at the start of the text there is nothing
    // before it to check.
    const bool startsRight = at == 0 || parts[at].before == ' ' || parts[at].before == 'T';
    if (count < 2 || count > 4 || !startsRight || parts[at + 1].before != ':') return false;
    date.hour = parts[at].value;
    date.minute = parts[at + 1].value;
    if (count > 2) date.second = parts[at + 2].value;
    if (count < 4) return count == 2 || parts[at + 2].before == ':';
    const NumberPart& fraction = parts[at + 3];
    if (fraction.before != '.' && fraction.before != ':') return false;
    date.millisecond = fraction.value;
    // Brings the fraction to three digits: .5 becomes 500, and .1234567 is cut to 123.
    for (int digits = fraction.digits; digits < 3; ++digits) date.millisecond *= 10;
    for (int digits = fraction.digits; digits > 3; --digits) date.millisecond /= 10;
    return true;
}

}

int64_t LocalNow()
{
    constexpr int64_t kDaysTo1970 = 25567; // from 1900-01-01
    const int64_t ms = std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::system_clock::now().time_since_epoch()).count();
    // Clocks are put forward and back at full quarters of an hour only.
    constexpr int64_t kQuarterMs = 900'000;
    // Kept for each thread, so no lock is needed and localtime_r runs only when a new quarter
    // begins. The start value of -1 makes the first call look it up.
    thread_local int64_t knownQuarter = -1, offsetMs = 0;
    if (ms / kQuarterMs != knownQuarter) {
        const std::time_t seconds = ms / 1000;
        std::tm local{};
        localtime_r(&seconds, &local);
        knownQuarter = ms / kQuarterMs;
        offsetMs = local.tm_gmtoff * 1000;
    }
    return ms + offsetMs + kDaysTo1970 * kDayMs;
}

// The reverse of DaysOf, with the same eras of 400 years that start in March.
DateParts SplitDate(int64_t ms)
{
    // Rounds down for times before 1900 as well: -1 belongs to day -1 with 23:59:59.999 as its
    // time, so the time is not negative.
    const int64_t days = (ms >= 0 ? ms : ms - kDayMs + 1) / kDayMs;
    const int64_t time = ms - days * kDayMs;
    const int64_t z = days + kDaysFromYear0;
    const int64_t era = (z >= 0 ? z : z - 146096) / 146097;
    const int64_t dayOfEra = z - era * 146097;
    // Takes out the leap days passed so far, so that dividing by 365 does not run ahead into the
    // next year.
    const int64_t yearOfEra = (dayOfEra - dayOfEra / 1460 + dayOfEra / 36524 - dayOfEra / 146096) / 365;
    const int64_t dayOfYear = dayOfEra - (365 * yearOfEra + yearOfEra / 4 - yearOfEra / 100);
    const int64_t month = (5 * dayOfYear + 2) / 153;
    DateParts date;
    date.day = static_cast<int>(dayOfYear - (153 * month + 2) / 5 + 1);
    date.month = static_cast<int>(month < 10 ? month + 3 : month - 9);
    // January and February close a year that began in March, so the calendar year is one higher.
    date.year = static_cast<int>(yearOfEra + era * 400 + (date.month <= 2));
    date.hour = static_cast<int>(time / 3'600'000);
    date.minute = static_cast<int>(time / 60'000 % 60);
    date.second = static_cast<int>(time / 1000 % 60);
    date.millisecond = static_cast<int>(time % 1000);
    return date;
}

// Does not check its parts; ParseDate calls IsValidDate before it.
int64_t JoinDate(const DateParts& date)
{
    const int64_t seconds = (date.hour * 60 + date.minute) * 60 + date.second;
    return DaysOf(date.year, date.month, date.day) * kDayMs + seconds * 1000 + date.millisecond;
}

bool IsValidDate(const DateParts& date)
{
    // The month is tested before DaysInMonth uses it as an index.
    constexpr int kFirstYear = 1753, kLastYear = 9999;
    return date.year >= kFirstYear && date.year <= kLastYear && date.month >= 1 && date.month <= 12 && date.day >= 1
        && date.day <= DaysInMonth(date.year, date.month) && date.hour < 24 && date.minute < 60 && date.second < 60
        && date.millisecond < 1000;
}

bool ParseDate(std::string_view text, int64_t& ms, int style)
{
    while (!text.empty() && text.front() == ' ') text.remove_prefix(1);
    while (!text.empty() && text.back() == ' ') text.remove_suffix(1);
    if (!text.empty() && text.back() == 'Z') text.remove_suffix(1);
    // Set before the checks, so a text that is refused leaves 0 in ms, and an empty one gives
    // 1900-01-01.
    ms = 0;
    if (text.empty()) return true;
    std::vector<NumberPart> parts;
    DateParts date;
    size_t used = 0;
    // The order matters: SplitNumbers makes sure that there is at least one number, ReadDay relies
    // on that, and ReadTime starts where ReadDay stopped.
    if (!SplitNumbers(text, parts) || !ReadDay(parts, style, used, date) || !ReadTime(parts, used, date) || !IsValidDate(date))
        return false;
    ms = JoinDate(date);
    return true;
}

// Picks a pattern by style, trims it to what the type holds and writes it letter by letter. With
// style 0 a datetime of 0 becomes "Jan  1 1900 12:00AM".
std::string FormatDate(int64_t ms, const SqlType& type, int style)
{
    const bool hasOwnDefault = type.kind == Kind::Date || type.kind == Kind::Time; // these are ISO without a style
    if (style == 0 && hasOwnDefault) style = kIsoStyle;
    const auto* found =
        std::find_if(std::begin(kPatterns), std::end(kPatterns), [&](const StylePattern& entry) { return entry.style == style; });
    std::string_view pattern = found == std::end(kPatterns) ? kPatterns[0].pattern : found->pattern;
    const size_t time = std::min(pattern.find_first_of("hH"), pattern.size());
    // Cuts off the time and the one character before it, be it a blank or T. A pattern that starts
    // with the hour is left whole, as nothing would remain of it.
    if (type.kind == Kind::Date && time > 0 && time < pattern.size()) pattern = pattern.substr(0, time - 1);
    // A time drops the day in front; a pattern without an hour stays as it is and shows the day.
    if (type.kind == Kind::Time && time < pattern.size()) pattern = pattern.substr(time);
    const DateParts date = SplitDate(ms);
    std::string text;
    for (char part : pattern) text += PartText(part, date);
    return text;
}

} // namespace sql
