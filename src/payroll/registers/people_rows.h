// Rows that are entered for many people at once, and deleted again: of those alone whom the user may see.
#pragma once
#include "base/variant.h"
#include <QStringList>
#include <vector>

struct PeopleTable {
    const char *name, *key;
    const char* person; // the column with kdoId
};

QString ReceiversSQL(); // who can be given a row: each person once, with the primary employment
// The next two do it for all or for none, and throw.
// In their order; answers the first one's key.
int EnterForPeople(const PeopleTable& table, const std::vector<std::pair<QString, Variant>>& values, const QStringList& persons);
void DeleteOfPeople(const PeopleTable& table, const QStringList& rows);
QString OfVisiblePeople(const QString& person); // " AND .." on that column; empty when the user may see everybody
bool IsVisiblePerson(const Variant& kdoId);
// The same on kdOsoba. The other persons of whom the user sees an employment are among them: who they are, no more.
QString KnownPersonsCondition();
