/*
 * Reads and changes the chart of positions, a tree in pWorkPlaceStruct. Each node refers by
 * wps_e2eID to a pair in EI2EI, a workplace as the parent and a cisStred row as the child, and by
 * wpsParent_wpsID to its superior. The chart holds only places: pairs exist without it, and
 * PairsSQL tells which are not placed yet. Placing and moving expect to change exactly one row and
 * otherwise report that others have changed the data.
 */
#include "personnel/position_chart.h"
#include "base/sql_literals.h"
#include "core/query_rows.h"
#include "core/row_writer.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"

namespace {

// A node and all below it, however deep
constexpr char kBranch[] =
    "WITH Below AS (SELECT wpsID FROM pWorkPlaceStruct WHERE wpsID=@node UNION ALL SELECT S.wpsID FROM pWorkPlaceStruct "
    "S INNER JOIN Below B ON S.wpsParent_wpsID=B.wpsID) ";

}

QString ChartSQL(const Variant& branch)
{
    // wpsPlati needs all three to hold today: the pair, the workplace and the cisStred row. The
    // inner query works them out first, as a SELECT can't use its own aliases.
    QString sql =
        "SELECT W.*, CONVERT(BIT, CASE WHEN e2ePlati=1 AND pwpPlati=1 AND hsPlati=1 THEN 1 ELSE 0 END) AS wpsPlati FROM (SELECT S.*, "
        "pwpId, pwpCode, pwpName, hsId, hsCislo, hsNazev, CASE WHEN CONVERT(DATE, GETDATE()) BETWEEN e2eFrom AND e2eTo THEN 1 ELSE "
        "0 END AS e2ePlati, CASE WHEN CONVERT(DATE, GETDATE()) BETWEEN pwpFrom AND pwpTo THEN 1 ELSE 0 END AS pwpPlati, CASE WHEN "
        "CONVERT(DATE, GETDATE()) BETWEEN hsDatumOd AND hsDatumDo THEN 1 ELSE 0 END AS hsPlati FROM pWorkPlaceStruct S INNER JOIN "
        "EI2EI ON e2eID=wps_e2eID INNER JOIN pWorkPlace ON pwpId=e2eParent_eitID INNER JOIN cisStred ON hsEntityID=e2e_eitID) W";
    if (!branch.IsNull()) {
        QStringList keys;
        // The keys are read beforehand because a WITH can't stand inside a subquery, and the
        // returned text is to remain a plain SELECT.
        for (QueryRows node(kBranch + QStringLiteral("SELECT wpsID FROM Below"), {{"node", branch}}); node.Next();)
            keys.append(GetDB().FormatVariant(node["wpsID"]));
        // A branch that is gone leaves no keys. IN (NULL) then matches nothing, where empty
        // brackets would be a syntax error.
        sql += " WHERE wpsID IN (" + (keys.isEmpty() ? QStringLiteral("NULL") : keys.join(',')) + ')';
    }
    return sql + " ORDER BY pwpCode, hsCislo";
}

QString PairsSQL()
{
    // A pair holds from the latest beginning to the earliest end of its three parts. If the pair
    // lasts all year, the workplace starts on 1 March and the cisStred row ends on 30 September,
    // that is 1 March to 30 September. Parts that never meet give a beginning after the end, so
    // Plati is 0. Unplaced pairs come first.
    return "SELECT R.*, CONVERT(BIT, CASE WHEN CONVERT(DATE, GETDATE()) BETWEEN DtFrom AND DtTo THEN 1 ELSE 0 END) AS Plati FROM (SELECT "
           "e2eID, pwpId, pwpCode, hsCislo, pwpName, hsNazev, saaId, saaProfCis, saaProfNazev, hsId, dbo.acfGetMaxDate(e2eFrom, "
           "dbo.acfGetMaxDate(pwpFrom, hsDatumOd)) AS DtFrom, dbo.acfGetMinDate(e2eTo, dbo.acfGetMinDate(pwpTo, hsDatumDo)) AS DtTo, "
           "CONVERT(BIT, CASE WHEN wpsID IS NULL THEN 1 ELSE 0 END) AS Nezarazeno FROM EI2EI INNER JOIN pWorkPlace ON "
           "pwpId=e2eParent_eitID INNER JOIN cisStred ON hsEntityID=e2e_eitID LEFT JOIN saaProfese ON saaId=pwp_saaId LEFT JOIN "
           "pWorkPlaceStruct ON wps_e2eID=e2eID WHERE e2e_esuID=5312) R ORDER BY Nezarazeno DESC, pwpCode, hsCislo";
}

ChartPeople ReadChartPeople()
{
    ChartPeople people;
    // People belong to a pair through an employment that holds today and has both its workplace
    // and its cisStred row. The rows come by name, so each list is sorted as it fills. A pair
    // without visible people gets no entry.
    for (QueryRows person("SELECT e2eID, kdoInternalName FROM pWorkPlaceStruct INNER JOIN EI2EI ON e2eID=wps_e2eID INNER JOIN cisStred ON "
                          "hsEntityID=e2e_eitID INNER JOIN kdaPracPom ON kda_pwpId=e2eParent_eitID AND kdaHs_hsId=hsId AND CONVERT(DATE, "
                          "GETDATE()) BETWEEN kdaDatVZPV AND dbo.acfGetNull2Date(kdaDatKonPV, 1) INNER JOIN kdOsoba ON kdoId=kda_kdoId "
                          "WHERE 1=1"
             + VisibleEmploymentsCondition() + " ORDER BY kdoInternalName");
         person.Next();)
        people[person.Text("e2eID")].append(person.Text("kdoInternalName"));
    return people;
}

Variant FindPlacedNode(const Variant& pair)
{
    // Null when the pair isn't in the chart.
    return GetDB().Value("SELECT wpsID FROM pWorkPlaceStruct WHERE wps_e2eID=@pair", {{"pair", pair}});
}

QString PlacePair(const Variant& pair, const Variant& superior)
{
    const QString key = CreateGuidID();
    // The top gets level 0. Otherwise the row is made from that of the superior, so a superior at
    // level 2 gives 3, and one deleted meanwhile gives no row at all, which the check below
    // notices.
    const SqlResult placed = superior.IsNull()
        ? GetDB().Run("INSERT INTO pWorkPlaceStruct (wpsID, wps_e2eID, wpsUroven) VALUES (@key, @pair, 0)", {{"key", key}, {"pair", pair}})
        : GetDB().Run("INSERT INTO pWorkPlaceStruct (wpsID, wpsParent_wpsID, wps_e2eID, wpsUroven) SELECT @key, wpsID, @pair, wpsUroven+1 "
                      "FROM pWorkPlaceStruct WHERE wpsID=@superior",
            {{"key", key}, {"pair", pair}, {"superior", superior}});
    if (placed.affected != 1) ThrowChangedByOthers();
    return key;
}

void MoveChartNode(const Variant& node, const Variant& superior)
{
    // The EXISTS keeps a node from being hung below a superior that is gone. Either of the two
    // missing changes no row.
    const SqlResult moved = GetDB().Run("UPDATE pWorkPlaceStruct SET wpsParent_wpsID=@superior WHERE wpsID=@node AND EXISTS (SELECT * FROM "
                                        "pWorkPlaceStruct S WHERE S.wpsID=@superior)",
        {{"node", node}, {"superior", superior}});
    if (moved.affected != 1) ThrowChangedByOthers();
}

void DeleteBranch(const Variant& node)
{
    GetDB().RunInTransaction([&] {
        // Starts with the node and keeps adding rows whose superior is already in Below, so one
        // statement takes the whole branch. The pairs in EI2EI stay, and PairsSQL lists them as
        // unplaced again.
        GetDB().Run(kBranch + QStringLiteral("DELETE FROM pWorkPlaceStruct WHERE wpsID IN (SELECT wpsID FROM Below)"), {{"node", node}});
        return true;
    });
}
