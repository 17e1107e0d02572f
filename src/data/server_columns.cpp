/*
 * Keeps an empty local copy of a server's schema in step with the server and asks it about the
 * columns of queries. TableChanges reads the catalogs of two databases and writes the statements
 * that lead from the first to the second. ServerColumns starts with a file made from the scripts;
 * Describe compares a checksum of the server's columns with the last one, lets FollowTables apply
 * the differences if it has moved, and only then asks the copy.
 */
#include "data/server_columns.h"
#include "data/engine_file.h"
#include "data/upgrade.h"
#include <QDir>
#include <QFile>
#include <algorithm>
#include <map>

namespace {

// A closing bracket inside the name is doubled: a]b becomes [a]]b].
QString Quoted(QString name) { return '[' + name.replace(']', QLatin1StringView("]]")) + ']'; }

struct ColumnText {
    QString name, type;
    bool isIdentity = false;
    QString Definition() const { return Quoted(name) + ' ' + type + (isIdentity ? " IDENTITY" : ""); }
};
struct TableText {
    QString name;
    std::vector<ColumnText> columns;
};
using TableTexts = std::map<QString, TableText>; // by their names in small letters

// The pointer leads into `columns` and lasts only as long as that vector; null when there is no
// such column.
const ColumnText* Find(const std::vector<ColumnText>& columns, const QString& name)
{
    const auto found =
        std::find_if(columns.begin(), columns.end(), [&](const ColumnText& c) { return c.name.compare(name, Qt::CaseInsensitive) == 0; });
    return found == columns.end() ? nullptr : &*found;
}

// The join with sys.tables leaves out views, which INFORMATION_SCHEMA.COLUMNS lists too.
TableTexts ReadTables(Database& database)
{
    const ResultSet rows =
        database
            .Execute("SELECT TABLE_NAME,COLUMN_NAME,DATA_TYPE,CHARACTER_MAXIMUM_LENGTH,NUMERIC_PRECISION,NUMERIC_SCALE,is_identity "
                     "FROM INFORMATION_SCHEMA.COLUMNS INNER JOIN sys.tables T ON T.name=TABLE_NAME "
                     "INNER JOIN sys.columns C ON C.object_id=T.object_id AND C.name=COLUMN_NAME ORDER BY TABLE_NAME,ORDINAL_POSITION")
            .sets.at(0);
    TableTexts tables;
    for (int row = 0; row < rows.Rows(); ++row) {
        QString type = rows.At(row, 2).ToText();
        const qint64 length = rows.At(row, 3).ToInt();
        // The catalog has the length apart from the type and gives -1 for max: nvarchar with 50
        // becomes nvarchar(50), with -1 nvarchar(max).
        if (type.contains(QLatin1StringView("char")) || type.contains(QLatin1StringView("binary")))
            type += length < 0 ? QStringLiteral("(max)") : QStringLiteral("(%1)").arg(length);
        // Both names are written as decimal, so that a column doesn't look changed when the two
        // databases merely call the type differently.
        if (type == QLatin1StringView("decimal") || type == QLatin1StringView("numeric"))
            type = QStringLiteral("decimal(%1,%2)").arg(rows.At(row, 4).ToInt()).arg(rows.At(row, 5).ToInt());
        TableText& table = tables[rows.At(row, 0).ToText().toLower()];
        table.name = rows.At(row, 0).ToText();
        table.columns.push_back({rows.At(row, 1).ToText(), type, rows.At(row, 6).ToBool()});
    }
    return tables;
}

}

// With Note nvarchar(50) in `shipped`, and Note nvarchar(100) and a new City int in `changed`, the
// result is an ALTER COLUMN for Note and an ADD for City.
QStringList TableChanges(Database& shipped, Database& changed)
{
    QStringList changes;
    const TableTexts before = ReadTables(shipped);
    for (const auto& [key, table] : ReadTables(changed)) {
        const auto& [name, columns] = table;
        const auto known = before.find(key);
        if (known == before.end()) {
            QStringList parts, keys;
            for (const ColumnText& column : columns) parts.append(column.Definition());
            for (const QString& column : changed.KeyColumns(Quoted(name))) keys.append(Quoted(column));
            if (!keys.isEmpty()) parts.append("PRIMARY KEY (" + keys.join(',') + ')');
            changes.append("CREATE TABLE " + Quoted(name) + " (" + parts.join(',') + ')');
            continue;
        }
        const QString alter = "ALTER TABLE " + Quoted(name);
        for (const ColumnText& column : columns) {
            const ColumnText* const old = Find(known->second.columns, column.name);
            if (!old)
                changes.append(alter + " ADD " + column.Definition());
            else if (old->type != column.type)
                changes.append(alter + " ALTER COLUMN " + Quoted(column.name) + ' ' + column.type);
        }
        // Dropping comes after adding, so a table whose columns were all replaced is never left
        // without one.
        for (const ColumnText& column : known->second.columns)
            if (!Find(columns, column.name)) changes.append(alter + " DROP COLUMN " + Quoted(column.name));
    }
    return changes;
}

// The scripts take a while: one file is made, and every connection gets a copy.
ServerColumns::ServerColumns(const QString& scripts)
{
    static std::map<QString, QTemporaryDir> folders;
    const QTemporaryDir& made = folders[scripts];
    const QString first = made.filePath(QStringLiteral("schema.db")), file = folder_.filePath(QStringLiteral("schema.db"));
    if (!QFile::exists(first)) {
        const auto open = [&](bool forSession) { return OpenEngineFile(first, {.create = true, .sessions = forSession}); };
        // Only creates the file; the connection closes at once, and the upgrade opens its own
        // through `open`.
        open(false);
        if (!scripts.isEmpty()) UpgradeFromFolder(open, scripts, {.asOne = true, .onlySchema = true});
    }
    QFile::copy(first, file);
    // The copy is declared after its folder, so it is closed before the folder is deleted.
    copy_ = OpenEngineFile(file);
}

std::vector<ResultColumn> ServerColumns::Describe(Database& server, const QString& select, const std::vector<SqlParameter>& parameters)
{
    // Somebody may have changed a table meanwhile. A new column never has the number of an old one.
    const Variant state =
        server.Execute("SELECT SUM(CAST(object_id AS bigint)*column_id+max_length+precision+scale) FROM sys.columns").Value();
    // The first call always follows the tables, as state_ starts as null. Widening an nvarchar
    // column from 50 to 100 characters adds 100 to the sum, since max_length counts bytes.
    if (!state.IsSame(std::exchange(state_, state))) FollowTables(server);
    try {
        return copy_->Describe(select, parameters);
    } catch (const DatabaseError&) {
        return {};
    }
}

void ServerColumns::FollowTables(Database& server)
{
    // Each statement fails alone, and the rest still run. What the copy has refused turns up as a
    // difference again the next time. Errors of the server itself, while its tables are read, are
    // not caught here.
    for (const QString& change : TableChanges(*copy_, server)) try {
            copy_->Execute(change);
        } catch (const DatabaseError&) { // a type that our engine doesn't know: such a table can be read, not edited
        }
}
