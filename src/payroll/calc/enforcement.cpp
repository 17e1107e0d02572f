#include "payroll/calc/enforcement.h"
#include "base/texts.h"
#include "payroll/calc/phases.h"
#include "payroll/calc/rounding.h"
#include <numeric>

namespace payroll {

namespace {
constexpr size_t kClaimsForTwoThirds = 4;
constexpr int kSeveranceWithoutInsurance = 202101;

void LogClaim(NetWage& net, const QString& text, const char* mark = "")
{
    net.primary->Log({.zprava = text, .znak = "S", .priznak = mark, .defect = *mark != 0});
}

// The person's claims during one month; both sharings of that month change them.
struct Claims {
    std::vector<Deduction*> rows;
    bool served = false; // current maintenance is settled, by a payment or as a new debt
    bool employed = false; // in this month: only then what isn't paid of current maintenance becomes a debt
    bool feeTaken = false;
    double severanceBase = 0; // attachable severance pay that is shared out after the wage
    int severanceMonths = 0;
};

Claim ClaimOf(const Deduction& row)
{
    Claim claim;
    claim.mdkodId = row.kds_mdkodId;
    claim.delivered = row.kdsDatDoruc;
    claim.debt = std::max(row.kdsDluh, 0.0);
    if (HoldsLeastAmount(row)) {
        claim.reduction = row.kdsSplatka;
        claim.minimum = row.kdsSplatkaM;
    } else
        claim.instalment = std::max(row.kdsSplatka + row.kdsSplatkaM, 0.0);
    return claim;
}

std::vector<Claim> ReadClaimRows(NetWage& net, const Claims& claims)
{
    std::vector<Claim> read;
    for (const Deduction* row : claims.rows) {
        read.push_back(ClaimOf(*row));
        if (row->kds_mdkodId != codes::kInsolvencyAdministrator && !row->kdsDatDoruc.isValid()) {
            const QString document = row->kdsDoklad.isEmpty() ? QString() : FillText(" (Doklad %s)", {row->kdsDoklad});
            net.primary->Log(
                {.zprava = QStringLiteral("exekuce, není uvedeno datum doručení. Doplňte !!!") + document, .znak = "S", .priznak = kFault});
        }
        if (row->kdsDluh < 0) LogClaim(net, ZprExekuce(*net.primary, *row, row->kdsDluh));
    }
    return read;
}

// Whether ordinary claims may take two thirds as the preferred ones do.
bool OrdinaryFromTwoThirds(NetWage& net, size_t claims, double third)
{
    const int setting = net.person.row.kdoExekuceVic;
    if (setting <= 0) return false;
    if (claims < kClaimsForTwoThirds)
        LogClaim(net, FillText("exekuce, je nastaveno srážení z 2/3 čisté mzdy, počet pohledávek je jen %d !!!", {int(claims)}));
    const bool applies = setting == 1 || (setting == 2 && third >= net.run.parameters.twoThirdsLimit);
    LogClaim(net,
        applies ? QStringLiteral("exekuce, nepřednostní pohledávky se srazí ze 2/3")
                : QStringLiteral("exekuce, pro nízký příjem nelze srážet nepřednostní pohledávky ze 2/3 !!!"));
    return applies;
}

// The debt left after a deduction. Current maintenance doesn't lower it, but what of it wasn't paid is added, once a month.
double RemainingDebt(const Claim& claim, double paid, bool owesCurrent)
{
    const double remaining = std::max(ZaokrouhliNa(-2, claim.debt - (paid - claim.Current())), 0.0);
    return owesCurrent ? remaining : std::min(remaining, claim.debt);
}

// A one-off amount is claimed once. What wasn't paid of it stays, unless a debt holds it.
void TakeOneOff(Deduction& row, const Claim& claim, double paid, bool owesCurrent)
{
    if (HoldsLeastAmount(row)) return;
    const bool isInDebt = claim.IsMaintenance() ? owesCurrent : claim.debt > 0;
    row.kdsSplatkaM = isInDebt ? 0 : std::clamp(claim.instalment - paid, 0.0, std::max(row.kdsSplatkaM, 0.0));
}

// Current maintenance, the administrator's fee and claims that are only kept on record go beside an insolvency.
bool IsReplacedByInsolvency(const Claim& claim)
{
    return (claim.IsPreferred() || claim.IsOrdinary()) && claim.Current() == 0 && claim.mdkodId != codes::kInsolvencyAdministrator;
}

// Writes the line of one claim and keeps its debt. Answers what is still owed.
double DeductClaim(NetWage& net, Deduction& row, const Claim& claim, const Claims& claims, double reserved)
{
    const double before = net.person.deductionsTotal;
    SrazkyStaci(*net.primary,
        {.mdkodId = row.kds_mdkodId,
            .nazev = QStringLiteral("exekuce"),
            .srazit = claim.deducted,
            .castecne = true,
            .reserved = reserved,
            .srazka = &row});
    const double paid = ZaokrouhliNa(-2, net.person.deductionsTotal - before);
    if (row.kdsPoplatek && paid > 0) ++net.postage;
    const bool owesCurrent = claims.employed && !claims.served;
    const double remaining = RemainingDebt(claim, paid, owesCurrent);
    TakeOneOff(row, claim, paid, owesCurrent);
    if (claim.IsInsolvency()) // also one for which an older claim leaves nothing
        net.insolvencies += !claims.served;
    else if (IsReplacedByInsolvency(claim))
        ++net.enforcements;
    if (remaining == row.kdsDluh) return remaining;
    LogClaim(net, ZprExekuce(*net.primary, row, remaining));
    row.kdsDluh = remaining;
    // A standing instalment would go on after the last crown of the debt.
    if (remaining == 0 && claim.debt > 0 && claim.instalment > claim.Current()) row.kdsDatKonec = net.run.lastDay;
    return remaining;
}

// The order in which claims take what an advance has left: maintenance, other preferred ones, the rest.
int RankOf(const Claim& claim) { return claim.IsMaintenance() ? 0 : claim.IsPreferred() ? 1 : 2; }

// What the severance pay will bring to claims of each rank and those before, once the wage has brought them their shares.
std::array<double, 3> SharesOfSeverance(const NetWage& net, const Claims& claims, std::vector<Claim> open)
{
    std::array<double, 3> shares{};
    if (claims.severanceBase <= 0) return shares;
    for (Claim& claim : open) claim.debt = RemainingDebt(claim, std::exchange(claim.deducted, 0), claims.employed);
    ShareOut(open, SplitAttachedPay(claims.severanceBase, claims.severanceMonths, net.run.parameters.deductibleAbove));
    for (const Claim& claim : open)
        for (size_t rank = size_t(RankOf(claim)); rank < shares.size(); ++rank) shares[rank] += claim.deducted;
    return shares;
}

struct Sharing {
    AttachedPay pay;
    double remainingDebts = 0;
};

Sharing RozdelExekuce(NetWage& net, Claims& claims, double base, int months)
{
    std::vector<Claim> open = ReadClaimRows(net, claims);
    Sharing sharing{.pay = SplitAttachedPay(base, months, net.run.parameters.deductibleAbove)};
    if (base > 0) sharing.pay.ordinaryFromTwoThirds = OrdinaryFromTwoThirds(net, open.size(), sharing.pay.third);
    if (!claims.feeTaken && std::ranges::none_of(open, &Claim::IsInsolvency)) {
        const double left = std::max(net.person.PayLeft(), 0.0); // by an advance: maybe less than the claims ask for
        sharing.pay.fee = std::min<double>(net.run.parameters.payerFee, HorniCelaCast(left / 3));
    }

    const double fee = ShareOut(open, sharing.pay);
    if (fee > 0) claims.feeTaken = SrazkyStaci(*net.primary, {.mdkodId = codes::kPayersFee, .srazit = fee});
    std::vector<size_t> order(open.size());
    std::iota(order.begin(), order.end(), size_t(0));
    std::ranges::stable_sort(order, {}, [&](size_t i) { return RankOf(open[i]); });
    const std::array<double, 3> reserved = SharesOfSeverance(net, claims, open);
    for (const size_t i : order) {
        const int rank = RankOf(open[i]);
        sharing.remainingDebts += DeductClaim(net, *claims.rows[i], open[i], claims, rank > 0 ? reserved[size_t(rank - 1)] : 0);
    }
    std::vector<Deduction*> unpaid;
    for (size_t i = 0; i < open.size(); ++i)
        if (claims.rows[i]->kdsDluh > 0 || open[i].debt == 0 || open[i].IsMaintenance()) unpaid.push_back(claims.rows[i]);
    claims.rows = std::move(unpaid);
    claims.served = true;
    return sharing;
}

// --- severance pay: taken as if it came in the months that it stands for --------------------------------------------------

struct Severance {
    int months = 0;
    double amount = 0;
    double tax = 0;
    double reliefs = 0; // 0 or negative, with the child benefit
};

Severance TaxSeverance(const NetWage& net, const Claims& claims)
{
    const PersonState& person = net.person;
    const RunContext& run = net.run;
    Severance severance;
    if (claims.rows.front()->kds_mdkodId == codes::kInsolvencyWithoutSeverance || person.severance == 0) return severance;
    severance.months = DolniCelaCast(person.severanceMonths);
    if (severance.months <= 0) return {};
    severance.amount = person.severance;
    double base = severance.amount;
    if (run.obdId < kSeveranceWithoutInsurance)
        base += ZaokrouhliNa(0,
            ZaokrouhliNa(-2, person.severanceSocial * run.parameters.employerSocial)
                + ZaokrouhliNa(-2, person.severanceHealth * run.parameters.employerHealth));
    severance.tax = VypocetZalohyDane(run.year, base, run.parameters.higherTaxLimit);
    severance.reliefs = AppliedRelief(severance.tax, net.Reliefs());
    if (net.childBenefit > 0 && net.tax.table + net.tax.advanceIncome + net.tax.additions - severance.amount > 0)
        severance.reliefs += SplitChildBenefit(run.parameters, net.childBenefit, severance.tax + severance.reliefs).reduction;
    return severance;
}

struct NetPay {
    double wage = 0;
    double severance = 0;
};

NetPay SplitNetPay(const NetWage& net, const Severance& severance)
{
    const double whole = ZaokrouhliNa(-2, net.enforcementBase - net.TaxAndInsurance());
    if (severance.amount == 0) return {whole, 0};
    if (ZaokrouhliNa(-2, severance.amount - net.enforcementBase) == 0) return {0, whole};
    const double reliefsOfWage = net.tax.reliefs + net.tax.childReduction;
    return {whole - (severance.amount - severance.tax), severance.amount - (severance.tax + severance.reliefs - reliefsOfWage)};
}

void AttachSeverance(NetWage& net, Claims& claims, int months, double netSeverance)
{
    WageSheet& sheet = net.primary->sheet;
    claims.severanceBase = 0; // nothing comes after it
    sheet.vkdExPocMes2 = months;
    const double protectedAmount = sheet.vkdExNezabavZakl * months;
    sheet.vkdExNezabav2 = std::min(protectedAmount, netSeverance);
    sheet.vkdExZaklad2 = std::max(netSeverance - protectedAmount, 0.0);
    if (sheet.vkdExZaklad2 <= 0) {
        sheet.vkdExNezabav2 = 0;
        return;
    }
    const Sharing sharing = RozdelExekuce(net, claims, sheet.vkdExZaklad2, months);
    sheet.vkdExNezabav2 = std::min(sheet.vkdExNezabav2, sharing.remainingDebts);
    sheet.vkdExTret2 = sharing.pay.third;
    sheet.vkdExNadTret2 = sharing.pay.above;
    LogClaim(net,
        FillText(
            "pohledávka z odstupného(čistá mzda %f) za %d měs., z toho %f Kč nezabav.částka", {netSeverance, months, sheet.vkdExNezabav2}));
}

// --- the month's wage ----------------------------------------------------------------------------------------------------

// The one-off part counts in this month only.
double TakeProtectedElsewhere(PersonState& person)
{
    double amount = 0;
    for (Deduction& row : person.deductions)
        if (!row.kdsNesrazet && codes::kProtectedElsewhere.Has(row.kds_mdkodId))
            amount += row.kdsSplatka + std::exchange(row.kdsSplatkaM, 0);
    return amount;
}

void SetProtectedAmount(NetWage& net, double elsewhere)
{
    WageSheet& sheet = net.primary->sheet;
    const Parameters& parameters = net.run.parameters;
    sheet.vkdExNezabavZakl = HorniCelaCast(net.person.row.kdoOsobExM * parameters.protectedPerDependant + parameters.protectedPerDebtor);
    sheet.vkdExNezabav = std::max(sheet.vkdExNezabavZakl - elsewhere, 0.0);
    if (elsewhere > 0) LogClaim(net, FillText("exekuce, nezabav.částka ve výši %f Kč uplatněna u jiného plátce", {elsewhere}));
}

void AttachWage(NetWage& net, Claims& claims, double netWage)
{
    WageSheet& sheet = net.primary->sheet;
    sheet.vkdExZaklCelk = netWage;
    sheet.vkdZakladEx = std::max(netWage - sheet.vkdExNezabav, 0.0);
    const QString refused = sheet.vkdZakladEx > 0 ? QString() : QStringLiteral(", srážku nelze provést");
    LogClaim(net, FillText("exekuce, základ pro výpočet je %f Kč (z čisté mzdy %f) %s", {sheet.vkdZakladEx, netWage, refused}));
    if (sheet.vkdZakladEx <= 0) return;
    const Sharing sharing = RozdelExekuce(net, claims, sheet.vkdZakladEx, 1);
    sheet.vkdExTret = sharing.pay.third;
    sheet.vkdExNadTret = sharing.pay.above;
}

// --- claims of an earlier employment ---------------------------------------------------------------------------------------

// The last day before the break after which somebody is paid again for the first time; none: there was no break.
QDate LastDayBeforeReturn(const PersonState& person)
{
    for (const EmploymentState& employment : person.employments) {
        const Employment& row = employment.row;
        const bool isFirstPay = employment.calculated && row.PocMzdList == 0 && person.data.pastHours.Of(row.kdaId).empty();
        if (!isFirstPay) continue;
        QDate lastDay;
        bool goesOn = false;
        for (const EmploymentState& other : person.employments) {
            if (!IsPayable(other.row) || !other.row.kdaDatVZPV.isValid() || other.row.kdaDatVZPV >= row.kdaDatVZPV) continue;
            goesOn |= !other.row.kdaDatKonPV.isValid() || other.row.kdaDatKonPV.addDays(1) >= row.kdaDatVZPV;
            if (other.row.kdaDatKonPV.isValid()) lastDay = std::max(lastDay, other.row.kdaDatKonPV);
        }
        if (lastDay.isValid() && !goesOn) return lastDay;
    }
    return {};
}

// Whoever pays benefits has to deduct as well, also when the wage sufficed for nothing.
void TellWithBenefits(PersonState& person)
{
    std::vector<Deduction*> served = SelectDeductions(person, DeductionView::Enforcement);
    std::ranges::copy(SelectDeductions(person, DeductionView::PayOut), std::back_inserter(served)); // an insolvency may take all of it
    const auto has = [&](const CodeList& kind) {
        return std::ranges::any_of(served, [&](const Deduction* row) { return kind.Has(row->kds_mdkodId); });
    };
    const bool isEnforced = has(codes::kToldAsEnforcement), isInsolvent = has(codes::kToldAsInsolvency);
    for (EmploymentState& employment : person.employments)
        for (BenefitRow& benefit : employment.benefits) {
            benefit.vpnCSSZExekuce = isEnforced;
            benefit.vpnCSSZInsolvence = isInsolvent;
        }
}

// Another employer may have paid them since.
void NameClaimsFromBefore(NetWage& net)
{
    const QDate lastDay = LastDayBeforeReturn(net.person);
    if (!lastDay.isValid()) return;
    for (const Deduction& row : net.person.deductions) {
        const QDate since = row.kdsDatZac.isValid() ? row.kdsDatZac : row.kdsDatDoruc;
        const bool isPaid = row.kdsDluh == 0 && row.kdsSplatka == 0 && row.kdsSplatkaM == 0;
        if (row.kdsNesrazet || isPaid || !codes::kAllClaims.Has(row.kds_mdkodId) || (since.isValid() && since > lastDay)) continue;
        const QString claim = (net.run.Code(row.kds_mdkodId).mdkodNazev.trimmed() + ' ' + ReferenceOf(row)).trimmed();
        net.primary->Log({.zprava = FillText("z doby před novým nástupem platí dál %s, dluh %f Kč, ověřte !!!", {claim, row.kdsDluh}),
            .znak = "S",
            .priznak = kFault});
    }
}
}

void Exekuce(NetWage& net)
{
    NameClaimsFromBefore(net);
    TellWithBenefits(net.person);
    const double elsewhere = TakeProtectedElsewhere(net.person);
    Claims claims{.rows = SelectDeductions(net.person, DeductionView::Enforcement)};
    if (claims.rows.empty()) return;
    claims.employed = std::ranges::any_of(
        net.person.employments, [&](const EmploymentState& one) { return !IsOver(one) && one.row.kdaDatVZPV <= net.run.lastDay; });
    const Severance severance = TaxSeverance(net, claims);
    const NetPay pay = SplitNetPay(net, severance);
    SetProtectedAmount(net, elsewhere);
    claims.severanceMonths = severance.months;
    claims.severanceBase = severance.months > 0 ? pay.severance - net.primary->sheet.vkdExNezabavZakl * severance.months : 0;
    AttachWage(net, claims, pay.wage);
    if (severance.months > 0 && !claims.rows.empty()) AttachSeverance(net, claims, severance.months, pay.severance);
    if (!claims.served) RozdelExekuce(net, claims, 0, 1); // current maintenance is owed all the same
}

void KontrolaExekuci(NetWage& net)
{
    if (net.insolvencies > 1) LogClaim(net, QStringLiteral("je uvedeno více platných srážek insolvence, upravte !!!"), kFault);
    if (net.insolvencies == 0 || net.enforcements == 0) return;
    LogClaim(net, QStringLiteral("uvedeny exekuční srážky + insolvence, upravte !!!"), kFault);
    LogClaim(net, QStringLiteral("po dobu insolvence zaškrtněte u exekučních srážek \"Dočasně nesrážet\""));
}

} // namespace payroll
