// Rows of the column lists out of query results and into statements.
#pragma once
#include "data/database.h"
#include "payroll/calc/columns.h"

namespace payroll {

inline void Assign(int& field, const Variant& value) { field = int(value.ToInt()); }
inline void Assign(double& field, const Variant& value) { field = value.ToDouble(); }
inline void Assign(bool& field, const Variant& value) { field = value.ToBool(); }
inline void Assign(QString& field, const Variant& value) { field = value.ToText(); }
inline void Assign(QDate& field, const Variant& value) { field = value.ToDate(); }
inline void Assign(QDateTime& field, const Variant& value)
{
    field = value.IsNull() ? QDateTime() : value.ToDateTime().ToQDateTime();
}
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

inline QString TextLiteral(QString text) { return '\'' + text.replace('\'', QLatin1String("''")) + '\''; }

// A field as its literal; what the list calls empty is NULL.
template <typename Row> QString Literal(const Row& row, const Column<Row>& column)
{
    static const QString null = QStringLiteral("NULL");
    struct Writer {
        ColumnKind kind;
        QString operator()(int value) const { return kind == ColumnKind::Id && value == 0 ? null : QString::number(value); }
        QString operator()(double value) const { return QString::number(value, 'g', 17) + "E0"; }
        QString operator()(bool value) const { return value ? QStringLiteral("1") : QStringLiteral("0"); }
        QString operator()(const QString& value) const { return value.isEmpty() ? null : TextLiteral(value); }
        QString operator()(QDate value) const { return value.isValid() ? value.toString(QStringLiteral("''yyyyMMdd''")) : null; }
        QString operator()(const QDateTime& value) const
        {
            return value.isValid() ? value.toString(QStringLiteral("''yyyy-MM-ddTHH:mm:ss.zzz''")) : null;
        }
        QString operator()(const std::optional<int>& value) const { return value ? (*this)(*value) : null; }
        QString operator()(const std::optional<double>& value) const { return value ? (*this)(*value) : null; }
    };
    return column.Visit(row, Writer{column.kind});
}

} // namespace payroll
