#include "data/engine_values.h"
#include <cmath>

namespace {

constexpr double kDaysTo1900 = 2; // the program counts from 1899-12-30, the engine from 1900-01-01
constexpr double kDayMilliseconds = 86'400'000;

}

Variant FromEngine(const sql::Value& value, const sql::SqlType& type)
{
    if (value.IsNull()) return {};
    if (value.IsInteger()) {
        if (sql::IsDate(type)) return DateTime(double(value.Integer()) / kDayMilliseconds + kDaysTo1900);
        if (type.kind == sql::Kind::Bit) return value.Integer() != 0;
        return qint64(value.Integer());
    }
    if (value.IsDouble()) return value.Double();
    if (value.IsText()) return QString::fromStdString(value.Text());
    return QByteArray::fromStdString(value.Bytes());
}

sql::Value ToEngine(const Variant& value)
{
    switch (value.GetType()) {
    case Variant::Type::Integer: return int64_t{value.ToInt()};
    case Variant::Type::Double: return value.ToDouble();
    case Variant::Type::Boolean: return int64_t{value.ToBool()};
    case Variant::Type::DateTime: return int64_t{std::llround((value.ToDateTime().days - kDaysTo1900) * kDayMilliseconds)};
    case Variant::Type::Text: return value.ToText().toStdString();
    case Variant::Type::Bytes: return sql::Blob{value.ToBytes().toStdString()};
    default: return {};
    }
}

StoredReader::StoredReader(std::vector<ResultColumn> columns, sql::StoredRows stored)
    : stored_(std::move(stored))
{
    row_.columns = std::move(columns);
    rows_ = stored_.Count();
}

bool StoredReader::Next()
{
    if (!Translated([this] { return stored_.Next(values_); })) return false;
    row_.cells.resize(values_.size());
    for (size_t i = 0; i < values_.size(); ++i) row_.cells[i] = FromEngine(values_[i], stored_.columns[i].type);
    return true;
}
