// How many employees a second a payroll run, the month's check and its closing load, compute and write, in a company of 10,000 with
// ordinary variety; and the same run through a server's driver.
//   bench_payroll [EMPLOYEES]
#include "company.h"
#include "core/new_database.h"
#include "data/server_database.h"
#include "payroll/calc/run.h"
#include <QCoreApplication>
#include <QElapsedTimer>
#include <QTemporaryDir>
#include <atomic>
#include <sql_server.h>

namespace {

// Makes a new database in a temporary folder, fills it with employees and runs the payroll jobs of
// a month on it. measureOn times one job on a given database and hands the outcome to Report,
// which prints loading, computing and writing apart and then the whole. The jobs follow one
// another on the same data, so each meets what the earlier ones left, and closing comes last. One
// run goes through a server's driver, with the number of texts it sent.
constexpr int kUsualSize = 10000;

// Shared by all jobs; the fields not named here keep their defaults.
const payroll::RunRequest kRequest{.userId = QStringLiteral("bench"), .sessionId = QStringLiteral("bench")};

// Says yes to each question, so that no job waits for a person.
struct Observer : payroll::RunObserver {
    bool Ask(const QString&) override { return true; }
};

// Every employee's circumstances follow from his number.
const char* const kCompany[] = {
    "DELETE FROM pkbPracRozvrh DELETE FROM cisObdobi EXEC acpObdobi_Insert 202604 EXEC acpObdobi_Insert 202605 "
    "UPDATE cisObdobi SET obdAktualni=CASE WHEN obdId=202605 THEN 1 ELSE 0 END",
    "CREATE TABLE #n (n int NOT NULL PRIMARY KEY)",
    "DECLARE @n int SET @n=1 INSERT INTO #n VALUES (1) WHILE @n<@count BEGIN INSERT INTO #n SELECT n+@n FROM #n WHERE n+@n<=@count SET "
    "@n=@n*2 END",
    "INSERT INTO kdOsoba "
    "(kdoId,kdoOsCis,kdoInternalName,kdoDatNar,kdo_ppsId,kdoVztahPpd_cisId,kdoZvVzp_cisId,kdoZvSoz_cisId,kdoCisloZP_subId) "
    "SELECT n,n,'Osoba '+CONVERT(varchar(10),n),DATEADD(day,n%14000,'1964-01-01'),1,CASE WHEN n%20=0 THEN 24003 ELSE 24001 END,41001,41501,"
    "(SELECT MIN(subId) FROM cisSubject WHERE sub_tsId=10)+n%7 FROM #n",
    "SET IDENTITY_INSERT kdaPracPom ON INSERT INTO kdaPracPom "
    "(kdaId,kda_kdoId,kdaCisPrac,kdaPrimarniPP,kdaDatVZPV,kdaPPVDruh_cisId,kdaPPVDoba_cisId,"
    "kdaPdDruh_cisId,kdaDruhCinSoz_cisId,kda_pkaId,kdaHs_hsId,kda_saaId,kdaPdSkut,kdaPdZakon,kdaPdRozvrh,kdaDovPocTydnu,"
    "kdaDovBez,"
    "kdaPrumerPPU) SELECT n,n,n,1,DATEADD(day,-n%3000,'2025-01-01'),CASE WHEN n%10=0 THEN 14007 ELSE 14001 END,15001,39001,"
    "CASE WHEN n%10=0 THEN 43107 ELSE 43101 END,(SELECT MIN(pkaId) FROM pkaPracKal),(SELECT MIN(hsId) FROM cisStred),"
    "(SELECT MIN(saaId) FROM saaProfese WHERE saaProfCis=CASE WHEN n%2=0 THEN 50 ELSE 60 END),8,8,5,4,120,180+n%150 FROM #n SET "
    "IDENTITY_INSERT kdaPracPom OFF",
    "INSERT INTO kdMesSazby (kdm_kdaId,kdm_mdkodId,kdmSazbaMes,kdmSazbaHod,kdmDatZac) SELECT n,1310,CASE WHEN n%2=1 THEN 30000+n%300*100 "
    "END,"
    "CASE WHEN n%2=0 THEN 170+n%120 END,'2025-01-01' FROM #n WHERE n%10<>0",
    "INSERT INTO kdcKdZmeny (kdc_tcId,kdc_cisId,kdc_kdoId,kdcDatumOd) SELECT 300,30001,n,'2025-01-01' FROM #n WHERE n%20<>0",
    // Some parents work here both.
    "INSERT INTO kddRodPrisl (kdd_kdoId,kddPoradi,kddInvalida,kddRC) SELECT n,c,0,CONVERT(varchar(10),1500000000+10*(n+CASE n%100 WHEN 1 "
    "THEN 1 ELSE 0 END)+c) FROM #n INNER JOIN (VALUES (1),(2)) K (c) ON n%5<c+1 AND n%5>0",
    "INSERT INTO kdcKdZmeny (kdc_tcId,kdc_cisId,kdc_kdoId,kdc_kddId,kdcDatumOd) SELECT 300,30011,kdd_kdoId,kddId,'2025-01-01' FROM "
    "kddRodPrisl",
    "INSERT INTO kdSrazky (kds_kdoId,kds_mdkodId,kdsDatZac,kdsZpOdes_cisId) SELECT n,7900,'2025-01-01',34001 FROM #n",
    "INSERT INTO kdSrazky (kds_kdoId,kds_mdkodId,kdsDatZac,kdsDatDoruc,kdsDluh,kdsSplatka,kdsZpOdes_cisId) "
    "SELECT n,CASE WHEN n%15=3 THEN 7350 WHEN n%15=6 THEN 7320 ELSE 7840 END,'2025-01-01','2025-01-01',CASE WHEN n%15=3 THEN 50000 ELSE 0 "
    "END,"
    "CASE WHEN n%15=3 THEN 0 ELSE 1000 END,34003 FROM #n WHERE n%3=0",
    "INSERT INTO vkpPodklPrum (vkp_kdaId,vkp_obdId,vkpKdProPrum,vkpPenSOZ) SELECT n,m,30,38000 FROM #n CROSS JOIN (VALUES "
    "(202505),(202506),(202507),"
    "(202508),(202509),(202510),(202511),(202512),(202601),(202602),(202603),(202604)) M (m) WHERE n%10<>0",
    "INSERT INTO mdaMesData (mda_kdaId,mda_mdkodId,mda_hsId,mda_saaId,mdaHod,mdaDny,mdaPenRuc) SELECT "
    "kdaId,code,kdaHs_hsId,kda_saaId,hours,days,amount "
    "FROM kdaPracPom INNER JOIN (VALUES "
    "(1,3000,40,5,NULL),(2,3020,16,2,NULL),(3,1200,8,NULL,NULL),(4,1560,24,NULL,NULL),(5,4000,NULL,NULL,3000),"
    "(6,3060,8,1,NULL),(7,5030,NULL,17,NULL),(8,3020,16,2,NULL),(10,4800,40,NULL,9000)) M (kind,code,hours,days,amount) "
    "ON kind=CASE WHEN kdaId%10=0 THEN 10 ELSE kdaId%9 END",
    "INSERT INTO mdNemDav (mdn_kdaId,mdn_mdkodId,mdnCisDok,mdnNemocenOd,mdnNemocenDo) "
    "SELECT n,6900,2605000+n/25,'2026-05-11',CASE WHEN n%2=0 THEN '2026-05-20' END FROM #n WHERE n%25=8",
    "DROP TABLE #n",
};

// The division is done in floating point, so a phase of 0 s prints inf and does not stop the
// program.
void Print(const char* what, int employees, double seconds)
{
    printf("%-10s %8.3f s %10.0f employees/s\n", what, seconds, employees / seconds);
}

void Report(const QString& what, const payroll::RunResult& result, const QElapsedTimer& timer)
{
    // Read before anything is printed, so that output does not count. The timer gives whole
    // milliseconds.
    const double whole = double(timer.elapsed()) / 1000;
    // A job that did not finish has no figures worth printing. main catches the error, prints its
    // messages and returns 1.
    if (result.outcome != payroll::RunOutcome::Done) throw Error(result.messages.join('\n'));
    printf("%s: %d employments, %d payslip lines, %d findings\n", qPrintable(what), result.employments, result.lines,
        int(result.findings.size()));
    Print("load", result.employments, result.loadSeconds);
    Print("compute", result.employments, result.computeSeconds);
    Print("write", result.employments, result.writeSeconds);
    Print("whole", result.employments, whole);
}

}

int main(int argc, char** argv)
{
    QCoreApplication app(argc, argv);
    const int size = argc > 1 ? atoi(argv[1]) : kUsualSize;
    // Declared outside the try block, so the folder is removed after the databases and the server
    // inside the block are gone.
    QTemporaryDir folder;
    const QString file = folder.filePath(QStringLiteral("bench.db"));
    try {
        MakeDatabase({file, QStringLiteral(SOURCE_DIR "/database"), QStringLiteral("heslo")});
        const auto database = OpenEmbeddedDatabase(file);
        // The remainders of the number decide what somebody has. Number 33 earns 33300 a month,
        // has a deduction 7350 with a debt of 50000, 8 hours of 3060, and a sickness document
        // 2605001 without an end, as 33 is odd. Numbers 101 and 102 share a child: both have one
        // with 1500001022.
        MakeCompany(*database, kCompany, size);
        // Takes the database as a parameter, so the same job can be timed on the embedded one and
        // through the driver. Observer and timer are new for each job.
        const auto measureOn = [&](Database& place, const char* what, auto work) {
            Observer observer;
            QElapsedTimer timer;
            timer.start();
            const payroll::RunResult result = work(kRequest, place, observer);
            Report(QString::fromUtf8(what), result, timer);
        };
        const auto measure = [&](const char* what, auto work) { measureOn(*database, what, work); };
        // The check, the run and the closing are called with the same three arguments, so one
        // helper serves them all.
        measure("check", payroll::KontrolaMesicnichDat);
        measure("first run", payroll::Run);
        measure("second run", payroll::Run); // also deletes what the first wrote
        // The server gets the folder that holds bench.db, and the client asks it for the database
        // "bench".
        kit::SqlServer server({.folder = folder.path()});
        const auto served = OpenServerDatabase(
            {.host = server.Host(), .database = "bench", .login = server.Settings().login, .password = server.Settings().password});
        // Atomic, so that the server may count from a thread of its own.
        std::atomic<int> calls = 0;
        // Set after the connection is open, so the texts of opening it are not counted.
        server.OnText([&](const QString&) { ++calls; });
        // Compare it with the second run and not with the first, which had no earlier results to
        // delete.
        measureOn(*served, "run on a server", payroll::Run);
        printf("calls      %8d\n", int(calls));
        // Goes back to the embedded database, and stands last because the runs need the month
        // before it is closed.
        measure("closing", payroll::CloseMonth);
    } catch (const Error& error) {
        fprintf(stderr, "%s\n", qPrintable(error.Text()));
        return 1;
    }
    return 0;
}
