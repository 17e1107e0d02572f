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

void CheckWish(const NewDatabase& wanted)
{
    if (wanted.password.isEmpty()) throw Error(QStringLiteral("Správce musí mít heslo."));
    if (!QDir(wanted.scripts).exists(QStringLiteral("schema")))
        throw Error(QStringLiteral("Složka %1 neobsahuje skripty databáze.").arg(wanted.scripts));
}

void Fill(const NewDatabase& wanted, const DatabaseOpening& open, bool asOne)
{
    UpgradeFromFolder(open, wanted.scripts, {.withSample = wanted.sample != nullptr, .asOne = asOne});
    const auto database = open(false);
    SetPasswords(*database, wanted.password);
    if (wanted.sample) wanted.sample(*database, wanted.scripts);
}

}

void MakeDatabase(const NewDatabase& wanted)
{
    if (QFile::exists(wanted.file)) throw Error(QStringLiteral("Soubor %1 již existuje.").arg(wanted.file));
    CheckWish(wanted);
    const QFileInfo file(wanted.file);
    const auto filesOfIt = [&] { return file.dir().entryList({file.fileName() + '*'}, QDir::Files); };
    const QStringList others = filesOfIt();
    try {
        Fill(
            wanted, [&](bool forSession) { return OpenEmbeddedDatabase(wanted.file, {.create = true, .sessions = forSession}); }, true);
    } catch (...) {
        for (const QString& name : filesOfIt())
            if (!others.contains(name)) file.dir().remove(name);
        throw;
    }
}

void FillDatabase(const NewDatabase& wanted, const DatabaseOpening& open)
{
    CheckWish(wanted);
    if (!open(false)->Tables().isEmpty()) throw Error(QStringLiteral("Databáze na serveru není prázdná."));
    try {
        Fill(wanted, open, false);
    } catch (const Error& error) {
        throw Error(error.Text() + '\n' + QStringLiteral("Databáze zůstala neúplná: před dalším pokusem musí být znovu prázdná."));
    }
}

void UpgradeFilledDatabase(const DatabaseOpening& open, const QString& scripts)
{
    if (open(false)->Execute(QStringLiteral("SELECT OBJECT_ID('_SchemaScripts')")).Value().IsNull())
        throw Error(QStringLiteral("Databáze na serveru je prázdná. Naplní ji příkaz newdb."));
    UpgradeFromFolder(open, scripts);
}
