#pragma once
#include "reports/templates/cell_references.h"
#include "reports/templates/package.h"

namespace kit {
// The smallest template that can be filled: on its sheet, xl/worksheets/a.xml, a table for the data set of that name.
inline OfficePackage TableWorkbook(const QString& name, const QStringList& columns)
{
    const auto relation = [](const QString& type, const QString& target) {
        return QString("<Relationships><Relationship Id='r1' Type='x/%1' Target='%2'/></Relationships>").arg(type, target).toUtf8();
    };
    QString headers, fields;
    for (const QString& column : columns) {
        headers += QString("<c t='str'><v>%1</v></c>").arg(column);
        fields += QString("<tableColumn name='%1'/>").arg(column);
    }
    const QString area = CellAreaText({1, 1, int(columns.size()), 2});
    OfficePackage book;
    book.Write("[Content_Types].xml", "<Types/>");
    book.Write("xl/workbook.xml", "<workbook><sheets><sheet name='Seznam' r:id='r1'/></sheets></workbook>");
    book.Write("xl/_rels/workbook.xml.rels", relation("worksheet", "worksheets/a.xml"));
    book.Write("xl/worksheets/a.xml", QString("<worksheet><sheetData><row>%1</row></sheetData></worksheet>").arg(headers).toUtf8());
    book.Write("xl/worksheets/_rels/a.xml.rels", relation("table", "../tables/t.xml"));
    book.Write("xl/tables/t.xml",
        QString("<table displayName='%1' ref='%2'><tableColumns>%3</tableColumns></table>").arg(name, area, fields).toUtf8());
    return book;
}
}
