// The rules that need no payroll run: figures in, figures out.
#include "payroll/calc/averages.h"
#include "payroll/calc/formulas.h"
#include "payroll/calc/rounding.h"
#include "statutory.h"
#include <gtest/gtest.h>

using namespace payroll;

// Rounding up and rounding down share one tolerance idea: a value within a tiny distance of a
// whole number counts as that number. Beyond it they are a true ceiling and floor, also below
// zero, so -2.5 goes up to -2 and down to -3 instead of being cut toward zero.
TEST(Rounding, ForgivesBinaryNoiseOnly)
{
    struct Case {
        double x;
        int up, down;
    };
    // An excess of 0.0000005 is forgiven but 0.0000011 is not, so the tolerance of rounding up
    // lies between them. Products such as 11000 x 1.1 / 100 are whole on paper but may be slightly
    // off in binary, and a plain ceiling could then charge 122 instead of 121. The last row is the
    // mirror image: a plain floor of 119.9999999 would give 119.
    const Case cases[] = {{2.0000005, 2, 2}, {2.000002, 3, 2}, {3.0000011, 4, 3}, {-2.5, -2, -3}, {-0.5, 0, 0}, {-1.2, -1, -2}, {4, 4, 4},
        {4.75, 5, 4}, {0.0001, 1, 0}, {11000 * 1.1 / 100, 121, 121}, {3 * 6.4 / 6.4, 3, 3}, {1800 * 0.135, 243, 243}, {-3, -3, -3},
        {119.9999999, 120, 120}};
    for (const Case& c : cases) {
        EXPECT_EQ(HorniCelaCast(c.x), c.up) << c.x;
        EXPECT_EQ(DolniCelaCast(c.x), c.down) << c.x;
    }
}

TEST(Rounding, HalvesGoAwayFromZero)
{
    struct Case {
        int n;
        double x, rounded;
    };
    // The first number is a power of ten: -2 rounds to hundredths, 2 to hundreds, so 1250 becomes
    // 1300. As a double 1.005 lies slightly below its decimal value and must still give 1.01,
    // while 0.4999999 is a real difference and stays under the half.
    const Case cases[] = {{0, 0.5, 1}, {0, -0.5, -1}, {0, 0.4999999, 0}, {0, -2.5, -3}, {-2, 12.345, 12.35}, {-2, -12.345, -12.35},
        {-2, 1.005, 1.01}, {2, 1250, 1300}, {1, 14.9, 10}, {-4, 0.00005, 0.0001}, {-2, 0.35, 0.35}, {-3, 2.0345, 2.035}};
    // Doubles are compared exactly here, so the result has to be the very double that the literal
    // stands for, not merely one close to it.
    for (const Case& c : cases) EXPECT_EQ(ZaokrouhliNa(int8_t(c.n), c.x), c.rounded) << c.n << " " << c.x;
}

TEST(Tax, MonthlyAdvance)
{
    struct Case {
        int year;
        double base, limit, tax;
    };
    // Above a hundred the base goes up to whole hundreds: 100.01 is taxed as 200 and gives 30. In
    // 2007 a base of 50.2 pays 7, not the 12 that a base of 100 would. Over the limit the higher
    // rate takes just the excess: 131950 becomes 132000, and 131901 x 15 % + 99 x 23 % = 19807.92,
    // hence 19808. In the 2015 row passing the limit changes nothing: 150100 x 15 % = 22515.
    const Case cases[] = {{2025, 40000, 139671, 6000}, {2024, 99.5, 131901, 15}, {2024, 100.01, 131901, 30}, {2024, 0.5, 131901, 0},
        {2024, 131900, 131901, 19785}, {2024, 131950, 131901, 19808}, {2024, 150000, 131901, 23948}, {2015, 150050, 100000, 22515},
        {2007, 10100, 0, 1212}, {2007, 20010, 0, 3226}, {2007, 30000, 0, 5869}, {2007, 50.2, 0, 7}};
    for (const Case& c : cases) EXPECT_EQ(VypocetZalohyDane(c.year, c.base, c.limit), c.tax) << c.year << " " << c.base;
    // The yearly base goes down to hundreds, unlike the monthly one: 1000099 is taxed as 1000000.
    // A limit of 0 leaves the lower rate for the whole base.
    EXPECT_EQ(VypocetRocniDane(1000099, 0), 150000);
    // 1582812 x 15 % + 417188 x 23 % = 333375.04, and the started crown counts.
    EXPECT_EQ(VypocetRocniDane(2000000, 1582812), 333376);
    // The fraction of -1500.15 is dropped toward zero, so the result is not -1501.
    EXPECT_EQ(ProcentoCastky(-10001, 15), -1500);
}

TEST(Tax, ChildBenefitBecomesReductionAndBonus)
{
    struct Case {
        ChildBenefitClaim claim;
        double reduction, bonus;
    };
    // After the benefit and the tax come the smallest bonus that is paid and the largest one. From
    // 1267 a tax of 500 leaves 767, which is paid against a minimum of 100 and lost against 1000.
    // A maximum of 600 cuts the bonus, but a maximum of 0 means no cap. The last two rows meet the
    // minimum exactly with 50 and miss it with 49.
    const Case cases[] = {{{1267, 500, 100, 60300}, -500, -767}, {{1267, 500, 1000, 60300}, -500, 0}, {{1267, 2000, 50, 0}, -1267, 0},
        {{1267, 0, 50, 600}, 0, -600}, {{1267, 1217, 50, 0}, -1217, -50}, {{1267, 1218, 50, 0}, -1218, 0}};
    for (const Case& c : cases) {
        const ReliefSplit split = RozdelSlevuBonus(c.claim);
        EXPECT_EQ(split.reduction, c.reduction) << c.claim.tax;
        EXPECT_EQ(split.bonus, c.bonus) << c.claim.tax;
    }
}

TEST(SickPay, ReducedAverageOfTheYear)
{
    RunContext run;
    // Without limits the result has to be 0, not the unreduced 300, so missing parameters can't
    // pass for a valid average.
    EXPECT_EQ(RedukovanyPrumerNahrady(300, run.parameters), 0) << "no limits yet";
    SetStatutory(run, 202503);
    // Below the first limit a single rate applies: 200 x 0.9.
    EXPECT_EQ(RedukovanyPrumerNahrady(200, run.parameters), 180);
    EXPECT_EQ(RedukovanyPrumerNahrady(300, run.parameters), 261.48); // 271.60 x 0.9 + 28.40 x 0.6
    SetStatutory(run, 202601);
    EXPECT_EQ(RedukovanyPrumerNahrady(5000, run.parameters), 471.4); // nothing counts above the third limit
}

TEST(WorkingTime, FundsDaysAndQuarters)
{
    // The 261 weekdays of 2026 x 8 / 12 give 174, the 260 of 2028 give 173.33. The 262 weekdays of
    // 2024 would give 174.67, yet 173.33 is expected, which is 52 weeks of 40 hours over 12
    // months.
    EXPECT_EQ(PrumernyMesicniFond(2026, 8), 174);
    EXPECT_EQ(PrumernyMesicniFond(2028, 8), 173.33);
    EXPECT_EQ(PrumernyMesicniFond(2024, 8), 173.33);
    EXPECT_EQ(PrumernyMesicniFond(2024, 40), 173.33);
    EXPECT_EQ(PrumernyMesicniFond(2024, 37.5), 171.88);
    // The flag picks the direction: 11 / 8 = 1.375 goes up to 1.5 or down to 1.25, while 10 / 8 is
    // an exact quarter and stays.
    EXPECT_EQ(PrepoctiNaDny(kQuarterDays, true, 10, 8), 1.25);
    EXPECT_EQ(PrepoctiNaDny(kQuarterDays, true, 11, 8), 1.5);
    EXPECT_EQ(PrepoctiNaDny(kQuarterDays, false, 11, 8), 1.25);
    EXPECT_EQ(PrepoctiNaDny(kWholeDays, false, 19.2, 6.4), 3);
    EXPECT_EQ(ZaokrouhliNaCtvrtDny(2.5, 7.75), 19.25); // 19.38
    // With true the limit is a ceiling, and a value of 0 also yields the limit. With false it is a
    // floor that lifts 8 to 10.
    EXPECT_EQ(LimitHodnoty(true, 0, 10), 10);
    EXPECT_EQ(LimitHodnoty(true, 12, 10), 10);
    EXPECT_EQ(LimitHodnoty(false, 8, 10), 10);
    // 500 x 6 % x 9 / 12 = 22.5, rounded to 23.
    EXPECT_EQ(UrokZaMesice(500, 6, 9), 23);

    // The table is indexed by the day of the month and holds either hours or a mark. Of the two
    // marked days one counts with the daily 7.5 hours and the other is left out: 8 + 7.5 + 6 =
    // 21.5 hours on three of four calendar days.
    DayTable days{};
    days[4] = 8;
    days[5] = kHoliday;
    days[6] = kSickDay;
    days[7] = 6;
    const DaySpan span{.from = QDate(2026, 5, 4), .to = QDate(2026, 5, 7), .dailyHours = 7.5, .mark = kAbsenceDay};
    const DayCount count = SpoctiDnyHodinyKalendare(days, span);
    EXPECT_EQ(count.calendarDays, 4);
    EXPECT_EQ(count.days, 3);
    EXPECT_EQ(count.hours, 21.5);
    // This must follow the first call, which wrote the absence mark over the counted days. That is
    // how overlapping absences avoid taking the same day twice.
    EXPECT_EQ(SpoctiDnyHodinyKalendare(days, span).days, 0); // what was counted is marked
}

TEST(Vacation, EntitlementFollowsTheHoursOfTheYear)
{
    struct Case {
        const char* name;
        VacationClaim claim;
        VacationBalance before;
        double full, remaining;
    };
    // Four weeks of five 8-hour days make 160 hours. The cases below change copies of this claim.
    const VacationClaim year{
        .obdId = 202605, .druhPPV = 1, .from = QDate(2020, 1, 1), .weeks = 4, .dailyHours = 8, .daysAWeek = 5, .mode = 1};
    auto With = [&](auto change) {
        VacationClaim claim = year;
        change(claim);
        return claim;
    };
    // A changed entitlement moves the remainder by the same difference: from 160 to 200 hours the
    // remaining 120 become 160. Drawn and shortened hours come off, 200 - 40 - 8 = 152, and the
    // remainder may fall below zero when nothing is due but 8 hours were drawn. An employment that
    // ended before the month keeps its old balance untouched.
    const Case cases[] = {{"whole year", year, {}, 160, 160},
        {"five weeks, drawn 40, nothing changed", With([](auto& c) { c.weeks = 5, c.drawn = 40; }), {200, 160}, 200, 160},
        {"entitlement grew", With([](auto& c) { c.weeks = 5, c.drawn = 40; }), {160, 120}, 200, 160},
        {"shortened", With([](auto& c) { c.weeks = 5, c.drawn = 40, c.shortening = 8; }), {160, 112}, 200, 152},
        {"was 0 by mistake", With([](auto& c) { c.drawn = 24, c.shortening = 8; }), {0, 0}, 160, 128},
        {"begins in July", With([](auto& c) { c.from = QDate(2026, 7, 1), c.obdId = 202607; }), {}, 80, 80}, // 26 weeks
        {"under four weeks", With([](auto& c) { c.to = QDate(2026, 1, 20), c.obdId = 202601, c.drawn = 8; }), {160, 152}, 0, -8},
        {"ended before the month", With([](auto& c) { c.to = QDate(2026, 4, 30); }), {53, 10}, 53, 10},
        {"agreement, 12 weeks worked", With([](auto& c) { c.druhPPV = 7, c.worked = 240; }), {}, 19, 19}}; // 12 x 20 / 52 x 4
    for (const Case& c : cases) {
        // The balance is both input and result, so the call works on a copy of the earlier state.
        VacationBalance balance = c.before;
        VypocetNarokuDovolene(c.claim, balance);
        EXPECT_EQ(balance.full, c.full) << c.name;
        EXPECT_EQ(balance.remaining, c.remaining) << c.name;
    }
}

TEST(Vacation, ServiceGoesOnOverShortGaps)
{
    auto Job = [](int id, QDate from, QDate to) {
        Employment e;
        e.kdaId = id;
        e.CisPPVDruh = 1;
        e.kdaDatVZPV = from;
        e.kdaDatKonPV = to;
        return e;
    };
    const std::vector<Employment> jobs = {
        Job(1, QDate(2010, 1, 1), QDate(2012, 12, 31)), Job(2, QDate(2013, 3, 1), QDate(2015, 2, 28)), Job(3, QDate(2021, 5, 20), {})};
    EXPECT_EQ(VypocetLetZamestnani(202605, jobs[2], jobs).step, 1); // the earlier ones ended too long ago
    EXPECT_EQ(VypocetLetZamestnani(202605, jobs[2], jobs).anniversary, 5);
    EXPECT_EQ(VypocetLetZamestnani(202606, jobs[2], jobs).anniversary, 0);
    // Job 1 lasted three years and job 2 two, with a gap of two months that is bridged. Five years
    // are complete at the end of February 2015, so that month still has step 0 and the anniversary
    // shows in March.
    EXPECT_EQ(VypocetLetZamestnani(201502, jobs[1], jobs).step, 0);
    EXPECT_EQ(VypocetLetZamestnani(201503, jobs[1], jobs).anniversary, 5);
}

TEST(Averages, MethodDependsOnDaysHoursAndCaller)
{
    struct Case {
        const char* name;
        AverageFor purpose;
        double stored, former, probable, days, hours;
        double average;
        const char* message; // start of the log row, empty: none
    };
    // The computed average is 30000 divided by the hours: 250 for 120 hours, 75 for 400. A stored
    // 210 wins during a run although 480 hours would give 62.50. Days without hours can't be
    // divided, so the stored 180 stays and is reported. A probable average goes before the former
    // one.
    const Case cases[] = {{"stored one holds", AverageFor::Run, 210, 0, 0, 60, 480, 210, ""},
        {"few days, at the closing", AverageFor::Closing, 0, 0, 0, 15, 120, 250,
            "odpracováno 15 dnů, stanoven průměr pro náhrady 250,00 Kč/hod"},
        {"enough days", AverageFor::Closing, 180, 0, 0, 60, 120, 250, ""},
        {"days without hours", AverageFor::Closing, 180, 0, 0, 25, 0, 180, "pro náhrady se nadále"},
        {"nothing worked, probable given", AverageFor::Run, 0, 150, 190, 0, 0, 190, "pro náhrady použit zadaný"},
        {"out of the usual range", AverageFor::Closing, 0, 0, 0, 60, 400, 75, "prům.výdělek (75,00 Kč/hod)"},
        {"only looking", AverageFor::Preview, 0, 150, 0, 0, 0, 150, ""}};
    for (const Case& c : cases) {
        Employment e;
        e.kdaPrumerPPU = c.stored;
        e.kdaPredPPU = c.former;
        e.kdaPravPPU = c.probable;
        e.kdaPdOdprac = c.days;
        e.kdaHodOdprac = c.hours;
        e.kdaPenZ = 30000;
        RunLog log;
        EXPECT_EQ(PrumernyVydelekPPU(e, {.obdId = 202604, .purpose = c.purpose}, log), c.average) << c.name;
        EXPECT_EQ(log.rows.size(), *c.message ? 1u : 0u) << c.name;
        EXPECT_TRUE(log.rows.empty() || log.rows[0].zprZprava.startsWith(QString::fromUtf8(c.message))) << c.name;
        // The call also writes its result into the employment, except for a preview, which must
        // leave the data as they were.
        EXPECT_EQ(e.kdaPrumerPPU, c.purpose == AverageFor::Preview ? c.stored : c.average) << c.name;
    }
    // The monthly figure is hourly average x weekly hours x 4.348. 250.01 gives 43481.74 and so
    // 43482, while 250.001 gives 43480.17 and stays at 43480: June 2025 doesn't round a started
    // crown up.
    EXPECT_EQ(MesicniPrumerZHodinoveho(202507, 250, 40), 43480);
    EXPECT_EQ(MesicniPrumerZHodinoveho(202507, 250.01, 40), 43482);
    EXPECT_EQ(MesicniPrumerZHodinoveho(202506, 250.01, 40), 43482);
    EXPECT_EQ(MesicniPrumerZHodinoveho(202506, 250.001, 40), 43480);
}

TEST(Averages, DecisivePeriodOfSicknessBenefits)
{
    struct Month {
        int period, days;
        double income;
    };
    struct Case {
        const char* name;
        std::vector<Month> months;
        int period, from, to;
    };
    // The result tells two failures apart: 0 and 0 when there are no bases, -1 and 0 when there
    // are some but too few days. For May 2026 the window starts in May 2025. If it is too thin,
    // the calendar year 2025 is tried, and the search may go on over 2025 and 2024 to 2023. The
    // period found runs from the first to the last month with a base.
    const Case cases[] = {{"no bases", {}, 202605, 0, 0}, {"a month is enough", {{202604, 31, 30000}}, 202605, 202604, 202604},
        {"too few days, nothing earlier", {{202604, 10, 9000}}, 202605, -1, 0},
        {"seven days were enough before 2018", {{201704, 7, 9000}}, 201705, 201704, 201704},
        {"the year in which the window began", {{202502, 28, 20000}, {202503, 31, 20000}, {202604, 10, 9000}}, 202605, 202502, 202503},
        {"back over an empty year", {{202302, 28, 20000}, {202303, 31, 20000}, {202604, 10, 9000}}, 202605, 202302, 202303}};
    for (const Case& c : cases) {
        std::vector<AverageBase> bases;
        for (const Month& m : c.months) {
            AverageBase base;
            base.vkp_obdId = m.period;
            base.vkpKdProPrum = m.days;
            base.vkpPenSOZ = m.income;
            bases.push_back(base);
        }
        const DecisivePeriod found = RozhodneObdobiND(bases, c.period);
        EXPECT_EQ(found.from, c.from) << c.name;
        EXPECT_EQ(found.to, c.to) << c.name;
    }
}
