/*
 * Reads and changes the payment orders of one month, in the table and for the kind of payment that
 * an OrderSet names. One part builds conditions, totals and warnings for the user from SQL
 * fragments that are shared between the queries. The other marks orders, raises their amounts, and
 * turns released deposits and unpaid contributions into new orders. Those two start from a row of
 * a list read earlier, so they read the list again within their transaction before they write.
 */
#include "exports/order_changes.h"
#include "base/texts.h"
#include "core/key_lists.h"
#include "core/query_rows.h"
#include "data/data_set.h"
#include "exports/amounts.h"
#include "exports/order_items.h"
#include "exports/posting_rules.h"
#include "payroll/calc/wage_codes.h"

namespace codes = payroll::codes;

namespace {

// What each deduction was held back for, less what was released of it since. %1: codes that are paid to others, %2: columns as they are
// now, or as they were when the deduction was last held back if it has been deleted since.
// Their people are listed so that each one's lines are read once, not for every month in which something was held back.
constexpr char kDeposits[] = R"(
SELECT D.*, kdoOsCis, kdoInternalName, kdoInternalName+' ('+CONVERT(varchar(20),kdoOsCis)+')' AS Osoba, mdkodKod+' '+mdkodNazev AS Kod,
  CASE WHEN kind.cisNumKod=99 THEN NULL ELSE subNazev END AS Prijemce, cucUcet1, cucUcet2, banKod
FROM (SELECT L.*, %2,
    CASE WHEN ISNULL(N.kdsNeodesilat,0)=0 THEN (SELECT MIN(F.kds_obdId) FROM zkdSrazky F WHERE F.kdsId=L.kdsId AND
      ISNULL(F.kdsNeodesilat,0)=0 AND F.kds_obdId>MaxObdSraz) END AS MinObdUvol,
    CASE WHEN N.kdsId IS NULL THEN MaxObdSraz WHEN CONVERT(int,CONVERT(varchar(6),N.kdsDatKonec,112))<=(SELECT MAX(obdId) FROM cisObdobi
      WHERE obdAktualni=1) THEN CONVERT(int,CONVERT(varchar(6),N.kdsDatKonec,112)) END AS MaxObdUkon
  FROM (SELECT kdsId, ROUND(SUM(Castka),2) AS Srazeno, MAX(ObdSraz) AS MaxObdSraz, MAX(ObdPlatby) AS Obdobi
    FROM (SELECT kdsId, vpaPen AS Castka, kds_obdId AS ObdSraz, NULL AS ObdPlatby
      FROM zkdSrazky INNER JOIN cisCisel ON cisId=kdsZpOdes_cisId AND cisNumKod>1
      INNER JOIN vpaVyplPaska ON vpa_obdId=kds_obdId AND vpa_kdoId=kds_kdoId AND vpa_kdsId=kdsId
      WHERE kdsNeodesilat=1 AND vpaZpOdes_cisId IS NULL AND %1 AND vpa_kdoId IN (SELECT kds_kdoId FROM zkdSrazky WHERE kdsNeodesilat=1)
      UNION ALL SELECT vhpD_cucId, -vhpCastka, NULL, vhp_obdId FROM vhpPriBanka WHERE NOT vhpD_cucId IS NULL) M
    GROUP BY kdsId) L
  LEFT JOIN kdSrazky N ON N.kdsId=L.kdsId LEFT JOIN zkdSrazky Z ON Z.kds_obdId=MaxObdSraz AND Z.kdsId=L.kdsId) D
LEFT JOIN kdOsoba ON kdoId=kds_kdoId LEFT JOIN mdkodZVP ON mdkodId=kds_mdkodId LEFT JOIN cisSubject ON subId=kds_subId
LEFT JOIN cisCisel kind ON kind.cisId=sub_cisId LEFT JOIN cisUcet ON cucId=kds_cucId LEFT JOIN cisBanka ON banId=cuc_banId
ORDER BY kdoInternalName, kdsId)";

// Pay slip rows with a part that was not deducted, as long as the table of orders has none for the
// same month, code, person and payee. AssignContribution inserts just such an order, which takes
// the row off this list.
constexpr char kContributions[] = R"(
SELECT vpaId, vpa_obdId, vpa_kdoId, vpa_subId, vpa_mdkodId, vpaPenNesrazeno, vpaEvidCis1, vpaEvidCis2,
  kdoInternalName+' ('+CONVERT(varchar(20),kdoOsCis)+')' AS Osoba
FROM vpaVyplPaska INNER JOIN kdOsoba ON kdoId=vpa_kdoId
WHERE vpa_obdId=%1 AND vpa_mdkodId=%4 AND vpa_subId=%2 AND vpaPenNesrazeno>0 AND NOT EXISTS (SELECT 1 FROM %3 WHERE vhp_obdId=vpa_obdId
  AND vhp_mdkodId=vpa_mdkodId AND vhp_kdoId=vpa_kdoId AND vhp_subId=vpa_subId)
ORDER BY kdoInternalName, vpaId)";

// The account of an order. A payee's default account comes before others for such payments; somebody's own is chosen with each deduction.
constexpr char kSameAccount[] = "SELECT U.cucId FROM cisUcet U INNER JOIN cisBanka ON banId=U.cuc_banId WHERE U.cucUcet2=vhpUcet2 AND "
                                "ISNULL(U.cucUcet1,'')=ISNULL(vhpUcet1,'') AND banKod=vhpBanka";
// Goes with kSameAccount, whose alias U it uses. An account passes when the type of the order does
// not ask for a default, when it is the default itself, or when the payee has no default among
// accounts with the same cucDruhPlatce_cisId, where NULL counts as 0.
constexpr char kIsDefault[] =
    "(vhpTyp IN (12,90,120) OR U.cucDefault=1 OR NOT EXISTS (SELECT * FROM cisUcet O WHERE O.cuc_subId=U.cuc_subId AND "
    "ISNULL(O.cucDruhPlatce_cisId,0)=ISNULL(U.cucDruhPlatce_cisId,0) AND O.cucDefault=1))";
// Where the person's own money goes by now; he may have another row for it since.
constexpr char kNamedNow[] = "EXISTS (SELECT * FROM kdSrazky WHERE kds_kdoId=vps_kdoId AND kds_mdkodId=vps_mdkodId AND "
                             "dbo.acfPlati4Obdobi(kdsDatZac,kdsDatKonec,(SELECT MAX(obdId) FROM cisObdobi WHERE obdAktualni=1))=1";

// The account tells whose it is also where the deduction is gone: by what was sent there for it.
constexpr char kOthersMoney[] = R"(COALESCE(
  (SELECT MIN(subNazev) FROM vpsPlatSraz INNER JOIN vhpPriBanka O ON O.vhpId=vps_vhpId INNER JOIN cisSubject ON subId=vps_subId
    WHERE vps_kdoId=vhpPriBanka.vhp_kdoId AND O.vhpIBAN=vhpPriBanka.vhpIBAN),
  (SELECT mdkodNazev FROM mdkodZVP WHERE mdkodId=vhpPriBanka.vhp_mdkodId)))";

// Maintenance that goes to a parent needs no number.
constexpr char kToExecutor[] = "EXISTS (SELECT * FROM vpsPlatSraz INNER JOIN cisSubject ON subId=vps_subId WHERE vps_vhpId=vhpId AND "
                               "(subICO>'' OR subNazev LIKE '%exeku%'))";

using OrderCells = std::vector<std::pair<QString, Variant>>;

void InsertOrder(const OrderSet& set, const OrderCells& row)
{
    QStringList columns;
    std::vector<Variant> cells;
    for (const auto& [column, value] : row) {
        columns.append(column);
        // Empty values are stored as NULL, so that tests such as "vhpUcetMD IS NOT NULL" in
        // RaiseOrder do not take an empty text for an account.
        cells.push_back(value.IsEmpty() ? Variant() : value);
    }
    GetDB().InsertRows(set.Table(), columns, cells);
}

void ChangeRows(const OrderSet& set, const QStringList& rows, const QString& changes, const QString& condition = {})
{
    // A long list of ids is split over several UPDATE statements; the transaction around them
    // makes the change whole.
    GetDB().RunInTransaction([&] {
        RunInParts(rows, [&](const QStringList& part) {
            // The condition follows the IN list directly, so it has to begin with " AND". The
            // texts are put in by one call of arg, so a percent sign inside a value is not taken
            // for a further placeholder.
            return QStringLiteral("UPDATE %1 SET %2 WHERE vhpId IN (%3)%4").arg(set.Table(), changes, part.join(','), condition);
        });
        return true;
    });
}

constexpr char kChangedByOthers[] = "Údaje mezitím změnil jiný uživatel.";

// Is a row of a list still there, with the same amount? Others may have used it or calculated anew since the list was read.
bool StillHolds(const QString& list, const DataSet& row, const char* key, const char* amount)
{
    // Amounts are compared in whole hellers, so that the rounding of floating point numbers does
    // not look like a change.
    for (QueryRows now(list); now.Next();)
        if (now[key].ToInt() == row.Value(key).ToInt()) return Hellers(now[amount]) == Hellers(row.Value(amount));
    // The row has left the list, for instance because an order was made from it meanwhile.
    return false;
}

}

QString OrdersOf(const OrderSet& set)
{
    // For the regular orders of May 2026 this gives "vhp_obdId=202605 AND ISNULL(vhpZaloha,0)=0";
    // NULL counts as no advance.
    return QStringLiteral("vhp_obdId=%1 AND ISNULL(vhpZaloha,0)=%2").arg(set.period).arg(set.advances ? 1 : 0);
}

QString OrdersBuiltBy(const OrderSet& set)
{
    // Advances of several wage codes can share a month, so theirs are told apart by the code as
    // well.
    return set.advances ? OrdersOf(set) + " AND vhpVpa_mdkodId=" + QString::number(set.advanceCode) : OrdersOf(set);
}

OrderTotals ReadOrderTotals(const OrderSet& set, const QString& condition)
{
    const auto part = [](const char* column) {
        // The three marks are counted independently, so an order that is both ready and marked
        // adds to two of the parts.
        return QStringLiteral("SUM(CASE WHEN %1=1 THEN 1 ELSE 0 END), SUM(CASE WHEN %1=1 THEN vhpCastka ELSE 0 END)").arg(column);
    };
    const SqlResult result = GetDB().Run("SELECT " + QStringList{part("vhpKPrenosu"), part("vhpKOdeslani"), part("vhpOdeslano")}.join(',')
        + " FROM " + set.Table() + " WHERE " + OrdersOf(set) + condition);
    const auto total = [&](int column) {
        // Each part takes two columns, the count and behind it the sum, hence the steps 0, 2 and
        // 4.
        return OrderTotals::Part{int(result.sets.at(0).At(0, column).ToInt()), result.sets[0].At(0, column + 1).ToDouble()};
    };
    return {total(0), total(2), total(4)};
}

// Looks back over a year: for 202605 from 202505 up to 202604. A month is listed when something in
// it still waits or, unless the set is central, when it has no order of a type below 10. In
// addition something must have been sent in it, or, for regular orders that are not central, it
// must have wage lists and an earlier month with sent orders.
QStringList UnfinishedMonths(const OrderSet& set)
{
    const auto count = [](const QString& which) { return "SUM(CASE WHEN " + which + " THEN 1 ELSE 0 END)"; };
    const char* const waits = "(ISNULL(vhpOdeslano,0)=0 OR vhpKOdeslani=1) AND vhpTyp BETWEEN 10 AND 120 AND vhpCastka>0"; // some came back
    // Whoever has sent orders before pays all months with them.
    const char* const isDue = " OR EXISTS (SELECT * FROM vkdMzdList WHERE vkd_obdId=obdId) AND EXISTS (SELECT * FROM vhpPriBanka E WHERE "
                              "E.vhp_obdId<obdId AND ISNULL(E.vhpZaloha,0)=0 AND E.vhpOdeslano=1)";
    // The LEFT JOIN keeps months without orders, whose counts are 0. In the last part AND binds
    // closer than OR, so the wage lists and the earlier sent orders are needed together.
    return ReadFirstColumn(QStringLiteral("SELECT dbo.acfGetObdText(obdId,'RRRR/MM') FROM cisObdobi LEFT JOIN %1 ON vhp_obdId=obdId AND "
                                          "ISNULL(vhpZaloha,0)=%2 WHERE obdId>=%3 AND obdId<%4 GROUP BY obdId HAVING (%5>0%6) AND "
                                          "(%7>0%8) ORDER BY obdId DESC")
                               .arg(set.Table())
                               .arg(set.advances ? 1 : 0)
                               .arg(set.period - 100)
                               .arg(set.period)
                               .arg(count(waits), set.central ? QString() : " OR " + count("vhpTyp<10") + "=0", count("vhpOdeslano=1"),
                                   set.central || set.advances ? QString() : QString(isDue)));
}

QString DescribeUnsent(const OrderSet& set, const QString& condition)
{
    const QString unsent =
        set.Table() + " WHERE " + OrdersOf(set) + " AND vhpCastka>0 AND ISNULL(vhpOdeslano,0)=0 AND ISNULL(vhpKOdeslani,0)=0";
    const auto count = [&](const QString& which) { return GetDB().GetInt("SELECT COUNT(*) FROM " + unsent + which); };
    // The caller's condition narrows the first count alone. Waiting orders are counted for the
    // whole month, so the hint about their tab appears whatever the selection is.
    const qint64 unmarked = count(condition + " AND vhpKPrenosu=1"),
                 waiting = count(" AND vhpTyp BETWEEN 10 AND 120 AND ISNULL(vhpKPrenosu,0)=0");
    QStringList parts;
    if (unmarked > 0) parts.append(QStringLiteral("neoznačené k odeslání: %1").arg(unmarked));
    if (waiting > 0) parts.append(QStringLiteral("na záložce \"Nezařazené položky\": %1").arg(waiting));
    // Begins with two line breaks, to be put behind another message; with nothing unsent there is
    // no text.
    return parts.isEmpty() ? QString() : QStringLiteral("\r\rNeodeslané platby - ") + parts.join(", ");
}

QString PayeeOfOrder()
{
    // An SQL expression, not a value. The fragment kOthersMoney names its columns by vhpPriBanka,
    // so the query around it has to read from that table without an alias.
    return "vhpSubject+CASE WHEN vhp_kdoId>0 AND " + codes::kPaidToOthers.In("vhp_mdkodId") + " THEN ', '+" + kOthersMoney + " ELSE '' END";
}

// Looks for marked orders that carry the general variable symbol and no specific one. Who cannot
// do with that depends on the type of the order and its wage code. The answer is a finished
// message, or empty when there is nothing to tell.
QString DescribeMissingSymbols(const OrderSet& set, const QString& condition)
{
    if (set.central) return {}; // the plants were told
    const PaymentParams params = LoadPaymentParams(set.period);
    const QString general = ExpandSymbolPlaceholders({}, PaymentSymbol::Variable, set.period, params);
    // When the general symbol is the firm's own number, the payments of the firm can be told by
    // it, and the query leaves ofFirm out.
    const bool isOfFirm = !general.isEmpty() && general == params.variable.trimmed(); // offices know it by that number
    const QString ofFirm = "(vhpTyp=10 AND vhp_mdkodId<>" + QString::number(codes::kUnionFee) + " OR vhpTyp IN (20,21,30,31))",
                  ofPerson = "((vhpTyp=11 AND " + codes::kPaidByNumber.In("vhp_mdkodId") + " OR vhpTyp IN (12,90) AND "
        + codes::kAllClaims.In("vhp_mdkodId") + ") AND (NOT " + codes::kMaintenance.In("vhp_mdkodId") + " OR " + kToExecutor + "))";
    // The account is shown as prefix-number/bank. NULLIF turns an empty prefix into NULL, which
    // swallows the hyphen too: 19 and 555 at bank 9999 give "19-555/9999", without the prefix
    // "555/9999".
    const QStringList payees = ReadFirstColumn("SELECT " + PayeeOfOrder()
        + "+' ('+ISNULL(NULLIF(vhpUcet1,'')+'-','')+vhpUcet2+'/'+vhpBanka+')' FROM vhpPriBanka WHERE " + OrdersOf(set) + condition
        + " AND vhpKOdeslani=1 AND ISNULL(vhpVariabilni,'')=" + GetDB().FormatString(general) + " AND ISNULL(vhpSpecificky,'')='' AND ("
        + ofPerson + (isOfFirm ? QString() : " OR " + ofFirm) + ") ORDER BY vhpSubject, vhpId");
    if (payees.isEmpty()) return {};
    return QStringLiteral("Tito příjemci nepoznají, za koho platba je, má jen obecný variabilní symbol (%1):\r\r%2\r\rDoplňte v seznamu "
                          "příkazů ten, pod kterým ji čekají, a pro příště i k účtu příjemce, u srážky do \"Evid.č.1\".")
        .arg(general, ListPayees(payees));
}

QStringList PayeesOfOtherAccounts(const OrderSet& set, const QString& condition)
{
    if (set.central) return {}; // the plants know them
    // Two cases are reported. Either the account is no longer an eligible one in cisUcet, or the
    // order holds somebody's own money and none of his present rows goes to that account.
    // kNamedNow leaves its EXISTS open: the first use closes it at once, the second adds the test
    // of the account before closing. Somebody without a present row is therefore not reported by
    // the second case.
    return ReadFirstColumn("SELECT " + PayeeOfOrder() + " FROM " + set.Table() + " WHERE " + OrdersOf(set) + condition
        + QStringLiteral(
            " AND vhpKOdeslani=1 AND vhpSestavenoPen IS NOT NULL AND vhpUcet2 IS NOT NULL AND (NOT EXISTS (%1 AND %2) OR "
            "EXISTS (SELECT * FROM vpsPlatSraz WHERE vps_vhpId=vhpId AND vps_subId IS NULL AND %3) AND NOT %3 AND kds_cucId IN "
            "(%1)))) ORDER BY vhpSubject")
              .arg(kSameAccount, kIsDefault, kNamedNow));
}

// Finds marked orders for which a negative one is still unsent with the same type, account and
// symbols, so that the full amount would go out although something is to be set off against it.
QStringList PayeesOfOldAmounts(const OrderSet& set, const QString& condition)
{
    if (set.central) return {}; // the plants build them
    QString payment = "CONVERT(varchar(3),vhpTyp)"; // its account and symbols
    // ISNULL is needed because one NULL would make the whole key NULL, and it would match nothing.
    // The bars keep neighbouring fields apart: 1 and 23 differ from 12 and 3.
    for (const char* const column : {"vhpUcet1", "vhpUcet2", "vhpBanka", "vhpVariabilni", "vhpSpecificky"})
        payment += QStringLiteral("+'|'+ISNULL(%1,'')").arg(column);
    const QString unsent = " FROM vhpPriBanka WHERE " + OrdersOf(set) + " AND ISNULL(vhpOdeslano,0)=0";
    // The caller's condition applies to the listed orders, not to the negative ones, which may lie
    // outside the selection.
    return ReadFirstColumn("SELECT " + PayeeOfOrder() + unsent + condition + " AND vhpKOdeslani=1 AND " + payment + " IN (SELECT " + payment
        + unsent + " AND vhpCastka<0) ORDER BY vhpSubject");
}

QString ListPayees(const QStringList& payees)
{
    constexpr int kShown = 10;
    return FirstLines(payees, kShown);
}

void MarkOrders(const OrderSet& set, const QStringList& rows, Marking how, const QString& column, const QStringList& values)
{
    QStringList literals;
    for (const QString& value : values) literals.append(GetDB().FormatString(value));
    // Indexed by the value of Marking, so the order here has to follow that of its enumerators.
    // The last form marks the rows whose column has one of the values and clears the others; it
    // needs at least one value, since an empty IN list is not valid SQL.
    const QString marks[] = {"1", "0", "CASE WHEN vhpKOdeslani=1 THEN 0 ELSE 1 END",
        QStringLiteral("CASE WHEN CONVERT(varchar(20),%1) IN (%2) THEN 1 ELSE 0 END").arg(column, literals.join(','))};
    ChangeRows(set, rows, "vhpKOdeslani=" + marks[int(how)]);
}

void MarkOrdersSent(const OrderSet& set, const QStringList& rows, const Variant& day)
{
    const QString date = GetDB().FormatDate(day);
    // A null day takes the sending back. Orders that are ready but not marked are left as they
    // are, even when their ids are in the list.
    ChangeRows(set, rows, QStringLiteral("vhpOdeslano=%1, vhpDtOdeslani=%2, vhpKOdeslani=0").arg(day.IsNull() ? "0" : "1", date),
        " AND (vhpKOdeslani=1 OR ISNULL(vhpKPrenosu,0)=0)");
}

// Both marks have to go: MarkSent chooses by vhpKOdeslani without looking at vhpKPrenosu.
void ReturnToWaiting(const OrderSet& set, const QStringList& ids) { ChangeRows(set, ids, "vhpKPrenosu=0, vhpKOdeslani=0"); }

// Sets the centre, plant and person number to what the posting account keeps. Parts it does not
// keep are emptied, so nothing stays behind from an account chosen before; an unknown account
// empties all three.
void SetAccountAnalytics(const OrderSet& set, DataSet& order, const PostingRules& rules)
{
    const PostingAccount* const account = rules.FindAccount(order.Value("vhpUcetMD").ToText().trimmed());
    const bool hasCentre = account && account->hasCentre;
    Variant plant, number;
    // A central set has orders of several plants, so the plant comes from the order itself,
    // otherwise from the firm's own record.
    if (hasCentre) plant = set.central ? order.Value("vhpUcetZZ") : GetDB().Value("SELECT MAX(orgPPZ) FROM sysOrganiz");
    if (account && account->hasPerson) // whom only his plant knows
        number = set.central ? order.Value("vhpCisPrac")
                             : GetDB().Value("SELECT kdoOsCis FROM kdOsoba WHERE kdoId=@id", {{"id", order.Value("vhp_kdoId")}});
    order.SetValue("vhpUcetHS", hasCentre && !account->centreCode.isEmpty() ? Variant(account->centreCode) : Variant());
    order.SetValue("vhpUcetZZ", plant);
    order.SetValue("vhpCisPrac", number);
}

// Adds an amount to the payee's unsent order with the lowest id. When all his orders have been
// sent, a further one is made after the first of them. Answers false when there is none to go by.
// It opens no transaction of its own, so a caller that writes more has to provide one.
bool RaiseOrder(const OrderSet& set, int type, int payee, qint64 hellers, bool isBuilt)
{
    // Decides whether vhpSestavenoPen grows with the amount; otherwise the order differs from what
    // was built by just this sum.
    const double built = isBuilt ? ToCrowns(hellers) : 0;
    const std::vector<SqlParameter> parameters{{"type", type}, {"payee", payee}, {"more", ToCrowns(hellers)}, {"built", built}};
    const QString orders = set.Table() + " WHERE " + OrdersBuiltBy(set) + " AND vhpTyp=@type AND vhp_subId=@payee";
    // One that waited because too much had been sent may go now.
    const QString mayGo =
        "CASE WHEN vhpCastka+@more<=0 THEN 0 WHEN ISNULL(vhpKPrenosu,0)=0 AND vhpValBanSpoj=1 AND vhpUcetMD IS NOT NULL THEN 1 ELSE ";
    // SQL works out the right-hand sides from the old row, so vhpCastka still has its former value
    // in each CASE. An order of -300 raised by 500 becomes 200 and may go if its bank details and
    // account are there; raised by 300 it becomes 0 and loses both marks. One that was ready and
    // stays above 0 keeps its marks, also when the user had cleared the one for sending.
    const SqlResult raised = GetDB().Run("UPDATE " + set.Table()
            + " SET vhpSestavenoPen=ISNULL(vhpSestavenoPen,0)+@built, vhpKOdeslani=" + mayGo + "vhpKOdeslani END, vhpKPrenosu=" + mayGo
            + "vhpKPrenosu END, vhpCastka=ROUND(vhpCastka+@more,2) WHERE vhpId=(SELECT MIN(vhpId) FROM " + orders
            + " AND ISNULL(vhpOdeslano,0)=0)",
        parameters);
    if (raised.affected > 0) return true;
    // The UPDATE would have taken an unsent order, so what is found here has been sent.
    const SqlResult sent = GetDB().Run("SELECT TOP 1 * FROM " + orders + " ORDER BY vhpId", parameters);
    const ResultSet& pattern = sent.sets.at(0);
    if (pattern.Rows() == 0) return false;
    // These must not be copied from the sent order, or the new one would count as sent too. A
    // negative amount is stored unmarked and waits until later additions bring it above 0.
    const std::map<QString, Variant> own{{"vhpCastka", ToCrowns(hellers)}, {"vhpSestavenoPen", built}, {"vhpKPrenosu", hellers > 0},
        {"vhpKOdeslani", hellers > 0}, {"vhpOdeslano", false}, {"vhpDtOdeslani", {}}, {"vhpDtSplat", {}}};
    OrderCells second;
    for (int column = 0; column < int(pattern.columns.size()); ++column) {
        const QString& name = pattern.columns[column].name;
        const auto value = own.find(name);
        // The copy must not bring the id of its pattern with it.
        if (name != "vhpId") second.emplace_back(name, value == own.end() ? pattern.At(0, column) : value->second);
    }
    InsertOrder(set, second);
    return true;
}

bool RaiseSumOf(const OrderSet& set, const DataSet& listed, double more)
{
    OrderSet of = set;
    of.advanceCode = int(listed.Value("vhpVpa_mdkodId").ToInt());
    // The listed row is an item that belongs to a sum; the type of the sum lies kBehindSum lower.
    // The advance code comes from the row too, as OrdersBuiltBy chooses advances by it.
    const int type = int(listed.Value("vhpTyp").ToInt()) - order::kBehindSum;
    return RaiseOrder(of, type, int(listed.Value("vhp_subId").ToInt()), Hellers(more), false);
}

// Deposits

QString DepositsSQL()
{
    QStringList columns;
    // The columns keep their plain names because the outer query of kDeposits joins on them.
    for (const char* const column : {"kds_kdoId", "kds_mdkodId", "kdsDoklad", "kds_subId", "kds_cucId", "kdsEvidCis1", "kdsEvidCis2"})
        columns.append(QStringLiteral("CASE WHEN N.kdsId IS NULL THEN Z.%1 ELSE N.%1 END AS %1").arg(column));
    return QString::fromUtf8(kDeposits).arg(codes::kPaidToOthers.In(), columns.join(", "));
}

// Makes an order for a deduction that was held back, once it is sent again or has ended. Answers
// an empty text on success, otherwise the reason why nothing was written.
QString ReleaseDeposit(const OrderSet& set, const DataSet& deposit)
{
    // MinObdUvol is the first calculated month after the last holding in which the deduction is
    // sent: held up to 202603 and sent in 202604 gives 202604. Where kdSrazky already has it
    // released but no such month exists, the wages have to be calculated first.
    if (deposit.Value("MinObdUvol").IsNull() && deposit.Value("MaxObdUkon").IsNull())
        return GetDB().Exists("kdSrazky WHERE ISNULL(kdsNeodesilat,0)=0 AND kdsId=@id", {{"id", deposit.Value("kdsId")}})
            ? QStringLiteral("Nejdříve spusťte výpočet mezd.") // by which it is released
            : QStringLiteral("Srážka nebyla ukončena ani uvolněna!");
    const PaymentParams params = LoadPaymentParams(set.period);
    const PayeeAccounts accounts(set, params);
    QString problem;
    GetDB().RunInTransaction([&] {
        if (!StillHolds(DepositsSQL(), deposit, "kdsId", "Srazeno")) {
            problem = QString::fromUtf8(kChangedByOthers);
            return false;
        }
        // Srazeno is already less the orders made for this deduction: 1000 held twice and 2000
        // released leaves 0.
        if (Hellers(deposit.Value("Srazeno")) <= 0) {
            problem = QStringLiteral("Platba již byla uvolněna!");
            return false;
        }
        OrderItem item{.type = order::kReleased,
            .code = int(deposit.Value("kds_mdkodId").ToInt()),
            .payee = int(deposit.Value("kds_subId").ToInt()),
            .person = int(deposit.Value("kds_kdoId").ToInt()),
            .evidence1 = deposit.Value("kdsEvidCis1").ToText(),
            .evidence2 = deposit.Value("kdsEvidCis2").ToText(),
            .hellers = Hellers(deposit.Value("Srazeno"))};
        const bool hasAccount = accounts.FillDeposit(item, int(deposit.Value("kds_cucId").ToInt()));
        if (!hasAccount) {
            problem = QStringLiteral("K platbě neexistuje bankovní spojení!");
            return false;
        }
        const PostingRules rules;
        const PostingAccount* const account = rules.FindSettledAccount(item.code, {.payee = item.payee});
        // The order is inserted in either case. Without valid details or a posting account it
        // stays unmarked and waits to be completed.
        const bool isPaid = item.details.isValid && account && !account->number.isEmpty();
        const double amount = ToCrowns(item.hellers);
        // vhpD_cucId takes the id of the deduction, not of an account. The list of deposits
        // subtracts orders by this column, so without it the same money could be released again.
        OrderCells row{{"vhp_obdId", set.period}, {"vhpZaloha", set.advances}, {"vhpTyp", item.type}, {"vhpCastka", amount},
            {"vhpSestavenoPen", amount}, {"vhp_mdkodId", item.code}, {"vhpVpa_mdkodId", item.code}, {"vhp_kdoId", item.person},
            {"vhpSubject", deposit.Value("Osoba")}, {"vhpEvidCis1", item.evidence1}, {"vhpEvidCis2", item.evidence2},
            {"vhpUcetMD", account ? account->number : QString()}, {"vhpKPrenosu", isPaid}, {"vhpKOdeslani", isPaid},
            {"vhpD_cucId", deposit.Value("kdsId")}, {"vhpDtSestaveni", GetDB().GetServerDate()}};
        // The columns come from the shared lists of details, each paired with a pointer to its
        // member, so a detail added there is stored here too.
        for (const DetailText& field : DetailTexts()) row.emplace_back(field.column, item.details.*field.text);
        for (const DetailCheck& field : DetailChecks()) row.emplace_back(field.column, item.details.*field.isValid);
        InsertOrder(set, row);
        return true;
    });
    return problem;
}

// Contributions

QString ContributionsSQL(const OrderSet& set, int payee)
{
    // The placeholders are filled by their numbers, not by their places in the text: %4, the code,
    // stands before %2, the payee.
    return QString::fromUtf8(kContributions).arg(set.period).arg(payee).arg(set.Table()).arg(codes::kOwnPension);
}

// Adds an order for one person's contribution and raises the fund's collective payment by the same
// amount. Both happen in one transaction, because an item without its share in the sum would not
// be paid. Failures are thrown, unlike in ReleaseDeposit.
void AssignContribution(const OrderSet& set, const DataSet& contribution)
{
    const int payee = int(contribution.Value("vpa_subId").ToInt());
    const Variant amount = contribution.Value("vpaPenNesrazeno");
    GetDB().RunInTransaction([&] {
        if (!StillHolds(ContributionsSQL(set, payee), contribution, "vpaId", "vpaPenNesrazeno"))
            throw Error(QString::fromUtf8(kChangedByOthers));
        // Month, code, person and payee must be those of the pay slip row, since by them the list
        // recognises that it has been dealt with. A second attempt then fails at the check above.
        InsertOrder(set,
            {{"vhp_obdId", contribution.Value("vpa_obdId")}, {"vhpZaloha", set.advances}, {"vhpTyp", order::kPensionItem},
                {"vhpCastka", amount}, {"vhp_subId", payee}, {"vhpEvidCis1", contribution.Value("vpaEvidCis1")},
                {"vhpEvidCis2", contribution.Value("vpaEvidCis2")}, {"vhp_mdkodId", contribution.Value("vpa_mdkodId")},
                {"vhp_kdoId", contribution.Value("vpa_kdoId")}, {"vhpSubject", contribution.Value("Osoba")}, {"vhpKPrenosu", true},
                {"vhpKOdeslani", true}});
        // Fails when the fund has no collective order in this set, sent or unsent; the exception
        // keeps the item just inserted from staying alone.
        if (!RaiseOrder(set, order::kPension, payee, Hellers(amount)))
            throw Error(QStringLiteral("Nenalezena hromadná platba pro vybraný fond."));
        return true;
    });
}
