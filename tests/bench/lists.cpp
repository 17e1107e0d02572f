// How long a list over a large table takes to open, to show its next rows and to find one of the last.
#include "core/app.h"
#include "core/db.h"
#include "core/ds.h"
#include "core/new_database.h"
#include <QCoreApplication>
#include <QElapsedTimer>
#include <QTemporaryDir>
#include <cstdio>

namespace {

constexpr int kRows = 300000;

template <typename Work> void Measure(const char* name, const Work& work)
{
    QElapsedTimer timer;
    timer.start();
    work();
    std::printf("%-44s %8.1f ms\n", name, double(timer.nsecsElapsed()) / 1e6);
}

// The towns are numbered 0 to 99 and a person's is i % 100, so the joins find a town for
// everybody, 3,000 people in each.
void Fill()
{
    GetDB().Run("CREATE TABLE person (id char(32) NOT NULL PRIMARY KEY, number int, surname varchar(50), wage float, town int)");
    GetDB().Run("CREATE TABLE town (townID int NOT NULL PRIMARY KEY, townName varchar(50))");
    for (int i = 0; i < 100; ++i)
        GetDB().Run("INSERT INTO town VALUES (@id,@name)", {{"id", i}, {"name", QStringLiteral("Město %1").arg(i)}});
    static const char* const kSurnames[] = {"Novák", "Čermák", "Chalupa", "Řehoř", "Šťastná", "Žižka", "Dvořáková", "Hájek"};
    // One transaction for all rows, otherwise each insert would be committed on its own and
    // filling would take far longer.
    GetDB().RunInTransaction([] {
        // The multiplier of id is odd, so the ids differ modulo 2^32, and they are scattered: the
        // order by key is not that of inserting. For i = 1 it is 24 zeros and 9E3779B1. The
        // surname needs 7919LL, as 7919 * 299,999 is more than an int holds.
        for (int i = 0; i < kRows; ++i)
            GetDB().Run("INSERT INTO person VALUES (@id,@number,@surname,@wage,@town)",
                {{"id", QStringLiteral("%1").arg(qulonglong(i) * 2654435761u % 4294967296u, 32, 16, QChar('0')).toUpper()}, {"number", i},
                    {"surname", QString::fromUtf8(kSurnames[i % 8]) + QString::number(i * 7919LL % kRows)}, {"wage", i * 0.5},
                    {"town", i % 100}});
        return true;
    });
}

// Takes one list through the steps in a fixed order, each on what the last one left: the rows
// fetched so far and, from the filter on, fewer rows. The query must give the columns id, number
// and wage.
void MeasureList(const char* name, const QString& sql)
{
    std::printf("%s\n", name);
    auto list = GetDB().CreateDS("/*INCLOAD*/" + sql);
    // Set before opening, so that the list knows its key when it reads the first rows.
    list->GetSQLIntf().SetKeyField("id");
    Measure("  open", [&] { list->Open(); });
    for (int i = 0; i < 3; ++i) Measure("  next rows", [&] { list->FetchMore(false); });
    std::printf("  %d rows\n", list->RecordCount());
    // Wages are i * 0.5, so those above 100,000 belong to numbers from 200,001 on: 99,999 people
    // remain.
    Measure("  filter", [&] {
        list->GetSQLIntf().SetFilter("InterParse.wage>100000");
        list->Reopen(true);
        // Opens the list if Reopen left it closed, so the steps below have rows to work on.
        if (!list->Active()) list->Open();
    });
    // The ids consist of hexadecimal digits, so "x" can't be found and the search can't end early
    // with a match.
    Measure("  locate a missing record", [&] { list->Locate("id", {"x"}); });
    // The number 299,999 has a wage of 149,999.5 and passes the filter, so it is there to be
    // found.
    Measure("  locate one of the last", [&] { list->Locate("number", {kRows - 1}); });
    Measure("  all rows", [&] { list->FetchMore(true); });
}

}

int main(int argc, char** argv)
{
    QCoreApplication app(argc, argv);
    const QTemporaryDir folder;
    MakeDatabase({folder.filePath("Korvat.db"), FindDatabaseScripts(), "x"});
    GetApp().SetAppPath(folder.path());
    GetApp().SetDataPath(folder.path());
    GetDBSys().Connect("Database=Korvat");
    Measure("fill", Fill);
    MeasureList("by key", "SELECT * FROM person");
    MeasureList("by name", "SELECT * FROM person ORDER BY surname");
    // Created after the same query was measured without it, so the two results show what the index
    // brings. It holds id too, the key of the list, which settles the order of equal surnames.
    GetDB().Run("CREATE INDEX byName ON person (surname,id)");
    MeasureList("by name, indexed", "SELECT * FROM person ORDER BY surname");
    MeasureList("joined, by name", "SELECT person.*,townName FROM person LEFT JOIN town ON town=townID ORDER BY surname");
    // The order mixes both tables and both directions, so an index on person alone can't provide
    // it.
    MeasureList("joined, by town", "SELECT person.*,townName FROM person LEFT JOIN town ON town=townID ORDER BY townName,number DESC");
    return 0;
}
