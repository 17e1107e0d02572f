#include "core/new_database.h"
#include "core/app.h"
#include "core/password.h"
#include <QDir>
#include <QFile>
#include <QRegularExpression>

QStringList SplitBatches(const QString& script)
{
    static const QRegularExpression go(
        QStringLiteral("^[ \\t]*GO[ \\t]*\\r?$"), QRegularExpression::MultilineOption | QRegularExpression::CaseInsensitiveOption);
    QStringList batches;
    for (const QString& batch : script.split(go))
        if (!batch.trimmed().isEmpty()) batches.append(batch.trimmed());
    return batches;
}

void RunScripts(Database& database, const QString& folder)
{
    const QDir dir(folder);
    for (const QString& name : dir.entryList({QStringLiteral("*.sql")}, QDir::Files, QDir::Name)) {
        QFile script(dir.filePath(name));
        if (!script.open(QIODevice::ReadOnly)) throw Error(QStringLiteral("Soubor %1 nelze přečíst.").arg(script.fileName()));
        for (const QString& batch : SplitBatches(QString::fromUtf8(script.readAll()))) try {
                database.Execute(batch);
            } catch (const DatabaseError& error) {
                throw DatabaseError(error.number, name + ": " + error.Text() + '\n' + batch.left(200), batch);
            }
    }
}

void SetAdministratorPassword(Database& database, const QString& password)
{
    const StoredPassword stored = StoredPassword::Of(kSystemUserID, password, true);
    database.Execute(
        "UPDATE _UsersGroups SET usgPass=@pass,usgInternal=@internal,usgPassChanged=GETDATE(),usgLastUpdated=GETDATE() WHERE usgID=@id",
        {{"pass", stored.pass}, {"internal", stored.internal}, {"id", kSystemUserID}});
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
        const auto database = OpenEmbeddedDatabase(wanted.file, {.create = true});
        database->Begin();
        for (const char* folder : {"schema", "routines", "seed"}) RunScripts(*database, scripts.filePath(folder));
        if (wanted.sample) RunScripts(*database, scripts.filePath(QStringLiteral("sample")));
        SetAdministratorPassword(*database, wanted.password);
        database->Commit();
        RunScripts(*OpenEmbeddedDatabase(wanted.file, {.create = true, .sessions = true}), scripts.filePath(QStringLiteral("sessions")));
    } catch (...) {
        for (const QString& name : filesOfIt())
            if (!others.contains(name)) file.dir().remove(name);
        throw;
    }
}
