// One person's way from the gross results of all employments to the pay-out. Made afresh for each person.
#pragma once
#include "payroll/calc/income_tax.h"
#include "payroll/calc/payslip_lines.h"

namespace payroll {

// Insurance arrears and tax corrections entered as deductions (codes below 7200).
struct EnteredCorrections {
    double social = 0; // 700x
    double health = 0; // 701x
    double pension = 0; // 702x
    double advanceTax = 0; // 7100
    double furtherTax = 0; // 7102
    double reliefs = 0; // 7104
    double childReduction = 0; // 7105
    double bonus = 0; // 7106
    double withheld = 0; // 711x

    double Arrears() const { return social + health + pension; }
    double Tax() const { return advanceTax + furtherTax + reliefs + childReduction + bonus + withheld; }
};

struct NetWage {
    explicit NetWage(PersonState& person)
        : person(person)
        , run(person.run)
        , primary(person.Primary())
    {
    }

    PersonState& person;
    const RunContext& run;
    EmploymentState* primary; // its wage sheet carries the person's results

    int taxMethod = 0; // CisVztahPpd
    bool nonResident = false;
    int sheets = 0; // employments with a wage sheet
    int taxed = 0; // ... with taxed income

    TaxedIncome income;
    double untaxed = 0;
    double sicknessBenefits = 0;
    double sickPay = 0;
    double IncomeTotal() const { return income.Paid() + untaxed + sicknessBenefits; }

    // Insurance
    double insurance = 0; // social and health
    double healthPaid = 0;
    double pensionSaving = 0;
    double healthBase = 0;
    double socialBaseTax = 0;
    double healthBaseTax = 0;
    double pensionBaseTax = 0;
    double socialBasePrimary = 0;
    double aboveMaximum = 0; // part of contributions above the social maximum
    double averagePayDifference = 0; // lines 308x against the average
    int careDays = 0; // insured days, further maternity leave and quarantine

    // Contributions of the employer
    double contributionsOfYear = 0;
    double taxableContributions = 0;
    const Deduction* contributionForRisk = nullptr; // category 3: the row that gets it, its mandatory part and the base of it
    double mandatoryForRisk = 0;
    double baseForRisk = 0;
    int firstTaxableLine = -1; // index into the primary employment's lines

    EnteredCorrections corrections;
    double negativeDeductions = 0; // refunds entered as deductions

    std::array<double, 6> reliefs{}; // 1 basic, 2 and 3 disability, 4 card holder, 5 student
    double childBenefit = 0;
    IncomeTax tax;
    double Reliefs() const { return reliefs[1] + reliefs[2] + reliefs[3] + reliefs[4] + reliefs[5]; }
    // What is taken from the pay before any deduction; the bonus is not counted.
    double TaxAndInsurance() const { return tax.Withheld() + tax.Advance() + insurance + pensionSaving; }

    // Enforcement and deductions
    double enforcementBase = 0;
    int postage = 0; // items
    int enforcements = 0;
    int insolvencies = 0;
};

// A tax method with a signed declaration.
inline bool HasDeclaration(int taxMethod) { return taxMethod == 1 || taxMethod == 2 || (taxMethod >= 4 && taxMethod <= 6); }
inline bool HasChildBenefits(int taxMethod) { return taxMethod == 1 || taxMethod == 2 || taxMethod == 6; }
inline bool HasNoDeclaration(int taxMethod) { return taxMethod == 3 || taxMethod == 7; }

} // namespace payroll
