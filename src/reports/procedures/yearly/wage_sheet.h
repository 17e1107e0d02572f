// What yearly wage sheets have in common, whatever their shape: who the employee is, and what is read of the monthly sheets.
#pragma once
#include "reports/manager/container.h"

enum SheetLineMark { Always = 1, NoTotal = 2, Since2020 = 4 };
struct SheetLine {
    const char *text, *value; // of vkdMzdList in SQL
    int marks = 0;
};
extern const std::vector<SheetLine> kEmploymentLines; // of one employment
extern const std::vector<SheetLine> kPersonLines; // taxes and net pay; the last one is what the payslips pay out and deduct

QString SheetSum(const SheetLine& line); // in SQL, over the sheets of an employment or a person

// "List": the employments that meet the condition, with their people
ReportTable& ListEmployees(TacContainer& r, const QString& condition);
// Sets that hang on it: addresses, employments, and what was told of the people in this year
ReportTable& AddAddressesAndJobs(TacContainer& r, ReportTable& list); // answers the employments
void AddInsurers(TacContainer& r, ReportTable& list); // "CisloZP": that of each month; who changed his insurer has all on his sheet
void AddChanges(TacContainer& r); // "Duchod", "ZPS", "ZmenyES": pensions, disabilities and where they stood in the register
