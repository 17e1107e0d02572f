#include "payroll/calc/formulas.h"
#include "payroll/calc/phases.h"
#include "payroll/calc/rounding.h"

namespace payroll {

namespace {
constexpr int kAccountRate = 1350; // only says that there is a working-time account

bool IsPaidByMonth(const EmploymentState& employment)
{
    const int type = employment.profession ? employment.profession->cisZvProf : 0;
    return (type >= 60 && type <= 79) || type == 87;
}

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
    if (!IsPaidByMonth(employment)) {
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
    case 1480: return &employment.Sazba1480;
    case 1585: return &employment.Sazba1585;
    case 1620: return &employment.Sazba1620;
    case 1621: return rate.kdmParametr ? &employment.Sazba1621 : &employment.Sazba1620;
    case 1640: return &employment.Sazba1640;
    case 1650: return &employment.Sazba1650;
    case 1670: return &employment.Sazba1670;
    case 1900: return &employment.Sazba1900;
    case 3700: return &employment.Sazba3700;
    case 5050: return &employment.Sazba5050;
    case 5120: return &employment.Sazba5120;
    case 5150: return &employment.Sazba5150;
    case 5210: return &employment.Sazba5210;
    case 5230: return &employment.Sazba5230;
    case 7090: return &employment.Sazba7090;
    }
    return nullptr;
}

void SetRate(EmploymentState& employment, const StandingRate& rate)
{
    const int code = rate.kdm_mdkodId;
    RateSlot slot{code, rate.kdmProcento, rate.kdmSazbaHod, rate.kdmSazbaMes, rate.kdmParametr};
    if (code == kAccountRate) {
        employment.KlKontoPd = true;
    } else if (code == 1310) {
        SetBasicRate(employment, rate);
    } else if (code >= 1401 && code <= 1419) {
        employment.SazbyPriplatku[size_t(code - 1400)] = slot;
        employment.KlSazbyPriplatku = true;
    } else if (code >= 1490 && code <= 1493) {
        if (!rate.kdmParametr) slot.sazbaMes = ZaokrouhliNa(0, rate.kdmSazbaMes * employment.KoefPlat);
        employment.SazbyPremii[size_t(code - 1490)] = slot;
        employment.KlSazbyPremii = true;
    } else if (RateSlot* single = SingleRate(employment, rate)) {
        *single = slot;
    } else {
        Ostatni(employment, {.mdkodId = code, .pen = rate.kdmSazbaMes});
    }
}

}

void StaleMesicniSazby(EmploymentState& employment)
{
    int before = 0;
    for (const StandingRate& rate : employment.standingRates) {
        const int code = rate.kdm_mdkodId;
        if (code == before && code != kAccountRate)
            employment.Log({.zprava = code == 1310
                    ? QStringLiteral("pro období je uvedeno více platných tarifů k zákl.mzdě !!!")
                    : FillText("pro období je uvedeno více platných stálých měs.sazeb - kód %d !!!", {employment.run.Code(code).mdkodKod}),
                .priznak = kFault,
                .uloha = kCheckTask});
        SetRate(employment, rate);
        before = code;
    }
}

} // namespace payroll
