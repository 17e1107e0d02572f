// The documents that can be filed.
#pragma once
#include "efiling/filing.h"
#include "payroll/registers/repeated_values.h"

const FilingType& LookupFilingType(const QString& code); // letter case doesn't matter; throws Error for an unknown one
OfficeRecords RecordsThatFollow(); // the register
void CheckUnsentClaims(); // once more: the month was calculated, and benefits may have moved, or were typed anew
// The office refused a batch, or it is being deleted: its records are open again. What was corrected since it left is right in them, too.
// Answers what that replaced, a line for each record: a clerk may have typed it.
QStringList ReopenFilings(const FilingType& type, int batch, bool isDeleted);
