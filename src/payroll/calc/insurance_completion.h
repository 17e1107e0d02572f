// The minimum base of the health insurance: a rule of amounts and days, without a state.
#pragma once
#include "payroll/calc/parameters.h"

namespace payroll {

struct HealthMonth {
    double base = 0;
    double paid = 0; // insurance already taken
    double compensated = 0; // part of the minimum that compensations paid below the average stand for
    int countedDays = 0;
    double excludedDays = 0; // of a closed month they may be a share of this one
    int daysInMonth = 0;
};
struct HealthTopUp {
    double base = 0; // added to the assessment base
    double insurance = 0; // still to be taken from the employee
};
HealthTopUp MinimumHealthInsurance(const Parameters& parameters, const HealthMonth& month);

} // namespace payroll
