// Premiums as the payroll took them, employee by employee: sums of payslip lines beside the bases of the wage sheets. What the rows add up
// to is what the payment orders send to the offices.
#include "payroll/calc/code_list.h"
#include "payroll/calc/rounding.h"
#include "reports/procedures/insurance/insurance_reports.h"

namespace {

// #Income# are codes of income: what insured additions (801) raise the base by is told apart. Above the yearly maximum nothing is insured.
const std::vector<ReportFigure> kSocial{
    {"ZapocPrijem", "Započitatelný příjem", "vpaPen-ISNULL(vpaPenSozNadMax,0)", "vpaSoz=1 AND (vpaAnoSoz=1 OR vpaAnoDuchP=1) AND #Income#"},
    {"NezapocPrijem", "Nezapočitatelný příjem", "CASE WHEN vpaAnoSoz=1 OR vpaAnoDuchP=1 THEN vpaPenSozNadMax ELSE vpaPen END",
        "vpaSoz=1 AND #Income#"},
    {"NepojPrijem", "Nepojištěný příjem", "vpaPen", "ISNULL(vpaSoz,0)=0 AND #Income#"},
    {"ZapocPrijemDuchP", "", "vpaPen-ISNULL(vpaPenSozNadMax,0)", "vpaSoz=1 AND ISNULL(vpaAnoSoz,0)=0 AND vpaAnoDuchP=1 AND #Income#"},
    {"Pojistne", "Zaměstnanec", "vpaPen-ISNULL(vpaPenRuc,0)", "vpa_mdkodId/10=700"},
    {"PojistneRucne", "Zaměstnanec ručně", "vpaPenRuc", "vpa_mdkodId/10=700"},
    {"PojistneFirma", "Zaměstnavatel", "vpaPen-ISNULL(vpaPenRuc,0)", "vpa_mdkodId/10=850"},
    {"PojistneRucneFirma", "Zaměstnavatel ručně", "vpaPenRuc", "vpa_mdkodId/10=850"},
    {"PojistneCelkem", "Pojistné celkem", "vpaPen", "vpa_mdkodId/10 IN (700,850)"},
    {"PojDuchP", "", "vpaPen-ISNULL(vpaPenRuc,0)", "vpa_mdkodId=7001"}, {"PojDuchPRucne", "", "vpaPenRuc", "vpa_mdkodId=7001"},
    {"PojDuchPFi", "", "vpaPen-ISNULL(vpaPenRuc,0)", "vpa_mdkodId=8501"}, {"PojDuchPRucneFi", "", "vpaPenRuc", "vpa_mdkodId=8501"},
    {"PojDuchSpor", "", "vpaPen-ISNULL(vpaPenRuc,0)", "vpa_mdkodId=7002"}, {"PojDuchSporRucne", "", "vpaPenRuc", "vpa_mdkodId=7002"},
    {"PojOsoba", "", "vpaPen", "vpa_mdkodId=7000"}, {"PojRiziko0", "", "vpaPen", "vpa_mdkodId/10=850 AND vpa_mdkodId NOT IN (8502,8503)"},
    {"PojRiziko1", "", "vpaPen", "vpa_mdkodId=8502"}, {"PojRiziko2", "", "vpaPen", "vpa_mdkodId=8503"},
    {"PojRiziko1a2", "", "vpaPen", "vpa_mdkodId IN (8502,8503)"}, {"PojOpravaCelk", "", "vpaPenRuc", "vpa_mdkodId/10 IN (700,850)"},
    {"Sleva", "", "vpaPen", "vpa_mdkodId/10=852"}, {"SlevaDuchod", "", "-vpaPen", "vpa_mdkodId=7003"}};

// The order matters: Pam756Data prints the first three figures before the bases and the rest after
// them, cutting at begin()+3, so a new income figure means moving that cut. An insured line of
// 50000 with 8000 above the maximum gives 42000 to ZapocPrijem and 8000 to NezapocPrijem. Pojistne
// leaves out the manual part while PojistneCelkem has it: a 7010 line of 1000 with 200 entered by
// hand shows 800, 200 and 1000.
const std::vector<ReportFigure> kHealth{
    {"ZapocPrijem", "Započitatelný příjem", "vpaPen-ISNULL(vpaPenVzpNadMax,0)", "vpaVzp=1 AND vpaAnoVzp=1 AND #Income#"},
    {"NezapocPrijem", "Nezapočitatelný příjem", "CASE WHEN vpaAnoVzp=1 THEN vpaPenVzpNadMax ELSE vpaPen END", "vpaVzp=1 AND #Income#"},
    {"NepojPrijem", "Nepojištěný příjem", "vpaPen", "ISNULL(vpaVzp,0)=0 AND #Income#"},
    {"Pojistne", "Zaměstnanec", "vpaPen-ISNULL(vpaPenRuc,0)", "vpa_mdkodId=7010"},
    {"PojistneFirma", "Zaměstnavatel", "vpaPen-ISNULL(vpaPenRuc,0)", "vpa_mdkodId=8510"},
    {"PojistneOprava", "Opraveno ručně", "vpaPenRuc", "vpa_mdkodId IN (7010,8510)"}, {"PojistneRucne", "", "vpaPenRuc", "vpa_mdkodId=7010"},
    {"PojistneRucneFirma", "", "vpaPenRuc", "vpa_mdkodId=8510"}, {"PojistnePripoj", "Připojištění", "vpaPen", "vpa_mdkodId IN (7832,8121)"},
    {"PojistneCelkem", "Pojistné celkem", "vpaPen", "vpa_mdkodId IN (7010,8510)"}};

// One tick of the selection: the caption goes into the report's heading, the risks into an SQL IN
// list, which is why they are text divided by commas.
struct RiskGroup {
    const char *caption, *risks; // vkdRiziko
};
// The position in this array is the position of the tick in P165, so reordering the groups would
// change what saved ticks mean. Risk 3 has no tick of its own and goes with 0.
constexpr RiskGroup kRiskGroups[] = {{"Bez rizika", "0,3"}, {"Hasič/Záchranář", "2"}, {"Ostatní rizika", "1"}};
// Pam755Data uses the same month to decide whether income that isn't insured keeps its own column.
constexpr int kRisksSince = 202501;

// #Risks#: until 2024 only work without risk was listed; since then the ticked groups, a letter for each
void LetRisks(TacContainer& r)
{
    // The result is a list for IN (#Risks#). For months before kRisksSince it stays "0", the ticks
    // aren't read and no heading is set. Sheets with no risk entered count as 0 in the query.
    QString risks = "0";
    if (r.Period >= kRisksSince) {
        QString ticks = r.Value("P165").ToText();
        // For pam7552 no ticks at all mean the first group alone; for the other codes they mean
        // all groups, since the loop skips nothing when the text is empty.
        if (ticks.isEmpty() && r.RepCode.compare("pam7552", Qt::CaseInsensitive) == 0) ticks = "100"; // "bez rizika"
        QStringList captions;
        // Keeps the list valid SQL when nothing is chosen: ticks "000" leave "9", and the loop can
        // put a comma before each group without looking whether it is the first.
        risks = "9"; // nobody's
        for (int i = 0; i < int(std::size(kRiskGroups)); ++i) {
            // Ticks "101" give "9,0,3,1". A text shorter than the array is no trouble: mid() past
            // its end is empty, so the group counts as not ticked.
            if (!ticks.isEmpty() && ticks.mid(i, 1) != "1") continue;
            risks += ',' + QString(kRiskGroups[i].risks);
            captions.append(QString::fromUtf8(kRiskGroups[i].caption));
        }
        r.ParamS_1 = "Vybraná zaměstnání: " + (captions.isEmpty() ? "!!! NEVYBRÁNO !!!" : captions.join(", "));
    }
    r.Let("Risks", risks);
}

// The sheet's kind of work, as lists of premiums mark it: on the board, agreements and the like, apprentices
QString MarksOfWork(const ReportRow& sheet)
{
    // Up to three marks are put together in a fixed order, one from each test: relation 4 in group
    // 5 gives "VS", relation 9 with state 95 gives "PU". Pam756Data uses them in any month,
    // SocialLegend only for the oldest ones.
    const int relation = sheet.Int("vkdPpvDruh"), state = sheet.Int("vkdEsDruh"), group = sheet.Int("vkdSkupPrac");
    QString marks = relation == 4 ? "V" : relation == 9 ? "P" : "";
    // State 95 is tested first, so a sheet that would also meet the conditions for D gets U alone.
    if (state == 95)
        marks += 'U';
    else if (sheet.Int("vkdVztahPpd") == 3 || relation == 6 || relation == 7 || state == 82)
        marks += 'D';
    if (group >= 4 && group <= 6) marks += 'S';
    return marks;
}

QString SocialLegend(const ReportRow& row, int period)
{
    // Months are whole numbers such as 200812, so a plain comparison follows the calendar.
    constexpr int kActivityCodesSince = 200812, kSavingsSince = 201301;
    if (period < kActivityCodesSince) return MarksOfWork(row);
    // With Znak1 "1", a minor job and ZvSOZ 2, the legend is "1 (MR)" in 2010 and "1 D M" in 2014.
    // ZvSOZ isn't looked at before kSavingsSince.
    const bool hasMinorJob = !row.Text("Znak2").isEmpty();
    if (period < kSavingsSince) return row.Text("Znak1") + (hasMinorJob ? " (MR)" : "");
    return row.Text("Znak1") + (row.Int("ZvSOZ") == 2 ? " D" : "") + (hasMinorJob ? " M" : "");
}

}

// One row for each wage sheet of the month, with the person's payslip sums beside it. The rows are
// changed after the query, and the totals by centre are made from the changed rows, so that order
// has to stay.
static void Pam755Data(TacContainer& r)
{
    r.ForPeriod();
    LetRisks(r);
    // The conditions in kSocial contain #Income#, so the query needs it as soon as #Sums# is put
    // in.
    r.Let("Income", CodeList("0-5 !550").In());
    r.Let("Sums", SumsOf(kSocial));
    // Bases come from the wage sheet, not from the payslip lines. VymerZaklad joins the full base
    // with the one for pension insurance only; the other columns are parts of it by vkdZvSOZ or by
    // risk and aren't to be added to it again.
    r.Let("Sheet", SheetValue(R"(vkdZaklSoz+vkdZaklDuchPoj AS VymerZaklad, vkdZaklDuchPoj AS VymZaklDuchP, vkdPripSoz AS Pripocet,
              CASE WHEN vkdZvSOZ=2 THEN vkdZaklSoz+vkdZaklDuchPoj ELSE 0 END AS VymZaklDuchSpor, CASE WHEN vkdZvSOZ=3 THEN vkdZaklSoz ELSE 0 END AS VymZaklDuchod,
              vkdZaklSozRiziko0 AS VymZaklRiziko0, vkdZaklSozRiziko1 AS VymZaklRiziko1, vkdZaklSozRiziko2 AS VymZaklRiziko2,
              vkdZaklSozRiziko1+vkdZaklSozRiziko2 AS VymZaklRiziko1a2)"));
    // NULLIF turns zeros into NULL, so COALESCE finds something only if one of the incomes or the
    // base isn't zero; a sheet with premium lines alone isn't listed. The payslip sums are joined
    // from the left, so a sheet with a base but no payslip lines stays. The discount is shown only
    // where the sheet has vkdSlevaSozKod, even if there are discount lines.
    ReportTable& t = r.Query("Pojistne", R"(
            SELECT #Person#, hsCislo AS CisStred, hsCislo+' '+hsNazev AS HsCisNazev, ISNULL(NULLIF(LTRIM(kdoCisloPojSZ),''),kdoRodCislo) AS RodneCislo,
              kdoDatNar AS DatumNaroz, CONVERT(varchar(4),#Period#/100) AS ObdobiRok, CONVERT(varchar(2),#Period#%100) AS ObdobiMes, #Sheet#, L.*,
              CASE WHEN vkdZvSOZ=2 THEN 2 ELSE 0 END AS ZvSOZ, CASE WHEN vkdZvSOZ=2 THEN 'Zaměstnanci s důchodovým spořením' END AS ZvSozNazev,
              DruhCinn_SOZ AS Znak1, CASE WHEN vkdZMR=1 THEN 'M' END AS Znak2, vkdSlevaSozKod AS Znak3, CASE WHEN vkdZvSOZ=3 THEN 'D' END AS Znak4,
              CASE vkdRiziko WHEN 1 THEN 'C' WHEN 2 THEN 'B' ELSE 'A' END AS Znak5, CASE WHEN vkdSlevaSozKod IS NOT NULL THEN vkdZaklSoz END AS VymerZakladSl,
              CASE WHEN vkdSlevaSozKod IS NOT NULL THEN Sleva END AS PojSleva, CASE WHEN vkdZvSOZ=3 THEN SlevaDuchod END AS PojSlevaDuchod,
              vkdPpvDruh, vkdEsDruh, vkdVztahPpd, vkdSkupPrac
            FROM vkdMzdList JOIN acvZamestnanci ON kda_obdId=vkd_obdId AND kdaId=vkd_kdaId
            LEFT JOIN (SELECT vpa_kdaId, #Sums# FROM vpaVyplPaska WHERE vpa_obdId=#Period# AND vpaPen<>0 GROUP BY vpa_kdaId) L ON vpa_kdaId=kdaId
            WHERE vkd_obdId=#Period# AND ISNULL(vkdRiziko,0) IN (#Risks#)
              AND COALESCE(NULLIF(ZapocPrijem,0),NULLIF(NezapocPrijem,0),NULLIF(NepojPrijem,0),NULLIF(ISNULL(vkdZaklSoz,0)+ISNULL(vkdZaklDuchPoj,0),0)) IS NOT NULL)");
    t.Fields("Legenda:t").FillWithZeros();
    for (const ReportRow& row : t) {
        row["Legenda"] = SocialLegend(row, r.Period);
        // From this month on, uninsured income is shown within NezapocPrijem: 500 and 300 become
        // 800 and 0. The adding must come before the clearing, or the amount would be lost.
        if (r.Period < kRisksSince) continue;
        row.Add("NezapocPrijem", row.Number("NepojPrijem"));
        row["NepojPrijem"] = 0.;
    }
    // The base is set between the incomes and the premiums by cutting kSocial after its third
    // figure, so the first three entries there must remain the incomes.
    t.Persons()
        .Order("ZvSOZ")
        .Columns({{"CisPrac", "Číslo"}, {"JmenoSlozene", "Jméno zaměstnance"}, {"Legenda", "Druh"}})
        .Figures({kSocial.begin(), kSocial.begin() + 3}, Summed)
        .Columns({{"VymerZaklad", "Vyměřovací základ", Summed}})
        .Figures({kSocial.begin() + 3, kSocial.end()}, Summed)
        .Columns({{"PojSleva", "Sleva", Summed}});
    // Made from the finished rows, so the income moved above is in the right column here as well.
    ReportTable& sums = r.Sums("PojistneSub", t, "CisStred;HsCisNazev");
    sums.Fields("VymerZakladCelkem");
    for (const ReportRow& centre : sums) {
        centre["VymerZakladCelkem"] = centre["VymerZaklad"];
        // Lowered in the centres' totals only: 30000 of premiums with a discount of 1000 gives
        // 29000 here, while the employees' rows keep the full amount.
        centre["PojistneCelkem"] = centre.Number("PojistneCelkem") - centre.Number("PojSleva"); // that is to be paid
    }
    sums.Order("CisStred")
        .Title("Celkem podle středisek")
        .Columns({{"HsCisNazev", "Středisko"}, {"VymerZakladCelkem", "Vyměřovací základ", Summed}, {"Pojistne", "Zaměstnanci", Summed},
            {"PojistneFirma", "Zaměstnavatel", Summed}, {"PojSleva", "Sleva", Summed}, {"PojistneCelkem", "K úhradě", Summed}});
}

// A line belongs to the insurer of its own month: somebody may have changed within the months printed.
static void Pam756Data(TacContainer& r)
{
    // Works over a range of months and gives one row for each person and insurer. Somebody who
    // changed insurers within the range has two rows, each with the bases and premiums of the
    // months that belong to it.
    r.ForPeriod();
    const bool isChosen = r.SelectPersons;
    // Offers only insurers that occur on the chosen employments' sheets in these months. The
    // choice is used below only when isChosen is set.
    r.Choose("Insurers", R"(
            SELECT DISTINCT subId, subPojKod, subNazev FROM vkdMzdList JOIN cisSubject ON subId=vkdCisloZp_subId
            WHERE vkd_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vkd_kdaId+0 IN (#Employments#) ORDER BY subPojKod)",
        {{"subPojKod", "Číslo ZP"}, {"subNazev", "Název ZP"}});
    // The same condition goes into both halves of the query, the bases and the payslip sums. If
    // they differed, premiums would stand beside bases of other sheets.
    r.Let("Sheets", // +0: found by their months, not each employment with all that it has
        "vkd_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vkd_kdaId+0 IN (#Employments#)"
            + QString(isChosen ? " AND vkdCisloZp_subId IN (#Insurers#)" : ""));
    // What makes a row worth printing. With chosen insurers it takes a base, a premium or being
    // counted; otherwise income, days or a benefit will do. Someone with only 31 calendar days is
    // listed in the second case and not in the first.
    r.Let("Listed",
        QString("COALESCE(NULLIF(VymerZaklad,0),NULLIF(PojistneCelkem,0),NULLIF(DoPoctu,0)")
            + (isChosen
                    ? ") IS NOT NULL"
                    : ",NULLIF(ZapocPrijem,0),NULLIF(NezapocPrijem,0),NULLIF(NepojPrijem,0),NULLIF(PojistnePripoj,0),NULLIF(Pripocet,0),"
                      "NULLIF(KdCelk,0),NULLIF(Pocet,0)) IS NOT NULL"));
    r.Let("Income", CodeList("0-5 !550").In());
    r.Let("Sums", SumsOf(kHealth));
    // Amounts are summed over the months, so two months of 30000 give a base of 60000. OdpocetStat
    // and the two flags take the maximum instead: a flag is 1 if it held on any sheet of the
    // group.
    r.Let("Bases",
        SheetValue(R"(SUM(vkdZaklVzp) AS VymerZaklad, SUM(vkdZaklVzpV+vkdZaklVzpA) AS VolnoAbsence, SUM(vkdZaklVzpM) AS DoMinZakladu,
                SUM(vkdPripVzp) AS Pripocet, SUM(vkdOdpStatPouzit) AS OdpocetStatPouzit, MAX(vkdOdpStat) AS OdpocetStat, SUM(vkdKdCelk) AS KdCelk,
                MAX(CASE WHEN vkdDoPoctuZP=1 THEN 1 ELSE 0 END) AS DoPoctu, MAX(CASE WHEN vkdZvVzp=2 THEN 1 ELSE 0 END) AS ZvVZP)"));
    // Without rest days, unpaid days and what isn't a benefit
    r.Let("Benefits", "vpn_mdkodId/10<>697 AND vpn_mdkodId/100<>67 AND vpn_mdkodId NOT IN (6000,6100,6200,6300,6400,6500,6800,6909)");
    // Hlavni picks the sheet that lends its number, centre and kind of work: the highest vkdId
    // marked as main, or the highest of all if none is. Personal data are those of the last month.
    // Benefits are counted for each employment and month before the join, so they can't multiply
    // the sheets and their sums. ISNULL(zp,0) is needed on both sides, as NULL never equals NULL
    // and rows without an insurer would lose their premiums.
    ReportTable& t = r.Query("Pojistne", R"(
            SELECT #Person#, hsCislo AS CisStred, hsCislo+' '+hsNazev AS HsCisNazev, kdoRodCislo AS RodneCislo, M.vkdRodCisZp AS CisloPojistence, kdoDatNar AS DatumNaroz,
              CASE WHEN #PeriodFrom#=#PeriodTo# THEN CONVERT(varchar(4),#PeriodTo#/100) END AS ObdobiRok,
              CASE WHEN #PeriodFrom#=#PeriodTo# THEN CONVERT(varchar(2),#PeriodTo#%100) END AS ObdobiMes,
              subPojKod AS CisloZP, subPojKod+' '+subNazev AS ZpCisNazev, V.*, L.*, M.vkdPpvDruh, M.vkdEsDruh, M.vkdVztahPpd, M.vkdSkupPrac
            FROM (
              SELECT vkd_kdoId+0 AS kdo, vkdCisloZp_subId AS zp, ISNULL(MAX(CASE WHEN vkdHlavni=1 THEN vkdId END),MAX(vkdId)) AS Hlavni, #Bases#, ISNULL(SUM(Davek),0) AS Pocet
              FROM vkdMzdList LEFT JOIN (
                SELECT vpn_kdaId, vpn_obdId, COUNT(*) AS Davek FROM vpnDavkyNP WHERE vpn_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND #Benefits#
                GROUP BY vpn_kdaId, vpn_obdId) D ON vpn_kdaId=vkd_kdaId AND vpn_obdId=vkd_obdId
              WHERE #Sheets# GROUP BY vkd_kdoId+0, vkdCisloZp_subId) V
            JOIN vkdMzdList M ON M.vkdId=Hlavni JOIN acvZamestnanci ON kda_obdId=#PeriodTo# AND kdaId=M.vkd_kdaId LEFT JOIN cisSubject ON subId=zp
            LEFT JOIN (
              SELECT vkd_kdoId AS osoba, ISNULL(vkdCisloZp_subId,0) AS pojistovna, #Sums# FROM vpaVyplPaska JOIN vkdMzdList ON vkd_kdaId=vpa_kdaId AND vkd_obdId=vpa_obdId
              WHERE vpa_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vpaPen<>0 AND #Sheets# GROUP BY vkd_kdoId, ISNULL(vkdCisloZp_subId,0)) L ON osoba=kdo AND pojistovna=ISNULL(zp,0)
            WHERE #Listed#)");
    t.Fields("Legenda:t").FillWithZeros();
    for (const ReportRow& row : t) {
        const int state = row.Int("vkdEsDruh");
        // The marks shared with the social list come first, then N for at least one counted
        // benefit and M for state 21 or 22. An agreement with a benefit reads "DN".
        row["Legenda"] = MarksOfWork(row) + (row.Int("Pocet") > 0 ? "N" : "") + (state == 21 || state == 22 ? "M" : "");
    }
    t.Persons()
        .Group("ZpCisNazev", "CisloZP")
        .Columns({{"CisPrac", "Číslo"}, {"JmenoSlozene", "Jméno zaměstnance"}, {"Legenda", "Druh"}})
        .Figures({kHealth.begin(), kHealth.begin() + 3}, Summed)
        .Columns({{"DoMinZakladu", "Do minimálního základu", Summed}, {"VymerZaklad", "Vyměřovací základ", Summed}})
        .Figures({kHealth.begin() + 3, kHealth.end()}, Summed);
    // Insurers' totals add up the rows above, so they cover just the people whom #Listed# let
    // through.
    r.Sums("PojistneSub", t, "CisloZP;ZpCisNazev")
        .Order("CisloZP")
        .Title("Celkem podle pojišťoven")
        .Columns({{"ZpCisNazev", "Pojišťovna"}, {"VymerZaklad", "Vyměřovací základ", Summed}, {"Pojistne", "Zaměstnanci", Summed},
            {"PojistneFirma", "Zaměstnavatel", Summed}, {"PojistneOprava", "Opraveno ručně", Summed},
            {"PojistneCelkem", "Pojistné celkem", Summed}});
}

// What the employer insures the wages for that the state contributes to
static void Pam757Data(TacContainer& r)
{
    r.ForPeriod();
    // SUM without GROUP BY returns exactly one row, even when no parameter matches, so At(0) has a
    // row to read. The two rates are percentages: a sum of 25 becomes 0.25.
    const double rate = r.Rows("SELECT SUM(parValNum) AS Sazba FROM mzdParams WHERE parId IN (dbo.ParameterRow(28,#Period#),"
                               "dbo.ParameterRow(30,#Period#))")
                            .At(0)
                            .Number("Sazba")
        / 100;
    // Only employments with kdaStatDotace=1 and a base other than zero. The inner join leaves out
    // those without a wage sheet in the month.
    ReportTable& t = r.Query("Podklady", R"(
            SELECT kdaId AS ID, kdaCisPrac, kdoPrijmeni, kdoJmeno, kdoTitul, kdoTitulZa, kdoInternalName, JmenoSlozene, vkdZaklSoz AS ZaklSOZ
            FROM acvZamestnanci JOIN vkdMzdList ON vkd_kdaId=kdaId AND vkd_obdId=kda_obdId WHERE kda_obdId=#Period# AND kdaStatDotace=1 AND vkdZaklSoz<>0)");
    t.Fields("Pojistne Celkem");
    for (const ReportRow& row : t) {
        // Rounding is done for each person before anything is added, so the column's total is a
        // sum of rounded premiums and may differ from the rate applied to the total base.
        const double base = row.Number("ZaklSOZ"), premium = payroll::HorniCelaCast(base * rate);
        row.Set({{"Pojistne", premium}, {"Celkem", base + premium}});
    }
    t.Persons().Columns({{"kdaCisPrac", "Číslo"}, {"JmenoSlozene", "Jméno zaměstnance"}, {"ZaklSOZ", "Hrubá mzda", Summed},
        {"Pojistne", "Pojistné", Summed}, {"Celkem", "Celkem", Summed}});
    // No grouping field is given, unlike the totals by centre and by insurer.
    r.Sums("SubPodkladyFi", t);
}

// Each key lists the report codes that its procedure serves. LetRisks tells pam7552 from its two
// companions by RepCode, so the three can share Pam755Data.
const ReportProcedures kPremiums{{"pam755 pam7551 pam7552", Pam755Data}, {"pam756", Pam756Data}, {"pam757", Pam757Data}};
