// Hours of a month that would be paid wrongly, or not at all, without a word. The run and the monthly check find them alike.
#include "base/texts.h"
#include "payroll/calc/check.h"
#include "payroll/calc/phases.h"
#include "payroll/calc/rounding.h"

namespace payroll {

namespace {
constexpr int kHourlyReward = 85; // types of remuneration

void AddFault(EmploymentState& e, const char* text, std::initializer_list<std::variant<int, double, QString>> values)
{
    e.Log({.zprava = FillText(text, values), .priznak = kFault});
}

bool HasInput(const EmploymentState& e, int code)
{
    return std::ranges::find(e.inputs, code, &MonthlyInput::mda_mdkodId) != e.inputs.end();
}

// Only some customers have these codes; to the others they are nothing.
void CheckUnusedHours(EmploymentState& e)
{
    const auto& known = e.run.customer.wageCodes;
    for (const int code : {codes::kClockedHours, codes::kBankedHours}) {
        const auto own = known.find(code);
        if ((own != known.end() && own->second) || !HasInput(e, code)) continue;
        AddFault(e, "hodiny u kódu %s se do mzdy nepočítají: odpracované hodiny zadejte kódem 1310 !!!", {e.run.Code(code).mdkodKod});
    }
}

// Somebody who has moved to a salary within the month: his hourly rate is gone.
void CheckHoursAtSalary(EmploymentState& e)
{
    if (!IsPaidByMonth(e)) return;
    for (const MonthlyInput& input : e.inputs) {
        const Profession* profession = codes::kBasicWages.Has(input.mda_mdkodId) ? e.run.professions.Find(input.mda_saaId) : nullptr;
        if (!profession || profession->saaId == e.row.kda_saaId || profession->saaTarif != 0 || input.sumMdaHod == 0 || input.mdaSpocit)
            continue;
        if (profession->cisZvProf / 10 != 5 && profession->cisZvProf != kHourlyReward) continue;
        AddFault(e,
            "%f hodin hodinové profese %s je oceněno z měsíční mzdy: uveďte u profese \"Tarif Kč/hod\", nebo změňte profesi v Měsíčních "
            "datech !!!",
            {input.sumMdaHod, profession->CisProf});
    }
}

bool WasAwayAllMonth(const EmploymentState& e)
{
    for (QDate day = e.PracOd; day <= e.PracDo; day = day.addDays(1))
        if (!e.StateOn(day) && !IsSickOn(e, day)) return false;
    return true;
}

// Only the clerk knows when others than main employments were worked. Agreements are paid when there was work, unless by the month.
void CheckForgottenHours(EmploymentState& e)
{
    const bool isAgreement = IsAgreement(e);
    const auto isRate = [&](const StandingRate& rate) {
        return rate.kdm_mdkodId == codes::kBasicWage && (rate.kdmSazbaMes > 0 || (rate.kdmSazbaHod > 0 && !isAgreement));
    };
    const auto isWage = [](const MonthlyInput& input) {
        return codes::kBasicWages.Has(input.mda_mdkodId) && (input.sumMdaHod != 0 || input.sumMdaPenRuc != 0);
    };
    if (e.row.CisPPVDruh == kMainEmployment || e.KlKontoPd || e.sheet.vkdHodOdprac != 0) return;
    if (std::ranges::none_of(e.standingRates, isRate) || std::ranges::any_of(e.inputs, isWage)) return;
    if (isAgreement && !IsPaidByMonth(e)) return;
    if (e.calendar ? MissingHours(e) <= 0 : WasAwayAllMonth(e)) return;
    AddFault(e,
        e.calendar || !IsPaidByMonth(e) ? "hodiny nejsou zadány, základní mzda se nevyplatí: zadejte je kódem 1310 !!!"
                                        : "základní mzda se nevyplatí: uveďte pracovní kalendář a hodiny zadejte kódem 1310 !!!",
        {});
}

void CheckWeekends(EmploymentState& e, double composed)
{
    double hours = 0;
    for (int day = 1; day <= e.run.daysInMonth; ++day)
        if (e.run.firstDay.addDays(day - 1).dayOfWeek() >= Qt::Saturday) hours += std::max(e.FondHod[size_t(day)], 0.0);
    hours = std::min(hours, composed);
    if (hours > 0 && !HasInput(e, codes::kWeekendWork))
        AddFault(e, "%f hodin připadá podle kalendáře na sobotu a neděli: odpracované zadejte kódem 1515 !!!", {hours});
}

// Nobody knows whether somebody who has left had worked on days of an absence that is taken back.
void CheckTakenBack(EmploymentState& e)
{
    double hours = 0;
    for (const MonthlyInput& input : e.inputs)
        if (codes::kAbsences.Has(input.mda_mdkodId) || input.mda_mdkodId == codes::kEarlierBasicWage) hours -= input.sumMdaHod;
    if (ZaokrouhliNa(-2, hours) > 0)
        AddFault(e, "po skončení poměru vráceno %f hodin nepřítomnosti: odpracoval-li je, doplaťte mzdu kódem 2310 !!!", {hours});
}
}

void CheckUnpaidHours(EmploymentState& employment, double composed)
{
    CheckUnusedHours(employment);
    CheckHoursAtSalary(employment);
    if (IsOver(employment)) return CheckTakenBack(employment);
    CheckForgottenHours(employment);
    CheckWeekends(employment, composed);
}

} // namespace payroll
