#include "sql/value.h"
#include "sql/names.h"
#include <algorithm>
#include <array>

namespace sql {

namespace {

struct KindInfo {
    Kind kind;
    std::string_view name;
    Family family;
    SqlType usual; // as a column without length or precision
};

constexpr std::array kKinds = {
    KindInfo{Kind::Null, "int", Family::Null, {}},
    KindInfo{Kind::Binary, "binary", Family::Binary, {Kind::Binary, 1}},
    KindInfo{Kind::VarBinary, "varbinary", Family::Binary, {Kind::VarBinary, 1}},
    KindInfo{Kind::Image, "image", Family::Binary, {Kind::Image, kMaxLength}},
    KindInfo{Kind::Char, "char", Family::Text, {Kind::Char, 1}},
    KindInfo{Kind::VarChar, "varchar", Family::Text, {Kind::VarChar, 1}},
    KindInfo{Kind::Text, "text", Family::Text, {Kind::Text, kMaxLength}},
    KindInfo{Kind::NChar, "nchar", Family::Text, {Kind::NChar, 1}},
    KindInfo{Kind::NVarChar, "nvarchar", Family::Text, {Kind::NVarChar, 1}},
    KindInfo{Kind::NText, "ntext", Family::Text, {Kind::NText, kMaxLength}},
    KindInfo{Kind::UniqueIdentifier, "uniqueidentifier", Family::Text, {Kind::UniqueIdentifier, 36}},
    KindInfo{Kind::Bit, "bit", Family::Integer, {Kind::Bit}},
    KindInfo{Kind::TinyInt, "tinyint", Family::Integer, {Kind::TinyInt}},
    KindInfo{Kind::SmallInt, "smallint", Family::Integer, {Kind::SmallInt}},
    KindInfo{Kind::Int, "int", Family::Integer, {Kind::Int}},
    KindInfo{Kind::BigInt, "bigint", Family::Integer, {Kind::BigInt}},
    KindInfo{Kind::SmallMoney, "smallmoney", Family::Decimal, {Kind::SmallMoney, 0, 10, 4}},
    KindInfo{Kind::Money, "money", Family::Decimal, {Kind::Money, 0, 19, 4}},
    KindInfo{Kind::Decimal, "decimal", Family::Decimal, {Kind::Decimal, 0, 18, 0}},
    KindInfo{Kind::Real, "real", Family::Float, {Kind::Real}},
    KindInfo{Kind::Float, "float", Family::Float, {Kind::Float}},
    KindInfo{Kind::Time, "time", Family::DateTime, {Kind::Time}},
    KindInfo{Kind::Date, "date", Family::DateTime, {Kind::Date}},
    KindInfo{Kind::SmallDateTime, "smalldatetime", Family::DateTime, {Kind::SmallDateTime}},
    KindInfo{Kind::DateTime, "datetime", Family::DateTime, {Kind::DateTime}},
    KindInfo{Kind::Table, "table", Family::Table, {Kind::Table}},
    KindInfo{Kind::Cursor, "cursor", Family::Cursor, {Kind::Cursor}},
};

struct OtherName {
    std::string_view name;
    SqlType type;
};
constexpr std::array kOtherNames = {
    OtherName{"integer", {Kind::Int}},
    OtherName{"numeric", {Kind::Decimal, 0, 18, 0}},
    OtherName{"dec", {Kind::Decimal, 0, 18, 0}},
    OtherName{"datetime2", {Kind::DateTime}},
    OtherName{"character", {Kind::Char, 1}},
    OtherName{"sysname", {Kind::NVarChar, 128}},
};

constexpr int kMaxPrecision = 38;

const KindInfo& InfoOf(Kind kind) { return kKinds[static_cast<size_t>(kind)]; }

// Digits of whole numbers that meet a decimal.
int PrecisionOf(const SqlType& type)
{
    switch (type.kind) {
    case Kind::Bit: return 1;
    case Kind::TinyInt: return 3;
    case Kind::SmallInt: return 5;
    case Kind::Int: return 10;
    case Kind::BigInt: return 19;
    default: return type.precision;
    }
}

// Characters that a value needs as text, where it joins texts in a CASE or UNION.
int LengthOf(const SqlType& type) { return type.length ? type.length : kDefaultConvertLength; }

}

int DigitsOf(int64_t number)
{
    int digits = 1;
    while (number /= 10) ++digits;
    return digits;
}

Family FamilyOf(Kind kind) { return InfoOf(kind).family; }
std::string_view TypeName(Kind kind) { return InfoOf(kind).name; }

SqlType TypeByName(std::string_view name)
{
    for (const KindInfo& info : kKinds) {
        if (info.kind != Kind::Null && SameName(info.name, name)) return info.usual;
    }
    for (const OtherName& other : kOtherNames) {
        if (SameName(other.name, name)) return other.type;
    }
    return {};
}

std::string TypeText(const SqlType& type)
{
    std::string text(TypeName(type.kind));
    if (type.kind == Kind::Decimal) return text + '(' + std::to_string(type.precision) + ',' + std::to_string(type.scale) + ')';
    const bool hasLength = type.length && InfoOf(type.kind).usual.length == 1;
    if (!hasLength) return text;
    return text + '(' + (type.length == kMaxLength ? "max" : std::to_string(type.length)) + ')';
}

std::string_view StorageClass(const SqlType& type)
{
    switch (FamilyOf(type)) {
    case Family::Integer:
    case Family::DateTime:
    case Family::Null: return "INTEGER";
    case Family::Decimal:
    case Family::Float: return "REAL";
    case Family::Text: return "TEXT";
    default: return "BLOB";
    }
}

SqlType CommonType(const SqlType& a, const SqlType& b)
{
    if (a.kind == Kind::Null) return b;
    if (b.kind == Kind::Null) return a;
    const SqlType& high = a.kind >= b.kind ? a : b;
    SqlType type = high;
    if (FamilyOf(type) == Family::Text || FamilyOf(type) == Family::Binary) {
        if (type.kind == Kind::UniqueIdentifier) return type;
        const int x = LengthOf(a), y = LengthOf(b);
        type.length = x == kMaxLength || y == kMaxLength ? kMaxLength : std::max(x, y);
    } else if (type.kind == Kind::Decimal) {
        const int whole = std::max(PrecisionOf(a) - a.scale, PrecisionOf(b) - b.scale);
        type.scale = std::max(a.scale, b.scale);
        type.precision = std::min(kMaxPrecision, whole + type.scale);
    }
    return type;
}

} // namespace sql
