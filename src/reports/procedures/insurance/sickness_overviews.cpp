// Sick leaves of a month, with what came before them: made for single customers.
#include "payroll/calc/code_list.h"
#include "payroll/registers/periods.h"
#include "reports/procedures/insurance/insurance_reports.h"
#include <array>

// By category of worker, short and long ones apart
static void PmTumek01Data(TacContainer& r)
{
    constexpr int kLong = 30; // days
    r.ForPeriod();
    // In a preview the table of the category count gets an empty name; otherwise it is delivered
    // as Pocet_kategorie.
    const bool isPreview = r.Destination == "Preview";
    // Created before the main query but filled at the very end, when the categories are known.
    ReportTable& count = r.Table(isPreview ? "" : "Pocet_kategorie", "Pocet_kateg:i");
    r.Let("Sick", CodeList("6900-6905").In("vpn_mdkodId"));
    // A and M are the subqueries below: the month's days and those of earlier months under the
    // same document. A leave that had no earlier days counts with its own. With 20 days before and
    // 10 now it reaches 30 and is long.
    r.Let("IsLong", "A.Kd+ISNULL(M.Kd,0)>=" + QString::number(kLong));
    // All of this month's days of a leave go to one side, long or short; they are never split at
    // the limit. The beginning is taken from the earlier months if there are any. Employees
    // without a category number are left out, and leaves are joined by employee and document, so a
    // new document starts counting afresh.
    ReportTable& t = r.Query("Prehled", R"(
            SELECT CASE WHEN KategNumKod IN (1,3) THEN 'VD' WHEN KategNumKod IN (2,4,5) THEN 'RD' ELSE 'THP' END AS Kategorie, kdaId, kdaCisPrac, kdoInternalName, hsCislo, hsNazev,
              A.Doklad AS cisDokl, ISNULL(M.Od,A.Od) AS nemocenOd, A.Do AS nemocenDo,
              CASE WHEN #IsLong# THEN A.Pd ELSE 0 END AS PD_dl, CASE WHEN #IsLong# THEN A.Kd ELSE 0 END AS KD_dl,
              CASE WHEN #IsLong# THEN 0 ELSE A.Pd END AS PD_krat, CASE WHEN #IsLong# THEN 0 ELSE A.Kd END AS KD_krat
            FROM (
              SELECT vpn_kdaId AS Kdo, vpnCisDokl AS Doklad, MIN(vpnNemocenOd) AS Od, MAX(vpnNemocenDo) AS Do, SUM(vpnPd) AS Pd, SUM(vpnKd) AS Kd
              FROM vpnDavkyNP WHERE vpn_obdId=#Period# AND #Sick# AND vpnKd<>0 GROUP BY vpn_kdaId, vpnCisDokl) A
            LEFT JOIN (
              SELECT vpn_kdaId AS Kdo, vpnCisDokl AS Doklad, MIN(vpnNemocenOd) AS Od, SUM(vpnKd) AS Kd
              FROM vpnDavkyNP WHERE vpn_obdId<#Period# AND #Sick# GROUP BY vpn_kdaId, vpnCisDokl) M ON M.Kdo=A.Kdo AND M.Doklad=A.Doklad
            JOIN acvZamestnanci ON kda_obdId=#Period# AND kdaId=A.Kdo WHERE KategNumKod IS NOT NULL)");
    t.Persons()
        .Order("Kategorie;kdoInternalName")
        .Columns({{"Kategorie", "Kategorie"}, {"hsCislo", "HS"}, {"hsNazev", "HS Název"}, {"kdoInternalName", "Jméno"},
            {"nemocenOd", "Nemocen od"}, {"nemocenDo", "Nemocen do"}, {"KD_krat", "KD krát.", Summed}, {"PD_krat", "PD krát.", Summed},
            {"KD_dl", "KD dlouhodob.", Summed}, {"PD_dl", "PD dlouhodob.", Summed}});
    // Counts the categories that really occur among the rows, so it must follow the query.
    count.Add({{"Pocet_kateg", t.Distinct("Kategorie").Count()}});
}

// What both customers' reports say of who was ill. #Ill# chooses them.
constexpr char kIllEmployees[] = R"(
            SELECT kdaId, kdaVS, CASE WHEN KategNumKod=1 THEN 'D' WHEN KategNumKod>5 THEN 'T' ELSE 'I' END AS Kategorie, kdoOsCis, kdaCisPrac, kdoInternalName,
              kdaDatVZPV, kdaDatKonPV, hsCislo, hsNazev, hsCislo+' '+ISNULL(hsNazev,'') AS CisNazevHS
            FROM acvZamestnanci WHERE kda_obdId=#Month# AND kdaId IN (#Ill#))";

// Each employee's leaves of the month, and those of the eleven months before
static void PmKalindo01Data(TacContainer& r)
{
    // With the chosen month this makes twelve: for 202403 the period begins with 202304.
    constexpr int kMonthsBefore = 11;
    // No chosen period is stored as 0, and the current one is used then. It is kept aside because
    // the next line sets the report's period anew.
    const int last = r.PeriodTo ? r.PeriodTo : r.CurrentPeriod;
    r.ForPeriod(IncObdobi(last, -kMonthsBefore), last);
    // kIllEmployees reads employees as of this month; the yearly report below sets another one for
    // the same text.
    r.Let("Month", "#PeriodTo#");
    // Contains its own WHERE, so the queries that use it go on with AND.
    r.Let(
        "Leaves", "vpnDavkyNP LEFT JOIN mdkodZVP ON mdkodId=vpn_mdkodId WHERE vpnKd>0 AND " + CodeList("690 691 !6909").In("vpn_mdkodId"));
    // Does not ask for paid calendar days as Leaves does, so an employee whose leave has none is
    // listed, but without that leave beneath him.
    r.Let("Ill", "SELECT vpn_kdaId FROM vpnDavkyNP WHERE vpn_obdId=#PeriodTo# AND " + CodeList("690 691 !6909").In("vpn_mdkodId"));
    r.Query("PracPom", kIllEmployees)
        .Persons()
        .Columns({{"kdaCisPrac", "Číslo"}, {"kdoInternalName", "Jméno"}, {"hsCislo", "HS"}, {"hsNazev", "HS Název"},
            {"Kategorie", "Kategorie"}, {"kdaDatVZPV", "Vznik PPV"}});
    const std::vector<TRepColumnsRec> kLeave{
        {"mdkodnazev", "Dávka"}, {"vpnCisDokl", "Doklad"}, {"vpnCisRozhod", "Rozhodnutí"}, {"vpnNemocenOd", "Od"}, {"vpnNemocenDo", "Do"}};
    // Rows of one leave are merged when document, decision and kind agree, from the earliest
    // beginning to the latest end. A new decision number under the same document starts another
    // row.
    const ReportTable& now = r.Query("VPNAktualni", R"(
            SELECT vpn_obdid, vpn_kdaid, vpn_kdoid, vpn_mdkodid, vpnCisDokl, vpnCisRozhod, MIN(vpnNemocenOd) AS vpnNemocenOd, MAX(vpnNemocenDo) AS vpnNemocenDo,
              SUM(vpnPd) AS vpnPd, SUM(vpnKd) AS vpnKd, mdkodNazev
            FROM #Leaves# AND vpn_obdId=#PeriodTo# AND vpn_kdaId IN (#Employments#)
            GROUP BY vpn_obdid, vpn_kdaid, vpn_kdoid, vpn_mdkodid, vpnCisDokl, vpnCisRozhod, mdkodNazev ORDER BY vpnNemocenOd DESC)")
                                 .Detail("PracPom", "vpn_kdaId", "kdaId")
                                 .Title("V tomto měsíci")
                                 .Columns(kLeave)
                                 .Columns({{"vpnPd", "Pracovní dny"}, {"vpnKd", "Kalendářní dny"}});
    // Sums run over all earlier months, not just the eleven. HAVING only asks that the leave
    // reached into them, so one that began before keeps its full length and its real beginning.
    // The first month shown, however, is taken from within the period.
    const ReportTable& before = r.Query("VPNHistorie", R"(
            SELECT MIN(CASE WHEN vpn_obdId>=#PeriodFrom# THEN vpn_obdId END) AS obdId, vpn_kdaId, vpn_kdoId, vpn_mdkodId, vpnCisDokl, vpnCisRozhod,
              MIN(vpnNemocenOd) AS vpnNemocenOd, MAX(vpnNemocenDo) AS vpnNemocenDo, SUM(vpnPd) AS SumPD, SUM(vpnKd) AS SumKD, mdkodNazev
            FROM #Leaves# AND vpn_obdId<#PeriodTo# AND vpn_kdaId IN (#Employments#)
            GROUP BY vpn_kdaId, vpn_kdoId, vpn_mdkodId, vpnCisDokl, vpnCisRozhod, mdkodNazev HAVING MAX(vpn_obdId)>=#PeriodFrom# ORDER BY vpnNemocenOd DESC)")
                                    .Detail("PracPom", "vpn_kdaId", "kdaId")
                                    .Title("V předchozích měsících")
                                    .Columns(kLeave)
                                    .Columns({{"SumPD", "Pracovní dny"}, {"SumKD", "Kalendářní dny"}});
    // Has no query; the loop below fills it from the two lists, so they must be loaded first.
    ReportTable& all = r.Table("VPNCelkem", "vpn_kdaid:i CelkemPD CelkemKD")
                           .Detail("PracPom", "vpn_kdaId", "kdaId")
                           .Title("Celkem")
                           .Columns({{"CelkemPD", "Pracovní dny"}, {"CelkemKD", "Kalendářní dny"}});
    // The lists name their day columns differently, so the names travel with the list. An employee
    // with 5 days now and 12 before ends up with 17 in one row.
    for (const auto& [leaves, working, calendar] : {std::tuple(&now, "vpnPd", "vpnKd"), {&before, "SumPD", "SumKD"}})
        for (const ReportRow& leave : *leaves) {
            const ReportRow sum = all.Row({{"vpn_kdaid", leave["vpn_kdaId"]}});
            sum.Add("CelkemPD", leave.Number(working));
            sum.Add("CelkemKD", leave.Number(calendar));
        }
}

namespace {

constexpr int kWhite = 16777215, kPink = 13353215, kYellow = 65535; // as drawn layouts know colours
constexpr int kLongLeave = 31; // paid days from which a leave is marked

// Care is marked from the first day, sickness from the 31st: 30 days of sickness stay white and 31
// turn pink, while one day of care is already yellow.
int MarkOf(int days, bool isCare) { return isCare ? (days > 0 ? kYellow : kWhite) : days < kLongLeave ? kWhite : kPink; }

}

// A year's paid days by month: each employee has a row for sickness and one for care
static void PmKalindo02Data(TacContainer& r)
{
    const int last = r.PeriodTo ? r.PeriodTo : r.CurrentPeriod;
    // The year is cut at the chosen month, so the fields of later months stay 0.
    r.ForPeriod(r.FirstPeriod(last, 'R'), last);
    // Employees are read as of the current period, not of the reported one; whoever has no row
    // there is missing even if he was ill during the year.
    r.Let("Month", "#CurrentPeriod#");
    // Used for the employees and for their leaves alike, so the two selections stay in step.
    // Dividing by 10 puts 6900 to 6909 into 690 and 6910 to 6919 into 691.
    r.Let("Lines", "vpnNemocenOd IS NOT NULL AND vpn_mdkodId/10 IN (690,691)");
    r.Let("Ill", "SELECT vpn_kdaId FROM vpnDavkyNP WHERE vpn_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND #Lines#");
    // Pd is what a document was paid in a month, Dosud the same plus its days in all earlier
    // months, including those before this year. With 20 days in January and 15 in February,
    // February has 15 and 35. The inner query groups first, so joining several earlier rows does
    // not multiply Pd.
    const ReportRows leaves = r.Rows(R"(
            SELECT N.vpn_kdaId, N.vpn_obdId, Druh, Pd, Pd+ISNULL(SUM(E.vpnPd),0) AS Dosud
            FROM (
              SELECT vpn_kdaId, vpn_obdId, vpn_mdkodId/10 AS Druh, vpnCisDokl, ISNULL(SUM(vpnPd),0) AS Pd FROM vpnDavkyNP
              WHERE vpn_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND #Lines# GROUP BY vpn_kdaId, vpn_obdId, vpn_mdkodId/10, vpnCisDokl) N
            LEFT JOIN vpnDavkyNP E ON E.vpnCisDokl=N.vpnCisDokl AND E.vpn_obdId<N.vpn_obdId AND E.vpnNemocenOd IS NOT NULL
            GROUP BY N.vpn_kdaId, N.vpn_obdId, Druh, N.vpnCisDokl, Pd)");
    QString fields = "ID:i CisPrac:i VS:t JmenoSlozene:t Kategorie:t DatVzPPV:d HsCislo:t HsNazev:t HsCisNazev:t Davka:t";
    // Makes the names Pd1 and Pd1N up to Pd12 and Pd12N; the loop that fills a row builds the same
    // names again, so both places must agree.
    for (int month = 1; month <= 12; ++month) fields += QStringLiteral(" Pd%1:i Pd%1N:i").arg(month);
    ReportTable& t = r.Table("VPN", fields + " PdCelkem:i PdCelkemC:i");
    // One colour for each month's running count. These fields stand behind the totals because they
    // are added after the table was created.
    for (int month = 1; month <= 12; ++month) t.Fields(QStringLiteral("Pd%1Nc:i").arg(month));
    for (const ReportRow& employment : r.Rows(kIllEmployees))
        for (const bool isCare : {false, true}) {
            std::array<int, 13> paid{}, running{}; // by month; the year stands in front
            for (const ReportRow& leave : leaves.Where({{"vpn_kdaId", employment["kdaId"]}, {"Druh", isCare ? 691 : 690}})) {
                // Period 202403 gives 3. The report stays within one year, so two periods cannot
                // meet in one place.
                const size_t month = size_t(leave.Int("vpn_obdId") % 100);
                paid[0] += leave.Int("Pd");
                paid[month] += leave.Int("Pd");
                // Several documents in one month are added up, so the mark can come from two
                // shorter leaves together.
                running[month] += leave.Int("Dosud");
            }
            // Skips a kind without paid days, so an employee may have one row or none.
            if (paid[0] <= 0) continue;
            const ReportRow row = t.Add({{"ID", employment["kdaId"]}, {"CisPrac", employment["kdaCisPrac"]}, {"VS", employment["kdaVS"]},
                {"JmenoSlozene", employment["kdoInternalName"]}, {"Kategorie", employment["Kategorie"]},
                {"DatVzPPV", employment["kdaDatVZPV"]}, {"HsCislo", employment["hsCislo"]}, {"HsNazev", employment["hsNazev"]},
                {"HsCisNazev", employment["CisNazevHS"]}, {"Davka", isCare ? "OČR" : "nemoc"}, {"PdCelkem", paid[0]},
                {"PdCelkemC", MarkOf(paid[0], isCare)}});
            // Starts at 1, as place 0 holds the year, which already went into PdCelkem.
            for (size_t month = 1; month < paid.size(); ++month) {
                const QString name = "Pd" + QString::number(month);
                // The colour follows the running count and not the month's own days: 15 days in
                // February are marked if the leave had 20 before.
                row.Set({{name, paid[month]}, {name + 'N', running[month]}, {name + "Nc", MarkOf(running[month], isCare)}});
            }
        }
    t.Persons().Columns({{"CisPrac", "Číslo"}, {"JmenoSlozene", "Jméno zaměstnance"}, {"HsCisNazev", "HS"}, {"VS", "VS"},
        {"Kategorie", "Kategorie"}, {"Davka", "Druh PN"}, {"DatVzPPV", "Vznik PPV"}});
    // Shows both counts side by side; the colours get no column and stay in the table as plain
    // fields.
    for (int month = 1; month <= 12; ++month) {
        const QString name = "Pd" + QString::number(month), caption = kMonthNames[month - 1];
        t.Columns({{name, caption + " PD"}, {name + 'N', caption + " PDN"}});
    }
    // Added after the loop to stand behind the twelve months.
    t.Columns({{"PdCelkem", "Součet PD"}});
}

// Ties the names by which these reports are asked for to their procedures; a new one has to be
// entered here to be found.
const ReportProcedures kSicknessOverviews{{"pmtumek01", PmTumek01Data}, {"pmkalindo01", PmKalindo01Data}, {"pmkalindo02", PmKalindo02Data}};
