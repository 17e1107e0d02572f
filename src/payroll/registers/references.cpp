#include "payroll/registers/references.h"
#include "core/query_rows.h"

bool IsReferenced(const QString& key, const Variant& value, const QStringList& ownColumns)
{
    // Two tables are working copies of the payroll run: they name what stood there at its last start.
    QStringList referring;
    for (QueryRows row("SELECT C.TABLE_NAME,COLUMN_NAME FROM INFORMATION_SCHEMA.COLUMNS C INNER JOIN "
                       "INFORMATION_SCHEMA.TABLES T ON T.TABLE_NAME=C.TABLE_NAME AND TABLE_TYPE='BASE TABLE' WHERE "
                       "COLUMN_NAME LIKE '%[_]'+@key AND C.TABLE_NAME NOT IN ('akdaPracPom', 'akdSrazky')",
             {{"key", key}});
         row.Next();)
        if (const QString column = row.Text("COLUMN_NAME"); !ownColumns.contains(column, Qt::CaseInsensitive))
            referring.append(QStringLiteral("EXISTS (SELECT * FROM %1 WHERE %2=@value)")
                                 .arg(GetDB().QuoteName(row.Text("TABLE_NAME")), GetDB().QuoteName(column)));
    if (referring.isEmpty()) return false;
    return GetDB().Value("SELECT CASE WHEN " + referring.join(" OR ") + " THEN 1 ELSE 0 END", {{"value", value}}).ToBool();
}
