// What employees cost the employer beside their wages, and what he adds to their pensions: made for single customers.
#include "payroll/calc/code_list.h"
#include "payroll/calc/rounding.h"
#include "reports/procedures/insurance/insurance_reports.h"

namespace {

constexpr char kMonthsLines[] = "vpa_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vpaPen<>0 AND vpa_mdkodId/10<>550";

}

// Each employee's wage items, benefits and the insurance paid for him, with what is known of him
static void PmDeloran01Data(TacContainer& r)
{
    r.ForPeriod();
    r.Let("Lines", QString(kMonthsLines) + " AND vpa_mdkodId<8500");
    r.Let("Paid", "SELECT vpa_kdaId FROM vpaVyplPaska WHERE #Lines#");
    r.Query("List", R"(
            SELECT #Person#, kdoId, kdaCisPrac, kdoPrijmeni, kdoJmeno, kdoTitul, kdoTitulZa, kdaPozn, kdaVS, kdoInternalName, kdoRodCislo, kdoDatNar, ISNULL(RodneCislo,' ') AS RodneCislo,
              kdoRodCisZP, kdoCisloCiziPoj, kdoCisloPojSZ, kdoRodJmeno, CisloZP, NazevZP, kdaHs_hsId, hsCislo+' '+ISNULL(hsNazev,'') AS CisNazevHS, 'XXX' AS XXX_POM, kdaPrimarniPP,
              DruhCinn_SOZ, DruhCinn_Popis, kdoId AS kdoId1, R.cisNumKod AS StavKod, R.cisPopis AS StavPopis, kdoRodMisto, CASE kdoPohlavi WHEN 'F' THEN 'žena' ELSE 'muž' END AS Pohlavi,
              ISNULL(czemKod+' - '+czemNazev,'') AS StatObcanstvi
            FROM acvZamestnanci LEFT JOIN cisCisel R ON R.cisId=kdoRodStav_cisId LEFT JOIN cisZem ON czemKod=kdo_czemKod
            WHERE kda_obdId=#PeriodTo# AND kdaId IN (#Paid#))")
        .Persons()
        .Columns({{"kdaCisPrac", "Číslo"}, {"JmenoSlozene", "Jméno zaměstnance"}, {"RodneCislo", "Rodné číslo"},
            {"CisNazevHS", "Středisko"}, {"NazevZP", "Zdravotní pojišťovna"}});
    r.Query("Adresy",
         "SELECT * FROM acvAdresy WHERE sub_tsId=1 AND ISNULL(adrVlastnik,0)=0 AND sub_kdoId IN (#People#) ORDER BY adrDefault DESC")
        .Detail("List", "sub_kdoId", "kdoId");
    r.Query("PracPomery", R"(
            SELECT kdaId, kda_kdoId, kdaDatVznikPoj, kdaDatVZPV AS DatVZPV, CASE WHEN kdaDatKonPV<=#DateTo# THEN kdaDatKonPV END AS DatKonPV, DruhPPVNumKod AS DruhKod, DruhPPV AS DruhPopis,
              T.cisNumKod AS DobaKod, T.cisPopis AS DobaPopis, kdaZMR, CASE WHEN kdaZMR=1 THEN 'ano' END AS ZMRpopis, DruhCinn_SOZ AS CinnKod, DruhCinn_Popis AS CinnPopis
            FROM acvZamestnanci LEFT JOIN cisCisel T ON T.cisId=kdaPPVDoba_cisId WHERE kda_obdId=#PeriodTo# AND kdaId IN (#Employments#))")
        .Detail("List", "kdaId", "kdaId")
        .Title("Pracovní poměr")
        .Columns({{"DruhPopis", "Druh"}, {"DobaPopis", "Doba"}, {"DatVZPV", "Od"}, {"DatKonPV", "Do"}});
    r.Let("Lines", "#Lines# AND vpa_kdaId IN (#Employments#)");
    const std::vector<TRepColumnsRec> item{{"Kod", "Kód"}, {"TxtPolozky", "Položka"}, {"Castka", "Částka", Summed}};
    r.Query("Mzdy", R"(
            SELECT vpa_kdaId, SUM(vpaPen) AS Castka, mdkodId, mdkodKod AS Kod, mdkodNazev AS TxtPolozky FROM vpaVyplPaska JOIN mdkodZVP ON mdkodId=vpa_mdkodId
            WHERE #Lines# AND vpa_mdkodId<6000 GROUP BY vpa_kdaId, mdkodId, mdkodKod, mdkodNazev ORDER BY vpa_kdaId, mdkodId)")
        .Detail("List", "vpa_kdaId", "kdaId")
        .Title("Mzda")
        .Columns(item);
    // An employee pays 45 of 55 crowns for his lunch. Forms have lines for benefits that aren't kept here; of life insurances of 0 one is
    // enough.
    r.Query("Bonusy", R"(
            SELECT vpa_kdaId, 7820 AS Kod, 'Obědy placené zaměstnavatelem' AS TxtPolozky, SUM(CASE WHEN vpa_mdkodId=7820 THEN ROUND(vpaPen/45*55,0) ELSE 0 END) AS Castka
            FROM vpaVyplPaska WHERE #Lines# GROUP BY vpa_kdaId
            UNION ALL SELECT vpa_kdaId, 8130, 'Životní pojištění', SUM(vpaPen) FROM vpaVyplPaska WHERE #Lines# AND vpa_mdkodId/10=813 GROUP BY vpa_kdaId, vpa_mdkodId
            UNION ALL SELECT DISTINCT vpa_kdaId, 8130, 'Životní pojištění', 0 FROM vpaVyplPaska WHERE #Lines# AND vpa_mdkodId/10<>813
            UNION ALL SELECT DISTINCT vpa_kdaId, Kod, Popis, 0 FROM vpaVyplPaska
              CROSS JOIN (VALUES (90001,'Ochranné pomůcky'),(90002,'Vitamínové prostředky'),(90004,'Cestovní náhrady')) B (Kod,Popis) WHERE #Lines#
            ORDER BY vpa_kdaId, Kod, Castka)")
        .Detail("List", "vpa_kdaId", "kdaId")
        .Title("Benefity")
        .Columns(item);
    r.Query("OrgPoj", R"(
            SELECT vpa_kdaId, SUM(vpaPen) AS Castka, NULL AS Kod, 'Zákonné pojištění (sociální a zdravotní) zaplacené zaměstnavatelem' AS TxtPolozky
            FROM vpaVyplPaska WHERE vpa_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vpa_mdkodId/10 IN (850,851) AND vpa_kdaId IN (#Employments#) GROUP BY vpa_kdaId)")
        .Detail("List", "vpa_kdaId", "kdaId")
        .Title("Pojištění")
        .Columns({{"TxtPolozky", "Položka"}, {"Castka", "Částka"}});
}

// Three per cent of what somebody was insured for on average while the employer added to his pension or life insurance
static void PmMurelo01Data(TacContainer& r)
{
    constexpr double kShare = 0.03;
    r.ForPeriod();
    ReportTable& t = r.Query("Podklady", R"(
            SELECT I.kdoId AS ID, kdaId, kdaCisPrac, O.kdoPrijmeni, O.kdoJmeno, I.kdoInternalName AS JmenoSlozene, hsCislo, hsNazev, hsCisloNazev, vkd_kdoId, ZaklSOZ, Pocet, Penze, Zivot
            FROM (
              SELECT vkd_kdoId, SUM(Zaklad) AS ZaklSOZ, COUNT(*) AS Pocet
              FROM zkdSrazky JOIN (SELECT vkd_kdoId, vkd_obdId, ISNULL(SUM(vkdZaklSoz),0) AS Zaklad FROM vkdMzdList WHERE vkd_obdId BETWEEN #PeriodFrom# AND #PeriodTo# GROUP BY vkd_kdoId, vkd_obdId) M
                ON vkd_kdoId=kds_kdoId AND vkd_obdId=kds_obdId
              WHERE kds_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND kds_mdkodId IN (8101,8102,8104,8131,8132) AND dbo.acfPlati4Obdobi(kdsDatZac,kdsDatKonec,kds_obdId)=1 GROUP BY vkd_kdoId) S
            JOIN acvOsobaIdent I ON I.kdoId=vkd_kdoId JOIN kdOsoba O ON O.kdoId=I.kdoId
            LEFT JOIN (
              SELECT vpa_kdoId, SUM(CASE WHEN vpa_mdkodId/10=810 THEN vpaPen END) AS Penze, SUM(CASE WHEN vpa_mdkodId/10=813 THEN vpaPen END) AS Zivot
              FROM vpaVyplPaska WHERE vpa_obdId=#PeriodTo# AND vpa_mdkodId IN (8101,8102,8104,8131,8132) GROUP BY vpa_kdoId) L ON vpa_kdoId=vkd_kdoId)");
    t.Fields("PrumerVZM MoznyNavrh");
    for (const ReportRow& row : t) {
        const double average = payroll::ZaokrouhliNa(0, row.Number("ZaklSOZ") / row.Number("Pocet"));
        row.Set({{"PrumerVZM", average}, {"MoznyNavrh", double(payroll::DolniCelaCast(average * kShare))}});
    }
    t.Persons().Columns({{"kdaCisPrac", "Číslo"}, {"JmenoSlozene", "Jméno zaměstnance"}, {"hsCisloNazev", "Středisko"}, {"Pocet", "Měsíců"},
        {"PrumerVZM", "Průměrný vyměřovací základ"}, {"MoznyNavrh", "Návrh příspěvku"}, {"Penze", "Penzijní pojištění", Summed},
        {"Zivot", "Životní pojištění", Summed}});
}

namespace {

constexpr double kLongShift = 11.5, kShiftsOfMonth = 14.10; // hours; shifts of that length in an average month

double WorkingDaysOfMonth(TacContainer& r, int year)
{
    r.Let("Year", QString::number(year));
    const ReportRows days = r.Rows("SELECT MAX(rokPocetPd) AS Pocet FROM cisRok WHERE rokId=#Year#"); // its months come one by one
    return payroll::ZaokrouhliNa(-2, days.At(0).Number("Pocet") / 12);
}

}

// Who earned most for a paid day: with the employer's contributions to pensions and insurance (02) or by wages alone (03)
static void PmMurelo02Data(TacContainer& r)
{
    static const std::vector<ReportFigure> kEarned{{"Podily", "", "vpaPen", "vpa_mdkodId IN (4700,4760)"},
        {"Celkem", "", "vpaPen", CodeList("0-5 810 813").In()}, {"CelkemHM", "", "vpaPen", CodeList("0-5").In()},
        {"PenzePoj", "", "vpaPen", CodeList("810").In()}, {"ZivotPoj", "", "vpaPen", CodeList("813").In()}};
    r.ForPeriod();
    const bool isWithContributions = r.RepCode.compare("pmmurelo02", Qt::CaseInsensitive) == 0;
    QString minus;
    for (const ReportFigure& figure : kEarned) minus += ", Y." + figure.name + " AS Min" + figure.name;
    r.Let("LastYears", minus);
    r.Let("Earned", SumsOf(kEarned));
    for (const auto& [name, year] : {std::pair("", ""), {"Last", "-100"}}) {
        r.Let(QString("Months") + name, QStringLiteral("BETWEEN #PeriodFrom#%1 AND #PeriodTo#%1").arg(year));
        r.Let(QString("Earnings") + name,
            QStringLiteral("(SELECT vpa_kdaId, #Earned# FROM vpaVyplPaska WHERE vpa_obdId #Months%1# AND vpaPen<>0 AND vpa_mdkodId/10<>550 "
                           "GROUP BY vpa_kdaId)")
                .arg(name));
        r.Let(QString("Days") + name,
            QStringLiteral("(SELECT vkd_kdaId, SUM(ISNULL(vkdPdOdprac,0)+ISNULL(vkdPdOstPl,0)) AS Pd FROM vkdMzdList WHERE vkd_obdId "
                           "#Months%1# GROUP BY vkd_kdaId)")
                .arg(name));
    }
    ReportTable& t = r.Query("Podklady", R"(
            SELECT kdaId AS ID, kdaId, kdaCisPrac, kdoInternalName AS JmenoSlozene, hsCislo, hsNazev, hsCislo+' '+ISNULL(hsNazev,'') AS HsCisNazev, saaProfCis, saaProfNazev,
              D.vkd_kdaId, D.Pd, L.*, E.vkd_kdaId AS minvkd_kdaId, E.Pd AS MinPd, Y.vpa_kdaId AS minVpa_kdaId #LastYears#, M.vkdPdSkut AS PdSkut, N.vkdPdSkut AS PdSkutM
            FROM acvZamestnanci JOIN #Days# D ON D.vkd_kdaId=kdaId JOIN #Earnings# L ON L.vpa_kdaId=kdaId LEFT JOIN #DaysLast# E ON E.vkd_kdaId=kdaId LEFT JOIN #EarningsLast# Y ON Y.vpa_kdaId=kdaId
            LEFT JOIN vkdMzdList M ON M.vkd_kdaId=kdaId AND M.vkd_obdId=#PeriodTo# LEFT JOIN vkdMzdList N ON N.vkd_kdaId=kdaId AND N.vkd_obdId=#PeriodTo#-100
            WHERE kda_obdId=#PeriodTo# AND kda_saaId IN (SELECT saaId FROM zsaaProfese WHERE saa_obdId=#PeriodTo#))");
    t.Fields("XXX_POM:t PrumDen PrumMes minPrumDen minPrumMes PrumDenHM PrumMesHM minPrumDenHM minPrumMesHM Trideni:t");
    const double days = WorkingDaysOfMonth(r, r.PeriodTo / 100), daysLast = WorkingDaysOfMonth(r, r.PeriodTo / 100 - 1);
    const auto average = [](const ReportRow& row, const QString& last, const QString& what, double daysOfMonth) {
        const double paidDays = row.Number(last.isEmpty() ? "Pd" : "MinPd");
        const double daily = paidDays > 0 ? payroll::ZaokrouhliNa(0, row.Number(last + "Celkem" + what) / paidDays) : 0;
        const bool hasLongShifts = row.Number(last.isEmpty() ? "PdSkut" : "PdSkutM") == kLongShift;
        row[last + "PrumDen" + what] = daily;
        row[last + "PrumMes" + what] = payroll::ZaokrouhliNa(0, daily * (hasLongShifts ? kShiftsOfMonth : daysOfMonth));
    };
    for (const ReportRow& row : t)
        for (const char* const what : {"", "HM"}) {
            average(row, "", what, days);
            average(row, "min", what, daysLast);
        }
    // The highest first
    for (const ReportRow& row : t) row["XXX_POM"] = r.SortMode == 1 ? "1" : "0";
    t.Persons();
    for (const ReportRow& row : t) row["Trideni"] = r.SortMode == 1 ? row["HsCisNazev"] : Variant(QString());
    t.Fields("Poradi");
    for (const ReportRow& row : t) row["Poradi"] = -row.Number(isWithContributions ? "Celkem" : "CelkemHM");
    t.Order("Poradi");
    t.Columns({{"kdaCisPrac", "Číslo"}, {"JmenoSlozene", "Jméno zaměstnance"}, {"HsCisNazev", "Středisko"}, {"saaProfNazev", "Profese"},
        {"Pd", "Placené dny"}});
    const QString what = isWithContributions ? "" : "HM";
    t.Columns({{"Celkem" + what, "Celkem", Summed}, {"PrumDen" + what, "Na den"}, {"PrumMes" + what, "Na měsíc"},
        {"minCelkem" + what, "Celkem před rokem", Summed}, {"minPrumDen" + what, "Na den před rokem"},
        {"minPrumMes" + what, "Na měsíc před rokem"}});
}

const ReportProcedures kEmployersContributions{
    {"pmdeloran01", PmDeloran01Data}, {"pmmurelo01", PmMurelo01Data}, {"pmmurelo02 pmmurelo03", PmMurelo02Data}};
