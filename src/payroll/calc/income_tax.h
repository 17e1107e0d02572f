// The month's income tax of one person: a rule of amounts, the period and its parameters, without a state.
#pragma once
#include "payroll/calc/formulas.h"
#include "payroll/calc/state.h"

namespace payroll {

constexpr double kWithholdingRate = 15;

// Income by its way of taxation.
struct TaxedIncome {
    double table = 0;
    double advance = 0;
    double withheld15 = 0;
    double withheld35 = 0;
    double additions = 0; // to the tax base
    // Parts of table and advance that may be withheld from when no declaration is signed
    double agreements = 0; // to perform work
    double others = 0;
    double listed = 0; // of non-residents
    // Whether tax was withheld from them when they were last paid: what is taken back is taxed alike
    bool wereAgreementsWithheld = false;
    bool wereOthersWithheld = false;

    double Paid() const { return table + advance + withheld15 + withheld35; }
};

enum class TaxMode {
    None, // no way of taxation is given: nothing is taken, and a finding says so
    Declaration, // reliefs and child benefit
    NoDeclaration
};

struct TaxClaims {
    TaxMode mode = TaxMode::Declaration;
    double reliefs = 0;
    double childBenefit = 0;
};

struct WithheldTax {
    double base = 0;
    double tax = 0;
};

struct IncomeTax {
    double table = 0; // income left to the advance
    double advanceIncome = 0; // ... only where no tax is computed
    double additions = 0; // those left to the advance
    double advanceBase = 0;
    double advanceTax = 0;
    double furtherTax = 0; // only from corrections
    double reliefs = 0; // 0 or negative, as the next two
    double childReduction = 0;
    double bonus = 0;

    WithheldTax agreements;
    WithheldTax others;
    WithheldTax listed;
    WithheldTax income15;
    WithheldTax income35;
    double withheldIncome = 0; // of the first four
    double withheldAdditions = 0;
    double withheldCorrections = 0;

    double Withheld() const { return agreements.tax + others.tax + listed.tax + income15.tax + income35.tax + withheldCorrections; }
    double Advance() const { return advanceTax + furtherTax + reliefs + childReduction; } // without the bonus
};
IncomeTax ComputeIncomeTax(const RunContext& run, const TaxedIncome& income, const TaxClaims& claims);

// The relief that a tax leaves room for: 0 or negative.
double AppliedRelief(double tax, double reliefs);

// Child benefit as a lower tax and a bonus, with the period's limits.
ReliefSplit SplitChildBenefit(const Parameters& parameters, double benefit, double tax);

} // namespace payroll
