/*
 * Turns a period's payslip lines, benefits and bank fees into summed accounting entries, and
 * replaces those built before. Read finds a pair of accounts for each amount and adds it to the
 * entry with the same key, or keeps it as unposted; WriteEntries stores the sums, and LinkLines
 * points payslip lines to their entries. The sorted map is what joins the last two steps: rows are
 * written and later numbered in its order. All runs in one transaction, so a failure leaves the
 * previous entries in place.
 */
#include "exports/accounting_entries.h"
#include "core/progress.h"
#include "core/query_rows.h"
#include "exports/amounts.h"
#include "exports/payment_orders.h"
#include "exports/posting_rules.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/periods.h"
#include <set>
#include <unordered_map>

namespace codes = payroll::codes;

namespace {

// Lines of what is held back don't say where it goes, their deductions do. Benefits have no employment: they are charged to the person's
// primary one. Fees of bulk payments stand in no payslip.
const QString kSources = R"(
SELECT 'vpa' AS source, vpaId AS id, vpa_mdkodId AS code, ISNULL(vpaPen,0)+ISNULL(vpaPenFiktivni,0) AS amount, vpa_hsId AS centre,
  vpa_subId AS payee, vpa_kdaId AS employment, vpaZakazka AS orderCode, vkdSkupPrac_cisId AS workers, saaKateg_cisId AS category,
  kdaCisPrac AS number,
  CASE WHEN ISNULL(vpa_adrId,kds_adrId)>0 OR ISNULL(vpa_cucId,kds_cucId)>0 AND ISNULL(vpa_subId,0)=0 THEN 1 END AS isPaid
FROM vpaVyplPaska LEFT JOIN vkdMzdList ON vkd_obdId=vpa_obdId AND vkd_kdaId=vpa_kdaId
LEFT JOIN zsaaProfese ON saa_obdId=vpa_obdId AND saaId=vpa_saaId LEFT JOIN zkdaPracPom ON kda_obdId=vpa_obdId AND kdaId=vpa_kdaId
LEFT JOIN zkdSrazky ON kds_obdId=vpa_obdId AND kdsId=vpa_kdsId
WHERE vpa_obdId=@period AND NOT )"
    + codes::kStatistics.In() + R"(
UNION ALL
SELECT 'rdnb', rdnbId, rdnb_mdkodId, rdnbPen, kdaHs_hsId, NULL, kdaId, kdaZakazka, kdaSkupPrac_cisId, saaKateg_cisId, kdaCisPrac, NULL
FROM rdnBenefity LEFT JOIN zkdaPracPom ON kda_obdId=rdnb_obdId AND kdaId=(SELECT MIN(P.kdaId) FROM zkdaPracPom P WHERE
  P.kda_obdId=rdnb_obdId AND P.kda_kdoId=rdnb_kdoId AND P.kdaPrimarniPP=1)
LEFT JOIN zsaaProfese ON saa_obdId=kda_obdId AND saaId=kda_saaId
WHERE rdnb_obdId=@period
UNION ALL
SELECT 'vhp', vhpId, vhp_mdkodId, vhpCastka, NULL, NULL, NULL, NULL, NULL, NULL, NULL, NULL
FROM vhpPriBanka WHERE vhp_obdId=@period AND vhp_mdkodId=@bulkPaymentFees
ORDER BY code, id)";

// This is the part of a query after FROM, made for Exists: it begins with a table and ends with
// the condition.
const QString kPaidByCollectingBank = R"(
vpaVyplPaska INNER JOIN cisCisel way ON way.cisId=vpaZpOdes_cisId AND way.cisNumKod=3 INNER JOIN cisSubject ON subId=vpa_subId
INNER JOIN cisCisel kind ON kind.cisId=sub_cisId AND kind.cisNumKod=20 WHERE vpa_obdId=@period AND vpaPen<>0 AND NOT )"
    + codes::kAdvances.In();

// Fees are missing when the bank charges one, the period has payments that cause it, and no fee is
// recorded. The cheap test of the rate comes first and spares both queries when there is no fee.
bool LacksFees(int period)
{
    return LoadPaymentParams(period).fee > 0 && GetDB().Exists(kPaidByCollectingBank, {{"period", period}})
        && !GetDB().Exists("vhpPriBanka WHERE vhp_obdId=@period AND vhpZaloha=0 AND vhpTyp<10", {{"period", period}});
}

constexpr char kPayslip[] = "vpa";
constexpr int kNoPosition = -1, kNameLength = 30;

constexpr CodeList kLeftOut = "72 79 80 82"; // nobody expects them in the books: advances, pay-outs and what is only recorded

class Centres {
public:
    explicit Centres(int period)
    {
        for (QueryRows row(AccountingCentresSQL(period)); row.Next();) centres_[row.Int("hsId")] = {row.Text("hsU"), row.Bool("PlatneHS")};
    }
    // A centre set at the account goes before that of the line. An account without centres, or an
    // unknown centre, gives an empty text. A centre that isn't valid in the period is still used,
    // but its code is noted for the user, once however many lines have it.
    QString Segment(const PostingAccount& account, int centreOfLine)
    {
        if (!account.hasCentre) return {};
        const auto found = centres_.find(account.centre ? account.centre : centreOfLine);
        if (found == centres_.end()) return {};
        if (!found->second.isValid) ended_.insert(found->second.code);
        return found->second.code;
    }
    QStringList Ended() const { return {ended_.begin(), ended_.end()}; }

private:
    struct Centre {
        QString code;
        bool isValid = false;
    };
    std::unordered_map<int, Centre> centres_;
    std::set<QString> ended_;
};

// What tells entries apart, in the order in which they are listed.
using EntryKey = std::tuple<int, QString, QString, QString, QString, QString, std::optional<int>>;

// The sum is kept in whole hellers, so adding many lines brings no rounding errors. The pair is
// only borrowed from the rules, which must outlive the entry.
struct Entry {
    const PostingPair* pair = nullptr;
    qint64 hellers = 0;
    std::vector<int> lines; // of payslips
};

class Assembly {
public:
    explicit Assembly(int period)
        : period_(period)
        , centres_(period)
    {
    }

    // Everything is read into memory before the old entries go. Links from payslips are cleared
    // before the rows that they point to are deleted. Unposted lines are written apart from
    // entries, and LinkLines tells them by their filled vucErr_Id.
    AssembledEntries Build()
    {
        Read();
        ShowProgressForm(QStringLiteral("2/2 Sumarizace"));
        GetDB().Run("UPDATE vpaVyplPaska SET vpa_vucId=NULL WHERE vpa_obdId=@period AND vpa_vucId IS NOT NULL", {{"period", period_}});
        GetDB().Run("DELETE FROM vucUcto WHERE vuc_obdId=@period", {{"period", period_}});
        if (!unposted_.empty()) GetDB().InsertRows("vucUcto", kUnpostedColumns, unposted_);
        WriteEntries();
        LinkLines();
        // Unposted lines are stored as a flat row of cells, ten to a line, so 30 cells mean 3
        // lines.
        return {int(entries_.size()), int(unposted_.size()) / int(kUnpostedColumns.size()), centres_.Ended()};
    }

private:
    // The order must match the cells that Read adds for an unposted line, since values are paired
    // with columns by position alone.
    static inline const QStringList kUnpostedColumns{"vuc_obdId", "vucErrPrefix", "vucErr_Id", "vucErr_mdkodId", "vucErrPen", "vucErr_hsId",
        "vucErrCisPrac", "vucErrSkupPrac_cisId", "vucErrKateg_cisId", "vucErr_subId"};

    void Read()
    {
        QueryRows row(kSources, {{"period", period_}, {"bulkPaymentFees", codes::kBulkPaymentFees}});
        StartDetail(row.Count());
        for (; row.Next(); StepDetail()) {
            const int code = row.Int("code");
            const bool isPayslip = row["source"].ToText() == kPayslip;
            // Some codes are posted with the opposite sign, but only from payslips: 1250.50 crowns
            // become -125050 hellers. The same code from another source keeps its sign.
            const qint64 hellers = Hellers(row["amount"]) * (isPayslip && codes::kPostedReversed.Has(code) ? -1 : 1);
            if (hellers == 0) continue;
            const PostedFor item{.centre = row.Int("centre"),
                .category = row.Int("category"),
                .group = row.Int("workers"),
                .employment = row.Int("employment"),
                .payee = row.Int("isPaid") ? kPayeeWithoutNumber : row.Int("payee")};
            if (const PostingPair* const pair = rules_.FindPair(code, item)) {
                // Debit and credit on the same account would cancel out, so the line makes no
                // entry, and it isn't reported as unposted either.
                if (pair->debit->number == pair->credit->number) continue;
                Entry& entry = entries_[KeyOf(*pair, item.centre, row)];
                // Different pairs can share a key. The first one gives the entry its name and the
                // ids of its accounts.
                if (!entry.pair) entry.pair = pair;
                entry.hellers += hellers;
                // Ids of benefits and fees come from other tables. If they were kept here,
                // LinkLines would mark payslip lines that happen to have the same number.
                if (isPayslip) entry.lines.push_back(row.Int("id"));
            } else if (!kLeftOut.Has(code)) {
                for (const Variant& cell : {Variant(period_), row["source"], row["id"], Variant(code), Variant(ToCrowns(hellers)),
                         row["centre"], row["number"], row["workers"], row["category"], row["payee"]})
                    unposted_.push_back(cell);
            }
        }
    }

    // Orders and employees are told apart when one of both accounts asks for it; the debit account has the first say.
    EntryKey KeyOf(const PostingPair& pair, int centre, QueryRows& row)
    {
        const PostingAccount &debit = *pair.debit, &credit = *pair.credit;
        QString order;
        std::optional<int> person;
        if (debit.hasOrder || credit.hasOrder) {
            // The debit account's order is taken first, then the credit account's, and the line's
            // own only when neither account has one.
            order = debit.order.isEmpty() ? credit.order : debit.order;
            if (order.isEmpty()) order = row.Text("orderCode");
        }
        // A line without an employee's number, such as a fee, keeps an empty person, which differs
        // from the number 0.
        if ((debit.hasPerson || credit.hasPerson) && !row["number"].IsNull()) person = row.Int("number");
        return {pair.position.value_or(kNoPosition), debit.number, centres_.Segment(debit, centre), credit.number,
            centres_.Segment(credit, centre), order, person};
    }

    // Rows are inserted in the order of the map, and LinkLines depends on it. An entry whose lines
    // add up to zero is written too, with an empty amount, so that there is one row for each
    // entry.
    void WriteEntries()
    {
        if (entries_.empty()) return;
        const Variant plant = GetDB().Value("SELECT MAX(orgPPZ) FROM sysOrganiz");
        const Variant state = GetDB().Value("SELECT obdStav FROM cisObdobi WHERE obdId=@period", {{"period", period_}});
        std::vector<Variant> cells;
        for (const auto& [key, entry] : entries_) {
            const auto& [position, debit, centre1, credit, centre2, order, person] = key;
            // The fifteen cells follow the order of the columns named below; a cell added here
            // needs its column at the same place there.
            for (const Variant& cell : {Variant(period_), Variant(position), Variant(entry.pair->name.left(kNameLength)), Variant(debit),
                     Variant(credit), Variant(entry.pair->debit->id), Variant(entry.pair->credit->id), Text(centre1), Text(centre2), plant,
                     plant, Text(order), person ? Variant(QString::number(*person)) : Variant(),
                     entry.hellers ? Variant(ToCrowns(entry.hellers)) : Variant(), state})
                cells.push_back(cell);
        }
        GetDB().InsertRows("vucUcto",
            {"vuc_obdId", "vucPomRad", "vucNazevUct", "vucUcet1", "vucUcet2", "vucUcet1_ucaId", "vucUcet2_ucaId", "vucHS1", "vucHS2",
                "vucZZ1", "vucZZ2", "vucZakazka", "vucCisPrac", "vucPen", "vucStav"},
            cells);
    }
    static Variant Text(const QString& text) { return text.isEmpty() ? Variant() : Variant(text); }

    // Walks the written rows and the map side by side, so the map must not change after
    // WriteEntries. The ids aren't returned by the insert and are read back in ascending order.
    void LinkLines()
    {
        std::vector<Variant> links;
        QueryRows written("SELECT vucId FROM vucUcto WHERE vuc_obdId=@period AND vucErr_Id IS NULL ORDER BY vucId", {{"period", period_}});
        for (const auto& [key, entry] : entries_) { // they got their numbers in this order
            // Fewer rows than entries would shift the links. The throw rolls back the whole build.
            if (!written.Next()) throw Error(QStringLiteral("Účetní doklady období %1 nejsou úplné").arg(period_));
            // The row has been stepped over already, so the next entry still meets its own. Lines
            // of 100 and -100 crowns that cancel out stay without a link.
            if (entry.hellers == 0) continue;
            for (const int line : entry.lines) {
                links.emplace_back(line);
                links.push_back(written["vucId"]);
            }
        }
        if (links.empty()) return;
        // The links go through a temporary table, so one statement updates all lines. Its primary
        // key refuses a line that stands in two entries.
        GetDB().Run("DROP TABLE IF EXISTS #links CREATE TABLE #links (line int NOT NULL PRIMARY KEY, entry int NOT NULL)");
        GetDB().InsertRows("#links", {"line", "entry"}, links);
        GetDB().Run("UPDATE vpaVyplPaska SET vpa_vucId=entry FROM vpaVyplPaska INNER JOIN #links ON line=vpaId DROP TABLE #links");
    }

    const int period_;
    // Entries point to pairs held here, so the rules live as long as the assembly.
    const PostingRules rules_;
    Centres centres_;
    std::map<EntryKey, Entry> entries_;
    std::vector<Variant> unposted_;
};

}

// A centre is valid when its own hsU isn't blank, or when the period lies between its dates, both
// turned into year and month. An end on 31 March 2024 gives 202403, so period 202404 is outside. A
// missing date leaves that side open through the first or last possible period.
QString AccountingCentresSQL(int period)
{
    return QStringLiteral("SELECT hsId, hsNazev, %1 AS hsU, CASE WHEN LTRIM(ISNULL(hsU,''))<>'' OR %2 BETWEEN "
                          "ISNULL(YEAR(hsDatumOd)*100+MONTH(hsDatumOd),%3) AND ISNULL(YEAR(hsDatumDo)*100+MONTH(hsDatumDo),%4) "
                          "THEN 1 ELSE 0 END AS PlatneHS FROM cisStred")
        .arg(CentreCodeSQL())
        .arg(period)
        .arg(kFirstObdobi)
        .arg(kLastObdobi);
}

AssembledEntries BuildAccountingEntries(int period)
{
    const CursorGuard busy;
    const ProgressForm progress(QStringLiteral("1/2 Sestavení"));
    AssembledEntries built;
    // Missing fees don't stop the build: they are only reported with the result, which is filled
    // inside the transaction and returned after it.
    GetDB().RunInTransaction([&] {
        built = Assembly(period).Build();
        built.lacksFees = LacksFees(period);
        return true;
    });
    return built;
}
