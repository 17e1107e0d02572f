// Copies of stored rows, for whoever duplicates screens, reports and filters. They throw, and belong to their caller's transaction.
#pragma once
#include "core/db.h"
#include <QMap>

// With all columns that the table has. `changed` says which get another value, in SQL; the time of the last change is always new.
void CopyRows(
    const QString& table, const QString& where, const QMap<QString, QString>& changed, const std::vector<SqlParameter>& parameters);
void CopyLangTexts(int objectType, const QString& from, const QString& to, const QString& suffix = {}); // behind the names

// The valid rows that belong to an owner: `table` has the columns `prefix`ID and `prefix`Valid. `copyParts` copies what belongs to each.
struct OwnedRows {
    QString table, prefix, owner; // the column with the owner's key
    QMap<QString, QString> changed = {}; // as above
};
void CopyOwnedRows(const OwnedRows& rows, const QString& from, const QString& to,
    const std::function<void(const QString& row, const QString& copy)>& copyParts = {});

// An SQL command that belongs to the copy alone, even if the first one is offered by its name. Null stays null.
Variant CopySqlCommand(const Variant& command);

// With its names and rows. Where it stands in the list, and whether it is hidden there, starts anew or is copied too.
enum class FilterPlace { Anew, Copied };
QString CopyFilter(
    const QString& filter, const QMap<QString, QString>& changed, const QString& suffix = {}, FilterPlace place = FilterPlace::Anew);
void CopyObjectFilters(const QString& from, const QString& to, FilterPlace place);
