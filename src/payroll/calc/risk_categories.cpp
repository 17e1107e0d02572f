#include "base/texts.h"
#include "payroll/calc/phases.h"
#include "payroll/calc/rounding.h"

namespace payroll {

namespace {
constexpr double kFewestShifts = 0.5; // from which work of category 3 counts

// Hours worked, and those of them in each category; 0 is work without a risk.
struct RiskHours {
    double worked = 0;
    std::array<double, 4> in{};

    double Sum() const { return in[0] + in[1] + in[2] + in[3]; }
    double Rest(size_t category) const { return ZaokrouhliNa(-2, worked - (Sum() - in[category])); }
};

void ReportMismatch(EmploymentState& e, double worked, double entered)
{
    e.Log({.zprava = FillText("nesoulad mezi odprac.hod.(%f) a v zadání hodin(%f) v podkladech rizikové činnosti", {worked, entered}),
        .znak = "R",
        .priznak = kFault,
        .uloha = kCheckTask,
        .defect = true});
}

// Hours that nobody entered belong to the employment's own category.
void CompleteHours(EmploymentState& e, RiskHours& hours)
{
    const int category = e.sheet.vkdRiziko;
    if (hours.Sum() != 0 && ZaokrouhliNa(-2, hours.Sum() - hours.worked) > 0) { // work taken back leaves less than none
        ReportMismatch(e, hours.worked, hours.Sum());
        hours.in = {};
    }
    const bool counts = category == 1 || category == 2 || (category == 3 && e.sheet.vkdPocSmenRiziko3 > kFewestShifts);
    if (counts && hours.in[size_t(category)] == 0) hours.in[size_t(category)] = hours.Rest(size_t(category));
    const double others = hours.Rest(0);
    if (hours.in[0] != 0 && ZaokrouhliNa(-2, hours.in[0] - others) != 0) ReportMismatch(e, hours.worked, hours.Sum());
    hours.in[0] = others;
}

void WriteRiskHours(EmploymentState& e, const RiskHours& before, const RiskHours& now)
{
    const WageSheet& sheet = e.sheet;
    for (int category = 1; category <= 3; ++category) {
        const double hours = now.in[size_t(category)];
        if (hours == 0 || before.in[size_t(category)] != 0) continue;
        const bool withShifts = category == 3 && sheet.vkdPomUdaj != "1";
        Profese(e,
            {.mdkodId = codes::kHoursInCategory + category,
                .key = {.hsId = sheet.vkdHs_hsId, .saaId = sheet.vkd_saaId},
                .dny = withShifts ? sheet.vkdPocSmenRiziko3 : 0,
                .hod = hours});
    }
}

RiskHours CompleteThisMonth(EmploymentState& e)
{
    WageSheet& s = e.sheet;
    const RiskHours before{s.vkdHodOdprac, {s.vkdHodOdprRiziko0, s.vkdHodOdprRiziko1, s.vkdHodOdprRiziko2, s.vkdHodOdprRiziko3}};
    RiskHours hours = before;
    CompleteHours(e, hours);
    WriteRiskHours(e, before, hours);
    s.vkdHodOdprRiziko0 = hours.in[0];
    s.vkdHodOdprRiziko1 = hours.in[1];
    s.vkdHodOdprRiziko2 = hours.in[2];
    s.vkdHodOdprRiziko3 = hours.in[3];
    return hours;
}

// Pay without work, as a bonus after the end, is split like the last month that had both.
RiskHours HoursOfLastWork(const EmploymentState& e)
{
    const PastHours* past = e.person.data.pastHours.Find(e.row.kdaId);
    if (!past) return {};
    return {past->vkdHodOdprac, {past->vkdHodOdprRiziko0, past->vkdHodOdprRiziko1, past->vkdHodOdprRiziko2}};
}

RiskShares SharesOf(const EmploymentState& e, const RiskHours& hours)
{
    if (e.sheet.vkdZaklSozRiziko3 > 0) return {};
    if (hours.worked != 0) return PodilyRizika(hours.worked, hours.in[1], hours.in[2]);
    return {e.sheet.vkdRiziko == 1 ? 1.0 : 0.0, e.sheet.vkdRiziko == 2 ? 1.0 : 0.0};
}
}

RiskShares PodilyRizika(double whole, double first, double second)
{
    if (whole == 0) return {};
    auto share = [&](double part) { return ZaokrouhliNa(-4, part / whole); };
    RiskShares shares{share(first), share(second)};
    // What rounding leaves goes to a category with a risk, so that the three shares make up the whole.
    const double rest = ZaokrouhliNa(-4, 1 - shares.first - shares.second - share(whole - first - second));
    if (shares.second > 0)
        shares.second += rest;
    else if (shares.first > 0)
        shares.first += rest;
    return shares;
}

void RozdelRizikovePrace(EmploymentState& employment)
{
    WageSheet& sheet = employment.sheet;
    const double base = sheet.vkdZaklSOZ;
    if (sheet.vkdHodOdprac == 0 && base == 0) return;
    const bool worked = sheet.vkdHodOdprac != 0 || sheet.vkdZaklSozRiziko3 > 0;
    const RiskShares shares = SharesOf(employment, worked ? CompleteThisMonth(employment) : HoursOfLastWork(employment));
    sheet.vkdZaklSozRiziko1 = HorniCelaCast(base * shares.first);
    sheet.vkdZaklSozRiziko2 = HorniCelaCast(base * shares.second);
    // Both rounded up may exceed the base by a crown.
    if (base > 0) sheet.vkdZaklSozRiziko2 = std::min(sheet.vkdZaklSozRiziko2, base - sheet.vkdZaklSozRiziko1);
    sheet.vkdZaklSozRiziko0 = base - sheet.vkdZaklSozRiziko1 - sheet.vkdZaklSozRiziko2;
}

} // namespace payroll
