#include "plants/plant_pay_items.h"
#include "core/db.h"
#include "payroll/calc/wage_codes.h"

namespace codes = payroll::codes;

namespace {

constexpr char kItems[] = R"(
SELECT vpaId, dbo.acfGetObdText(vpa_obdId, 'RRRR/MM') AS Obdobi, gzzCislo, gzzNazev, vkdCisPrac, kdoInternalName, vkdDatVZPV, vkdDatKonPV,
  K.cisPopis AS DruhPPV, D.cisPopis AS DobaPPV, S.cisPopis AS SkupPrac, C.cisPopis AS Kateg, mdkodKod, mdkodKod+' '+mdkodNazev AS KodNazev,
  vpaHod, vpaDny, vpaDnyKd, vpaPen, vpaPenRuc, vpaDluh, CASE WHEN vpaDluh>vpaPen THEN ROUND(vpaDluh-vpaPen,2) ELSE 0 END AS DluhPo
FROM GvpaVyplPaska INNER JOIN GSeznamZZ ON gzzId=vpa_gzzId LEFT JOIN mdkodZVP ON mdkodId=vpa_mdkodId
LEFT JOIN GvkdMzdList ON vkd_obdId=vpa_obdId AND vkd_gzzId=vpa_gzzId AND vkd_kdaId=vpa_kdaId
LEFT JOIN cisCisel K ON K.cis_tcId=140 AND K.cisNumKod=vkdPPVDruh LEFT JOIN cisCisel D ON D.cis_tcId=150 AND D.cisNumKod=vkdPPVDoba
LEFT JOIN cisCisel S ON S.cis_tcId=160 AND S.cisNumKod=vkdSkupPrac LEFT JOIN cisCisel C ON C.cis_tcId=100 AND C.cisNumKod=vpaKategorie
WHERE )";

constexpr char kEmploymentKey[] = "CONVERT(varchar(20),%1_gzzId)+'_'+CONVERT(varchar(20),%1_kdaId)";

QString OfChosen(const PayItemChoice& choice)
{
    const auto orNone = [](const QString& keys) { return keys.isEmpty() ? QStringLiteral("0") : keys; };
    return QStringLiteral("vpa_obdId IN (%1) AND vpa_mdkodId IN (%2)").arg(orNone(choice.periods), orNone(choice.codes));
}

}

QString PlantItemsSQL(const PayItemChoice& choice)
{
    QStringList employments;
    for (const QString& employment : choice.employments.split(',', Qt::SkipEmptyParts))
        employments.append(GetDB().FormatString(employment));
    const QString ofChosen =
        employments.isEmpty() ? QString() : " AND " + QString(kEmploymentKey).arg("vpa") + " IN (" + employments.join(',') + ')';
    return QString::fromUtf8(kItems) + OfChosen(choice) + ofChosen
        + " ORDER BY gzzCislo, kdoInternalName, vkdCisPrac, vpa_obdId, vpa_mdkodId, vpaId";
}

QString PlantEmploymentsSQL(const PayItemChoice& choice)
{
    return QStringLiteral(
        "SELECT %1 AS Id, vkdCisPrac AS Cislo, kdoInternalName, gzzCislo AS hsCislo, gzzNazev AS hsNazev FROM GvkdMzdList INNER JOIN "
        "GSeznamZZ ON gzzId=vkd_gzzId WHERE vkd_obdId=%2 AND EXISTS (SELECT * FROM GvpaVyplPaska WHERE vpa_gzzId=vkd_gzzId AND "
        "vpa_kdaId=vkd_kdaId AND %3) ORDER BY gzzCislo, kdoInternalName, vkdCisPrac")
        .arg(QString(kEmploymentKey).arg("vkd"), choice.periods.section(',', 0, 0), OfChosen(choice));
}

bool HaveDebts(const QString& chosen)
{
    QStringList asked; // the kinds of basic wage are entered as one
    for (const QString& code : chosen.split(',', Qt::SkipEmptyParts))
        asked.append(QString::number(codes::kBasicWages.Has(code.toInt()) ? codes::kBasicWage : code.toInt()));
    return !asked.isEmpty() && GetDB().Exists("mdkodZVP WHERE mdkodKl_dluh=1 AND mdkodId IN (" + asked.join(',') + ')');
}
