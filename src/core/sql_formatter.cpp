// Values as SQL literals in the dialect of a connection.
#include "base/formats.h"
#include "base/sql_literals.h"
#include "core/db.h"
#include <cmath>

namespace {

struct DateForms {
    // Text between single quotes is copied as it stands, and a doubled quote gives one quote:
    // ''yyyy-MM-dd'' writes '2024-03-05' with its quotes.
    const char* date; // patterns of QDateTime, with the literal's own quotes
    const char* dateTime;
};
// The integer value of SqlDialect picks the row, so the rows must stand in the order of that enum.
constexpr DateForms kDateForms[] = {
    {"'#'M/d/yyyy'#'", "'#'M/d/yyyy H.m.s'#'"}, // Access
    {"''yyyy-MM-dd''", "''yyyy-MM-dd HH:mm:ss.zzz''"}, // T-SQL
    {"'TO_DATE('''yyyy-MM-dd''',''YYYY-MM-DD'')'", "'TO_DATE('''yyyy-MM-dd H:m:s''',''YYYY-MM-DD HH24:MI:SS'')'"}, // Oracle
    {"''MM/dd/yyyy''", "''MM/dd/yyyy HH:mm:ss''"}, // ANSI
};

QString FormatNumber(double number)
{
    // NaN and infinity have no numeric literal, so they end here and not as a word in the
    // statement.
    if (!std::isfinite(number)) throw Error(QStringLiteral("Value '%1' is not a valid number.").arg(number));
    // The fewest digits that read back as the same double, with a point in any locale: 0.1 stays
    // 0.1.
    return QString::number(number, 'g', QLocale::FloatingPointShortest);
}

// Being noreturn, it lets the number cases of FormatValue end in this call without running on into
// the next case.
[[noreturn]] void ThrowNoNumber(const Variant& value)
{
    throw Error(QStringLiteral("Value '%1' is not a valid number.").arg(value.ToText()));
}

}

QString IfwSQLFormatter::DateToSQL(DateTime date) const
{
    // In UTC each time of day exists; in a local zone an hour skipped by summer time would not.
    return QDateTime(date.Date(), date.Time(), Qt::UTC).toString(QLatin1StringView(kDateForms[int(GetDialect())].date));
}

QString IfwSQLFormatter::DateTimeToSQL(DateTime date) const
{
    return QDateTime(date.Date(), date.Time(), Qt::UTC).toString(QLatin1StringView(kDateForms[int(GetDialect())].dateTime));
}

QString IfwSQLFormatter::FormatDate(const Variant& value) const
{
    // Decides by the type the value holds: a text that looks like a date gives NULL here, while
    // FormatValue tries to read it.
    return value.GetType() == Variant::Type::DateTime ? DateToSQL(value.ToDateTime()) : QStringLiteral("NULL");
}

QString IfwSQLFormatter::FormatDateTime(const Variant& value) const
{
    return value.GetType() == Variant::Type::DateTime ? DateTimeToSQL(value.ToDateTime()) : QStringLiteral("NULL");
}

QString IfwSQLFormatter::FormatString(const QString& text) const
{
    QString inner = text;
    // Must come before the control characters are replaced, or the quotes round +CHAR(9)+ would be
    // doubled too.
    inner.replace('\'', QLatin1StringView("''"));
    if (GetDialect() == SqlDialect::TSql)
        for (char control : {9, 10, 13}) inner.replace(QLatin1Char(control), QStringLiteral("'+CHAR(%1)+'").arg(int(control)));
    const bool isStandard = GetDialect() == SqlDialect::Oracle || GetDialect() == SqlDialect::Ansi;
    // CutMacros gets the whole literal, outer quotes included, and the operator that joins strings
    // in this dialect.
    return CutMacros('\'' + inner + '\'', QLatin1StringView(isStandard ? "||" : "+"));
}

QString IfwSQLFormatter::FormatValue(const Variant& value, FieldType type) const
{
    if (value.IsNull()) return QStringLiteral("NULL");
    switch (type) {
    case FieldType::String:
    case FieldType::Memo:
    case FieldType::FixedChar:
    case FieldType::WideString:
    case FieldType::Guid: return FormatString(value.ToText());
    case FieldType::SmallInt:
    case FieldType::Integer:
    case FieldType::Word:
    case FieldType::AutoInc:
    case FieldType::LargeInt:
        // The field's type decides, not the value's: a text that ReadInt takes as 12 is written
        // without quotes, and one that it refuses throws.
        if (qint64 number = 0; value.ReadInt(number)) return QString::number(number);
        ThrowNoNumber(value);
    case FieldType::Boolean: return value.ToBool() ? QStringLiteral("1") : QStringLiteral("0");
    case FieldType::Float:
    case FieldType::Currency:
    case FieldType::Bcd:
    case FieldType::FormattedBcd:
        if (double number = 0; value.ReadDouble(number)) return FormatNumber(number);
        ThrowNoNumber(value);
    case FieldType::Date:
    case FieldType::Time:
    case FieldType::DateTime:
    case FieldType::TimeStamp: {
        DateTime date;
        if (!value.ReadDateTime(date)) throw Error(QStringLiteral("Value '%1' is not a valid date.").arg(value.ToText()));
        // Only a Date field drops the time; a Time field is written with its date part as well.
        return type == FieldType::Date ? DateToSQL(date) : DateTimeToSQL(date);
    }
    default: return QStringLiteral("NULL");
    }
}

QString IfwSQLFormatter::FormatVariant(const Variant& value) const
{
    switch (value.GetType()) {
    case Variant::Type::Null:
    case Variant::Type::Object: return QStringLiteral("NULL");
    case Variant::Type::Integer: return QString::number(value.ToInt());
    case Variant::Type::Double: return FormatNumber(value.ToDouble());
    case Variant::Type::Boolean: return value.ToBool() ? QStringLiteral("1") : QStringLiteral("0");
    case Variant::Type::DateTime: return DateTimeToSQL(value.ToDateTime());
    // Two digits for each byte: the bytes 1 and 171 give 0x01AB.
    case Variant::Type::Bytes: return "0x" + QString::fromLatin1(value.ToBytes().toHex().toUpper());
    case Variant::Type::Text: break;
    }
    return FormatString(value.ToText());
}

QString IfwSQLFormatter::QuoteName(const QString& name) const
{
    // Only the closing bracket needs doubling: a]b becomes [a]]b]. An empty name stays empty and
    // doesn't become [].
    return name.isEmpty() ? name : '[' + QString(name).replace(']', QLatin1StringView("]]")) + ']';
}
