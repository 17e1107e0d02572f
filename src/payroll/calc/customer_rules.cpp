#include "payroll/calc/customer_rules.h"
#include "payroll/calc/wage_codes.h"
#include <algorithm>
#include <vector>

namespace payroll {

namespace {
using Types = std::vector<int>;
struct CustomerName {
    const char* name;
    Types types;
};
struct CustomerRule {
    bool CustomerRules::*rule;
    Types types;
};
struct CustomerWageCode {
    int mdkodId;
    Types types;
};

const std::vector<CustomerName> kCustomerNames = {
    {"MURELO", {10}},
    {"DELORAN", {11}},
    {"TUMEK", {18}},
    {"DRUSOV4ALL", {21, 86, 87, 88, 89}},
    {"FEROLIT", {30, 98, 115, 134, 143, 145, 159, 161}},
    {"HASMURO", {31, 73, 74}},
    {"QUAMBE", {40}},
    {"GRIBEL", {43}},
    {"SABORN", {57}},
    {"WALTIMO", {84}},
    {"KALINDO", {92}},
    {"VERBOS", {110, 123}},
    {"LUSATIN", {122, 127, 130}},
    {"NORDEM", {141}},
};

const std::vector<CustomerWageCode> kCustomerWageCodes = {
    {codes::kClockedHours, {122, 127, 169}},
    {codes::kBankedHours, {18, 76}},
    {codes::kTimeOffForOvertime, {43}},
    {codes::kOtherWork, {110, 122, 123, 127, 169}},
    {codes::kOverheadWage, {110, 122, 123, 127, 169}},
    {codes::kOverheadWage2, {110, 122, 123, 127, 169}},
    {codes::kHourlyWageOfOthers, {4, 110, 122, 123, 127, 169}},
    {codes::kDaysByAverage, {110, 123}},
    {codes::kLoan, {110, 123}},
    {codes::kLoanInterest, {110, 123}},
    {codes::kPerMilleOfPay, {79, 108}},
    {codes::kPerMilleOfBase, {79}},
};

const std::vector<CustomerName> kImportProcedures = {
    {"D1", {92}},
    {"MzdyP0", {110}},
    {"ZEFT", {153}},
    {"AA_RPV", {169}},
    {"DOP_HOD", {169}},
};

const std::vector<CustomerName> kAnetCodes = {{"V1", {112}}, {"V2", {113}}, {"V3", {114}}};

using R = CustomerRules;
const std::vector<CustomerRule> kCustomerRules = {
    {&R::quietCarryOver, {4}},
    {&R::supplementaryVacationFirst, {4}},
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
    {&R::topsUpHours, {169}},
    {&R::hasPayHistory, {155, 156}},
    {&R::checkShortTimeOvertime, {169}},
    {&R::reportsOtherFunds, {169}},
    {&R::reportsFunctions, {41}},
    {&R::reportsPremiumRates, {72}},
    {&R::payslipsShowCosts, {64}},
    {&R::payslipsPartEntered, {110}},
    {&R::payslipsByKind, {11}},
    {&R::payslipsByCentre, {19}},
    {&R::payslipsNameProfessions, {10, 72}},
    {&R::payslipsShowLoans, {72}},
    {&R::payslipsMarkUntaxed, {169}},
    {&R::payslipsInOneMail, {150}},
    {&R::payslipsEndWithInsurer, {57}},
    {&R::payslipsWithYear, {31, 73, 74}},
    {&R::payslipsWithLunches, {92}},
    {&R::payslipsWithNotes, {62, 76}},
    {&R::payslipsWithInputNotes, {62}},
    {&R::asksForToday, {126}},
    {&R::hasOffices, {126}},
    {&R::hasChipReader, {169}},
    {&R::hasWorkSlips, {110, 123, 141}},
    {&R::hasPayReports, {62, 76}},
    {&R::hasStaffReport, {92}},
    {&R::hasTrainingCatalogue, {97}},
    {&R::hasDormitory, {110}},
    {&R::sortsWageCodes, {11, 169}},
    {&R::savesUnderJobNumbers, {43}},
    {&R::choosesPaymentHeads, {18}},
    {&R::stagesImports, {62, 63, 162}},
    {&R::importsBankedHours, {18}},
    {&R::importsClockedHours, {122, 127}},
    {&R::importsHoursOfOthers, {4}},
    {&R::importsByCategory, {169}},
    {&R::importsEmptyPremiums, {141}},
    {&R::hasAnet, {112, 113, 114}},
    {&R::hasNoTerminals, {110, 123, 141}},
    {&R::hasPieceWorkers, {11}},
    {&R::namesByPerson, {4, 18}},
    {&R::assignsCentres, {110, 123}},
    {&R::addsCentres, {18, 154}},
    {&R::hasLateTitles, {4, 110, 112, 113, 114, 123}},
    {&R::handsOverPersonalData, {154}},
    {&R::handsOverAgencies, {141}},
};
}

CustomerRules RulesOfInstallation(int type)
{
    const auto holds = [&](const auto& row) { return std::ranges::find(row.types, type) != row.types.end(); };
    CustomerRules rules;
    for (const CustomerRule& row : kCustomerRules) rules.*row.rule = holds(row);
    for (const CustomerWageCode& row : kCustomerWageCodes) rules.wageCodes[row.mdkodId] = holds(row);
    for (const CustomerName& row : kImportProcedures)
        if (holds(row)) rules.importProcedures.push_back(row.name);
    if (const auto code = std::ranges::find_if(kAnetCodes, holds); code != kAnetCodes.end()) rules.anetCode = code->name;
    const auto named = std::ranges::find_if(kCustomerNames, holds);
    if (named != kCustomerNames.end()) rules.name = named->name;
    return rules;
}

} // namespace payroll
