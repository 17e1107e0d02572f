/*
 * Works out a supplement to the compensation in a quarantine row and records it as a benefit row
 * of its own and as a pay line that points back to the source row. KaranteniPrispevek runs
 * PayQuarantine inside the employment's Guard. The amount covers the whole quarantine so far:
 * FindEarlier sums the rows of the same document with an earlier start, and the allowance already
 * given for them is subtracted. Rows of one document therefore have to be handled in the order of
 * their start.
 */
#include "base/texts.h"
#include "payroll/calc/phases.h"
#include "payroll/calc/rounding.h"

namespace payroll {

namespace {
constexpr int kWithAllowance = 1; // vpnKlVyp
constexpr int kDaysAfterStart = 22; // a sickness recorded as ended before them has no claim
constexpr double kShareOfAverage = 0.9;
constexpr int kPerDay = 370;
constexpr int kHighest = 5180;

// What was paid for earlier days of the same quarantine, in the month before or in another row of this run.
struct EarlierQuarantine {
    double allowance = 0;
    double compensation = 0;
    double full = 0; // the share of the average earnings that the allowance tops up to
    int days = 0;

    void Add(const BenefitRow& row)
    {
        // An allowance row adds neither days nor hours, since the compensation row that it belongs
        // to brings them.
        if (row.vpn_mdkodId == codes::kQuarantineAllowance) {
            allowance += row.vpnPenNahrVd;
        } else if (row.vpnZV == 4) {
            compensation += row.vpnPenNahrVd;
            full += ZaokrouhliNa(-2, row.vpnHodVd * row.vpnPrumCely * kShareOfAverage);
            days += row.vpnKdBez;
        }
    }
};

EarlierQuarantine FindEarlier(const EmploymentState& employment, const BenefitRow& benefit)
{
    EarlierQuarantine earlier;
    // The strict comparison leaves out the row itself and others that start on the same day.
    auto isEarlier = [&](const BenefitRow& row) { return row.vpnCisDokl == benefit.vpnCisDokl && row.vpnNemocenOd < benefit.vpnNemocenOd; };
    for (const BenefitRow& row : employment.pastBenefits)
        if (row.vpn_obdId == employment.run.previousObdId && isEarlier(row)) earlier.Add(row);
    for (const BenefitRow& row : employment.benefits)
        if (isEarlier(row)) earlier.Add(row);
    return earlier;
}

BenefitRow AllowanceRow(const EmploymentState& employment, const BenefitRow& benefit)
{
    BenefitRow row;
    row.vpn_kdaId = employment.row.kdaId;
    row.vpn_kdoId = employment.person.row.kdoId;
    row.vpn_obdId = employment.run.obdId;
    row.vpn_mdkodId = codes::kQuarantineAllowance;
    row.vpnZV = 3;
    row.vpnCisDokl = benefit.vpnCisDokl;
    row.vpnCisRozhod = benefit.vpnCisRozhod;
    row.vpnZlikvid = benefit.vpnZlikvid;
    row.vpnNemocenOd = benefit.vpnNemocenOd;
    row.vpnNemocenDo = benefit.vpnNemocenDo;
    return row;
}

double PayQuarantine(EmploymentState& employment, const BenefitRow& benefit)
{
    const QDate start = employment.run.quarantineFrom;
    // A sickness without an end date passes; one that ended on start + 21 is refused, on start +
    // 22 accepted.
    const bool endedEarly = benefit.vpnNemocDo.isValid() && benefit.vpnNemocDo < start.addDays(kDaysAfterStart);
    if (benefit.vpnNemocenDo < start || benefit.vpnDatumOd < start || endedEarly) {
        employment.Log(
            {.zprava = FillText("příspěvek při karanténě nelze poskytnout (doklad dávky NP č. %d)", {benefit.vpnCisDokl}), .znak = "N"});
        return 0;
    }
    const int days = int(benefit.vpnNemocenOd.daysTo(benefit.vpnNemocenDo)) + 1;
    if (benefit.vpnKlVyp != kWithAllowance || days <= 0) return 0;

    const EarlierQuarantine earlier = FindEarlier(employment, benefit);
    const double rate = ZaokrouhliNa(-2, benefit.vpnPrumCely * kShareOfAverage);
    const double full = ZaokrouhliNa(-2, rate * benefit.vpnHodVd) + earlier.full;
    const double missing = DolniCelaCast(full - (benefit.vpnPenNahrVd + earlier.compensation));
    // The cap counts earlier days too: 4 earlier days with 1200 paid and 3 days now give 7 * 370 =
    // 2590, so with 3000 missing 1390 is left to pay. From 14 days on the cap stays at 5180.
    const double allowance = std::min<double>(missing, std::min((days + earlier.days) * kPerDay, kHighest)) - earlier.allowance;
    if (allowance <= 0) return 0;

    BenefitRow row = AllowanceRow(employment, benefit);
    row.vpnPrumerNP = rate;
    row.vpnPenNahrVd = allowance;
    row.vpnId = ++employment.person.output.lastBenefitNumber;
    const int source = benefit.vpnId; // the rows may move when one is added
    employment.benefits.push_back(row);
    Ostatni(employment, {.mdkodId = codes::kQuarantineAllowancePay, .pen = allowance, .spocit = true});
    // The code is compared first so that a line of another kind at the end does not get this
    // benefit's id.
    if (!employment.lines.empty() && employment.lines.back().vpa_mdkodId == codes::kQuarantineAllowancePay)
        employment.lines.back().vpa_vpnId = source;
    return allowance;
}
}

double KaranteniPrispevek(EmploymentState& employment, const BenefitRow& benefit)
{
    double allowance = 0;
    const bool sound =
        employment.Guard(QStringLiteral("příspěvku zaměstnance při karanteně "), [&] { allowance = PayQuarantine(employment, benefit); });
    return sound ? allowance : 0;
}

} // namespace payroll
