// How many rows a second a memory table appends, sorts, walks and finds.
#include "data/data_set.h"
#include <QElapsedTimer>
#include <cstdio>

namespace {

constexpr int kRows = 100000;

// The rate counts on kRows rows for each call, so the work has to handle just that many: 50 ms are
// printed as 2,000,000 rows/s.
template <typename Work> void Measure(const char* name, Work work)
{
    QElapsedTimer timer;
    timer.start();
    work();
    double seconds = double(timer.nsecsElapsed()) / 1e9;
    std::printf("%-34s %8.1f ms %12.0f rows/s\n", name, seconds * 1e3, kRows / seconds);
}

// 7919 has no common factor with kRows, so numbers from 0 to 99,999 give as many different endings
// and no surname repeats. The largest product, 7919 * 99,999, still fits an int.
QString Surname(int number)
{
    static const char* const kSurnames[] = {"Novák", "Čermák", "Chalupa", "Řehoř", "Šťastná", "Žižka", "Dvořáková", "Hájek"};
    return QString::fromUtf8(kSurnames[number % 8]) + QString::number(number * 7919 % kRows);
}

}

int main()
{
    MemTable table;
    table.Define({{"Id", FieldType::Integer}, {"Surname", FieldType::String, 40}, {"Wage", FieldType::Float}, {"Born", FieldType::Date}});
    Measure("append with Append and Post", [&] {
        table.Open();
        // The fields are looked up once, before the loop, so the time of finding them by name is
        // not counted for each row.
        Field &id = table.FieldByName("Id"), &surname = table.FieldByName("Surname"), &wage = table.FieldByName("Wage");
        for (int i = 0; i < kRows; ++i) {
            table.Append();
            id.SetValue(i);
            surname.SetValue(Surname(i));
            wage.SetValue(i * 1.5);
            table.Post();
        }
    });
    // Emptied so that the second way of appending also starts from no rows and the later measures
    // see kRows of them, not twice as many.
    table.EmptyTable();
    Measure("append with AppendRow", [&] {
        for (int i = 0; i < kRows; ++i) table.AppendRow({i, Surname(i), i * 1.5, QDate(1970, 1, 1).addDays(i % 10000)});
        table.Resync();
    });
    Measure("sort by text", [&] { table.SetIndexFieldNames("Surname"); });
    Measure("sort by date and number, falling", [&] { table.SetIndexFieldNames("Born;Wage DESC"); });
    double sum = 0;
    Measure("walk with First and Next", [&] {
        const Field& wage = table.FieldByName("Wage");
        for (table.First(); !table.Eof(); table.Next()) sum += wage.AsFloat();
    });
    // The nulls are added to sum so that the values read are used for something.
    Measure("read four columns with ValueAt", [&] {
        for (int i = 0; i < table.RecordCount(); ++i)
            for (int field = 0; field < 4; ++field) sum += table.ValueAt(i, field).IsNull();
    });
    int found = 0;
    Measure("locate by number", [&] {
        // Multiplying by 7 modulo kRows visits each Id once, but not in the order of the rows: 0,
        // 7, 14 and so on, then from 99,995 to 2.
        for (int i = 0; i < kRows; ++i) found += table.Locate("Id", {i * 7 % kRows});
    });
    Measure("locate by text", [&] {
        for (int i = 0; i < kRows; ++i) found += table.Locate("Surname", {Surname(i * 3 % kRows)});
    });
    // Both loops look for values that are in the table, so a single miss makes the program fail.
    // The sum must be above zero as well, which proves that the walk read wages.
    return found == 2 * kRows && sum > 0 ? 0 : 1;
}
