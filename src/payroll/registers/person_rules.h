// What must hold for a person, and what is written and deleted together with one.
#pragma once
#include "data/data_set.h"
#include <QDate>

void DeleteOwnFields(int kind, const Variant& key); // those that the company has added to such a record

// The record joins kdOsoba with the person's rows of cisSubject and EntityItem.

void StartPerson(DataSet& person); // values of a new one
QString ComposeInternalName(const DataSet& person); // "Novák Jan, Ing., Ph.D."
bool NameNeedsUpdate(const DataSet& person); // its parts were changed, the internal name was left as it is

// What is wrong, for the user; empty when all is well. A failed query throws.
QStringList MissingInPerson(const DataSet& person); // fields
QString CheckPersonNumber(const DataSet& person, const QString& field, const Variant& value); // kdoOsCis, kdoRodCislo, kdoNickName
QString CheckPerson(const DataSet& person); // all three
QString EmploymentWithNumber(const Variant& number); // whose it is; empty: nobody's
QString SameBirthday(const DataSet& person); // the question to ask; empty when nobody shares a new birthday
QString IsSurnameCorrected(const DataSet& person); // another one; empty when nothing depends on it

// A birth number tells birthday and sex: "kdoRodCislo" those of the person, "kdoManRC" the birthday of the spouse.
void FollowBirthNumber(DataSet& person, const QString& field);
void TidyPerson(DataSet& person); // before a post: what can be worked out
// In the post's transaction: the key, the other two rows, and who repeats what is changed. False refuses.
bool CompletePerson(DataSet& person, QString& refusal, bool isSurnameCorrected = false);

void ChangePersonStatus(const std::vector<Variant>& entityIds, const Variant& status); // throws

// What goes with a person who is deleted: a line for each kind, empty when there is nothing.
struct PersonDeletion {
    bool allowed = false; // nobody with an employment is deleted
    QString dependents;
};
PersonDeletion PreparePersonDeletion(const Variant& kdoId); // throws
// All or nothing. False: meanwhile something else belongs to the person than `confirmed` says. Throws.
bool DeletePerson(const Variant& kdoId, const PersonDeletion& confirmed);
