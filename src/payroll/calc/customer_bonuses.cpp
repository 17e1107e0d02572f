#include "payroll/calc/phases.h"
#include "payroll/calc/rounding.h"

namespace payroll {

namespace {
constexpr const char* kBonusTask = "NORDEMBONUS";
constexpr double kBonusStep = 100;
constexpr double kAllowedAbsence = 8; // hours

bool IsUnpaidAbsence(int code) { return codes::kUnpaidAbsences.Has(code) || codes::kOtherUnpaid.Has(code); }

bool IsSickness(int code) { return codes::kCare.Has(code) || code == codes::kIllness || code == codes::kOtherInjury; }

double HoursOfDays(const EmploymentState& e, double hours, double days) { return hours + days * e.row.kdaPdSkut; }

void WriteBonusLine(EmploymentState& e, int mdkodId, double amount)
{
    Profese(e, {.mdkodId = mdkodId, .key = {.hsId = e.row.kdaHs_hsId, .saaId = e.row.kda_saaId, .spocit = true}, .pen = amount});
}

double HoursAwayFromWork(const EmploymentState& e)
{
    double hours = 0;
    for (const PayslipLine& line : e.lines) {
        const int code = line.vpa_mdkodId;
        const bool counts =
            codes::kSickPay.Has(code) || codes::kUnexcused.Has(code) || code == codes::kObstacle || codes::kBenefits.Has(code);
        if (counts) hours += HoursOfDays(e, line.vpaHod, line.vpaDny);
    }
    if (hours != 0) return hours;
    for (const BenefitRow& benefit : e.benefits) hours += HoursOfDays(e, benefit.vpnHod1Den, benefit.vpnPdBez);
    return hours;
}

void PayLoyaltyBonus(EmploymentState& e)
{
    if (e.row.PocBonusA > 0 || !e.row.kdaPrimarniPP || e.row.CisPPVDruh != kMainEmployment) return;
    if (e.sheet.vkdOdKd == 0 || HoursAwayFromWork(e) != 0)
        return e.Log({.zprava = QStringLiteral("systém"), .znak = "S", .uloha = kBonusTask});
    double bonus = kBonusStep;
    for (const PastLine& line : e.pastLines)
        if (line.vpa_obdId == e.run.previousObdId && line.vpa_mdkodId == codes::kLoyaltyBonus) bonus += line.sumVpaPen;
    WriteBonusLine(e, codes::kLoyaltyBonus, std::min(bonus, e.run.parameters.loyaltyBonusLimit));
}

// What absences take off the premium for a full fund.
double AmountOfAbsences(const EmploymentState& e)
{
    double amount = 0, hours = 0;
    for (const PayslipLine& line : e.lines) {
        if (line.vpa_mdkodId == codes::kObstacle) amount += line.vpaPen;
        if (IsUnpaidAbsence(line.vpa_mdkodId)) hours += line.vpaHod;
    }
    for (const BenefitRow& benefit : e.benefits) {
        if (!IsSickness(benefit.vpn_mdkodId)) continue;
        const double paid = benefit.vpnPenNahrNd + benefit.vpnPenNahrVd;
        if (paid > 0)
            amount += paid;
        else
            hours += HoursOfDays(e, benefit.vpnHod1Den, benefit.vpnPdBez);
    }
    return hours > 0 ? amount + ZaokrouhliNa(0, hours * e.TarifHod) : amount;
}

void PayFullFundPremium(EmploymentState& e)
{
    constexpr int fromSalarySince = 202206;
    const bool fromSalary = e.PlatMes > 0 && e.run.obdId >= fromSalarySince;
    const double base = fromSalary ? e.PlatMes : e.ZakladPremieFondu;
    const double premium = ZaokrouhliNa(0, base * e.run.parameters.fullFundPremium / 100);
    e.sheet.vkdxN1 = premium;
    const double absences = AmountOfAbsences(e);
    if (e.PlatMes == 0) WriteBonusLine(e, codes::kFullFundPremium, premium);
    if (absences > 0) WriteBonusLine(e, codes::kPremiumReduction, -std::min(absences, premium));
}

void CheckAttendancePremium(EmploymentState& e)
{
    double hours = 0;
    for (const PayslipLine& line : e.lines)
        if (line.vpa_mdkodId == codes::kObstacle || IsUnpaidAbsence(line.vpa_mdkodId)) hours += line.vpaHod;
    for (const BenefitRow& benefit : e.benefits)
        if (IsSickness(benefit.vpn_mdkodId) || benefit.vpn_mdkodId == codes::kQuarantine) hours += benefit.vpnHodNPBez;
    if (hours <= kAllowedAbsence) return;
    std::erase_if(e.lines, [](const PayslipLine& line) { return line.vpa_mdkodId == codes::kAttendancePremium && line.vpaPenRuc == 0; });
}
}

void BonusNORDEM(EmploymentState& employment)
{
    employment.Guard(QStringLiteral("NORDEM"), [&] { PayLoyaltyBonus(employment); });
}

void KorekcePremieFondu(EmploymentState& employment)
{
    employment.Guard(QStringLiteral("korekce premie plného fondu"), [&] { PayFullFundPremium(employment); });
}

void KorekcePremieDochazka(EmploymentState& employment)
{
    employment.Guard(QStringLiteral(" korekce premie za docházku"), [&] { CheckAttendancePremium(employment); });
}

} // namespace payroll
