// The columns that cases may name, and how their values are written.
#include "case_file.h"
#include <QRegularExpression>

namespace cases {

namespace {
// Find looks a column up by its name alone, so if two of these tables share a name, the later one
// wins.
constexpr const char* kTables[] = {"kdOsoba", "kdaPracPom", "kdMesSazby", "kdcKdZmeny", "kddRodPrisl", "kdSrazky", "mdaMesData",
    "mdVydelky", "mdNemDav", "SSZPracePriND", "rdnBenefity", "rdaRokVyrDan", "vkpPodklPrum", "vkdMzdList", "vpaVyplPaska", "saaProfese",
    "mdkodZVP", "parMinMzda", "mzdParams", "pkbPracRozvrh"};

bool IsNumeric(FieldType type)
{
    switch (type) {
    case FieldType::Integer:
    case FieldType::SmallInt:
    case FieldType::LargeInt:
    case FieldType::Word:
    case FieldType::Float:
    case FieldType::Currency:
    case FieldType::Bcd: return true;
    default: return false;
    }
}
}

Columns::Columns(Database& database)
{
    // Types come from the database itself, and Literal goes by them. The keys are lower case,
    // while the column's own spelling is kept beside them.
    for (const char* table : kTables)
        for (const ResultColumn& column : database.Describe(QStringLiteral("SELECT * FROM %1").arg(table)))
            columns_[column.name.toLower()] = {QString::fromLatin1(table), column.name, column.type};
}

// The pointer leads into columns_ and lasts no longer than this object; an unknown name gives
// nullptr.
const Columns::Column* Columns::Find(const QString& name) const
{
    const auto found = columns_.find(name.toLower());
    return found == columns_.end() ? nullptr : &*found;
}

// Turns text into the SQL literal that the column's type needs. The word null gives NULL for text
// columns too; year only completes dates.
QString Columns::Literal(const Column& column, const QString& text, int year)
{
    if (text.compare(QLatin1String("null"), Qt::CaseInsensitive) == 0) return QStringLiteral("NULL");
    if (column.type == FieldType::Boolean) {
        const QString word = text.toLower();
        if (word == QLatin1String("1") || word == QLatin1String("yes") || word == QLatin1String("true")) return QStringLiteral("1");
        if (word == QLatin1String("0") || word == QLatin1String("no") || word == QLatin1String("false")) return QStringLiteral("0");
        throw Error(QStringLiteral("%1 takes yes or no, not \"%2\"").arg(column.name, text));
    }
    if (column.type == FieldType::DateTime || column.type == FieldType::Date) {
        const QDate date = ReadDate(text, year);
        if (!date.isValid()) throw Error(QStringLiteral("%1 takes a date as 2025-03-31 or 31.3.2025, not \"%2\"").arg(column.name, text));
        // Two quotes in a Qt date format stand for one, so the result is '20250331' with its
        // quotes.
        return date.toString(QStringLiteral("''yyyyMMdd''"));
    }
    if (IsNumeric(column.type)) {
        double number = 0;
        if (!ReadNumber(text, number)) throw Error(QStringLiteral("%1 takes a number, not \"%2\"").arg(column.name, text));
        // Fifteen digits keep 0.1 as 0.1, without the tail of its binary form.
        return QString::number(number, 'g', 15);
    }
    return '\'' + QString(text).replace('\'', QLatin1String("''")) + '\'';
}

// "31.3." with the year 2025 gives 2025-03-31. An impossible day such as 31.2.2025 fits the
// pattern but gives an invalid date, so callers test isValid.
QDate ReadDate(const QString& text, int year)
{
    static const QRegularExpression iso(QStringLiteral("^(\\d{4})-(\\d{1,2})-(\\d{1,2})$")),
        czech(QStringLiteral("^(\\d{1,2})\\.(\\d{1,2})\\.(\\d{4})?$"));
    if (const auto match = iso.match(text); match.hasMatch())
        return {match.captured(1).toInt(), match.captured(2).toInt(), match.captured(3).toInt()};
    if (const auto match = czech.match(text); match.hasMatch())
        return {match.captured(3).isEmpty() ? year : match.captured(3).toInt(), match.captured(2).toInt(), match.captured(1).toInt()};
    return {};
}

bool ReadNumber(QString text, double& number)
{
    bool isNumber = false;
    // A comma counts as the decimal point: 37,5 is 37.5. "1.234,5" ends up with two points and
    // fails, and number is then 0.
    number = text.replace(',', '.').toDouble(&isNumber);
    return isNumber;
}

} // namespace cases
