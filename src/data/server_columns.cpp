#include "data/server_columns.h"
#include "data/engine_file.h"
#include "data/upgrade.h"
#include <QDir>
#include <QFile>
#include <QSet>
#include <algorithm>
#include <map>

namespace {

QString Quoted(QString name) { return '[' + name.replace(']', QLatin1StringView("]]")) + ']'; }
QString LowerNameAt(const ResultSet& columns, int row, int place) { return columns.At(row, place).ToText().toLower(); }

// One row of kColumnsOfTables as it would stand in CREATE TABLE.
QString ColumnAt(const ResultSet& columns, int row)
{
    QString type = columns.At(row, 2).ToText();
    const qint64 length = columns.At(row, 3).ToInt();
    if (type.contains(QLatin1StringView("char")) || type.contains(QLatin1StringView("binary")))
        type += length < 0 ? QStringLiteral("(max)") : QStringLiteral("(%1)").arg(length);
    if (type == QLatin1StringView("decimal") || type == QLatin1StringView("numeric"))
        type += QStringLiteral("(%1,%2)").arg(columns.At(row, 4).ToInt()).arg(columns.At(row, 5).ToInt());
    return Quoted(columns.At(row, 1).ToText()) + ' ' + type + (columns.At(row, 6).ToBool() ? " IDENTITY" : "");
}

constexpr char kColumnsOfTables[] =
    "SELECT TABLE_NAME,COLUMN_NAME,DATA_TYPE,CHARACTER_MAXIMUM_LENGTH,NUMERIC_PRECISION,NUMERIC_SCALE,is_identity "
    "FROM INFORMATION_SCHEMA.COLUMNS INNER JOIN sys.tables T ON T.name=TABLE_NAME "
    "INNER JOIN sys.columns C ON C.object_id=T.object_id AND C.name=COLUMN_NAME ORDER BY TABLE_NAME,ORDINAL_POSITION";

}

// The scripts take a while: one file is made, and every connection gets a copy.
ServerColumns::ServerColumns(const QString& scripts)
{
    static std::map<QString, QTemporaryDir> folders;
    const QTemporaryDir& made = folders[scripts];
    const QString first = made.filePath(QStringLiteral("schema.db")), file = folder_.filePath(QStringLiteral("schema.db"));
    if (!QFile::exists(first)) {
        const QString parts = made.filePath(QStringLiteral("scripts"));
        QDir().mkdir(parts);
        if (!scripts.isEmpty())
            for (const char* part : {"/schema", "/routines"}) QFile::link(scripts + part, parts + part);
        const auto open = [&](bool forSession) { return OpenEngineFile(first, {.create = true, .sessions = forSession}); };
        UpgradeFromFolder(open, parts, {.withSample = false, .asOne = true});
    }
    QFile::copy(first, file);
    copy_ = OpenEngineFile(file);
}

std::vector<ResultColumn> ServerColumns::Describe(Database& server, const QString& select, const std::vector<SqlParameter>& parameters)
{
    // Somebody may have added a field meanwhile.
    const qint64 columns = server.Execute(QStringLiteral("SELECT COUNT(*) FROM sys.columns")).Value().ToInt();
    if (std::exchange(columns_, columns) != columns) AddMissing(server);
    try {
        return copy_->Describe(select, parameters);
    } catch (const DatabaseError&) {
        return {};
    }
}

// What administrators have added to the tables, and tables of their own.
void ServerColumns::AddMissing(Database& server)
{
    Database& copy = *copy_;
    const ResultSet own = copy.Execute(kColumnsOfTables).sets.at(0), there = server.Execute(kColumnsOfTables).sets.at(0);
    QSet<QString> known; // tables, and their columns
    for (int row = 0; row < own.Rows(); ++row)
        known << LowerNameAt(own, row, 0) << LowerNameAt(own, row, 0) + '.' + LowerNameAt(own, row, 1);
    for (int row = 0; row < there.Rows();) {
        const QString table = there.At(row, 0).ToText(), name = table.toLower();
        const bool isNew = !known.contains(name);
        QStringList added;
        for (; row < there.Rows() && there.At(row, 0).ToText() == table; ++row)
            if (isNew || !known.contains(name + '.' + LowerNameAt(there, row, 1))) added.append(ColumnAt(there, row));
        if (added.isEmpty()) continue;
        QStringList keys = isNew ? server.KeyColumns(Quoted(table)) : QStringList();
        std::transform(keys.begin(), keys.end(), keys.begin(), Quoted);
        if (!keys.isEmpty()) added.append("PRIMARY KEY (" + keys.join(',') + ')');
        try {
            copy.Execute(isNew ? "CREATE TABLE " + Quoted(table) + " (" + added.join(',') + ')'
                               : "ALTER TABLE " + Quoted(table) + " ADD " + added.join(','));
        } catch (const DatabaseError&) { // a type that our engine doesn't know: such a table can be read, not edited
        }
    }
}
