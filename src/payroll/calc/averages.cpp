#include "payroll/calc/averages.h"
#include "base/texts.h"
#include "payroll/calc/formulas.h"
#include "payroll/calc/rounding.h"

namespace payroll {

namespace {

constexpr double kWeeksAMonth = 4.348;
constexpr int kDaysForAverage = 20; // with more days in the quarter an average needs no remark
constexpr double kUsualAverageFrom = 100;
constexpr double kUsualAverageTo = 1000;

enum class AverageMethod { ComputeWithMessage, Compute, Keep, None };

struct AverageResult {
    double value = 0;
    QString message;
};

AverageMethod ChooseMethod(const Employment& e, bool closing)
{
    const bool hours = e.kdaHodOdprac > 0;
    if (e.kdaPdOdprac < 1 && !hours) return AverageMethod::Keep;
    if (e.kdaPdOdprac > kDaysForAverage) return hours ? AverageMethod::Compute : AverageMethod::Keep;
    if (closing) return hours ? AverageMethod::ComputeWithMessage : AverageMethod::None;
    return hours ? AverageMethod::ComputeWithMessage : AverageMethod::Keep;
}

// The probable average that a clerk entered holds until there is one of an earlier quarter, and for that one enough must have been
// worked. What the running quarter has stored is none.
bool HoldsProbable(const Employment& e, int obdId, bool closing)
{
    if (e.kdaPravPPU == 0) return false;
    if (closing) return e.kdaPdOdprac <= kDaysForAverage || e.kdaHodOdprac <= 0;
    const int quarter = obdId - (obdId % 100 - 1) % 3;
    return e.kdaPrumerPPU == 0 || PeriodOf(e.kdaDatVZPV) >= quarter;
}

// The quarter's part of bonuses that were paid for longer times.
double BonusShare(const Employment& e, int month)
{
    if (e.kdaHodQ == 0) return 0;
    const double quarters[] = {e.kdaPenQ1, e.kdaPenQ2, e.kdaPenQ3, e.kdaPenQ4};
    return ZaokrouhliNa(0, quarters[(month - 1) / 3] * e.kdaHodOdprac / e.kdaHodQ);
}

AverageResult KeepAverage(const Employment& e)
{
    const double former = e.kdaPrumerPPU != 0 ? e.kdaPrumerPPU : e.kdaPredPPU;
    if (former == 0) return {};
    return {former, FillText("pro náhrady se nadále bude používat průměr z min.období %f Kč/hod", {former})};
}

AverageResult ComputeAverage(const Employment& e, int obdId, bool closing)
{
    const AverageMethod method = ChooseMethod(e, closing);
    if (method == AverageMethod::None) return {};
    if (method == AverageMethod::Keep) return KeepAverage(e);
    const double bonus = closing ? BonusShare(e, obdId % 100) : 0;
    AverageResult average{ZaokrouhliNa(-2, (e.kdaPenZ + bonus) / e.kdaHodOdprac), {}};
    if (method == AverageMethod::ComputeWithMessage)
        average.message = e.kdaPdOdprac > 0
            ? FillText("odpracováno %d dnů, stanoven průměr pro náhrady %f Kč/hod", {e.kdaPdOdprac, average.value})
            : FillText("odpracováno %f hodin, stanoven průměr pro náhrady %f Kč/hod", {e.kdaHodOdprac, average.value}); // of agreements
    return average;
}

void LogAverage(const Employment& e, const AverageRequest& request, const QString& message, RunLog& log)
{
    Finding finding{.zprava = message};
    switch (request.purpose) {
    case AverageFor::Check: finding.uloha = kCheckTask; break;
    case AverageFor::Closing: finding.znak = "R"; break;
    case AverageFor::Run: finding.znak = "P"; break;
    case AverageFor::Preview: return;
    }
    ZapisProtokol(log, e.kdaId, request.obdId, finding);
}

// The bases between two periods.
struct BaseSum {
    int from = 0;
    int to = 0;
    int days = 0;
    double income = 0;
};

BaseSum SumBases(std::span<const AverageBase> bases, int from, int to)
{
    BaseSum sum;
    for (const AverageBase& base : bases) {
        if (base.vkpKlNe || base.vkp_obdId < from || base.vkp_obdId > to) continue;
        sum.from = sum.from == 0 ? base.vkp_obdId : std::min(sum.from, base.vkp_obdId);
        sum.to = std::max(sum.to, base.vkp_obdId);
        sum.days += base.vkpKdProPrum;
        sum.income += base.vkpPenSOZ;
    }
    return sum;
}

} // namespace

double PrumernyVydelekPPU(Employment& employment, const AverageRequest& request, RunLog& log)
{
    Employment& e = employment;
    const bool closing = request.purpose == AverageFor::Closing;
    if (request.purpose == AverageFor::Check) {
        if (request.useProbable) return e.kdaPravPPU;
        const bool newQuarter = request.obdId % 100 % 3 == 1;
        if (newQuarter && e.kdaPrumerPPU == 0) return e.kdaPravPPU != 0 ? e.kdaPravPPU : e.kdaPredPPU;
    }
    if (HoldsProbable(e, request.obdId, closing)) {
        LogAverage(e, request, FillText("pro náhrady použit zadaný pravděpodobný průměr %f Kč/hod", {e.kdaPravPPU}), log);
        if (closing && e.kdaPrumerPPU != 0) e.kdaPredPPU = e.kdaPrumerPPU;
        if (closing || request.purpose == AverageFor::Run) e.kdaPrumerPPU = closing ? 0 : e.kdaPravPPU;
        return e.kdaPravPPU;
    }
    if (!closing && e.kdaPrumerPPU != 0) return e.kdaPrumerPPU;

    AverageResult average = ComputeAverage(e, request.obdId, closing);
    if (closing && average.message.isEmpty() && (average.value < kUsualAverageFrom || average.value > kUsualAverageTo))
        average.message = FillText("prům.výdělek (%f Kč/hod) pro náhrady mimo kontrolovaný rozsah", {average.value});
    if (!average.message.isEmpty()) LogAverage(e, request, average.message, log);

    if (closing || request.purpose == AverageFor::Run) {
        if (e.kdaPrumerPPU != 0) e.kdaPredPPU = e.kdaPrumerPPU;
        e.kdaPrumerPPU = average.value;
        if (closing) e.kdaPravPPU = 0;
    }
    return average.value;
}

double MesicniPrumerZHodinoveho(int obdId, double hourly, double weeklyHours)
{
    const double monthly = hourly * weeklyHours * kWeeksAMonth;
    return obdId > 202506 ? HorniCelaCast(monthly) : ZaokrouhliNa(0, monthly);
}

DecisivePeriod RozhodneObdobiND(std::span<const AverageBase> bases, int obdId, int lastMonth)
{
    constexpr int neededDays = 30;
    const BaseSum all = SumBases(bases, 0, 999999);
    if (all.income == 0) return {};

    int to = lastMonth > 0 ? lastMonth : ShiftPeriod(obdId, -1);
    int from = ShiftPeriod(to, -11);
    const int daysInFirstWindow = obdId < 201802 ? 7 : neededDays;
    for (int days = daysInFirstWindow;; days = neededDays) {
        const BaseSum window = SumBases(bases, from, to);
        if (window.income != 0 && window.days >= days) return {window.from, window.to};
        // Next the calendar year in which this window begins, as long as there are bases up to its end.
        const int year = from % 100 == 1 ? from / 100 - 1 : from / 100;
        from = year * 100 + 1;
        to = year * 100 + 12;
        const BaseSum earlier = SumBases(bases, all.from, to);
        if (earlier.income == 0 || earlier.days < neededDays) return {-1, 0};
    }
}

} // namespace payroll
