// Values of fields: what a type can hold, and how the current record gets them.
#include "data/field.h"
#include "base/formats.h"
#include "data/data_set_private.h"
#include <cmath>
#include <limits>

namespace {

Error BadValue(const QString& pattern, const Variant& value) { return Error(pattern.arg(value.ToText())); }

Variant ToWholeNumber(FieldType type, const Variant& value)
{
    qint64 least = std::numeric_limits<qint64>::min(), most = std::numeric_limits<qint64>::max(), number = 0;
    if (type == FieldType::SmallInt) least = std::numeric_limits<qint16>::min(), most = std::numeric_limits<qint16>::max();
    if (type == FieldType::Word) least = 0, most = std::numeric_limits<quint16>::max();
    if (type == FieldType::Integer) least = std::numeric_limits<qint32>::min(), most = std::numeric_limits<qint32>::max();
    if (!value.ReadInt(number)) throw BadValue(QStringLiteral("„%1“ není celé číslo."), value);
    if (number < least || number > most)
        throw Error(QStringLiteral("Číslo %1 je mimo povolený rozsah (%2 až %3).").arg(value.ToText()).arg(least).arg(most));
    return number;
}

Variant ToNumber(FieldType type, const Variant& value, int scale)
{
    double number = 0;
    if (!value.ReadDouble(number) || !std::isfinite(number)) throw BadValue(QStringLiteral("„%1“ není platné číslo."), value);
    bool decimal = type == FieldType::Bcd || type == FieldType::FormattedBcd;
    if (!decimal || scale < 0) return number;
    // The decimal digits decide, as in the database: 1.005 has no exact binary form, yet its half goes up.
    return QString::number(number, 'g', 15).toDouble() == number && scale < 15
        ? std::round(std::nextafter(number * std::pow(10, scale), number < 0 ? -HUGE_VAL : HUGE_VAL)) / std::pow(10, scale)
        : number;
}

Variant ToDate(FieldType type, const Variant& value)
{
    DateTime date;
    if (!value.ReadDateTime(date) || !std::isfinite(date.days)) throw BadValue(QStringLiteral("„%1“ není platné datum nebo čas."), value);
    if (type == FieldType::Date) return date.Date();
    if (type == FieldType::Time) return DateTime(date.days - std::floor(date.days));
    return date;
}

Variant ToBoolean(const Variant& value)
{
    double number = 0;
    if (value.GetType() != Variant::Type::Text || value.ReadDouble(number)) return value.ToBool();
    QString text = value.ToText().trimmed().toLower();
    for (const char* yes : {"true", "ano", "yes"})
        if (text == QLatin1String(yes)) return true;
    for (const char* no : {"false", "ne", "no"})
        if (text == QLatin1String(no)) return false;
    throw BadValue(QStringLiteral("„%1“ není ano ani ne."), value);
}

Variant ToSizedText(const Variant& value, int size)
{
    QString text = value.ToText();
    if (size > 0 && text.size() > size) {
        while (text.size() > size && text.back().isSpace()) text.chop(1); // blanks at the end are no loss
        if (text.size() > size) throw Error(QStringLiteral("Text „%1“ je delší než %2 znaků.").arg(text).arg(size));
    }
    return text;
}

}

bool IsTextType(FieldType type)
{
    switch (type) {
    case FieldType::String:
    case FieldType::FixedChar:
    case FieldType::WideString:
    case FieldType::Memo:
    case FieldType::FormattedMemo:
    case FieldType::OraClob:
    case FieldType::Guid: return true;
    default: return false;
    }
}

bool IsIntegerType(FieldType type)
{
    switch (type) {
    case FieldType::SmallInt:
    case FieldType::Integer:
    case FieldType::Word:
    case FieldType::AutoInc:
    case FieldType::LargeInt: return true;
    default: return false;
    }
}

bool IsNumberType(FieldType type)
{
    switch (type) {
    case FieldType::Float:
    case FieldType::Currency:
    case FieldType::Bcd:
    case FieldType::FormattedBcd: return true;
    default: return IsIntegerType(type);
    }
}

bool IsDateType(FieldType type)
{
    return type == FieldType::Date || type == FieldType::Time || type == FieldType::DateTime || type == FieldType::TimeStamp;
}

Variant ConvertTo(FieldType type, const Variant& value, int size, int scale)
{
    if (value.IsNull()) return value;
    if (IsTextType(type)) return ToSizedText(value, size);
    if (type == FieldType::Unknown || type == FieldType::Variant) return value;
    if (value.GetType() == Variant::Type::Text && value.ToText().trimmed().isEmpty()) return {};
    if (IsIntegerType(type)) return ToWholeNumber(type, value);
    if (IsNumberType(type)) return ToNumber(type, value, scale);
    if (IsDateType(type)) return ToDate(type, value);
    if (type == FieldType::Boolean) return ToBoolean(value);
    return value.GetType() == Variant::Type::Text ? Variant(value.ToBytes()) : value;
}

Field::Field(DataSet& dataSet, const FieldDef& def, FieldKind kind)
    : Size(def.size)
    , Scale(def.scale)
    , Required(def.required)
    , dataSet_(dataSet)
    , name_(def.name)
    , kind_(kind)
    , type_(def.type)
{
    if (IsNumberType(type_)) Alignment = Qt::AlignRight;
}

Variant Field::Value() const
{
    DataSet::Private& d = *dataSet_.d;
    if (!dataSet_.Active()) return {};
    int slot = d.ReadSlot();
    return slot < 0 ? Variant() : d.ValueOf(slot, index_);
}

Variant Field::OldValue() const
{
    const DataSet::Private& d = *dataSet_.d;
    if (d.edit.slot < 0 || d.reading >= 0 || kind_ != FieldKind::Data) return Value();
    return d.edit.isNew ? Variant() : d.edit.stored[size_t(column_)];
}

bool Field::SetValue(const Variant& value)
{
    DataSet::Private& d = *dataSet_.d;
    auto converted = [&] {
        try {
            return ConvertTo(type_, value, Size, Scale);
        } catch (const Error& error) {
            throw Error(Label() + QStringLiteral(": ") + error.Text());
        }
    };
    if (dataSet_.State() == DataSetState::CalcFields && kind_ != FieldKind::Data) {
        d.calculated[size_t(d.reading)].values[size_t(column_)] = converted();
        return true;
    }
    if (kind_ != FieldKind::Data || ReadOnly) throw Error(QStringLiteral("Field '%1' cannot be modified").arg(name_));
    if (!dataSet_.IsEditing()) throw Error(QStringLiteral("Dataset not in edit or insert mode"));
    Variant next = converted();
    if (auto validate = OnValidate; validate && !validate(*this, next)) {
        ++d.refusals;
        return false;
    }
    int slot = d.edit.slot;
    if (slot < 0) return false; // the event ended the edit
    auto cell = [&]() -> Variant& { return d.records.rows[size_t(slot)][size_t(column_)]; };
    Variant old = std::exchange(cell(), std::move(next));
    bool modified = std::exchange(dataSet_.modified_, true);
    d.Recalculate(slot);
    try {
        dataSet_.DoFieldChange(*this);
    } catch (...) {
        if (d.Editing(slot)) {
            cell() = std::move(old);
            dataSet_.modified_ = modified;
            d.Recalculate(slot);
        }
        throw;
    }
    if (d.Editing(slot)) dataSet_.Notify({DataChange::Record, this});
    return true;
}

bool Field::SetText(const QString& text)
{
    if (auto handler = OnSetText) {
        int refusals = dataSet_.d->refusals;
        handler(*this, text);
        return refusals == dataSet_.d->refusals;
    }
    if (DateTime date; IsDateType(type_) && !EditFormat.isEmpty() && Formats::Current().ReadDateTime(text, date, EditFormat))
        return SetValue(date);
    return SetValue(text);
}

QString Field::TextOf(const Variant& value, bool display) const
{
    const Formats& formats = Formats::Current();
    const QString& pattern = display ? DisplayFormat : EditFormat;
    QString text;
    if (value.IsNull())
        text = QString();
    else if (IsNumberType(type_) && !pattern.isEmpty())
        text = formats.FormatNumber(value.ToDouble(), pattern);
    else if (IsDateType(type_)) {
        bool dateOnly = type_ == FieldType::Date, timeOnly = type_ == FieldType::Time;
        QString usual = dateOnly ? QStringLiteral("ddddd") : timeOnly ? QStringLiteral("tt") : QString();
        text = formats.FormatDateTime(value.ToDateTime(), pattern.isEmpty() ? usual : pattern);
    } else if (value.GetType() != Variant::Type::Bytes) // pictures and the like have no text
        text = display ? ApplyMask(EditMask, value.ToText()) : value.ToText();
    if (OnGetText) OnGetText(*this, value, text, display);
    return text;
}

QString ApplyMask(const QString& mask, const QString& text)
{
    if (mask.isEmpty() || text.isEmpty()) return text;
    const Formats& formats = Formats::Current();
    bool holdsLiterals = mask.section(QLatin1Char(';'), 1, 1) != QLatin1String("0");
    QString masked;
    qsizetype next = 0;
    QChar letterCase;
    for (qsizetype i = 0; i < mask.size() && mask[i] != QLatin1Char(';') && next < text.size(); ++i) {
        QChar sign = mask[i];
        QString literal;
        if (sign == QLatin1Char('!')) continue;
        if (sign == QLatin1Char('<') || sign == QLatin1Char('>')) {
            bool both = sign == QLatin1Char('<') && i + 1 < mask.size() && mask[i + 1] == QLatin1Char('>');
            letterCase = both ? QChar() : sign;
            i += both;
            continue;
        }
        if (QStringLiteral("LlAaCc09#").contains(sign)) {
            QChar letter = text[next++];
            masked += letterCase == QLatin1Char('>') ? letter.toUpper() : letterCase == QLatin1Char('<') ? letter.toLower() : letter;
            continue;
        }
        if (sign == QLatin1Char('\\') && i + 1 < mask.size())
            literal = mask[++i];
        else if (sign == QLatin1Char('/'))
            literal = formats.dateSeparator;
        else if (sign == QLatin1Char(':'))
            literal = formats.timeSeparator;
        else
            literal = sign == QLatin1Char('_') ? QStringLiteral(" ") : QString(sign);
        masked += literal;
        if (holdsLiterals && text.mid(next, literal.size()) == literal) next += literal.size();
    }
    return masked + text.mid(next);
}
