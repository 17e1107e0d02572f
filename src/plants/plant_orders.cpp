#include "plants/plant_orders.h"
#include "core/query_rows.h"
#include "exports/amounts.h"
#include "exports/people.h"
#include "exports/sent_orders.h"
#include <map>
#include <set>

namespace {

constexpr int kFirstListed = 130; // from here on people behind a sum, who have no account of their own

constexpr char kOfPlant[] = "GvhpPriBanka WHERE vhp_gzzId=@plant AND vhp_obdId=@period AND ISNULL(vhpZaloha,0)=@advances";

// Rows of orders by the names of their columns
class OrderCells {
public:
    explicit OrderCells(PlantRows& orders)
        : orders_(orders)
    {
        for (int place = 0; place < int(orders.columns.size()); ++place) places_[orders.columns[size_t(place)].name.toLower()] = place;
    }
    Variant& At(int row, const char* column)
    {
        return orders_.cells[size_t(row) * orders_.columns.size() + size_t(places_.at(QString(column).toLower()))];
    }

private:
    PlantRows& orders_;
    std::map<QString, int> places_;
};

// Payees have no keys that hold here and there, but what names them stays.
class PayeeNames {
public:
    void Complete(OrderItem& item, const QString& companyNumber, const QString& subject)
    {
        const PaymentDetails& details = item.details;
        const QString name = !companyNumber.isEmpty() ? companyNumber
            : item.type == order::kForPerson          ? details.bank + '/' + details.prefix + '/' + details.number
            : item.person                             ? QString()
                                                      : subject;
        item.payee = name.isEmpty() ? 0 : ids_.try_emplace(name, int(ids_.size()) + 1).first->second;
    }

private:
    std::map<QString, int> ids_;
};

// Everybody who is paid with it, so that he is found when he is paid alone.
JoinedOrder MakeOrder(const OrderItem& item, const QString& subject, qint64 hellers)
{
    JoinedOrder order{.items = {}, .hellers = hellers, .subject = subject};
    for (const QString& name : subject.split(',')) {
        order.items.push_back(item);
        order.items.back().name = name;
    }
    return order;
}

void Wait(OrderCells& cells, int row) { cells.At(row, "vhpKPrenosu") = false; }

void FitIn(OrderCells& cells, int rows)
{
    std::set<QString> banks;
    for (QueryRows bank("SELECT banKod FROM cisBanka"); bank.Next();) banks.insert(bank.Text("banKod"));
    std::map<QString, Variant> payees;
    for (QueryRows payee("SELECT subICO, MIN(subId) AS subId FROM cisSubject WHERE subICO>'' GROUP BY subICO"); payee.Next();)
        payees[payee.Text("subICO")] = payee["subId"];
    for (int row = 0; row < rows; ++row) {
        const bool hasAccount = cells.At(row, "vhpTyp").ToInt() < kFirstListed;
        const QString number = cells.At(row, "vhpSubjKod").ToText().trimmed();
        const auto payee = payees.find(number);
        cells.At(row, "vhp_subId") = payee == payees.end() ? Variant() : payee->second;
        if (hasAccount && !banks.contains(cells.At(row, "vhpBanka").ToText().trimmed())) Wait(cells, row);
        if (hasAccount && !number.isEmpty() && payee == payees.end()) Wait(cells, row);
        for (const char* const mark : {"vhpKOdeslani", "vhpOdeslano"}) cells.At(row, mark) = false;
        for (const char* const day : {"vhpDtOdeslani", "vhpDtSplat"}) cells.At(row, day) = {};
    }
}

// What nobody is owed any more waits as a negative amount.
void AddOverpaid(PlantRows& orders, const JoinedOrder& overpaid, const PlantMonth& month)
{
    const int row = orders.Count();
    orders.cells.resize(orders.cells.size() + orders.columns.size());
    OrderCells cells(orders);
    const OrderItem& item = overpaid.items.front();
    cells.At(row, "vhp_obdId") = month.period;
    cells.At(row, "vhpZaloha") = month.advances;
    cells.At(row, "vhpTyp") = item.type;
    cells.At(row, "vhp_mdkodId") = item.code;
    if (item.person) cells.At(row, "vhp_kdoId") = item.person;
    cells.At(row, "vhpSubject") = overpaid.subject;
    cells.At(row, "vhpCastka") = ToCrowns(overpaid.hellers);
    for (const DetailText& field : DetailTexts()) cells.At(row, field.column) = item.details.*field.text;
    for (const DetailCheck& field : DetailChecks()) cells.At(row, field.column) = item.details.*field.isValid;
    Wait(cells, row);
}

void TakeOffSent(PlantRows& orders, const PlantMonth& month, const std::vector<SqlParameter>& plant)
{
    PayeeNames payees;
    std::vector<SentOrder> sent;
    for (QueryRows row("SELECT * FROM " + QString(kOfPlant) + " AND vhpOdeslano=1 AND vhpTyp<130 ORDER BY vhpId", plant); row.Next();) {
        SentOrder& order = sent.emplace_back(ReadOrder([&](const char* column) { return row[column]; }));
        payees.Complete(order.item, row.Text("vhpSubjKod"), order.subject);
    }
    if (sent.empty()) return;

    OrderCells cells(orders);
    const int count = orders.Count();
    std::vector<JoinedOrder> owed;
    std::vector<int> places; // of their rows
    for (int row = 0; row < count; ++row) {
        if (cells.At(row, "vhpTyp").ToInt() >= kFirstListed) continue;
        SentOrder order = ReadOrder([&](const char* column) { return cells.At(row, column); });
        payees.Complete(order.item, cells.At(row, "vhpSubjKod").ToText().trimmed(), order.subject);
        owed.push_back(MakeOrder(order.item, order.subject, Hellers(cells.At(row, "vhpCastka"))));
        places.push_back(row);
    }
    TakeOff(std::move(sent), People(month.period), owed);

    std::vector<bool> isPaid(size_t(count), false);
    for (size_t i = 0; i < places.size(); ++i) {
        const qint64 rest = owed[i].hellers;
        isPaid[size_t(places[i])] = owed[i].wasSent && rest == 0;
        cells.At(places[i], "vhpCastka") = ToCrowns(rest);
        if (rest <= 0) Wait(cells, places[i]);
        cells.At(places[i], "vhpKOdeslani") = cells.At(places[i], "vhpKPrenosu"); // whoever marked all would pay what was sent again
    }
    std::vector<Variant> left;
    const auto width = std::ptrdiff_t(orders.columns.size());
    for (int row = 0; row < count; ++row)
        if (!isPaid[size_t(row)]) {
            const auto first = orders.cells.begin() + row * width;
            std::move(first, first + width, std::back_inserter(left));
        }
    orders.cells = std::move(left);
    for (size_t i = places.size(); i < owed.size(); ++i) AddOverpaid(orders, owed[i], month);
}

}

QStringList FindUnknownBanks(const PlantRows& orders)
{
    std::set<QString> banks;
    const int type = orders.Place("vhpTyp"), bank = orders.Place("vhpBanka"), width = int(orders.columns.size());
    for (int row = 0; row < orders.Count(); ++row)
        if (orders.cells[size_t(row * width + type)].ToInt() < kFirstListed)
            banks.insert(orders.cells[size_t(row * width + bank)].ToText().trimmed());
    for (QueryRows known("SELECT banKod FROM cisBanka"); known.Next();) banks.erase(known.Text("banKod"));
    banks.erase(QString());
    return {banks.begin(), banks.end()};
}

void ReplaceOrders(PlantRows& orders, const PlantMonth& month)
{
    const std::vector<SqlParameter> plant{{"plant", month.plant}, {"period", month.period}, {"advances", int(month.advances)}};
    const QString ofPlant = kOfPlant;
    GetDB().Run("DELETE FROM " + ofPlant + " AND ISNULL(vhpOdeslano,0)=0", plant);
    GetDB().Run("UPDATE GvhpPriBanka SET vhpKOdeslani=0 WHERE vhpKOdeslani=1 AND " + ofPlant.section(" WHERE ", 1), plant);
    {
        OrderCells cells(orders);
        FitIn(cells, orders.Count());
    }
    TakeOffSent(orders, month, plant);
    OrderCells cells(orders); // the next time only that much is taken off
    for (int row = 0; row < orders.Count(); ++row) cells.At(row, "vhpSestavenoPen") = cells.At(row, "vhpCastka");
}
