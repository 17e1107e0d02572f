#include "base/texts.h"
#include "payroll/calc/formulas.h"
#include "payroll/calc/phases.h"
#include "payroll/calc/rounding.h"

namespace payroll {

bool IsPaidByMonth(const EmploymentState& employment)
{
    const int type = employment.profession ? employment.profession->cisZvProf : 0;
    return (type >= 60 && type <= 79) || type == 87;
}

namespace {

// The part of a full-time monthly amount that a part-time job gets.
double MonthlyShare(const EmploymentState& employment)
{
    const Employment& row = employment.row;
    const double hours = row.kdaPdSkut < row.kdaPdZakon ? row.kdaPdSkut / row.kdaPdZakon : 1;
    return std::min(employment.TpkParent > 0 ? hours * employment.PdRozvrhVyp / 5 : hours, 1.0);
}

void SetBasicRate(EmploymentState& employment, const StandingRate& rate)
{
    const Employment& row = employment.row;
    const int year = employment.run.year;
    employment.sheet.vkdTarifTrida = rate.kdmTarifTrida;
    employment.sheet.vkdTarifStupen = rate.kdmTarifStupen;
    const bool isByMonth = IsPaidByMonth(employment);
    if (employment.profession && (isByMonth ? rate.kdmSazbaMes : rate.kdmSazbaHod) == 0 && rate.kdmSazbaMes + rate.kdmSazbaHod > 0)
        employment.Log({.zprava = isByMonth ? QStringLiteral("základní mzda je zadána za hodinu, ale profese má měsíční mzdu")
                                            : QStringLiteral("základní mzda je zadána za měsíc, ale profese má hodinovou mzdu")});
    if (!isByMonth) {
        employment.TarifHod = rate.kdmSazbaHod;
        return;
    }
    if (row.kdaPdZakon <= 0) return;
    if (rate.kdmParametr) {
        employment.PlatMes = rate.kdmSazbaMes;
        const double daily = row.kdaPdSkut < row.kdaPdZakon ? row.kdaPdSkut * employment.PdRozvrhVyp / 5 : row.kdaPdZakon;
        if (row.kdaPdSkut > 0) employment.TarifHod = ZaokrouhliNa(-2, rate.kdmSazbaMes / PrumernyMesicniFond(year, daily));
        employment.KlTarifZPlatu = true;
        return;
    }
    employment.TarifHod = ZaokrouhliNa(-2, rate.kdmSazbaMes / PrumernyMesicniFond(year, row.kdaPdZakon));
    employment.KoefPlat = MonthlyShare(employment);
    employment.PlatMes = ZaokrouhliNa(0, rate.kdmSazbaMes * employment.KoefPlat);
}

RateSlot* SingleRate(EmploymentState& employment, const StandingRate& rate)
{
    switch (rate.kdm_mdkodId) {
    case codes::kLeadershipAllowance: return &employment.Sazba1480;
    case codes::kHardConditionsOfMonth: return &employment.Sazba1585;
    case codes::kFlatAllowance: return &employment.Sazba1620;
    case codes::kFlatAllowanceOfMonth: return rate.kdmParametr ? &employment.Sazba1621 : &employment.Sazba1620;
    case codes::kSubstitutionOfMonth: return &employment.Sazba1640;
    case codes::kShareOfTariffOfMonth: return &employment.Sazba1650;
    case codes::kLanguages: return &employment.Sazba1670;
    case codes::kTopUpToSubstitute: return &employment.Sazba1900;
    case codes::kPaidByDays: return &employment.Sazba3700;
    case codes::kHomeOfficeByShare: return &employment.Sazba5050;
    case codes::kStandingAmount: return &employment.Sazba5120;
    case codes::kShareOfPay: return &employment.Sazba5150;
    case codes::kPerHour: return &employment.Sazba5210;
    case codes::kPerHourOrMonth: return &employment.Sazba5230;
    case codes::kShareOfPension: return &employment.Sazba7090;
    }
    return nullptr;
}

void SetRate(EmploymentState& employment, const StandingRate& rate)
{
    const int code = rate.kdm_mdkodId;
    RateSlot slot{code, rate.kdmProcento, rate.kdmSazbaHod, rate.kdmSazbaMes, rate.kdmParametr};
    if (code == codes::kAccountPay) {
        employment.KlKontoPd = true;
    } else if (code == codes::kBasicWage) {
        SetBasicRate(employment, rate);
    } else if (codes::kPremiums.Has(code)) {
        employment.SazbyPriplatku[size_t(code - codes::kPremium)] = slot;
        employment.KlSazbyPriplatku = true;
    } else if (codes::kSalaryPremiums.Has(code)) {
        if (!rate.kdmParametr) slot.sazbaMes = ZaokrouhliNa(0, rate.kdmSazbaMes * employment.KoefPlat);
        employment.SazbyPremii[size_t(code - codes::kSalaryPremium)] = slot;
        employment.KlSazbyPremii = true;
    } else if (RateSlot* single = SingleRate(employment, rate)) {
        *single = slot;
    } else {
        Ostatni(employment, {.mdkodId = code, .pen = rate.kdmSazbaMes});
    }
}

}

void ReportRepeatedRates(EmploymentState& employment, const char* task)
{
    int before = 0;
    for (const StandingRate& rate : employment.standingRates) {
        const int code = rate.kdm_mdkodId;
        if (code == before && code != codes::kAccountPay)
            employment.Log({.zprava = code == codes::kBasicWage
                    ? QStringLiteral("pro období je uvedeno více platných tarifů k zákl.mzdě !!!")
                    : FillText("pro období je uvedeno více platných stálých měs.sazeb - kód %d !!!", {employment.run.Code(code).mdkodKod}),
                .priznak = kFault,
                .uloha = task});
        before = code;
    }
}

void StaleMesicniSazby(EmploymentState& employment)
{
    ReportRepeatedRates(employment, kCheckTask);
    for (const StandingRate& rate : employment.standingRates) {
        // Whoever has left gets no allowances any more, but hours kept for him are paid by his wage.
        const bool holds = !IsOver(employment) || rate.kdm_mdkodId == codes::kBasicWage || rate.kdm_mdkodId == codes::kAccountPay;
        if (holds) SetRate(employment, rate);
    }
}

} // namespace payroll
