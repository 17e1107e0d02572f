// Rows of the column lists out of query results, and their fields as values.
#pragma once
#include "data/database.h"
#include "payroll/calc/columns.h"

namespace payroll {

// Those parameters that the text names: the engine takes any other one for an error.
inline std::vector<SqlParameter> NamedIn(const QString& text, const std::vector<SqlParameter>& parameters)
{
    std::vector<SqlParameter> used;
    for (const SqlParameter& parameter : parameters)
        if (text.contains('@' + parameter.name)) used.push_back(parameter);
    return used;
}

inline SqlResult ExecuteWith(Database& database, const QString& text, const std::vector<SqlParameter>& parameters)
{
    return database.Execute(text, NamedIn(text, parameters));
}

// Of rows that hold between @first and @last. An empty date leaves a validity open.
inline QString ValidIn(const char* from, const char* to)
{
    return QStringLiteral("ISNULL(%1,@first)<=@last AND ISNULL(%2,@last)>=@first").arg(from, to);
}

inline void Assign(int& field, const Variant& value) { field = int(value.ToInt()); }
inline void Assign(double& field, const Variant& value) { field = value.ToDouble(); }
inline void Assign(bool& field, const Variant& value) { field = value.ToBool(); }
inline void Assign(QString& field, const Variant& value) { field = value.ToText(); }
inline void Assign(QDate& field, const Variant& value) { field = value.ToDate(); }
inline void Assign(QDateTime& field, const Variant& value) { field = value.IsNull() ? QDateTime() : value.ToDateTime().ToQDateTime(); }
template <typename T> void Assign(std::optional<T>& field, const Variant& value)
{
    field.reset();
    if (!value.IsNull()) Assign(field.emplace(), value);
}

template <typename Row> void AssignColumn(Row& row, const Column<Row>& column, const Variant& value)
{
    column.Visit(row, [&](auto& field) { Assign(field, value); });
}

// "p.kdoId,p.kdoOsCis,...": the columns that stand in the table itself.
template <typename Row> QString ColumnList(const QString& alias = {})
{
    QStringList names;
    for (const Column<Row>& column : RowInfo<Row>::columns)
        if (column.source != ColumnSource::Joined)
            names.append(alias.isEmpty() ? QString::fromLatin1(column.name) : alias + '.' + QString::fromLatin1(column.name));
    return names.join(',');
}

// Every column of the list must be in the result.
template <typename Row> std::vector<Row> RowsOf(const SqlResult& result)
{
    if (result.sets.empty()) throw Error(QStringLiteral("Dotaz na %1 nevrátil data.").arg(QString::fromLatin1(RowInfo<Row>::table)));
    const ResultSet& set = result.sets.back();
    std::vector<Row> rows{size_t(set.Rows())};
    for (const Column<Row>& column : RowInfo<Row>::columns) {
        const int index = set.Find(QString::fromLatin1(column.name));
        if (index < 0) throw Error(QStringLiteral("V datech chybí sloupec %1.").arg(QString::fromLatin1(column.name)));
        for (size_t i = 0; i < rows.size(); ++i) AssignColumn(rows[i], column, set.At(int(i), index));
    }
    return rows;
}

// A field as the database takes it; what the list calls empty is null.
template <typename Row> Variant ValueOf(const Row& row, const Column<Row>& column)
{
    struct Reader {
        ColumnKind kind;
        Variant operator()(int value) const { return kind == ColumnKind::Id && value == 0 ? Variant() : Variant(value); }
        Variant operator()(double value) const { return value; }
        Variant operator()(bool value) const { return value; }
        Variant operator()(const QString& value) const { return value.isEmpty() ? Variant() : Variant(value); }
        Variant operator()(QDate value) const { return value; }
        Variant operator()(const QDateTime& value) const { return value; }
        Variant operator()(const std::optional<int>& value) const { return value ? Variant(*value) : Variant(); }
        Variant operator()(const std::optional<double>& value) const { return value ? Variant(*value) : Variant(); }
    };
    return column.Visit(row, Reader{column.kind});
}

} // namespace payroll
