// What must hold for employments, whichever screen changes them. The rows are those of kdaPracPom; a failed query throws.
#pragma once
#include "core/ds.h"

// Checked and written in the transaction that posts the row. False: its `Refusal` says why. Archive and primary employment are
// put right, which its `Notice` tells; when this row is the primary one, the person's other rows aren't any more.
bool CompleteEmployment(IfwDEO& employment, const QString& numberName);
bool IsPrimaryChanged(const DataSet& employment); // other rows will change with it

bool IsEmploymentNumberFree(const Variant& number, const Variant& ownId); // an empty one is
QString NumberIsTaken(const QString& numberName);
bool HasPrimaryEmployment(const Variant& kdoId, const Variant& exceptKdaId = 0, bool inArchive = false); // false: one there is none
// Nobody is paid without a primary employment. One in the archive is none while the person has others: the latest of those that last
// takes its place. The excepted row is left as it is, and never chosen.
void PassPrimaryOn(const Variant& person, const Variant& exceptKdaId = 0);
QString ArchivableCondition(); // " AND .." on kdaPracPom: those that may go to the archive
// A table of the chosen employments (kdaId) that can be given something, with their place among the chosen.
QString ChosenEmployments(const QStringList& employments);
void RequireAllChosen(qint64 found, const QStringList& employments); // throws when somebody changed them while they were being chosen
QString MissingValuesText(const QStringList& captions);

// Deleting one with all that hangs on it

// Counts what would go, asks, and deletes all or nothing. False: refused, failed or not wanted; the user was told.
bool DeleteEmployment(int kdaId);
