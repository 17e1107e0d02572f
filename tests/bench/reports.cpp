// How long reports take: payslips of 28 rows for 1,000 employees, from the first query to the file, and by e-mail to each of them; wage
// sheets of 10,000 for a month and for a year, their premiums, and their yearly papers.
//   bench_reports [EMPLOYEES [CODE...]]     with codes: only these yearly papers
// Of many employees only so many get e-mails. Peaks are those of the whole run until then.
#include "company.h"
#include "core/app.h"
#include "core/factory.h"
#include "core/new_database.h"
#include "payroll/registers/shared_data.h"
#include "post.h"
#include "reports/engine/files.h"
#include "reports/engine/pdf.h"
#include "reports/procedures/payroll_reports.h"
#include <QElapsedTimer>
#include <QGuiApplication>
#include <QTemporaryDir>
#include <sys/resource.h>

namespace {

constexpr int kUsualSize = 1000;

// 20 earnings and 12 deductions each, all with names and rates
const char* const kCompany[] = {
    "EXEC acpObdobi_Insert 202605 UPDATE cisObdobi SET obdAktualni=CASE WHEN obdId=202605 THEN 1 ELSE 0 END",
    "CREATE TABLE #n (n int NOT NULL PRIMARY KEY)",
    "DECLARE @n int SET @n=1 INSERT INTO #n VALUES (1) WHILE @n<@count BEGIN INSERT INTO #n SELECT n+@n FROM #n WHERE n+@n<=@count SET "
    "@n=@n*2 END",
    "INSERT INTO zkdOsoba (kdo_obdId,kdoId,kdoArchiv,kdoOsCis,kdoPrijmeni,kdoJmeno,kdoInternalName) SELECT 202605,n,0,n,'Osoba "
    "'+CONVERT(varchar(10),n),"
    "'Jan','Osoba '+CONVERT(varchar(10),n)+' Jan' FROM #n",
    "INSERT INTO zkdaPracPom (kda_obdId,kdaId,kdaArchiv,kda_kdoId,kdaCisPrac,kdaPrimarniPP,kdaHs_hsId) SELECT 202605,n,0,n,n,1,(SELECT "
    "MIN(hsId) FROM "
    "cisStred) FROM #n",
    "INSERT INTO vkdMzdList (vkd_obdId,vkd_kdaId,vkd_kdoId,vkdPlat,vkdDovNevyb,vkdPrijDanTab,vkdPojistne,vkdDanTab,vkdZaklSOZ,vkdZaklVZP,"
    "vkdZaklTab,vkdHodOdprac,vkdPdOdprac) SELECT 202605,n,n,40000,80,40000,4640,6000,40000,40000,40000,168,21 FROM #n",
    "INSERT INTO vpaVyplPaska (vpa_obdId,vpa_kdaId,vpa_kdoId,vpa_mdkodId,vpaHod,vpaDny,vpaPen) SELECT 202605,n,n,mdkodId,8,1,1234.5 FROM "
    "#n "
    "CROSS JOIN (SELECT TOP 20 mdkodId FROM mdkodZVP WHERE mdkodId>=1400 ORDER BY mdkodId) C",
    "INSERT INTO vpaVyplPaska (vpa_obdId,vpa_kdaId,vpa_kdoId,vpa_mdkodId,vpaPen) SELECT 202605,n,n,mdkodId,234.5 FROM #n "
    "CROSS JOIN (SELECT TOP 12 mdkodId FROM mdkodZVP WHERE mdkodId>=7300 ORDER BY mdkodId) C",
    "DROP TABLE #n",
};

const char* const kAddresses[] = {
    "INSERT INTO kdOsoba (kdoId,kdoOsCis,kdoInternalName,kdo_ppsId,kdoVPSend,kdoVPEmail,kdoHeslo4PDF) SELECT "
    "kdoId,kdoOsCis,kdoInternalName,1,"
    "1,'osoba'+CONVERT(varchar(10),kdoId)+'@example.cz','heslo' FROM zkdOsoba WHERE kdo_obdId=202605",
    "SET IDENTITY_INSERT kdaPracPom ON INSERT INTO kdaPracPom (kdaId,kda_kdoId,kdaCisPrac,kdaPrimarniPP) SELECT kdaId,kda_kdoId,kdaCisPrac,"
    "1 FROM zkdaPracPom WHERE kda_obdId=202605 SET IDENTITY_INSERT kdaPracPom OFF",
};

// 10,000 more, paid in cash in 20 pay centres: a list with groups and sums
const char* const kPaidInCash[] = {
    "CREATE TABLE #n (n int NOT NULL PRIMARY KEY)",
    "DECLARE @n int SET @n=1 INSERT INTO #n VALUES (100001) WHILE @n<10000 BEGIN INSERT INTO #n SELECT n+@n FROM #n WHERE n+@n<=110000 SET "
    "@n=@n*2 END",
    "INSERT INTO kdOsoba (kdoId,kdoOsCis,kdoInternalName,kdo_ppsId) SELECT n,n,'Osoba '+CONVERT(varchar(10),n),1 FROM #n",
    "SET IDENTITY_INSERT kdaPracPom ON INSERT INTO kdaPracPom (kdaId,kda_kdoId,kdaCisPrac,kdaPrimarniPP,kdaVS) SELECT n,n,n,1,n%20 FROM #n "
    "SET IDENTITY_INSERT kdaPracPom OFF",
    "INSERT INTO vpaVyplPaska (vpa_obdId,vpa_kdaId,vpa_kdoId,vpa_mdkodId,vpaPen) SELECT 202605,n,n,7901,20000+n%9999 FROM #n",
    "DROP TABLE #n",
};

// A year of the same people at 20 cost centres, insured by 6 insurers: 18 lines a month
const char* const kYear[] = {
    "DECLARE @period int SET @period=202401 WHILE @period<=202412 BEGIN EXEC acpObdobi_Insert @period, 0 SET @period=@period+1 END",
    "INSERT INTO zsaaProfese SELECT obdId, P.* FROM saaProfese P CROSS JOIN cisObdobi WHERE obd_rokId=2024",
    "INSERT INTO cisStred (hsCislo,hsNazev) SELECT TOP 20 CONVERT(varchar(10),mdkodId),'Středisko' FROM mdkodZVP ORDER BY mdkodId",
    "INSERT INTO cisSubject (sub_tsId,subPojKod,subNazev) SELECT TOP 6 10,CONVERT(varchar(10),mdkodId),'Pojišťovna' FROM mdkodZVP ORDER BY "
    "mdkodId",
    "INSERT INTO vpaVyplPaska "
    "(vpa_obdId,vpa_kdaId,vpa_kdoId,vpa_hsId,vpa_saaId,vpa_mdkodId,vpaFond,vpaDruhPomeru,vpaSoz,vpaAnoSoz,vpaHod,vpaDny,"
    "vpaPen,vpaPocet) SELECT obdId,kdaId,kda_kdoId,hsId-kdaId%20,saaId,mdkodId,CASE WHEN mdkodId<5000 THEN 1 WHEN mdkodId<9000 THEN 12 "
    "ELSE 4 END,"
    "1,1,1,8,1,CASE WHEN mdkodId<9000 THEN 1234.5 ELSE 0 END,1 FROM cisObdobi INNER JOIN kdaPracPom ON kdaId>100000 CROSS JOIN (SELECT "
    "mdkodId FROM "
    "mdkodZVP WHERE "
    "mdkodId IN (1010,1200,1315,1317,1515,3000,3020,4000,7000,7010,7100,7104,7903,8500,8510,9200,9600,9610)) C CROSS JOIN (SELECT "
    "MAX(hsId) AS hsId "
    "FROM "
    "cisStred) H CROSS JOIN (SELECT MIN(saaId) AS saaId FROM saaProfese) P WHERE obd_rokId=2024",
    "INSERT INTO zkdOsoba SELECT 202412, O.* FROM kdOsoba O WHERE kdoId>100000",
    "INSERT INTO zkdaPracPom SELECT 202412, P.* FROM kdaPracPom P WHERE kdaId>100000",
    "INSERT INTO vkdMzdList "
    "(vkd_obdId,vkd_kdaId,vkd_kdoId,vkdCisloZP,vkdCisloZP_subId,vkdDoPoctuZP,vkdHlavni,vkdVztahPPD,vkdKlMesic,vkdKdCelk,vkdKdDZ,"
    "vkdKdProPrum,vkdPlat,vkdTarif,"
    "vkdPdSkut,vkdPdZakon,vkdPrumerPPU,vkdPenZ,vkdPdOdprac,vkdHodOdprac,vkdPenZdanTab,vkdPrijSOZ,vkdPrijVZP,vkdZaklSOZ,vkdZaklVZP,"
    "vkdPrijDanTab,vkdZaklTab,vkdPojistne,vkdDanSnizZakl,vkdDanTab,vkdDanSleva) SELECT "
    "obdId,kdaId,kda_kdoId,'111',subId-kdaId%6,1,1,1,1,30,30,30,40000,230.5,8,"
    "8,231.5,40000,21,168,40000,40000,40000,40000,40000,40000,40000,4640,2570,6000,-2570 FROM cisObdobi INNER JOIN kdaPracPom ON "
    "kdaId>100000 "
    "CROSS JOIN (SELECT MAX(subId) AS subId FROM cisSubject) S WHERE obd_rokId=2024",
};

void Print(const char* what, QElapsedTimer& timer)
{
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    const auto seconds = [](const timeval& time) { return double(time.tv_sec) + double(time.tv_usec) / 1e6; };
    static double before = 0;
    const double processor = seconds(usage.ru_utime) + seconds(usage.ru_stime);
    printf("%-28s %7.3f s, processor %7.3f s, peak %5ld MB\n", what, double(timer.restart()) / 1000,
        processor - std::exchange(before, processor), usage.ru_maxrss / 1024);
}

void PrintPapers(TfwReportManager& manager, const char* code, const ReportValues& parameters, QElapsedTimer& timer)
{
    timer.restart();
    const std::unique_ptr<Report> papers = manager.MakeReport({.code = code, .parameters = parameters});
    Print(qPrintable(QString(code) + ": rows"), timer);
    const ReportPages pages = papers->Pages();
    Print(qPrintable(QString(code) + ": pages"), timer);
    qint64 size = 0;
    WritePdf(pages, papers->title, {}, [&](const char*, qsizetype count) { size += count; });
    Print(qPrintable(QString(code) + ": PDF"), timer);
    printf("%d pages, %d KB\n", int(pages.pages.size()), int(size / 1024));
}

bool TimePayslips(TfwReportManager& manager, const QString& file, int size, QElapsedTimer& timer) // false: nobody got one
{
    for (const char* const code : {"pam7931", "pam7934"})
        PrintPapers(manager, code, {{"OBDOBI", 202605}}, timer); // two on a page, one on a page

    MakeCompany(*OpenEmbeddedDatabase(file), kAddresses, size);
    PayslipRun run{.payslips = true, .period = 202605, .type = "pam7931"};
    for (int person = 1; person <= std::min(size, kUsualSize); ++person) run.people.append(QString::number(person));
    Post post;
    timer.restart();
    const PayslipRunResult sent = SendPayslips(run, manager, post, post);
    Print("payslips: sent by e-mail", timer);
    printf("%d sent, %d taken by the server\n", sent.sent, int(post.server.Messages().size()));
    return sent.sent > 0;
}

void TimeLists(TfwReportManager& manager, const QTemporaryDir& folder, QElapsedTimer& timer)
{
    timer.restart();
    const std::unique_ptr<Report> list = manager.MakeReport({.code = "pam701", .parameters = {{"OBDOBI", 202605}, {"P70", 5}}});
    Print("list of 10,000: rows", timer);
    for (const char* const name : {"list.pdf", "list.xlsx"}) {
        SaveReport([&](bool endless) { return list->Pages(endless); }, list->title, folder.filePath(name));
        Print(name, timer);
    }
    for (const char* const code : {"pam703", "pam705", "pam706", "pam708", "pam709"})
        for (const int from : {202412, 202401}) {
            timer.restart();
            manager.MakeReport({.code = code, .parameters = {{"OBDOBI_OD", from}, {"OBDOBI_DO", 202412}}})->Pages();
            Print(qPrintable(QStringLiteral("%1 of a %2").arg(code, from == 202412 ? "month" : "year")), timer);
        }
}

}

int main(int argc, char** argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QGuiApplication app(argc, argv);
    const int size = argc > 1 ? atoi(argv[1]) : kUsualSize;
    const QTemporaryDir folder;
    const QString file = folder.filePath("bench.db");
    MakeDatabase({file, SOURCE_DIR "/database", "heslo"});
    MakeCompany(*OpenEmbeddedDatabase(file), kCompany, size);

    GetApp().SetIniPath(folder.path());
    SetDatabaseOpener([file](const ConnectionParts& parts) { return OpenDatabaseFile(file, parts.forSession); });
    GetDBSys().Connect(QStringLiteral("Host=file"));
    if (!GetAppSys().StartSession()) return 1;
    const std::shared_ptr<TdmoShdGlob> shared = MakeShdGlob();
    shared->SetCurrentPeriod();
    shared->LoadSettings();
    TfwReportManager manager;
    RegisterPayrollReports(manager);

    QElapsedTimer timer;
    timer.start();
    Print("start", timer);
    const bool isWhole = argc < 3;
    if (isWhole && !TimePayslips(manager, file, size, timer)) return 1;
    for (const char* const text : kPaidInCash) GetDB().Run(QString::fromUtf8(text));
    for (const char* const text : kYear) GetDB().Run(QString::fromUtf8(text));
    Print("a year of wages", timer);
    printf("%d payslip lines in a year\n", int(GetDB().Value("SELECT COUNT(*) FROM vpaVyplPaska WHERE vpa_obdId<202500").ToInt()));
    if (isWhole) TimeLists(manager, folder, timer);
    if (isWhole) {
        PrintPapers(manager, "pam755", {{"OBDOBI", 202412}}, timer);
        for (const int from : {202412, 202401}) PrintPapers(manager, "pam756", {{"OBDOBI_OD", from}, {"OBDOBI_DO", 202412}}, timer);
    }
    std::vector<const char*> papers(argv + std::min(argc, 2), argv + argc);
    if (isWhole) papers = {"pam8701", "pam8758", "pam8971"};
    for (const char* const code : papers) PrintPapers(manager, code, {{"OBDOBI_DO", 202412}}, timer);
    return 0;
}
