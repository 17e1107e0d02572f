// Insurance of an employment that takes part in it, be it on its own or together with other small jobs.
#pragma once
#include "payroll/calc/state.h"

namespace payroll {

constexpr int kUninsured = 9; // ways of insuring a person: 0 none, 9 excluded

// Small jobs are insured from an income on; the person's jobs of one group count together.
struct InsuredJob {
    double threshold = 0;
    SmallJobs* group = nullptr; // none: an ordinary employment, insured in any case

    bool Reaches(double income) const { return !group || income >= threshold; }
};
InsuredJob SocialJob(const EmploymentState& employment);
InsuredJob HealthJob(const EmploymentState& employment);

constexpr int kYearOfBenefits = 2024; // the first one that taxes them, with one limit for both kinds

// What the year's benefits exceed the exempt limit by, less what earlier months have taxed: below 0 when some were taken back.
struct TaxedBenefits {
    int mdkodId = 0;
    double amount = 0;
};
std::array<TaxedBenefits, 2> BenefitsToTax(const PersonState& person);

// Adds to the person's social base of the year; answers what of it lies above the maximum, below 0 for an amount taken back.
double AddToBaseOfYear(PersonState& person, double addition);
// The part of a line that lies there; the rest is left for the next ones.
double TakeAboveMaximum(double pen, double& above);

// Base, insurance and their columns in the wage sheet, from the payslip lines marked for it.
void InsureSocially(EmploymentState& employment);
void InsureHealth(EmploymentState& employment);

// Days of the month by what they mean to the sickness insurance.
void CountInsuredDays(EmploymentState& employment, bool insured);

} // namespace payroll
