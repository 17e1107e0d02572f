// What a query answered, for comparing: each row's cells joined by "|".
#pragma once
#include "data/database.h"
#include <QStringList>

inline QStringList TextRows(const SqlResult& result)
{
    const ResultSet& set = result.sets.at(0);
    QStringList rows;
    for (int row = 0; row < set.Rows(); ++row) {
        QStringList cells;
        for (int column = 0; column < int(set.columns.size()); ++column) cells.append(set.At(row, column).ToText());
        rows.append(cells.join('|'));
    }
    return rows;
}
