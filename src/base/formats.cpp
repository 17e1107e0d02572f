// The forms of each language, numbers by pattern and texts with arguments.
#include "base/formats.h"
#include "base/error.h"
#include "base/own_texts.h"
#include "base/workbook.h"
#include <QHash>
#include <QLocale>
#include <algorithm>
#include <cmath>
#include <unordered_map>

namespace {

struct LanguageForms {
    int id;
    QLocale::Language language;
    QLocale::Territory territory;
    const char* shortDate;
    const char* longDate;
};
// The first row is also the fallback: ForLanguage starts from it and moves on only when an id
// matches, so English must stay in front.
constexpr LanguageForms kLanguages[] = {
    {1033, QLocale::English, QLocale::UnitedStates, "mm/dd/yyyy", "mmmm d, yyyy"},
    {1029, QLocale::Czech, QLocale::Czechia, "dd.mm.yyyy", "d. mmmm yyyy"},
    {1051, QLocale::Slovak, QLocale::Slovakia, "dd.mm.yyyy", "d. mmmm yyyy"},
    {1031, QLocale::German, QLocale::Germany, "dd.mm.yyyy", "d. mmmm yyyy"},
    {1038, QLocale::Hungarian, QLocale::Hungary, "yyyy.mm.dd", "yyyy. mmmm d."},
    {1045, QLocale::Polish, QLocale::Poland, "dd.mm.yyyy", "d mmmm yyyy"},
    {1049, QLocale::Russian, QLocale::Russia, "dd.mm.yyyy", "d mmmm yyyy"},
    {1058, QLocale::Ukrainian, QLocale::Ukraine, "dd.mm.yyyy", "d mmmm yyyy"},
};

Formats& Global()
{
    // Czech until SetCurrent assigns other forms. There is one object for the whole process, so a
    // reference taken from Current() earlier shows the new forms after that.
    static Formats formats = Formats::ForLanguage(1029);
    return formats;
}

// A number as 0.DIGITS times ten to the power of `point`; no digits mean zero.
struct DecimalDigits {
    QByteArray digits;
    int point = 0;
};

// As many digits as a double holds for certain, so that 1.005 is a half and rounds up.
DecimalDigits SplitDigits(double value, int decimals)
{
    DecimalDigits result;
    QByteArray& digits = result.digits;
    // Most numbers are amounts to the penny: of at most 15 digits, they are what the division gives, and quick to take apart.
    constexpr double kPennies = 100, kMostPennies = 1e15;
    // The amount in hundredths counts only if dividing it by 100 gives the very same double. 12.5
    // gives 1250, so digits "1250" with point 2; 0.05 gives "5" with point -1. 1.005 fails the
    // test and takes the slower way.
    const double amount = std::fabs(value), pennies = std::round(amount * kPennies);
    if (pennies < kMostPennies && pennies / kPennies == amount) {
        digits = QByteArray::number(qint64(pennies));
        result.point = int(digits.size()) - 2;
    } else {
        // One digit, a point, 14 more digits and an exponent. The digits are taken without the
        // point, and the exponent grows by one because the value is read as 0.DIGITS: 1.005
        // becomes "100500000000000" with point 1.
        const QByteArray text = QByteArray::number(amount, 'e', 14);
        digits = text.left(1) + text.mid(2, 14);
        result.point = text.mid(text.indexOf('e') + 1).toInt() + 1;
    }
    // How many digits stay. Below zero, even the digit that decides the rounding lies behind the
    // first one, so the number is zero: 0.004 to one decimal has point -2 and keep -1. At exactly
    // zero it may still round up: 0.05 to one decimal becomes 0.1.
    qsizetype keep = qsizetype(result.point) + decimals;
    if (keep < 0) return {};
    if (keep < digits.size()) {
        bool up = digits[keep] >= '5';
        digits.truncate(keep);
        // The carry runs leftwards over nines. 9.996 to two decimals keeps "999", which turns into
        // "000" and leaves the carry over.
        qsizetype i = keep;
        while (up && i > 0 && digits[i - 1] == '9') digits[--i] = '0';
        if (up && i > 0)
            ++digits.data()[i - 1];
        else if (up) {
            // The carry has passed the first digit, so the number gains a place: "000" becomes
            // "1000" and the point moves from 1 to 2, which reads 10.00.
            digits.prepend('1');
            ++result.point;
        }
    }
    while (digits.endsWith('0')) digits.chop(1);
    // Zero has one form only, no digits and point 0. FormatNumber recognizes a value that was
    // rounded away by its empty digits.
    if (digits.isEmpty()) result.point = 0;
    return result;
}

// The pattern's characters with quoted texts marked, cut at ";".
struct PatternChar {
    QChar c;
    bool literal;
};
// A quoted text ends only at the sign that opened it, so the other quote sign and ";" can stand
// inside. The quotes themselves are dropped. Outside quotes, anything but 0 # , and . counts as
// literal too.
std::vector<std::vector<PatternChar>> SplitSections(const QString& pattern)
{
    // There is one section from the start, even for an empty pattern. ReadPattern relies on this:
    // there an empty list means that the pattern has not been read yet.
    std::vector<std::vector<PatternChar>> sections(1);
    QChar quote;
    for (QChar c : pattern) {
        if (!quote.isNull() && c == quote)
            quote = QChar();
        else if (!quote.isNull())
            sections.back().push_back({c, true});
        else if (c == '\'' || c == '"')
            quote = c;
        else if (c == ';')
            sections.emplace_back();
        else
            sections.back().push_back({c, !QStringLiteral("0#,.").contains(c)});
    }
    return sections;
}

// Counts of placeholders on either side of the point, and how many digits must be written there
// even if they are zeros.
struct SectionLayout {
    int whole = 0, wholeZeros = 0, decimals = 0, decimalZeros = 0;
    bool grouping = false;
};
SectionLayout Measure(const std::vector<PatternChar>& section)
{
    SectionLayout layout;
    bool behindPoint = false;
    for (const PatternChar& part : section) {
        if (part.literal) continue;
        if (part.c == '.')
            behindPoint = true;
        else if (part.c == ',')
            layout.grouping = true;
        else if (behindPoint) {
            ++layout.decimals;
            // The last 0 decides, and a # before it counts with it: "0.#0" has two decimals and
            // writes both.
            if (part.c == '0') layout.decimalZeros = layout.decimals;
        } else {
            ++layout.whole;
            // From the first 0 on each placeholder counts, a # too: "#0##" writes at least three
            // digits.
            if (part.c == '0' || layout.wholeZeros) ++layout.wholeZeros;
        }
    }
    return layout;
}

// Each pattern is taken apart once: grids and reports write numbers by the million.
using Section = std::pair<std::vector<PatternChar>, SectionLayout>;
const std::vector<Section>& ReadPattern(const QString& pattern)
{
    // One cache for each thread, so no lock is needed. References to entries of an unordered_map
    // stay valid when others are added, so callers may keep the result while further patterns are
    // read.
    static thread_local std::unordered_map<QString, std::vector<Section>> known;
    std::vector<Section>& sections = known[pattern];
    if (sections.empty())
        for (std::vector<PatternChar>& section : SplitSections(pattern)) {
            // Measured before the section is moved into the list, as the move empties it.
            const SectionLayout layout = Measure(section);
            sections.emplace_back(std::move(section), layout);
        }
    return sections;
}

// Writes the digits into the pattern from left to right. The sign is not handled here;
// FormatNumber puts it in front.
QString Fill(const std::vector<PatternChar>& section, const SectionLayout& layout, const DecimalDigits& number, const Formats& formats)
{
    // For 12.34 the digits are "1234" with point 2: place 1 gives '1', place 0 gives '2' and place
    // -1 gives '3'. Places outside the digits read as 0.
    auto digitAt = [&](int place) { // place 0 stands before the point, -1 behind it
        int index = number.point - 1 - place;
        return index >= 0 && index < number.digits.size() ? QChar(number.digits[index]) : QChar('0');
    };
    // Leading places are written only where the number has digits or the pattern has zeros, so 0
    // in "#" writes nothing and 5 in "000" writes "005".
    int wholeDigits = std::max(number.point, layout.wholeZeros);
    int decimals = std::max(int(number.digits.size()) - number.point, layout.decimalZeros);
    QString out;
    int place = layout.whole; // of the next placeholder, counted down
    bool started = false, behindPoint = false;
    // A separator follows each place that is a multiple of three, except the last: in 1234567 it
    // stands behind the 1 (place 6) and the 4 (place 3).
    auto writeWhole = [&](int at) {
        out += digitAt(at);
        if (layout.grouping && at > 0 && at % 3 == 0) out += formats.group;
    };
    for (const PatternChar& part : section) {
        if (part.literal)
            out += part.c;
        else if (part.c == '.' && !behindPoint) {
            // A pattern such as ".00" has no placeholder for the whole part, so its digits are
            // written here, before the decimal sign.
            behindPoint = true;
            if (!started)
                for (int at = wholeDigits - 1; at >= 0; --at) writeWhole(at);
            place = 0;
            // "0.##" writes 5 as "5", without a sign that nothing follows.
            if (decimals > 0) out += formats.decimal;
        } else if (part.c == '0' || part.c == '#') {
            --place;
            if (behindPoint) {
                if (-place <= decimals) out += digitAt(place);
                continue;
            }
            // Literals keep their distance from the point: 12345 in "00-00" gives "123-45", with
            // the extra digit in front.
            if (!started) // the first placeholder takes what the pattern has no room for
                for (int at = wholeDigits - 1; at > place; --at) writeWhole(at);
            started = true;
            if (place < wholeDigits) writeWhole(place);
        }
    }
    return out;
}

// "1.234.567" is a number, the date "12.5.2026" is none.
bool PartsThousands(const QString& digits, QChar separator)
{
    // The first part may have any length, and a text without the separator passes.
    const QStringList parts = digits.split(separator);
    return std::all_of(parts.begin() + 1, parts.end(), [](const QString& part) { return part.size() == 3; });
}

QString PlainNumber(double value, int minDecimals, int maxDecimals, bool grouping, const Formats& formats)
{
    // The pattern always has a point; Fill leaves it out when there are no decimals.
    QString pattern = (grouping ? ",0." : "0.") + QString(minDecimals, '0') + QString(maxDecimals - minDecimals, '#');
    return formats.FormatNumber(value, pattern);
}

}

// Symbols and names come from Qt's data for the chosen language, the order of dates from the table
// above.
Formats Formats::ForLanguage(int language)
{
    const LanguageForms* forms = &kLanguages[0];
    for (const LanguageForms& candidate : kLanguages)
        if (candidate.id == language) forms = &candidate;
    QLocale locale(forms->language, forms->territory);
    Formats f;
    // An unknown id is kept as given although the forms are English. InLanguage compares it with
    // the Czech one only, so it shows English as well.
    f.language = language;
    f.decimal = locale.decimalPoint();
    f.group = locale.groupSeparator();
    f.currency = locale.currencySymbol();
    f.shortDate = QString::fromLatin1(forms->shortDate);
    f.longDate = QString::fromLatin1(forms->longDate);
    f.dateSeparator = f.shortDate.contains('.') ? QStringLiteral(".") : QStringLiteral("/");
    f.timeSeparator = ':';
    f.shortTime = QStringLiteral("hh:nn");
    f.longTime = QStringLiteral("hh:nn:ss");
    f.am = locale.amText();
    f.pm = locale.pmText();
    for (int i = 0; i < 12; ++i) {
        // Standalone names are for a month on its own, the others for one behind a day's number;
        // in Czech "leden" and "ledna".
        f.months[i] = locale.standaloneMonthName(i + 1);
        f.monthsOfDay[i] = locale.monthName(i + 1);
        f.shortMonths[i] = locale.standaloneMonthName(i + 1, QLocale::ShortFormat);
    }
    for (int i = 0; i < 7; ++i) {
        f.days[i] = locale.standaloneDayName(i + 1);
        f.shortDays[i] = locale.standaloneDayName(i + 1, QLocale::ShortFormat);
    }
    return f;
}

const Formats& Formats::Current() { return Global(); }
void Formats::SetCurrent(Formats formats) { Global() = std::move(formats); }

namespace {
// Kept for each thread: FindOwnText knows only the texts that InLanguage returned on the same
// thread.
QHash<QString, OwnText>& OwnTexts() // by what was shown
{
    static thread_local QHash<QString, OwnText> texts;
    return texts;
}
}

QString InLanguage(const char* czech, const char* english)
{
    constexpr int kCzech = 1029;
    const QString shown = QString::fromUtf8(Formats::Current().language == kCzech ? czech : english);
    // When two pairs show the same text, the first one stays.
    if (!OwnTexts().contains(shown)) OwnTexts().insert(shown, {QString::fromUtf8(czech), QString::fromUtf8(english)});
    return shown;
}

// A text that InLanguage did not return stands for both languages, so the caller always gets
// something to show.
OwnText FindOwnText(const QString& shown) { return OwnTexts().value(shown, {shown, shown}); }

QString Formats::FormatNumber(double value, const QString& pattern) const
{
    // Infinity and not-a-number have no digits to put into a pattern.
    if (!std::isfinite(value)) return QString::number(value);
    if (pattern.isEmpty()) {
        // In this range 24 decimals are enough for all 15 digits: those of a number just above
        // 1e-9 end at the 23rd decimal. Larger and smaller numbers are left to the general form,
        // which may use an exponent.
        if (std::fabs(value) < 1e15 && (value == 0 || std::fabs(value) >= 1e-9)) {
            static const QString everyDigit = "0." + QString(24, '#');
            return FormatNumber(value, everyDigit);
        }
        return QString::number(value, 'g', 15).replace('.', decimal);
    }
    const std::vector<Section>& sections = ReadPattern(pattern);
    // A missing or empty section falls back to the first one, so "0.00;;" formats negative numbers
    // and zero like positive ones.
    auto usable = [&](size_t i) { return sections.size() > i && !sections[i].first.empty(); };
    size_t section = value == 0 && usable(2) ? 2 : value < 0 && usable(1) ? 1 : 0;
    const auto& [parts, layout] = sections[section];
    DecimalDigits number = SplitDigits(value, layout.decimals);
    // -0.004 in "0.00" has no digits left, so it is written as a true zero, with the section for
    // zero if there is one. The second call can't come back here, as its value is 0.
    if (number.digits.isEmpty() && value != 0) return FormatNumber(0, pattern); // no "-0"
    QString out = Fill(parts, layout, number, *this);
    // A section for negative numbers brings its own sign: -5 is "(5)" in "0;(0)" but "-5" in "0".
    return value < 0 && section == 0 ? '-' + out : out;
}

// Rewrites a pattern of this program for a workbook. The result depends on the value, because a
// whole number may need the point dropped. It is empty when the first section has no placeholder
// for digits.
QString WorkbookPattern(const QString& pattern, double value)
{
    const bool isWhole = value == std::floor(value);
    QStringList sections;
    for (const std::vector<PatternChar>& section : SplitSections(pattern)) {
        const bool leavesPoint = isWhole && Measure(section).decimalZeros == 0; // workbooks would show "8,"
        bool hasDigits = false, behindPoint = false;
        QString text;
        for (const PatternChar& part : section) {
            behindPoint = behindPoint || (!part.literal && part.c == '.');
            if (part.literal)
                text += '"' + QString(part.c) + '"';
            else if (part.c == ',')
                text += hasDigits ? "," : "#,##";
            else if (!behindPoint || !leavesPoint)
                text += part.c;
            hasDigits = hasDigits || (!part.literal && (part.c == '0' || part.c == '#'));
        }
        if (sections.isEmpty() && !hasDigits) return {};
        // An empty section would show nothing in a workbook, so it is filled from the first one,
        // with a minus for negative numbers: "0.00;;" becomes "0.00;-0.00;0.00". In other sections
        // neighbouring quoted characters are joined, so "k""g" becomes "kg".
        sections += text.isEmpty() ? (sections.size() == 1 ? "-" : "") + sections.front() : text.remove("\"\"");
    }
    return sections.join(';');
}

// On failure neither out nor decimals is touched.
bool Formats::ReadNumber(const QString& text, double& out, int* decimals) const
{
    QString digits;
    digits.reserve(text.size());
    for (QChar c : text) {
        if (c == u'\u2212') c = '-';
        if (!c.isSpace()) digits += c; // a no-break space too
    }
    // Of two kinds of separators the last is the decimal one; a single one is, too, unless it stands where this language groups.
    qsizetype last = std::max(digits.lastIndexOf('.'), digits.lastIndexOf(','));
    if (last >= 0) {
        QChar point = digits[last], other = point == '.' ? ',' : '.';
        // Where "." groups, "1.234" is 1234, but "1.23" and "1.234,5" take their last separator as
        // the decimal one. Where the language groups by another sign, "1.234" has three decimals.
        bool groups = digits.count(point) > 1 || (group == point && !digits.contains(other) && last > 0 && digits.size() - last == 4);
        // The last separator occurs several times and the other one too, as in "1,234.567.890":
        // neither can be the decimal one.
        if (groups && digits.contains(other)) return false;
        const QChar separator = groups ? point : other;
        // The language's own separator may stand anywhere; a foreign one must part groups of
        // three.
        if (group != separator && !PartsThousands(groups ? digits : digits.left(last), separator)) return false;
        digits.remove(separator);
        if (!groups) digits.replace(point, '.');
    }
    if (digits.isEmpty() || !(digits.back().isDigit() || digits.back() == '.')) return false;
    bool ok = false;
    double value = digits.toDouble(&ok); // always with a point
    if (!ok || !std::isfinite(value)) return false;
    // Counted before any exponent: "1,50" has two decimals, and so has "1.50e3".
    if (decimals) *decimals = int(digits.section('e', 0, 0, QString::SectionCaseInsensitiveSeps).section('.', 1).size());
    out = value;
    return true;
}

// Reads each mark in order: place, minus for left alignment, width, precision, kind. Any mismatch
// with the arguments throws, so no half-filled text is returned.
QString FormatText(const QString& pattern, const std::vector<Variant>& arguments)
{
    const Formats& formats = Formats::Current();
    QString out;
    size_t next = 0;
    qsizetype i = 0;
    // Behind the end it gives a null character, which matches no kind, so a pattern that breaks
    // off ends in fail().
    auto at = [&](qsizetype index) { return index < pattern.size() ? pattern[index] : QChar(); };
    auto readCount = [&] {
        // -1 means that no number stands there. The cap keeps a long row of digits from
        // overflowing.
        int count = -1;
        for (; at(i) >= '0' && at(i) <= '9'; ++i) count = std::min(std::max(count, 0) * 10 + at(i).digitValue(), 10000);
        return count;
    };
    while (i < pattern.size()) {
        QChar c = pattern[i++];
        if (c != '%') {
            out += c;
            continue;
        }
        if (at(i) == '%') {
            out += pattern[i++];
            continue;
        }
        // The first number is a place only if ":" follows; otherwise it is read again below as the
        // width. A place also moves the count on: after %0:s a plain %s takes argument 1.
        qsizetype start = i;
        int width = readCount(), precision = -1;
        if (at(i) == ':') {
            next = size_t(std::max(width, 0));
            ++i;
            start = i;
        } else
            i = start;
        bool left = at(i) == '-';
        if (left) ++i;
        width = readCount();
        if (at(i) == '.') {
            ++i;
            precision = std::max(readCount(), 0);
        }
        QChar kind = at(i++).toLower();
        auto fail = [&] { return Error(QStringLiteral("Text '%1' neodpovídá svým hodnotám.").arg(pattern)); };
        if (next >= arguments.size()) throw fail();
        const Variant& argument = arguments[next++];
        QString text;
        qint64 whole = 0;
        double number = 0;
        if (kind == 's') {
            text = argument.ToText();
            if (precision >= 0) text.truncate(precision);
        } else if (kind == 'd' || kind == 'u' || kind == 'x') {
            if (!argument.ReadInt(whole)) throw fail();
            // The sign is added after the zeros, so %.3d writes -5 as "-005".
            text = QString::number(kind == 'x' ? whole : std::abs(whole), kind == 'x' ? 16 : 10).toUpper();
            text = text.rightJustified(precision, '0');
            if (whole < 0 && kind != 'x') text.prepend('-');
        } else if (QStringLiteral("fnmge").contains(kind) && !kind.isNull()) {
            if (!argument.ReadDouble(number)) throw fail();
            // 1234.5 is written without grouping by %f, with it by %n, and by %m with the currency
            // behind a no-break space.
            int decimals = precision < 0 ? 2 : precision;
            if (kind == 'e')
                text = QString::number(number, 'E', precision < 0 ? 14 : precision).replace('.', formats.decimal);
            else if (kind == 'g')
                text = formats.FormatNumber(number);
            else
                text = PlainNumber(number, decimals, decimals, kind != 'f', formats);
            if (kind == 'm') text += QChar(0xA0) + formats.currency;
        } else
            throw fail();
        // A width only pads and never cuts; without one, -1 leaves the text as it is.
        out += left ? text.leftJustified(width) : text.rightJustified(width);
    }
    return out;
}
