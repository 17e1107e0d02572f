// Functions over dates, which are milliseconds since Monday 1900-01-01. Weeks begin on Monday and names are Czech, as for a Czech login.
#include "sql/convert.h"
#include "sql/functions_impl.h"
#include "sql/letters.h"
#include <algorithm>
#include <array>
#include <chrono>

namespace sql {

namespace {

constexpr int64_t kHourMs = 3'600'000, kMinuteMs = 60'000, kSecondMs = 1000;
// The index is the number of the DateUnit, so the order must match the enum. DateUnitOf compares
// exactly, hence lower case only.
constexpr std::array<std::string_view, 12> kUnitNames = {
    "year", "quarter", "month", "dayofyear", "day", "week", "weekday", "iso_week", "hour", "minute", "second", "millisecond"};
constexpr std::array<std::string_view, 12> kMonthNames = {
    "leden", "únor", "březen", "duben", "květen", "červen", "červenec", "srpen", "září", "říjen", "listopad", "prosinec"};
// Begins with Monday, as WeekdayOf does.
constexpr std::array<std::string_view, 7> kDayNames = {"pondělí", "úterý", "středa", "čtvrtek", "pátek", "sobota", "neděle"};

DateUnit UnitArgument(const FunctionCall& call) { return static_cast<DateUnit>(call.Integer(0)); }

// Towards the past, also before 1900.
int64_t FloorOf(int64_t value, int64_t unit) { return (value >= 0 ? value : value - unit + 1) / unit; }

// Only for units of fixed length. Year, Quarter and Month would fall into the default and count as
// a day, so DateAdd and DateDifference handle them before calling.
int64_t UnitLength(DateUnit unit)
{
    switch (unit) {
    case DateUnit::Hour: return kHourMs;
    case DateUnit::Minute: return kMinuteMs;
    case DateUnit::Second: return kSecondMs;
    case DateUnit::Millisecond: return 1;
    case DateUnit::Week: return 7 * kDayMs;
    default: return kDayMs;
    }
}

int64_t FirstOfYear(int year)
{
    DateParts first;
    first.year = year;
    return JoinDate(first);
}

// Hands the value back, so that a result can be checked within the return statement.
int64_t ChecksDate(int64_t ms)
{
    if (!IsValidDate(SplitDate(ms))) Fail(kDateOverflow, {FormatDate(ms, {Kind::DateTime}, 121)});
    return ms;
}

// The day stays, or becomes the last one of a shorter month.
int64_t AddMonths(int64_t ms, int64_t months)
{
    constexpr int64_t kMostMonths = 12 * 10'000;
    // Checked first, so that the year computed below fits into an int.
    if (std::abs(months) > kMostMonths) Fail(kDateOverflow, {std::to_string(months)});
    DateParts date = SplitDate(ms);
    // Months counted from year 0, with January as 0. For 31 January 1900 plus one month: 22800 + 0
    // + 1 = 22801, which gives year 1900 and month 2; the day then drops from 31 to 28.
    const int64_t count = int64_t{date.year} * 12 + date.month - 1 + months;
    // Rounding down instead of towards zero keeps the month within 1 to 12 for a negative count as
    // well.
    date.year = static_cast<int>(FloorOf(count, 12));
    date.month = static_cast<int>(count - int64_t{date.year} * 12 + 1);
    while (date.day > 28 && !IsValidDate(date) && date.year >= 1753 && date.year <= 9999) --date.day;
    // The loop above leaves years out of range alone, so those dates are refused here.
    return ChecksDate(JoinDate(date));
}

// Arguments are unit, count and date. Years and quarters go through AddMonths, so 29 February plus
// a year becomes 28 February.
void DateAdd(FunctionCall& call)
{
    const int64_t count = call.Integer(1), ms = call.Integer(2);
    switch (UnitArgument(call)) {
    case DateUnit::Year: return call.Return(AddMonths(ms, count * 12));
    case DateUnit::Quarter: return call.Return(AddMonths(ms, count * 3));
    case DateUnit::Month: return call.Return(AddMonths(ms, count));
    default: return call.Return(ChecksDate(ms + count * UnitLength(UnitArgument(call))));
    }
}

// How many borders of the unit lie between: from 31 December to 1 January is a year.
void DateDifference(FunctionCall& call)
{
    const int64_t from = call.Integer(1), to = call.Integer(2);
    const DateUnit unit = UnitArgument(call);
    // Relies on Year, Quarter and Month being the first in the enum. They are compared by calendar
    // fields, so day and time play no part.
    if (unit <= DateUnit::Month) {
        const DateParts a = SplitDate(from), b = SplitDate(to);
        const int64_t years = b.year - a.year;
        if (unit == DateUnit::Year) return call.Return(years);
        // December 2023 to January 2024: 1 * 4 + 0 - 3 = 1 quarter.
        if (unit == DateUnit::Quarter) return call.Return(years * 4 + (b.month - 1) / 3 - (a.month - 1) / 3);
        return call.Return(years * 12 + b.month - a.month);
    }
    const int64_t length = UnitLength(unit);
    // Day 0 is a Monday, so one added day moves the border to Sunday. Saturday 1900-01-06 is day 5
    // and gives (5 + 1) / 7 = 0, the Sunday after it (6 + 1) / 7 = 1: one week.
    const int64_t shift = unit == DateUnit::Week ? kDayMs : 0; // here a week always begins on Sunday
    // Rounding down matters around 1900: from 23:00 on 1899-12-31 to 01:00 the next day gives 0 -
    // (-1) = 1 day, where plain division would give 0.
    call.Return(FloorOf(to + shift, length) - FloorOf(from + shift, length));
}

// The remainder of a negative number is negative in C++, so 7 is added: 1899-12-31 is day -1 and
// gives 6, a Sunday.
int64_t WeekdayOf(int64_t ms) { return ((FloorOf(ms, kDayMs) % 7) + 7) % 7; } // 0 = Monday

// The week that holds the year's first Thursday is its first one.
int64_t IsoWeekOf(int64_t ms)
{
    // The Thursday of the same week decides which year the week belongs to. Friday 2021-01-01
    // leads to 2020-12-31, day 365 counted from 0, and so to week 365 / 7 + 1 = 53.
    const int64_t thursday = ms + (3 - WeekdayOf(ms)) * kDayMs;
    return (FloorOf(thursday, kDayMs) - FirstOfYear(SplitDate(thursday).year) / kDayMs) / 7 + 1;
}

int64_t PartOf(int64_t ms, DateUnit unit)
{
    const DateParts date = SplitDate(ms);
    const auto dayOfYear = [&] { return FloorOf(ms, kDayMs) - FloorOf(FirstOfYear(date.year), kDayMs); }; // from 0
    switch (unit) {
    case DateUnit::Year: return date.year;
    // Integer division groups the months by three: March gives 5 / 3 = 1, April 6 / 3 = 2.
    case DateUnit::Quarter: return (date.month + 2) / 3;
    case DateUnit::Month: return date.month;
    case DateUnit::DayOfYear: return dayOfYear() + 1;
    case DateUnit::Day: return date.day;
    // Week 1 starts on 1 January, however short it is. 2021 began on a Friday (4), so Monday 4
    // January gives (3 + 4) / 7 + 1 = 2.
    case DateUnit::Week: return (dayOfYear() + WeekdayOf(FirstOfYear(date.year))) / 7 + 1;
    case DateUnit::Weekday: return WeekdayOf(ms) + 1;
    case DateUnit::IsoWeek: return IsoWeekOf(ms);
    case DateUnit::Hour: return date.hour;
    case DateUnit::Minute: return date.minute;
    case DateUnit::Second: return date.second;
    default: return date.millisecond;
    }
}

void DatePartNumber(FunctionCall& call) { call.Return(PartOf(call.Integer(1), UnitArgument(call))); }
void DateYear(FunctionCall& call) { call.Return(int64_t{SplitDate(call.Integer(0)).year}); }
void DateMonth(FunctionCall& call) { call.Return(int64_t{SplitDate(call.Integer(0)).month}); }
void DateDay(FunctionCall& call) { call.Return(int64_t{SplitDate(call.Integer(0)).day}); }

// The result is text for any unit: months and weekdays by name, other parts as digits. Parts count
// from 1, the arrays from 0.
void DatePartName(FunctionCall& call)
{
    const DateUnit unit = UnitArgument(call);
    const int64_t part = PartOf(call.Integer(1), unit);
    if (unit == DateUnit::Month) return call.Return(kMonthNames[static_cast<size_t>(part - 1)]);
    if (unit == DateUnit::Weekday) return call.Return(kDayNames[static_cast<size_t>(part - 1)]);
    call.Return(std::string_view(std::to_string(part)));
}

void DateEndOfMonth(FunctionCall& call)
{
    DateParts first = SplitDate(call.Integer(0));
    // From the first day AddMonths never has to shorten the day. For 15 February 2024 it reaches 1
    // March, and one day less is 29 February.
    first.day = 1;
    // Without this the time of day would stay in the result.
    first.hour = first.minute = first.second = first.millisecond = 0;
    call.Return(AddMonths(JoinDate(first), 1 + (call.Has(1) ? call.Integer(1) : 0)) - kDayMs);
}

void DateFromParts(FunctionCall& call)
{
    constexpr int64_t kTooMuch = 100'000;
    // Limited before the cast to int: 4294967297 would otherwise wrap round to 1 and pass as a
    // month.
    const auto part = [&](int index) { return static_cast<int>(std::clamp(call.Integer(index), -kTooMuch, kTooMuch)); };
    const DateParts date{part(0), part(1), part(2)};
    if (!IsValidDate(date))
        Fail(kInvalidDateParts, {std::to_string(date.year) + ", " + std::to_string(date.month) + ", " + std::to_string(date.day)});
    call.Return(JoinDate(date));
}

void DateIsValid(FunctionCall& call)
{
    int64_t ms = 0;
    // NULL answers 0, not NULL. Empty and blank texts are refused ahead of ParseDate, so their
    // answer does not depend on it; the parsed date itself is dropped.
    const bool valid = !call.IsNull(0) && !WithoutTrailingBlanks(call.Text(0)).empty() && ParseDate(call.Text(0), ms);
    call.Return(int64_t{valid});
}

void DateNowUniversal(FunctionCall& call)
{
    using namespace std::chrono;
    const int64_t since1970 = duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
    DateParts epoch;
    epoch.year = 1970;
    // The system clock counts from 1970, dates here from 1900; JoinDate of 1970-01-01 gives the
    // 2,208,988,800,000 ms between them.
    call.Return(since1970 + JoinDate(epoch));
}

// t_eomonth stands here twice because SQLite picks a function by its name and number of arguments.
constexpr NativeFunction kDateFunctions[] = {
    {"t_dateadd", 3, DateAdd},
    {"t_datediff", 3, DateDifference},
    {"t_datepart", 2, DatePartNumber},
    {"t_datename", 2, DatePartName},
    {"t_year", 1, DateYear},
    {"t_month", 1, DateMonth},
    {"t_day", 1, DateDay},
    {"t_eomonth", 1, DateEndOfMonth},
    {"t_eomonth", 2, DateEndOfMonth},
    {"t_datefromparts", 3, DateFromParts},
    {"t_isdate", 1, DateIsValid, NativeFunction::TakesNull},
    {"t_getutcdate", 0, DateNowUniversal, NativeFunction::Varies},
};

}

// A name that is not in the list gives 12, one past Millisecond.
DateUnit DateUnitOf(std::string_view name)
{
    return static_cast<DateUnit>(std::find(kUnitNames.begin(), kUnitNames.end(), name) - kUnitNames.begin());
}

std::span<const NativeFunction> DateFunctions() { return kDateFunctions; }

} // namespace sql
