/*
 * Duplicates rows inside the database by INSERT ... SELECT, so their values don't travel through
 * the program. CopyRows builds the statement from the columns the table has at that moment; the
 * other functions choose the rows and say which columns change. CopyOwnedRows gives each row of an
 * owner a new key, and CopyFilter joins these steps for a filter with its place, names and
 * columns. Values to change are SQL text, so a literal must arrive quoted, and a parameter must be
 * among those passed along.
 */
#include "core/copy_rows.h"
#include "base/sql_literals.h"
#include "core/query_rows.h"

namespace {

// Reads all keys before the caller copies anything, so copies made under the same owner aren't
// picked up and copied again.
QStringList KeysOfOwner(const OwnedRows& rows, const QString& owner)
{
    QStringList keys;
    for (QueryRows row(QStringLiteral("SELECT %1ID AS id FROM %2 WHERE %3=@owner AND %1Valid<>0").arg(rows.prefix, rows.table, rows.owner),
             {{"owner", owner}});
         row.Next();)
        keys.append(row.Text("id"));
    return keys;
}

}

void CopyRows(
    const QString& table, const QString& where, const QMap<QString, QString>& changed, const std::vector<SqlParameter>& parameters)
{
    QStringList columns, values;
    // Returns no rows, only the columns, so a column added to the table later is copied without a
    // change here.
    const SqlResult none = GetDB().Run("SELECT * FROM " + table + " WHERE 1=0");
    for (const ResultColumn& column : none.sets.at(0).columns) {
        if (column.identity) continue; // the copy gets its own
        columns.append(column.name);
        // What the caller gives wins over the new time, and a column that nobody changes is
        // selected by its own name. With sqcID as @to and sqcList as 0 the statement selects @to
        // and 0 in their places.
        values.append(changed.value(column.name, column.name.endsWith("LastUpdated") ? QString("GETDATE()") : column.name));
    }
    GetDB().Run("INSERT INTO " + table + " (" + columns.join(',') + ") SELECT " + values.join(',') + " FROM " + table + " WHERE " + where,
        parameters);
}

void CopyLangTexts(int objectType, const QString& from, const QString& to, const QString& suffix)
{
    QMap<QString, QString> changed{{"lntObjectID", "@to"}};
    // Cut to 250 characters so that the suffix has room: a name of 255 loses its last 5 before the
    // suffix is put on. Without a suffix the name is copied whole.
    if (!suffix.isEmpty()) changed.insert("lntShortText", "LEFT(lntShortText,250)+" + VarToSQLStr(suffix));
    CopyRows("_LangText", "lntObjectID=@from AND lnt_obtID=" + QString::number(objectType), changed, {{"from", from}, {"to", to}});
}

void CopyOwnedRows(const OwnedRows& rows, const QString& from, const QString& to,
    const std::function<void(const QString& row, const QString& copy)>& copyParts)
{
    QMap<QString, QString> changed = rows.changed;
    // Put in after the caller's changes, so the new key and the new owner replace whatever he gave
    // for these columns.
    changed.insert(rows.prefix + "ID", "@copy");
    changed.insert(rows.owner, "@to");
    for (const QString& row : KeysOfOwner(rows, from)) {
        const QString copy = CreateGuidID();
        CopyRows(rows.table, rows.prefix + "ID=@row", changed, {{"row", row}, {"copy", copy}, {"to", to}});
        // Called when the copy is already stored, so that parts can refer to its key.
        if (copyParts) copyParts(row, copy);
    }
}

Variant CopySqlCommand(const Variant& command)
{
    if (command.IsEmpty()) return {};
    const QString copy = CreateGuidID();
    // The copy is taken off the list of commands that are offered by name.
    CopyRows("_SqlCommands", "sqcID=@from", {{"sqcID", "@to"}, {"sqcList", "0"}}, {{"from", command}, {"to", copy}});
    return copy;
}

QString CopyFilter(const QString& filter, const QMap<QString, QString>& changed, const QString& suffix, FilterPlace place)
{
    const QString copy = CreateGuidID();
    QMap<QString, QString> values = changed;
    // Last, so that a caller's value can't replace the new key.
    values.insert("fltID", "@to");
    CopyRows("_Filters", "fltID=@from", values, {{"from", filter}, {"to", copy}});
    if (place == FilterPlace::Copied)
        CopyRows("_FilterExt", "fleID=@from", {{"fleID", "@to"}}, {{"from", filter}, {"to", copy}});
    else
        GetDB().Run("INSERT INTO _FilterExt (fleID,fleLastUpdated) VALUES (@to,GETDATE())", {{"to", copy}});
    // Names and columns follow the filter's own row, to whose new key they point.
    CopyLangTexts(obt::kFilter, filter, copy, suffix);
    CopyOwnedRows({"_FiltersColumn", "flc", "flc_fltID"}, filter, copy);
    return copy;
}

void CopyObjectFilters(const QString& from, const QString& to, FilterPlace place)
{
    for (const QString& filter : KeysOfOwner({"_Filters", "flt", "fltObjectID"}, from))
        CopyFilter(filter, {{"fltObjectID", VarToQuotedStr(to)}}, {}, place);
}
