// Makes a database from the scripts in the folder database/.
#pragma once
#include "data/database.h"

struct NewDatabase {
    QString file;
    QString scripts; // the folder with schema/, sessions/, routines/, seed/, definitions/ and sample/
    QString password; // of the administrator, and of everybody in the sample
    bool sample = false; // with the small company
};
// Throws Error, and then leaves no file behind.
void MakeDatabase(const NewDatabase& wanted);

// The folder database/ beside the program or above it; empty if there is none.
QString FindDatabaseScripts();
