// What stands behind ReportRows: columns, rows and indexes. Only for the files that implement them.
#pragma once
#include "reports/manager/report_rows.h"
#include <QHash>

struct RowStore {
    std::vector<FieldDef> fields;
    QHash<QString, int> places; // of the fields, by name in small letters
    mutable QHash<QString, int> asWritten; // the same by names as procedures write them: changing their case took a fifth of the time
    std::vector<std::vector<Variant>> rows;
    struct Index {
        size_t count = 0; // rows that are in it
        QHash<QString, std::vector<int>> rows;
    };
    QHash<QString, Index> indexes; // by the names of their columns

    int Place(const QString& column) const
    {
        const auto known = asWritten.constFind(column);
        if (known != asWritten.cend()) return *known;
        const auto found = places.constFind(column.toLower());
        if (found == places.cend()) throw Error(QStringLiteral("%1?").arg(column));
        return *asWritten.insert(column, *found);
    }
    std::vector<int> Places(const QString& columns) const
    {
        std::vector<int> found;
        for (const QString& column : columns.split(';', Qt::SkipEmptyParts)) found.push_back(Place(column));
        return found;
    }
    void AddField(const FieldDef& def)
    {
        if (places.contains(def.name.toLower())) return;
        places.insert(def.name.toLower(), int(fields.size()));
        fields.push_back(def);
        for (std::vector<Variant>& row : rows) row.emplace_back();
    }
    int Compare(const std::vector<int>& by, int a, int b) const
    {
        for (const int place : by)
            if (const int order = Variant::Compare(rows[size_t(a)][size_t(place)], rows[size_t(b)][size_t(place)])) return order;
        return 0;
    }
    static void AddToKey(QString& key, const Variant& value)
    {
        key += (value.IsNumber() ? QString::number(value.ToDouble(), 'g', 15) : value.ToText().toLower()) + QChar(1);
    }
    const std::vector<int>& Find(const ReportValues& values)
    {
        static const std::vector<int> kNone;
        QString columns, key;
        for (const auto& [column, value] : values) {
            columns += column + ';';
            AddToKey(key, value);
        }
        Index& index = indexes[columns];
        for (const std::vector<int> by = Places(columns); index.count < rows.size(); ++index.count) {
            QString rowKey;
            for (const int place : by) AddToKey(rowKey, rows[index.count][size_t(place)]);
            index.rows[rowKey].push_back(int(index.count));
        }
        const auto found = index.rows.constFind(key);
        return found == index.rows.cend() ? kNone : *found;
    }
};
