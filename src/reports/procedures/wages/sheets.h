// What the sheets by cost centre have in common.
#pragma once
#include "reports/manager/container.h"

// #Lines# are the payslip lines of the header's months, with the columns of acvPolozkyStredisek: of the centres that the user may see and
// has picked. Sheets whose code begins with pam5 read those of all plants, each in place of a centre. True: it is one of them.
bool ReadLines(TacContainer& r);
// #Homes#: a condition on acvZamestnanci for employees of the centres that the user has picked, or of the pay centres if he orders by them
void ChooseHomes(TacContainer& r);
double PayrollParameter(TacContainer& r, int type); // as it is in PeriodTo
void ShowCentres(TacContainer& r, ReportTable& sheet); // above their rows, or beside them in a table
// The rows of all centres added up, for each value of `by`
ReportTable& SumsOfCentres(TacContainer& r, const QString& name, const ReportTable& sheet, const QString& by = {});
// A sheet has its figures for each group of employees side by side: "MMzda_1", "MMzda_2" for the groups "_1", "_2". Printed they stand
// below each other, in columns "MMzda".
using StaffGroups = std::vector<std::pair<QString, QString>>; // ends of the names, captions
void PrintByGroup(
    TacContainer& r, const QString& name, const ReportTable& sheet, const StaffGroups& groups, const std::vector<TRepColumnsRec>& columns);
void NumberRows(const ReportRows& rows); // in "Id", from 1
