// The filters that are kept for an object: for the data set of a screen, or for a report.
#pragma once
#include "core/db.h"
#include "forms/filter_condition.h"

enum class FilterObject { DataSet = 1, Report = 2 }; // fltType

struct StoredFilter {
    QString id, group = {}; // who may change it
    QString condition = {};
    bool isPublic = false, isDefault = false;
    bool isNew = false; // nothing is stored yet
    std::vector<TfwLangText> names = {};

    QString ShownName() const; // in the user's language, behind "*" for default ones
};

std::vector<StoredFilter> ReadStoredFilters(const QString& object); // the user's own and the public ones
// Those that a screen offers for one of its data sets, with their names in the user's language only.
std::vector<StoredFilter> ReadOfferedFilters(const QString& formID, const QString& dataSet);
std::vector<FilterRow> ReadFilterRows(const QString& filter, const std::vector<FilterColumn>& columns);
// Of the group's public filters one is the default. False: that place is taken, or the user has no right to it.
bool MayBePublicDefault(const QString& object, const QString& filter, const QString& group);
bool HasPublicDefault(const QString& object, const QString& filter, const QString& group); // another one than `filter`
QString OneDefaultOnly(); // says that to the user

// All or nothing; they throw, and then nothing was written.
void SaveStoredFilter(FilterObject type, const QString& object, const StoredFilter& filter, const std::vector<FilterRow>& rows,
    const std::vector<FilterColumn>& columns);
QString CopyStoredFilter(const QString& filter); // the copy's key
void DeleteStoredFilter(const QString& filter);
