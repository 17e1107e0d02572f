#include "exports/people.h"
#include "core/query_rows.h"

namespace {

QString WithNumber(const QString& name, const QString& number) { return number.isEmpty() ? name : name + " (" + number + ")"; }

}

People::People(int period)
{
    const bool isCurrent = GetDB().Exists("cisObdobi WHERE obdAktualni=1 AND obdId=@period", {{"period", period}});
    QueryRows row(QStringLiteral("SELECT kdoId, kdoInternalName, kdoOsCis, kdoRodCislo FROM ")
            + (isCurrent ? "kdOsoba" : "zkdOsoba WHERE kdo_obdId=@period"),
        {{"period", period}});
    while (row.Next())
        persons_[row.Int("kdoId")] = {
            WithNumber(row.Text("kdoInternalName"), row.Text("kdoOsCis")), row.Text("kdoOsCis"), row.Text("kdoRodCislo")};
    for (QueryRows payee("SELECT subId, subNazev, subPojKod FROM cisSubject WHERE sub_tsId IN (10,20,120)"); payee.Next();) {
        const QString code = payee.Text("subPojKod");
        payees_[payee.Int("subId")] = WithNumber(payee.Text("subNazev"), code == QLatin1StringView("0") ? QString() : code);
    }
}

const People::Person& People::Find(int person) const
{
    static const Person nobody;
    const auto found = persons_.find(person);
    return found == persons_.end() ? nobody : found->second;
}

QString People::NameOf(const OrderItem& item) const
{
    if (!item.name.isEmpty()) return item.name;
    if (item.person) return Find(item.person).name;
    const auto payee = payees_.find(item.payee);
    return payee == payees_.end() ? QString() : payee->second;
}
