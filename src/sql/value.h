// Values and T-SQL types as the engine computes with them.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <variant>

namespace sql {

struct Blob {
    std::string bytes;
    bool operator==(const Blob&) const = default;
};

// One cell. Dates travel as milliseconds since 1900-01-01 (an int64); which of them is a date only the column's SqlType tells.
class Value {
public:
    Value() = default;
    Value(int value)
        : data_(int64_t{value})
    {
    }
    Value(int64_t value)
        : data_(value)
    {
    }
    Value(double value)
        : data_(value)
    {
    }
    Value(std::string value)
        : data_(std::move(value))
    {
    }
    Value(std::string_view value)
        : data_(std::string(value))
    {
    }
    Value(const char* value)
        : data_(std::string(value))
    {
    }
    Value(Blob value)
        : data_(std::move(value))
    {
    }

    bool IsNull() const { return data_.index() == 0; }
    bool IsInteger() const { return data_.index() == 1; }
    bool IsDouble() const { return data_.index() == 2; }
    bool IsText() const { return data_.index() == 3; }
    bool IsBlob() const { return data_.index() == 4; }

    // The stored alternative; calling the wrong one throws std::bad_variant_access.
    int64_t Integer() const { return std::get<1>(data_); }
    double Double() const { return std::get<2>(data_); }
    const std::string& Text() const { return std::get<3>(data_); }
    const std::string& Bytes() const { return std::get<4>(data_).bytes; }

    bool operator==(const Value&) const = default;

private:
    std::variant<std::monostate, int64_t, double, std::string, Blob> data_;
};

// In the order of precedence: where two kinds meet, the later one wins.
enum class Kind : uint8_t {
    Null, // the lone NULL: takes any other type, shows as int
    Binary,
    VarBinary,
    Image,
    Char,
    VarChar,
    Text,
    NChar,
    NVarChar,
    NText,
    UniqueIdentifier,
    Bit,
    TinyInt,
    SmallInt,
    Int,
    BigInt,
    SmallMoney,
    Money,
    Decimal,
    Real,
    Float,
    Time,
    Date,
    SmallDateTime,
    DateTime,
    Table, // of a table variable or a function that returns rows
    Cursor, // of a cursor variable
};

int DigitsOf(int64_t number); // 1 for 0

// What kinds have in common: how they are stored and compared.
enum class Family : uint8_t { Null, Binary, Text, Integer, Decimal, Float, DateTime, Table, Cursor };

constexpr int kMaxLength = -1; // VARCHAR(MAX) and the old TEXT, IMAGE
constexpr int kDefaultConvertLength = 30; // VARCHAR without a length inside CAST and CONVERT
constexpr int64_t kDayMs = 86'400'000;

struct SqlType {
    Kind kind = Kind::Null;
    int length = 0; // characters or bytes; kMaxLength = no limit; 0 for numbers and dates
    int precision = 0; // digits of decimal and money
    int scale = 0; // digits after the decimal point

    bool operator==(const SqlType&) const = default;
};

Family FamilyOf(Kind kind);
inline Family FamilyOf(const SqlType& type) { return FamilyOf(type.kind); }
inline bool IsText(const SqlType& type) { return FamilyOf(type) == Family::Text; }
// char, varchar and their like of any length
inline bool IsPlainText(const SqlType& type) { return IsText(type) && type.kind != Kind::UniqueIdentifier; }
inline bool IsDate(const SqlType& type) { return FamilyOf(type) == Family::DateTime; }
inline bool IsNumber(const SqlType& type)
{
    const Family family = FamilyOf(type);
    return family == Family::Integer || family == Family::Decimal || family == Family::Float;
}

// The type of `name` ("varchar", "numeric"...) with its usual length or precision; Kind::Null if there is no such type.
SqlType TypeByName(std::string_view name);
// "varchar(20)", "decimal(12,2)", "varchar(max)"
std::string TypeText(const SqlType& type);
// "varchar", as INFORMATION_SCHEMA.COLUMNS shows it
std::string_view TypeName(Kind kind);
// The word that STRICT tables know: INTEGER, REAL, TEXT or BLOB.
std::string_view StorageClass(const SqlType& type);

// The type of CASE, COALESCE, UNION and the like over two branches: the kind of higher precedence, long and precise enough for both.
SqlType CommonType(const SqlType& a, const SqlType& b);

} // namespace sql
