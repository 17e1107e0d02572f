/*
 * Withholds a loan from an employee's taxed pay when the share is 0, and otherwise repays loans
 * withheld earlier in the year, with interest.
 */
#include "payroll/calc/formulas.h"
#include "payroll/calc/phases.h"
#include "payroll/calc/rounding.h"

namespace payroll {

namespace {

void WithholdLoan(EmploymentState& e)
{
    double taxed = 0;
    // Loan lines are left out so that one already written doesn't shrink the base.
    for (const PayslipLine& line : e.lines)
        if (line.vpa_mdkodId != codes::kLoan && e.run.Code(line.vpa_mdkodId).cisZpusZdan > 0) taxed += line.vpaPen;
    if (taxed > 0) Ostatni(e, {.mdkodId = codes::kLoan, .pen = -ZaokrouhliNa(0, taxed * e.run.parameters.loans.rate)});
}

void RepayLoan(EmploymentState& e, double share)
{
    const LoanYear& loans = e.run.parameters.loans;
    // Withholding writes negative lines, so -4000 from earlier months is a balance of 4000; at
    // zero or below nothing is repaid.
    const double balance = -e.PaidEarlierInYear(codes::kLoan);
    if (balance <= 0) return;
    const double repaid = share == 100 ? balance : ZaokrouhliNa(0, share * balance);
    Ostatni(e, {.mdkodId = codes::kLoan, .pen = repaid});
    const double interest = UrokZaMesice(repaid, loans.interest, e.run.month - loans.firstMonth);
    if (interest > 0) Ostatni(e, {.mdkodId = codes::kLoanInterest, .pen = interest});
}
}

void PujckyZamestnancu(EmploymentState& employment, double share)
{
    employment.Guard(
        QStringLiteral(" půjčky zaměstnanců firmě"), [&] { share == 0 ? WithholdLoan(employment) : RepayLoan(employment, share); });
}

} // namespace payroll
