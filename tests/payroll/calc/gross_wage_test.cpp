// What a month's work pays, before insurance and tax: amounts worked out by hand. May 2025 has 22 working days, 176 hours.
#include "case_state.h"
#include "payroll/calc/phases.h"
#include <gtest/gtest.h>
#include <map>

using namespace payroll;

namespace {

struct WorkInput {
    int hsId;
    int code;
    double hours;
    double days = 0;
    // An amount entered by hand, which is paid on top of what the hours give.
    double pen = 0;
};

struct LineSum {
    int code;
    double pen;
};

struct WageCase {
    const char* what;
    int type; // remuneration type of the home profession
    double monthly; // rate of code 1310
    double hourly;
    std::vector<WorkInput> inputs;
    std::vector<LineSum> lines; // sums; no other code may carry money
    double worked; // hours
};

constexpr int kHome = 3, kOther = 4;
constexpr int kFund = 1;

// Makes a paid work code whose number, id and printed code agree. Method and percentage decide how
// it is valued: code 1200 with method 1 and 25 percent pays 10 hours x 220 x 0.25 = 550 from the
// average.
WageCode WorkCode(int id, int method = 0, double percent = 0)
{
    WageCode code;
    code.mdkodId = id;
    code.mdkodKod = QString::number(id);
    code.mdkodPlati = true;
    code.mdkodKl_profese = true;
    code.cisVypocet = method;
    code.ProcVyp = percent;
    code.cisFond = kFund;
    // Integer division marks the ranges 1310 to 1319 and 1400 to 1409 as pay that counts toward
    // the minimum wage. Overtime under 1200 stays outside.
    code.mdkodSysDoplMinMzda = id / 10 == 131 || id / 10 == 140;
    return code;
}

CaseState Company(int type)
{
    CaseState c(202505);
    // The order matters: a test below reaches codes 1311 and 1315 by their positions 6 and 7.
    c.codes = {WorkCode(950), WorkCode(1010), WorkCode(1200, 1, 25), WorkCode(1230), WorkCode(1300, 3, 100), WorkCode(1310), WorkCode(1311),
        WorkCode(1315), WorkCode(1317), WorkCode(1401), WorkCode(1405), WorkCode(1560, 1, 10), WorkCode(1920), WorkCode(2310),
        WorkCode(4690)};
    c.professions = {{.saaId = 6, .cisZvProf = type}};
    // One row is the hourly minimum for a 40-hour week, the other the monthly one. Tests for both
    // kinds of pay depend on having the two.
    c.run.minimumWages = {{.minKodVety = "Z", .minTydenPrDoba = 40, .minMzda1 = 124.4}, {.minKodVety = "Z", .minMzda1 = 20800}};
    c.run.parameters.firstReductionLimit = 271.6;
    // This average is what overtime premiums, night work, absences and the top-up under 1920 are
    // worked out from.
    c.employments.front().kdaPrumerPPU = 220;
    return c;
}

void AddStandingRate(CaseState& c, int code, double monthly, double hourly, bool whole = false)
{
    StandingRate rate;
    rate.kdm_kdaId = 11;
    rate.kdm_mdkodId = code;
    rate.kdmSazbaMes = monthly;
    rate.kdmSazbaHod = hourly;
    rate.kdmParametr = whole;
    c.rates.push_back(rate);
}

void AddWork(CaseState& c, const WorkInput& input)
{
    MonthlyInput row;
    row.mda_kdaId = 11;
    row.mda_hsId = input.hsId;
    row.mda_saaId = 6;
    row.mda_mdkodId = input.code;
    row.sumMdaHod = input.hours;
    row.sumMdaDny = input.days;
    row.sumMdaPenRuc = input.pen;
    c.inputs.push_back(row);
}

// Runs the steps in the order they depend on each other: settings first, then pay for the worked
// time, then top-ups, which compare that pay with the minimum or the average. Rates and inputs
// have to be added before the call. The returned reference points into the case, which must
// outlive it.
EmploymentState& Work(CaseState& c)
{
    EmploymentState& e = c.Start().employments.front();
    EXPECT_TRUE(VypNastavZamestnance(e));
    VypocetOdpracovaneDoby(e);
    Doplatky(e);
    return e;
}

std::map<int, double> Money(const EmploymentState& e)
{
    std::map<int, double> sums;
    // Lines without money are skipped, so a line that merely records hours doesn't disturb the
    // comparison, while an unexpected payment appears as an extra key and fails it.
    for (const PayslipLine& line : e.lines)
        if (line.vpaPen != 0) sums[line.vpa_mdkodId] += line.vpaPen;
    return sums;
}

std::map<int, double> Money(const std::vector<LineSum>& lines)
{
    std::map<int, double> sums;
    for (const LineSum& line : lines) sums[line.code] = line.pen;
    return sums;
}

} // namespace

TEST(GrossWage, OrdinaryMonths)
{
    // The second cost centre's 82 hours include its 6 of overtime, so 76 ordinary hours get 15200
    // and the overtime adds 6 x 202.30 = 1214. The 16 hourly paid hours leave 160 for the salary,
    // 32000. The monthly top-up is 20800 - 18000 = 2800, also beside overtime; the hourly one is
    // 4.40 x 176 = 774. The last case adds 8 hours to the worked time and 1500 to the salary line.
    const WageCase cases[] = {
        {"salary, nothing entered", 60, 35200, 0, {}, {{1317, 35200}}, 176},
        // 35200 / 174 h = 202.30 an hour of overtime, and a quarter of the average
        {"salary and overtime", 60, 35200, 0, {{kHome, 1200, 10}}, {{1317, 37223}, {1200, 550}}, 186},
        {"overtime that the salary covers", 60, 35200, 0, {{kHome, 1230, 10}}, {{1317, 35200}}, 176},
        {"by the hour, with overtime and night work", 50, 0, 200, {{kHome, 1200, 10}, {kHome, 1560, 20}},
            {{1315, 37200}, {1200, 550}, {1560, 440}}, 186},
        {"two cost centres, overtime on the second", 60, 35200, 0, {{kHome, 1310, 100}, {kOther, 1200, 6}, {kOther, 1310, 82}},
            {{1317, 20000 + 15200 + 1214}, {1200, 330}}, 182},
        {"an amount added by hand", 50, 0, 200, {{kHome, 1310, 176, 0, 500}}, {{1315, 35700}}, 176},
        {"premium by percentage", 61, 35200, 0, {{kHome, 950, 10}}, {{1317, 35200}, {1401, 3520}}, 176},
        {"hourly paid work besides a salary", 60, 35200, 0, {{kHome, 1300, 16}}, {{1300, 3237}, {1317, 32000}}, 176},
        {"below the minimum wage", 60, 18000, 0, {}, {{1317, 18000}, {4690, 2800}}, 176},
        {"overtime doesn't count for the minimum", 60, 18000, 0, {{kHome, 1200, 10}}, {{1317, 19035}, {1200, 550}, {4690, 2800}}, 186},
        {"hourly rate below the minimum", 50, 0, 120, {}, {{1315, 21120}, {4690, 774}}, 176},
        {"top-up to the average", 50, 0, 200, {{kHome, 1310, 176}, {kHome, 1920, 10}}, {{1315, 35200}, {1920, 200}}, 176},
        {"wage of an earlier month", 60, 35200, 0, {{kHome, 2310, 8, 0, 1500}}, {{1317, 36700}}, 184},
    };
    for (const WageCase& wage : cases) {
        SCOPED_TRACE(wage.what);
        CaseState c = Company(wage.type);
        // The top-up to the average needs codes 1311 and 1315 marked as pay that is compared with
        // it. The test recognises the case by its last expected line, so 1920 has to stay last
        // there.
        if (wage.lines.back().code == 1920) c.codes[6].mdkodSysDoplPrum = c.codes[7].mdkodSysDoplPrum = true;
        AddStandingRate(c, 1310, wage.monthly, wage.hourly);
        for (const WorkInput& input : wage.inputs) AddWork(c, input);
        EmploymentState& e = Work(c);
        EXPECT_EQ(Money(e), Money(wage.lines));
        EXPECT_EQ(e.sheet.vkdHodOdprac, wage.worked);
        // Overtime and added hours raise the hours but not the days, which stay at 22.
        EXPECT_EQ(e.sheet.vkdPdOdprac, 22);
        EXPECT_FALSE(c.output.log.grossDefects);
    }
}

TEST(GrossWage, PartOfTheMonthAndOfTheDay)
{
    CaseState starter = Company(60);
    AddStandingRate(starter, 1310, 35200, 0);
    starter.employments.front().kdaDatVZPV = QDate(2025, 5, 15); // 12 working days
    // 35200 x 12 / 22 = 19200.
    EXPECT_EQ(Money(Work(starter)), (std::map<int, double>{{1317, 19200}}));

    // Six hours a day of eight: hours above them are paid as long as they fit into the full fund.
    CaseState partTime = Company(60);
    AddStandingRate(partTime, 1310, 35200, 0);
    AddWork(partTime, {kHome, 1230, 10});
    partTime.employments.front().kdaPdSkut = 6;
    const EmploymentState& e = Work(partTime);
    // The contract gives 22 x 6 = 132 hours and the entry 10 more. All 142 fit into 176, so they
    // are paid at 35200 / 176 = 200 crowns. For a full-time employee the same code 1230 added
    // nothing.
    EXPECT_EQ(Money(e), (std::map<int, double>{{1317, 28400}}));
    EXPECT_EQ(e.sheet.vkdHodOdprac, 142);
    EXPECT_FALSE(partTime.Logged("nesouhlasí fond"));
}

// Vacation on two days, an obstacle on the 6th, sick from the 12th to the 16th: the rest of the month was worked.
TEST(GrossWage, AbsencesLeaveTheRestOfTheFund)
{
    CaseState c = Company(60);
    AddStandingRate(c, 1310, 35200, 0);
    for (int code : {3000, 3060}) {
        c.codes.push_back(WorkCode(code, 1, 100));
        c.codes.back().mdkodKl_profese = false;
    }
    AddWork(c, {kHome, 3000, 16, 2});
    // The obstacle comes with no hours, just its date; the 8 hours paid for it have to be taken
    // from the calendar.
    AddWork(c, {kHome, 3060, 0});
    c.inputs.back().mdaOd = c.inputs.back().mdaDo = QDate(2025, 5, 6);
    SickDocument sickness;
    sickness.mdn_kdaId = 11;
    sickness.mdn_mdkodId = 6900;
    sickness.mdnCisDok = 2505001;
    sickness.mdnNemocenOd = QDate(2025, 5, 12);
    sickness.mdnNemocenDo = QDate(2025, 5, 16);
    c.sickDocuments = {sickness};
    EmploymentState& e = c.Start().employments.front();
    ASSERT_TRUE(VypNastavZamestnance(e));
    // The sickness is prepared before the absences are valued, and the worked time comes last
    // because it is what they leave: 176 - 16 - 8 - 40 = 112 hours.
    VypPodklNahradNemoci(e);
    VypocetNepritomnosti(e);
    VypocetNahradNemoci(e, {});
    VypocetOdpracovaneDoby(e);
    // Vacation and obstacle are paid by the average of 220. Sick pay uses the reduced one: 220 x
    // 0.9 x 0.6 = 118.80 for 40 hours is 4752.
    EXPECT_EQ(Money(e), (std::map<int, double>{{1317, 22400}, {3000, 3520}, {3060, 1760}, {3100, 4752}}));
    EXPECT_EQ(e.sheet.vkdHodOdprac, 112);
    EXPECT_EQ(e.sheet.vkdPdOdprac, 14);
}

// Piece-work earnings take the place of the hourly wage: the 136 hours under 1310 would bring
// 20400 at the standing rate of 150, but just the 30000 + 8000 for the pieces and the standing
// 1000 may appear.
TEST(GrossWage, NothingIsPaidTwice)
{
    CaseState c = Company(10);
    AddStandingRate(c, 1310, 0, 150);
    AddStandingRate(c, 1405, 1000, 0, true);
    AddWork(c, {kHome, 1310, 100});
    AddWork(c, {kHome, 1311, 40});
    AddWork(c, {kOther, 1310, 36});
    CaseState::Fill(c.data.pieceWork,
        {{.mdv_kdaId = 11, .mdv_hsId = kHome, .mdv_saaId = 6, .sumMdvPenUkol = 30000},
            {.mdv_kdaId = 11, .mdv_hsId = kOther, .mdv_saaId = 6, .sumMdvPenUkol = 8000}});
    EXPECT_EQ(Money(Work(c)), (std::map<int, double>{{1311, 38000}, {1405, 1000}}));
    EXPECT_FALSE(c.output.log.grossDefects);
}

TEST(GrossWage, WhatCannotBeValuedIsADefect)
{
    CaseState noRate = Company(60);
    Work(noRate);
    EXPECT_TRUE(noRate.output.log.grossDefects);

    // Piece-work money is booked on a cost centre where no hours were entered, so it can't be
    // attached to any work and has to be reported, not silently dropped.
    CaseState lostPieces = Company(50);
    AddStandingRate(lostPieces, 1310, 0, 200);
    CaseState::Fill(lostPieces.data.pieceWork, {{.mdv_kdaId = 11, .mdv_hsId = kOther, .mdv_saaId = 6, .sumMdvPenUkol = 8000}});
    Work(lostPieces);
    EXPECT_TRUE(lostPieces.Logged("nejsou uvedeny odpr.hodiny k úkol.výdělku 8000,00 Kč"));
    EXPECT_TRUE(lostPieces.output.log.grossDefects);

    CaseState noCentre = Company(60);
    AddStandingRate(noCentre, 1310, 35200, 0);
    // The 0 in place of a cost centre is the missing entry under test; rate and hours are
    // complete.
    AddWork(noCentre, {0, 1310, 176});
    Work(noCentre);
    EXPECT_TRUE(noCentre.Logged("není uvedeno středisko u odpracované doby"));
    EXPECT_TRUE(noCentre.output.log.grossDefects);
}

TEST(GrossWage, PremiumsOfRemunerationTypes)
{
    // 100 of 176 hours at 200 crowns, code 950 gives 10 and the standing premium 1401 another 5 percent or crowns
    struct Case {
        int type;
        double premium;
    };
    // The 100 hours earn 20000, of which the standing 5 percent are 1000. Type 50 ignores code
    // 950. Type 51 reads its 10 as a percentage, 2000, and type 56 as crowns an hour, 1000. Type
    // 54 comes to the same 3000 as type 51.
    const Case cases[] = {{50, 1000}, {51, 2000 + 1000}, {54, 3000}, {56, 1000 + 1000}};
    for (const Case& given : cases) {
        SCOPED_TRACE(given.type);
        CaseState c = Company(given.type);
        AddStandingRate(c, 1310, 0, 200);
        AddStandingRate(c, 1401, 0, 0);
        // The percentage is set after the helper, which fills in amounts and not percentages.
        c.rates.back().kdmProcento = 5;
        AddWork(c, {kHome, 950, 10});
        AddWork(c, {kHome, 1310, 100});
        EXPECT_EQ(Money(Work(c))[1401], given.premium);
    }
}
