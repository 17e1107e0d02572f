/*
 * Reads, saves and tries out overviews, each put together from a form, its grid view and its SQL
 * command. ReadRows is the one query behind both reading functions, and SaveOverview writes the
 * same three tables back by the keys that were read. MakeOverviewQuery turns an overview into a
 * query ready to open, which ReadOverviewFields uses to learn the fields.
 */
#include "admin/tools/overview_definition.h"
#include "base/formats.h"
#include "core/app.h"
#include "core/db.h"
#include "core/ds.h"
#include <algorithm>

namespace {

constexpr QChar kEntryEnd = '#';
constexpr int kOverviewReport = 55; // such reports stand in the window of reports

// An empty id lists the forms of type 3; with an id the type doesn't matter. Administrators skip
// the whole condition mayBeSeen.
std::vector<Overview> ReadRows(const QString& id)
{
    const QString granted = "SELECT * FROM _RightObjects R INNER JOIN (" + EffectiveRightsSQL(GetApp().GetUserID())
        + ") U ON U.rigID=R.rigID WHERE R.rig_obtID=3 AND R.rigValid<>0 AND R.rigObjectID=F.frmID";
    // A form without a valid right object passes for every user; once it has one, the user needs
    // an effective right to it. Forms of the report kOverviewReport drop out either way.
    const QString mayBeSeen = " AND (NOT EXISTS (SELECT * FROM _RightObjects R WHERE R.rig_obtID=3 AND R.rigValid<>0 AND "
                              "R.rigObjectID=F.frmID) OR EXISTS ("
        + granted + ")) AND NOT EXISTS (SELECT * FROM _Reports WHERE rep_rptID=@report AND repID=F.frmID)";
    // AND binds tighter than OR in the join: a default view counts for any form, a system view
    // only for type 2. The indexes below rely on this column order.
    const SqlResult result = GetDB().Run(
        "SELECT F.frmID,F.frmName,COALESCE(dbo.ObjectText(@type,F.frmID,@language),F.frmName) AS name,"
        "F.frmNote,V.grwID,S.sqcID,V.grw_conID,V.grwType,V.grwExtInfo,S.sqcCommand FROM _Forms F INNER "
        "JOIN _GridView V ON V.grw_frvID=F.frmID AND V.grwValid<>0 AND (V.grwDefault<>0 OR F.frmType=2 AND V.grwSystem<>0) INNER JOIN "
        "_SqlCommands S ON S.sqcID=V.grw_sqcID WHERE F.frmValid<>0 AND "
            + QString(id.isEmpty() ? "F.frmType=3" : "F.frmID=@id") + (GetApp().IsAdmin() ? QString() : mayBeSeen) + " ORDER BY name",
        {{"type", obt::kForm}, {"language", GetApp().GetLanguageID()}, {"id", id}, {"report", kOverviewReport}});
    const ResultSet& rows = result.sets.at(0);
    std::vector<Overview> overviews;
    for (int row = 0; row < rows.Rows(); ++row) {
        const auto text = [&](int column) { return rows.At(row, column).ToText(); };
        overviews.push_back(
            {text(0), text(1), text(2), text(3), text(4), text(5), rows.At(row, 6), ViewerKind(rows.At(row, 7).ToInt()), text(8), text(9)});
    }
    return overviews;
}

}

QString OverviewSetting(const QString& settings, const QString& name)
{
    // In "TVID=a#TVParent=b#" the name "TVParent" matches the second entry, and mid(9) gives "b".
    // The "=" keeps longer names with the same beginning apart.
    for (const QString& entry : settings.split(kEntryEnd))
        if (entry.startsWith(name + '=')) return entry.mid(name.size() + 1);
    return {};
}

void SetOverviewSetting(QString& settings, const QString& name, const QString& value)
{
    // Setting TVID to c in "TVID=a#TVParent=b#" gives "TVID=c#TVParent=b#". Without SkipEmptyParts
    // the closing "#" would leave an empty entry, and one more "#" would be added each time.
    QStringList entries = settings.split(kEntryEnd, Qt::SkipEmptyParts);
    const auto known = std::ranges::find_if(entries, [&](const QString& entry) { return entry.startsWith(name + '='); });
    const QString entry = name + '=' + value;
    if (known == entries.end())
        entries += entry;
    else
        *known = entry;
    settings = entries.join(kEntryEnd) + kEntryEnd;
}

std::vector<Overview> ReadOverviews() { return ReadRows({}); }

Overview ReadOverview(const QString& id)
{
    std::vector<Overview> found = ReadRows(id);
    if (found.empty()) throw Error(QStringLiteral("Nenalezen formulář k volané akci."));
    return std::move(found.front());
}

void SaveOverview(const Overview& overview)
{
    const std::vector<SqlParameter> values{{"form", overview.id}, {"group", GetApp().GetObjectGroupID()}, {"note", overview.note.trimmed()},
        {"command", overview.command}, {"sql", overview.sql.trimmed()}, {"view", overview.gridView}, {"kind", int(overview.kind)},
        {"connection", overview.connection}, {"settings", overview.settings}};
    // No affected row means that the row is gone or, for the form, not valid; the exception keeps
    // the later statements from running.
    const auto update = [&](const char* statement) {
        if (GetDB().Run(statement, values).affected == 0)
            throw Error(InLanguage("Přehled už neexistuje.", "The overview doesn't exist any more."));
    };
    const bool saved = GetDB().RunInTransaction([&] {
        update("UPDATE _Forms SET frm_otgID=@group,frmNote=@note,frmLastUpdated=GETDATE() WHERE frmID=@form AND frmValid<>0");
        update("UPDATE _SqlCommands SET sqcCommand=@sql,sqcLastUpdated=GETDATE() WHERE sqcID=@command");
        update("UPDATE _GridView SET grwType=@kind,grw_conID=@connection,grwExtInfo=@settings,grwLastUpdated=GETDATE() WHERE grwID=@view");
        // The name is stored as a text in the user's language; frmName stays as it is and remains
        // the fallback in ReadRows.
        return GetDB().SetLangText(
            obt::kForm, overview.id, {.language = GetApp().GetLanguageID(), .shortcut = {}, .shortText = overview.name, .longText = {}});
    });
    if (!saved) throw SilentAbort();
}

// Whoever looks at an overview changes nothing: other statements would run as soon as the query is tried.
std::unique_ptr<IfwDEO> MakeOverviewQuery(const Overview& overview, IfwParamProvider& macros, bool editable)
{
    // Macros are replaced first, so that the check below sees the text that will run.
    const QString sql = GetTools().ReplaceMacros(overview.sql, true, &macros);
    if (!TfwSelectParser(sql).IsSelect())
        throw Error(InLanguage("Přehled může jen číst: dotaz začíná slovem SELECT nebo WITH.",
            "An overview only reads: its query begins with SELECT or WITH."));
    std::unique_ptr<IfwDEO> query = overview.connection.IsNull()
        ? GetDB().CreateDS({}, editable)
        : GetDB().ConnectFactoryByID(overview.connection.ToText())->CreateDS({}, editable);
    query->SetSQL(sql);
    return query;
}

QStringList ReadOverviewFields(const Overview& overview, IfwParamProvider& macros)
{
    const std::unique_ptr<IfwDEO> query = MakeOverviewQuery(overview, macros);
    query->GetSQLIntf().SetFieldsOnly(true);
    query->Open();
    QStringList fields;
    for (int i = 0; i < query->FieldCount(); ++i) fields += query->GetField(i).Name();
    return fields;
}
