#include "payroll/calc/phases.h"
#include "payroll/calc/rounding.h"

namespace payroll {

namespace {
constexpr double kSmallestPremium = 100; // a quarter

// Activities that the liability insurance doesn't cover.
bool IsCoveredActivity(const QString& activity)
{
    static const QStringList others{"S", "P", "R", "O", "Q"};
    return !others.contains(activity);
}

// The quarter's social bases by what the installation spreads the premium over, in the order of cost centres.
std::vector<LiabilityBase> BasesOfQuarter(const CompanyState& company)
{
    const CustomerRules& customer = company.run.customer;
    std::vector<LiabilityBase> bases;
    auto add = [&](LiabilityBase part) {
        if (!customer.liabilityByProfession) part.saaId = 0;
        if (!customer.liabilityByOrder) part.zakazka.clear();
        const auto same = std::ranges::find_if(
            bases, [&](const LiabilityBase& b) { return b.hsId == part.hsId && b.saaId == part.saaId && b.zakazka == part.zakazka; });
        if (same == bases.end())
            bases.push_back(part);
        else
            same->base += part.base;
    };
    for (const LiabilityBase& part : company.data.liabilityBases) add(part);
    for (const auto& person : company.persons)
        for (const EmploymentState& e : person->employments) {
            if (!e.hasSheet || !IsCoveredActivity(e.sheet.vkdDruhCinSoz)) continue;
            for (const PayslipLine& line : e.lines)
                if (line.vpaAnoSoz) add({line.vpa_hsId, line.vpa_saaId, line.vpaZakazka, line.vpaPen});
        }
    std::ranges::stable_sort(bases, {}, &LiabilityBase::hsId);
    return bases;
}

// Where the smallest premium is booked when nobody was insured in the quarter; nothing when nobody worked whom it covers.
std::optional<int> AnyCostCentre(const CompanyState& company)
{
    std::optional<int> centre = company.data.coveredCentre;
    for (const auto& person : company.persons)
        for (const EmploymentState& e : person->employments) {
            if (!e.hasSheet || !IsCoveredActivity(e.sheet.vkdDruhCinSoz)) continue;
            for (const PayslipLine& line : e.lines)
                if (centre.value_or(0) == 0) centre = line.vpa_hsId;
        }
    return centre;
}

PayslipLine LiabilityLine(const RunContext& run, const LiabilityBase& part)
{
    PayslipLine line;
    line.vpa_obdId = run.obdId;
    line.vpa_mdkodId = codes::kLiabilityInsurance;
    line.vpa_hsId = part.hsId;
    line.vpa_saaId = part.saaId;
    line.vpaZakazka = part.zakazka;
    line.vpaPen = ZaokrouhliNa(0, part.base * run.parameters.liabilityRate);
    line.vpaSazba = part.base;
    line.vpaProcento = run.parameters.liabilityRate * 1000;
    return line;
}
}

void PojisteniOdpovednosti(CompanyState& company)
{
    const RunContext& run = company.run;
    if (run.month % 3 != 0 || run.parameters.liabilityRate == 0) return;
    std::vector<LiabilityBase> bases = BasesOfQuarter(company);
    if (bases.empty()) {
        const std::optional<int> centre = AnyCostCentre(company);
        if (!centre) return;
        if (*centre > 0) bases.push_back({.hsId = *centre});
    }
    double base = 0;
    for (const LiabilityBase& part : bases) base += part.base;
    const double whole = HorniCelaCast(base * run.parameters.liabilityRate);
    if (whole < 0) return;
    if (bases.empty()) {
        ZapisProtokol(company.output.log, 0, run.obdId,
            {.zprava = QStringLiteral("nelze stanovit pojistné odpovědnosti, zrušte sazbu(parametr výpočtu=44) !!!"),
                .znak = "E",
                .priznak = kFault});
        return;
    }
    double rest = std::max(whole, kSmallestPremium);
    for (const LiabilityBase& part : bases) {
        company.lines.push_back(LiabilityLine(run, part));
        rest -= company.lines.back().vpaPen;
    }
    company.lines.back().vpaPen += rest;
}

} // namespace payroll
