#include "base/sql_literals.h"
#include "base/error.h"
#include "base/formats.h"
#include <QRegularExpression>
#include <QUuid>

namespace {

constexpr int kKeyLength = 32;

}

QString VarToSQLStr(const Variant& value)
{
    QString text = value.ToText();
    return text.isEmpty() ? QStringLiteral("NULL") : CutMacros(QuoteStrEx(text));
}

QString CutMacros(QString literal, QLatin1StringView plus)
{
    static const QRegularExpression macro(QStringLiteral("(#[^#\\s']+)(?=#)"));
    return literal.replace(macro, "\\1'" + plus + '\'');
}

QString QuoteStrEx(const QString& text, bool doubleQuotes, bool quoteEmpty, bool addQuotes, QChar quote)
{
    QString result = doubleQuotes ? QString(text).replace(quote, QString(2, quote)) : text;
    return addQuotes && (quoteEmpty || !text.isEmpty()) ? quote + result + quote : result;
}

QString VarToSQLNum(const Variant& value)
{
    if (value.IsEmpty()) return QStringLiteral("NULL");
    if (value.GetType() == Variant::Type::Boolean) return QString::number(value.ToInt());
    static const QRegularExpression number(R"(^[-+]?(\d+(\.\d*)?|\.\d+)([eE][-+]?\d+)?$)");
    QString text = value.ToText().trimmed().remove(QChar(0xA0)).replace(',', '.');
    if (!number.match(text).hasMatch() || text.endsWith('\n'))
        throw Error(QStringLiteral("Value '%1' is not a valid number.").arg(value.ToText()));
    return text;
}

QString CreateGuidID() { return NormalizeGuidID(QUuid::createUuid().toString()); }
QString NormalizeGuidID(const QString& text) { return QString(text).remove('-').remove('{').remove('}').toUpper(); }

Variant VarToGuidID(const Variant& value)
{
    QString text = value.ToText().trimmed();
    return text.size() == kKeyLength ? Variant(text.toUpper()) : Variant();
}

QString VarToQuotedStr(const Variant& value) { return VarToSQLStr(VarToGuidID(value)); }

QString VarToSQLID(const Variant& value)
{
    return value.GetType() == Variant::Type::Integer ? QString::number(value.ToInt()) : VarToQuotedStr(value);
}

QString VarFormatOrNull(const Variant& value, const QString& nullText, const QString& format)
{
    return value.IsEmpty() ? nullText : FormatText(format, {value.ToText()});
}
