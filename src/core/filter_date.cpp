/*
 * Turns a typed date filter into six optional numbers, from year to second, and from these into
 * something SQL can compare. Read cuts the text at the first blank, lets ReadDate and ReadTime
 * fill the parts, and checks the values. If the parts run unbroken from the year, it also sets
 * from and to; otherwise the caller uses Mask for a LIKE comparison. Callers should ask IsRange
 * before they use from and to.
 */
#include "core/filter_date.h"
#include "base/error.h"
#include "base/formats.h"
#include <algorithm>

namespace {

using Parts = std::array<std::optional<int>, DateFilter::kParts>;

bool IsAny(const QString& text) { return text == u"*" || text == u"%"; }

// Wildcards and blanks are dropped first, so "*" leaves nothing to convert and the part stays
// open.
std::optional<int> ReadPart(QString text)
{
    text.remove(' ').remove('%').remove('*');
    bool isNumber = false;
    const int number = text.toInt(&isNumber);
    return isNumber ? std::optional(number) : std::nullopt;
}

// When it returns false, parts is unchanged, so Read can go on to try the same text as a time.
bool ReadDate(const QString& text, Parts& parts)
{
    if (IsAny(text)) return true;
    const Formats& formats = Formats::Current();
    const QStringList numbers = text.split(formats.dateSeparator);
    if (numbers.size() != 3) return false;
    const QChar first = formats.shortDate.isEmpty() ? QChar('d') : formats.shortDate[0].toLower();
    // The first letter of the user's short date format decides the order of the three numbers.
    // Adding 0 turns the enumerators into int, which the array type needs.
    const std::array<int, 3> order = first == 'y' ? std::array{DateFilter::kYear + 0, DateFilter::kMonth + 0, DateFilter::kDay + 0}
        : first == 'm'                            ? std::array{DateFilter::kMonth + 0, DateFilter::kDay + 0, DateFilter::kYear + 0}
                                                  : std::array{DateFilter::kDay + 0, DateFilter::kMonth + 0, DateFilter::kYear + 0};
    for (int i = 0; i < 3; ++i) parts[order[i]] = ReadPart(numbers[i]);
    if (auto& year = parts[DateFilter::kYear]) year = FullYear(*year);
    return true;
}

bool ReadTime(const QString& text, Parts& parts)
{
    if (IsAny(text)) return true;
    const QStringList numbers = text.split(Formats::Current().timeSeparator);
    if (numbers.size() < 2 || numbers.size() > 3) return false;
    // Relies on hour, minute and second following each other in the enum; seconds that weren't
    // typed stay open.
    for (int i = 0; i < numbers.size(); ++i) parts[DateFilter::kHour + i] = ReadPart(numbers[i]);
    return true;
}

QDateTime Add(const QDateTime& from, int part)
{
    switch (part) {
    case DateFilter::kYear: return from.addYears(1);
    case DateFilter::kMonth: return from.addMonths(1);
    case DateFilter::kDay: return from.addDays(1);
    case DateFilter::kHour: return from.addSecs(3600);
    case DateFilter::kMinute: return from.addSecs(60);
    default: return from.addSecs(1);
    }
}

}

DateFilter DateFilter::Read(const QString& typed)
{
    const QString separator = Formats::Current().dateSeparator;
    // "5. 3. 2024" is joined to "5.3.2024", or its first blank would be taken for the border
    // between date and time.
    const QString text = typed.trimmed().replace(separator + ' ', separator);
    const qsizetype blank = text.indexOf(' ');
    DateFilter filter;
    // With a blank both halves must be readable; without one the text may be either a date or a
    // time.
    const bool read = blank >= 0 ? ReadDate(text.left(blank), filter.parts) && ReadTime(text.mid(blank + 1).trimmed(), filter.parts)
                                 : ReadDate(text, filter.parts) || ReadTime(text, filter.parts);
    if (!read) throw Error(QStringLiteral("Chybný formát filtru data a času."));

    const Parts& parts = filter.parts;
    // A missing year is taken as a leap year, so that 29.2. is valid.
    const QDate date(parts[kYear].value_or(2000), parts[kMonth].value_or(1), parts[kDay].value_or(1));
    const QTime time(parts[kHour].value_or(0), parts[kMinute].value_or(0), parts[kSecond].value_or(0));
    const bool anyPart = std::any_of(parts.begin(), parts.end(), [](const auto& part) { return part.has_value(); });
    // Missing parts were filled in only for this check. A lone "*" is readable but sets no part,
    // so it ends here too.
    if (!anyPart || !date.isValid() || !time.isValid()) throw Error(QStringLiteral("Chybná hodnota filtru data a času."));

    if (filter.IsRange()) {
        filter.from = QDateTime(date, time, Qt::UTC);
        // Finds the smallest unit given. Year 2024 and month 3 stop at the month: from is 1 March
        // 2024 and to is 1 April 2024, both at midnight.
        int last = kYear;
        while (last + 1 < kParts && parts[last + 1]) ++last;
        filter.to = Add(filter.from, last);
    }
    return filter;
}

bool DateFilter::IsRange() const
{
    if (!parts[kYear]) return false;
    bool ended = false;
    for (const auto& part : parts) {
        // A part after a gap, such as year and day without a month, can't be one stretch of time.
        if (part && ended) return false;
        ended = ended || !part;
    }
    return true;
}

QString DateFilter::Mask() const
{
    constexpr const char* kBehind[kParts] = {"-", "-", " ", ":", ":", "."};
    QString mask = QStringLiteral("%");
    // Builds from the seconds backwards, and neighbouring open parts share one percent sign. Only
    // day 5 and month 3 give "%-03-05 %"; only 7:00 gives "% 07:00:%".
    for (int part = kSecond; part >= kYear; --part)
        if (parts[part])
            mask = QStringLiteral("%1").arg(*parts[part], part == kYear ? 4 : 2, 10, QLatin1Char('0')) + kBehind[part] + mask;
        else if (!mask.startsWith('%'))
            mask = '%' + (kBehind[part] + mask);
    return mask;
}
