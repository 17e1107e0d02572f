// The law's figures for the years that tests compute by.
#pragma once
#include "payroll/calc/state.h"

namespace payroll {

// Fills run with the figures that hold in the month obdId, written as year and month, so that
// 202503 is March 2025.
inline void SetStatutory(RunContext& run, int obdId)
{
    // Must come first: ofYear below reads run.year, and the choice of figures hangs on it.
    run.SetPeriod(obdId);
    Parameters& p = run.parameters;
    // Years before 2024 take the figures of 2024, years after 2026 those of 2026. A further year
    // needs another argument in every call.
    const auto ofYear = [&](double in2024, double in2025, double in2026) {
        return run.year <= 2024 ? in2024 : run.year == 2025 ? in2025 : in2026;
    };
    p.employerSocial = 0.248;
    p.employeeSocial = 0.071;
    p.employerHealth = 0.09;
    p.employeeHealth = 0.045;
    p.minimumHealthBase = ofYear(18900, 20800, 22400);
    p.maximumSocialBase = ofYear(2110416, 2234736, 2350416);
    p.higherTaxLimit = ofYear(131901, 139671, 146901);
    p.agreementWithholdingLimit = ofYear(10000, 11499, 11999);
    p.otherWithholdingLimit = ofYear(4000, 4499, 4499);
    p.reliefBasic = 2570;
    p.reliefDisabilityBasic = 210;
    p.reliefDisabilityExtended = 420;
    p.reliefCardHolder = 1345;
    p.childFirst = 1267;
    p.childSecond = 1860;
    p.childThird = 2320;
    p.minimumBonus = 50;
    p.freeContributions = 50000;
    p.payerFee = 50;
    p.riskContribution = 0.04;
    p.firstReductionLimit = ofYear(256.55, 271.6, 285.78);
    p.secondReductionLimit = ofYear(384.83, 407.4, 428.58);
    p.thirdReductionLimit = ofYear(769.48, 814.8, 856.98);
    run.minimumMonthlyWage = ofYear(18900, 20800, 22400);
    // Net wages that enforcement leaves alone, without and above the limit
    const bool newRule = obdId > 202511;
    // From 202512 on newRule decides, so the zeros given for 2026 are not reached; 202511 still
    // takes 13026.67.
    p.protectedPerDebtor = newRule ? 14101.5 : ofYear(12704.67, 13026.67, 0);
    p.protectedPerDependant = newRule ? 3525.38 : ofYear(3176.17, 3256.67, 0);
    p.deductibleAbove = newRule ? 31521 : ofYear(28585.5, 29310, 0);
}

} // namespace payroll
