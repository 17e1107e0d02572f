// How long a workbook's table takes to fill: 100,000 rows of 10 columns with texts, numbers and dates.
//   bench_templates [ROWS]
#include "../kit/table_workbook.h"
#include "reports/templates/fill_workbook.h"
#include <QElapsedTimer>
#include <cstdio>

constexpr int kColumns = 10;

int main(int argc, char** argv)
{
    const int rows = argc > 1 ? atoi(argv[1]) : 100000;
    MemTable data;
    std::vector<FieldDef> fields;
    const FieldType types[] = {FieldType::String, FieldType::Float, FieldType::DateTime, FieldType::Integer};
    QStringList names;
    for (int i = 0; i < kColumns; ++i) {
        names.append(QString("F%1").arg(i));
        fields.push_back({.name = names.last(), .type = types[i % 4]});
    }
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
    const QByteArray file = kit::TableWorkbook("Osoby", names).Save();
    QElapsedTimer time;
    time.start();
    const QByteArray filled = FillWorkbook(file, {{.name = "Osoby", .data = &data}});
    printf("%d rows of %d columns filled: %lld ms, %.1f MB\n", rows, kColumns, time.elapsed(), double(filled.size()) / 1e6);
}
