// What several people entered, or somebody and the run itself, and what would be paid or taken off once for each.
#include "base/texts.h"
#include "payroll/calc/payslip_lines.h"
#include "payroll/calc/phases.h"
#include <set>

namespace payroll {

namespace {
// Codes whose days and hours come from the calendar where they have dates, so that no day counts twice.
bool TakesDatedDays(int mdkodId)
{
    return codes::kAbsencesOfMonth.Has(mdkodId) && !codes::kVacations.Has(mdkodId) && !codes::kHolidays.Has(mdkodId)
        && !codes::kPaidByAverage.Has(mdkodId);
}

// Part of a day has no dates: they would take all of it.
bool HasUndatedDays(const EmploymentState& e, const MonthlyInput& input)
{
    return !input.mdaOd.isValid() && (input.sumMdaDny >= 1 || (e.row.kdaPdSkut > 0 && input.sumMdaHod >= e.row.kdaPdSkut));
}

// Whether the employment's states hold days of the same kind.
bool IsInRegister(const EmploymentState& e, int mdkodId)
{
    if (!codes::kUnpaidAbsences.Has(mdkodId)) return false;
    const int state = codes::kOutOfRegister + (codes::kUnexcused.Has(mdkodId) ? 60 : 50);
    return std::ranges::any_of(e.headcount, [&](const PayslipLine& line) { return line.vpa_mdkodId == state && line.vpaDny > 0; });
}

// The run writes lines of its own under these codes, be they entered or not.
constexpr int kAlsoComputed[] = {codes::kPayersFee, codes::kPostage, codes::kUnionFee, codes::kTaxedPension, codes::kTaxedSavings,
    codes::kTaxedPensionInsurance, codes::kTaxedInvestment, codes::kTaxedPensionForRisk, codes::kTaxedSavingsForRisk,
    codes::kTaxedBenefitsHalf, codes::kTaxedBenefitsFull};

void CheckUndatedDays(EmploymentState& e)
{
    std::set<int> told;
    for (const MonthlyInput& input : e.inputs) {
        const int code = input.mda_mdkodId;
        if (!TakesDatedDays(code) || !HasUndatedDays(e, input)) continue;
        const bool hasDated =
            std::ranges::any_of(e.inputs, [&](const MonthlyInput& other) { return other.mda_mdkodId == code && other.mdaOd.isValid(); });
        if ((!hasDated && !IsInRegister(e, code)) || !told.insert(code).second) continue;
        e.Log({.zprava = FillText("kód %s má dny bez data vedle dnů %s: doplňte \"Od\" a \"Do\", jinak se tytéž dny odečtou dvakrát !!!",
                   {e.run.Code(code).mdkodKod, hasDated ? QStringLiteral("s datem") : QStringLiteral("v evidenčním stavu")}),
            .priznak = kFault});
    }
}

// Average months that the law demands at least.
double LeastSeverance(const EmploymentState& e)
{
    const QDate end = e.row.kdaDatKonPV.isValid() ? e.row.kdaDatKonPV : e.run.lastDay;
    return end < e.row.kdaDatVZPV.addYears(1) ? 1 : end < e.row.kdaDatVZPV.addYears(2) ? 2 : 3;
}

// Paid once more by a colleague, a month later. What was agreed beyond the law may come in parts.
void CheckSeveranceOfEarlierMonths(EmploymentState& e)
{
    for (const MonthlyInput& input : e.inputs) {
        if (!codes::kSeverance.Has(input.mda_mdkodId) || input.mdaSpocit || input.sumMdaHod <= 0) continue;
        const PastLine* same = nullptr;
        double paid = 0;
        for (const PastLine& line : e.pastLines) {
            if (!codes::kSeverance.Has(line.vpa_mdkodId)) continue;
            paid += line.sumVpaHod;
            if (line.sumVpaHod == input.sumMdaHod) same = &line;
        }
        if (same && paid >= LeastSeverance(e))
            e.Log(
                {.zprava = FillText("odstupné (kód %s) za %f měsíců vyplatil už měsíc %d/%d: je-li tu podruhé, smažte ho, další sjednanou "
                                    "část zadejte s částkou v Kč a \"Nepočítat\" !!!",
                     {e.run.Code(input.mda_mdkodId).mdkodKod, input.sumMdaHod, same->vpa_obdId % 100, same->vpa_obdId / 100}),
                    .priznak = kFault});
    }
}

void CheckSeverance(EmploymentState& e)
{
    std::map<int, int> rows;
    for (const MonthlyInput& input : e.inputs)
        if (codes::kSeverance.Has(input.mda_mdkodId)) rows[input.mda_mdkodId] += input.pocetVet;
    for (const auto& [code, count] : rows)
        if (count > 1)
            e.Log({.zprava = FillText("odstupné (kód %s) je zadáno %d řádky a vyplatí se za každý: ponechte jediný !!!",
                       {e.run.Code(code).mdkodKod, count}),
                .priznak = kFault});
}
}

void CheckEnteredTwice(EmploymentState& employment)
{
    CheckSeverance(employment);
    CheckSeveranceOfEarlierMonths(employment);
    CheckUndatedDays(employment);
}

void CheckSharedChildren(EmploymentState& employment)
{
    for (const Child& child : employment.person.data.sharedChildren.Of(employment.person.row.kdoId))
        employment.Log({.zprava = FillText("daň.zvýhodnění na dítě (%s RČ %s) má tento měsíc i druhý rodič, ponechte ho jen jednomu !!!",
                            {child.kddInternalName, child.kddRC}),
            .znak = "S",
            .priznak = kFault});
}

void ReportComputedBesideEntered(PersonState& person)
{
    struct Amounts {
        double entered = 0;
        double computed = 0;
    };
    std::map<int, Amounts> amounts;
    for (const EmploymentState& e : person.employments)
        for (const PayslipLine& line : e.lines) {
            const int code = line.vpa_mdkodId;
            const bool isOtherUnion = code == codes::kUnionFee && line.vpa_subId != 0 && line.vpa_subId != person.row.kdoOdbory_subId;
            if (std::ranges::find(kAlsoComputed, code) == std::end(kAlsoComputed) || line.vpaPen <= 0 || isOtherUnion) continue;
            (line.vpaZadano ? amounts[code].entered : amounts[code].computed) += line.vpaPen;
        }
    for (const auto& [code, amount] : amounts)
        if (amount.entered > 0 && amount.computed > 0)
            person.Primary()->Log({.zprava = FillText("kód %s je zadán (%f Kč) a program ho počítá i sám (%f Kč), ověřte !!!",
                                       {person.run.Code(code).mdkodKod, amount.entered, amount.computed}),
                .znak = "S"});
}

} // namespace payroll
