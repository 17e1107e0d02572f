// How an attached pay is shared out among claims: a rule of amounts and dates, without a state.
#pragma once
#include "payroll/calc/wage_codes.h"
#include <QDate>
#include <vector>

namespace payroll {

struct Claim {
    int mdkodId = 0; // the wage code says what kind of claim it is
    QDate delivered{}; // none: before all others
    double debt = 0;
    double instalment = 0; // of this month; 0: the whole debt is claimed
    // A reduced insolvency instalment leaves the debtor so much more, but never brings less than the minimum.
    double reduction = 0;
    double minimum = 0;

    double deducted = 0; // out

    bool IsInsolvency() const { return codes::kInsolvencies.Has(mdkodId); }
    bool IsMaintenance() const { return codes::kMaintenance.Has(mdkodId); }
    bool IsPreferred() const { return IsInsolvency() || IsMaintenance() || codes::kPreferredClaims.Has(mdkodId); }
    bool IsOrdinary() const { return codes::kOrdinaryClaims.Has(mdkodId); }
    double Current() const { return IsMaintenance() ? instalment : 0; } // what doesn't belong to the debt
};

struct AttachedPay {
    double third = 0; // one third of the pay below the limit
    double above = 0; // pay above the limit, where everything can be taken
    bool ordinaryFromTwoThirds = false;
    double fee = 0; // the payer's, for claims delivered from 2022 on: at most a third of what they bring
};
// A pay left after the protected amount, for so many months at once.
AttachedPay SplitAttachedPay(double base, int months, double limit);

// Fills Claim::deducted. Claims come in the order of their delivery. Answers the fee that the payer may keep.
double ShareOut(std::vector<Claim>& claims, const AttachedPay& pay);

} // namespace payroll
