// What papers about somebody's year have in common.
#pragma once
#include "reports/manager/container.h"

// In which months a condition held: a number whose k-th digit from the right is 1 for month k, also for who has several employments
QString MonthFlags(const QString& condition, const QString& period = "vkd_obdId");
QString MonthsText(qint64 flags); // "1-4, 6"
ReportTable& PrintMonths(ReportTable& table, const std::vector<TRepColumnsRec>& flags); // such columns, as these texts

// Names and numbers of people in SQL. #Person# has some of these columns: the first one counts.
inline constexpr char kSurnameFirst[] = "LTRIM(ISNULL(kdoTitul+' ','')+kdoPrijmeni+' '+kdoJmeno+ISNULL(' '+kdoTitulZa,'')) AS JmenoSlozene";
QString BirthNumber(const char* number, const QString& without); // "850412/1234", or what stands there for who has none
QString DayText(const char* date); // "12.4.1985"

// Addresses of the people in a set; the usual one is also theirs as "Bydliste".
ReportTable& AddAddresses(TacContainer& r, const char* name, ReportTable& people, const char* peopleName);
// Children of these people for whom the tax relief was claimed in PeriodTo's year, and in which months
ReportTable& AddChildren(TacContainer& r, const char* name, const char* people);
