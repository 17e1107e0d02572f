#include "admin/tools/report_assignment.h"
#include "core/app.h"
#include "core/query_rows.h"

namespace {

constexpr char kAssignable[] = "sesValid<>0 AND ses_skId<>50"; // those of all plants together can't be
constexpr char kReports[] = "sesSestavy INNER JOIN Reports ON repReportName=ses_repId LEFT JOIN sesSkupiny ON skId=ses_skId";

QString Literal(const QString& text) { return GetDB().FormatString(text); }

QString Literals(const QStringList& texts)
{
    QStringList literals{"NULL"}; // no list may be empty
    for (const QString& text : texts) literals.append(Literal(text));
    return literals.join(',');
}

// With Pravo: 1 for those who may open the list of reports at all. Read here, or the queries round it would ask for the rights of each row.
QString VisibleUsers()
{
    QStringList visible, allowed;
    for (QueryRows user("SELECT ID,dbo.acfUser2Action(ID,'actSeznamSestav') AS mayList FROM dbo.VisibleUsers(@user)",
             {{"user", GetApp().GetUserID()}});
         user.Next();)
        (user["mayList"].IsNull() ? visible : allowed).append(user.Text("ID"));
    return QStringLiteral("(SELECT usgID,usgName,CASE WHEN usgID IN (%1) THEN 1 END AS Pravo FROM _UsersGroups WHERE ISNULL(usgSystem,0)=0 "
                          "AND usgID IN (%2)) U")
        .arg(Literals(allowed), Literals(visible + allowed));
}

}

QString AssignmentTreeSQL(AssignedBy by)
{
    const bool isByReport = by == AssignedBy::Report;
    const QString users = VisibleUsers();
    const QString tops = isByReport
        ? QStringLiteral(
            "SELECT ses_repId AS srp_repId,CAST(NULL AS char(32)) AS srp_usgId,CAST(NULL AS varchar(128)) AS Parent,ses_repId AS "
            "Klic,1 AS Uroven,CASE WHEN ses_skId<>50 THEN 1 END AS Pravo,ses_repId AS Cislo,DocName AS Nazev,sesObdobiText AS "
            "Obdobi,sesObdobiOd,sesObdobiDo,skNazev AS Skup,CAST(NULL AS bit) AS Vyber FROM %1 WHERE %2 OR sesValid<>0 AND "
            "ses_repId IN (SELECT srp_repId FROM sesRepPrava)")
              .arg(QLatin1StringView(kReports), QLatin1StringView(kAssignable))
        : "SELECT CAST(NULL AS varchar(128)) AS srp_repId,usgID AS srp_usgId,CAST(NULL AS char(32)) AS Parent,usgID AS Klic,1 AS "
          "Uroven,Pravo,usgName AS Cislo,CAST(NULL AS varchar(255)) AS Nazev,CAST(NULL AS varchar(50)) AS Obdobi,CAST(NULL AS int) AS "
          "sesObdobiOd,CAST(NULL AS int) AS sesObdobiDo,CAST(NULL AS varchar(100)) AS Skup,CAST(NULL AS bit) AS Vyber FROM "
            + users + " WHERE Pravo=1 OR usgID IN (SELECT srp_usgId FROM sesRepPrava)";
    const QString children = isByReport
        ? QStringLiteral("srp_repId,srp_repId+' '+srp_usgId,0,Pravo,usgName,NULL,NULL,NULL,NULL,NULL,srpVyber")
        : QStringLiteral(
            "srp_usgId,srp_repId+' '+srp_usgId,0,CASE WHEN ses_skId<>50 THEN 1 END,srp_repId,RepNazev,sesObdobiText,sesObdobiOd,"
            "sesObdobiDo,skNazev,srpVyber");
    return tops + " UNION ALL SELECT srp_repId,srp_usgId," + children + " FROM sesRepPrava INNER JOIN " + users
        + " ON usgID=srp_usgId INNER JOIN " + QLatin1StringView(kReports)
        + " ON ses_repId=srp_repId WHERE sesValid<>0 ORDER BY Uroven DESC,Cislo";
}

void DeleteOrphanAssignments()
{
    GetDB().Run(
        "DELETE FROM sesRepPrava WHERE srp_usgId NOT IN (SELECT usgID FROM _UsersGroups) OR srp_repId NOT IN (SELECT ses_repId FROM "
        "sesSestavy)");
}

QString OfferedForAssignmentSQL(AssignedBy by, const QString& key)
{
    if (by == AssignedBy::User)
        return QStringLiteral(
            "SELECT ses_repId AS Id,ses_repId+' '+ISNULL(RepNazev,'') AS Text FROM %1 WHERE %2 AND ses_repId NOT IN (SELECT "
            "srp_repId FROM sesRepPrava WHERE srp_usgId=%3) AND %3 IN (SELECT usgID FROM %4 WHERE Pravo=1)")
            .arg(QLatin1StringView(kReports), QLatin1StringView(kAssignable), Literal(key), VisibleUsers());
    return QStringLiteral(
        "SELECT usgID AS Id,usgName AS Text FROM %1 WHERE Pravo=1 AND usgID NOT IN (SELECT srp_usgId FROM sesRepPrava WHERE "
        "srp_repId=%2) AND %2 IN (SELECT ses_repId FROM sesSestavy WHERE %3)")
        .arg(VisibleUsers(), Literal(key), QLatin1StringView(kAssignable));
}

void Assign(AssignedBy by, const QString& key, const QStringList& ids)
{
    if (ids.isEmpty()) return;
    const bool isUsers = by == AssignedBy::User;
    GetDB().Run(QStringLiteral("INSERT INTO sesRepPrava (%1,%2,srpVyber) SELECT %3,Id,1 FROM (%4) O WHERE Id IN (%5)")
                    .arg(QLatin1StringView(isUsers ? "srp_usgId" : "srp_repId"), QLatin1StringView(isUsers ? "srp_repId" : "srp_usgId"),
                        Literal(key), OfferedForAssignmentSQL(by, key), Literals(ids)));
}

void DeleteAssignments(const std::vector<Assignment>& assignments)
{
    GetDB().RunInTransaction([&] {
        const QString removal = "DELETE FROM sesRepPrava WHERE srp_repId=@report AND srp_usgId=@user AND srp_usgId IN (SELECT usgID FROM "
            + VisibleUsers() + ')';
        for (const Assignment& one : assignments) GetDB().Run(removal, {{"report", one.report}, {"user", one.user}});
        return true;
    });
}

QString UsersWithReportsSQL()
{
    return "SELECT usgID,usgName FROM " + VisibleUsers() + " WHERE usgID IN (SELECT srp_usgId FROM sesRepPrava) ORDER BY usgName";
}

QString UsersForReportsSQL() { return "SELECT usgID,usgName FROM " + VisibleUsers() + " WHERE Pravo=1 ORDER BY usgName"; }

void CopyAssignments(const QString& from, const QString& to, bool replace)
{
    const std::vector<SqlParameter> users{{"source", from}, {"target", to}};
    GetDB().RunInTransaction([&] {
        if (from == to || !GetDB().Exists(VisibleUsers() + " WHERE Pravo=1 AND usgID=@target", {users[1]}))
            throw Error(QStringLiteral("Tento uživatel nemůže dostat sestavy."));
        if (replace) GetDB().Run("DELETE FROM sesRepPrava WHERE srp_usgId=@target", {users[1]});
        GetDB().Run("INSERT INTO sesRepPrava (srp_repId,srp_usgId,srpVyber) SELECT srp_repId,@target,srpVyber FROM sesRepPrava WHERE "
                    "srp_usgId=@source AND srp_repId NOT IN (SELECT srp_repId FROM sesRepPrava WHERE srp_usgId=@target)",
            users);
        return true;
    });
}
