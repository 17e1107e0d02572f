// How values form groups: by parts of a date, by age, by first letter, by steps.
#include "base/formats.h"
#include "controls/pivot_fields.h"
#include <cmath>

namespace {
// Counts completed months only: from 31 January to 28 February gives 1 - 1 = 0, because the day is
// not reached yet.
int WholeMonths(QDate from, QDate to)
{
    const int months = (to.year() - from.year()) * 12 + to.month() - from.month();
    return to.day() < from.day() ? months - 1 : months;
}

Variant DatePart(PivotInterval interval, QDate date)
{
    switch (interval) {
    case PivotInterval::Date: return date;
    case PivotInterval::DateDay: return date.day();
    case PivotInterval::DateDayOfWeek: return date.dayOfWeek();
    case PivotInterval::DateDayOfYear: return date.dayOfYear();
    // Weeks begin on Monday. In a month that starts on Wednesday (3), Sunday the 5th gives (5 + 3
    // - 2) / 7 + 1 = 1 and Monday the 6th gives 2.
    case PivotInterval::DateWeekOfMonth: return (date.day() + QDate(date.year(), date.month(), 1).dayOfWeek() - 2) / 7 + 1;
    case PivotInterval::DateWeekOfYear: return date.weekNumber();
    case PivotInterval::DateMonth: return date.month();
    case PivotInterval::DateQuarter: return (date.month() + 2) / 3;
    default: return date.year();
    }
}

bool IsAge(PivotInterval interval) { return interval >= PivotInterval::YearAge && interval <= PivotInterval::DayAge; }
}

// Gives the value under which a row falls into its group; equal results form one group. Nulls,
// Default and Custom pass through unchanged, while a value that can't be read as the needed type
// becomes an empty Variant.
Variant PivotGroupValue(PivotInterval interval, int range, const Variant& value, QDate today)
{
    if (interval == PivotInterval::Default || interval == PivotInterval::Custom || value.IsNull()) return value;
    const double step = std::max(1, range);
    if (interval == PivotInterval::Numeric) {
        double number = 0;
        // Rounds down, not towards zero, so that groups are equally wide on both sides of it: with
        // step 10, 17 goes to 10 and -3 to -10.
        return value.ReadDouble(number) ? Variant(std::floor(number / step) * step) : Variant();
    }
    if (interval == PivotInterval::Alphabetical) {
        const QString text = value.ToText().trimmed().toUpper();
        return text.startsWith("CH") ? Variant("CH") : text.isEmpty() ? Variant() : Variant(text.left(1)); // one letter in Czech
    }
    DateTime moment;
    if (!value.ReadDateTime(moment)) return {};
    const QDate date = moment.Date();
    if (!IsAge(interval)) return DatePart(interval, date);
    const double days = double(date.daysTo(today));
    const double age = interval == PivotInterval::YearAge ? std::floor(WholeMonths(date, today) / 12.)
        : interval == PivotInterval::MonthAge             ? WholeMonths(date, today)
        : interval == PivotInterval::WeekAge              ? std::floor(days / 7)
                                                          : days;
    // The group is named by its lower end: 37 years with step 10 give 30. A date after today has a
    // negative age and is rounded down too.
    return std::floor(age / step) * step;
}

// Needs the same interval and range that made the group, since only its lower end is stored: 30
// with range 10 reads as 30 – 39.
QString PivotGroupText(PivotInterval interval, int range, const Variant& group)
{
    const Formats& formats = Formats::Current();
    // At least 1, because number - 1 below is unsigned and would wrap round at 0.
    const size_t number = size_t(std::max<qint64>(1, group.ToInt()));
    switch (interval) {
    case PivotInterval::DateDayOfWeek: return formats.days[(number - 1) % 7];
    case PivotInterval::DateMonth: return formats.months[(number - 1) % 12];
    case PivotInterval::DateQuarter: return QString("%1. čtvrtletí").arg(number);
    case PivotInterval::DateWeekOfMonth:
    case PivotInterval::DateWeekOfYear: return QString("%1. týden").arg(number);
    default: break;
    }
    if (interval != PivotInterval::Numeric && !IsAge(interval)) return group.ToText();
    if (range <= 1) return formats.FormatNumber(group.ToDouble(), ",0");
    return formats.FormatNumber(group.ToDouble(), ",0") + " – " + formats.FormatNumber(group.ToDouble() + range - 1, ",0");
}
