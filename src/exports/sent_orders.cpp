#include "exports/sent_orders.h"
#include "core/query_rows.h"
#include "exports/amounts.h"
#include "exports/order_changes.h"
#include "exports/people.h"
#include "payroll/calc/wage_codes.h"
#include <set>

namespace {

constexpr char kSent[] = " AND vhpOdeslano=1 AND (vhpTyp BETWEEN 10 AND 50 OR vhpTyp=120) ORDER BY vhpId";

QString Key(std::initializer_list<QString> parts) { return QStringList(parts).join('|'); }

QString ContractsOf(const OrderItem& item) // with pension companies: the employer's and the employee's money has accounts of its own
{
    return item.type == order::kEmployersPension || payroll::codes::kContracts.Has(item.code) ? "employer" : "employee";
}

bool IsSum(const OrderItem& item)
{
    return item.type == order::kEmployersPension || item.type == order::kPension || item.type == order::kBulk;
}

// Equal for payments that settle the same debt, whatever account and symbols they have.
QString Debt(const OrderItem& item)
{
    switch (item.type) {
    case order::kOffice: return Key({"office", QString::number(item.code), QString::number(item.payee)});
    case order::kForPerson: return Key({"case", QString::number(item.payee), QString::number(item.person), ContractsOf(item)});
    case order::kToPerson:
    case order::kCollectedItem: return Key({"pay", QString::number(item.code), QString::number(item.person)});
    default: return Key({"sum", QString::number(item.type), QString::number(item.payee)});
    }
}

QString Symbols(const OrderItem& item) { return Key({item.details.variable, item.details.specific}); }

// From the surest sign that a sent order has paid a new one to the weakest.
enum class Sign { Account, DebtAndSymbols, Debt, Case, OtherWay, Name };
constexpr Sign kSigns[] = {Sign::Account, Sign::DebtAndSymbols, Sign::Debt, Sign::Case, Sign::OtherWay, Sign::Name};

bool IsForCase(const PaymentDetails& payment, const PaidCase& one)
{
    return payment.variable == one.variable && (one.specific.isEmpty() || payment.specific == one.specific);
}

// One office may get money for several cases of a person: what was sent for one of them doesn't settle another.
bool IsForOtherCase(const SentOrder& sent, const OrderItem& item)
{
    return item.type == order::kForPerson && item.person == sent.item.person && !sent.cases.empty()
        && std::ranges::none_of(sent.cases, [&](const PaidCase& one) { return IsForCase(item.details, one); });
}

std::multimap<QString, PaidCase> ReadCases(int period) // by debt: payments to others may bear the same symbols
{
    std::multimap<QString, PaidCase> cases;
    for (QueryRows row("SELECT kds_kdoId, kds_mdkodId, kds_subId, kdsEvidCis1, kdsEvidCis2 FROM zkdSrazky WHERE kds_obdId=@period AND "
                       "kdsEvidCis1>''",
             {{"period", period}});
         row.Next();) {
        const OrderItem item{
            .type = order::kForPerson, .code = row.Int("kds_mdkodId"), .payee = row.Int("kds_subId"), .person = row.Int("kds_kdoId")};
        cases.emplace(Debt(item), PaidCase{row.Text("kdsEvidCis1"), row.Text("kdsEvidCis2")});
    }
    return cases;
}

QString SignOf(const OrderItem& item, Sign sign, bool isSent, const QString& name)
{
    switch (sign) {
    case Sign::Account: return item.details.iban.isEmpty() ? QString() : Key({item.details.iban, Symbols(item), item.details.constant});
    case Sign::DebtAndSymbols: return Key({Debt(item), Symbols(item)});
    case Sign::Debt: return Debt(item);
    case Sign::Case: // the payee's account was written over: what was sent doesn't say any more whose it was
        if (item.type != order::kForPerson || (isSent && item.payee)) return {};
        return Key({QString::number(item.person), QString::number(item.code), Symbols(item)});
    case Sign::OtherWay: // a payee that got one payment for each person gets one sum now, or the other way round
        if (!IsSum(item) && item.type != order::kForPerson) return {};
        return Key({IsSum(item) != isSent ? "sum" : "single", QString::number(item.payee), ContractsOf(item)});
    case Sign::Name: // two had one account, and one of them a new one since
        if (name.isEmpty() || !item.person) return {};
        return item.type == order::kForPerson ? Key({"case", QString::number(item.payee), name}) : Key({"pay", name});
    }
    return {};
}

}

SentOrder ReadOrder(const OrderRow& row)
{
    const auto number = [&](const char* column) { return int(row(column).ToInt()); };
    const auto text = [&](const char* column) { return row(column).ToText().trimmed(); };
    OrderItem item{.type = number("vhpTyp"),
        .code = number("vhp_mdkodId"),
        .payee = number("vhp_subId"),
        .person = number("vhp_kdoId"),
        .evidence1 = text("vhpEvidCis1"),
        .evidence2 = text("vhpEvidCis2")};
    for (const DetailText& field : DetailTexts()) item.details.*field.text = text(field.column);
    for (const DetailCheck& field : DetailChecks()) item.details.*field.isValid = row(field.column).ToBool();
    const Variant built = row("vhpSestavenoPen"); // 0: all of it was typed
    item.hellers = Hellers(built.IsNull() || built.ToDouble() < 0 ? row("vhpCastka") : built);
    return {item, text("vhpSubject"), item.hellers};
}

namespace {

const QString kKeptAccount =
    QStringLiteral("vpuUcetPrij WHERE vpu_obdId=@period AND vpuUcet1=@prefix AND vpuUcet2=@number AND vpuBanka=@bank");

std::vector<SqlParameter> AccountOf(int period, const OrderItem& item)
{
    return {{"period", period}, {"prefix", item.details.prefix}, {"number", item.details.number}, {"bank", item.details.bank}};
}

int FindFormerPayee(int period, const OrderItem& item)
{
    return int(GetDB().Value("SELECT MAX(vpu_subId) FROM " + kKeptAccount, AccountOf(period, item)).ToInt());
}

}

void KeepAccounts(int period, const std::vector<JoinedOrder>& orders)
{
    std::set<std::pair<int, QString>> kept;
    for (const JoinedOrder& order : orders) {
        const OrderItem& item = order.items.front();
        const PaymentDetails& to = item.details;
        if (item.type != order::kForPerson || !item.payee || !to.isValid || !kept.emplace(item.payee, to.iban).second) continue;
        std::vector<SqlParameter> values = AccountOf(period, item);
        values.push_back({"payee", item.payee});
        if (!GetDB().Exists(kKeptAccount + " AND vpu_subId=@payee", values))
            GetDB().Run(
                "INSERT INTO vpuUcetPrij (vpu_obdId,vpu_subId,vpuUcet1,vpuUcet2,vpuBanka) VALUES (@period,@payee,@prefix,@number,@bank)",
                values);
    }
}

std::vector<SentOrder> ReadSentOrders(const OrderSet& set, const PayeeAccounts& accounts)
{
    const std::multimap<QString, PaidCase> cases = ReadCases(set.period);
    std::vector<SentOrder> orders;
    for (QueryRows row("SELECT * FROM vhpPriBanka WHERE " + OrdersBuiltBy(set) + kSent); row.Next();) {
        SentOrder& order = orders.emplace_back(ReadOrder([&](const char* column) { return row[column]; }));
        if (order.item.type != order::kForPerson) continue;
        order.item.payee = accounts.FindPayee(order.item.details); // the row only has the person
        if (!order.item.payee) order.item.payee = FindFormerPayee(set.period, order.item);
        const auto [first, last] = cases.equal_range(Debt(order.item));
        for (const auto& [debt, one] : std::ranges::subrange(first, last))
            if (IsForCase(order.item.details, one)) order.cases.push_back(one);
    }
    return orders;
}

void TakeOff(std::vector<SentOrder> sent, const People& people, std::vector<JoinedOrder>& orders)
{
    if (sent.empty()) return;
    std::vector<JoinedOrder*> paid(sent.size()); // the order that each has paid first
    for (const Sign sign : kSigns) {
        std::unordered_map<QString, std::vector<JoinedOrder*>> places;
        for (JoinedOrder& order : orders)
            for (const OrderItem& item : order.items) {
                const QString name = sign == Sign::Name ? people.NameOf(item).remove('"') : QString();
                const QString key = SignOf(item, sign, false, name);
                if (!key.isEmpty()) places[key].push_back(&order);
            }
        for (size_t i = 0; i < sent.size(); ++i) {
            if (sent[i].left <= 0) continue;
            const QStringList names =
                sign == Sign::Name && sent[i].subject.contains(',') ? sent[i].subject.split(',') : QStringList(QString());
            for (const QString& name : names) {
                const auto found = places.find(SignOf(sent[i].item, sign, true, name));
                if (found == places.end()) continue;
                for (JoinedOrder* const order : found->second) {
                    if (IsForOtherCase(sent[i], order->items.front())) continue;
                    const qint64 taken = std::clamp<qint64>(order->hellers, 0, sent[i].left);
                    order->hellers -= taken;
                    order->wasSent = true;
                    sent[i].left -= taken;
                    if (!paid[i]) paid[i] = order;
                }
            }
        }
    }
    std::vector<JoinedOrder> overpaid;
    for (size_t i = 0; i < sent.size(); ++i) {
        if (sent[i].left <= 0) continue;
        if (paid[i])
            paid[i]->hellers -= sent[i].left;
        else
            overpaid.push_back({{sent[i].item}, -sent[i].left, true, sent[i].subject});
    }
    std::move(overpaid.begin(), overpaid.end(), std::back_inserter(orders));
}
