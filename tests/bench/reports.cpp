// How long reports take: payslips of 28 rows for 1,000 employees, from the first query to the file, and a list of 10,000 rows.
//   bench_reports [EMPLOYEES]
#include "core/app.h"
#include "core/factory.h"
#include "core/new_database.h"
#include "payroll/registers/shared_data.h"
#include "reports/engine/compose.h"
#include "reports/engine/made_layout.h"
#include "reports/engine/tables.h"
#include "reports/procedures/payroll_reports.h"
#include <QElapsedTimer>
#include <QGuiApplication>
#include <QTemporaryDir>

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

void MakeCompany(Database& database, int size)
{
    database.Begin();
    for (const char* text : kCompany) {
        const QString statement = QString::fromUtf8(text);
        database.Execute(
            statement, statement.contains("@count") ? std::vector<SqlParameter>{{"count", size}} : std::vector<SqlParameter>{});
    }
    database.Commit();
}

void Print(const char* what, QElapsedTimer& timer) { printf("%-28s %7.3f s\n", what, double(timer.restart()) / 1000); }

// With groups, sums and a layout made at the run
void PrintList(QElapsedTimer& timer)
{
    constexpr int kRows = 10'000, kGroups = 40;
    MemTable rows, header;
    rows.Define({{"Stredisko"}, {"CisPrac", FieldType::Integer}, {"Jmeno"}, {"Nastup", FieldType::Date}, {"Hodiny", FieldType::Float},
        {"Mzda", FieldType::Float}, {"Odvody", FieldType::Float}});
    rows.Open();
    for (int i = 0; i < kRows; ++i)
        rows.AppendRow({QStringLiteral("Středisko %1").arg(i / (kRows / kGroups)), i, QStringLiteral("Řezníčková Žofie %1").arg(i),
            DateTime(40000. + i % 6000), i % 700 / 4., 20000 + i * 1.25, i * 0.35});
    rows.Resync();
    header.Define({{"Nazev"}, {"ObdobiPopis"}, {"ParamS_1"}, {"ParamS_2"}, {"Cislo"}, {"orgNazev"}});
    header.Open();
    header.AppendRow({"Mzdy po střediscích", "5 / 2026", {}, {}, "pam701", "Firma"});
    const std::vector<ReportSet> sets{{.name = "Mzdy",
                                          .data = &rows,
                                          .columns = {{"CisPrac", "Číslo"}, {"Jmeno", "Jméno"}, {"Nastup", "Nástup"},
                                              {"Hodiny", "Hodiny", Summed}, {"Mzda", "Mzda", Summed}, {"Odvody", "Odvody", Summed}},
                                          .group = "Stredisko"},
        {.name = "Sestava", .data = &header}, {.name = "Organizace", .data = &header}};
    timer.restart();
    const QByteArray pdf = MakePdf(Compose(MakeLayout(sets), sets), "Mzdy");
    Print("10,000 rows: PDF", timer);
    const QByteArray workbook = MakeWorkbook(Compose(MakeLayout(sets), sets, true), "Mzdy");
    Print("10,000 rows: workbook", timer);
    printf("%d KB, %d KB\n", int(pdf.size() / 1024), int(workbook.size() / 1024));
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
    MakeCompany(*OpenEmbeddedDatabase(file), size);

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
    const std::unique_ptr<Report> payslips = manager.MakeReport({.code = "pam7931", .parameters = {{"OBDOBI", 202605}}});
    Print("payslips: rows", timer);
    const ReportPages pages = payslips->Pages();
    Print("payslips: pages", timer);
    const QByteArray pdf = MakePdf(pages, payslips->title);
    Print("payslips: PDF", timer);
    printf("%d pages, %d KB\n", int(pages.pages.size()), int(pdf.size() / 1024));
    PrintList(timer);
    return 0;
}
