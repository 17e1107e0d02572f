#include "payroll/registers/month_results.h"
#include "payroll/calc/wage_codes.h"

namespace {

namespace codes = payroll::codes;

struct LineSum {
    const char* name;
    QString condition;
};
QString IsIn(const codes::Range& range) { return range.In("vpa_mdkodId"); }
const std::vector<LineSum> kLineSums = {
    {"HrubaMzda", IsIn(codes::kWageLines) + " AND NOT " + IsIn(codes::kSickPay)},
    {"Nemoc", IsIn(codes::kSickPay)},
    {"OstatniPrijmy", IsIn(codes::kOtherIncome)},
    {"SocPoj", IsIn(codes::kSocialInsurances)},
    {"ZdrPoj", IsIn(codes::kHealthInsurances)},
    {"Dan", IsIn(codes::kTaxes)},
    {"Srazky", IsIn(codes::kDeductions)},
};

constexpr const char* kOnlyWhenNotZero[][2] = {{"vkdZaklSraz3", "ZaklSrDPP"}, {"vkdZaklSraz4", "ZaklSrPaus"}, {"vkdZaklSraz5", "ZaklSrOst"},
    {"vkdZaklSraz6", "ZaklSrNerez"}, {"vkdPripPojDan", "vkdPripPojDan"}, {"vkdPripPojDanSr", "vkdPripPojDanSr"}};

QString Sum(const QStringList& columns) { return "(ISNULL(" + columns.join(",0)+ISNULL(") + ",0))"; }

}

QString WageSheetSQL()
{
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
    QStringList sums = {QStringLiteral("SUM(CASE WHEN vpa_mdkodId=%1 THEN -vpaPen WHEN %2 THEN vpaPen END) AS KVyplate")
                            .arg(codes::kRoundingCarried)
                            .arg(IsIn(codes::kPayOuts))};
    for (const LineSum& sum : kLineSums) {
        columns.append(sum.name);
        sums.append(QStringLiteral("SUM(CASE WHEN %1 THEN vpaPen END) AS %2").arg(sum.condition, sum.name));
    }
    return "SELECT " + columns.join(", ") + " FROM vkdMzdList LEFT JOIN (SELECT vpa_kdaId, " + sums.join(", ")
        + " FROM vpaVyplPaska WHERE vpa_kdaId=#KDAID# AND vpa_obdId=#OBDOBI# GROUP BY vpa_kdaId) P ON vpa_kdaId=vkd_kdaId WHERE "
          "vkd_kdaId=#KDAID# AND vkd_obdId=#OBDOBI#";
}

QString PayslipLinesSQL()
{
    return QStringLiteral(
        "SELECT P.*, mdkodKod, mdkodNazev, mdkodTyp, mdkodTrid, kdsDoklad, hsCislo, hsNazev, saaProfCis, saaProfNazev, K.cisKod AS "
        "KategKod, K.cisPopis AS Kategorie, CASE WHEN mdkodKl_profese=1 THEN saaProfCis END AS CisloProf, CASE WHEN mdkodKl_profese=1 THEN "
        "saaProfNazev END AS NazevProf, CASE WHEN mdkodKl_profese=1 THEN CONVERT(VARCHAR, saaProfCis)+' '+saaProfNazev END AS CelaProf, "
        "mdkodKod+' '+mdkodNazev AS KodNazev, hsCislo+' '+hsNazev AS CeleHS, dbo.acfGetObdText(vpa_obdId, 'RRRR/MM') AS Obdobi FROM "
        "vpaVyplPaska P LEFT JOIN mdkodZVP ON mdkodId=vpa_mdkodId LEFT JOIN zkdSrazky ON kds_obdId=vpa_obdId AND kdsId=vpa_kdsId LEFT JOIN "
        "cisStred ON hsId=vpa_hsId LEFT JOIN zsaaProfese ON saa_obdId=vpa_obdId AND saaId=vpa_saaId LEFT JOIN cisCisel K ON "
        "K.cisId=saaKateg_cisId WHERE vpa_kdaId=#KDAID# AND vpa_obdId=#OBDOBI# AND %1 AND NOT %2 AND (ISNULL(vpaHod,0)<>0 OR "
        "ISNULL(vpaDny,0)<>0 OR ISNULL(vpaDnyKd,0)<>0 OR ISNULL(vpaPen,0)<>0) ORDER BY "
        "CASE WHEN mdkodKl_profese=1 AND vpa_mdkodId<%3 THEN 0 ELSE 1 END, CASE WHEN vpa_mdkodId<%4 THEN 0 ELSE 1 END, hsCislo, "
        "saaProfCis, vpa_mdkodId, vpaId")
        .arg(IsIn(codes::kPayslip), IsIn(codes::kHiddenAdditions))
        .arg(codes::kFirstAddition)
        .arg(codes::kFirstDeduction);
}

// The employer pays working days, the administration calendar days.
QString BenefitRowsSQL()
{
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
    return QStringLiteral("SELECT t.*, LOWER(zprUloha) AS Text, dbo.acfGetObdText(zpr_obdId, 'RRRR/MM') AS Obdobi FROM infProtokol t WHERE "
                          "zprUloha IN ('KONTROLA','DOPLATEK') AND zpr_kdaId=#KDAID# AND zpr_obdId=#OBDOBI# ORDER BY Text DESC, zprId");
}
