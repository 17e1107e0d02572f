// Sick-leave documents and the month's absences: days, hours, amounts and balances.
#include "case_state.h"
#include "payroll/calc/phases.h"
#include <gtest/gtest.h>

using namespace payroll;

namespace {
WageCode Code(int id, int method = 0, double percent = 0)
{
    return {.mdkodId = id, .mdkodKod = QString::number(id), .mdkodPlati = true, .cisVypocet = method, .ProcVyp = percent};
}

MonthlyInput Input(int code, double days, double hours, QDate from = {}, QDate to = {})
{
    return {.mda_kdaId = 11, .mda_hsId = 3, .mda_mdkodId = code, .mdaOd = from, .mdaDo = to, .sumMdaHod = hours, .sumMdaDny = days};
}
}

TEST(SicknessDays, CompensationEndsOnTheFourteenthDay)
{
    struct Case {
        const char* what;
        QDate from, to;
        int settled;
        int compensated, hours, benefitDays;
    };
    const Case cases[] = {
        {"short", {2025, 5, 12}, {2025, 5, 16}, 0, 5, 40, 0},
        {"open", {2025, 5, 12}, {}, 0, 14, 80, 6},
        {"ten days were paid last month", {2025, 5, 1}, {2025, 5, 9}, 10, 4, 16, 5},
        {"begins after the month", {2025, 6, 2}, {}, 0, 0, 0, 0},
    };
    for (const Case& t : cases) {
        SCOPED_TRACE(t.what);
        CaseState c(202505);
        c.sickDocuments.push_back({.mdn_kdaId = 11,
            .mdn_mdkodId = 6900,
            .mdnCisDok = 2505001,
            .mdnNemocenOd = t.from,
            .mdnNemocenDo = t.to,
            .mdnKdProplac = t.settled});
        EmploymentState& e = c.Start().employments.front();
        ASSERT_TRUE(VypNastavZamestnance(e));
        VypPodklNahradNemoci(e);
        EXPECT_EQ(e.sheet.vkdKdNPNahrbez, t.compensated);
        EXPECT_EQ(e.sheet.vkdHodNpNahrBez, t.hours);
        EXPECT_EQ(e.sheet.vkdKdNPbez, t.benefitDays);
        EXPECT_EQ(e.benefits.size(), size_t((t.compensated > 0) + (t.benefitDays > 0)));
        EXPECT_EQ(e.supportPeriods.size(), e.benefits.empty() ? 0u : 1u);
        EXPECT_FALSE(c.output.log.grossDefects);
        if (e.benefits.empty()) continue;
        EXPECT_EQ(e.benefits.front().vpnHodVd, t.hours);
        EXPECT_EQ(e.benefits.back().vpnKdProplac, t.settled + t.compensated + t.benefitDays);
    }
}

TEST(SicknessDays, ALateDocumentUsesTheCalendarOfTheMonthBefore)
{
    CaseState c(202505);
    c.sickDocuments.push_back({.mdn_kdaId = 11,
        .mdn_mdkodId = 6900,
        .mdnCisDok = 2505001,
        .mdnNemocenOd = QDate(2025, 4, 25),
        .mdnNemocenDo = QDate(2025, 5, 6),
        .mdnKdProplac = 5});
    EmploymentState& e = c.Start().employments.front();
    ASSERT_TRUE(VypNastavZamestnance(e));
    VypPodklNahradNemoci(e);
    ASSERT_EQ(e.benefits.size(), 3u); // 25 to 30 April, 1 to 3 May, then the administration
    EXPECT_EQ(e.benefits[0].vpnHodVd, 4 * 8);
    EXPECT_EQ(e.benefits[1].vpnHodVd, 2 * 8);
    EXPECT_EQ(e.benefits[1].vpnNemocenDo, QDate(2025, 5, 3));
    EXPECT_EQ(e.benefits[2].vpnZV, 5);
    EXPECT_EQ(e.sheet.vkdKdNpNahr, 9);
    EXPECT_EQ(e.sheet.vkdKdNPNahrbez, 3);
}

TEST(SicknessDays, PartOfTheFirstShiftAndWorkInBetween)
{
    CaseState c(202505);
    c.sickDocuments.push_back({.mdn_kdaId = 11,
        .mdn_mdkodId = 6900,
        .mdnCisDok = 2505001,
        .mdnNemocenOd = QDate(2025, 5, 5),
        .mdnNemocenDo = QDate(2025, 5, 9),
        .mdnCSSZHod1Den = 5,
        .mdnCSSZPd1Den = 8});
    c.sicknessWork.push_back(
        {.pnd_kdaId = 11, .pndCisDokl = 2505001, .pndDtPraceOd = QDate(2025, 5, 7), .pndDtPraceDo = QDate(2025, 5, 7)});
    EmploymentState& e = c.Start().employments.front();
    ASSERT_TRUE(VypNastavZamestnance(e));
    VypPodklNahradNemoci(e);
    ASSERT_EQ(e.benefits.size(), 1u);
    const BenefitRow& row = e.benefits.front();
    EXPECT_EQ(row.vpnHodVd, 3 + 3 * 8);
    EXPECT_EQ(row.vpnHod1Den, 3);
    EXPECT_EQ(row.vpnPraceVeDnech, "7-7;");
    EXPECT_EQ(e.FondHod[5], 5) << "worked hours stay in the fund";
    EXPECT_EQ(e.FondHod[6], kSickDay);
    EXPECT_EQ(e.FondHod[7], 8);
    EXPECT_EQ(e.sheet.vkdKdNPhod, 1);
}

TEST(SicknessDays, AReversedDocumentCountsNothing)
{
    CaseState c(202505);
    c.sickDocuments.push_back({.mdn_kdaId = 11,
        .mdn_mdkodId = 6900,
        .mdnCisDok = 2505001,
        .mdnNemocenOd = QDate(2025, 5, 12),
        .mdnNemocenDo = QDate(2025, 5, 11)});
    EmploymentState& e = c.Start().employments.front();
    ASSERT_TRUE(VypNastavZamestnance(e));
    VypPodklNahradNemoci(e);
    ASSERT_EQ(e.benefits.size(), 1u);
    EXPECT_EQ(e.benefits[0].vpnZV, 2);
    EXPECT_EQ(e.sheet.vkdKdNpNahr, 0);
}

TEST(Absences, Amounts)
{
    struct Case {
        const char* what;
        WageCode code;
        MonthlyInput input;
        double pen;
        double also; // on the line of the taxed excess
        int alsoCode;
    };
    const Case cases[] = {
        {"vacation by the average", Code(3000), Input(3000, 2, 16), 3200.8, 0, 0},
        {"obstacle with dates", Code(3060, 1, 100), Input(3060, 0, 0, {2025, 5, 5}, {2025, 5, 6}), 3200.8, 0, 0},
        {"holiday from the salary", Code(3020), Input(3020, 1, 8), 1363.6, 0, 0},
        {"severance of two months", Code(4600), Input(4600, 0, 2), 69586, 0, 0},
        {"meals above the limit", Code(5030, 5, 130), Input(5030, 21, 0), 2601, 129, 5035},
        {"meals at the limit", Code(5030, 5, 123.9), Input(5030, 20, 0), 2478, 0, 5035},
        {"home office", Code(5051, 5, 5), Input(5051, 0, 10), 48, 2, 5059},
        {"unpaid leave", Code(3200), Input(3200, 1, 8), 0, 0, 0},
    };
    for (const Case& t : cases) {
        SCOPED_TRACE(t.what);
        CaseState c(202505);
        c.run.parameters.holidayPay = 'A';
        c.run.parameters.mealLimit = 123.9;
        c.run.parameters.homeOfficeLimit = 4.8;
        c.month.pkbPocSv = 2;
        c.employments[0].kdaPravPPU = 200.05;
        c.rates.push_back({.kdm_kdaId = 11, .kdm_mdkodId = 1310, .kdmSazbaMes = 30000});
        c.codes = {t.code};
        c.inputs = {t.input};
        EmploymentState& e = c.Start().employments.front();
        ASSERT_TRUE(VypNastavZamestnance(e));
        VypocetNepritomnosti(e);
        EXPECT_EQ(e.Written(t.code.mdkodId), std::round(t.pen));
        EXPECT_EQ(e.Written(t.alsoCode), t.also);
    }
}

TEST(Absences, VacationIsDrawnInOrderAndReturnedBackwards)
{
    struct Case {
        double hours;
        double dod, bez; // drawn
    };
    for (const Case& t : {Case{24, 16, 8}, Case{200, 16, 184}, Case{-24, -16, -8}}) {
        CaseState c(202505);
        c.run.parameters.vacationOrder = "DOD;MIN;BEZ;DAL";
        Employment& row = c.employments[0];
        row.kdaDovDodat = 16;
        row.kdaDovBez = 100;
        row.sumDovDodat = 40;
        row.sumDovBez = 8;
        c.codes = {Code(3000)};
        c.inputs = {Input(3000, t.hours / 8, t.hours)};
        EmploymentState& e = c.Start().employments.front();
        VypocetNepritomnosti(e);
        EXPECT_EQ(e.sheet.vkdDovDodat, t.dod) << t.hours;
        EXPECT_EQ(e.sheet.vkdDovBez, t.bez) << t.hours;
    }
}

TEST(Absences, WrongInputsAreFindings)
{
    CaseState c(202505);
    WageCode closed = Code(3060);
    closed.mdkodPlati = false;
    c.codes = {Code(3000), closed, Code(3210)};
    c.inputs = {Input(3000, 2.5, 20), Input(3060, 1, 8), Input(3210, 1, 8, {}, {2025, 5, 6})};
    EmploymentState& e = c.Start().employments.front();
    VypocetNepritomnosti(e);
    EXPECT_TRUE(c.Logged("nejsou uvedeny celé dny (2,50), převedeno na 2 dnů"));
    EXPECT_TRUE(c.Logged("neplatný kód položky - 3060 (SK 3060)"));
    EXPECT_TRUE(c.Logged("u kódu 3210 chybně uvedené datum \"Od\""));
    EXPECT_TRUE(c.output.log.grossDefects);
    EXPECT_EQ(e.lines.size(), 2u);
}

TEST(Absences, RemaindersAndDebtsReturn)
{
    for (const bool inCrowns : {false, true}) { // then it is what was paid too much
        CaseState c(202505);
        c.run.customer.payOutInCrowns = inCrowns;
        c.pastLines = {{.vpa_kdaId = 11, .vpa_obdId = 202504, .vpa_mdkodId = 7980, .sumVpaPen = 0.4},
            {.vpa_kdaId = 11, .vpa_obdId = 202504, .vpa_mdkodId = 7990, .sumVpaPen = -700},
            {.vpa_kdaId = 11, .vpa_obdId = 202503, .vpa_mdkodId = 7980, .sumVpaPen = 3}};
        EmploymentState& e = c.Start().employments.front();
        VypocetNepritomnosti(e);
        EXPECT_NEAR(e.Written(5280), inCrowns ? -700.4 : -699.6, 1e-9);
    }
}

TEST(Absences, WhatTheLastPayOutLeftIsTakenOnce)
{
    constexpr double kDebt = -700;
    const struct {
        const char* about;
        int primary; // places of employments; the second one owes
        QDate secondEnds;
        std::vector<double> taken;
    } cases[] = {{"over, another is primary now", 0, {2025, 3, 31}, {kDebt, 0, 0}}, {"still paid", 0, {2025, 5, 31}, {0, kDebt, 0}},
        {"over, and still the primary one", 1, {2025, 3, 31}, {kDebt, 0, 0}}};
    for (const auto& one : cases) {
        CaseState c(202505);
        for (const int id : {12, 13}) c.employments.push_back(CaseState::Ordinary(id));
        for (int i = 0; i < 3; ++i) c.employments[size_t(i)].kdaPrimarniPP = i == one.primary;
        c.employments[1].kdaDatKonPV = one.secondEnds;
        c.pastLines = {{.vpa_kdaId = 12, .vpa_obdId = 202504, .vpa_mdkodId = 7990, .sumVpaPen = kDebt}};
        std::vector<double> taken;
        for (EmploymentState& e : c.Start().employments) {
            if (IsPaidThisMonth(e)) {
                VypocetNepritomnosti(e);
                e.calculated = true;
            }
            taken.push_back(e.Written(5280));
        }
        EXPECT_EQ(taken, one.taken) << one.about;
    }
}

TEST(Quarantine, AllowanceIsCapped)
{
    struct Case {
        int days;
        double hours, paid, expected;
    };
    for (const Case& t : {Case{5, 40, 2000, 1850}, Case{5, 40, 7000, 200}, Case{14, 80, 5000, 5180}}) {
        CaseState c(202201);
        EmploymentState& e = c.Start().employments.front();
        BenefitRow row;
        row.vpn_mdkodId = 6905;
        row.vpnZV = 4;
        row.vpnKlVyp = 1;
        row.vpnDatumOd = row.vpnNemocenOd = QDate(2022, 1, 3);
        row.vpnNemocenDo = QDate(2022, 1, 3).addDays(t.days - 1);
        row.vpnHodVd = t.hours;
        row.vpnPrumCely = 200;
        row.vpnPenNahrVd = t.paid;
        EXPECT_EQ(KaranteniPrispevek(e, row), t.expected);
        EXPECT_EQ(e.Written(3108), t.expected);
        ASSERT_EQ(e.benefits.size(), 1u);
    }
}
