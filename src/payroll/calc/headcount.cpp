#include "payroll/calc/phases.h"
#include "payroll/calc/rounding.h"
#include <map>

namespace payroll {

namespace {
constexpr int kCountedByWage = 2; // worker group whose wages say how many persons it makes up

// Days and hours of one cost centre and profession.
struct WorkPlace {
    double days = 0;
    double hours = 0;
    double fundHours = 0; // of obstacles without pay
    double otherDays = 0; // neither in work nor without pay
    double wages = 0;
};
using WorkPlaces = std::map<std::pair<int, int>, WorkPlace>;

bool IsInHeadcount(const PayslipLine& line)
{
    const int code = line.vpa_mdkodId, kind = line.vpaDruhPomeru;
    if (line.vpaDny == 0 && line.vpaHod == 0) return false;
    const bool days = codes::kRecordedDays.Has(code) || codes::kDayStatistics.Has(code);
    const bool work = codes::kDowntime.Has(code) || codes::kTimeWorked.Has(code);
    return (days && (kind == 1 || kind == 2)) || (work && (kind == 2 || kind == 3 || kind == 6));
}

WorkPlaces WorkPlacesOf(const EmploymentState& e)
{
    WorkPlaces places;
    for (const PayslipLine& line : e.lines) {
        if (!IsInHeadcount(line)) continue;
        WorkPlace& place = places[{line.vpa_hsId, line.vpa_saaId}];
        const int code = line.vpa_mdkodId;
        if (code == codes::kUnpaidObstacle) {
            place.fundHours += line.vpaHod + line.vpaDny * e.row.kdaPdSkut;
            continue;
        }
        if (code != codes::kDaysWithoutWork) place.otherDays += line.vpaDny;
        if (code == codes::kShortHours) continue;
        place.days += line.vpaDny;
        place.hours += line.vpaHod;
    }
    if (e.run.parameters.apprenticeWage <= 0) return places;
    for (const PayslipLine& line : e.lines) {
        const auto place = places.find({line.vpa_hsId, line.vpa_saaId});
        const int fund = e.run.Code(line.vpa_mdkodId).cisFond;
        if (place != places.end() && fund >= 1 && fund <= 3) place->second.wages += line.vpaPen;
    }
    return places;
}

// The employment's fund hours while they are spread over its places.
struct FundHours {
    int line = -1; // index of the last line that holds them
    double all = 0;
    double left = 0;
};

FundHours FindFundHours(const EmploymentState& e)
{
    FundHours fund;
    for (size_t i = 0; i < e.lines.size(); ++i) {
        if (e.lines[i].vpa_mdkodId != codes::kShortHours) continue;
        fund.line = int(i);
        fund.all += e.lines[i].vpaHod;
    }
    fund.left = fund.all;
    return fund;
}

// Answers the hours that this place takes.
double TakeFundHours(const Employment& row, const WorkPlace& place, FundHours& fund)
{
    const double shorter = std::max(row.kdaPdZakon - row.kdaPdSkut, 0.0);
    const double hours = std::clamp(shorter * place.otherDays + place.fundHours, 0.0, std::max(fund.left, 0.0));
    fund.left -= hours;
    return hours;
}

void WriteCounts(EmploymentState& e, const TVetaProf& key, const WorkPlace& place, FundHours& fund, double monthHours)
{
    const Parameters& parameters = e.run.parameters;
    const int kind = e.row.CisPPVDruh;
    const bool employee = kind == 1 || kind == 2;
    const bool byWage = e.row.CisSkupPrac == kCountedByWage && parameters.apprenticeWage > 0;
    auto ofMonth = [&](double hours) { return monthHours > 0 ? ZaokrouhliNa(-4, hours / monthHours) : 0; };

    double count = employee && !(e.row.CisSkupPrac == kCountedByWage && kind == 2) ? ZaokrouhliNa(-4, place.days / e.run.daysInMonth) : 0;
    if (count > 0 && key.saaId > 0) vES(e, codes::kPhysicalCount, key, count);
    const double hours = TakeFundHours(e.row, place, fund);
    if (hours > 0) {
        Profese(e, {.mdkodId = codes::kShortHours, .key = key, .hod = hours});
        if (employee) count -= ofMonth(hours);
    }
    if (byWage) {
        const double byPay = ZaokrouhliNa(-4, place.wages / parameters.apprenticeWage);
        if (byPay < count || count == 0) count = byPay;
    } else if (kind > 2)
        count += ofMonth(place.hours);
    if (count > 0 && key.saaId > 0) vES(e, codes::kConvertedCount, key, ZaokrouhliNa(-4, count));
}
}

void PoctyZamestnancu(EmploymentState& employment)
{
    const RunContext& run = employment.run;
    const int kind = employment.row.CisPPVDruh;
    const TVetaProf home{.hsId = employment.row.kdaHs_hsId, .saaId = employment.row.kda_saaId};
    if (employment.sheet.vkdKdDZ > 0)
        vES(employment, codes::kInsuredCount, home, ZaokrouhliNa(-4, double(employment.sheet.vkdKdDZ) / run.daysInMonth));
    if (kind != 1 && kind != 2 && kind != 3 && kind != 6) return;

    const CalendarMonth* calendar = employment.calendar;
    const int workingDays = calendar ? calendar->pkbPocPd + calendar->pkbPocSv : run.defaultWorkingDays;
    FundHours fund = FindFundHours(employment);
    for (const auto& [place, work] : WorkPlacesOf(employment))
        WriteCounts(employment, {.hsId = place.first, .saaId = place.second}, work, fund, workingDays * run.parameters.prevailingDay);
    if (fund.all <= 0) return;
    const auto former = employment.lines.begin() + fund.line;
    if (ZaokrouhliNa(-2, fund.left) == 0)
        employment.lines.erase(former);
    else
        former->vpaHod -= fund.all - fund.left;
}

} // namespace payroll
