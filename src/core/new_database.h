// Makes a database from the scripts in the folder database/.
#pragma once
#include "data/database.h"

struct NewDatabase {
    QString file;
    QString scripts; // the folder with schema/, sessions/, routines/, seed/ and sample/
    QString password; // of the administrator
    bool sample = false; // with the small company
};
// Throws Error, and then leaves no file behind.
void MakeDatabase(const NewDatabase& wanted);

// Runs the scripts of a folder in the order of their names.
void RunScripts(Database& database, const QString& folder);
QStringList SplitBatches(const QString& script); // at the lines GO
void SetAdministratorPassword(Database& database, const QString& password);
