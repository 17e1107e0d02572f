/*
 * Turns the rows of a filter into an SQL condition and converts their values to and from stored
 * text. Rows are numbered first, because an asked value becomes a macro named after its row's
 * number. MakeFilterCondition then joins the rows in the order given, and WithTestAnswers replaces
 * those macros with sample values so that the condition can be tried without asking anyone. Rows
 * that can't make a condition end in an Error that names the row.
 */
#include "forms/filter_condition.h"
#include "base/formats.h"
#include "core/db.h"
#include "core/tools.h"
#include <QRegularExpression>
#include <algorithm>

namespace {

// Function values that ValuePart leaves as macros in the condition whatever the column's type.
constexpr const char* kFunctions[] = {"#DATE#", "#DATE+1#", "#NOW#", "#USERID#", "#USERNAME#", "#USERFULLNAME#"};

bool IsKnownFunction(const QString& text)
{
    return std::ranges::any_of(
        kFunctions, [&](const char* name) { return text.trimmed().compare(QLatin1StringView(name), Qt::CaseInsensitive) == 0; });
}

// The result refers into columns, which must outlive it.
const FilterColumn& ColumnOf(const FilterRow& row, const std::vector<FilterColumn>& columns)
{
    const auto found = std::ranges::find_if(
        columns, [&](const FilterColumn& column) { return column.field.compare(row.column, Qt::CaseInsensitive) == 0; });
    if (found != columns.end()) return *found;
    throw Error(row.column.isEmpty()
            ? InLanguage("Řádek %1 nemá sloupec.", "Row %1 has no column.").arg(row.number)
            : InLanguage("Sloupec %1 z řádku %2 seznam nemá.", "The list has no column %1 of row %2.").arg(row.column).arg(row.number));
}

QString Literal(const FilterRow& row, FieldType type, const IfwSQLFormatter& formatter)
{
    const QString text = row.value.ToText();
    // Masks come first, since LIKE needs a string even on a number or date column.
    if (row.IsMask()) return formatter.FormatString(GetDB().MaskToLike(text));
    // Text may be empty and is then compared with an empty string; other types need a value.
    if (IsTextType(type)) return formatter.FormatString(text);
    if (row.value.IsEmpty()) throw Error(InLanguage("Řádek %1 nemá hodnotu.", "Row %1 has no value.").arg(row.number));
    return formatter.FormatValue(row.value, type);
}

QString ValuePart(const FilterRow& row, FieldType type, const IfwSQLFormatter& formatter)
{
    // Expressions go in word for word even when ask is set, which agrees with IsAsked.
    if (row.valueType == FilterValueType::Expression) return row.value.ToText();
    if (row.ask) return row.Question();
    if (row.valueType != FilterValueType::Function) return Literal(row, type, formatter);
    // On a date column #date# stays a macro, while 1.1.2000 becomes a literal. On a number column
    // any function text is written as it stands.
    const bool isWritten = IsKnownFunction(row.value.ToText()) || !(IsTextType(type) || IsDateType(type));
    return isWritten ? row.value.ToText() : Literal(row, type, formatter);
}

QString TestAnswer(const FilterRow& row, FieldType type, const IfwSQLFormatter& formatter)
{
    // A constant preset for the question is the best sample. Otherwise the sample only has to suit
    // the column's type.
    if (row.valueType == FilterValueType::Constant && !row.value.IsEmpty()) return Literal(row, type, formatter);
    if (IsNumberType(type)) return QStringLiteral("0");
    if (IsDateType(type)) return formatter.FormatValue(DateTime::Now(), type);
    return QStringLiteral("'test'");
}

}

bool FilterRow::HasValue() const { return !operation.startsWith(QLatin1StringView("IS"), Qt::CaseInsensitive); }
bool FilterRow::IsMask() const { return operation.contains(QLatin1StringView("LIKE"), Qt::CaseInsensitive); }

void NumberFilterRows(std::vector<FilterRow>& rows)
{
    std::ranges::stable_sort(rows, {}, &FilterRow::number);
    // Numbers only grow, and the first row keeps its own: 1, 1, 5 becomes 1, 2, 5 and 3, 3, 4
    // becomes 3, 4, 5. The stable sort keeps rows with equal numbers in their former order.
    for (size_t i = 1; i < rows.size(); ++i) rows[i].number = std::max(rows[i].number, rows[i - 1].number + 1);
}

QString MakeFilterCondition(const std::vector<FilterRow>& rows, const std::vector<FilterColumn>& columns, const IfwSQLFormatter& formatter)
{
    if (rows.empty()) throw Error(InLanguage("Filtr nemá žádný řádek.", "The filter has no row."));
    // Names of this form go in unquoted; others, with a space for instance, are quoted.
    static const QRegularExpression plain(QStringLiteral("^[A-Za-z_]\\w*$"));
    QString condition;
    for (const FilterRow& row : rows) {
        const FilterColumn& column = ColumnOf(row, columns);
        const QString& name = column.Compared();
        condition += ' ' + row.open + "InterParse." + (name.contains(plain) ? name : formatter.QuoteName(name)) + ' ' + row.operation + ' '
            + (row.HasValue() ? ValuePart(row, column.type, formatter) : QString()) + row.close + ' ' + row.next;
    }
    // Checked as a whole, because brackets may open in one row and close in another.
    CheckSqlPart(SqlPart::Condition, condition);
    return condition;
}

QString WithTestAnswers(const QString& condition, const std::vector<FilterRow>& rows, const std::vector<FilterColumn>& columns,
    const IfwSQLFormatter& formatter)
{
    return ReplaceMacros(condition, [&](const QString& name, QString& value) {
        const auto asked =
            std::ranges::find_if(rows, [&](const FilterRow& row) { return row.IsAsked() && row.Question() == '#' + name + '#'; });
        // Other macros, such as #DATE#, are not answered here.
        if (asked == rows.end()) return false;
        value = TestAnswer(*asked, ColumnOf(*asked, columns).type, formatter);
        return true;
    });
}

QString FilterValueToText(const Variant& value, FieldType type)
{
    // A date column may hold text instead of a date, such as a function's name, and that is kept
    // as text. Real dates become a day number in the shortest form that reads back exactly.
    if (DateTime date; IsDateType(type) && value.GetType() != Variant::Type::Text && value.ReadDateTime(date))
        return QString::number(date.days, 'g', QLocale::FloatingPointShortest);
    if (value.GetType() == Variant::Type::Double) return QString::number(value.ToDouble(), 'g', QLocale::FloatingPointShortest);
    return value.ToText();
}

Variant FilterValueFromText(const QString& text, FieldType type)
{
    if (text.isEmpty()) return {};
    const Variant value(text);
    // Integers are handled before the general number branch, so they don't pass through a double.
    if (qint64 number = 0; IsIntegerType(type)) return value.ReadInt(number) ? Variant(number) : Variant();
    if (IsNumberType(type)) {
        bool isNumber = false;
        if (const double plain = text.toDouble(&isNumber); isNumber) return plain; // with a point, whatever the language
        double number = 0;
        return value.ReadDouble(number) ? Variant(number) : Variant();
    }
    if (type == FieldType::Boolean) return value.ToBool();
    if (!IsDateType(type)) return value;
    // The stored day number is tried first, and only then a written date.
    if (double days = 0; value.ReadDouble(days)) return DateTime(days);
    DateTime date;
    return value.ReadDateTime(date) ? Variant(date) : Variant();
}
