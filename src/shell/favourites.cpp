/*
 * Keeps lists of action names as lines of text in usgSettings, in the row of a user or group.
 * ReadCandidates supplies the actions that can be offered. MergeFavourites puts names that weren't
 * on offer back into a choice, since SaveFavourites replaces the whole text.
 */
#include "shell/favourites.h"
#include "core/app.h"
#include "core/query_rows.h"
#include "shell/action_store.h"

namespace {

// All rows run into one list in the order read. Trimming takes off the carriage return of a line
// end, and a name that differs only in letter case is a duplicate: lines A, b, B give A, b.
QStringList Names(QueryRows lists)
{
    QStringList names;
    while (lists.Next())
        for (const QString& line : lists["usgSettings"].ToText().split('\n')) {
            const QString name = line.trimmed();
            if (!name.isEmpty() && !names.contains(name, Qt::CaseInsensitive)) names.append(name);
        }
    return names;
}

}

std::vector<TfwSideBarItemData> ReadCandidates()
{
    const IfwApp& app = GetApp();
    std::vector<TfwSideBarItemData> candidates;
    // EXISTS lists an action once, however many groups give the user a right to it. The LEFT JOIN
    // keeps actions that have no text in this language.
    for (QueryRows row("SELECT A.actName,L.lntShortText,L.lntLongText,A.actIcon16,A.actType FROM _Actions A INNER JOIN _ObjectGroup ON "
                       "otgID=act_otgID LEFT JOIN "
                       "_LangText L ON L.lnt_obtID=6 AND L.lnt_lngID=@language AND A.actID=L.lntObjectID WHERE A.actValid<>0 "
                       "AND A.actFavorities<>0 AND "
                       "(otgLevel>1 OR otgID=(SELECT TOP 1 sogID FROM _Organization)) AND EXISTS (SELECT * FROM _RightObjects "
                       "R INNER JOIN _UsrGrpRights U "
                       "ON R.rigID=U.ugr_rigID INNER JOIN _Users2Groups G ON U.ugr_usgID=G.u2g_usgID WHERE "
                       "G.u2gUser_usgID=@user AND R.rig_obtID=6 AND "
                       "R.rigObjectID=A.actID AND G.u2gValid<>0 AND U.ugrValid<>0 AND R.rigValid<>0) ORDER BY "
                 + app.GetCollationWrap(false) + "L.lntShortText" + app.GetCollationWrap(true),
             {{"user", app.GetUserID()}, {"language", app.GetLanguageID()}});
         row.Next();)
        candidates.push_back({row.Text("actName"), row.Text("lntShortText"), row.Text("lntLongText"), row["actIcon16"].ToBytes(),
            row.Int("actType") == kOpensForm});
    return candidates;
}

QStringList ReadFavourites(const QString& holder)
{
    return Names(QueryRows("SELECT usgSettings FROM [_UsersGroups] WHERE usgID=@id", {{"id", holder}}));
}

QStringList ReadGroupFavourites(const QString& user)
{
    return Names(
        QueryRows("SELECT usgSettings FROM _UsersGroups G INNER JOIN _Users2Groups U2G ON G.usgID=U2G.u2g_usgID WHERE G.usgValid<>0 "
                  "AND U2G.u2gValid<>0 AND G.usgType=2 AND U2G.u2gUser_usgID=@id",
            {{"id", user}}));
}

void SaveFavourites(const QString& holder, const QStringList& names)
{
    GetDB().Run("UPDATE [_UsersGroups] SET usgLastUpdated=GETDATE(),usgSettings=@names WHERE usgID=@id",
        {{"names", names.join("\r\n")}, {"id", holder}});
}

// A name not on offer goes right behind the one it followed before, or to the front if that one is
// gone. With A, X, B before and A, B offered, the choice B, A becomes B, A, X, and the choice B
// alone becomes X, B. Going through the old list from its start keeps a run of such names in
// order, as each finds the previous one already inserted.
QStringList MergeFavourites(const QStringList& before, const QStringList& offered, const QStringList& chosen)
{
    QStringList merged = chosen;
    for (int i = 0; i < before.size(); ++i) {
        if (offered.contains(before[i], Qt::CaseInsensitive)) continue;
        const qsizetype neighbour = i > 0 ? merged.indexOf(before[i - 1]) : -1;
        merged.insert(neighbour + 1, before[i]);
    }
    return merged;
}
