// What a month adds to running totals and balances, and pay that is kept over several months.
#include "case_state.h"
#include "payroll/calc/averages.h"
#include "payroll/calc/phases.h"
#include <gtest/gtest.h>

using namespace payroll;

namespace {
PastLine Past(int obdId, int mdkodId, double amount)
{
    PastLine line;
    line.vpa_kdaId = 11;
    line.vpa_obdId = obdId;
    line.vpa_mdkodId = mdkodId;
    line.sumVpaPen = amount;
    return line;
}
}

TEST(Crediting, LengthOfServicePassesTheYear)
{
    CaseState c(202505);
    c.employments.front().kdaDobaZamP = 4360;
    c.employments.front().kdaDobaPraxe = 4334;
    EmploymentState& e = c.Start().employments.front();
    e.sheet.vkdKdCelk = 31;
    VypocetDovolene(e);
    EXPECT_EQ(e.row.kdaDobaZamP, 5026);
    EXPECT_EQ(e.row.kdaDobaPraxe, 4365);
}

TEST(Crediting, BonusesAreSpreadOverQuarters)
{
    struct {
        int obdId;
        double yearly, halfYearly;
        std::array<double, 4> quarters;
    } cases[] = {
        {202505, 1003, 0, {250, 253, 250, 250}},
        {202512, 0, 501, {250, 0, 0, 251}},
    };
    for (const auto& c : cases) {
        CaseState test(c.obdId);
        EmploymentState& e = test.Start().employments.front();
        e.sheet.vkdPenRok = c.yearly;
        e.sheet.vkdPenPR = c.halfYearly;
        VypocetDovolene(e);
        const std::array<double, 4> quarters{e.row.kdaPenQ1, e.row.kdaPenQ2, e.row.kdaPenQ3, e.row.kdaPenQ4};
        EXPECT_EQ(quarters, c.quarters) << c.obdId;
    }
}

// Half of it counts in the quarter in which it is paid, half in the next one, as far as that was worked.
TEST(Crediting, HalfYearBonusRaisesTheAveragesOfTwoQuarters)
{
    struct {
        int obdId;
        double wage, bonus, hours, average;
    } quarters[] = {
        {202503, 40300, 9000, 160, 280}, // (40300 + 4500) / 160
        {202506, 21750, 0, 80, 300}, // (21750 + 4500 / 2) / 80
    };
    Employment carried = CaseState::Ordinary(11);
    for (const auto& quarter : quarters) {
        CaseState c(quarter.obdId);
        c.employments.front() = carried;
        EmploymentState& e = c.Start().employments.front();
        e.sheet.vkdPenZ = quarter.wage;
        e.sheet.vkdPenPR = quarter.bonus;
        e.sheet.vkdHodOdprac = quarter.hours;
        e.sheet.vkdNormoHodSkut = 160;
        e.sheet.vkdPdOdprac = 21;
        VypocetDovolene(e);
        carried = e.row;
        RunLog log;
        EXPECT_EQ(PrumernyVydelekPPU(carried, {.obdId = quarter.obdId, .purpose = AverageFor::Closing}, log), quarter.average);
        EXPECT_EQ(carried.kdaPenPR, 9000);
        carried.kdaPenZ = carried.kdaHodOdprac = carried.kdaHodQ = carried.kdaPdOdprac = 0; // as a new quarter begins
    }
}

TEST(Crediting, UnexcusedAbsenceShortensVacationByWholeShifts)
{
    struct {
        double absence, vacation, left, shortened;
        const char* finding;
    } cases[] = {
        {12, 100, 92, 8, "krácení dovolené z běžného roku o 8,00 hod. za absenci, zůstatek 92,00 hod."},
        {8, 5, 0, 5, "nelze zkrátit 3,00 hod. dovolené z běžného roku za absenci"},
        {7, 100, 100, 0, ""},
    };
    for (const auto& c : cases) {
        CaseState test(202505);
        test.run.parameters.shortenVacation = 1;
        test.employments.front().kdaDovNezkr = 160;
        test.employments.front().kdaDovBez = c.vacation;
        EmploymentState& e = test.Start().employments.front();
        e.sheet.vkdHodNeoml = c.absence;
        VypocetDovolene(e);
        EXPECT_EQ(e.row.kdaDovBez, c.left);
        EXPECT_EQ(e.row.kdaDovKracA, c.shortened);
        EXPECT_TRUE(*c.finding == 0 || test.Logged(c.finding)) << c.finding;
    }
}

TEST(Crediting, DrawnVacationComesOffOnceWithANewEntitlement)
{
    CaseState test(202505);
    Employment& row = test.employments.front();
    row.kdaDovPocTydnu = 4;
    row.kdaDatVZPV = QDate(2025, 5, 1);
    EmploymentState& e = test.Start().employments.front();
    ASSERT_TRUE(VypNastavZamestnance(e));
    const double entitlement = e.row.kdaDovNezkr;
    ASSERT_GT(entitlement, 80);
    e.sheet.vkdDovBez = 16;
    VypocetDovolene(e);
    EXPECT_EQ(e.row.kdaDovNezkr, entitlement);
    EXPECT_EQ(e.row.kdaDovBez, entitlement - 16);
    EXPECT_EQ(e.sheet.vkdDovNevyb, entitlement - 16);
    EXPECT_TRUE(test.Logged("přepočet ročního nároku dovolené z 0,00 na"));
}

TEST(WorkingTimeAccount, SteadySalaryAndItsSettlement)
{
    for (double earned : {17000.0, 26000.0}) {
        CaseState test(202506);
        test.codes = {{.mdkodId = 1315, .mdkodKontoPd = true}};
        test.rates = {{.kdm_kdaId = 11,
            .kdm_mdkodId = 1350,
            .kdmSazbaMes = 20000,
            .kdmDatZac = QDate(2025, 1, 1),
            .kdmDatKonec = QDate(2025, 6, 30)}};
        test.pastLines = {Past(202412, 1350, 9999), Past(202505, 1350, -2000)};
        EmploymentState& e = test.Start().employments.front();
        e.sheet.vkdNormoHodSkut = 160;
        std::fill_n(e.EvidHod.begin() + 1, 20, 8.0);
        e.sheet.vkdHodOstPl = 16;
        Profese(e, {.mdkodId = 1315, .pen = earned});
        KontoPracovniDoby(e, true);
        EXPECT_EQ(e.Written(1350), 18000 - earned);
        EXPECT_EQ(e.sheet.vkdKontoPenZ, earned);
        const double settled = earned == 17000 ? 1000 : 10000; // what was earned above the salaries of January to June
        EXPECT_EQ(e.Written(1351), settled);
        EXPECT_TRUE(test.Logged("vyrovnání konta pracovní doby za obdobi 202501 až 202506"));
    }
}

TEST(EmployeeLoans, AreRepaidWithInterest)
{
    struct {
        int obdId;
        double share, repaid, interest;
        std::vector<PastLine> past;
    } cases[] = {
        {202503, 0, -1000, 0, {}},
        {202509, 0.5, 500, 15, {Past(202503, 5900, -1000)}},
        {202512, 100, 500, 23, {Past(202503, 5900, -1000), Past(202509, 5900, 500)}},
        {202512, 100, 0, 0, {Past(202403, 5900, -1000)}},
    };
    for (const auto& c : cases) {
        CaseState test(c.obdId);
        test.codes = {{.mdkodId = 1317, .cisZpusZdan = 1}};
        test.run.parameters.loans = {2025, 3, 0.05, 9, 0.5, 12, 6};
        test.pastLines = c.past;
        EmploymentState& e = test.Start().employments.front();
        Profese(e, {.mdkodId = 1317, .pen = 20000});
        PujckyZamestnancu(e, c.share);
        EXPECT_EQ(e.Written(5900), c.repaid) << c.obdId;
        EXPECT_EQ(e.Written(5901), c.interest) << c.obdId;
    }
}

TEST(OvertimeBank, IsSettledInDecember)
{
    CaseState test(202512);
    test.run.customer = RulesOfInstallation(18);
    test.codes = {{.mdkodId = 1200, .cisVypocet = 3, .ProcVyp = 25}};
    test.employments.front().kdaLimitHod = 150;
    Withheld banked;
    banked.mdz_kdaId = 11;
    banked.mdz_obdId = 202504;
    banked.mdzHod = 20;
    CaseState::Fill(test.data.withheld, {banked});
    EmploymentState& e = test.Start().employments.front();
    e.TarifHod = 200;
    OvertimeBank bank = ZacatekBankyPrescasu(e);
    EXPECT_TRUE(bank.settle);
    bank.hodMesic = -5; // five more hours banked this month
    WageRecord record;
    const Profession hourly{.saaId = 5, .cisZvProf = 50};
    BasicWage wage{.profese = &hourly, .hod = 160};
    BankaPrescasu(e, record, bank, wage);
    ASSERT_EQ(e.newWithheld.size(), 1u);
    EXPECT_EQ(e.newWithheld.front().mdzHod, -20) << "the year's bank is empty";
    EXPECT_EQ(wage.hod, 180);
    EXPECT_EQ(e.sheet.vkdHodPres, 25);
}

TEST(LoyaltyBonus, GrowsUntilAnAbsence)
{
    for (double absence : {0.0, 8.0}) {
        CaseState test(202505);
        test.run.parameters.loyaltyBonusLimit = 1000;
        test.pastLines = {Past(202504, 4070, 950)};
        EmploymentState& e = test.Start().employments.front();
        e.sheet.vkdOdKd = 31;
        if (absence != 0) VetaNahrad(e, {.mdkodId = 3210, .hod = absence});
        BonusNORDEM(e);
        EXPECT_EQ(e.Written(4070), absence == 0 ? 1000 : 0);
        EXPECT_EQ(test.output.log.rows.size(), absence == 0 ? 0u : 1u);
    }
}
