// Discounts on premiums that the payroll has taken off, with the bases behind them.
#include "reports/procedures/insurance/insurance_reports.h"

namespace {

// Lists the employees whose payslips hold a discount on premiums in the report's month, each
// procedure by its own payslip code. The two older reports pass their discount query to
// PrintDiscounts, which joins it to the employees, and then add the wage sheets of the employments
// named in the discount's note. That second step needs the IsNamed condition, which PrintDiscounts
// sets, so it has to come after. The report on code 8524 has its own queries and adds the messages
// of the calculation.
constexpr char kWho[] = "kdaId, kdoId, kdaCisPrac, kdoInternalName, kdoRodCislo, kdoDatNar, ISNULL(RodneCislo,'') AS RodneCislo";

// Where a person has several employments, the discount's note names those whose bases count together.
constexpr char kIsNamed[] =
    "vpaNote<>CONVERT(varchar(10),vpa_kdaId) AND ' '+vpaNote+' ' LIKE '%[^0-9]'+CONVERT(varchar(10),vkd_kdaId)+'[^0-9]%'";

// The total in Pam7581Data spells out 200901 to 200907, so that range must change together with
// this number.
constexpr int kMonths = 7; // of 2009, for which discounts were claimed later

// A column for each of them: what the rows of that month add up to
QString OfMonths(const char* name, const char* value, const char* month)
{
    // For "Sleva", vpaPen and vpaZa_obdId the third figure is Sleva3, the sum of vpaPen where
    // vpaZa_obdId=200903. Adding the number to 200900 gives a valid month only up to 12.
    std::vector<ReportFigure> figures;
    for (int i = 1; i <= kMonths; ++i)
        figures.push_back({name + QString::number(i), "", value, month + QStringLiteral("=%1").arg(200900 + i)});
    return SumsOf(figures);
}

const std::vector<TRepColumnsRec> kEmployee{{"kdaCisPrac", "Číslo"}, {"kdoInternalName", "Jméno"}, {"RodneCislo", "Rodné číslo"}};

// The passed query must return vpa_kdaId, which the join relies on, and any mark of its own, such
// as #Months#, must be set before the call.
void PrintDiscounts(TacContainer& r, const QString& discounts, const std::vector<TRepColumnsRec>& columns)
{
    r.Let("Who", kWho);
    r.Query("Prehled", "SELECT #Who#, L.* FROM acvZamestnanci JOIN (" + discounts + ") L ON vpa_kdaId=kdaId WHERE kda_obdId=#Period#")
        .FillWithZeros()
        .Persons()
        .Columns(kEmployee)
        .Columns(columns);
    // A number counts only with no digit on either side, and the blanks around the note serve its
    // first and last one: "12 345" names 12 and 345 but not 34. A note with nothing but the
    // discount's own employment names nobody.
    r.Let("IsNamed", kIsNamed);
}

}

// For the first months of 2009, claimed in a later one
static void Pam7581Data(TacContainer& r)
{
    r.ForPeriod();
    r.Let("Months",
        OfMonths("Sleva", "vpaPen", "vpaZa_obdId") + ", " + OfMonths("ZaklSoz", "vpaSazba", "vpaZa_obdId") + ", "
            + OfMonths("Max", "vpaProcento", "vpaZa_obdId"));
    std::vector<TRepColumnsRec> columns;
    for (int i = 1; i <= kMonths; ++i) columns.push_back({"Sleva" + QString::number(i), QStringLiteral("%1/2009").arg(i), Summed});
    columns.push_back({"SlevaCelk", "Sleva celkem", Summed});
    PrintDiscounts(r,
        "SELECT vpa_kdaId, #Months#, SUM(CASE WHEN vpaZa_obdId BETWEEN 200901 AND 200907 THEN vpaPen END) AS SlevaCelk FROM vpaVyplPaska "
        "WHERE "
        "vpa_obdId=#Period# AND vpa_mdkodId=8521 GROUP BY vpa_kdaId",
        columns);
    r.Let("Bases", OfMonths("vkdZaklSoz", "vkdZaklSoz", "vkd_obdId"));
    // The discount lies in the report's month but speaks of an earlier one, so sheets are matched
    // by vpaZa_obdId. They are matched by person, not employment, since the note may name the
    // person's other employments.
    r.Query("Rozpis", R"(
            SELECT vkd_kdaId, vkd_kdoId, #Bases# FROM vkdMzdList WHERE vkd_kdaId IN (#VisibleEmployments#) AND vkd_kdoId IN (#People#) AND EXISTS (
              SELECT * FROM vpaVyplPaska WHERE vpa_obdId=#Period# AND vpa_mdkodId=8521 AND vpa_kdoId=vkd_kdoId AND vpaZa_obdId=vkd_obdId AND #IsNamed#)
            GROUP BY vkd_kdaId, vkd_kdoId)")
        .Detail("Prehled", "vkd_kdoId", "kdoId");
}

static void Pam7582Data(TacContainer& r)
{
    r.ForPeriod();
    // Here the discount is for the report's own month. Nothing is summed, so each payslip line
    // with code 8522 is a row.
    PrintDiscounts(r,
        "SELECT vpa_kdaId, vpaPen AS Sleva, vpaSazba AS ZaklSoz, vpaProcento AS [Max] FROM vpaVyplPaska WHERE vpa_obdId=#Period# AND "
        "vpa_mdkodId=8522",
        {{"ZaklSoz", "Vyměřovací základ", Summed}, {"Max", "Nejvyšší základ"}, {"Sleva", "Sleva", Summed}});
    r.Query("Rozpis", R"(
            SELECT vkd_kdaId, vkd_kdoId, vkdCisPrac, vkdZaklSoz FROM vkdMzdList
            WHERE vkd_obdId=#Period# AND vkd_kdaId IN (#VisibleEmployments#) AND vkd_kdoId IN (#People#) AND EXISTS (
              SELECT * FROM vpaVyplPaska WHERE vpa_obdId=#Period# AND vpa_mdkodId=8522 AND vpa_kdoId=vkd_kdoId AND #IsNamed#)
            ORDER BY vkdCisPrac)")
        .Detail("Prehled", "vkd_kdoId", "kdoId")
        .Columns({{"vkdCisPrac", "Další zaměstnání"}, {"vkdZaklSoz", "Vyměřovací základ"}});
}

// What the employer pays less for shorter working time and the like, since 2023
static void Pam7583Data(TacContainer& r)
{
    r.ForPeriod();
    // Both sums are grouped before they are joined, so neither multiplies the other. TPD is per
    // person: sheets of 20 by 8 and 10 by 4 give 200, repeated at each of his employments.
    // Somebody without a sheet of kinds 1 to 4 drops out.
    r.Query("Prehled", R"(
            SELECT kdaId, kdoId, kdaCisPrac, kdoInternalName, kdoDatNar, ISNULL(RodneCislo,'') AS RodneCislo, vkdZaklSOZ, vkdSlevaSozKod, Sleva, TPD
            FROM acvZamestnanci JOIN vkdMzdList ON vkd_obdId=kda_obdId AND vkd_kdaId=kdaId
            JOIN (SELECT vpa_kdaId, SUM(vpaPen) AS Sleva FROM vpaVyplPaska WHERE vpa_obdId=#Period# AND vpa_mdkodId=8524 GROUP BY vpa_kdaId) L ON vpa_kdaId=kdaId
            JOIN (SELECT vkd_kdoId AS osoba, SUM(vkdPdSkut*vkdPdRozvrh) AS TPD FROM vkdMzdList WHERE vkd_obdId=#Period# AND vkdPpvDruh IN (1,2,3,4) GROUP BY vkd_kdoId) W
              ON osoba=kdoId
            WHERE kda_obdId=#Period#)")
        .Persons()
        .Columns({{"kdaCisPrac", "Číslo"}, {"kdoInternalName", "Jméno"}, {"kdoDatNar", "Dt.narození"}, {"RodneCislo", "Rodné číslo"},
            {"vkdZaklSoz", "Vyměřovací základ", Summed}, {"vkdSlevaSozKod", "Důvod"}, {"TPD", "TPD/hod"}, {"Sleva", "Sleva", Summed}});
    // Only messages about employments that have the 8524 line are shown, with their fixed prefix
    // cut off.
    r.Query("Info", R"(
            SELECT kdaId, kdoId, kdaCisPrac, kdoInternalName, REPLACE(zprZprava,'SP sleva-','') AS zprZprava
            FROM infProtokol JOIN acvZamestnanci ON kda_obdId=zpr_obdId AND kdaId=zpr_kdaId
            WHERE zpr_obdId=#Period# AND UPPER(zprZnak)='SPSLEVA' AND zpr_kdaId IN (SELECT vpa_kdaId FROM vpaVyplPaska WHERE vpa_obdId=#Period# AND vpa_mdkodId=8524))")
        .Persons()
        .Title("Zprávy výpočtu")
        .Columns({{"kdaCisPrac", "Číslo"}, {"kdoInternalName", "Jméno"}, {"zprZprava", "Zpráva"}});
}

const ReportProcedures kPremiumDiscounts{{"pam7581", Pam7581Data}, {"pam7582", Pam7582Data}, {"pam7583", Pam7583Data}};
