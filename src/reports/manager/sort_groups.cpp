/*
 * Reads, saves and deletes the stored sort groups of a report. A group is spread over three
 * tables: its own row, its names in _LangText under type 19, and its items with one order for a
 * data set. Reading puts them together in memory by the group's id. Saving first tries the changed
 * orders against the database and then writes all parts in one transaction. Deleting either
 * removes the rows or marks the group invalid, as the database is set to do.
 */
#include "reports/manager/sort_groups.h"
#include "core/app.h"
#include "core/query_rows.h"
#include "core/tools.h"
#include "reports/manager/stored_sets.h"
#include <algorithm>

QString SortGroup::ShownName() const
{
    // A group without a name in this language shows as empty text, or as "*" alone when it is the
    // default.
    const auto name =
        std::find_if(names.begin(), names.end(), [](const TfwLangText& text) { return text.language == GetApp().GetLanguageID(); });
    return (isDefault ? "*" : "") + (name == names.end() ? QString() : name->shortText);
}

// The first query decides which groups there are; names and items are then hung on them. Names are
// read in all languages, because SaveSortGroup writes back those that the group holds.
std::vector<SortGroup> ReadSortGroupList(const QString& repID)
{
    const auto read = [&](const char* sql) {
        return std::move(GetDB().Run(sql, {{"report", repID}, {"language", GetApp().GetLanguageID()}}).sets.at(0));
    };
    std::vector<SortGroup> groups;
    const ResultSet stored =
        read("SELECT obgID,obgDefault FROM _OrderByGroup INNER JOIN _LangText ON lntObjectID=obgID AND lnt_obtID=19 AND"
             " lnt_lngID=@language WHERE obgObjectID=@report AND obgValid<>0 ORDER BY lntShortText");
    // The last value marks the group as stored; names and items are still empty here.
    for (int row = 0; row < stored.Rows(); ++row) groups.push_back({stored.At(row, 0).ToText(), stored.At(row, 1).ToBool(), true});
    // Gives nullptr for a row whose group isn't in the list, such as an invalid one, and the row
    // is then passed over. The pointer holds only while no group is added, which is why the groups
    // are complete before it is used.
    const auto owner = [&](const ResultSet& rows, int row) -> SortGroup* {
        const auto found =
            std::find_if(groups.begin(), groups.end(), [&](const SortGroup& group) { return group.id == rows.At(row, 0).ToText(); });
        return found == groups.end() ? nullptr : &*found;
    };
    const ResultSet names = read("SELECT lntObjectID,lnt_lngID,lntShortText FROM _LangText INNER JOIN _OrderByGroup ON obgID=lntObjectID"
                                 " WHERE lnt_obtID=19 AND obgObjectID=@report");
    for (int row = 0; row < names.Rows(); ++row)
        if (SortGroup* const group = owner(names, row))
            group->names.push_back({int(names.At(row, 1).ToInt()), {}, names.At(row, 2).ToText(), {}});
    // isChanged stays false for what is read, so saving an untouched item doesn't write it again.
    const ResultSet items = read("SELECT obi_obgID,obiID,obiDataSet,obiOrderBy FROM _OrderByItems INNER JOIN _OrderByGroup ON"
                                 " obgID=obi_obgID WHERE obgObjectID=@report AND obiValid<>0 ORDER BY obiDataSet,obiID");
    for (int row = 0; row < items.Rows(); ++row)
        if (SortGroup* const group = owner(items, row))
            group->items.push_back({items.At(row, 1).ToText(), items.At(row, 2).ToText(), items.At(row, 3).ToText()});
    return groups;
}

// Type 2 is also what the query in stored_sets.cpp asks for, so an order can be given to the sets
// that the report will run.
QStringList ReadSortableSets(const QString& repID)
{
    QStringList names;
    for (QueryRows row("SELECT dstName FROM _DataSets INNER JOIN _Reports2DataSets ON rep2dst_dstID=dstID WHERE dstValid<>0"
                       " AND rep2dstValid=1 AND rep2dst_repID=@report AND dstType=2 ORDER BY dstName",
             {{"report", repID}});
         row.Next();)
        names.append(row.Text("dstName"));
    return names;
}

void SaveSortGroup(const QString& repID, const SortGroup& group)
{
    // Done before the transaction begins, so an order that the database refuses throws while
    // nothing is written yet. Blank orders aren't tried; ReadSortGroup skips empty ones when the
    // report runs.
    for (const SortGroupItem& item : group.items)
        if (item.isChanged && !item.orderBy.trimmed().isEmpty()) {
            CheckSqlPart(SqlPart::Order, item.orderBy);
            TryReportOrder(repID, item.dataSet, item.orderBy);
        }
    GetDB().RunInTransaction([&] {
        // An existing group keeps its report and its validity; these are set on insert alone.
        GetDB().Run("IF EXISTS (SELECT * FROM _OrderByGroup WHERE obgID=@id)"
                    " UPDATE _OrderByGroup SET obgDefault=@default,obgLastUpdated=GETDATE() WHERE obgID=@id"
                    " ELSE INSERT INTO _OrderByGroup (obgID,obgObjectID,obgDefault,obgValid,obgLastUpdated) VALUES"
                    " (@id,@report,@default,1,GETDATE())",
            {{"id", group.id}, {"report", repID}, {"default", group.isDefault}});
        for (const TfwLangText& name : group.names)
            if (!GetDB().SetLangText(obt::kSortGroup, group.id, {name.language, {}, name.shortText, {}})) throw SilentAbort();
        // Holds unchanged items too, since whatever is missing from it is removed. With items a
        // and b the condition ends in NOT IN (a,b); with none it is left off, as an empty list
        // isn't valid SQL, and all items of the group go.
        QStringList kept;
        for (const SortGroupItem& item : group.items) kept.append(GetDB().FormatString(item.id));
        const QString gone = "obi_obgID=@id" + (kept.isEmpty() ? QString() : " AND obiID NOT IN (" + kept.join(',') + ')');
        GetDB().Run(GetDB().GetPhysicalDelete() ? "DELETE FROM _OrderByItems WHERE " + gone
                                                : "UPDATE _OrderByItems SET obiValid=0,obiLastUpdated=GETDATE() WHERE " + gone,
            {{"id", group.id}});
        // The id decides between update and insert, so a new item must come with an id of its own.
        // An update doesn't move an item to another group.
        for (const SortGroupItem& item : group.items)
            if (item.isChanged)
                GetDB().Run("IF EXISTS (SELECT * FROM _OrderByItems WHERE obiID=@id)"
                            " UPDATE _OrderByItems SET obiDataSet=@set,obiOrderBy=@order,obiLastUpdated=GETDATE() WHERE obiID=@id"
                            " ELSE INSERT INTO _OrderByItems (obiID,obi_obgID,obiDataSet,obiOrderBy,obiValid,obiLastUpdated) VALUES"
                            " (@id,@group,@set,@order,1,GETDATE())",
                    {{"id", item.id}, {"group", group.id}, {"set", item.dataSet}, {"order", item.orderBy}});
        return true;
    });
}

// With physical deletion the items and names go before the group they belong to. Otherwise the
// group's flag is enough, because ReadSortGroupList asks for valid groups and drops the rest with
// their names and items.
void DeleteSortGroup(const QString& id)
{
    GetDB().RunInTransaction([&] {
        GetDB().Run(GetDB().GetPhysicalDelete() ? "DELETE FROM _OrderByItems WHERE obi_obgID=@id"
                                                  " DELETE FROM _LangText WHERE lnt_obtID=19 AND lntObjectID=@id"
                                                  " DELETE FROM _OrderByGroup WHERE obgID=@id"
                                                : "UPDATE _OrderByGroup SET obgValid=0,obgLastUpdated=GETDATE() WHERE obgID=@id",
            {{"id", id}});
        return true;
    });
}
