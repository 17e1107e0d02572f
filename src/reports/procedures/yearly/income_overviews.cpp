// What everybody earned, what of it was insured and how it was taxed.
#include "payroll/calc/code_list.h"
#include "payroll/registers/periods.h"
#include "reports/procedures/yearly/year_papers.h"
#include "reports/procedures/yearly/yearly_reports.h"

namespace {

constexpr int kKindsLeftOut = 201000; // since then some activities don't belong to the bases of a quarter
// ISNULL keeps sheets without a kind of activity: NULL NOT IN (...) is not true in SQL, and they
// would be lost.
constexpr char kLeftOut[] = "ISNULL(vkdDruhCinSoz,'') NOT IN ('S','P','R','O','Q')";

// Conditions are put to the columns of the inner query in pam890, where Pen, Hod and Fond are
// named. An OR stands in brackets so that it holds together inside a longer condition. HrMzdCast
// repeats the codes of ZaklMzda, Pripl, Odmeny and Nahrady, so a code added to one of these must
// be added there too.
const std::vector<ReportFigure> kEarnings{{"HodOdprac", "Odprac.hod", "Hod", '(' + CodeList("111-114 119 130 131 6").In() + " OR Fond=3)"},
    {"ZaklMzda", "Zákl.mzda", "Pen", CodeList("130 131").In()}, {"Pripl", "Příplatky", "Pen", CodeList("120 128 129 148 15-19").In()},
    {"Odmeny", "Odměny", "Pen", "Fond IN (1,2) AND " + CodeList("140-145 149 4").In()},
    {"Nahrady", "Náhrady", "Pen", CodeList("11 3").In()},
    {"HrMzdCast", "Hrubá mzda", "Pen",
        '(' + CodeList("11 120 128-131 148 15-19 3").In() + " OR (Fond IN (1,2) AND " + CodeList("140-145 149 4").In() + "))"},
    {"OON", "OON", "Pen", "Fond=3"}, {"JinyFond", "Ostatní", "Pen", "Fond=4 AND " + CodeList("50-54 56-59 !513 !514 !522 !528 !550").In()}};

}

// The employers' social insurance of a quarter: bases of each employee and cost centre, and the insurance against accidents
static void Pam768Data(TacContainer& r)
{
    // Without a chosen period the current one is taken. The quarter may still be unfinished: for
    // 202411 it begins with 202410.
    const int last = r.Period ? r.Period : r.CurrentPeriod, first = r.FirstPeriod(last, 'Q');
    r.ForPeriod(first, last);
    std::vector<TRepColumnsRec> months;
    QString bases, lines;
    // Adding to the number of the first month is enough, as a quarter doesn't cross the end of a
    // year. Both queries name their months ZaklSoz1 to ZaklSoz3, which lets one list of columns
    // serve both tables.
    for (int i = 0; i < 3; ++i) {
        const int month = first + i;
        const QString name = "ZaklSoz" + QString::number(i + 1);
        bases += QStringLiteral(", SUM(CASE WHEN vkd_obdId=%1 THEN Zaklad ELSE 0 END) AS ").arg(month) + name;
        lines +=
            QStringLiteral(", SUM(CASE WHEN vpa_obdId=%1 AND vpaAnoSoz=1 AND Pojisten=1 THEN vpaPen ELSE 0 END) AS ").arg(month) + name;
        months.push_back({name, QStringLiteral("%1/%2").arg(month % 100).arg(month / 100), Summed});
    }
    r.Let("Bases", bases);
    r.Let("Lines", lines);
    // Reaches to the third month even if the chosen one is earlier, so that all three columns can
    // be filled. Accident insurance is held to #PeriodTo# separately.
    r.Let("Quarter", QStringLiteral("BETWEEN %1 AND %2").arg(first).arg(first + 2));
    // Periods up to 201000 take all kinds of activity; the condition begins with 201001.
    r.Let("Kinds", last > kKindsLeftOut ? kLeftOut : "1=1");
    r.Let("KindsOfLines", kLeftOut);
    LetEmployee(r);
    // The base includes the part above the maximum, with NULL in either counted as 0. Sheets whose
    // base is 0 are dropped before grouping, so an employee without one in the quarter doesn't
    // appear.
    ReportTable& people = r.Query("Podklady", R"(
            SELECT #Employee#, ZaklSoz1, ZaklSoz2, ZaklSoz3 FROM acvZamestnanci JOIN (
              SELECT vkd_kdaId #Bases# FROM (
                SELECT vkd_kdaId, vkd_obdId, ISNULL(vkdZaklSOZ,0)+ISNULL(vkdZaklSozNadMax,0) AS Zaklad FROM vkdMzdList WHERE vkd_obdId #Quarter# AND #Kinds#) V
              WHERE Zaklad<>0 GROUP BY vkd_kdaId) Z ON vkd_kdaId=kdaId
            WHERE kda_obdId=#PeriodTo#)");
    people.Persons().Columns({{"kdaCisPrac", "Číslo"}, {"JmenoSlozene", "Jméno zaměstnance"}, {"CisNazevHS", "Středisko"}}).Columns(months);
    for (const ReportRow& row : people) row["Trideni"] = row["CisNazevHS"];
    // Bases by centre come from the lines of pay, as these carry the centre. The left join keeps
    // lines without a wage sheet, whose kind then counts as empty and insured. Absolute values
    // keep a centre whose months cancel out, such as 500 and -500. AVG passes over the NULLs of
    // other codes, so Promile is the plain mean of the 8600 lines.
    r.Query("SubPodkladyHS", R"(
            SELECT 0 AS ZZ, hsCislo, hsCislo+' '+ISNULL(hsNazev,'') AS HsCisNazev, L.* FROM cisStred JOIN (
              SELECT vpa_hsId #Lines#, SUM(CASE WHEN vpa_mdkodId=8600 AND vpa_obdId<=#PeriodTo# THEN vpaPen END) AS Celkem,
                AVG(CASE WHEN vpa_mdkodId=8600 AND vpa_obdId<=#PeriodTo# THEN vpaProcento END) AS Promile
              FROM (
                SELECT vpa_hsId, vpa_obdId, vpa_mdkodId, vpaAnoSoz, vpaPen, vpaProcento, CASE WHEN #KindsOfLines# THEN 1 ELSE 0 END AS Pojisten
                FROM vpaVyplPaska LEFT JOIN vkdMzdList ON vkd_obdId=vpa_obdId AND vkd_kdaId=vpa_kdaId WHERE vpa_obdId #Quarter# AND vpaPen<>0) V
              GROUP BY vpa_hsId) L ON vpa_hsId=hsId
            WHERE hsId IN (#VisibleCentres#) AND ABS(ZaklSoz1)+ABS(ZaklSoz2)+ABS(ZaklSoz3)>0 ORDER BY hsCislo)")
        .Title("Podle středisek")
        .Columns({{"HsCisNazev", "Středisko"}})
        .Columns(months)
        .Columns({{"Celkem", "Zákonné pojištění", Summed}, {"Promile", "Promile"}});
    // Taken straight from the lines and not from the table above, which omits centres without
    // bases. ISNULL gives 0 when there are no such lines.
    r.Query("SubPodkladyFi",
         "SELECT ISNULL(SUM(vpaPen),0) AS Castka, AVG(vpaProcento) AS Promile FROM vpaVyplPaska WHERE vpa_mdkodId=8600 AND vpaPen<>0 AND "
         "vpa_obdId "
         "BETWEEN #PeriodFrom# AND #PeriodTo# AND vpa_hsId IN (#VisibleCentres#)")
        .Title("Zákonné pojištění odpovědnosti")
        .Columns({{"Castka", "Částka"}, {"Promile", "Promile"}});
}

// The month's people stand first in the query: sought by each person's key, all of them would be read again for each.
static void Pam771Data(TacContainer& r)
{
    r.ForPeriod();
    // A person is listed if one of these is other than 0. Columns joined by a plus are tested as
    // one sum. The names are those of the summed taxes, so the test stands in the outer query, in
    // brackets because of its ORs.
    QStringList said;
    for (const char* const value : {"PrijZdan", "PrijDanSraz", "OdpPoj+OdpPojSr", "ZaklDil", "PripPojDan+PripPojDanSr",
             "OdpZakl+OdpZaci+OdpDeti+OdpInvC+OdpInvP+OdpInvT+OdpUrok", "DanSnizZakl+DanSnizZaci+DanSnizInvC+DanSnizInvP+DanSnizInvT",
             "ZaklTab", "ZaklSraz", "DanZal", "DanSraz", "VratkaDane", "DanZvyhod", "DanSleva", "DanSlevaDeti", "DanBonus"})
        said.append(QString(value) + "<>0");
    r.Let("Taxed", said.join(" OR "));
    r.Let("Taxation", SumsOfTaxes("vkdPrijDanSraz"));
    // T adds up all wage sheets of a person in the month, and the main employment alone is joined
    // to it, so that nobody is listed twice. Division of whole numbers picks codes by their first
    // three digits: 7100 to 7109 give 710, 7110 to 7119 give 711. The left join with ISNULL keeps
    // people who have no such lines, with 0.
    ReportTable& people = r.Query("Vstup", R"(
            SELECT kdaId, kdoId, kdoOsCis, kdoInternalName, kdaCisPrac, kdaVS, kdaHs_hsId, kdaHs_hsId AS hsId, hsCislo, hsNazev, T.*, PrijZdan+PrijDanSraz AS CelkPrij,
              PripPojDan+PripPojDanSr AS CelkPripPoj, ISNULL(DanZalRuc,0) AS DanZalRuc, ISNULL(DanSrazRuc,0) AS DanSrazRuc
            FROM acvZamestnanci CROSS JOIN (SELECT vkd_kdoId, vkd_obdId, #Taxation# FROM vkdMzdList WHERE vkd_obdId=#PeriodTo# GROUP BY vkd_kdoId, vkd_obdId) T
            LEFT JOIN (
              SELECT vpa_kdoId, SUM(CASE WHEN vpa_mdkodId/10=710 THEN vpaPenRuc ELSE 0 END) AS DanZalRuc, SUM(CASE WHEN vpa_mdkodId/10=711 THEN vpaPenRuc ELSE 0 END) AS DanSrazRuc
              FROM vpaVyplPaska WHERE vpa_obdId=#PeriodTo# AND vpa_mdkodId/10 IN (710,711) AND ISNULL(vpaPenRuc,0)<>0 GROUP BY vpa_kdoId) L ON vpa_kdoId=vkd_kdoId
            WHERE kda_obdId=#PeriodTo# AND kdoId=vkd_kdoId AND kdaPrimarniPP=1 AND kdoId IN (#People#) AND (#Taxed#))");
    people.Fields("TxtStred:t").Persons();
    for (const ReportRow& row : people) {
        row["TxtStred"] = row["HS"];
        // In other sort modes the field is not set here.
        if (r.SortMode == 1) row["Trideni"] = row["hsId"];
    }
    people.Columns(
        {{"kdaCisPrac", "Číslo"}, {"kdoInternalName", "Jméno zaměstnance"}, {"hsCislo", "HS"}, {"hsNazev", "HS název"}, {"kdaVS", "VS"}});
    // The order of this list is the order of the columns, and the names must match those the query
    // returns.
    for (const auto& [name, caption] : {std::pair("PrijZdan", "Zdan.příjmy"), {"PripPojDan", "Zdan.Pojistné"}, {"ZaklDil", "Zákl.daně"},
             {"DanZal", "Daň"}, {"DanSleva", "Sleva osoba"}, {"DanSlevaDeti", "Sleva děti"}, {"DanBonus", "Bonus"},
             {"DanCelkem", "Daň celkem"}, {"DanZalRuc", "Daň oprava"}, {"VratkaDane", "Vyrov.daně"}, {"PrijDanSraz", "Příjmy sražk."},
             {"PripPojDanSr", "Pojistné sražk."}, {"ZaklSraz", "Zákl.sražk.daně"}, {"DanSraz", "Daň srážk."},
             {"DanSrazRuc", "Daň srážk.oprava"}, {"DanSnizZakl", "Sleva zakl."}, {"DanSnizZaci", "Sleva zaci"},
             {"DanSnizInvC", "Sleva ID 1.st."}, {"DanSnizInvP", "Sleva ID 2.st."}, {"DanSnizInvT", "Sleva ID 3.st."},
             {"DanZvyhod", "Zvyhod.děti"}})
        people.Columns({{name, caption, Summed}});
}

// Earnings by employment over the whole period, one row for each that is still found in its last
// month. The figures in kEarnings give both the sums in the query and the printed columns, so a
// new entry there shows up in both.
static void Pam890Data(TacContainer& r)
{
    r.ForPeriod();
    LetEmployee(r);
    r.Let("Sums", SumsOf(kEarnings));
    // The inner query gathers lines by code and fund, since the conditions of the figures need
    // both. Codes from 7000 on are left out, and 6000 to 6999 make up NemDavky. A code without a
    // fund is kept with Fond NULL: it counts where the code alone decides, but not where a fund is
    // asked for.
    ReportTable& t = r.Query("Mzda", R"(
            SELECT #Employee#, kdaId AS Id, pwpCode AS PP_Kod, pwpName AS PP_Nazev, L.* FROM acvZamestnanci JOIN (
              SELECT vpa_kdaId, #Sums#, SUM(CASE WHEN vpa_mdkodId/1000=6 THEN Pen END) AS NemDavky FROM (
                SELECT vpa_kdaId, vpa_mdkodId, cisNumKod AS Fond, SUM(vpaPen) AS Pen, SUM(vpaHod) AS Hod
                FROM vpaVyplPaska JOIN mdkodZVP ON mdkodId=vpa_mdkodId LEFT JOIN cisCisel ON cisId=mdkodFond_cisId
                WHERE vpa_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vpa_mdkodId<7000 GROUP BY vpa_kdaId, vpa_mdkodId, cisNumKod) V
              GROUP BY vpa_kdaId) L ON vpa_kdaId=kdaId
            WHERE kda_obdId=#PeriodTo#)");
    // Zeros replace the missing sums before the three parts are added below.
    t.Fields("HrMzdCelk").FillWithZeros().Persons();
    for (const ReportRow& row : t) {
        // The parts already contain basic wages, supplements, bonuses and compensation, so those
        // aren't added again: 30,000 + 2,000 + 500 gives 32,500.
        row["HrMzdCelk"] = row.Number("HrMzdCast") + row.Number("OON") + row.Number("JinyFond");
        // A single blank for everybody puts all rows under one key when they aren't sorted by
        // centre.
        row["Trideni"] = r.SortMode == 1 ? row["CisNazevHS"] : Variant(" ");
    }
    t.Columns({{"kdaCisPrac", "Číslo"}, {"JmenoSlozene", "Jméno zaměstnance"}, {"hsCislo", "HS"}, {"hsNazev", "HS název"}, {"kdaVS", "VS"}})
        .Figures(kEarnings, Summed)
        .Columns({{"HrMzdCelk", "HM Celkem", Summed}, {"NemDavky", "Nem.dávky", Summed}});
}

const ReportProcedures kIncomeOverviews{{"pam768", Pam768Data}, {"pam771", Pam771Data}, {"pam890", Pam890Data}};
