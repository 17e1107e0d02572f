// One person's way from the gross results of all employments to the pay-out. Made afresh for each person.
#pragma once
#include "payroll/calc/payslip_lines.h"

namespace payroll {

struct NetWage {
    explicit NetWage(PersonState& person)
        : person(person)
        , run(person.run)
    {
    }

    PersonState& person;
    const RunContext& run;
    EmploymentState* primary = nullptr; // its wage sheet carries the person's results

    int taxMethod = 0; // CisVztahPpd
    bool nonResident = false;
    int sheets = 0; // employments with a wage sheet
    int taxed = 0; // ... with taxed income

    // Income by its way of taxation
    double table = 0;
    double advance = 0;
    double withheld15 = 0;
    double withheld35 = 0;
    double untaxed = 0;
    double sicknessBenefits = 0;
    double sickPay = 0;
    double additions = 0; // to the tax base
    double agreementIncome = 0; // these three only without a declaration
    double otherIncome = 0;
    double listedIncome = 0;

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
    int firstTaxableLine = -1; // index into the primary employment's lines

    // Arrears and corrections entered as deductions (codes below 7200)
    double arrearsSocial = 0;
    double arrearsHealth = 0;
    double arrearsPension = 0;
    double correction7100 = 0;
    double correction7102 = 0;
    double correction7104 = 0;
    double correction7105 = 0;
    double correction7106 = 0;
    double correction711x = 0;
    double negativeDeductions = 0; // codes 7200 to 7999 with a negative amount

    // Tax
    std::array<double, 6> reliefs{}; // 1 basic, 2 and 3 disability, 4 card holder, 5 student
    double childBenefit = 0;
    double advanceTax = 0;
    double furtherTax = 0;
    double withholdingTax = 0; // without that of the 15 % and 35 % incomes
    double reliefsApplied = 0; // 0 or negative, as the next two
    double childReduction = 0;
    double bonus = 0;
    double withheldIncome = 0;

    // Enforcement and deductions
    double enforcementBase = 0;
    int postage = 0; // items
    int enforcements = 0;
    int insolvencies = 0;
};

} // namespace payroll
