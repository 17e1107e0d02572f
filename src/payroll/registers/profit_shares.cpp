/*
 * Shares a sum out among employments and hands the result to the month's wage data. BuildShares
 * collects bases and advances, ComputeShares fixes the amounts, TransferShares writes them to
 * mdaMesData and CancelTransfer takes them back. Each of these steps gets the Distribution that
 * its caller has read, and Claim changes the stored row only while its state still matches. A step
 * taken on an outdated one throws, and its transaction is undone. After each step the caller
 * therefore needs a fresh ReadDistribution before the next.
 */
#include "payroll/registers/profit_shares.h"
#include "base/texts.h"
#include "core/key_lists.h"
#include "core/query_rows.h"
#include "payroll/calc/rounding.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/shared_data.h"
#include <algorithm>
#include <cmath>
#include <numeric>

namespace {

namespace codes = payroll::codes;

constexpr int kShareBatch = -470;

struct ShareBaseKind {
    const char* stored; // podKlHodPen
    const char* column; // of the query below
    QString condition; // of the wage codes that let somebody take part
};
// The order must be that of ShareBase: KindOf uses the value as an index, and ReadDistribution
// turns the index back into a value. The empty row stands for None, which CheckShareRange refuses.
const ShareBaseKind kShareBases[] = {{"", "", ""}, {"H", "HodOdprac", codes::kBasicWages.In("mdkodId")}, {"P", "Zaklad", "mdkodPodily=1"}};

const ShareBaseKind& KindOf(ShareBase base) { return kShareBases[int(base)]; }

// "%1": the base's column, "%2": the condition of its wage codes
constexpr char kInsertShares[] =
    "INSERT INTO pozPodilZam (poz_podId, poz_kdaId, pozZaklad, pozZaloha, pozPdOdprac, pozPdNemoc, pozPdNeoml, pozHodNeoml, pozKlNarok, "
    "pozKlVypoc, pozPodVypoc, pozPodUprav) SELECT @id, vpa_kdaId, ISNULL(%1,0), ISNULL(Zaloha,0), PdOdprac, PdNemoc, PdNeoml, HodNeoml, 1, "
    "1, 0, 0 FROM (SELECT vpa_kdaId, SUM(vpaPen) AS Zaklad FROM vpaVyplPaska INNER JOIN mdkodZVP ON mdkodId=vpa_mdkodId WHERE vpa_obdId "
    "BETWEEN @from AND @to AND %2 GROUP BY vpa_kdaId) P INNER JOIN (SELECT vkd_kdaId, SUM(vkdHodOdprac) AS HodOdprac, SUM(vkdHodNeoml) AS "
    "HodNeoml, SUM(vkdPdOdprac) AS PdOdprac, SUM(vkdPdNP) AS PdNemoc, SUM(vkdPdNeoml) AS PdNeoml FROM vkdMzdList WHERE vkd_obdId BETWEEN "
    "@from AND @to GROUP BY vkd_kdaId) M ON vkd_kdaId=vpa_kdaId LEFT JOIN (SELECT vpa_kdaId AS Zal_kdaId, SUM(vpaPen) AS Zaloha FROM "
    "vpaVyplPaska WHERE vpa_mdkodId=@code AND vpa_obdId BETWEEN @advancesFrom AND @advancesTo GROUP BY vpa_kdaId) Z ON "
    "Zal_kdaId=vpa_kdaId ORDER BY vpa_kdaId";

QString OpenDistributions()
{
    // A distribution paid in the current period still counts as open, so its transfer can be taken
    // back. Once the period moves on, a new one can be built.
    return QStringLiteral("(podVyplaceno_obdId IS NULL OR podVyplaceno_obdId=%1)").arg(ShdGlob().CurrentPeriod().obdId);
}

// ISNULL on both sides makes two missing times equal, which a plain comparison of NULLs would not.
// A distribution not yet paid has paidIn 0.
constexpr char kAsSeen[] = "podId=@id AND ISNULL(podDtSestaveni,0)=ISNULL(@built,0) AND ISNULL(podDtVypocet,0)=ISNULL(@computed,0) AND "
                           "ISNULL(podVyplaceno_obdId,0)=@paidIn";

std::vector<SqlParameter> StateOf(const Distribution& seen)
{
    return {{"id", seen.podId}, {"built", seen.built}, {"computed", seen.computed}, {"paidIn", seen.paidIn}};
}

[[noreturn]] void ThrowChanged() { throw Error(QStringLiteral("Podíly mezitím změnil jiný uživatel. Nic nebylo provedeno.")); }

// The first statement of each transaction: from then on others wait, and find another state than they saw.
void Claim(const Distribution& seen, const QString& changes, std::vector<SqlParameter> values = {})
{
    std::ranges::copy(StateOf(seen), std::back_inserter(values));
    // One statement both tests and changes the state, so two users who saw the same one cannot
    // both succeed: the second finds no row, affected is 0, and the error undoes his transaction.
    const SqlResult claimed = GetDB().Run("UPDATE podPodilPodkl SET " + changes + " WHERE " + kAsSeen, values);
    if (claimed.affected != 1) ThrowChanged();
}

void InTransaction(const std::function<void()>& work)
{
    GetDB().RunInTransaction([&] {
        work();
        return true;
    });
}

int AlignShareCodes() // answers how many are chosen
{
    InTransaction([] {
        // Codes without mdkodPlati lose the mark first. Then the basic wage codes take over the
        // mark of kBasicWage, so they are chosen together or not at all.
        GetDB().Run("UPDATE mdkodZVP SET mdkodPodily=0 WHERE mdkodPodily=1 AND ISNULL(mdkodPlati,0)=0");
        GetDB().Run("UPDATE F SET mdkodPodily=L.mdkodPodily FROM mdkodZVP F INNER JOIN mdkodZVP L ON L.mdkodId=@leader WHERE "
                + codes::kBasicWages.In("F.mdkodId"),
            {{"leader", codes::kBasicWage}});
    });
    return int(GetDB().Value("SELECT COUNT(*) FROM mdkodZVP WHERE mdkodPodily=1").ToInt());
}

void RefuseArchived(const Distribution& distribution)
{
    const QStringList names = ReadFirstColumn(
        QStringLiteral("SELECT CONVERT(VARCHAR, kdaCisPrac)+' '+kdoInternalName FROM pozPodilZam INNER JOIN kdaPracPom ON kdaId=poz_kdaId "
                       "INNER JOIN kdOsoba ON kdoId=kda_kdoId WHERE poz_podId=%1 AND pozPodUprav<>0 AND (kdaArchiv=1 OR kdaBezPPV=1) "
                       "ORDER BY kdoInternalName")
            .arg(distribution.podId));
    constexpr int kNamed = 10;
    if (!names.isEmpty())
        throw Error(QStringLiteral("Pracovní poměry v archivu nemají výplatu. Vraťte je z archivu, nebo jim podíl zrušte:\r\n%1")
                        .arg(FirstLines(names, kNamed)));
}

}

Distribution ReadDistribution()
{
    QueryRows row("SELECT podId,podPodilyOd_obdId, podPodilyDo_obdId, podZalohaOd_obdId, podZalohaDo_obdId, "
                  "podKlHodPen, podDtSestaveni, podDtVypocet, podVyplaceno_obdId, podDavkaMda, podKRozdeleni, podKoef "
                  "FROM podPodilPodkl WHERE "
        + OpenDistributions() + " ORDER BY podId");
    if (!row.Next()) return {};
    // A stored value that the table does not have is read as None, and CheckShareRange then asks
    // for a base.
    const auto* const kind =
        std::ranges::find_if(kShareBases, [&](const ShareBaseKind& one) { return row["podKlHodPen"].ToText() == one.stored; });
    return {.podId = row.Int("podId"),
        .range = {row.Int("podPodilyOd_obdId"), row.Int("podPodilyDo_obdId"), row.Int("podZalohaOd_obdId"), row.Int("podZalohaDo_obdId"),
            kind == std::end(kShareBases) ? ShareBase::None : ShareBase(kind - std::begin(kShareBases))},
        .built = row["podDtSestaveni"],
        .computed = row["podDtVypocet"],
        .paidIn = row.Int("podVyplaceno_obdId"),
        .batch = row.Int("podDavkaMda"),
        .sum = row.Number("podKRozdeleni"),
        .coefficient = row.Number("podKoef")};
}

bool IsAsSeen(const Distribution& seen) { return GetDB().Exists(QString("podPodilPodkl WHERE ") + kAsSeen, StateOf(seen)); }

// Wage codes

QString ShareCodesSQL()
{
    return QStringLiteral(
        "SELECT mdkodId, mdkodId AS Id, CONVERT(VARCHAR, mdkodkod)+' '+mdkodnazev AS Text FROM mdkodZvp WHERE mdkodPlati=1 "
        "AND mdkodZmPodily=1 ORDER BY mdkodId");
}

QStringList ChosenShareCodes()
{
    return ReadFirstColumn("SELECT mdkodId FROM mdkodZVP WHERE mdkodPodily=1 AND mdkodPlati=1 ORDER BY mdkodId");
}

void ChooseShareCodes(const QStringList& chosen)
{
    InTransaction([&] {
        GetDB().Run("UPDATE mdkodZVP SET mdkodPodily=0 WHERE mdkodPodily=1");
        GetDB().Run("UPDATE mdkodZVP SET mdkodPodily=1 WHERE mdkodId IN (" + chosen.join(',') + ')');
    });
}

QString ShareWageCode()
{
    QString code;
    GetDB().GetStr(QStringLiteral("SELECT mdkodKod FROM mdkodZVP WHERE mdkodId=%1").arg(codes::kProfitShare), code);
    return code;
}

// From bases to pay

QString CheckShareRange(const ShareRange& range)
{
    if (range.from == 0 || range.to < range.from) return QStringLiteral("Chybně uvedeno obdobi pro sestavení");
    if (range.advancesTo < range.advancesFrom) return QStringLiteral("Chybně uvedeno období vyplacených záloh");
    if (range.base == ShareBase::None) return QStringLiteral("Není uveden způsob stanovení základu (hodiny / částky)");
    // This check also writes: for amounts it aligns the marks of the wage codes, because
    // kInsertShares will select by them. It comes last, so a range refused above changes nothing.
    if (range.base == ShareBase::Amounts && AlignShareCodes() == 0) return QStringLiteral("Nejsou vybrány žádné mzdové položky");
    return {};
}

void BuildShares(const Distribution& seen, const ShareRange& range)
{
    const std::vector<SqlParameter> values{{"from", range.from}, {"to", range.to}, {"advancesFrom", range.advancesFrom},
        {"advancesTo", range.advancesTo}, {"base", QString(KindOf(range.base).stored)}};
    InTransaction([&] {
        int podId = seen.podId;
        if (podId != 0) {
            // Building again discards what was computed: the coefficient, the time of computation
            // and the payment are emptied, and the old rows of employments go before new ones are
            // entered.
            Claim(seen,
                "podPodilyOd_obdId=@from, podPodilyDo_obdId=@to, podZalohaOd_obdId=@advancesFrom, podZalohaDo_obdId=@advancesTo, "
                "podKlHodPen=@base, podKoef=NULL, podDtSestaveni=GETDATE(), podDtVypocet=NULL, podVyplaceno_obdId=NULL, podDavkaMda=NULL",
                values);
            GetDB().Run("DELETE FROM pozPodilZam WHERE poz_podId=@id", {{"id", podId}});
        } else {
            // The insert itself makes sure that none is open, so a caller who saw none cannot add
            // a second beside one opened meanwhile.
            const SqlResult added =
                GetDB().Run("INSERT INTO podPodilPodkl (podPodilyOd_obdId, podPodilyDo_obdId, podZalohaOd_obdId, "
                            "podZalohaDo_obdId, podKlHodPen, podDtSestaveni) SELECT @from, @to, @advancesFrom, @advancesTo, "
                            "@base, GETDATE() WHERE NOT EXISTS (SELECT * FROM podPodilPodkl WHERE "
                        + OpenDistributions() + ')',
                    values);
            if (added.affected != 1) ThrowChanged();
            podId = int(added.identity.ToInt());
        }
        std::vector<SqlParameter> query = values;
        query.insert(query.end(), {{"id", podId}, {"code", codes::kProfitShare}});
        // An employment gets a row only if it has both matching wage items and a wage sheet in the
        // range; missing advances count as 0. When the base is hours, the wage codes only decide
        // who takes part, and the hours come from the sheets.
        GetDB().Run(QString(kInsertShares).arg(KindOf(range.base).column, KindOf(range.base).condition), query);
    });
}

double GetAdvances(const Distribution& distribution)
{
    return GetDB().Value("SELECT SUM(pozZaloha) FROM pozPodilZam WHERE poz_podId=@id", {{"id", distribution.podId}}).ToDouble();
}

// Whoever had more in advance than his share drops out together with his advance, and the rest is
// divided anew. With a sum of 1000, bases 100, 100 and 200, and an advance of 600 for the second,
// the coefficient is 2.5. His 250 is less than 600, so 400 remain for a base of 300, and the
// others get 133 and 267.
double ShareOut(double sum, std::vector<Share>& shares)
{
    constexpr int kNoise = -6; // decimals of what is a real difference
    // Whoever paid back more than he was paid gets nothing, and owes nothing.
    const auto ownBase = [](const Share& share) { return share.isEntitled ? std::max(0.0, share.base) : 0; };
    double base = 0; // of those who still take part
    for (Share& share : shares) {
        share.takesPart = true;
        base += ownBase(share);
    }
    const auto unit = [&] {
        // Rounded, because subtracting bases one by one may leave a tiny residue instead of 0, and
        // dividing by it would give an absurd coefficient.
        if (payroll::ZaokrouhliNa(kNoise, base) <= 0)
            throw Error(QStringLiteral("Není podle čeho rozdělovat: nikdo s nárokem nemá základ, nebo všichni dostali víc na zálohách."));
        return sum / base;
    };
    double coefficient = unit();
    // Whoever leaves takes more from the sum than his base is worth, so the coefficient falls and
    // he would not qualify again. Nobody has to be taken back, and as each can leave only once,
    // the loop ends.
    for (bool isSettled = false; !isSettled;) {
        isSettled = true;
        for (Share& share : shares) {
            const double own = ownBase(share);
            // Without entitlement the own base is 0, so anybody like that with an advance leaves
            // in the first pass, and his advance still comes off the sum.
            if (!share.takesPart || share.advance <= 0 || own * coefficient - share.advance >= 0) continue;
            share.takesPart = isSettled = false;
            base -= own;
            sum -= share.advance;
        }
        coefficient = unit();
    }
    // 2.5 becomes 2 and 3.5 becomes 4. Each amount is rounded for itself, so the total may miss
    // the sum: 100 among three equal bases gives 33 each, 99 in all.
    for (Share& share : shares) // halves go to the even neighbour
        share.amount = share.takesPart && share.isEntitled
            ? std::nearbyint(payroll::ZaokrouhliNa(kNoise, ownBase(share) * coefficient - share.advance))
            : 0;
    return coefficient;
}

void ComputeShares(const Distribution& seen, double sum)
{
    InTransaction([&] {
        Claim(seen, "podKRozdeleni=@sum, podDtVypocet=GETDATE()", {{"sum", sum}});
        const SqlResult found = GetDB().Run(
            "SELECT pozId, pozZaklad, pozZaloha, pozKlNarok FROM pozPodilZam WHERE poz_podId=@id ORDER BY pozId", {{"id", seen.podId}});
        const ResultSet& rows = found.sets.at(0);
        std::vector<Share> shares;
        for (int row = 0; row < rows.Rows(); ++row)
            shares.push_back(
                {.base = rows.At(row, 1).ToDouble(), .advance = rows.At(row, 2).ToDouble(), .isEntitled = rows.At(row, 3).ToBool()});
        const double coefficient = ShareOut(sum, shares);
        // Results go back by index, in the order in which the rows were read. Computing anew also
        // replaces whatever pozPodUprav held.
        for (int row = 0; row < rows.Rows(); ++row)
            GetDB().Run("UPDATE pozPodilZam SET pozKlVypoc=@takesPart, pozPodVypoc=@amount, pozPodUprav=@amount WHERE pozId=@id",
                {{"takesPart", shares[size_t(row)].takesPart}, {"amount", shares[size_t(row)].amount}, {"id", rows.At(row, 0)}});
        GetDB().Run("UPDATE podPodilPodkl SET podKoef=@coefficient WHERE podId=@id", {{"coefficient", coefficient}, {"id", seen.podId}});
    });
}

void TransferShares(const Distribution& seen)
{
    InTransaction([&] {
        Claim(
            seen, "podVyplaceno_obdId=@period, podDavkaMda=@batch", {{"period", ShdGlob().CurrentPeriod().obdId}, {"batch", kShareBatch}});
        // Comes after the claim, so the distribution is already held against others; its error
        // takes back the mark of payment too.
        RefuseArchived(seen);
        GetDB().Run(
            "INSERT INTO mdaMesData (mda_kdaId, mda_hsId, mda_mdkodId, mdaPenRuc, mdaCisDavky) SELECT poz_kdaId, kdaHs_hsId, @code, "
            "pozPodUprav, @batch FROM pozPodilZam INNER JOIN kdaPracPom ON kdaId=poz_kdaId WHERE poz_podId=@id AND pozPodUprav<>0 "
            "ORDER BY pozId",
            {{"code", codes::kProfitShare}, {"batch", kShareBatch}, {"id", seen.podId}});
    });
}

void CancelTransfer(const Distribution& seen)
{
    InTransaction([&] {
        // Needs a Distribution read after the transfer: one from before the first transfer still
        // has paidIn 0 and is refused.
        Claim(seen, "podVyplaceno_obdId=NULL, podDavkaMda=NULL");
        // The rows are found by wage code and batch number alone, without podId, so kShareBatch
        // must not serve other entries of this code.
        GetDB().Run("DELETE FROM mdaMesData WHERE mda_mdkodId=@code AND mdaCisDavky=@batch",
            {{"code", codes::kProfitShare}, {"batch", kShareBatch}});
    });
}
