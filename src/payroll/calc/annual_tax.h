// The year's income tax of the employees, settled once the year is closed. A later month pays the refunds with its wages.
#pragma once
#include "payroll/calc/row_sql.h"
#include "payroll/calc/run.h"

#define ROW AnnualTaxRow
#define ROW_TABLE "rdaRokVyrDan"
#define ROW_COLUMNS "payroll/calc/columns/annual_tax_row.def"
#include "payroll/calc/define_row.h"

#define ROW ChildYear
#define ROW_TABLE "rdzDanZvyhod"
#define ROW_COLUMNS "payroll/calc/columns/child_year.def"
#include "payroll/calc/define_row.h"

namespace payroll {

// rdaTyp. kWhole: a settlement's amounts before the limits cut them, as long as they did.
enum AnnualTaxRowType { kWhole = -1, kSettlement = 0, kOwnYear = 1, kEntered = 2 };
enum ChildYearType { kBuiltChild = 1, kAddedChild = 2 }; // rdzTyp

// What holds for a year, by the payroll parameters of its last day.
struct AnnualTaxLimits {
    int year = 0;
    Parameters law{};
    double basicRelief = 0;
    std::array<double, 3> disabilityReliefs{}; // rdaDanSnizInvC, InvP, InvT
    double bulkIncome = 0; // up to which everybody is settled at once; 0: all
    double higherTax = 0; // from this base on; 0: one rate only
    double maximumBonus = 0; // 0: none
    double bonusIncome = 0; // the least with which a bonus is paid
    std::array<double, 3> childBenefits{}; // a month, by the child's order

    bool TaxesInsurance() const { return year <= 2020; } // the income included the employer's part
};
AnnualTaxLimits ReadAnnualTaxLimits(Database& database, int year);

// The calculation of a settlement row, under the names of the screen's calculated fields.
struct AnnualTax {
    bool hasChildBenefit = false;
    double DilciZakl = 0, OdpCelk = 0, DanZaklad = 0, DanVypoc = 0, SlevyCelk = 0, DanRok = 0;
    double Preplatek = 0; // without child benefit
    double DanSleva = 0, DanBonus = 0, DanPoSleve = 0, RozdilPoSleve = 0, RozdilNaBonusu = 0; // with it, as the next three
    double Doplatek = 0, Dopl31A = 0, Dopl31B = 0; // in all, tax, bonus
    double KVyrovnani = 0; // below 0: the employee owes it
};
AnnualTax ComputeAnnualTax(const AnnualTaxRow& row, const AnnualTaxLimits& limits);
void StoreAnnualTax(AnnualTaxRow& row, const AnnualTaxLimits& limits); // the results into the row, before it is written

// What is typed on a settlement, beside what its rows bring: deductions from the income, then reliefs of the tax.
constexpr double AnnualTaxRow::*kTypedAmounts[] = {&AnnualTaxRow::rdaOdpDary, &AnnualTaxRow::rdaOdpUrok, &AnnualTaxRow::rdaOdpPPS,
    &AnnualTaxRow::rdaOdpDPS, &AnnualTaxRow::rdaOdpPenze, &AnnualTaxRow::rdaOdpZivot, &AnnualTaxRow::rdaOdpDIP, &AnnualTaxRow::rdaOdpPDP,
    &AnnualTaxRow::rdaDanSnizZakl, &AnnualTaxRow::rdaDanSnizManz, &AnnualTaxRow::rdaDanSnizInvC, &AnnualTaxRow::rdaDanSnizInvP,
    &AnnualTaxRow::rdaDanSnizInvT, &AnnualTaxRow::rdaDanSnizExekuce};
constexpr size_t kDeductionsTyped = 8;

// What may be entered into a settlement. The answer is the refusal, empty when all is well.
QString WhyNotAmount(const AnnualTaxRow& row, const QString& column, double value, const AnnualTaxLimits& limits);
// The same for `sum`, a settlement with a row in it that was `before` and is `after`.
QString WhyNotSum(const AnnualTaxRow& sum, const AnnualTaxRow& before, const AnnualTaxRow& after, const AnnualTaxLimits& limits);
void CutToLimits(AnnualTaxRow& settlement, const AnnualTaxLimits& limits);
QString HintOfAmount(const AnnualTaxRow& row, const QString& column, const AnnualTaxLimits& limits); // empty: no bounds

double BenefitOfChild(const ChildYear& child, const AnnualTaxLimits& limits);

// Whose rows are made or changed.
struct AnnualTaxPersons {
    std::vector<int> chosen{}; // kdoId; empty: all who were taxed here in December with a declaration
    QString visible{}; // " AND .." on kdOsoba
};
// Makes the persons' rows anew from the year's wage sheets and the rows entered. What was typed on a settlement stays, as does the mark
// of whoever is to be settled; who is settled already keeps his row.
// False: interrupted, nothing was changed.
bool AssembleAnnualTax(Database& database, const AnnualTaxLimits& limits, const AnnualTaxPersons& persons, RunObserver& observer);
void AssembleChildBenefits(Database& database, const AnnualTaxLimits& limits, int kdoId);
// Marks for settlement whoever claims the basic relief and earned less than the limit.
void MarkAllForSettlement(Database& database, const AnnualTaxLimits& limits, const AnnualTaxPersons& persons);

// An entered row joins the person's settlement, or leaves it again; the employer's own one takes the place of all.
void CountIntoSettlement(Database& database, const AnnualTaxLimits& limits, int rdaId);
// An entered row changes, or is deleted: then `after` is empty. The settlement follows when it counts the row; a row that it couldn't
// take is refused either way.
void FollowEnteredRow(Database& database, const AnnualTaxLimits& limits, const AnnualTaxRow& before, const AnnualTaxRow& after);

} // namespace payroll
