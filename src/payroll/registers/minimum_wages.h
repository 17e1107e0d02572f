// Minimum wages for other weekly working hours than the statutory ones: an hour of a shorter week has to bring more.
#pragma once
#include "data/data_set.h"

// Which rates the law knew at a time.
enum class MinimumWageRules {
    Reduced = 1, // for the young, for new employees and for recipients of an invalidity pension; before 2013
    OneRate,
    Invalidity, // a rate of its own for recipients of an invalidity pension; August 2013 to 2016
    OneRateAgain
};
MinimumWageRules MinimumWageRulesOf(int period);

// What the law sets in one interval of validity.
struct StatutoryWage {
    int period = 0; // its first
    double monthly = 0, hourly = 0;
    double monthlyInvalidity = 0, hourlyInvalidity = 0;
};
// Writes the rates for weekly hours (0: a month's wage) into minMzda1 to minMzda5 of a row that is being edited.
void SetMinimumWage(DataSet& row, const StatutoryWage& statutory, double weeklyHours);
