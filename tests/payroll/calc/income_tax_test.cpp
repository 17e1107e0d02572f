// The monthly income tax and the minimum health base against amounts worked out by the law.
#include "payroll/calc/income_tax.h"
#include "payroll/calc/insurance_completion.h"
#include "statutory.h"
#include <gtest/gtest.h>

using namespace payroll;

namespace {
// Reliefs, child reduction and bonus are negative and the taxes positive, so the signs match the
// way the amounts enter the wage.
struct TaxCase {
    const char* name;
    int obdId;
    TaxedIncome income;
    TaxClaims claims;
    double advanceTax, reliefs, childReduction, bonus, withheld;
};
constexpr TaxMode kSigned = TaxMode::Declaration;
constexpr TaxMode kUnsigned = TaxMode::NoDeclaration;

// A child benefit of 3127 meets 3000 - 2570 = 430 of tax, and the other 2697 become a bonus.
// Incomes of 10400 and 10399 have the same tax after rounding, but the bonus looks at the
// unrounded income, and 10399 misses half the minimum wage. Agreements at the limit are withheld
// from, 10000 x 15 % = 1500; one crown more moves them to the advance, where 10001 becomes 10100
// and gives 1515. Withholding drops the fraction: 1724.85 becomes 1724.
const TaxCase kTaxCases[] = {
    {"base rounded up to hundreds", 202501, {.table = 40001}, {kSigned, 2570}, 6015, -2570, 0, 0, 0},
    {"relief takes no more than the tax", 202501, {.table = 10000}, {kSigned, 2570}, 1500, -1500, 0, 0, 0},
    {"at the limit of the higher rate", 202601, {.table = 146900}, {kSigned, 0}, 22035, 0, 0, 0, 0},
    {"taxable benefits are a part of the base", 202501, {.table = 30000, .additions = 1000}, {kSigned, 2570}, 4650, -2570, 0, 0, 0},
    {"additional income is taxed once, with the wage", 202501, {.table = 30000, .advance = 5000}, {kSigned, 2570}, 5250, -2570, 0, 0, 0},
    {"child benefit lowers the tax", 202501, {.table = 40000}, {kSigned, 2570, 1267}, 6000, -2570, -1267, 0, 0},
    {"bonus", 202501, {.table = 20000}, {kSigned, 2570, 3127}, 3000, -2570, -430, -2697, 0},
    {"bonus of 50", 202501, {.table = 25300}, {kSigned, 2570, 1275}, 3795, -2570, -1225, -50, 0},
    {"a bonus below 50 is not paid", 202501, {.table = 25300}, {kSigned, 2570, 1274}, 3795, -2570, -1225, 0, 0},
    {"bonus from half the minimum wage", 202501, {.table = 10400}, {kSigned, 2570, 1267}, 1560, -1560, 0, -1267, 0},
    {"no bonus below it", 202501, {.table = 10399}, {kSigned, 2570, 1267}, 1560, -1560, 0, 0, 0},
    {"agreement at the limit", 202401, {.table = 10000, .agreements = 10000}, {kUnsigned}, 0, 0, 0, 0, 1500},
    {"agreement above the limit", 202401, {.table = 10001, .agreements = 10001}, {kUnsigned}, 1515, 0, 0, 0, 0},
    {"withholding tax is rounded down", 202501, {.table = 11499, .agreements = 11499}, {kUnsigned}, 0, 0, 0, 0, 1724},
    {"small-scope job beside an agreement", 202501, {.table = 15000, .agreements = 11000, .others = 4000}, {kUnsigned}, 0, 0, 0, 0, 2250},
    {"agreement beside another payer's wage", 202501, {.table = 35000, .agreements = 5000, .others = 30000}, {kUnsigned}, 4500, 0, 0, 0,
        750},
    {"benefits of an agreement are withheld with it", 202501, {.table = 5000, .additions = 1000, .agreements = 5000}, {kUnsigned}, 0, 0, 0,
        0, 900},
    {"non-resident's income has no limit", 202501, {.table = 50000, .listed = 50000}, {kUnsigned}, 0, 0, 0, 0, 7500},
    {"withheld by wage code", 202501, {.withheld15 = 1001, .withheld35 = 1001}, {kUnsigned}, 0, 0, 0, 0, 500},
    {"no way of taxation", 202501, {.table = 20000}, {TaxMode::None}, 0, 0, 0, 0, 0},
};

// The expected base is what is missing up to the minimum, not the whole minimum.
struct HealthCase {
    const char* name;
    HealthMonth month;
    double base, insurance;
};
// With 10000 earned 10800 are missing, and 10800 x 13.5 % = 1458. Excluded days shrink the
// minimum: 20800 x 15 / 30 = 10400, less 9000 leaves 1400. In the last case the base is still 5800
// short, but the employee pays nothing, since the compensated 6000 cover it.
const HealthCase kHealthCases[] = {
    {"part-time pay", {.base = 10000, .paid = 450, .countedDays = 31, .daysInMonth = 31}, 10800, 1458},
    {"nothing missing", {.base = 20800, .paid = 936, .countedDays = 31, .daysInMonth = 31}, 0, 0},
    {"half of the month sick", {.base = 9000, .paid = 405, .countedDays = 30, .excludedDays = 15, .daysInMonth = 30}, 1400, 189},
    {"sick all month", {.countedDays = 30, .excludedDays = 30, .daysInMonth = 30}, 0, 0},
    {"unpaid leave", {.countedDays = 30, .daysInMonth = 30}, 20800, 2808},
    {"idle time is the employer's", {.base = 15000, .paid = 675, .compensated = 6000, .countedDays = 30, .daysInMonth = 30}, 5800, 0},
};
}

TEST(IncomeTax, FollowsTheLaw)
{
    for (const TaxCase& c : kTaxCases) {
        SCOPED_TRACE(c.name);
        // A fresh context for each case keeps the limits of one year from leaking into the next.
        RunContext run;
        SetStatutory(run, c.obdId);
        const IncomeTax tax = ComputeIncomeTax(run, c.income, c.claims);
        EXPECT_EQ(tax.advanceTax, c.advanceTax);
        EXPECT_EQ(tax.reliefs, c.reliefs);
        EXPECT_EQ(tax.childReduction, c.childReduction);
        EXPECT_EQ(tax.bonus, c.bonus);
        EXPECT_EQ(tax.Withheld(), c.withheld);
        // Whatever way the income is taxed, its parts must add up to what was paid; an amount
        // taxed twice or left out shows here even if the taxes happen to agree.
        const double income = tax.table + tax.advanceIncome + tax.withheldIncome + c.income.withheld35;
        EXPECT_EQ(income, c.income.Paid()) << "income got lost";
    }
}

TEST(MinimumHealthBase, FollowsTheLaw)
{
    // One context serves all the cases because they belong to the same month.
    RunContext run;
    SetStatutory(run, 202501);
    for (const HealthCase& c : kHealthCases) {
        SCOPED_TRACE(c.name);
        const HealthTopUp topUp = MinimumHealthInsurance(run.parameters, c.month);
        EXPECT_EQ(topUp.base, c.base);
        EXPECT_EQ(topUp.insurance, c.insurance);
    }
}
