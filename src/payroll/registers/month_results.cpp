#include "payroll/registers/month_results.h"
#include <QStringList>

namespace {

struct LineSum {
    const char* name;
    const char* condition; // on the wage code
};
constexpr LineSum kLineSums[] = {
    {"HrubaMzda", "vpa_mdkodId BETWEEN 1000 AND 4999 AND vpa_mdkodId NOT BETWEEN 3100 AND 3109"},
    {"Nemoc", "vpa_mdkodId BETWEEN 3100 AND 3109"},
    {"OstatniPrijmy", "vpa_mdkodId BETWEEN 5000 AND 5999"},
    {"SocPoj", "vpa_mdkodId BETWEEN 7000 AND 7009"},
    {"ZdrPoj", "vpa_mdkodId BETWEEN 7010 AND 7019"},
    {"Dan", "vpa_mdkodId BETWEEN 7100 AND 7109"},
    {"Srazky", "vpa_mdkodId BETWEEN 7300 AND 7899"},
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
    QStringList sums = {"SUM(CASE WHEN vpa_mdkodId=7980 THEN -vpaPen WHEN vpa_mdkodId BETWEEN 7900 AND 7999 THEN vpaPen END) AS KVyplate"};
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
        "K.cisId=saaKateg_cisId WHERE vpa_kdaId=#KDAID# AND vpa_obdId=#OBDOBI# AND vpa_mdkodId BETWEEN 900 AND 8999 AND vpa_mdkodId NOT "
        "BETWEEN 8020 AND 8029 AND (ISNULL(vpaHod,0)<>0 OR ISNULL(vpaDny,0)<>0 OR ISNULL(vpaDnyKd,0)<>0 OR ISNULL(vpaPen,0)<>0) ORDER BY "
        "CASE WHEN mdkodKl_profese=1 AND vpa_mdkodId<8000 THEN 0 ELSE 1 END, CASE WHEN vpa_mdkodId<7000 THEN 0 ELSE 1 END, hsCislo, "
        "saaProfCis, vpa_mdkodId, vpaId");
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
