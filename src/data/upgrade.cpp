/*
 * Compares scripts with a register table in the database and runs what is missing there. Upgrading
 * reads the register and notes the program's version when it is made; its Run then checks,
 * executes and notes scripts in one transaction. Upgrade sets the order: numbered scripts,
 * routines, data and at last the definitions as one unit. UpgradeFromFolder reads the scripts from
 * disk, can put the main part into one outer transaction, and ends with the session scripts, which
 * have their own connection and register.
 */
#include "data/upgrade.h"
#include "data/sessions.h"
#include "data/transaction.h"
#include "sql/error.h"
#include "sql/names.h"
#include "sql/parser.h"
#include <QDir>
#include <map>
#include <optional>
#include <span>

namespace {

// Tells a changed text from the one that ran; line ends don't count.
QString HashOf(const QByteArray& text)
{
    quint64 hash = 14695981039346656037u; // FNV-1a
    // Without the carriage returns "GO\r\n" and "GO\n" give the same hash.
    for (const char c : text)
        if (c != '\r') hash = (hash ^ uchar(c)) * 1099511628211u;
    // Padded with zeros to the 16 characters of the register's column, so that what is read back
    // compares equal.
    return QStringLiteral("%1").arg(hash, 16, 16, QLatin1Char('0'));
}

// What a changed hash means for a script that has already run: an error for Numbered, nothing for
// Data, another run for Routine and Definition. Routine also drops the old object first.
enum class RunRule { Numbered, Routine, Data, Definition };

const QString kVersion = QStringLiteral("version"); // the register's row with the highest one that used the database

class Upgrading {
public:
    // Throws if a newer version has used the database. A higher version than the known one is
    // noted before any script runs; if anything throws on the way, the transaction takes the note
    // back.
    Upgrading(Database& database, const QString& registerTable, int version)
        : database_(database)
        , register_(registerTable)
        , version_(version)
    {
        ReadRegister();
        // Scripts without a version, such as those for sessions, have 0 on both sides and note
        // nothing.
        if (KnownVersion() == version_) return;
        Transaction transaction(database_); // at first: whatever is interrupted afterwards, older programs stay away
        // Read once more, as another program may have changed the register before this transaction
        // began.
        ReadRegister();
        if (KnownVersion() > 0 && KnownVersion() < version_) // theirs would go on calculating
            RequireNobodyAtWork(database_, QStringLiteral("Nová verze programu nejdřív upraví databázi. "));
        Note(kVersion, QString::number(version_));
        transaction.Commit();
    }

    // False if there is nothing to do for it: neither its text nor `reliesOn` has changed.
    bool Run(const Script& script, RunRule rule, const QByteArray& reliesOn)
    {
        // Hashed together, so that a change in either one looks like a changed script.
        return Run(script.name, HashOf(script.text + reliesOn), {&script, 1}, rule);
    }

    // Scripts that have one name and one hash in the register: all of them run, or none does.
    bool Run(const QString& name, const QString& hash, std::span<const Script> scripts, RunRule rule)
    {
        // In the usual case nothing is missing and this look, without a transaction, is enough.
        if (!IsMissing(name, hash, rule)) return false;
        // Remembers which of the scripts is at work, for the error's text.
        const Script* running = scripts.data();
        database_.Begin();
        try {
            ReadRegister(); // behind the write lock: somebody else may have been faster
            const bool missing = IsMissing(name, hash, rule);
            if (missing) {
                for (const Script& script : scripts) {
                    running = &script;
                    for (const std::string& batch : sql::SplitBatches(script.text.toStdString())) RunBatch(batch, rule);
                }
                // In the same transaction as the scripts: both stay or neither does.
                Note(name, hash);
            }
            database_.Commit();
            return missing;
        } catch (const ConnectionLost&) {
            // No Rollback() here, as it would need the connection that was just lost.
            throw;
        } catch (const DatabaseError& error) {
            database_.Rollback();
            throw DatabaseError(error.number, running->name + ": " + error.Text(), error.statement);
        }
    }

private:
    int KnownVersion() const
    {
        const auto known = known_.find(kVersion);
        // The CHAR(16) column pads the number with blanks, hence the trimming. 0: no version is
        // noted.
        return known == known_.end() ? 0 : known->second.trimmed().toInt();
    }

    void ReadRegister()
    {
        // Filled from scratch, so that nothing remains from an attempt that was rolled back.
        known_.clear();
        hasRegister_ = !database_.Execute("SELECT OBJECT_ID(@name)", {{"name", register_}}).Value().IsNull();
        if (!hasRegister_) return;
        const ResultSet read = database_.Execute("SELECT name,hash FROM " + register_).sets.at(0);
        for (int row = 0; row < read.Rows(); ++row) known_[read.At(row, 0).ToText()] = read.At(row, 1).ToText();
        // Checked at each reading, so a newer program that comes in between stops this one before
        // its next script.
        if (KnownVersion() > version_) throw DatabaseError(sql::kUserError, QString::fromUtf8(kNeedsNewerProgram), {});
    }

    bool IsMissing(const QString& name, const QString& hash, RunRule rule) const
    {
        const auto known = known_.find(name);
        if (known == known_.end()) return true;
        if (known->second == hash || rule == RunRule::Data) return false;
        if (rule == RunRule::Numbered)
            throw DatabaseError(sql::kUserError, QStringLiteral("Skript %1 se od své instalace změnil.").arg(name), {});
        return true;
    }

    void Note(const QString& name, const QString& hash)
    {
        // The register is made with its first note, within the caller's transaction.
        if (!hasRegister_)
            database_.Execute("CREATE TABLE " + register_
                + " (name VARCHAR(200) NOT NULL PRIMARY KEY, hash CHAR(16) NOT NULL, installed DATETIME NOT NULL)");
        hasRegister_ = true;
        const std::vector<SqlParameter> values{{"name", name}, {"hash", hash}};
        // The name is the primary key, so an older row has to go before the new one comes.
        database_.Execute("DELETE FROM " + register_ + " WHERE name=@name", values);
        database_.Execute("INSERT INTO " + register_ + " (name,hash,installed) VALUES (@name,@hash,GETDATE())", values);
        known_[name] = hash;
    }

    // A routine replaces the one of the same name.
    void RunBatch(const std::string& text, RunRule rule)
    {
        if (rule == RunRule::Routine) DropOld(text);
        database_.Execute(QString::fromStdString(text));
    }

    // Parses the batch to learn the kind and the name of what it creates. A batch that isn't a
    // single module runs without a drop; one that can't be parsed is reported like an error of the
    // database, with its text.
    void DropOld(const std::string& text)
    {
        std::shared_ptr<const sql::Batch> batch;
        try {
            batch = sql::ParseBatch(text);
        } catch (const sql::SqlError& error) {
            throw DatabaseError(error.Number(), QString::fromStdString(error.Text()), QString::fromStdString(text));
        }
        if (!batch->singleModule) return;
        constexpr const char* kWords[] = {"VIEW", "FUNCTION", "FUNCTION", "FUNCTION", "PROCEDURE", "TRIGGER"}; // in the order of ModuleKind
        const auto& create = batch->statements[0]->As<sql::CreateModuleStatement>();
        // "CREATE VIEW Debts .." leads to "DROP VIEW IF EXISTS [Debts]". ALTER and CREATE OR ALTER
        // need the old one or replace it themselves.
        if (!create.alter && !create.orAlter)
            database_.Execute(QStringLiteral("DROP %1 IF EXISTS [%2]")
                                  .arg(QLatin1StringView(kWords[size_t(create.module)]), QString::fromStdString(create.name.name)));
    }

    Database& database_;
    const QString register_;
    const int version_;
    bool hasRegister_ = false;
    std::map<QString, QString> known_; // hashes by name
};

// A server makes no view or function that names a missing one: whatever fails waits for the others.
QStringList RunRoutines(Upgrading& upgrading, const std::vector<Script>& routines, const QByteArray& reliesOn)
{
    QStringList ran;
    std::vector<const Script*> waiting;
    for (const Script& script : routines) waiting.push_back(&script);
    // If A names C, a round over A, B, C refuses A and makes B and C; the next one makes A. Each
    // round has to shorten the list, or the loop ends with an error.
    while (!waiting.empty()) {
        std::vector<const Script*> refused;
        std::optional<DatabaseError> reason;
        for (const Script* script : waiting) try {
                if (upgrading.Run(*script, RunRule::Routine, reliesOn)) ran.append(script->name);
            } catch (const ConnectionLost&) {
                // Further rounds are no use without a connection.
                throw;
            } catch (const DatabaseError& error) {
                refused.push_back(script);
                if (!reason) reason = error;
            }
        // The list wasn't empty, so a round in which all were refused has set the reason, the
        // first one of that round.
        if (refused.size() == waiting.size()) throw DatabaseError(*reason);
        waiting = std::move(refused);
    }
    return ran;
}

// The register knows a script by its part and file name, so a renamed file counts as a new one. A
// folder that doesn't exist gives no scripts.
std::vector<Script> ReadScripts(const QString& folder, const QString& part)
{
    std::vector<Script> scripts;
    const QDir place(folder + '/' + part);
    for (const QString& name : place.entryList({"*.sql"}, QDir::Files, QDir::Name)) {
        QFile file(place.filePath(name));
        if (!file.open(QFile::ReadOnly)) throw Error(QStringLiteral("Soubor %1 nelze přečíst.").arg(file.fileName()));
        scripts.push_back({part + '/' + name, file.readAll()});
    }
    return scripts;
}

}

// A missing file and a text that isn't a number give 0, too.
int ReadVersion(const QString& folder)
{
    QFile file(folder + "/version");
    return file.open(QFile::ReadOnly) ? file.readAll().trimmed().toInt() : 0;
}

QStringList Upgrade(Database& database, const DatabaseScripts& scripts, const QString& registerTable)
{
    QStringList ran;
    Upgrading upgrading(database, registerTable, scripts.version);
    const auto runAll = [&](const std::vector<Script>& list, RunRule rule) {
        for (const Script& script : list)
            if (upgrading.Run(script, rule, {})) ran.append(script.name);
    };
    runAll(scripts.numbered, RunRule::Numbered);
    QByteArray tables; // a view has the columns that its tables had when it was made
    // The names are enough, since Run refuses a numbered script whose text has changed. A new one
    // alters this list, and with it the hash of each routine.
    for (const Script& script : scripts.numbered) tables += script.name.toUtf8();
    ran += RunRoutines(upgrading, scripts.routines, tables);
    runAll(scripts.data, RunRule::Data);

    // Routines write what definitions say, so a changed routine may write something else.
    QString hashes;
    // With the names in it, the hash also changes when a script is renamed, added or removed.
    for (const auto* list : {&scripts.routines, &scripts.definitions})
        for (const Script& script : *list) hashes += script.name + HashOf(script.text);
    const QString definitions = QStringLiteral("definitions");
    if (!scripts.definitions.empty() && upgrading.Run(definitions, HashOf(hashes.toUtf8()), scripts.definitions, RunRule::Definition))
        ran.append(definitions);
    return ran;
}

QStringList UpgradeFromFolder(const DatabaseOpening& open, const QString& folder, const FolderOptions& options)
{
    const auto part = [&](const char* name) { return ReadScripts(folder, QLatin1StringView(name)); };
    const auto database = open(false);
    // The transactions of the single scripts then lie within this one.
    if (options.asOne) database->Begin();
    const int version = ReadVersion(folder);
    DatabaseScripts scripts{part("schema"), part("routines"), {}, {}, version};
    if (!options.onlySchema) scripts.data = part("seed"), scripts.definitions = part("definitions");
    QStringList ran = Upgrade(*database, scripts, options.registerTable);
    // A second pass, so that the sample's rows come after the seed and the definitions.
    if (options.withSample) ran += Upgrade(*database, {{}, {}, part("sample"), {}, version});
    if (options.asOne) database->Commit();
    // After the commit, so that this other connection needn't wait for the transaction of the
    // first.
    return ran + Upgrade(*open(true), {part("sessions"), {}, {}, {}}, QStringLiteral("_SessionScripts"));
}
