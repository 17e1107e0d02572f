/*
 * Builds the lists that a user picks reports from, and the filters, sort groups and selection
 * query of one report. ReportsSQL writes the SELECT that both report lists share, and ReadReport
 * takes its rows apart by column number, so the two must change together. For the tree, folders
 * and reports are first gathered by the folder round them, and MakeFolder then nests them from the
 * top. Filters and sort groups go through ReadOptions, which expects its own four columns in a
 * fixed order.
 */
#include "reports/manager/report_tree.h"
#include "core/app.h"
#include "core/db.h"
#include <QFileInfo>
#include <QHash>

namespace {

// The queries that use this must call _LangText L, since the alias is fixed here.
QString SortedByText() { return GetApp().GetCollationWrap(false) + "L.lntShortText" + GetApp().GetCollationWrap(true); }

// Columns 0 to 4 are fixed and the caller's own column comes as number 5. The inner join on
// _LangText drops a report whose form has no text in the user's language.
QString ReportsSQL(const QString& columns, const QString& from, const QString& where)
{
    // Begins with AND because it is put behind the caller's conditions; an administrator's query
    // goes without it.
    const QString granted = " AND R.repID IN (SELECT rigObjectID FROM _RightObjects INNER JOIN (" + EffectiveRightsSQL(GetApp().GetUserID())
        + ") G ON G.rigID=_RightObjects.rigID WHERE rig_obtID=10 AND rigValid<>0)";
    return "SELECT R.repID,F.frmName,L.lntShortText,R.rep_rptID,R.repExtInfo," + columns
        + " FROM _Reports R INNER JOIN _Forms F ON F.frmID=R.rep_frmID INNER JOIN _LangText L ON L.lntObjectID=F.frmID AND L.lnt_obtID=3 "
          "AND"
          " L.lnt_lngID=@language "
        + from + " WHERE R.repValid<>0 AND F.frmValid<>0" + where + (GetApp().IsAdmin() ? QString() : granted) + " ORDER BY "
        + SortedByText();
}

OfferedReport ReadReport(const ResultSet& rows, int row)
{
    const auto text = [&](int column) { return rows.At(row, column).ToText().trimmed(); };
    // Takes what follows the last dot, so "Wages.XLS" gives ".xls"; without a suffix the extension
    // stays empty, with no lone dot.
    const QString suffix = QFileInfo(text(4)).suffix();
    return {text(0), text(1), text(2), int(rows.At(row, 3).ToInt()), suffix.isEmpty() ? QString() : '.' + suffix.toLower()};
}

using Folders = QHash<QString, std::vector<std::pair<QString, QString>>>; // key and caption, by the folder round them
using FolderReports = QHash<QString, std::vector<OfferedReport>>;

// Calls itself for the folders inside. A folder whose chain of parents doesn't lead to the
// starting key is never reached, and neither are its reports.
ReportFolder MakeFolder(const QString& id, const QString& caption, const Folders& folders, const FolderReports& reports)
{
    ReportFolder folder{caption, {}, reports.value(id)};
    for (const auto& [child, name] : folders.value(id)) {
        ReportFolder inner = MakeFolder(child, name, folders, reports);
        // Tested after the inner folder is complete, so a chain of folders with no report at its
        // end vanishes as a whole.
        if (!inner.folders.empty() || !inner.reports.empty()) folder.folders.push_back(std::move(inner));
    }
    return folder;
}

// The SELECT must return id, caption, preference and condition in this order. Both callers get the
// same parameters, though the sort groups need just two of them.
std::vector<StoredChoice> ReadOptions(const QString& sql, const QString& repID)
{
    const SqlResult found = GetDB().Run(sql,
        {{"report", repID}, {"user", GetApp().GetUserID()}, {"language", GetApp().GetLanguageID()}, {"own", GetApp().GetObjectGroupID()},
            {"base", kBaseObjectGroupID}});
    std::vector<StoredChoice> options;
    for (int row = 0; row < found.sets.at(0).Rows(); ++row) {
        const auto at = [&](int column) { return found.sets[0].At(row, column); };
        // The condition is left untrimmed, unlike the id and the caption.
        options.push_back({at(0).ToText().trimmed(), at(1).ToText().trimmed(), int(at(2).ToInt()), at(3).ToText()});
    }
    return options;
}

}

ReportFolder ReadReportFolders()
{
    const SqlParameter language{"language", GetApp().GetLanguageID()};
    Folders folders;
    // Rows are appended as they come, so this ORDER BY is also the order of the folders within
    // their parent.
    const SqlResult stored = GetDB().Run("SELECT F.folID,F.folParent_folID,L.lntShortText FROM _Folders F INNER JOIN _LangText L ON"
                                         " L.lntObjectID=F.folID AND L.lnt_obtID=12 AND L.lnt_lngID=@language ORDER BY F.folOrder,"
            + SortedByText(),
        {language});
    for (int row = 0; row < stored.sets.at(0).Rows(); ++row) {
        const auto text = [&](int column) { return stored.sets[0].At(row, column).ToText().trimmed(); };
        folders[text(1)].emplace_back(text(0), text(2));
    }
    FolderReports reports;
    // Reports tied to a valid data set of type 1 are left out here; ReadContextReports is what
    // offers those.
    const SqlResult found = GetDB().Run(ReportsSQL("R.rep_folID", {},
                                            " AND R.repID NOT IN (SELECT rep2dst_repID FROM _Reports2DataSets INNER JOIN _DataSets ON"
                                            " dstID=rep2dst_dstID WHERE rep2dstValid=1 AND dstValid<>0 AND dstType=1)"),
        {language});
    for (int row = 0; row < found.sets.at(0).Rows(); ++row)
        reports[found.sets[0].At(row, 5).ToText().trimmed()].push_back(ReadReport(found.sets[0], row));
    // The empty key stands for the top: what has no folder round it is filed under it.
    return MakeFolder({}, {}, folders, reports);
}

std::vector<OfferedReport> ReadContextReports(const QString& frmID, const QString& dataSet)
{
    std::vector<OfferedReport> reports;
    // Both names are needed to find the list, so without one of them the database isn't asked.
    if (frmID.isEmpty() || dataSet.isEmpty()) return reports;
    const SqlResult found = GetDB().Run(ReportsSQL("X.rep2dstDefault",
                                            "INNER JOIN _Reports2DataSets X ON X.rep2dst_repID=R.repID AND X.rep2dstValid=1 INNER JOIN"
                                            " _DataSets D ON D.dstID=X.rep2dst_dstID",
                                            " AND D.dstValid<>0 AND D.dstType=1 AND D.dstName=@name AND D.dst_frmID=@form"),
        {{"language", GetApp().GetLanguageID()}, {"name", dataSet}, {"form", frmID}});
    for (int row = 0; row < found.sets.at(0).Rows(); ++row) {
        reports.push_back(ReadReport(found.sets[0], row));
        reports.back().isDefault = found.sets[0].At(row, 5).ToBool();
    }
    return reports;
}

// A default of the user's own group gets 2 and one of the base group 1, so the own one wins when
// both exist. A filter that isn't a default gets 0 whatever its group. Others' filters appear if
// they are public.
std::vector<StoredChoice> ReadReportFilters(const QString& repID)
{
    return ReadOptions(
        "SELECT F.fltID,L.lntShortText,CASE WHEN F.fltDefault=0 THEN 0 WHEN F.flt_otgID=@own THEN 2 WHEN F.flt_otgID=@base THEN 1"
        " ELSE 0 END,F.fltFilter FROM _Filters F INNER JOIN _FilterExt ON fleID=fltID"
        " INNER JOIN _LangText L ON L.lntObjectID=F.fltID AND L.lnt_obtID=16 AND L.lnt_lngID=@language WHERE"
        " (F.flt_usgID=@user OR F.fltPublic<>0) AND F.fltObjectID=@report AND F.fltValid<>0 AND fleHidden=0 ORDER BY fleOrder,"
            + SortedByText(),
        repID);
}

// obgDefault serves as the preference, and the NULL fills the fourth column that ReadOptions reads
// as the condition.
std::vector<StoredChoice> ReadSortGroups(const QString& repID)
{
    return ReadOptions(
        "SELECT O.obgID,L.lntShortText,O.obgDefault,NULL FROM _OrderByGroup O INNER JOIN _LangText L ON L.lntObjectID=O.obgID"
        " AND L.lnt_obtID=19 AND L.lnt_lngID=@language WHERE O.obgObjectID=@report AND O.obgValid<>0 ORDER BY "
            + SortedByText(),
        repID);
}

QString ReadSelectionQuery(const QString& repID)
{
    QString sql;
    GetDB().GetStr(
        "SELECT sqcCommand FROM _SqlCommands INNER JOIN _Reports ON rep_sqcID=sqcID WHERE repID=" + GetDB().FormatString(repID), sql);
    return sql;
}
