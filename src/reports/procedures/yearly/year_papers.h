// What papers about somebody's year have in common.
#pragma once
#include "reports/manager/container.h"

constexpr int kResidenceTold = 2016; // since then people say where they are taxed; before, it followed from address and taxation

// SQL for each month of a year: $m is its number, $mm the same with two digits.
QString EachMonth(const QString& sql, const char* between = ", ");
// In which months a condition held: a number whose k-th digit from the right is 1 for month k, also for who has several employments
QString MonthFlags(const QString& condition, const QString& period = "vkd_obdId");
QString MonthsText(qint64 flags); // "1-4, 6"
ReportTable& PrintMonths(ReportTable& table, const std::vector<TRepColumnsRec>& flags); // such columns, as these texts

// Names and numbers of people in SQL. #Person# has some of these columns: the first one counts.
constexpr char kSurnameFirst[] = "LTRIM(ISNULL(kdoTitul+' ','')+kdoPrijmeni+' '+kdoJmeno+ISNULL(' '+kdoTitulZa,'')) AS JmenoSlozene";
QString BirthNumber(const char* number, const QString& without); // "850412/1234", or what stands there for who has none
QString DayText(const char* date); // "12.4.1985"

void LetEmployee(TacContainer& r); // #Employee#: columns of acvZamestnanci that yearly lists have in common

// A person's taxes in the sheets of vkdMzdList, in SQL. What counts as income with withheld tax differs.
extern const std::vector<ReportFigure> kTaxation;
QString SumsOfTaxes(const char* withheldIncome);

// Addresses of the people in a set; the usual one is also theirs as "Bydliste".
ReportTable& AddAddresses(TacContainer& r, const char* name, ReportTable& people, const char* peopleName);
// Children of these people for whom the tax relief was claimed in PeriodTo's year, and in which months
ReportTable& AddChildren(TacContainer& r, const char* name, const char* people);

// From the year's first month to PeriodTo, which is the current one if none was chosen. The header tells the days, too: offices want them.
void ChooseMonthsOfYear(TacContainer& r);
// Without a year: that of the months asked for if it is closed, else the last one that is
void LetClosedYear(TacContainer& r);
// Papers for employees are printed for the months that were chosen; started on people without any, for a closed year. False: there is
// nothing to print, and the reason is said.
bool ChooseMonthsOfPapers(TacContainer& r, const char* beforeProc);
// A signed paper prints the columns of its person. What a set of his own says is taken over to them; names that end in "Text" are texts.
void PrintOnPaper(ReportTable& people, const ReportRows& figures, const char* key, const std::vector<TRepColumnsRec>& columns);
