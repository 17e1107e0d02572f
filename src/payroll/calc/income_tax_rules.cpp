// The income tax as a rule of amounts.
#include "payroll/calc/income_tax.h"
#include "payroll/calc/rounding.h"

namespace payroll {

namespace {
constexpr double kHigherWithholdingRate = 35;

bool IsNothing(double amount) { return ZaokrouhliNa(-2, amount) == 0; }

double WithholdingTax(double base) { return base > 0 ? ProcentoCastky(base, kWithholdingRate) : 0; }

// Takes a kind of income out of the advance and withholds the tax from it; additions join it when it is the only income left.
WithheldTax Withhold(IncomeTax& tax, double income, double additions)
{
    tax.table = ZaokrouhliNa(-2, tax.table - income);
    tax.withheldIncome += income;
    tax.withheldAdditions += additions;
    tax.additions -= additions;
    return {income + additions, WithholdingTax(income + additions)};
}

void WithholdWithoutDeclaration(const Parameters& limits, const TaxedIncome& income, IncomeTax& tax)
{
    const auto additionsIfOnly = [&](double part) { return tax.additions > 0 && IsNothing(tax.table - part) ? tax.additions : 0.0; };
    const auto isWithheld = [](double part, double whole, double limit, bool wasWithheld) {
        return part < 0 ? wasWithheld : part > 0 && whole <= limit;
    };
    double additions = additionsIfOnly(income.agreements);
    if (isWithheld(income.agreements, income.agreements + additions, limits.agreementWithholdingLimit, income.wereAgreementsWithheld))
        tax.agreements = Withhold(tax, income.agreements, additions);
    additions = additionsIfOnly(income.others + income.listed);
    if (isWithheld(income.others, income.others + income.listed + additions, limits.otherWithholdingLimit, income.wereOthersWithheld))
        tax.others = Withhold(tax, income.others, additions);
    if (income.listed != 0) tax.listed = Withhold(tax, income.listed, additionsIfOnly(income.listed));
}

void ApplyClaims(const RunContext& run, const TaxClaims& claims, IncomeTax& tax)
{
    tax.reliefs = AppliedRelief(tax.advanceTax, claims.reliefs);
    if (claims.childBenefit <= 0 || tax.advanceBase <= 0) return;
    const ReliefSplit split = SplitChildBenefit(run.parameters, claims.childBenefit, tax.advanceTax + tax.reliefs);
    tax.childReduction = split.reduction;
    if (tax.advanceBase >= DolniCelaCast(run.minimumMonthlyWage / 2)) tax.bonus = split.bonus;
}
}

double AppliedRelief(double tax, double reliefs) { return 0 - std::min(std::max(tax, 0.0), reliefs); }

ReliefSplit SplitChildBenefit(const Parameters& parameters, double benefit, double tax)
{
    return RozdelSlevuBonus(
        {.benefit = benefit, .tax = tax, .minimumBonus = parameters.minimumBonus, .maximumBonus = parameters.maximumBonus});
}

IncomeTax ComputeIncomeTax(const RunContext& run, const TaxedIncome& income, const TaxClaims& claims)
{
    IncomeTax tax;
    tax.table = income.table;
    tax.advanceIncome = income.advance;
    tax.additions = income.additions;
    tax.withheldIncome = income.withheld15;
    if (claims.mode == TaxMode::None) return tax;

    tax.table += tax.advanceIncome;
    tax.advanceIncome = 0;
    if (claims.mode == TaxMode::NoDeclaration) WithholdWithoutDeclaration(run.parameters, income, tax);
    tax.advanceBase = std::max(tax.table + tax.additions, 0.0);
    tax.advanceTax = VypocetZalohyDane(run.year, tax.advanceBase, run.parameters.higherTaxLimit);
    if (claims.mode == TaxMode::Declaration) ApplyClaims(run, claims, tax);
    tax.income15 = {income.withheld15, ProcentoCastky(income.withheld15, kWithholdingRate)};
    tax.income35 = {income.withheld35, ProcentoCastky(income.withheld35, kHigherWithholdingRate)};
    return tax;
}

} // namespace payroll
