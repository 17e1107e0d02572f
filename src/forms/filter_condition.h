// The rows of a stored filter, and the condition that they make.
//
//   Příjmení like #Row1# AND        InterParse.[kdoPrijmeni] LIKE #Row1# AND InterParse.[kdoDatNar] < '2000-01-01'
//   Dt. narození < 1.1.2000
#pragma once
#include "base/variant.h"
#include "data/field.h"
#include <vector>

class DataSet;
class IfwSQLFormatter;

enum class FilterValueType { Constant, Function, List, Expression }; // flcValueType

struct FilterColumn {
    QString field, caption;
    FieldType type = FieldType::String; // of what is compared
    QString keyField = {}; // of a lookup column: keys are compared, its text may change
    const Field* lookup = nullptr;
    const QString& Compared() const { return keyField.isEmpty() ? field : keyField; }
};

struct FilterRow {
    QString id = {};
    int number = 0; // by which rows are joined, and asked values found
    QString open = {}, column = {}, operation = QStringLiteral("=");
    FilterValueType valueType = FilterValueType::Constant;
    Variant value = {};
    QString list = {}, defaultList = {}; // commands that offer the value, and that preset the question
    QString close = {}, next = {}; // AND, OR: how the following row is joined
    bool ask = false;

    bool HasValue() const; // IS NULL has none
    bool IsMask() const; // with * and ?
    bool IsAsked() const { return ask && HasValue() && valueType != FilterValueType::Expression; }
    QString Question() const { return QStringLiteral("#Row%1#").arg(number); }
};

// In the order of their numbers, which are made different.
void NumberFilterRows(std::vector<FilterRow>& rows);

// With a macro for each value that is asked. Throws Error for rows that make no condition.
QString MakeFilterCondition(const std::vector<FilterRow>& rows, const std::vector<FilterColumn>& columns, const IfwSQLFormatter& formatter);
// The same with something in place of the answers.
QString WithTestAnswers(const QString& condition, const std::vector<FilterRow>& rows, const std::vector<FilterColumn>& columns,
    const IfwSQLFormatter& formatter);

// Values as they are stored: numbers with a point, dates as days.
QString FilterValueToText(const Variant& value, FieldType type);
Variant FilterValueFromText(const QString& text, FieldType type); // null for what can't be read

FilterColumn MakeFilterColumn(const Field& field, const QString& caption);
// The fields that have a caption, in the order of these; a screen's captions belong to its view. Throws.
std::vector<FilterColumn> ReadFilterColumns(const DataSet& dataSet, const QString& viewID, const QString& recordType);
