/*
 * Works out minimum wages for one interval of validity and puts them into the columns of a row.
 * The statutory amounts become a basic one for the given week, and the interval's period decides
 * whether an invalidity rate or shares of the basic amount follow.
 */
#include "payroll/registers/minimum_wages.h"
#include "payroll/calc/rounding.h"

namespace {

constexpr int kFirstOneRate = 201300, kLastOneRate = 201307, kLastInvalidityRate = 201612;
constexpr double kStatutoryWeek = 40;
struct ReducedRate {
    const char* field;
    double share;
};
constexpr ReducedRate kReducedRates[] = {{"minMzda2", 0.9}, {"minMzda3", 0.8}, {"minMzda4", 0.75}, {"minMzda5", 0.5}};

double UpToTenths(double amount) { return payroll::HorniCelaCast(amount * 10) / 10.0; }

}

MinimumWageRules MinimumWageRulesOf(int period)
{
    if (period < kFirstOneRate) return MinimumWageRules::Reduced;
    if (period <= kLastOneRate) return MinimumWageRules::OneRate;
    return period <= kLastInvalidityRate ? MinimumWageRules::Invalidity : MinimumWageRules::OneRateAgain;
}

void SetMinimumWage(DataSet& row, const StatutoryWage& statutory, double weeklyHours)
{
    const bool isMonthly = weeklyHours <= 0;
    const auto forWeek = [&](double monthly, double hourly) {
        // Fewer hours have to earn as much as the full week: 60 an hour becomes 60*40/37.5=64 at
        // 37.5 hours.
        return isMonthly ? monthly : weeklyHours == kStatutoryWeek ? hourly : hourly * kStatutoryWeek / weeklyHours;
    };
    const auto stored = [&](double amount) { return isMonthly || weeklyHours == kStatutoryWeek ? amount : UpToTenths(amount); };
    const double basic = forWeek(statutory.monthly, statutory.hourly);
    row.SetValue("minMzda1", stored(basic));
    if (statutory.period > kLastOneRate) row.SetValue("minMzda5", stored(forWeek(statutory.monthlyInvalidity, statutory.hourlyInvalidity)));
    if (MinimumWageRulesOf(statutory.period) != MinimumWageRules::Reduced) return;
    // The shares are taken of the amount before its rounding: 8000 a month gives 7200, 6400, 6000
    // and 4000.
    for (const ReducedRate& rate : kReducedRates)
        row.SetValue(rate.field, isMonthly ? payroll::HorniCelaCast(basic * rate.share) : UpToTenths(basic * rate.share));
}
