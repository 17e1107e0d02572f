// How much memory it takes to read a year's payslip lines of 2,500 employees one after another.
#include "core/app.h"
#include "core/db.h"
#include "core/new_database.h"
#include <QCoreApplication>
#include <QElapsedTimer>
#include <QTemporaryDir>
#include <cstdio>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

constexpr int kRows = 477'000;

void Connect(const QTemporaryDir& folder)
{
    GetApp().SetAppPath(folder.path());
    GetApp().SetDataPath(folder.path());
    GetDBSys().Connect("Database=Korvat");
}

void Fill(const QTemporaryDir& folder)
{
    MakeDatabase({folder.filePath("Korvat.db"), FindDatabaseScripts(), "x"});
    Connect(folder);
    GetDB().Run("WITH n (i) AS (SELECT 1 UNION ALL SELECT i+1 FROM n WHERE i<@rows) "
                "INSERT INTO vpaVyplPaska (vpa_obdId,vpa_kdaId,vpa_mdkodId,vpaHod,vpaPen,vpaNote) "
                "SELECT 202601+i%12,i/12%2500+1,1000+i%5000,i%160,i*0.5,'Základní plat podle platového výměru' FROM n",
        {{"rows", kRows}});
}

void Measure(const char* name, const QString& select)
{
    QElapsedTimer timer;
    timer.start();
    double sum = 0;
    const auto lines = GetDB().Read(select);
    const double first = double(timer.elapsed()) / 1e3;
    for (const int pay = lines->Find("vpaPen"); lines->Next();) sum += lines->At(pay).ToDouble();
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    std::printf("%-14s %lld rows (%.0f), first after %.2f s, all after %.2f s, most memory so far %ld MB\n", name, lines->Rows(), sum,
        first, double(timer.elapsed()) / 1e3, usage.ru_maxrss / 1024);
}

}

int main(int argc, char** argv)
{
    QCoreApplication app(argc, argv);
    const QTemporaryDir folder;
    if (const pid_t filling = fork()) { // what filling takes is not counted
        waitpid(filling, nullptr, 0);
    } else {
        Fill(folder);
        _exit(0);
    }
    Connect(folder);
    Measure("as stored", "SELECT * FROM vpaVyplPaska");
    Measure("sorted", "SELECT * FROM vpaVyplPaska ORDER BY vpaPen,vpa_kdaId");
    return 0;
}
