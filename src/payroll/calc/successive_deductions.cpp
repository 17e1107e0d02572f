// Standing deductions, contributions and additions of which one follows another within the month.
#include "base/texts.h"
#include "payroll/calc/phases.h"

namespace payroll {

namespace {
// What corrects a month or says where the pay goes has no amount that holds month by month. Of advances each one is paid.
bool HasStandingAmount(int mdkodId)
{
    return mdkodId >= codes::kFirstOfPay && !codes::kStandingDeductions.Has(mdkodId) && mdkodId != codes::kPayOut;
}

// A payee may have got another account or address.
std::pair<int, int> PayeeOf(const Deduction& row)
{
    return {row.kds_subId, row.kds_subId != 0 ? 0 : row.kds_cucId != 0 ? row.kds_cucId : row.kds_adrId};
}

// A new decision about maintenance has a document of its own.
auto AgreementOf(const Deduction& row)
{
    return std::tuple(PayeeOf(row), row.kdsEvidCis1, row.kdsEvidCis2, codes::kMaintenance.Has(row.kds_mdkodId) ? QString() : row.kdsDoklad);
}

// Maintenance goes on with a new decision; any other claim keeps its rank, so one delivered on another day is another claim.
bool IsSameAgreement(const Deduction& row, const Deduction& other)
{
    const bool isOtherClaim = codes::kAllClaims.Has(row.kds_mdkodId) && !codes::kMaintenance.Has(row.kds_mdkodId)
        && row.kdsDatDoruc.isValid() && other.kdsDatDoruc.isValid() && row.kdsDatDoruc != other.kdsDatDoruc;
    return row.kds_mdkodId == codes::kCompanyCar || (!isOtherClaim && AgreementOf(other) == AgreementOf(row));
}

// The row that goes on with the agreement of one that ends in the month; nullptr when none does.
Deduction* SuccessorOf(const PersonState& person, const Deduction& row)
{
    if (!HasStandingAmount(row.kds_mdkodId) || !row.kdsDatKonec.isValid() || row.kdsDatKonec >= person.run.lastDay) return nullptr;
    Deduction* next = nullptr;
    for (Deduction& other : person.deductions) {
        const bool follows = other.kds_mdkodId == row.kds_mdkodId && !other.kdsNesrazet && other.kdsDatZac > row.kdsDatKonec;
        if (follows && IsSameAgreement(row, other) && (!next || other.kdsDatZac < next->kdsDatZac)) next = &other;
    }
    return next;
}

// A debt that somebody asks for: it is named when the row that paid it has ended.
bool IsStillAskedFor(const Deduction& row) { return codes::kAllClaims.Has(row.kds_mdkodId) || IsOwedToEmployer(row); }

// Whether what is left of an ended debt stands in a row that doesn't follow it by itself: a clerk entered it, or it's part of an
// insolvency.
bool IsDebtEnteredAnew(const PersonState& person, const Deduction& ended)
{
    return std::ranges::any_of(person.deductions, [&](const Deduction& other) {
        if (codes::kInsolvencies.Has(other.kds_mdkodId)) return !other.kdsDatKonec.isValid() || other.kdsDatKonec >= person.run.firstDay;
        return IsStillAskedFor(other) && IsOwedToEmployer(other) == IsOwedToEmployer(ended) && other.kdsDatZac > ended.kdsDatKonec
            && other.kdsDluh > 0 && PayeeOf(other) == PayeeOf(ended);
    });
}

// The later amount holds for the month. What the earlier row has besides is due all the same: one-off amounts and its debt.
void Replace(Deduction& row, Deduction& next)
{
    row.kdsNesrazet = true;
    if (row.kds_mdkodId == codes::kCompanyCar) next.kdsSplatka = std::max(next.kdsSplatka, row.kdsSplatka); // the dearer one is taxed
    const double debt = std::exchange(row.kdsDluh, 0);
    if (next.kdsDluh != debt) next.kdsDluh += debt; // the same one was copied with the row
    if (HoldsLeastAmount(row)) return;
    double& owed = codes::kMaintenance.Has(row.kds_mdkodId) ? next.kdsDluh : next.kdsSplatkaM; // what isn't paid of it is a debt anyway
    owed += std::exchange(row.kdsSplatkaM, 0);
    if (!codes::kForeignInsurance.Has(row.kds_mdkodId)) next.kdsPocet += row.kdsPocet;
}
}

bool IsOwedToEmployer(const Deduction& row) { return codes::kOwnLoans.Has(row.kds_mdkodId) && PayeeOf(row) == std::pair(0, 0); }

bool HoldsLeastAmount(const Deduction& row)
{
    constexpr int reducedInstalment = 8; // kind of an insolvency row
    return codes::kContributions.Has(row.kds_mdkodId) || (row.kds_mdkodId == codes::kInsolvency && row.cisZVPrisp == reducedInstalment);
}

void SpojNavazujiciSrazky(PersonState& person)
{
    const auto running = std::ranges::find_if(person.employments, [](const EmploymentState& one) { return !IsOver(one); });
    const auto log = [&](const QString& text) {
        if (running != person.employments.end()) running->Log({.zprava = text, .znak = "S", .priznak = kFault});
    };
    std::vector<Deduction*> rows;
    for (Deduction& row : person.deductions) rows.push_back(&row);
    std::ranges::stable_sort(rows, {}, &Deduction::kdsDatKonec); // of three, the second takes over from the first
    for (Deduction* row : rows) {
        Deduction* next = SuccessorOf(person, *row);
        const QString code = person.run.Code(row->kds_mdkodId).mdkodKod;
        if (row->kdsDatKonec.isValid() && row->kdsDatKonec < person.run.firstDay) { // only its debt is still of interest
            row->kdsNesrazet = true;
            if (!next && IsStillAskedFor(*row) && !IsDebtEnteredAnew(person, *row))
                log(FillText("srážka skončila s dluhem, který žádná další nepřevzala - kód %s, dluh %f Kč, doplňte, nebo dluh zrušte !!!",
                    {code, row->kdsDluh}));
            if (!next || next->kdsDluh != 0) continue; // a clerk has entered what is left
            next->kdsDluh = row->kdsDluh;
            log(FillText("dluh ukončeného záznamu přechází na navazující - kód %s, dluh %f Kč !!!", {code, next->kdsDluh}));
        } else if (next) {
            Replace(*row, *next);
            log(FillText("pro období jsou uvedeny dva záznamy po sobě - kód %s, platí částka %f Kč, dluh %f Kč !!!",
                {code, next->kdsSplatka, next->kdsDluh}));
        }
    }
}

} // namespace payroll
