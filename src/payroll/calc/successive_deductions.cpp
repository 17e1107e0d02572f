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

// A debt that somebody asks for: it is named when the row that paid it has ended. The end of an insolvency settles the rest.
bool IsStillAskedFor(const Deduction& row)
{
    return (codes::kAllClaims.Has(row.kds_mdkodId) && !codes::kInsolvencies.Has(row.kds_mdkodId)) || IsOwedToEmployer(row);
}

// Whether what is left of an ended debt stands in a row that doesn't follow it by itself: a clerk entered it, or it's part of an
// insolvency.
bool IsDebtEnteredAnew(const PersonState& person, const Deduction& ended)
{
    return std::ranges::any_of(person.deductions, [&](const Deduction& other) {
        if (codes::kInsolvencies.Has(other.kds_mdkodId)) return !other.kdsDatKonec.isValid() || other.kdsDatKonec >= person.run.firstDay;
        const bool follows = other.kdsDatZac.isValid() ? other.kdsDatZac > ended.kdsDatKonec : other.kdsDluh == ended.kdsDluh;
        return IsStillAskedFor(other) && IsOwedToEmployer(other) == IsOwedToEmployer(ended) && &other != &ended && follows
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

// Deductions of a person are told under an employment that runs.
void LogOfPerson(PersonState& person, const QString& text, const char* mark = kFault)
{
    const auto running = std::ranges::find_if(person.employments, [](const EmploymentState& one) { return !IsOver(one); });
    if (running != person.employments.end()) running->Log({.zprava = text, .znak = "S", .priznak = mark});
}

// --- rows of one contract or case that hold at once --------------------------------------------------------------------

// Whether a row takes or gives an amount month by month. One that begins and ends within the month is meant, as is a correction.
bool HasMonthlyAmount(const RunContext& run, const Deduction& row)
{
    constexpr int byShare = 2; // kind of a contribution
    if (row.kdsNesrazet || row.kdsSplatka < 0 || !HasStandingAmount(row.kds_mdkodId)) return false;
    if (row.kdsDatZac >= run.firstDay && row.kdsDatKonec.isValid() && row.kdsDatKonec <= run.lastDay) return false;
    const bool isShare = codes::kContributions.Has(row.kds_mdkodId) && row.cisZVPrisp == byShare;
    return row.kdsSplatka > 0 || row.kdsDluh > 0 || row.kdsPocet > 0 || isShare;
}

// In time to count no more this month.
QString HowToEnd(const RunContext& run, const Deduction& row)
{
    return row.kdsDatZac >= run.firstDay ? QStringLiteral("smažte") : "ukončete k " + DateText(run.firstDay.addDays(-1));
}

void CheckSameContract(PersonState& person, const Deduction& older, const Deduction& newer)
{
    const int id = newer.kds_mdkodId;
    const bool isClaim = codes::kAllClaims.Has(id), isMaintenance = codes::kMaintenance.Has(id);
    const QString Deduction::*const number = isClaim ? &Deduction::kdsDoklad : &Deduction::kdsEvidCis1;
    const QString name = (newer.*number).trimmed(), code = person.run.Code(id).mdkodKod;
    if (older.kds_mdkodId != id || name.isEmpty() || (older.*number).trimmed() != name || PayeeOf(older) != PayeeOf(newer)) return;
    // A firm may pay all contracts under one variable symbol.
    if (!isClaim && !older.kdsEvidCis2.isEmpty() && !newer.kdsEvidCis2.isEmpty() && older.kdsEvidCis2 != newer.kdsEvidCis2) return;
    if (codes::kInsolvencies.Has(id) || codes::kContributionsForRisk.Has(id)) return; // several of them are told anyway
    if (!isClaim)
        LogOfPerson(person,
            FillText("smlouva %s má dva platné záznamy (kód %s, %f a %f Kč) a počítají se oba: starší %s !!!",
                {name, code, older.kdsSplatka, newer.kdsSplatka, HowToEnd(person.run, older)}));
    else if (!isMaintenance)
        LogOfPerson(person,
            FillText("%s má dva platné záznamy (kód %s, dluh %f a %f Kč) a srazí se oba: je-li to tentýž dluh, novější smažte%s !!!",
                {name, code, older.kdsDluh, newer.kdsDluh,
                    newer.kdsDatZac >= person.run.firstDay
                        ? QString()
                        : QStringLiteral(" a jeho srážky z uzavřených měsíců odečtěte od dluhu staršího")}));
    else if (older.kdsSplatka == newer.kdsSplatka) // two children may have one decision
        LogOfPerson(person,
            FillText("%s má dva stejné záznamy výživného (kód %s, %f Kč): není-li každý pro jiné dítě, novější smažte !!!",
                {name, code, newer.kdsSplatka}),
            "");
}

// The contribution for risk pays by itself what was agreed above its mandatory part.
void CheckAgreedTwice(PersonState& person, const Deduction& row, const Deduction& forRisk)
{
    const int id = row.kds_mdkodId, ofRisk = forRisk.kds_mdkodId;
    const bool isPair =
        (id == codes::kToPension && ofRisk == codes::kToPensionForRisk) || (id == codes::kToSavings && ofRisk == codes::kToSavingsForRisk);
    const int kind = forRisk.cisZVPrisp.value_or(0);
    if (!isPair || kind < 1 || kind > 2 || PayeeOf(row) != PayeeOf(forRisk) || row.kdsEvidCis1 != forRisk.kdsEvidCis1) return;
    const QString code = person.run.Code(id).mdkodKod;
    LogOfPerson(person,
        FillText("sjednaný příspěvek se poskytne dvakrát, kódem %s i kódem %s: řádek %s %s !!!",
            {code, person.run.Code(ofRisk).mdkodKod, code, HowToEnd(person.run, row)}));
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
    const auto log = [&](const QString& text) { LogOfPerson(person, text); };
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
        } else if (next && !row->kdsNesrazet) {
            Replace(*row, *next);
            log(FillText("pro období jsou uvedeny dva záznamy po sobě - kód %s, platí částka %f Kč, dluh %f Kč !!!",
                {code, next->kdsSplatka, next->kdsDluh}));
        }
    }
}

void CheckRowsOfOneContract(PersonState& person)
{
    std::vector<const Deduction*> rows;
    for (const Deduction& row : person.deductions)
        if (HasMonthlyAmount(person.run, row)) rows.push_back(&row);
    std::ranges::sort(rows, {}, [](const Deduction* row) { return std::pair(row->kdsDatZac, row->kdsId); });
    for (auto older = rows.begin(); older != rows.end(); ++older)
        for (auto newer = older + 1; newer != rows.end(); ++newer) {
            const QDate end = (*older)->kdsDatKonec;
            if (end.isValid() && (*newer)->kdsDatZac > end) continue;
            CheckSameContract(person, **older, **newer);
            CheckAgreedTwice(person, **older, **newer);
            CheckAgreedTwice(person, **newer, **older);
        }
}

} // namespace payroll
