// How claims share an attached pay, and what becomes of their debts.
#include "case_state.h"
#include "payroll/calc/enforcement.h"
#include "payroll/calc/phases.h"
#include "payroll/calc/run.h"
#include "statutory.h"
#include <gtest/gtest.h>

using namespace payroll;

namespace {
const QDate kOld(2020, 5, 1), kMay(2023, 5, 1);

struct SharingCase {
    const char* name;
    double base; // left after the protected amount
    bool twoThirds;
    std::vector<Claim> claims;
    std::vector<double> deducted;
    double fee;
};

// Limit 20000, so that the base 20000 gives thirds of 6666.
const SharingCase kSharingCases[] = {
    {"ordinary claims have the first third", 20000, false, {{7350, kMay, 50000}}, {6616}, 50},
    {"the fee is a third of a small deduction", 300, false, {{7350, kMay, 50000}}, {66}, 34},
    {"... of what claims with a fee bring", 300, false, {{7350, kOld, 86}, {7350, kMay, 9000}}, {86, 9}, 5},
    {"no fee for an old claim", 20000, false, {{7350, kOld, 50000}}, {6666}, 0},
    {"an old claim that takes all leaves no fee", 20000, false, {{7350, kOld, 6666}, {7350, kMay, 9000}}, {6666, 0}, 0},
    {"preferred claims have both", 20000, false, {{7330, kOld, 50000}}, {13332}, 0},
    {"earlier ordinary claim goes first in the first third", 20000, false, {{7350, kOld, 1000}, {7330, kMay, 50000}}, {1000, 12282}, 50},
    {"one day shares in proportion", 20000, false, {{7350, kOld, 10000}, {7350, kOld, 30000}, {7350, kMay, 900}}, {1667, 4999, 0}, 0},
    {"one day shares across another kind of claim", 13332, false, {{7330, kOld, 9000}, {7350, kOld, 1}, {7330, kOld, 9000}},
        {4444, 0, 4444}, 0},
    {"above the limit everything", 25000, false, {{7350, kOld, 50000}}, {11666}, 0},
    {"... but preferred claims first", 25000, false, {{7350, kOld, 50000}, {7330, kMay, 11000}}, {6616 + 666, 11000}, 50},
    {"two thirds for ordinary claims", 20000, true, {{7350, kOld, 50000}}, {13332}, 0},
    {"maintenance before arrears", 7500, false, {{7320, kOld, 10000, 3000}}, {5000}, 0},
    {"arrears by the instalments", 15000, false, {{7320, kOld, 90000, 1000}, {7320, kOld, 1000, 3000}}, {1250 + 4986, 3750 + 14}, 0},
    {"only arrears come last", 7500, false, {{7320, kOld, 90000}, {7320, kOld, 0, 2000}}, {3000, 2000}, 0},
    {"the last hellers are paid", 20000, false, {{7350, kOld, 1234.4}}, {1234.4}, 0},
    {"an instalment is no more than the debt", 20000, false, {{7330, kOld, 700, 5000}}, {700}, 0},
    {"reduced insolvency", 20000, false, {{7310, kOld, 90000, 0, 3000, 11000}}, {11000}, 0},
};
}

TEST(Enforcement, SharesOutAnAttachedPay)
{
    for (const SharingCase& c : kSharingCases) {
        SCOPED_TRACE(c.name);
        AttachedPay pay = SplitAttachedPay(c.base, 1, 20000);
        pay.ordinaryFromTwoThirds = c.twoThirds;
        pay.fee = 50;
        std::vector<Claim> claims = c.claims;
        EXPECT_EQ(ShareOut(claims, pay), c.fee);
        for (size_t i = 0; i < claims.size(); ++i) EXPECT_NEAR(claims[i].deducted, c.deducted[i], 1e-9) << "claim " << i;
    }
}

namespace {
Deduction ClaimRow(int mdkodId, double debt, double instalment = 0)
{
    Deduction row = DeductionRow(mdkodId, instalment, debt);
    row.kdsDatDoruc = kMay;
    return row;
}

// A net wage ready for enforcement.
struct Attached {
    Attached(int obdId, double net, std::vector<Deduction> rows, int dependants = 0)
        : c(obdId)
    {
        SetStatutory(c.run, obdId);
        c.person.kdoOsobExM = dependants;
        c.deductions = std::move(rows);
        person = &c.Start();
        person->incomeTotal = net;
        wage.emplace(*person);
        wage->enforcementBase = net;
    }

    double Deducted(int mdkodId) const { return wage->primary->Written(mdkodId); }

    CaseState c;
    PersonState* person = nullptr;
    std::optional<NetWage> wage;
};
}

TEST(Enforcement, ProtectedAmountFollowsThePeriod)
{
    struct PeriodCase {
        int obdId;
        int dependants;
        double protectedAmount, third;
    };
    // Net wage 30000
    for (const PeriodCase& p : {PeriodCase{202405, 0, 12705, 5765}, {202511, 1, 16284, 4572}, {202512, 1, 17627, 4124}}) {
        SCOPED_TRACE(p.obdId);
        Attached a(p.obdId, 30000, {ClaimRow(7330, 90000)}, p.dependants);
        Exekuce(*a.wage);
        const WageSheet& sheet = a.wage->primary->sheet;
        EXPECT_EQ(sheet.vkdExNezabav, p.protectedAmount);
        EXPECT_EQ(sheet.vkdExTret, p.third);
        EXPECT_EQ(a.Deducted(7330) + a.Deducted(7730), 2 * p.third);
        EXPECT_EQ(a.person->deductions.front().kdsDluh, 90000 - a.Deducted(7330));
    }
}

TEST(Enforcement, UnpaidMaintenanceBecomesADebtAndAPaidClaimEnds)
{
    Attached a(202505, 16000, {ClaimRow(7320, 0, 3000)});
    Exekuce(*a.wage); // 2973 above the protected amount: two thirds are 1982
    EXPECT_EQ(a.Deducted(7320), 1932) << "the fee comes out of the same thirds";
    EXPECT_EQ(a.person->deductions.front().kdsDluh, 3000 - a.Deducted(7320));

    Attached b(202505, 30000, {ClaimRow(7330, 400, 500)});
    Exekuce(*b.wage);
    EXPECT_EQ(b.Deducted(7330), 400);
    EXPECT_EQ(b.person->deductions.front().kdsDatKonec, QDate(2025, 5, 31));
}

TEST(Enforcement, SeveranceCountsForItsMonths)
{
    Attached a(202505, 90000, {ClaimRow(7330, 500000)});
    a.person->severance = 60000;
    a.person->severanceMonths = 3;
    a.wage->tax.advanceTax = 13500;
    Exekuce(*a.wage);
    const WageSheet& sheet = a.wage->primary->sheet;
    EXPECT_EQ(sheet.vkdExZaklCelk, 25500);
    EXPECT_EQ(sheet.vkdExNezabav2, 3 * 13027);
    EXPECT_EQ(sheet.vkdExZaklad2, 51000 - 3 * 13027);
    EXPECT_EQ(sheet.vkdExTret2, 3 * 1324);
    EXPECT_EQ(a.Deducted(7730), 50) << "once a month";
    EXPECT_EQ(a.Deducted(7330), 2 * (4157 + 3 * 1324) - 50);
    EXPECT_EQ(a.person->deductions.front().kdsDluh, 500000 - a.Deducted(7330));
}

TEST(Enforcement, SeveranceWithoutAWageIsNetOfItsReliefs)
{
    Attached a(202505, 60000, {ClaimRow(7330, 500000)});
    a.person->severance = 60000;
    a.person->severanceMonths = 3;
    a.wage->tax.advanceTax = 9000;
    a.wage->tax.reliefs = -2570;
    Exekuce(*a.wage);
    EXPECT_EQ(a.wage->primary->sheet.vkdZakladEx, 0);
    EXPECT_EQ(a.wage->primary->sheet.vkdExZaklad2, 53570 - 3 * 13027);
}

TEST(Enforcement, InsolvencyAndEnforcementTogetherAreADefect)
{
    Attached a(202505, 30000, {ClaimRow(7310, 90000), ClaimRow(7330, 9000)});
    Exekuce(*a.wage);
    EXPECT_EQ(a.Deducted(7730), 0);
    EXPECT_FALSE(a.c.output.log.grossDefects);
    KontrolaExekuci(*a.wage);
    EXPECT_TRUE(a.c.output.log.grossDefects);
}

TEST(Enforcement, ProtectedAmountsFollowTheRuleOfThePeriod)
{
    const struct {
        int obdId;
        double debtor, dependant, limit;
    } rules[] = {
        {202212, 7500, 2500, 20000}, {202301, 6666.67, 1666.67, 15000}, {202511, 6666.67, 1666.67, 15000}, {202512, 8500, 2125, 19000}};
    for (const auto& rule : rules) {
        Parameters parameters;
        parameters.deductionBase = 10000;
        DeriveParameters(parameters, rule.obdId);
        EXPECT_EQ(parameters.protectedPerDebtor, rule.debtor) << rule.obdId;
        EXPECT_EQ(parameters.protectedPerDependant, rule.dependant) << rule.obdId;
        EXPECT_EQ(parameters.deductibleAbove, rule.limit) << rule.obdId;
    }
}
