// The stored orders of a report: a sort group has an ORDER BY text for each data set that it concerns, and a name in every language.
#pragma once
#include "core/db.h"

struct SortGroupItem {
    QString id, dataSet, orderBy;
    bool isChanged = false; // and has to be written
};

struct SortGroup {
    QString id;
    bool isDefault = false, isStored = false;
    std::vector<TfwLangText> names = {};
    std::vector<SortGroupItem> items = {};

    QString ShownName() const; // in the user's language, behind "*" for the default one
};

std::vector<SortGroup> ReadSortGroupList(const QString& repID); // those with a name in the user's language
QStringList ReadSortableSets(const QString& repID); // the names of its data sets

// All or nothing; they throw, and then nothing was written.
void SaveSortGroup(const QString& repID, const SortGroup& group); // stored items that it hasn't got any more go
void DeleteSortGroup(const QString& id);
