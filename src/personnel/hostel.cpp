/*
 * Reads the hostel's places and the stays in them, and checks a stay before it is saved.
 * Buildings, rooms and beds share one table, told apart by ubpUroven and linked by
 * ubpParent_ubpId. Who lives there today is decided by kLivesThere in queries and by
 * LivesThereToday for a row in memory, so the two have to agree.
 */
#include "personnel/hostel.h"
#include "core/db.h"

namespace {

// The time is cut off, so the last day still counts as a whole.
constexpr char kLivesThere[] = "CONVERT(DATE, GETDATE()) BETWEEN uboDtOd AND dbo.acfGetNull2Date(uboDtDo, 1)";

}

QString HostelOrganisationsSQL()
{
    // The flag is 1 or null, never 0, as the CASE has no ELSE.
    return QStringLiteral("SELECT subId, subNazev, subZkracNazev, subICO, subDIC, CASE WHEN sub_tsId=0 THEN CONVERT(BIT, 1) END AS "
                          "ZamestVERBOS FROM cisSubject WHERE sub_tsId=0 OR sub_tsId>1000 ORDER BY subZkracNazev");
}

QString HostelBedsSQL()
{
    // L is the bed, P its room and B the building. Sorting goes by the three numbers, because as
    // text 1_10_1 would come before 1_2_1.
    return "SELECT L.ubpId, CONVERT(VARCHAR, B.ubpCislo)+'_'+CONVERT(VARCHAR, P.ubpCislo)+'_'+CONVERT(VARCHAR, L.ubpCislo) AS Luzko, "
           "CONVERT(BIT, CASE WHEN EXISTS (SELECT * FROM VERBOS_ubOsoby WHERE ubo_ubpId=L.ubpId AND "
        + QString(kLivesThere)
        + ") THEN 0 ELSE 1 END) AS Volna FROM VERBOS_ubPokoje L INNER JOIN VERBOS_ubPokoje P ON P.ubpId=L.ubpParent_ubpId INNER JOIN "
          "VERBOS_ubPokoje B ON B.ubpId=P.ubpParent_ubpId WHERE L.ubpUroven=0 ORDER BY B.ubpCislo, P.ubpCislo, L.ubpCislo";
}

QString HostelResidentsSQL()
{
    return "SELECT O.*, CONVERT(BIT, CASE WHEN " + QString(kLivesThere)
        + " THEN 1 ELSE 0 END) AS Aktualni FROM VERBOS_ubOsoby O ORDER BY uboJmeno, uboDtOd";
}

QString HostelRoomsSQL()
{
    // The day is tested in the join: in a WHERE it would drop empty beds, and rooms and buildings
    // with them.
    return "SELECT P.*, uboId, uboJmeno, uboZadost, subNazev AS OrgNazev, CASE ubpUroven WHEN 2 THEN 'B' WHEN 1 THEN 'P' WHEN 0 THEN 'L' "
           "ELSE '?' END AS ZnakC FROM VERBOS_ubPokoje P LEFT JOIN VERBOS_ubOsoby ON ubo_ubpId=ubpId AND "
        + QString(kLivesThere) + " LEFT JOIN cisSubject ON subId=uboOrg_subId ORDER BY ubpCislo, ubpId";
}

bool LivesThereToday(const DataSet& resident)
{
    // Takes the day of the server, as the queries do, so a wrong clock on the user's computer
    // doesn't matter.
    const QDate today = GetDB().GetServerDay().Date(), till = resident.Value("uboDtDo").ToDate();
    const QDate from = resident.Value("uboDtOd").ToDate();
    return from.isValid() && from <= today && (!till.isValid() || today <= till);
}

QString CheckResident(DataSet& resident)
{
    // Has to come first: without a beginning LivesThereToday says no, and the bed would not be
    // checked.
    if (resident.Value("uboDtOd").IsNull()) return QStringLiteral("Položka %1 musí být vyplněna!").arg("Ubytován od");
    const bool isEmployee = GetDB().Exists("cisSubject WHERE subId=@id AND sub_tsId=0", {{"id", resident.Value("uboOrg_subId")}});
    if (isEmployee && resident.Value("uboOsoba_eitId").IsEmpty()) return QStringLiteral("Není vybrán zaměstnanec VERBOS");
    if (!isEmployee)
        for (const char* const field : {"uboOsoba_eitId", "uboCislo"}) resident.SetValue(field, {});
    // Only a stay that covers today is compared with others. Its own row is left out, or a
    // resident saved again would block himself.
    const bool isTaken = LivesThereToday(resident)
        && GetDB().Exists("VERBOS_ubOsoby WHERE ubo_ubpId=@bed AND uboId<>@own AND " + QString(kLivesThere),
            {{"bed", resident.Value("ubo_ubpId")}, {"own", resident.Value("uboId").ToInt()}});
    return isTaken ? QStringLiteral("Ubytovací místo je už obsazené.") : QString();
}
