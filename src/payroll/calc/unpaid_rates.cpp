// Percentages, rates and premiums that somebody has, and that his way of pay doesn't use. The run and the monthly check find them alike.
#include "base/texts.h"
#include "payroll/calc/phases.h"

namespace payroll {

namespace {
constexpr int kHomeWorkers = 2; // group of workers

struct Wage {
    TVetaProf key;
    const Profession* profession;
    double hours;
};

// Those of the month, with the one that the run takes from the calendar.
std::vector<Wage> WagesOf(const EmploymentState& e, double composed)
{
    std::vector<Wage> wages;
    for (const MonthlyInput& input : e.inputs)
        if (codes::kBasicWages.Has(input.mda_mdkodId))
            wages.push_back({{.hsId = input.mda_hsId, .saaId = input.mda_saaId, .zakazka = input.mdaZakazka},
                e.run.professions.Find(input.mda_saaId), input.sumMdaHod});
    if (composed != 0) wages.push_back({HomeKey(e), e.profession, composed});
    return wages;
}

bool Uses(EmploymentState& e, const Wage& wage, int code, double rate)
{
    const int method = wage.profession ? wage.profession->cisZvProf / 10 : 0;
    switch (code) {
    case codes::kShareBase: return method == 8 && HasInput(e, codes::kShareOfBase); // these three also without hours
    case codes::kShareOfBase: return method == 8 && HasInput(e, codes::kShareBase);
    case codes::kAddedToSalary: return method == 8;
    case codes::kGroupRate: return wage.hours != 0 && (method == 2 || method == 4) && e.run.parameters.collectiveWage;
    case codes::kShiftRate: return wage.hours != 0 && (method == 3 || method == 4);
    case codes::kPremiumPercent: return wage.hours != 0 && wage.profession && TakesPremium(e, *wage.profession);
    default: return wage.hours != 0 && method != 9 && codes::kPremiumKinds.Has(code) && (rate > 0 || e.run.customer.premiumCriteria);
    }
}

// An entry holds for the wages of its place or, where none stands there, for all.
bool IsUsed(EmploymentState& e, const std::vector<Wage>& wages, const MonthlyInput& input)
{
    const auto isThere = [&](const Wage& wage) { return wage.key.hsId == input.mda_hsId && wage.key.saaId == input.mda_saaId; };
    const bool anywhere = std::ranges::none_of(wages, isThere);
    return std::ranges::any_of(
        wages, [&](const Wage& wage) { return (anywhere || isThere(wage)) && Uses(e, wage, input.mda_mdkodId, input.sumMdaHod); });
}

// What a standing rate is paid by.
enum class Basis { None, Hours, WorkingDays, BasicWage, HomeWork };

Basis BasisOf(const EmploymentState& e, const StandingRate& rate)
{
    const auto byMethod = [](char method) { return method == 'E' ? Basis::WorkingDays : Basis::Hours; };
    const int code = rate.kdm_mdkodId;
    switch (code) {
    case codes::kLeadershipAllowance: return byMethod(e.run.parameters.method1480);
    case codes::kLanguages: return byMethod(e.run.parameters.method1670);
    case codes::kHardConditionsOfMonth:
    case codes::kPerHour:
    case codes::kPerHourOrMonth: return Basis::Hours;
    case codes::kFlatAllowance: return Basis::WorkingDays;
    case codes::kFlatAllowanceOfMonth: return rate.kdmParametr ? Basis::BasicWage : Basis::WorkingDays;
    case codes::kHomeOfficeByShare:
    case codes::kShareOfPay: return Basis::HomeWork;
    default: return codes::kPremiums.Has(code) || codes::kSalaryPremiums.Has(code) ? Basis::BasicWage : Basis::None;
    }
}

// A percentage of the tariff pays nobody who has none.
bool LacksTariff(const EmploymentState& e, const StandingRate& rate)
{
    const bool isShare = codes::kSalaryPremiums.Has(rate.kdm_mdkodId) && rate.kdmSazbaHod == 0 && rate.kdmSazbaMes == 0;
    return isShare && !IsPaidByMonth(e) && !HasHourlyRate(e, codes::kBasicWage);
}

bool IsUsed(const EmploymentState& e, const std::vector<Wage>& wages, const StandingRate& rate)
{
    const auto hasHours = [](const Wage& wage) { return wage.hours != 0; };
    const auto pays = [&](const Wage& wage) { return hasHours(wage) && wage.profession && TakesStandingPremium(*wage.profession, rate); };
    if (rate.kdmProcento == 0 && rate.kdmSazbaHod == 0 && rate.kdmSazbaMes == 0) return true;
    switch (BasisOf(e, rate)) {
    case Basis::Hours: return e.sheet.vkdHodOdprac != 0 || std::ranges::any_of(wages, hasHours);
    case Basis::WorkingDays: return IsEmployee(e);
    case Basis::BasicWage: return !LacksTariff(e, rate) && std::ranges::any_of(wages, pays);
    case Basis::HomeWork: return e.row.CisSkupPrac == kHomeWorkers;
    case Basis::None: break;
    }
    return true;
}

void Report(EmploymentState& e, int code, int paying)
{
    e.Log({.zprava = FillText("kód %s se nevyplácí, mzda ho nepoužívá: částku zadejte v Měsíčních datech kódem %s !!!",
               {e.run.Code(code).mdkodKod, e.run.Code(paying).mdkodKod}),
        .priznak = kFault});
}
}

void CheckUnusedRates(EmploymentState& employment, double composed)
{
    const auto isPay = [](const MonthlyInput& input) {
        return input.sumMdaPenRuc != 0 && (codes::kBasicWages.Has(input.mda_mdkodId) || codes::kAgreementPay.Has(input.mda_mdkodId));
    };
    const bool worked = composed != 0 || employment.sheet.vkdHodOdprac != 0 || std::ranges::any_of(employment.inputs, isPay);
    if (!worked) return;
    const std::vector<Wage> wages = WagesOf(employment, composed);
    for (const MonthlyInput& input : employment.inputs)
        if (codes::kUsedByWages.Has(input.mda_mdkodId) && !IsUsed(employment, wages, input))
            Report(employment, input.mda_mdkodId, codes::kPremium + 1);
    for (const StandingRate& rate : employment.standingRates)
        if (!HasInput(employment, rate.kdm_mdkodId) && !IsUsed(employment, wages, rate))
            Report(employment, rate.kdm_mdkodId, rate.kdm_mdkodId);
}

} // namespace payroll
