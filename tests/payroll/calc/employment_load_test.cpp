// Who takes part in a month's payroll, and what the later phases find prepared.
#include "case_state.h"
#include "payroll/calc/phases.h"
#include <functional>
#include <gtest/gtest.h>

using namespace payroll;

TEST(EmploymentLoad, Admission)
{
    struct Case {
        const char* what;
        std::function<void(CaseState&)> change;
        bool calculated, sheet, defect;
        const char* message;
    };
    const Case cases[] = {
        {"ordinary", [](CaseState&) {}, true, true, false, nullptr},
        {"not payable",
            [](CaseState& c) {
                c.employments[0].CisPPVDruh = 90;
                c.employments[0].PocMzdList = 2;
            },
            false, false, false, "v průběhu roku nelze změnit"},
        {"starts later", [](CaseState& c) { c.employments[0].kdaDatVZPV = QDate(2025, 6, 1); }, false, false, false, "k 01.06.2025"},
        {"no start", [](CaseState& c) { c.employments[0].kdaDatVZPV = {}; }, false, false, true, "není uvedeno datum vzniku PPV"},
        {"ended", [](CaseState& c) { c.employments[0].kdaDatKonPV = QDate(2025, 4, 30); }, false, false, false, nullptr},
        {"ended, a loan left",
            [](CaseState& c) {
                c.employments[0].kdaDatKonPV = QDate(2025, 4, 30);
                c.deductions.push_back({.kds_kdoId = 1, .kds_mdkodId = 7210, .kdsSplatka = 100});
            },
            true, true, false, nullptr},
        {"no cost centre, paid earlier in the year",
            [](CaseState& c) {
                c.employments[0].kdaHs_hsId = 0;
                c.employments[0].PocMzdList = 1;
            },
            false, true, true, "není uvedeno kmenové hospodářské středisko"},
        {"no weeks of vacation", [](CaseState& c) { c.employments[0].kdaDovPocTydnu.reset(); }, true, true, false, "týdny dovolené"},
        {"a member of a board, who has none",
            [](CaseState& c) {
                c.employments[0].kdaDovPocTydnu.reset();
                c.employments[0].CisPPVDruh = 3;
            },
            true, true, false, nullptr},
        {"no primary employment", [](CaseState& c) { c.person.PocPrimarniPP = 0; }, false, false, true, "není uveden primární"},
        {"no schedule", [](CaseState& c) { c.month.built = false; }, false, true, true, "není sestaven prac.kalendář \"1\""},
    };
    for (const Case& t : cases) {
        SCOPED_TRACE(t.what);
        CaseState c(202505);
        c.employments[0].kdaDovPocTydnu = 0; // is an answer
        t.change(c);
        EmploymentState& e = c.Start().employments.front();
        EXPECT_EQ(VypNastavZamestnance(e), t.calculated);
        EXPECT_EQ(e.hasSheet, t.sheet);
        EXPECT_EQ(c.output.log.grossDefects, t.defect);
        if (t.message)
            EXPECT_TRUE(c.Logged(t.message));
        else
            EXPECT_TRUE(c.output.log.rows.empty());
    }
}

TEST(EmploymentLoad, StartWithinTheMonth)
{
    CaseState c(202506);
    c.employments[0].kdaDatVZPV = QDate(2025, 6, 10);
    EmploymentState& e = c.Start().employments.front();
    ASSERT_TRUE(VypNastavZamestnance(e));
    EXPECT_EQ(e.sheet.vkdKdCelk, 21);
    EXPECT_EQ(e.FondHod[9], 0);
    EXPECT_EQ(e.FondHod[10], 8);
    EXPECT_EQ(e.sheet.vkdOdPd, 15);
    EXPECT_EQ(e.sheet.vkdNormoHodSkut, 21 * 8);
}

TEST(EmploymentLoad, UnpaidLeaveToTheEndOfTheMonth)
{
    CaseState c(202505);
    c.month.days[1] = kHoliday;
    c.states.push_back({.kdc_kdaId = 11, .kdc_cisId = 500, .kdcDatumOd = QDate(2025, 5, 26), .CisNumKod = 50});
    EmploymentState& e = c.Start().employments.front();
    ASSERT_TRUE(VypNastavZamestnance(e));
    EXPECT_EQ(e.sheet.vkdKdNeplac, 6);
    EXPECT_EQ(e.sheet.vkdPdNeplac, 5);
    EXPECT_EQ(e.sheet.vkdOdKd, 25);
    EXPECT_EQ(e.sheet.vkdOdPd, 17);
    EXPECT_EQ(e.sheet.vkdEsDruh, 50);
    ASSERT_EQ(e.headcount.size(), 2u);
    EXPECT_EQ(e.headcount[0].vpa_mdkodId, 9150);
    EXPECT_EQ(e.headcount[0].vpaPocet, 1);
    EXPECT_EQ(e.headcount[1].vpa_mdkodId, 9200);
    EXPECT_EQ(e.headcount[1].vpaPocet, 0);
    EXPECT_EQ(e.headcount[1].vpaHod, 0);
}

TEST(EmploymentLoad, SalaryOfAPartTimeJob)
{
    struct Case {
        const char* what;
        double daily, week;
        bool fixed, ownCalendar;
        double salary, tariff;
    };
    const Case cases[] = {{"full time", 8, 5, false, false, 30000, 172.41}, {"six hours", 6, 5, false, false, 22500, 172.41},
        {"fixed amount", 6, 5, true, false, 30000, 229.89}, {"three days on an own calendar", 8, 3, false, true, 18000, 172.41}};
    for (const Case& t : cases) {
        SCOPED_TRACE(t.what);
        CaseState c(202505);
        c.employments[0].kdaPdSkut = t.daily;
        c.employments[0].kdaPdRozvrh = t.week;
        if (t.ownCalendar) c.month.pkbParent_pkaId = 7;
        c.rates.push_back({.kdm_kdaId = 11, .kdm_mdkodId = 1310, .kdmSazbaMes = 30000, .kdmParametr = t.fixed});
        EmploymentState& e = c.Start().employments.front();
        ASSERT_TRUE(VypNastavZamestnance(e));
        EXPECT_EQ(e.PlatMes, t.salary);
        EXPECT_EQ(e.TarifHod, t.tariff);
    }
}
