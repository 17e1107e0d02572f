/*
 * Computes payroll figures from plain inputs: income tax, child benefit, sickness averages,
 * working time, interest, vacation and length of service. Nothing is kept between calls; results
 * are returned, except that SpoctiDnyHodinyKalendare may mark the caller's day table and
 * VypocetNarokuDovolene updates the caller's balance. For vacation, NarokZeZaznamu turns an
 * employment into a claim whose mode stays 0 until the caller sets it, and VypocetNarokuDovolene
 * takes the claim through AverageWeek and FullVacation.
 */
#include "payroll/calc/formulas.h"
#include "payroll/calc/rounding.h"
#include <cmath>

namespace payroll {

namespace {

constexpr double kTaxRate = 0.15;
constexpr double kHigherTaxRate = 0.23;
constexpr int kWeekdaysOf52Weeks = 260;
constexpr double kAgreementWeek = 20; // hours a week that agreements count for the vacation

// The scale of the years up to 2007: the tax at the start of a step and the rate above it.
struct TaxStep {
    double from, tax, rate;
};
// Highest step first, since ProgressiveAdvance takes the first one that the base exceeds. Each tax
// has to match what the lower rates give at that point: 1212 + 8100 * 0.19 = 2751 at 18200.
constexpr TaxStep kProgressiveTax[] = {{27600, 5101, 0.32}, {18200, 2751, 0.25}, {10100, 1212, 0.19}};

// What counts of an hourly average in sickness up to each of its limits.
struct Reduction {
    double Parameters::*limit;
    double rate;
};
constexpr Reduction kReductions[] = {
    {&Parameters::firstReductionLimit, 0.9}, {&Parameters::secondReductionLimit, 0.6}, {&Parameters::thirdReductionLimit, 0.3}};

double ProgressiveAdvance(double base)
{
    if (base < 100) return HorniCelaCast(HorniCelaCast(base) * 0.12);
    const double rounded = HorniCelaCast(base / 100) * 100.0;
    for (const TaxStep& step : kProgressiveTax)
        if (rounded > step.from) return step.tax + (rounded - step.from) * step.rate;
    return HorniCelaCast(rounded * 0.12);
}

double FlatAdvance(double base) { return base < 100 ? HorniCelaCast(base * kTaxRate) : HorniCelaCast(base / 100) * 100.0 * kTaxRate; }

double TwoRateAdvance(double base, double limit)
{
    if (base < 100 || HorniCelaCast(base / 100) * 100.0 < limit) return FlatAdvance(base);
    // The limit need not be a whole hundred, so the piece up to its rounded value is taxed apart
    // and only the base above that is rounded to hundreds. Limit 150000 and base 160000 give 22500
    // + 2300 = 24800.
    const double roundedLimit = HorniCelaCast(limit / 100) * 100.0;
    double tax = limit * kTaxRate + (roundedLimit - limit) * kHigherTaxRate;
    if (base > roundedLimit) tax += HorniCelaCast((base - roundedLimit) / 100) * 100.0 * kHigherTaxRate;
    return HorniCelaCast(tax);
}

// Cuts a figure in hundredths to quarters; a figure that is a quarter already stays.
double ToQuarters(double rounded, double firstStep)
{
    const int hundredths = HorniCelaCast((rounded - std::trunc(rounded)) * 100);
    if (hundredths % 25 == 0) return rounded;
    const double whole = DolniCelaCast(rounded);
    if (hundredths < 25) return whole;
    // With firstStep 0.25 a figure of 7.30 becomes 7.25, with 0.5 it becomes 7.5. An exact 7.25
    // has already returned unchanged in both cases.
    if (hundredths < 50) return whole + firstStep;
    return hundredths < 75 ? whole + 0.5 : whole + 1;
}

// Average weekly hours of the year: earlier days by the working time they had, the rest by the present one.
double AverageWeek(const VacationClaim& claim, QDate from, QDate to)
{
    const double week = ZaokrouhliNa(-2, claim.dailyHours * (claim.daysAWeek == 0 ? 5 : claim.daysAWeek));
    const double days = from.daysTo(to) + 1 - claim.coveredDays;
    const double all = claim.coveredDays + days;
    // coveredDayHours is a sum of weekly hours over days, not of hours worked. In a year of 365
    // days, 165 covered days at 20 hours bring 3300 and 200 days at 40 bring 8000, so the average
    // is 11300 / 365 = 30.958904.
    return all == 0 ? 0 : ZaokrouhliNa(-6, (days * week + claim.coveredDayHours) / all);
}

// The year's entitlement for so many hours worked. Excused absence counts up to 20 weeks once 12 weeks were worked.
double FullVacation(const VacationClaim& claim, double week, double worked, double weeksOfEmployment)
{
    // Less than four weeks' worth of work earns nothing. The divisions below need a week other
    // than 0, which the caller ensures.
    if (week * 4 > worked) return 0;
    const double excused = week * 12 > worked ? 0 : std::min(claim.notWorked, week * 20);
    const double counted = worked + excused;
    double weeks = DolniCelaCast(counted / week);
    // Someone just one week short gets a tenth of a week added before the cut: 2076 hours at 40 a
    // week are 51 whole weeks, but 2080 make 52.
    if (weeksOfEmployment - weeks == 1) weeks = DolniCelaCast((week / 10 + counted) / week);
    return HorniCelaCast(ZaokrouhliNa(-3, weeks * week / 52) * claim.weeks);
}

} // namespace

int ShiftPeriod(int obdId, int months)
{
    // Counting months from year 0 carries the year in both directions: 202501 and -1 give 24299,
    // which is 2024 * 12 + 11, so 202412.
    const int all = obdId / 100 * 12 + obdId % 100 - 1 + months;
    return all / 12 * 100 + all % 12 + 1;
}

int PeriodOf(QDate date) { return date.year() * 100 + date.month(); }

double PrumernyMesicniFond(int year, double hours)
{
    constexpr int exactSince = 2025;
    double days = kWeekdaysOf52Weeks;
    // The loop adds the weekdays among the one or two days left after 52 weeks. 2025 ends on a
    // Wednesday, so it has 261, and 8 hours a day give 174 a month.
    if (year >= exactSince)
        for (QDate day = QDate(year, 1, 1).addDays(52 * 7); day.year() == year; day = day.addDays(1)) days += day.dayOfWeek() <= 5;
    // Weekly hours need a count of weeks, taken from eight hours a weekday: 260 * 8 / 40 = 52.
    if (hours > 10) days = std::trunc(days * 8 / hours);
    return ZaokrouhliNa(-2, hours * days / 12);
}

double VypocetZalohyDane(int year, double base, double limit)
{
    if (base < 1) return 0;
    const double tax = year <= 2007 ? ProgressiveAdvance(base) : year <= 2020 ? FlatAdvance(base) : TwoRateAdvance(base, limit);
    return ZaokrouhliNa(0, tax);
}

// Cutting the absolute value makes a correction mirror the original: 15.5 percent of 250 is 38,
// and of -250 it is -38.
double ProcentoCastky(double amount, double percent) { return std::copysign(DolniCelaCast(std::abs(amount) * percent / 100), amount); }

double RedukovanyPrumerNahrady(double average, const Parameters& parameters)
{
    double reduced = 0;
    double below = 0;
    for (const Reduction& step : kReductions) {
        const double limit = parameters.*step.limit;
        // Each band counts only what lies between the previous limit and its own, so the limits
        // must rise. With limits 100, 150 and 300 an average of 200 gives 90 + 30 + 15 = 135;
        // anything above the third adds nothing.
        reduced += std::max(std::min(average, limit) - below, 0.0) * step.rate;
        below = limit;
    }
    return ZaokrouhliNa(-2, reduced);
}

double VypocetRocniDane(double base, double limit)
{
    const double rounded = DolniCelaCast(base / 100) * 100.0;
    const double tax = limit != 0 && limit <= rounded ? limit * kTaxRate + (rounded - limit) * kHigherTaxRate : rounded * kTaxRate;
    return HorniCelaCast(tax);
}

ReliefSplit RozdelSlevuBonus(const ChildBenefitClaim& claim)
{
    if (claim.tax >= claim.benefit) return {0 - claim.benefit, 0};
    const double reduction = std::max(claim.tax, 0.0);
    double bonus = claim.benefit - claim.tax;
    // The minimum is tested on the uncapped bonus, so the cap has to come after it. Benefit 2000
    // and tax 500 leave a reduction of 500 and a bonus of 1500 to test.
    if (bonus < claim.minimumBonus) bonus = 0;
    if (claim.maximumBonus > 0) bonus = std::min(bonus, claim.maximumBonus);
    return {0 - reduction, 0 - bonus}; // no negative zeros on a payslip
}

double UrokZaMesice(double amount, double yearlyPercent, int months)
{
    // 36000 is 360 days times 100 percent: 10000 at 6 percent for 3 months give 150.
    return ZaokrouhliNa(0, amount * yearlyPercent * 30 * months / 36000);
}

double LimitHodnoty(bool smaller, double value, double limit)
{
    if (value == 0) return limit;
    return smaller ? std::min(value, limit) : std::max(value, limit);
}

DayCount SpoctiDnyHodinyKalendare(DayTable& days, const DaySpan& span)
{
    DayCount count;
    const QDate to = span.to.isValid() ? span.to : span.from;
    if (!span.from.isValid() || span.from > to) return count;
    count.calendarDays = int(span.from.daysTo(to)) + 1;
    // The table is indexed by the day of the month, so both dates must lie in the same month.
    for (int day = span.from.day(); day <= to.day(); ++day) {
        if (days[day] <= 0 && days[day] != kHoliday) continue;
        count.days += 1;
        // The hours must be read before the mark overwrites the entry they come from.
        count.hours += HoursOfDay(days[day], span.dailyHours);
        if (span.mark != 0) days[day] = span.mark;
    }
    return count;
}

double ZaokrouhliNaCtvrtDny(double days, double dailyHours) { return ToQuarters(ZaokrouhliNa(-2, days * dailyHours), 0.25); }

double PrepoctiNaDny(int8_t mode, bool halves, double hours, double dailyHours)
{
    if (dailyHours == 0) return 0;
    const double days = hours / dailyHours;
    if (mode == kWholeDays) return DolniCelaCast(days);
    if (mode == kQuarterDays) return ToQuarters(ZaokrouhliNa(-2, days), halves ? 0.5 : 0.25);
    // Any other mode is itself the place to round to, in the numbering of ZaokrouhliNa.
    return ZaokrouhliNa(mode, days);
}

VacationClaim NarokZeZaznamu(const Employment& employment, int obdId)
{
    return {.obdId = obdId,
        .druhPPV = employment.CisPPVDruh,
        .from = employment.kdaDatVZPV,
        .to = employment.kdaDatKonPV,
        .weeks = employment.kdaDovPocTydnu.value_or(0),
        .dailyHours = employment.kdaPdSkut,
        .daysAWeek = employment.kdaPdRozvrh,
        .shortening = employment.kdaDovKracA,
        .worked = employment.kdaDovOdprD,
        .notWorked = employment.kdaDovNezD,
        .coveredDays = employment.kdaDovRokKd,
        .coveredDayHours = employment.kdaDovRokTPD,
        .drawn = employment.sumDovBez};
}

void VypocetNarokuDovolene(const VacationClaim& claim, VacationBalance& balance)
{
    const int year = claim.obdId / 100;
    const QDate yearStart(year, 1, 1);
    const QDate yearEnd(year, 12, 31);
    const bool hadEnded = claim.to.isValid() && claim.to < yearStart;
    if (claim.weeks == 0 || !claim.from.isValid() || hadEnded) {
        balance.weeklyHours = 0;
        balance.full = 0;
        // Otherwise the stored remainder survives, even though the full entitlement is cleared.
        if (claim.mode == 9 || hadEnded) balance.remaining = 0;
        return;
    }
    const QDate from = std::max(claim.from, yearStart);
    const QDate to = claim.to.isValid() && claim.to < yearEnd ? claim.to : yearEnd;
    if (QDate(year, claim.obdId % 100, 1) > to) return;

    double weeks = (from.daysTo(to) + 1) / 7.0;
    // Below 28 days there is no entitlement, so hours already drawn turn into a negative
    // remainder.
    if (weeks < 4) {
        balance.full = 0;
        balance.remaining = -claim.drawn;
        return;
    }
    double worked = claim.worked;
    if (claim.druhPPV == 6 || claim.druhPPV == 7) {
        balance.weeklyHours = kAgreementWeek;
    } else {
        balance.weeklyHours = AverageWeek(claim, from, to);
        if (balance.weeklyHours == 0) {
            balance.full = balance.remaining = 0;
            return;
        }
        weeks = DolniCelaCast(weeks);
        const bool yearIsKnown = claim.mode == 2 || (claim.mode == 1 && claim.obdId % 100 == 12);
        // Until the year's hours are known, the whole span is taken as worked except the absence
        // so far: 40 hours over 52 weeks with 80 not worked give 2000.
        if (!yearIsKnown) worked = balance.weeklyHours * weeks - claim.notWorked;
    }

    const double before = balance.full;
    balance.full = FullVacation(claim, balance.weeklyHours, worked, weeks);
    // An unchanged entitlement leaves the stored remainder as it is. Shortening can bring a
    // positive remainder down to 0 but does not deepen an overdrawn one.
    if (before != balance.full) {
        balance.remaining = balance.full - claim.drawn;
        if (balance.remaining > 0) balance.remaining = std::max(balance.remaining - claim.shortening, 0.0);
    }
}

ServiceYears VypocetLetZamestnani(int obdId, const Employment& employment, std::span<const Employment> ofPerson)
{
    std::vector<const Employment*> earlier;
    for (const Employment& other : ofPerson)
        if (other.kdaId != employment.kdaId && other.CisPPVDruh == 1 && other.kdaDatKonPV.isValid()) earlier.push_back(&other);
    // Latest end first, so that the loop can stop at the first gap that is too long.
    std::ranges::sort(earlier, [](const Employment* a, const Employment* b) { return a->kdaDatKonPV > b->kdaDatKonPV; });

    // Employments count together while no more than half a year lies between them.
    qint64 days = 0;
    QDate start = employment.kdaDatVZPV;
    for (const Employment* other : earlier) {
        if (other->kdaDatKonPV < start.addMonths(-6)) break;
        days += other->kdaDatVZPV.daysTo(other->kdaDatKonPV) + 1;
        start = other->kdaDatVZPV;
    }
    // Earlier service moves the start back by its days without the gaps. A start on 1 January 2020
    // after 1826 days of earlier service counts from 1 January 2015.
    const QDate counted = employment.kdaDatVZPV.addDays(-days);
    const QDate firstDay(obdId / 100, obdId % 100, 1);
    const QDate lastDay = firstDay.addMonths(1).addDays(-1);

    ServiceYears service;
    for (int step = 1; step <= 5 && counted.addYears(step * 5) <= lastDay; ++step) service.step = step;
    // Only the period containing the date reports it: counted from 1 January 2015, 202001 gives
    // step 1 and anniversary 5, while 202002 keeps step 1 with anniversary 0.
    if (service.step > 0 && counted.addYears(service.step * 5) >= firstDay) service.anniversary = service.step * 5;
    return service;
}

} // namespace payroll
