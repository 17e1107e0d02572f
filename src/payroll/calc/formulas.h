// Rules of tax, sick pay, working time and vacation that the payroll run, the closing, the annual settlement and the editors share.
#pragma once
#include "payroll/calc/inputs.h"
#include "payroll/calc/parameters.h"

namespace payroll {

// A period YYYYMM so many months later, or earlier when negative.
int ShiftPeriod(int obdId, int months);
int PeriodOf(QDate date);
// What is missing leaves that side open.
inline bool LastsOn(QDate day, QDate from, QDate to) { return (!from.isValid() || from <= day) && (!to.isValid() || day <= to); }

// Average monthly working time. Up to 10 hours are daily ones, more are weekly ones.
double PrumernyMesicniFond(int year, double hours);

// Monthly advance of the income tax in whole crowns; limit is where the higher rate begins.
double VypocetZalohyDane(int year, double base, double limit);

// Whole crowns of the percentage, with the sign of the amount.
double ProcentoCastky(double amount, double percent);

// Hourly average for the compensation of wage in sickness, by the limits of the month in which it began.
double RedukovanyPrumerNahrady(double average, const Parameters& parameters);

// Annual income tax; limit 0: one rate only.
double VypocetRocniDane(double base, double limit);

struct ReliefSplit {
    double reduction = 0; // both 0 or negative
    double bonus = 0;
};
struct ChildBenefitClaim {
    double benefit = 0;
    double tax = 0;
    double minimumBonus = 0;
    double maximumBonus = 0; // 0: none
};
ReliefSplit RozdelSlevuBonus(const ChildBenefitClaim& claim);

// Simple interest in whole crowns, 30 days a month of a year of 360.
double UrokZaMesice(double amount, double yearlyPercent, int months);

// The smaller of value and limit, or the larger; a value of 0 gives the limit.
double LimitHodnoty(bool smaller, double value, double limit);

struct DaySpan {
    QDate from{};
    QDate to{}; // none: one day
    double dailyHours = 0; // what a public holiday counts
    double mark = 0; // not 0: written over each counted day
};
struct DayCount {
    int calendarDays = 0;
    double days = 0;
    double hours = 0;
};
// Working days, holidays and their hours between two dates of one month.
DayCount SpoctiDnyHodinyKalendare(DayTable& days, const DaySpan& span);

// Hours of so many days, cut to quarters.
double ZaokrouhliNaCtvrtDny(double days, double dailyHours);

constexpr int8_t kWholeDays = 0;
constexpr int8_t kQuarterDays = -2; // quarters, or halves when asked
double PrepoctiNaDny(int8_t mode, bool halves, double hours, double dailyHours);

struct VacationClaim {
    int obdId = 0;
    int druhPPV = 0;
    QDate from{}; // kdaDatVZPV
    QDate to{}; // kdaDatKonPV
    double weeks = 0; // kdaDovPocTydnu
    double dailyHours = 0; // kdaPdSkut
    double daysAWeek = 0; // kdaPdRozvrh
    double shortening = 0; // kdaDovKracA
    double worked = 0; // kdaDovOdprD
    double notWorked = 0; // kdaDovNezD
    double coveredDays = 0; // kdaDovRokKd
    double coveredDayHours = 0; // kdaDovRokTPD
    double drawn = 0; // vkdDovBez from January to the previous period
    int mode = 0; // 1 runs on, 2 ends in the period, 9 also clears what remains
};
// What the employment's row says about this year's vacation.
VacationClaim NarokZeZaznamu(const Employment& employment, int obdId);

struct VacationBalance {
    double full = 0; // kdaDovNezkr
    double remaining = 0; // kdaDovBez
    double weeklyHours = 0; // set by the rule
};
// Annual vacation entitlement in hours; balance comes in with the stored values.
void VypocetNarokuDovolene(const VacationClaim& claim, VacationBalance& balance);

struct ServiceYears {
    int anniversary = 0; // years reached in this period, 0 when none
    int step = 0; // one for every five years, at most 5
};
// Length of service over the person's main employments that follow each other.
ServiceYears VypocetLetZamestnani(int obdId, const Employment& employment, std::span<const Employment> ofPerson);

} // namespace payroll
