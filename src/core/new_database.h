// Makes a database from the scripts in the folder database/.
#pragma once
#include "data/upgrade.h"
#include <QDate>

struct NewDatabase {
    QString file;
    QString scripts; // the folder with schema/, sessions/, routines/, seed/, definitions/ and sample/
    QString password; // of the administrator, and of everybody in the sample
    // With the small company. Called once its data are there, with the folder above: the payroll calculates its past months.
    std::function<void(Database& database, const QString& scripts)> sample = {};
    QDate firstMonth = QDate::currentDate(); // to be paid; the one before counts as closed. The sample has its own
};
// Throws Error, and then leaves no file behind.
void MakeDatabase(const NewDatabase& wanted);
// The same for an empty database on a server, in place of the file. One that would lose letters or rights is refused as it is; what another
// error leaves there its administrator has to remove.
void FillDatabase(const NewDatabase& wanted, const DatabaseOpening& open);
void CheckEmptyDatabase(Database& onServer); // throws Error when it isn't, or would lose letters or rights
void CheckFilledDatabase(Database& onServer); // throws Error when it is empty, or the login doesn't own it
// Brings an older one up to date; refuses an empty one.
void UpgradeFilledDatabase(const DatabaseOpening& open, const QString& scripts);

// The folder database/ beside the program or above it; empty if there is none.
QString FindDatabaseScripts();
int GetScriptsVersion(); // as it was when this program began: a newer one may have been installed over it by now
