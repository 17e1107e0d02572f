// What all connections to databases share.
#include "data/database.h"

int ResultSet::Find(const QString& column) const
{
    for (size_t i = 0; i < columns.size(); ++i)
        if (columns[i].name.compare(column, Qt::CaseInsensitive) == 0) return int(i);
    return -1;
}
