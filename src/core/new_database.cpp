/*
 * Fills an empty database from the folder of scripts, in a file or on a server, and upgrades one
 * that is filled already. Both ways of making one meet in Fill: the scripts run first because they
 * bring the users whose passwords are set next, then comes the sample or the first periods. Checks
 * come before the first change. A failure is thrown; the file way then removes what it made, the
 * server way leaves it and says so.
 */
#include "core/new_database.h"
#include "base/system.h"
#include "core/password.h"
#include <QDir>
#include <QFile>

QString FindDatabaseScripts()
{
    const QString schema = FindBesideProgram(QStringLiteral("database/schema"));
    // The parent of the folder found: database/schema gives database.
    return schema.isEmpty() ? QString() : QFileInfo(schema).path();
}

int GetScriptsVersion()
{
    // Read at the first call and then kept, so that call has to come before newer scripts can be
    // installed.
    static const int version = ReadVersion(FindDatabaseScripts());
    return version;
}

namespace {
void SetPasswords(Database& database, const QString& password)
{
    // Kept in a variable because the set below refers into it.
    const SqlResult found = database.Execute("SELECT usgID, usgAdmin FROM _UsersGroups WHERE usgType=1");
    const ResultSet& users = found.sets.at(0);
    for (int row = 0; row < users.Rows(); ++row) {
        const QString id = users.At(row, 0).ToText();
        // Computed for each user anew, since his id and administrator's flag go into it: one
        // result can't be copied to all.
        const StoredPassword stored = StoredPassword::Of(id, password, users.At(row, 1).ToBool());
        database.Execute("UPDATE _UsersGroups SET usgPass=@pass,usgInternal=@internal,usgPassChanged=GETDATE(),usgLastUpdated=GETDATE() "
                         "WHERE usgID=@id",
            {{"pass", stored.pass}, {"internal", stored.internal}, {"id", id}});
    }
}

void BeginWith(Database& database, QDate month)
{
    // The year times 100 plus the month. Going through addMonths carries over the year: one month
    // before January 2025 is 202412.
    const auto period = [&](int later) { return month.addMonths(later).year() * 100 + month.addMonths(later).month(); };
    // Begins one month early. For October it makes September to December, for January the last
    // December and twelve more.
    for (int later = -1; month.month() + later <= 12; ++later) // the ordinary calendar has its months until the end of the year
        database.Execute("EXEC acpObdobi_Insert @month", {{"month", period(later)}});
    // Without a condition, so it sets every period there is: the month before gets state 2, all
    // others 0, and just the first month is the current one.
    database.Execute(
        "UPDATE cisObdobi SET obdStav=CASE obdId WHEN @before THEN 2 ELSE 0 END,obdAktualni=CASE obdId WHEN @first THEN 1 ELSE 0 END",
        {{"first", period(0)}, {"before", period(-1)}});
}

// Letters of other languages would be lost there, and names that differ in an accent would be one.
void CheckServer(Database& database)
{
    constexpr int kCodePage = 1250;
    const QString collation = "CONVERT(varchar(128),DATABASEPROPERTYEX(DB_NAME(),'Collation'))";
    const ResultSet found =
        database.Execute("SELECT " + collation + ",CONVERT(int,COLLATIONPROPERTY(" + collation + ",'CodePage'))").sets.at(0);
    const QString name = found.At(0, 0).ToText();
    // The name alone isn't enough: a Czech collation with UTF-8 fits it too, but has another code
    // page.
    if (name.startsWith(QLatin1StringView("Czech_")) && name.contains(QLatin1StringView("_CI_AS")) && found.At(0, 1).ToInt() == kCodePage)
        return;
    throw Error(QStringLiteral("Databáze má řazení %1. Její správce ji musí založit s řazením Czech_CI_AS.").arg(name));
}

// A login without rights sees no tables, not even in a filled database.
void CheckOwner(Database& database)
{
    if (database.Execute(QStringLiteral("SELECT IS_MEMBER('db_owner')")).Value().ToInt() != 1)
        throw Error(QStringLiteral("Přihlašovací jméno není vlastníkem databáze (db_owner). Práva mu dá správce serveru."));
}

void CheckWish(const NewDatabase& wanted)
{
    if (wanted.password.isEmpty()) throw Error(QStringLiteral("Správce musí mít heslo."));
    if (!QDir(wanted.scripts).exists(QStringLiteral("schema")))
        throw Error(QStringLiteral("Složka %1 neobsahuje skripty databáze.").arg(wanted.scripts));
}

// With a sample the first month is ignored; with neither a sample nor a valid month no periods are
// made here.
void Fill(const NewDatabase& wanted, const DatabaseOpening& open, bool asOne)
{
    UpgradeFromFolder(open, wanted.scripts, {.withSample = wanted.sample != nullptr, .asOne = asOne});
    const auto database = open(false);
    SetPasswords(*database, wanted.password);
    if (wanted.sample)
        wanted.sample(*database, wanted.scripts);
    else if (wanted.firstMonth.isValid())
        BeginWith(*database, wanted.firstMonth);
}

}

void MakeDatabase(const NewDatabase& wanted)
{
    if (QFile::exists(wanted.file)) throw Error(QStringLiteral("Soubor %1 již existuje.").arg(wanted.file));
    CheckWish(wanted);
    const QFileInfo file(wanted.file);
    const auto filesOfIt = [&] { return file.dir().entryList({file.fileName() + '*'}, QDir::Files); };
    // Taken before anything is made. For firm.db the pattern also finds files such as firm.db.bak,
    // and those that were there already must outlive a failure.
    const QStringList others = filesOfIt();
    try {
        Fill(
            wanted, [&](bool forSession) { return OpenEmbeddedDatabase(wanted.file, {.create = true, .sessions = forSession}); }, true);
    } catch (...) {
        // By now Fill has been left and its connection is gone, so the files can be removed.
        for (const QString& name : filesOfIt())
            if (!others.contains(name)) file.dir().remove(name);
        throw;
    }
}

void CheckEmptyDatabase(Database& onServer)
{
    // Has to come first: for a login without rights the list of tables below would look empty in a
    // filled database.
    CheckOwner(onServer);
    if (!onServer.Tables().isEmpty())
        throw Error(
            QStringLiteral("Databáze na serveru není prázdná. Firmu, která v ní už je, nabídne při přihlášení „newdb … --connect“."));
    CheckServer(onServer);
}

void FillDatabase(const NewDatabase& wanted, const DatabaseOpening& open)
{
    CheckWish(wanted);
    // Outside the try, so that a database refused untouched isn't reported as left incomplete.
    CheckEmptyDatabase(*open(false));
    try {
        Fill(wanted, open, false);
    } catch (const Error& error) {
        throw Error(error.Text() + '\n' + QStringLiteral("Databáze zůstala neúplná: před dalším pokusem musí být znovu prázdná."));
    }
}

void CheckFilledDatabase(Database& onServer)
{
    CheckOwner(onServer);
    // OBJECT_ID is null when there is no such table, which is taken as the sign that the scripts
    // have never run here.
    if (onServer.Execute(QStringLiteral("SELECT OBJECT_ID('_SchemaScripts')")).Value().IsNull())
        throw Error(QStringLiteral("Databáze na serveru je prázdná. Naplní ji příkaz newdb."));
}

void UpgradeFilledDatabase(const DatabaseOpening& open, const QString& scripts)
{
    CheckFilledDatabase(*open(false));
    UpgradeFromFolder(open, scripts);
}
