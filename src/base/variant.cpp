// Conversions between kinds of values, and their one order.
#include "base/variant.h"
#include "base/formats.h"
#include "text/czech_order.h"
#include <cmath>

namespace {

constexpr qint64 kDayZero = 2415019; // 1899-12-30 as a Julian day
constexpr qint64 kMillisecondsOfDay = 86400000;

qint64 WholeMilliseconds(double days) { return std::llround(days * double(kMillisecondsOfDay)); }
qint64 FloorDay(qint64 milliseconds)
{
    qint64 day = milliseconds / kMillisecondsOfDay;
    return milliseconds % kMillisecondsOfDay < 0 ? day - 1 : day;
}

template <typename T> int Order(const T& a, const T& b) { return a < b ? -1 : b < a ? 1 : 0; }

std::u16string_view View(const QString& text) { return {reinterpret_cast<const char16_t*>(text.utf16()), size_t(text.size())}; }
int CompareTexts(const QString& a, const QString& b) { return text::Compare(View(a), View(b)); }

}

DateTime::DateTime(QDate date, QTime time)
{
    if (!date.isValid()) return;
    double fraction = time.isValid() ? double(time.msecsSinceStartOfDay()) / double(kMillisecondsOfDay) : 0;
    days = double(date.toJulianDay() - kDayZero) + fraction;
}

DateTime DateTime::Now() { return DateTime(QDateTime::currentDateTime()); }
QDate DateTime::Date() const { return QDate::fromJulianDay(FloorDay(WholeMilliseconds(days)) + kDayZero); }
QTime DateTime::Time() const
{
    qint64 milliseconds = WholeMilliseconds(days);
    return QTime::fromMSecsSinceStartOfDay(int(milliseconds - FloorDay(milliseconds) * kMillisecondsOfDay));
}

bool Variant::IsEmpty() const
{
    const auto* text = std::get_if<QString>(&value_);
    return IsNull() || (text && text->isEmpty());
}

bool Variant::IsNumber() const { return GetType() == Type::Integer || GetType() == Type::Double; }

bool Variant::ReadDouble(double& out) const
{
    switch (GetType()) {
    case Type::Integer: out = double(std::get<qint64>(value_)); return true;
    case Type::Double: out = std::get<double>(value_); return true;
    case Type::Boolean: out = std::get<bool>(value_); return true;
    case Type::DateTime: out = std::get<::DateTime>(value_).days; return true;
    case Type::Text:
    case Type::Bytes: return Formats::Current().ReadNumber(ToText(), out);
    case Type::Null:
    case Type::Object: return false;
    }
    return false;
}

bool Variant::ReadInt(qint64& out) const
{
    if (const auto* whole = std::get_if<qint64>(&value_)) {
        out = *whole;
        return true;
    }
    if (GetType() == Type::Text) {
        bool ok = false;
        qint64 whole = std::get<QString>(value_).toLongLong(&ok);
        if (ok) out = whole;
        if (ok) return true;
    }
    double number = 0;
    constexpr double limit = 9223372036854775808.0; // 2^63
    if (!ReadDouble(number) || !(number >= -limit && number < limit)) return false;
    if (GetType() == Type::Text && number != std::floor(number)) return false;
    out = std::llrint(number); // halves go to the even number
    return true;
}

bool Variant::ReadDateTime(::DateTime& out) const
{
    switch (GetType()) {
    case Type::DateTime: out = std::get<::DateTime>(value_); return true;
    case Type::Integer:
    case Type::Double: out = ::DateTime(ToDouble()); return true;
    case Type::Text: return Formats::Current().ReadDateTime(std::get<QString>(value_), out);
    default: return false;
    }
}

qint64 Variant::ToInt(qint64 fallback) const
{
    qint64 value = 0;
    return ReadInt(value) ? value : fallback;
}

double Variant::ToDouble(double fallback) const
{
    double value = 0;
    return ReadDouble(value) ? value : fallback;
}

bool Variant::ToBool(bool fallback) const
{
    if (IsEmpty() || GetType() == Type::Object) return fallback;
    if (GetType() == Type::Text) return !QStringLiteral("0FNfn").contains(std::get<QString>(value_).front());
    return ToDouble(fallback) != 0;
}

DateTime Variant::ToDateTime(::DateTime fallback) const
{
    ::DateTime value;
    return ReadDateTime(value) ? value : fallback;
}

QDate Variant::ToDate() const
{
    ::DateTime value;
    return ReadDateTime(value) ? value.Date() : QDate();
}

QString Variant::ToText() const
{
    switch (GetType()) {
    case Type::Integer: return QString::number(std::get<qint64>(value_));
    case Type::Double: return Formats::Current().FormatNumber(std::get<double>(value_));
    case Type::Boolean: return std::get<bool>(value_) ? QStringLiteral("True") : QStringLiteral("False");
    case Type::DateTime: return Formats::Current().FormatDateTime(std::get<::DateTime>(value_));
    case Type::Text: return std::get<QString>(value_);
    case Type::Bytes: return QString::fromUtf8(std::get<QByteArray>(value_));
    case Type::Null:
    case Type::Object: return {};
    }
    return {};
}

QByteArray Variant::ToBytes() const
{
    const auto* bytes = std::get_if<QByteArray>(&value_);
    return bytes ? *bytes : ToText().toUtf8();
}

QObject* Variant::ToObject() const
{
    const auto* object = std::get_if<QPointer<QObject>>(&value_);
    return object ? object->data() : nullptr;
}

int Variant::Compare(const Variant& a, const Variant& b)
{
    Type type = a.GetType(), other = b.GetType();
    if (type == Type::Null || other == Type::Null) return Order(type != Type::Null, other != Type::Null);
    if (type == Type::Object || other == Type::Object)
        return type == other ? Order<const void*>(a.ToObject(), b.ToObject()) : Order(type, other);
    if (type == other) {
        switch (type) {
        case Type::Integer: return Order(std::get<qint64>(a.value_), std::get<qint64>(b.value_));
        case Type::Text: return CompareTexts(std::get<QString>(a.value_), std::get<QString>(b.value_));
        case Type::Bytes: return Order(std::get<QByteArray>(a.value_), std::get<QByteArray>(b.value_));
        default: return Order(a.ToDouble(), b.ToDouble());
        }
    }
    bool dates = type == Type::DateTime || other == Type::DateTime;
    if (::DateTime x, y; dates && a.ReadDateTime(x) && b.ReadDateTime(y)) return Order(x.days, y.days);
    if (qint64 x, y; !dates && type != Type::Double && other != Type::Double && a.ReadInt(x) && b.ReadInt(y)) return Order(x, y);
    if (double x, y; a.ReadDouble(x) && b.ReadDouble(y)) return Order(x, y);
    return CompareTexts(a.ToText(), b.ToText());
}
