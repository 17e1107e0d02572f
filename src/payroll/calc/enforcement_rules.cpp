#include "payroll/calc/enforcement.h"
#include "payroll/calc/rounding.h"
#include <algorithm>

namespace payroll {

namespace {
const QDate kFeeFrom(2022, 1, 1);

// A claim on its way through the stages.
struct OpenClaim {
    Claim* claim;
    double owed; // what the stage may still take

    int Rank() const { return claim->mdkodId == codes::kInsolvencyAdministrator ? 0 : 1; }
    bool SameDay(const OpenClaim& other) const { return Rank() == other.Rank() && claim->delivered == other.claim->delivered; }
};
using OpenClaims = std::vector<OpenClaim>;

// Takes a share of the pool, in whole crowns unless the claim is paid in full. Answers the amount.
double TakeShare(Claim& claim, double wanted, double ratio, double& pool)
{
    const double amount = std::min({ratio < 1 ? ZaokrouhliNa(0, wanted * ratio) : wanted, wanted, pool});
    claim.deducted += amount;
    pool -= amount;
    return amount;
}

template <typename Target> void ShareInProportion(std::vector<Claim*>& claims, double& pool, Target target)
{
    double wanted = 0;
    for (const Claim* claim : claims) wanted += target(*claim);
    if (wanted <= 0) return;
    const double ratio = std::min(pool / wanted, 1.0);
    for (Claim* claim : claims) TakeShare(*claim, target(*claim), ratio, pool);
}

// Arrears that can't be paid in full are paid in proportion to the current instalments, not to the arrears.
void ShareArrears(std::vector<Claim*> claims, double& pool)
{
    const auto owed = [](const Claim* claim) { return claim->debt + claim->instalment - claim->deducted; };
    for (double before = 0; pool > 0 && pool != before;) {
        before = pool;
        double instalments = 0;
        for (const Claim* claim : claims) instalments += claim->instalment;
        for (Claim* claim : claims) {
            const double share = std::min(ZaokrouhliNa(0, before * claim->instalment / instalments), owed(claim));
            TakeShare(*claim, share, 1, pool);
        }
        std::erase_if(claims, [&](const Claim* claim) { return owed(claim) <= 0; });
        if (claims.empty()) return;
    }
}

void ServeMaintenance(std::vector<Claim>& claims, int mdkodId, double& pool)
{
    std::vector<Claim*> current, inArrears, onlyArrears;
    double arrears = 0;
    for (Claim& claim : claims) {
        if (claim.mdkodId != mdkodId) continue;
        if (claim.instalment > 0) current.push_back(&claim);
        if (claim.debt <= 0) continue;
        (claim.instalment > 0 ? inArrears : onlyArrears).push_back(&claim);
        if (claim.instalment > 0) arrears += claim.debt;
    }
    if (pool > 0) ShareInProportion(current, pool, [](const Claim& claim) { return claim.instalment; });
    if (pool > 0 && arrears > pool)
        ShareArrears(inArrears, pool);
    else if (pool > 0)
        ShareInProportion(inArrears, pool, [](const Claim& claim) { return claim.debt; });
    if (pool > 0) ShareInProportion(onlyArrears, pool, [](const Claim& claim) { return claim.debt; });
}

// Serves claims by delivery; those of one day share in proportion.
template <typename Eligible> void ServeByDelivery(OpenClaims& claims, double& pool, Eligible eligible)
{
    for (size_t i = 0; i < claims.size() && pool > 0;) {
        size_t end = i;
        double wanted = 0;
        for (; end < claims.size() && claims[end].SameDay(claims[i]); ++end)
            if (eligible(*claims[end].claim)) wanted += claims[end].owed;
        const double ratio = wanted > pool ? pool / wanted : 1;
        for (; i < end; ++i) {
            if (!eligible(*claims[i].claim)) continue;
            claims[i].owed -= TakeShare(*claims[i].claim, claims[i].owed, ratio, pool);
        }
    }
}

void ReduceInsolvency(Claim& claim)
{
    if (claim.reduction > 0 && claim.deducted > claim.minimum) claim.deducted = std::max(claim.minimum, claim.deducted - claim.reduction);
}

// What a claim asks for once maintenance has had its turn.
double OwedAfterMaintenance(const Claim& claim)
{
    if (claim.IsMaintenance()) return std::max(claim.instalment + claim.debt - claim.deducted, 0.0);
    if (claim.instalment <= 0) return claim.debt;
    return claim.debt > 0 ? std::min(claim.instalment, claim.debt) : claim.instalment;
}

void Serve(std::vector<Claim>& claims, const AttachedPay& pay, double fee)
{
    double second = pay.third + pay.above;
    for (const int code : codes::kMaintenanceInOrder) ServeMaintenance(claims, code, second);

    OpenClaims open;
    for (Claim& claim : claims) open.push_back({&claim, OwedAfterMaintenance(claim)});
    const auto preferred = [](const Claim& claim) { return claim.IsPreferred() && !claim.IsMaintenance(); };
    const auto any = [](const Claim& claim) { return claim.IsPreferred() || claim.IsOrdinary(); };
    ServeByDelivery(open, second, preferred);
    if (pay.ordinaryFromTwoThirds) ServeByDelivery(open, second, any);

    double first = pay.third + std::min(second, pay.above) - fee;
    ServeByDelivery(open, first, any);
    for (Claim& claim : claims) ReduceInsolvency(claim);
}
}

AttachedPay SplitAttachedPay(double base, int months, double limit)
{
    const double monthly = base > 0 ? DolniCelaCast(base / months) : 0;
    const double whole = HorniCelaCast(limit);
    AttachedPay pay;
    pay.third = DolniCelaCast(std::min(monthly, whole) / 3) * months;
    pay.above = std::max(monthly - whole, 0.0) * months;
    return pay;
}

double ShareOut(std::vector<Claim>& claims, const AttachedPay& pay)
{
    std::vector<Claim> withoutFee = claims;
    Serve(withoutFee, pay, 0);
    double taken = 0;
    for (const Claim& claim : withoutFee)
        if (claim.delivered.isValid() && claim.delivered >= kFeeFrom) taken += claim.deducted;
    const double fee = std::min<double>(pay.fee, HorniCelaCast(taken / 3));
    if (fee > 0)
        Serve(claims, pay, fee);
    else
        claims = std::move(withoutFee);
    return fee;
}

} // namespace payroll
