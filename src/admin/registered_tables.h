// The tables that the program's metadata speak of (_Tables), and the logs of what changes in them. All of it throws.
#pragma once
#include <QString>

void RegisterTable(const QString& table); // with its column prefix and key; its name is its text in all languages

// From now on the old values of each changed or deleted row go to the table's log, "kdOsobaLog", while tblLog is set. A log that is there
// already gets the columns that the table has now.
void StartChangeLog(const QString& table);
