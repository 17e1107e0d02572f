// One employment with its person, as the edit page works on it; no window is needed.
#pragma once
#include "core/fw_data_set.h"

// A field that shows a row of a shared list by its key.
struct EmploymentLookup {
    const char *name, *keyField, *list;
    const char* shown; // the first of these fields stands in the editor, the others only in its list
    const char* listKey = nullptr; // nullptr: the list's own
};
const EmploymentLookup& FindEmploymentLookup(const QString& name);

// Macro ID: the kdaEntityID. Saving writes changed columns of kdOsoba to the person; a new row never makes one.
std::unique_ptr<TfwDataSet> MakeEmploymentDataSet();

void StartEmployment(DataSet& employment); // values of a new one
void FollowPerson(DataSet& employment); // somebody was chosen: proposes number and primary employment
void FollowEmploymentNumber(DataSet& employment); // while nobody is chosen: whose personal number it is
void FollowWorkPosition(DataSet& employment); // profession and CZ-ISCO; may ask

// Before the post: what is missing or wrong, what doesn't fit together. Asks and corrects. False: refused, the user was told.
bool CheckEmployment(DataSet& employment);
// For those who check employments themselves: what is missing or wrong, and what follows from other values
QString FindEmploymentFault(const DataSet& employment);
int ExpectedIcse(int kind, int duration); // 0: any
int FindOtherIcse(const DataSet& employment); // the one that should stand there; 0: it fits, or is the user's own choice
// A fixed term without an end date was typed: it may end with a colleague's return. Asks; false: the date is missing.
bool ConfirmOpenTerm(const DataSet& record, const char* duration, const char* end);
void FollowChangedVacation(DataSet& employment); // when dates or working time were changed

constexpr const char* kEmployablePersons = "kdo_ppsId IN (1,3,4) AND kdoArchiv=0";
QString InsurerState(const Variant& kdoId, const Variant& insurer); // "Přihlášen(a)"; empty without an insurer
