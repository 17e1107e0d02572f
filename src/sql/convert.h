// Conversions between values as CAST, CONVERT, assignments and parameters need them. Every one raises an SqlError that says what failed.
#pragma once
#include "sql/value.h"

namespace sql {

// `value`, which has the type `from`, as `to`. Text longer than `to` is cut, as CAST does it. style is CONVERT's third argument.
Value Convert(const Value& value, const SqlType& from, const SqlType& to, int style = 0);

// The same for a value that is stored in a column or variable `name`: text that is too long raises 8152 (trailing blanks are cut quietly),
// integers out of range 220.
Value ConvertForColumn(const Value& value, const SqlType& from, const SqlType& to, std::string_view name);

// Half away from zero at `scale` digits, as decimal columns and ROUND do it; 2.675 becomes 2.68 although its double lies below.
double RoundToScale(double value, int scale);

struct DateParts {
    int year = 1900, month = 1, day = 1, hour = 0, minute = 0, second = 0, millisecond = 0;
};
int64_t LocalNow(); // GETDATE()
DateParts SplitDate(int64_t ms);
int64_t JoinDate(const DateParts& parts);
bool IsValidDate(const DateParts& parts); // years 1753 to 9999 and real days

// 'YYYY-MM-DD[ hh:mm[:ss[.zzz]]]', also with T between, 'YYYYMMDD', 'd.m.yyyy'; "" is 1900-01-01. False if the text is no date.
bool ParseDate(std::string_view text, int64_t& ms, int style = 0);
std::string FormatDate(int64_t ms, const SqlType& type, int style);

// 12.50 for a decimal of scale 2; a float as short as it reads back.
std::string FormatNumber(double value, const SqlType& type);
std::string HexText(std::string_view bytes); // two digits each, without 0x

} // namespace sql
