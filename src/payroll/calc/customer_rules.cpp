#include "payroll/calc/customer_rules.h"
#include <algorithm>
#include <vector>

namespace payroll {

namespace {
struct CustomerRule {
    bool CustomerRules::*rule;
    std::vector<int> types;
};
}

CustomerRules RulesOfInstallation(int type)
{
    using R = CustomerRules;
    static const std::vector<CustomerRule> table = {
        {&R::quietCarryOver, {4}},
        {&R::fictitiousWage, {5}},
        {&R::unionFeeWithoutSeverance, {7}},
        {&R::fullFundPremium, {11}},
        {&R::overtimeBank, {18}},
        {&R::centrePremium, {21, 86, 87, 88, 89}},
        {&R::splitByOrder, {30, 92, 154}},
        {&R::withheldOvertime, {43}},
        {&R::flexibleFund, {76}},
        {&R::perMilleFromSocialBase, {79}},
        {&R::liabilityByProfession, {84}},
        {&R::ordersFromEmployment, {92, 154}},
        {&R::serviceVacation, {92}},
        {&R::perMilleFromNet, {108}},
        {&R::attendancePremium, {110, 123}},
        {&R::employeeLoans, {110, 123}},
        {&R::capMonthlyPremiums, {110, 123}},
        {&R::reportUndeducted, {110, 123}},
        {&R::singleShift, {110, 123}},
        {&R::sumBasicWages, {110, 122, 123, 127}},
        {&R::checkClockedHours, {122, 127}},
        {&R::loyaltyBonus, {141}},
        {&R::premiumCriteria, {141}},
        {&R::perMilleFromTaxedPay, {153}},
        {&R::liabilityByOrder, {154}},
        {&R::payOutInCrowns, {157}},
        {&R::centrePremiumByCategory, {169}},
        {&R::checkShortTimeOvertime, {169}},
    };
    CustomerRules rules;
    for (const CustomerRule& row : table) rules.*row.rule = std::ranges::find(row.types, type) != row.types.end();
    return rules;
}

} // namespace payroll
