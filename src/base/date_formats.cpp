// Dates and times by pattern, both ways.
#include "base/formats.h"
#include <QRegularExpression>
#include <algorithm>
#include <span>

namespace {

enum class DatePart { Literal, Day, Month, Year, Hour, Minute, Second, Milli, AmPm, AmPmShort, DayName, MonthName };
// The count chooses the width of a number, or between short and full names.
struct DateItem {
    DatePart part;
    int count = 1; // letters in the pattern
    QString text; // of a literal
};
using DateItems = std::vector<DateItem>;

// Appends to items, so a pattern named by another, such as the short date behind "c", lands in its
// place. The patterns in formats must not lead back to themselves, or the recursion would not end.
void ReadPattern(const QString& pattern, const Formats& formats, bool withTime, DateItems& items)
{
    bool behindHour = false;
    auto add = [&](DatePart part, int count = 1, const QString& text = {}) { items.push_back({part, count, text}); };
    for (qsizetype i = 0; i < pattern.size();) {
        QChar c = pattern[i].toLower();
        if (c == '\'' || c == '"') {
            qsizetype end = pattern.indexOf(pattern[i], i + 1);
            // A quote that is never closed makes the rest of the pattern literal; i then passes
            // the end, which the loop condition allows for.
            if (end < 0) end = pattern.size();
            add(DatePart::Literal, 1, pattern.mid(i + 1, end - i - 1));
            i = end + 1;
            continue;
        }
        QStringView rest = QStringView(pattern).mid(i);
        auto isNext = [&](QLatin1StringView word) { return rest.startsWith(word, Qt::CaseInsensitive); };
        // Tested before single letters, or the "m" in "am/pm" would be read as a month.
        if (isNext(QLatin1StringView("am/pm")) || isNext(QLatin1StringView("ampm")) || isNext(QLatin1StringView("a/p"))) {
            bool isShort = rest[1] == '/';
            add(isShort ? DatePart::AmPmShort : DatePart::AmPm);
            i += isShort ? 3 : rest[2] == '/' ? 5 : 4;
            continue;
        }
        int count = 1;
        while (i + count < pattern.size() && pattern[i + count].toLower() == c) ++count;
        // In "hh:mm" the letters mean minutes, in "dd.mm." the month. Three or more are always the
        // month.
        bool minutes = c == 'm' && behindHour && count <= 2;
        bool known = true;
        switch (c.unicode()) {
        case 'd':
            if (count >= 5)
                ReadPattern(count == 5 ? formats.shortDate : formats.longDate, formats, withTime, items);
            else
                add(count > 2 ? DatePart::DayName : DatePart::Day, count);
            break;
        case 'm': add(minutes ? DatePart::Minute : count > 2 ? DatePart::MonthName : DatePart::Month, count); break;
        case 'y': add(DatePart::Year, count); break;
        case 'h': add(DatePart::Hour, count); break;
        case 'n': add(DatePart::Minute, count); break;
        case 's': add(DatePart::Second, count); break;
        case 'z': add(DatePart::Milli, count); break;
        case 't': ReadPattern(count == 1 ? formats.shortTime : formats.longTime, formats, withTime, items); break;
        case 'c':
            ReadPattern(formats.shortDate, formats, withTime, items);
            if (withTime) ReadPattern(' ' + formats.longTime, formats, withTime, items);
            break;
        default:
            known = false;
            // The run may be longer, but each such character is added singly, so that every
            // separator is replaced by itself.
            count = 1;
            add(DatePart::Literal, 1, c == '/' ? formats.dateSeparator : c == ':' ? formats.timeSeparator : QString(pattern[i]));
        }
        // Literals leave the mark alone; otherwise the colon in "hh:mm" would turn the minutes
        // into a month.
        if (known) behindHour = c == 'h';
        i += count;
    }
}

QString Padded(int number, int width) { return QString::number(number).rightJustified(width, '0'); }

// Takes the longest of the names that the text starts with; -1 when none does.
int TakeName(QStringView& text, std::span<const QString> names)
{
    int best = -1;
    // Starting from 0 also passes over empty names, which any text starts with. The longest match
    // matters in Czech, where "červen" begins "červenec".
    qsizetype length = 0;
    for (size_t i = 0; i < names.size(); ++i)
        if (names[i].size() > length && text.startsWith(names[i], Qt::CaseInsensitive)) {
            best = int(i);
            length = names[i].size();
        }
    // Without a match nothing is cut off, so the caller can try another list on the same text.
    text = text.mid(length);
    return best;
}

// The limit on digits splits numbers that have nothing between them: "yyyymmdd" reads 20240305 as
// 2024, 03 and 05. Without a digit the text stays as it was.
bool TakeNumber(QStringView& text, int maxDigits, int& number, int& digits)
{
    number = digits = 0;
    while (digits < maxDigits && digits < text.size() && text[digits] >= '0' && text[digits] <= '9')
        number = number * 10 + text[digits++].digitValue();
    text = text.mid(digits);
    return digits > 0;
}

// Shared by all reading in the program. Until SetMonthOfWork gives a valid date, YearOf uses the
// clock.
QDate monthOfWork;

// Picks the year near the month of work when the two months lie more than eight apart. With work
// in December 2024, a typed January becomes 2025; with work in January 2025, a typed December
// becomes 2024 under TypedPast and 2025 otherwise.
int YearOf(int month, MissingYear missing)
{
    constexpr int kFar = 8;
    if (missing == MissingYear::OfClock || !monthOfWork.isValid()) return QDate::currentDate().year();
    const int ahead = month - monthOfWork.month();
    if (ahead < -kFar) return monthOfWork.year() + 1;
    return monthOfWork.year() - (missing == MissingYear::TypedPast && ahead > kFar);
}

// In the date fields 0 means not given, so readers that must refuse a typed zero do it before
// Build.
struct DateFields {
    int year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0, milli = 0;
    int half = -1; // 0 before noon, 1 after it

    bool Build(DateTime& out) const
    {
        // The remainder turns 12 into 0 first: 12 am gives 0, 12 pm gives 12 and 3 pm gives 15.
        int hour24 = half < 0 ? hour : hour % 12 + 12 * half;
        QTime time(hour24, minute, second, milli);
        // The typed hour is tested as well, since 13 pm would come out as a valid 13:00.
        if (!time.isValid() || (half >= 0 && (hour < 1 || hour > 12))) return false;
        bool noDate = year == 0 && month == 0 && day == 0;
        // A time alone falls on day zero of the count, which FormatDateTime recognises again.
        // Otherwise missing parts become the current year, January or the first day.
        QDate date = noDate ? QDate(1899, 12, 30) : QDate(year ? year : QDate::currentDate().year(), month ? month : 1, day ? day : 1);
        if (!date.isValid()) return false;
        out = DateTime(date, time);
        return true;
    }
};

// Cuts what it has read off the front of text. After a failure the fields may be partly filled, so
// the caller must give up.
bool ReadItem(const DateItem& item, const Formats& formats, QStringView& text, DateFields& fields)
{
    int digits = 0, number = 0;
    auto take = [&](int maxDigits, int& field) { return TakeNumber(text, maxDigits, field, digits); };
    switch (item.part) {
    case DatePart::Literal: {
        // The text was trimmed before this item, so blanks in the literal must go too. A literal
        // of blanks alone then matches anything.
        QString wanted = item.text.trimmed();
        if (!text.startsWith(wanted, Qt::CaseInsensitive)) return false;
        text = text.mid(wanted.size());
        return true;
    }
    case DatePart::Day: return take(2, fields.day);
    case DatePart::Month: return take(2, fields.month);
    case DatePart::Year:
        if (!take(item.count <= 2 ? 2 : 4, number)) return false;
        // Even "yyyy" accepts a short year: 24 becomes 2024, while three or four digits are taken
        // as written.
        fields.year = digits > 2 ? number : FullYear(number);
        return true;
    case DatePart::Hour: return take(2, fields.hour);
    case DatePart::Minute: return take(2, fields.minute);
    case DatePart::Second: return take(2, fields.second);
    case DatePart::Milli: return take(3, fields.milli);
    case DatePart::AmPm:
    case DatePart::AmPmShort: {
        // The morning names stand at even places and the afternoon names at odd ones, which the
        // remainder below relies on. No match gives -1, and half stays unset.
        const QString halves[] = {formats.am, formats.pm, "am", "pm", "a", "p"};
        int name = TakeName(text, halves);
        fields.half = name % 2;
        return name >= 0;
    }
    // The name is only passed over; it is not compared with the weekday of the date.
    case DatePart::DayName: return TakeName(text, item.count == 3 ? formats.shortDays : formats.days) >= 0;
    case DatePart::MonthName:
        // The form used beside a day is tried first, then the plain one. Adding 1 turns "not
        // found" into 0, which means no month yet.
        if (item.count > 3) fields.month = TakeName(text, formats.monthsOfDay) + 1;
        if (fields.month == 0) fields.month = TakeName(text, item.count == 3 ? formats.shortMonths : formats.months) + 1;
        return fields.month > 0;
    }
    return false;
}

bool ReadByPattern(const QString& pattern, const Formats& formats, const QString& text, DateTime& out)
{
    DateItems items;
    // The time separator in the text decides whether "c" expects a time behind the date.
    ReadPattern(pattern, formats, text.contains(formats.timeSeparator), items);
    DateFields fields;
    QStringView rest = QStringView(text).trimmed();
    bool dateDone = false;
    for (const DateItem& item : items) {
        rest = rest.trimmed();
        if (rest.isEmpty() && dateDone) break; // a date without its time is midnight
        if (!ReadItem(item, formats, rest, fields)) return false;
        dateDone = fields.year && fields.month && fields.day;
    }
    return rest.trimmed().isEmpty() && fields.Build(out);
}

bool ReadFreely(const QString& shortDate, const QString& text, DateTime& out, MissingYear missingYear)
{
    // The back reference wants both dashes or none: 2024-03-05 and 20240305 pass, 2024-0305 does
    // not.
    static const QRegularExpression iso(R"(^(\d{4})(-?)(\d\d)\2(\d\d)(?:[ T]+|$))");
    static const QRegularExpression local(R"(^(\d{1,4})\s*[./-]\s*(\d{1,2})(?:\s*[./-]\s*(\d{1,4})?)?(?:\s+|$))");
    static const QRegularExpression time(
        R"(^(\d{1,2}):(\d\d?)(?::(\d\d?)(?:[.,](\d{1,9}))?)?(?:\s*([ap])\.?m\.?)?$)", QRegularExpression::CaseInsensitiveOption);
    QString rest = text.trimmed();
    if (rest.isEmpty()) return false;
    DateFields fields;
    if (auto match = iso.match(rest); match.hasMatch()) {
        fields.year = match.captured(1).toInt();
        fields.month = match.captured(3).toInt();
        fields.day = match.captured(4).toInt();
        rest = rest.mid(match.capturedEnd());
        // Build would fill in a zero as a missing part, so a typed 00 must be refused here.
        if (!fields.year || !fields.month || !fields.day) return false;
    } else if (auto match = local.match(rest); match.hasMatch()) {
        // The order of the parts is that of the short date.
        QList<QPair<qsizetype, int*>> order = {{shortDate.indexOf('d'), &fields.day}, {shortDate.indexOf('m'), &fields.month}};
        // Without a year only day and month are put in order, so "5.3." is read as well as
        // "5.3.24".
        if (match.hasCaptured(3)) order += {shortDate.indexOf('y'), &fields.year};
        // The places of the letters in the short date assign the captures: with "m/d/yyyy", 3/5/24
        // is month 3, day 5, year 2024.
        std::sort(order.begin(), order.end(), [](auto& a, auto& b) { return a.first < b.first; });
        for (int i = 0; i < order.size(); ++i) {
            *order[i].second = match.captured(i + 1).toInt();
            if (order[i].second == &fields.year && match.capturedLength(i + 1) <= 2) fields.year = FullYear(fields.year);
        }
        rest = rest.mid(match.capturedEnd());
        if (!fields.month || !fields.day) return false;
        // Comes after the loop because YearOf needs the month, which may be either part.
        if (!fields.year) fields.year = YearOf(fields.month, missingYear);
    }
    if (!rest.isEmpty()) {
        // A time may also stand alone, when neither date form matched and rest is still the whole
        // text.
        auto match = time.match(rest);
        if (!match.hasMatch()) return false;
        fields.hour = match.captured(1).toInt();
        fields.minute = match.captured(2).toInt();
        fields.second = match.captured(3).toInt();
        // The digits are a fraction of a second, filled or cut to three: ".5" gives 500, ".1234"
        // gives 123, and none gives 0.
        fields.milli = match.captured(4).leftJustified(3, '0', true).toInt();
        if (match.hasCaptured(5)) fields.half = match.captured(5).toLower() == "p";
    }
    return fields.Build(out);
}

}

QString Formats::FormatDateTime(DateTime value, const QString& pattern) const
{
    QDate date = value.Date();
    QTime time = value.Time();
    bool midnight = time == QTime(0, 0);
    // A value within day zero is a time without a date, so by default its date is not shown.
    if (pattern.isEmpty() && value.days >= 0 && value.days < 1 && !midnight) return FormatDateTime(value, longTime);
    DateItems items;
    ReadPattern(pattern.isEmpty() ? QStringLiteral("c") : pattern, *this, !midnight, items);
    // Gathered before writing, since an item may depend on a later one: in "h:nn am/pm" the hour
    // comes before its mark.
    bool halves = false, hasDay = false;
    for (const DateItem& item : items) {
        halves |= item.part == DatePart::AmPm || item.part == DatePart::AmPmShort;
        hasDay |= item.part == DatePart::Day;
    }
    QString out;
    for (const DateItem& item : items) {
        switch (item.part) {
        case DatePart::Literal: out += item.text; break;
        case DatePart::Day: out += Padded(date.day(), item.count); break;
        case DatePart::Month: out += Padded(date.month(), item.count); break;
        case DatePart::Year: out += item.count <= 2 ? Padded(date.year() % 100, 2) : Padded(date.year(), 4); break;
        // On the 12-hour clock 0 and 12 both show as 12, and 13 shows as 1.
        case DatePart::Hour: out += Padded(halves ? (time.hour() + 11) % 12 + 1 : time.hour(), std::min(item.count, 2)); break;
        case DatePart::Minute: out += Padded(time.minute(), std::min(item.count, 2)); break;
        case DatePart::Second: out += Padded(time.second(), std::min(item.count, 2)); break;
        case DatePart::Milli: out += Padded(time.msec(), std::min(item.count, 3)); break;
        case DatePart::AmPm: out += time.hour() < 12 ? am : pm; break;
        case DatePart::AmPmShort: out += time.hour() < 12 ? 'a' : 'p'; break;
        case DatePart::DayName: out += (item.count == 3 ? shortDays : days)[date.dayOfWeek() - 1]; break;
        // A day anywhere in the pattern chooses the form that goes with a day number, except for
        // short names.
        case DatePart::MonthName: out += (item.count == 3 ? shortMonths : hasDay ? monthsOfDay : months)[date.month() - 1]; break;
        }
    }
    return out;
}

int FullYear(int year)
{
    constexpr int kLast = 49; // as the database reads them: nobody at work was born before 1950
    // 49 gives 2049 and 50 gives 1950. Years outside 0 to 99 come back unchanged.
    return year < 0 || year > 99 ? year : year + (year > kLast ? 1900 : 2000);
}

// Affects later reading only; an invalid date brings back the year of the clock.
void SetMonthOfWork(QDate month) { monthOfWork = month; }

bool Formats::ReadDateTime(const QString& text, DateTime& out, const QString& pattern, MissingYear missingYear) const
{
    // missingYear counts only in free reading; by pattern, Build takes a missing year from the
    // clock.
    return pattern.isEmpty() ? ReadFreely(shortDate, text, out, missingYear) : ReadByPattern(pattern, *this, text, out);
}
