#include "personnel/workplaces.h"
#include "core/query_rows.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"
#include <QStringList>

QString WorkplaceHeadsSQL()
{
    return QStringLiteral(
        "SELECT kdoId, kdoInternalName, kdaId, kdaVedouci, kdaCisPrac, kdoInternalName+ISNULL(' ('+pwpName+' )','') AS "
        "JmenoPozice, CASE WHEN 1=1%2 THEN 1 ELSE 0 END AS isOffered FROM kdOsoba LEFT JOIN kdaPracPom ON kda_kdoId=kdoId AND "
        "dbo.acfPlati4Obdobi(kdaDatVZPV, kdaDatKonPV, %1)=1 LEFT JOIN pWorkPlace ON pwpId=kda_pwpId WHERE 1=1%2 OR kdoId IN (SELECT "
        "posVedouci_kdoId FROM pOrgStructure UNION ALL SELECT posZastupce_kdoId FROM pOrgStructure) ORDER BY kdoInternalName")
        .arg(QString::number(ShdGlob().CurrentPeriod().obdId), VisiblePersonsCondition());
}

QString WorkplaceTreeSQL()
{
    const QString holds = "CONVERT(DATE, GETDATE()) BETWEEN posFrom AND posTo";
    return "SELECT 0 AS Typ, posId, posParent_posId, posCode, posName, CONVERT(BIT, 0) AS Vedouci FROM pOrgStructure WHERE " + holds
        + " UNION ALL SELECT 1, kdaEntityID, kda_posId, NULL, kdoInternalName, CONVERT(BIT, CASE WHEN posVedouci_kdoId=kdoId THEN 1 ELSE 0 "
          "END) FROM kdaPracPom INNER JOIN kdOsoba ON kdoId=kda_kdoId INNER JOIN pOrgStructure ON posId=kda_posId AND "
        + holds + " WHERE CONVERT(DATE, GETDATE()) BETWEEN kdaDatVZPV AND dbo.acfGetNull2Date(kdaDatKonPV, 1)"
        + VisibleEmploymentsCondition() + " ORDER BY Typ, posName";
}

QString NotBelowCondition(const Variant& workplace)
{
    QStringList below;
    for (QueryRows one("WITH Below AS (SELECT posId FROM pOrgStructure WHERE posId=@id UNION ALL SELECT S.posId FROM pOrgStructure S INNER "
                       "JOIN Below B ON S.posParent_posId=B.posId) SELECT posId FROM Below",
             {{"id", workplace}});
         one.Next();)
        below.append(GetDB().FormatVariant(one["posId"]));
    return below.isEmpty() ? QString() : "posId NOT IN (" + below.join(',') + ')';
}
