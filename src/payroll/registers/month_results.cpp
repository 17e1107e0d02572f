/*
 * Builds the SQL texts that show a paid month; none of them is run here. Keys and periods stay in
 * the texts as macros between # signs, to be replaced before a query opens. The wage sheet and its
 * history come from one builder, which joins sheets with sums of their payslip lines. The list of
 * paid months shares its columns with the condition that narrows it, so a filter on the list can
 * be used in both; ChoosePaidMonths sets its macros and renews one at each activation.
 */
#include "payroll/registers/month_results.h"
#include "core/ds.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/visible_people.h"

namespace {

namespace codes = payroll::codes;

struct LineSum {
    const char* name;
    QString condition;
    const char* column = "vpaPen";
};
// A name serves twice, as the alias of the sum in the inner query and as a column of the outer
// one, so it must differ from the columns of vkdMzdList.
const std::vector<LineSum> kLineSums = {
    {"HrubaMzda", CodeList("1-4 !310").In()},
    {"Nemoc", codes::kSickPay.In()},
    {"OstatniPrijmy", codes::kOtherIncome.In()},
    {"SocPoj", codes::kSocialInsurances.In()},
    {"ZdrPoj", codes::kHealthInsurances.In()},
    {"Dan", codes::kTaxes.In()},
    {"Srazky", codes::kDeductions.In()},
    {"Odmeny", CodeList("140 141").In()},
    {"DovDny", CodeList("3000 3500").In(), "vpaDny"},
    {"DovHod", CodeList("3000 3500").In(), "vpaHod"},
    {"NemDny", codes::kSickPay.In(), "vpaDny"},
};

constexpr const char* kOnlyWhenNotZero[][2] = {{"vkdZaklSraz3", "ZaklSrDPP"}, {"vkdZaklSraz4", "ZaklSrPaus"}, {"vkdZaklSraz5", "ZaklSrOst"},
    {"vkdZaklSraz6", "ZaklSrNerez"}, {"vkdPripPojDan", "vkdPripPojDan"}, {"vkdPripPojDanSr", "vkdPripPojDanSr"}};

// Two columns a and b give (ISNULL(a,0)+ISNULL(b,0)): one null doesn't make the whole sum null,
// and the outer brackets let CistaMzda subtract a sum as a whole.
QString Sum(const QStringList& columns) { return "(ISNULL(" + columns.join(",0)+ISNULL(") + ",0))"; }

// `lines` and `sheets` say which months: conditions on vpaVyplPaska and vkdMzdList.
QString WageSheetsSQL(const QString& lines, const QString& sheets)
{
    // At most one of vkdPlat and vkdTarif is filled: the second when the first is null or zero.
    QStringList columns = {"CASE WHEN vkdPlat>0 THEN vkdPlat END AS vkdPlat", "CASE WHEN ISNULL(vkdPlat,0)=0 THEN vkdTarif END AS vkdTarif",
        "vkdDovNevyb", "vkdDovNevybPd", "CASE WHEN vkd_obdId>202100 THEN vkdDovNevyb END AS DovNevybHod", "vkdNormoHodSkut", "vkdHodOdprac",
        "vkdPdOdprac", "vkdFlexiFond",
        Sum({"vkdPenZdanTab", "vkdPenZdanZal", "vkdPenZdanSr3", "vkdPenZdanSr4", "vkdPenZdanSr5", "vkdPenZdanSr6"}) + " AS PenZdan",
        "vkdPenNezdan", "vkdZaklSoz", "vkdZaklVzp", "vkdZakladEx", "vkdZaklTab", "vkdZaklSraz",
        Sum({"vkdPrijDanTab", "vkdPrijDanZal", "vkdPrijDanSraz"}) + '-'
            + Sum({"vkdPojistne", "vkdPojistneSr", "vkdDanTab", "vkdDanZal", "vkdDanSolid", "vkdDanSleva", "vkdDanSlevaDeti", "vkdDanBonus",
                "vkdDanSraz"})
            + " AS CistaMzda",
        "ISNULL(KVyplate,0) AS KVyplate"};
    for (const auto& [column, name] : kOnlyWhenNotZero) columns.append(QStringLiteral("NULLIF(%1,0) AS %2").arg(column, name));
    // The carried rounding is tested first and counts with the opposite sign, even if the pay-outs
    // should include its code: pay-outs of 20000 and a rounding line of 0.40 give 19999.60.
    QStringList sums = {QStringLiteral("SUM(CASE WHEN vpa_mdkodId=%1 THEN -vpaPen WHEN %2 THEN vpaPen END) AS KVyplate")
                            .arg(codes::kRoundingCarried)
                            .arg(codes::kPayOuts.In())};
    for (const LineSum& sum : kLineSums) {
        columns.append(sum.name);
        sums.append(QStringLiteral("SUM(CASE WHEN %1 THEN %2 END) AS %3").arg(sum.condition, sum.column, sum.name));
    }
    // Lines are summed before the join, so their number doesn't multiply a sheet. A sheet without
    // lines stays, with null sums and a KVyplate of 0.
    return "SELECT vkd_obdId, " + columns.join(", ") + " FROM vkdMzdList LEFT JOIN (SELECT vpa_kdaId, vpa_obdId, " + sums.join(", ")
        + " FROM vpaVyplPaska WHERE " + lines + " GROUP BY vpa_kdaId, vpa_obdId) P ON vpa_kdaId=vkd_kdaId AND vpa_obdId=vkd_obdId WHERE "
        + sheets;
}

}

QString WageSheetSQL() { return WageSheetsSQL("vpa_kdaId=#KDAID# AND vpa_obdId=#OBDOBI#", "vkd_kdaId=#KDAID# AND vkd_obdId=#OBDOBI#"); }

QString WageHistorySQL()
{
    // The order can travel with the condition on the sheets because that ends the statement. The
    // lines need no month here: the join gives each sheet the sums of its own.
    return WageSheetsSQL("vpa_kdaId=#KDAID#",
        "vkd_kdaId IN (SELECT kdaId FROM kdaPracPom WHERE kdaId=#KDAID#" + VisibleEmploymentsCondition() + ") ORDER BY vkd_obdId DESC");
}

QString PayslipLinesSQL()
{
    // Tables joined by vpa_obdId as well give deductions and professions as they were in that
    // month; codes and cost centres have no period in their joins. A line whose hours, both kinds
    // of days and amount are all null or zero is left out. Lines by profession below the first
    // addition come first, then the others below the first deduction, then the rest.
    return QStringLiteral(
        "SELECT P.*, mdkodKod, mdkodNazev, mdkodTyp, mdkodTrid, mdkodKl_profese, kdsDoklad, hsCislo, hsNazev, saaProfCis, saaProfNazev, "
        "K.cisKod AS "
        "KategKod, K.cisPopis AS Kategorie, CASE WHEN mdkodKl_profese=1 THEN saaProfCis END AS CisloProf, CASE WHEN mdkodKl_profese=1 THEN "
        "saaProfNazev END AS NazevProf, CASE WHEN mdkodKl_profese=1 THEN CONVERT(VARCHAR, saaProfCis)+' '+saaProfNazev END AS CelaProf, "
        "mdkodKod+' '+mdkodNazev AS KodNazev, hsCislo+' '+hsNazev AS CeleHS, dbo.acfGetObdText(vpa_obdId, 'RRRR/MM') AS Obdobi FROM "
        "vpaVyplPaska P LEFT JOIN mdkodZVP ON mdkodId=vpa_mdkodId LEFT JOIN zkdSrazky ON kds_obdId=vpa_obdId AND kdsId=vpa_kdsId LEFT JOIN "
        "cisStred ON hsId=vpa_hsId LEFT JOIN zsaaProfese ON saa_obdId=vpa_obdId AND saaId=vpa_saaId LEFT JOIN cisCisel K ON "
        "K.cisId=saaKateg_cisId WHERE vpa_kdaId=#KDAID# AND vpa_obdId=#OBDOBI# AND %1 AND NOT %2 AND (ISNULL(vpaHod,0)<>0 OR "
        "ISNULL(vpaDny,0)<>0 OR ISNULL(vpaDnyKd,0)<>0 OR ISNULL(vpaPen,0)<>0) ORDER BY "
        "CASE WHEN mdkodKl_profese=1 AND vpa_mdkodId<%3 THEN 0 ELSE 1 END, CASE WHEN vpa_mdkodId<%4 THEN 0 ELSE 1 END, hsCislo, "
        "saaProfCis, vpa_mdkodId, vpaId")
        .arg(codes::kMonthsResults.In(), codes::kHiddenAdditions.In())
        .arg(codes::kFirstAddition)
        .arg(codes::kFirstDeduction);
}

// The employer pays working days, the administration calendar days.
QString BenefitRowsSQL()
{
    // Working days win when there are some: vpnPdNd 10 with vpnKdND 14 shows 10, while a null or
    // zero vpnPdNd shows 14. Each amount has its own ISNULL, as one null would empty the total.
    return QStringLiteral(
        "SELECT N.*, mdkodKod, mdkodNazev, mdkodKl_typND, CASE WHEN vpnPdNd>0 THEN vpnPdNd ELSE vpnKdND END AS DnyND, CASE WHEN vpnPdVd>0 "
        "THEN vpnPdVd ELSE vpnKdVD END AS DnyVD, vpnKdNepl AS DnyNepl, ISNULL(vpnPenND,0)+ISNULL(vpnPenNahrNd,0) AS PenND, "
        "ISNULL(vpnPenVD,0)+ISNULL(vpnPenNahrVd,0) AS PenVD, "
        "ISNULL(vpnPenND,0)+ISNULL(vpnPenNahrNd,0)+ISNULL(vpnPenVD,0)+ISNULL(vpnPenNahrVd,0) AS PenCelk, CASE WHEN vpnCisDokOpr>0 "
        "THEN CONVERT(VARCHAR, vpnCisDokOpr) ELSE vpnCisRozhod END AS DoklCsszOpr, CONVERT(BIT, CASE WHEN vpnZV>4 THEN 1 ELSE 0 END) AS "
        "Predano, dbo.acfGetObdText(vpn_obdId, 'RRRR/MM') AS Obdobi FROM vpnDavkyNP N LEFT JOIN mdkodZVP ON mdkodId=vpn_mdkodId WHERE "
        "vpn_kdaId=#KDAID# AND vpn_obdId=#OBDOBI# ORDER BY vpnCisDokl, vpnId");
}

QString CalculationLogSQL()
{
    // Descending order puts kontrola above doplatek.
    return QStringLiteral("SELECT t.*, LOWER(zprUloha) AS Text, dbo.acfGetObdText(zpr_obdId, 'RRRR/MM') AS Obdobi FROM infProtokol t WHERE "
                          "zprUloha IN ('KONTROLA','DOPLATEK') AND zpr_kdaId=#KDAID# AND zpr_obdId=#OBDOBI# ORDER BY Text DESC, zprId");
}

QString MonthInputsSQL(bool isCurrentPeriod)
{
    // Rows of the current table are merely stamped with #OBDOBI#, so that the joins below suit
    // both sources. With a true flag the macro must therefore be the current period: another one
    // would label today's rows with a wrong month.
    const QString rows = isCurrentPeriod ? "(SELECT t.*, #OBDOBI# AS mda_obdId FROM mdaMesData t)" : "zmdaMesData";
    return "SELECT mda.*, hsCislo, hsNazev, saaProfCis, saaProfNazev, mdkodKod, mdkodNazev FROM " + rows
        + " mda LEFT JOIN cisStred ON mda_hsId=hsId LEFT JOIN zsaaProfese ON mda_saaId=saaId AND mda_obdId=saa_obdId LEFT JOIN mdkodZVP ON "
          "mda_mdkodId=mdkodId WHERE mda_kdaId=#KDAID# AND mda_obdId=#OBDOBI# ORDER BY mda_mdkodId, mdaOd, mdaId";
}

namespace {

// PaidMonth is one key for the employment and its month: 123 in 202405 gives 123202405. BIGINT is
// needed because an INT would overflow from kdaId 2148 on.
constexpr char kMonth[] =
    R"(kdaId, kda_obdId, CONVERT(BIGINT, kdaId)*1000000+kda_obdId AS PaidMonth, kdaPrimarniPP, kdaCisPrac, kdoInternalName,
    kdoOsobExM, kdaPrumerPPU, kdaPrumerNP, kdaPrumerOCR,
    kdaPPVDruh_cisId, ppv.cisPopis AS DruhPPV, kdaDatVZPV, kdaDatKonPV, pwpCode, pwpName, pwpCode+' '+pwpName AS pwpCodeName,
    hsCislo, hsNazev, hsCislo+' '+hsNazev AS hsCisloNazev, saaProfCis, saaProfNazev,
    CONVERT(VARCHAR, saaProfCis)+' '+saaProfNazev AS saaCisloNazev, kdaZakazka, kdaVS,
    kdoZvSoz_cisId, soz.cisPopis AS SOZ, drc.cisKod AS KodVC, drc.cisPopis AS DruhVC, kdaZMR, kdoZvVzp_cisId, vzp.cisPopis AS VZP,
    subPojKod, subNazev, CONVERT(VARCHAR, subPojKod)+' '+subNazev AS subPojKodNazev,
    kdoVztahPPD_cisId, dan.cisPopis AS DAN, kdoDanRez_czemkod,
    CASE WHEN vkdKlOdpInvP=1 THEN 'Rozšířená' WHEN vkdKlOdpInvC=1 THEN 'Základní' END AS SlevaInv,
    CASE WHEN vkdKlOdpInvT=1 THEN CONVERT(BIT, 1) END AS SlevaZTPP, CASE WHEN vkdKlOdpZakl=1 THEN CONVERT(BIT, 1) END AS SlevaPopl,
    CASE WHEN vkdKlOdpZaci=1 THEN CONVERT(BIT, 1) END AS SlevaZaci)";
constexpr char kMonthTables[] = R"(
LEFT JOIN cisCisel ppv ON ppv.cisId=kdaPPVDruh_cisId
LEFT JOIN cisCisel drc ON drc.cisId=kdaDruhCinSOZ_cisId
LEFT JOIN pWorkPlace ON pwpId=kda_pwpId
LEFT JOIN cisStred ON hsId=kdaHs_hsId
LEFT JOIN zsaaProfese ON saa_obdId=kda_obdId AND saaId=kda_saaId
LEFT JOIN zkdOsoba ON kdo_obdId=kda_obdId AND kdoId=kda_kdoId
LEFT JOIN cisCisel dan ON dan.cisId=kdoVztahPPD_cisId
LEFT JOIN cisCisel soz ON soz.cisId=kdoZvSoz_cisId
LEFT JOIN cisCisel vzp ON vzp.cisId=kdoZvVzp_cisId
LEFT JOIN cisSubject ON subId=kdoCisloZp_subId
LEFT JOIN vkdMzdList ON vkd_obdId=kda_obdId AND vkd_kdaId=kdaId
WHERE )";

// Whoever has a month that the filter lets through is known at once: looking up everybody's months one by one takes long.
QString OfWhoPasses(const QString& filter, const QString& periods)
{
    // The inner query offers the columns of PaidMonthsSQL, NameNow included, so the filter's names
    // are found here too. It chooses employments, not months: whoever has one passing month of
    // three keeps all three as far as this condition goes.
    return " AND vpa_kdaId IN (SELECT kdaId FROM (SELECT " + QString(kMonth)
        + ", (SELECT O.kdoInternalName FROM kdOsoba O WHERE O.kdoId=kda_kdoId) AS NameNow FROM zkdaPracPom" + kMonthTables
        + "kda_obdId IN (" + periods + ")) InterParse WHERE " + filter + ')';
}

}

// They are found in the order in which they are shown, by today's names: whoever opens sixty months waits for the first rows alone. +0
// keeps the engine from beginning with the employments and sorting all of them.
QString PaidMonthsSQL()
{
    // The inner query renames kdaId to vpa_kdaId because the conditions put in for #VYBER_KDAID#
    // use that name. They continue an ON clause, so they have to begin with AND or be empty.
    return "/*INCLOAD*/SELECT NameNow, " + QString(kMonth)
        + " FROM (SELECT kdaId AS vpa_kdaId, kdoInternalName AS NameNow FROM kdOsoba INNER JOIN kdaPracPom ON kda_kdoId=kdoId+0 WHERE 1=1"
        + VisibleEmploymentsCondition() + ") E INNER JOIN zkdaPracPom ON kdaId=vpa_kdaId AND kda_obdId IN (#OBDOBI#) #VYBER_KDAID#"
        + kMonthTables + "EXISTS (SELECT * FROM vpaVyplPaska P WHERE P.vpa_obdId=kda_obdId AND P.vpa_kdaId=kdaId AND "
        + codes::kMonthsResults.In() + ") ORDER BY NameNow, kdaCisPrac, kda_obdId DESC";
}

void ChoosePaidMonths(IfwDEO& months, const QString& periods, const QString& employments)
{
    months.SetMacro("OBDOBI", periods);
    const QString chosen = employments.isEmpty() ? QString() : "AND vpa_kdaId IN (" + employments + ')';
    // The filter and the periods are read at activation, so later changes of either count, while
    // the employments are fixed now. The handler refers to the data set itself, which must stay
    // where it is in memory.
    months.OnActivate = [&months, chosen](DataSet&) {
        const QString filter = months.GetSQLIntf().GetCondition();
        const bool narrows = !filter.isEmpty() && !filter.contains('#'); // macros within a macro stay as they are
        months.SetMacro("VYBER_KDAID", narrows ? chosen + OfWhoPasses(filter, months.GetMacro("OBDOBI")) : chosen);
    };
}

QString PaidEmploymentsSQL()
{
    // Each employment is shown as in the last of the chosen months that has lines: with 202401 to
    // 202403 chosen and lines in the first two, name and cost centre are those of 202402. Without
    // the test for null, lines of no employment would form an empty row.
    return R"(SELECT kdaId AS Id, kdaCisPrac AS Cislo, kdoInternalName, hsCislo, hsNazev, hsCislo+' '+hsNazev AS hsCisloNazev,
    kdaZakazka, kdaPozn
FROM (SELECT vpa_kdaId, MAX(vpa_obdId) AS vpa_obdId FROM vpaVyplPaska WHERE )"
        + codes::kMonthsResults.In() + " AND vpa_kdaId IS NOT NULL AND vpa_obdId IN (#OBDOBI#)" + OfVisibleEmployments("vpa_kdaId")
        + R"( GROUP BY vpa_kdaId) vpa
LEFT JOIN zkdaPracPom ON kda_obdId=vpa_obdId AND kdaId=vpa_kdaId
LEFT JOIN zkdOsoba ON kdo_obdId=kda_obdId AND kdoId=kda_kdoId
LEFT JOIN cisStred ON hsId=kdaHs_hsId
ORDER BY kdoInternalName, Cislo)";
}
