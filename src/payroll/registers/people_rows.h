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
