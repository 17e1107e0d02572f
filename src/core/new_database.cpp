#include "core/new_database.h"
#include "core/app.h"
#include "core/password.h"
#include <QCoreApplication>
#include <QDir>
#include <QFile>

QString FindDatabaseScripts()
{
    QDir folder(QCoreApplication::applicationDirPath());
    while (!folder.exists(QStringLiteral("database/schema")))
        if (!folder.cdUp()) return {};
    return folder.filePath(QStringLiteral("database"));
}

namespace {
void SetPasswords(Database& database, const QString& password)
{
    const SqlResult found = database.Execute("SELECT usgID, usgAdmin FROM _UsersGroups WHERE usgType=1");
    const ResultSet& users = found.sets.at(0);
    for (int row = 0; row < users.Rows(); ++row) {
        const QString id = users.At(row, 0).ToText();
        const StoredPassword stored = StoredPassword::Of(id, password, users.At(row, 1).ToBool());
        database.Execute("UPDATE _UsersGroups SET usgPass=@pass,usgInternal=@internal,usgPassChanged=GETDATE(),usgLastUpdated=GETDATE() "
                         "WHERE usgID=@id",
            {{"pass", stored.pass}, {"internal", stored.internal}, {"id", id}});
    }
}
}

void MakeDatabase(const NewDatabase& wanted)
{
    if (QFile::exists(wanted.file)) throw Error(QStringLiteral("Soubor %1 již existuje.").arg(wanted.file));
    if (wanted.password.isEmpty()) throw Error(QStringLiteral("Správce musí mít heslo."));
    const QDir scripts(wanted.scripts);
    if (!scripts.exists(QStringLiteral("schema")))
        throw Error(QStringLiteral("Složka %1 neobsahuje skripty databáze.").arg(wanted.scripts));
    const QFileInfo file(wanted.file);
    const auto filesOfIt = [&] { return file.dir().entryList({file.fileName() + '*'}, QDir::Files); };
    const QStringList others = filesOfIt();
    try {
        UpgradeEmbeddedDatabase(wanted.file, wanted.scripts, {.create = true}, wanted.sample != nullptr);
        const auto database = OpenEmbeddedDatabase(wanted.file);
        SetPasswords(*database, wanted.password);
        if (wanted.sample) wanted.sample(*database, wanted.scripts);
    } catch (...) {
        for (const QString& name : filesOfIt())
            if (!others.contains(name)) file.dir().remove(name);
        throw;
    }
}
