// Compensation of wage in sickness: amounts of one benefit row.
#include "case_state.h"
#include "payroll/calc/phases.h"
#include "statutory.h"
#include <gtest/gtest.h>

using namespace payroll;

namespace {

// Ten working days of 8 hours in May 2025. An average of 220 is reduced to 198, so an hour pays 118.80.
BenefitRow TwoWeeks(int code)
{
    BenefitRow row;
    row.vpn_kdaId = 11;
    row.vpn_obdId = 202505;
    row.vpn_mdkodId = code;
    row.vpnZV = 4;
    row.vpnNemocenOd = row.vpnDatumOd = QDate(2025, 5, 5);
    row.vpnNemocenDo = QDate(2025, 5, 18);
    // The counts have to agree with the dates, as the row comes ready-made: 14 calendar days from
    // Monday the 5th hold 10 working days, hence 80 hours.
    row.vpnKdBez = 14;
    row.vpnPdVd = row.vpnPdBez = 10;
    row.vpnHodVd = row.vpnHodBez = 80;
    row.vpnPrumCely = 220;
    return row;
}

} // namespace

TEST(SickPay, CompensationOfWage)
{
    struct Case {
        const char* what;
        double reducedBy; // percent
        bool alcohol;
        bool unpaid;
        double unpaidHours;
        double paid, reduction, withheld;
    };
    // The whole is 80 x 118.80 = 9504, and in each case the three results add up to it. The
    // reduction comes first: half of 9504 leaves 4752, and 40 unpaid hours of 80 withhold half of
    // that, 2376. For 24 hours, 2851.20 is rounded up to 2852 and the employee gets the other
    // 6652.
    const Case cases[] = {
        {"whole", 0, false, false, 0, 9504, 0, 0},
        {"caused by alcohol", 0, true, false, 0, 4752, 4752, 0},
        {"a quarter less", 25, false, false, 0, 7128, 2376, 0},
        {"not paid for the last 24 hours", 0, false, false, 24, 6652, 0, 2852},
        {"halved and partly unpaid", 50, false, false, 40, 2376, 4752, 2376},
        {"not paid at all", 0, false, true, 80, 0, 0, 9504},
    };
    for (const Case& given : cases) {
        SCOPED_TRACE(given.what);
        CaseState c(202505);
        SetStatutory(c.run, 202505);
        EmploymentState& e = c.Start().employments.front();
        BenefitRow row = TwoWeeks(6900);
        row.vpnKracDavky = given.reducedBy;
        row.vpnAlkohol = given.alcohol;
        row.vpnNeplaceno = given.unpaid;
        row.vpnHodNepl = given.unpaidHours;
        e.benefits.push_back(row);
        VypocetNahradNemoci(e, {});
        // The row was copied into e.benefits, so results are read there and not from the local
        // row.
        EXPECT_EQ(e.benefits[0].vpnPenNahrVd, given.paid);
        EXPECT_EQ(e.benefits[0].vpnPenNahrKrac, given.reduction);
        EXPECT_EQ(e.benefits[0].vpnPenZadrzeno, given.withheld);
        EXPECT_EQ(e.sheet.vkdPenNahrNemDav, given.paid);
        EXPECT_EQ(e.sheet.vkdPrumerNP, 198);
    }
}

TEST(SickPay, ExtraDaysEndWithTheYearsPromise)
{
    CaseState c(202505);
    SetStatutory(c.run, 202505);
    c.run.parameters.extraSickDays = 12;
    c.run.parameters.extraSickRateSecond = 0.8;
    // February already used 5 of the 12 days promised for the year. The first row gets the other 7
    // and the second, though equal, gets none.
    BenefitRow past = TwoWeeks(6900);
    past.vpn_obdId = 202502;
    past.vpnPdProplNavic = 5;
    CaseState::Fill(c.data.pastBenefits, {past});
    EmploymentState& e = c.Start().employments.front();
    e.benefits = {TwoWeeks(6900), TwoWeeks(6900)};
    VypocetNahradNemoci(e, {});
    EXPECT_EQ(e.benefits[0].vpnPdProplNavic, 7);
    // The hourly difference is 220 x 0.8 = 176 less the 118.80 already paid.
    EXPECT_EQ(e.benefits[0].vpnPenVdNavic, 3203); // 57.20 an hour for 56 hours
    EXPECT_EQ(e.benefits[1].vpnPdProplNavic, 0);
    EXPECT_EQ(e.benefits[1].vpnPenVdNavic, 0);
}

TEST(SickPay, DaysReportedLateGoByTheLimitsOfTheirMonth)
{
    CaseState c(202601);
    // The order matters: December's limits are loaded and set aside as the previous ones before
    // January's overwrite run.parameters.
    SetStatutory(c.run, 202512);
    c.run.previousParameters = c.run.parameters;
    SetStatutory(c.run, 202601);
    EmploymentState& e = c.Start().employments.front();
    BenefitRow december = TwoWeeks(6900), january = TwoWeeks(6900);
    december.vpnNemocenOd = QDate(2025, 12, 18);
    january.vpnNemocenOd = QDate(2026, 1, 5);
    // The same average gives two results, since the start of sickness picks the limits. 280 lies
    // above December's first limit of 271.60, but within January's, where 90% gives 252.
    december.vpnPrumCely = january.vpnPrumCely = 280;
    e.benefits = {december, january};
    VypocetNahradNemoci(e, {});
    EXPECT_EQ(e.benefits[0].vpnPrumerNP, 249.48); // 271.60 x 0.9 + 8.40 x 0.6
    EXPECT_EQ(e.benefits[1].vpnPrumerNP, 252);
}

TEST(SickPay, ProbableIncomeCountsUpToTheSickness)
{
    CaseState c(202505);
    c.employments.front().kdaDatVZPV = QDate(2025, 5, 2);
    EmploymentState& e = c.Start().employments.front();
    BenefitRow row = TwoWeeks(6980);
    row.vpnZV = 5;
    row.vpnDatumOd = QDate(2025, 5, 12);
    row.vpnHodVd = 0;
    e.benefits = {row};
    // There are no earlier months to take a base from and no probable income yet, so this first
    // run can only log that the period can't be determined.
    VypocetNahradNemoci(e, {.employerRows = false});
    EXPECT_TRUE(c.Logged("nelze stanovit rozhod.období pro nem.dávky"));
    // Set on the started state, because the calculation is run again on the same employment. The
    // period then runs from the start of insurance on the 2nd to the 11th, the day before the
    // sickness.
    e.row.kdaPravNp = 30000;
    VypocetNahradNemoci(e, {.employerRows = false});
    EXPECT_EQ(e.benefits[0].vpnCSSZHrubyPrij, 30000);
    EXPECT_EQ(e.benefits[0].vpnCSSZRODatumOd, QDate(2025, 5, 2));
    EXPECT_EQ(e.benefits[0].vpnCSSZRODatumDo, QDate(2025, 5, 11));
}

TEST(SickPay, DecisivePeriodEndsBeforeTheMonthInWhichTheSicknessBegan)
{
    CaseState c(202506);
    // Adding 89 steps over the year's end: 202412 + 89 = 202501. The history reaches beyond the
    // expected period on both sides, so a wrong choice of months would show.
    for (int month = 202401; month <= 202505; month += month % 100 == 12 ? 89 : 1)
        c.averageBases.push_back({.vkp_kdaId = 11, .vkp_obdId = month, .vkpKdProPrum = 30, .vkpPenSOZ = 40000});
    EmploymentState& e = c.Start().employments.front();
    BenefitRow june = TwoWeeks(6900);
    // The sickness began in April and the June row only continues it. The period is the twelve
    // months before April, 202404 to 202503; counting from vpnNemocenOd would give 202406 to
    // 202505.
    june.vpnDatumOd = QDate(2025, 4, 28);
    june.vpnNemocenOd = QDate(2025, 6, 1);
    june.vpnZV = 5;
    june.vpnHodVd = 0;
    e.benefits = {june};
    VypocetNahradNemoci(e, {.employerRows = false});
    EXPECT_EQ(e.benefits[0].vpnCSSZRoOdVkp_obdId, 202404);
    EXPECT_EQ(e.benefits[0].vpnCSSZRoDoVkp_obdId, 202503);
}
