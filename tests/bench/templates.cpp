// How long a workbook's table takes to fill: 100,000 rows of 10 columns with texts, numbers and dates.
//   bench_templates [ROWS]
#include "reports/templates/fill_workbook.h"
#include "reports/templates/package.h"
#include <QElapsedTimer>
#include <cstdio>

namespace {

constexpr int kColumns = 10;

OfficePackage EmptyTable()
{
    const auto relation = [](const QByteArray& type, const QByteArray& target) {
        return "<Relationships><Relationship Id='r1' Type='x/" + type + "' Target='" + target + "'/></Relationships>";
    };
    OfficePackage book;
    book.Write("[Content_Types].xml", "<Types/>");
    book.Write("xl/workbook.xml", "<workbook><sheets><sheet name='Seznam' r:id='r1'/></sheets></workbook>");
    book.Write("xl/_rels/workbook.xml.rels", relation("worksheet", "worksheets/a.xml"));
    book.Write("xl/worksheets/a.xml", "<worksheet><sheetData/></worksheet>");
    book.Write("xl/worksheets/_rels/a.xml.rels", relation("table", "../tables/t.xml"));
    QByteArray table = "<table displayName='Osoby' ref='A1:J2'><tableColumns>";
    for (int i = 0; i < kColumns; ++i)
        table += "<tableColumn id='" + QByteArray::number(i + 1) + "' name='F" + QByteArray::number(i) + "'/>";
    book.Write("xl/tables/t.xml", table + "</tableColumns></table>");
    return book;
}

}

int main(int argc, char** argv)
{
    const int rows = argc > 1 ? atoi(argv[1]) : 100000;
    MemTable data;
    std::vector<FieldDef> fields;
    const FieldType types[] = {FieldType::String, FieldType::Float, FieldType::DateTime, FieldType::Integer};
    for (int i = 0; i < kColumns; ++i) fields.push_back({.name = QString("F%1").arg(i), .type = types[i % 4]});
    data.Define(fields);
    data.Open();
    for (int row = 0; row < rows; ++row) {
        std::vector<Variant> values;
        for (int i = 0; i < kColumns; ++i)
            if (const int kind = i % 4; kind == 0)
                values.push_back(QString("Osoba číslo %1").arg(row));
            else if (kind == 2)
                values.push_back(QDate(2000, 1, 1).addDays(row % 9000));
            else
                values.push_back(kind == 1 ? Variant(row * 1.25) : Variant(row));
        data.AppendRow(values);
    }
    const QByteArray file = EmptyTable().Save();
    QElapsedTimer time;
    time.start();
    const QByteArray filled = FillWorkbook(file, {{.name = "Osoby", .data = &data}});
    printf("%d rows of %d columns filled: %lld ms, %.1f MB\n", rows, kColumns, time.elapsed(), double(filled.size()) / 1e6);
}
