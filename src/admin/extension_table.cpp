/*
 * Brings the table of one extension into line with its stored fields. FitExtensionTable first
 * refuses clashing names, then creates the table if needed, adds or alters columns one field at a
 * time, and at last copies values over from a former table or column. The order matters, since
 * values can be copied only into columns that exist. Nothing is dropped here: after a renaming the
 * old table or column stays with its values.
 */
#include "admin/extension_table.h"
#include "base/formats.h"
#include "core/db.h"
#include <algorithm>

namespace {

constexpr char kKeyColumn[] = "ID"; // of the record that is extended

// One row for each field type: made is used for new or altered columns, fitting lists the types
// that are left as they are.
struct ColumnOfField {
    int type; // eeiType
    const char* made;
    const char* fitting; // types that columns of another origin may have; nullptr: any
};
// The spaces at both ends belong to the search in Fits, which looks for the type with a space on
// each side; so "char" isn't found inside "varchar".
constexpr char kTexts[] = " char varchar nchar nvarchar text ";
constexpr ColumnOfField kColumnsOfFields[] = {{1, "varchar(255)", kTexts},
    {2, "float", " float real decimal numeric money smallmoney int bigint smallint tinyint "}, {3, "bit", " bit "},
    {4, "datetime", " datetime datetime2 smalldatetime date "}, {5, "varchar(255)", nullptr}, {6, "varchar(MAX)", kTexts}};
// The database reports -1 as the length of a varchar(MAX) column.
constexpr int kMemo = 6, kUnlimited = -1;

bool Fits(const ColumnOfField& wanted, const QString& type, qint64 length)
{
    // A list of values (type 5) accepts any column. A memo needs unlimited length too: varchar of
    // 255 fails and is widened, while for type 1 even varchar of 50 will do.
    if (!wanted.fitting) return true;
    return QString::fromLatin1(wanted.fitting).contains(' ' + type + ' ', Qt::CaseInsensitive)
        && (wanted.type != kMemo || length == kUnlimited);
}

// Two fields of one name would be one column. `field`: only that one; empty: all of the extension.
void RefuseSharedColumns(const Variant& extender, const QString& field)
{
    // T stands for all extensions with the same table, E among them, so a clash is found within
    // one extension and between two that share a table. Case is ignored: "Color" and "COLOR"
    // clash.
    const SqlResult shared = GetDB().Run(
        "SELECT TOP 1 F.eeiIntName,E.eexTableName FROM EntityExtenders E INNER JOIN EntityExtenderItems F ON F.eei_eexID=E.eexID INNER JOIN"
        " EntityExtenders T ON UPPER(T.eexTableName)=UPPER(E.eexTableName) INNER JOIN EntityExtenderItems O ON O.eei_eexID=T.eexID AND"
        " O.eeiID<>F.eeiID AND UPPER(O.eeiIntName)=UPPER(F.eeiIntName) WHERE E.eexID=@id AND (@field='' OR"
        " UPPER(F.eeiIntName)=UPPER(@field))",
        {{"id", extender}, {"field", field}});
    if (const ResultSet& found = shared.sets.at(0); found.Rows() > 0)
        throw Error(InLanguage(
            "Pole %1 už v tabulce %2 je, zvolte jiný vnitřní název.", "Table %2 has a field %1 already, choose another internal name.")
                        .arg(found.At(0, 0).ToText(), found.At(0, 1).ToText()));
}

bool HasColumn(const QString& table, const QString& column)
{
    // A missing table gives false as well, so callers needn't ask for the table first.
    return GetDB().Exists(
        "INFORMATION_SCHEMA.COLUMNS WHERE TABLE_NAME=@table AND COLUMN_NAME=@column", {{"table", table}, {"column", column}});
}

void TakeValuesAlong(const QString& before, const QString& name, const QStringList& fields)
{
    // Nothing is taken along for a new extension, for a name that differs in case alone, or if the
    // former table has no key column.
    if (before.isEmpty() || before.compare(name, Qt::CaseInsensitive) == 0 || !HasColumn(before, kKeyColumn)) return;
    const QString from = GetDB().QuoteName(before), to = GetDB().QuoteName(name);
    // Records missing in the new table get their rows first, so that the update below finds a
    // partner for each old row. It overwrites values that are already there.
    GetDB().Run("INSERT INTO " + to + " (ID) SELECT ID FROM " + from + " WHERE ID NOT IN (SELECT ID FROM " + to + ')');
    QStringList values;
    for (const QString& field : fields)
        if (HasColumn(before, field)) values.append(GetDB().QuoteName(field) + "=O." + GetDB().QuoteName(field));
    // With no common column the SET list would be empty and the statement invalid.
    if (!values.isEmpty()) GetDB().Run("UPDATE N SET " + values.join(',') + " FROM " + to + " N INNER JOIN " + from + " O ON O.ID=N.ID");
}

}

void FitExtensionTable(const Variant& extender, const RenamedExtension& renamed)
{
    // This precedes all changes to the table. An empty field, as after the post of an extension,
    // checks all of its fields.
    RefuseSharedColumns(extender, renamed.field);
    // Two queries in one batch: the first answers the extension and whether its table and key
    // exist, the second its fields. The LEFT JOIN keeps fields without a column, whose type then
    // reads as empty.
    const SqlResult found = GetDB().Run(
        "SELECT eexTableName,(SELECT COUNT(*) FROM INFORMATION_SCHEMA.TABLES WHERE TABLE_NAME=eexTableName),(SELECT COUNT(*) FROM "
        "INFORMATION_SCHEMA.COLUMNS WHERE TABLE_NAME=eexTableName AND COLUMN_NAME='ID') FROM EntityExtenders WHERE eexID=@id"
        " SELECT eeiType,eeiIntName,DATA_TYPE,CHARACTER_MAXIMUM_LENGTH FROM EntityExtenders INNER JOIN EntityExtenderItems ON "
        "eei_eexID=eexID LEFT JOIN INFORMATION_SCHEMA.COLUMNS ON TABLE_NAME=eexTableName AND COLUMN_NAME=eeiIntName WHERE eexID=@id",
        {{"id", extender}});
    const ResultSet &extension = found.sets.at(0), &fields = found.sets.at(1);
    if (extension.Rows() == 0) return;
    const QString name = extension.At(0, 0).ToText(), table = GetDB().QuoteName(name);
    const bool exists = extension.At(0, 1).ToInt() > 0, hasKey = extension.At(0, 2).ToInt() > 0;
    if (exists && !hasKey)
        throw Error(
            InLanguage("Tabulka %1 patří něčemu jinému: nemá sloupec ID.", "Table %1 belongs to something else: it has no column ID.")
                .arg(name));
    // The new table starts with the key alone. The column types were read before, so they are all
    // empty and the loop adds every column.
    if (!exists) GetDB().Run("CREATE TABLE " + table + " (ID varchar(32) NOT NULL PRIMARY KEY)");

    QStringList names;
    for (int row = 0; row < fields.Rows(); ++row) {
        const QString field = fields.At(row, 1).ToText(), type = fields.At(row, 2).ToText();
        if (field.compare(QLatin1StringView(kKeyColumn), Qt::CaseInsensitive) == 0)
            throw Error(InLanguage("Sloupec ID drží klíč záznamu, pole se musí jmenovat jinak.",
                "Column ID holds the record's key, the field needs another name."));
        names.append(field);
        const auto* const wanted = std::ranges::find(kColumnsOfFields, fields.At(row, 0).ToInt(), &ColumnOfField::type);
        // A number field over a varchar column doesn't fit and is altered to float; over an int
        // column it stays. Unknown types are skipped.
        if (wanted == std::end(kColumnsOfFields) || (!type.isEmpty() && Fits(*wanted, type, fields.At(row, 3).ToInt()))) continue;
        GetDB().Run("ALTER TABLE " + table + (type.isEmpty() ? " ADD " : " ALTER COLUMN ") + GetDB().QuoteName(field) + ' '
            + QString::fromLatin1(wanted->made) + " NULL");
    }
    TakeValuesAlong(renamed.tableBefore, name, names);
    // For a new field fieldBefore is empty, no such column is found and nothing is copied. After a
    // renaming, the loop has already made the new column that is filled here.
    if (renamed.fieldBefore.compare(renamed.field, Qt::CaseInsensitive) != 0 && HasColumn(name, renamed.fieldBefore))
        GetDB().Run("UPDATE " + table + " SET " + GetDB().QuoteName(renamed.field) + '=' + GetDB().QuoteName(renamed.fieldBefore));
}
