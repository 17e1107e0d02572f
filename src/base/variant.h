// One value of the database, of a setting or of a parameter.
#pragma once
#include <QByteArray>
#include <QDateTime>
#include <QObject>
#include <QPointer>
#include <QString>
#include <variant>

// A date with time: days since 1899-12-30, the day's part behind the point.
struct DateTime {
    double days = 0;

    DateTime() = default;
    explicit DateTime(double d)
        : days(d)
    {
    }
    explicit DateTime(QDate date, QTime time = QTime(0, 0));
    explicit DateTime(const QDateTime& value)
        : DateTime(value.date(), value.time())
    {
    }
    static DateTime Now();
    QDate Date() const;
    QTime Time() const; // to the millisecond
    QDateTime ToQDateTime() const { return QDateTime(Date(), Time()); }
    auto operator<=>(const DateTime&) const = default;
};

// Null is distinct from an empty text. Values of different kinds compare by what they mean: 1 equals 1.0 and "1".
class Variant {
public:
    enum class Type { Null, Integer, Double, Boolean, DateTime, Text, Bytes, Object };

    Variant() = default;
    Variant(int v)
        : value_(qint64(v))
    {
    }
    Variant(unsigned v)
        : value_(qint64(v))
    {
    }
    Variant(long v)
        : value_(qint64(v))
    {
    }
    Variant(qint64 v)
        : value_(v)
    {
    }
    Variant(double v)
        : value_(v)
    {
    }
    Variant(bool v)
        : value_(v)
    {
    }
    Variant(::DateTime v)
        : value_(v)
    {
    }
    Variant(QDate v) // an invalid one is null
    {
        if (v.isValid()) value_ = ::DateTime(v);
    }
    Variant(const QDateTime& v)
    {
        if (v.isValid()) value_ = ::DateTime(v);
    }
    Variant(QString v)
        : value_(std::move(v))
    {
    }
    Variant(const char* utf8)
        : value_(QString::fromUtf8(utf8))
    {
    }
    Variant(QByteArray v)
        : value_(std::move(v))
    {
    }
    Variant(QObject* v)
        : value_(QPointer<QObject>(v))
    {
    } // weak: reads as no object once it is gone
    template <typename T> Variant(T*) = delete; // no pointer turns into a boolean unseen

    Type GetType() const { return Type(value_.index()); }
    bool IsNull() const { return value_.index() == 0; }
    bool IsEmpty() const; // null or an empty text
    bool IsNumber() const;

    // Conversions read any kind that can mean the wanted one, texts with decimal comma or point and in the program's
    // formats; what can't be read gives the fallback.
    qint64 ToInt(qint64 fallback = 0) const;
    double ToDouble(double fallback = 0) const;
    bool ToBool(bool fallback = false) const;
    ::DateTime ToDateTime(::DateTime fallback = {}) const;
    QDate ToDate() const; // invalid for null
    QString ToText() const; // by the program's formats; empty for null
    QByteArray ToBytes() const;
    QObject* ToObject() const;
    bool ReadDouble(double& out) const; // false when the value is no number
    bool ReadInt(qint64& out) const;
    bool ReadDateTime(::DateTime& out) const;

    // Below 0, 0 or above 0. Null stands before everything; texts follow the Czech order without letter case.
    static int Compare(const Variant& a, const Variant& b);
    // The same kind and the same content to the letter.
    bool IsSame(const Variant& other) const { return value_ == other.value_; }
    bool operator==(const Variant& other) const { return Compare(*this, other) == 0; }

private:
    std::variant<std::monostate, qint64, double, bool, ::DateTime, QString, QByteArray, QPointer<QObject>> value_;
};
