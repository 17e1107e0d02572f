#include "shell/favourites.h"
#include "core/app.h"
#include "core/db.h"
#include "shell/action_store.h"

namespace {

QStringList Names(const ResultSet& lists)
{
    QStringList names;
    for (int row = 0; row < lists.Rows(); ++row)
        for (const QString& line : lists.At(row, 0).ToText().split('\n')) {
            const QString name = line.trimmed();
            if (!name.isEmpty() && !names.contains(name, Qt::CaseInsensitive)) names.append(name);
        }
    return names;
}

}

std::vector<TfwSideBarItemData> ReadCandidates()
{
    const IfwApp& app = GetApp();
    const ResultSet rows =
        GetDB()
            .Run("SELECT A.actName,L.lntShortText,L.lntLongText,A.actIcon16,A.actType FROM _Actions A INNER JOIN _ObjectGroup ON "
                 "otgID=act_otgID LEFT JOIN "
                 "_LangText L ON L.lnt_obtID=6 AND L.lnt_lngID=@language AND A.actID=L.lntObjectID WHERE A.actValid<>0 "
                 "AND A.actFavorities<>0 AND "
                 "(otgLevel>1 OR otgID=(SELECT TOP 1 sogID FROM _Organization)) AND EXISTS (SELECT * FROM _RightObjects "
                 "R INNER JOIN _UsrGrpRights U "
                 "ON R.rigID=U.ugr_rigID INNER JOIN _Users2Groups G ON U.ugr_usgID=G.u2g_usgID WHERE "
                 "G.u2gUser_usgID=@user AND R.rig_obtID=6 AND "
                 "R.rigObjectID=A.actID AND G.u2gValid<>0 AND U.ugrValid<>0 AND R.rigValid<>0) ORDER BY "
                    + app.GetCollationWrap(false) + "L.lntShortText" + app.GetCollationWrap(true),
                {{"user", app.GetUserID()}, {"language", app.GetLanguageID()}})
            .sets.at(0);
    std::vector<TfwSideBarItemData> candidates;
    for (int row = 0; row < rows.Rows(); ++row)
        candidates.push_back({rows.At(row, 0).ToText(), rows.At(row, 1).ToText(), rows.At(row, 2).ToText(), rows.At(row, 3).ToBytes(),
            rows.At(row, 4).ToInt() == kOpensForm});
    return candidates;
}

QStringList ReadFavourites(const QString& holder)
{
    return Names(GetDB().Run("SELECT usgSettings FROM [_UsersGroups] WHERE usgID=@id", {{"id", holder}}).sets.at(0));
}

QStringList ReadGroupFavourites(const QString& user)
{
    return Names(
        GetDB()
            .Run("SELECT usgSettings FROM _UsersGroups G INNER JOIN _Users2Groups U2G ON G.usgID=U2G.u2g_usgID WHERE G.usgValid<>0 "
                 "AND U2G.u2gValid<>0 AND G.usgType=2 AND U2G.u2gUser_usgID=@id",
                {{"id", user}})
            .sets.at(0));
}

void SaveFavourites(const QString& holder, const QStringList& names)
{
    GetDB().Run("UPDATE [_UsersGroups] SET usgLastUpdated=GETDATE(),usgSettings=@names WHERE usgID=@id",
        {{"names", names.join("\r\n")}, {"id", holder}});
}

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
