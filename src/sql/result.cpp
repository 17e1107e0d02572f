#include "sql/result.h"
#include "sql/convert.h"

namespace sql {

const std::shared_ptr<const std::vector<ResultColumn>>& ResultColumns::None()
{
    static const auto none = std::make_shared<const std::vector<ResultColumn>>();
    return none;
}

std::string CellText(const ResultSet& rows, size_t row, size_t column)
{
    constexpr int kOdbcStyle = 121; // 2024-05-31 00:00:00.000
    constexpr std::string_view kDigits = "0123456789ABCDEF";
    const Value& value = rows.At(row, column);
    const SqlType& type = rows.columns[column].type;
    if (value.IsNull()) return "NULL";
    if (value.IsInteger() && IsDate(type)) return FormatDate(value.Integer(), {Kind::DateTime}, kOdbcStyle);
    if (value.IsInteger()) return std::to_string(value.Integer());
    if (value.IsDouble()) return FormatNumber(value.Double(), type);
    if (value.IsText()) return value.Text();
    std::string text = "0x";
    for (unsigned char c : value.Bytes()) text += {kDigits[c >> 4], kDigits[c & 15]};
    return text;
}

} // namespace sql
