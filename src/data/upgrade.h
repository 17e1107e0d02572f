// Brings a database up to date from a folder of T-SQL scripts.
#pragma once
#include "data/database.h"

struct Script {
    QString name; // "schema/101_sessions.sql"
    QByteArray text;
};

struct DatabaseScripts {
    std::vector<Script> numbered; // each runs once, in the order of names; its text must never change afterwards
    std::vector<Script> routines; // functions, procedures, views and triggers; made anew whenever their text or the tables have changed
    std::vector<Script> data; // each runs once, after the routines; a changed text concerns new databases only
    std::vector<Script> definitions; // all run again, as one, when one of them or a routine has changed
    int version = 0; // an older program doesn't open what a newer one has used: it would put back its own routines
};

// Runs what the database hasn't seen yet, each script in one transaction, the definitions together in one. The names of the scripts
// that ran. `registerTable` keeps them.
QStringList Upgrade(Database& database, const DatabaseScripts& scripts, const QString& registerTable = QStringLiteral("_SchemaScripts"));

// A connection to one database, or the heartbeat's, which writes only who is logged in.
using DatabaseOpening = std::function<std::unique_ptr<Database>(bool forSession)>;

struct FolderOptions {
    bool withSample = false; // the data of sample/, too
    bool asOne = false; // in one transaction: a lot faster for a new file
    bool onlySchema = false; // without any rows
    QString registerTable = QStringLiteral("_SchemaScripts");
};
constexpr char kNeedsNewerProgram[] = "Databázi už používá novější verze programu. Nainstalujte ji i na tomto počítači.";
int ReadVersion(const QString& folder); // 0: it names none
QStringList UpgradeFromFolder(const DatabaseOpening& open, const QString& folder, const FolderOptions& options = {});
