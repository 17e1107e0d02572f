#include "exports/posting_rules.h"
#include "core/query_rows.h"
#include <algorithm>

namespace {

constexpr int kGroup = 2, kPayee = 4; // places of conditions

constexpr char kRuleRows[] = R"(
SELECT uckId, uck_ucuId, uck_mdkodId, uck_ucpId,
  c.ucpdPlati AS listed0, c.ucpdSeznamId AS ids0, k.ucpdPlati AS listed1, k.ucpdSeznamId AS ids1, g.ucpdPlati AS listed2, g.ucpdSeznamId AS ids2,
  e.ucpdPlati AS listed3, e.ucpdSeznamId AS ids3, s.ucpdPlati AS listed4, s.ucpdSeznamId AS ids4
FROM ucKodyNauct LEFT JOIN ucPodminky ON ucpId=uck_ucpId
LEFT JOIN ucPodmDef c ON c.ucpdId=ucpHs_ucpdId LEFT JOIN ucPodmDef k ON k.ucpdId=ucpKateg_ucpdId
LEFT JOIN ucPodmDef g ON g.ucpdId=ucpSkupPrac_ucpdId LEFT JOIN ucPodmDef e ON e.ucpdId=ucpkda_ucpdId
LEFT JOIN ucPodmDef s ON s.ucpdId=ucpcisloZP_ucpdId
ORDER BY uckId)";

}

PostingRules::PostingRules()
{
    for (QueryRows row("SELECT ucaSeznam.*, " + CentreCodeSQL() + " AS centreCode FROM ucaSeznam LEFT JOIN cisStred ON hsId=ucaHS_hsId");
         row.Next();)
        accounts_[row.Int("ucaId")] = {row.Int("ucaId"), row.Text("ucaUcet"), row.Bool("ucaKlHS"), row.Bool("ucaKlZakazka"),
            row.Bool("ucaKlCisPrac"), row.Int("ucaHS_hsId"), row.Text("centreCode"), row.Text("ucaZakazka")};
    const auto account = [&](int id) {
        const auto found = accounts_.find(id);
        return found == accounts_.end() ? nullptr : &found->second;
    };
    for (QueryRows row("SELECT * FROM ucUctySeznam"); row.Next();) {
        PostingPair& pair = pairs_[row.Int("ucuId")];
        pair = {row.Int("ucuId"), {}, row.Text("ucuNazevUct"), account(row.Int("ucuUcet1_ucaId")), account(row.Int("ucuUcet2_ucaId"))};
        if (!row["ucuPomRad"].IsNull()) pair.position = row.Int("ucuPomRad");
    }
    static constexpr const char* kListed[] = {"listed0", "listed1", "listed2", "listed3", "listed4"};
    static constexpr const char* kIds[] = {"ids0", "ids1", "ids2", "ids3", "ids4"};
    for (QueryRows row(kRuleRows); row.Next();) {
        const auto pair = pairs_.find(row.Int("uck_ucuId"));
        if (pair == pairs_.end()) continue;
        Rule rule{row.Int("uckId"), &pair->second, row.Int("uck_ucpId") != 0, {}};
        for (int i = 0; i < kConditions; ++i) {
            rule.conditions[i].isListed = row.Bool(kListed[i]);
            for (const QString& id : row.Text(kIds[i]).split(',', Qt::SkipEmptyParts)) rule.conditions[i].ids.insert(id.trimmed().toInt());
        }
        rules_[row.Int("uck_mdkodId")].push_back(std::move(rule));
    }
}

const PostingRules::Rule* PostingRules::FindRule(int code, const PostedFor& item, std::initializer_list<int> counted) const
{
    const auto rules = rules_.find(code);
    if (rules == rules_.end()) return nullptr;
    const int values[] = {item.centre, item.category, item.group, item.employment, item.payee};
    const auto holds = [&](const Rule& rule) {
        return std::all_of(counted.begin(), counted.end(), [&](int place) {
            const Condition& condition = rule.conditions[place];
            return condition.ids.empty() || condition.isListed == condition.ids.contains(values[place]); // 0: lines without one
        });
    };
    const auto comesBefore = [&](const Rule& a, const Rule& b) {
        for (const int place : counted)
            if (a.conditions[place].isListed != b.conditions[place].isListed) return b.conditions[place].isListed;
        return std::pair(a.isConditional, a.id) < std::pair(b.isConditional, b.id);
    };
    const Rule* last = nullptr;
    for (const Rule& rule : rules->second)
        if (holds(rule) && (!last || comesBefore(*last, rule))) last = &rule;
    return last;
}

const PostingPair* PostingRules::FindPair(int code, const PostedFor& item) const
{
    const Rule* const rule = FindRule(code, item, {0, 1, 2, 3, 4});
    return rule && rule->pair->debit && rule->pair->credit ? rule->pair : nullptr;
}

const PostingAccount* PostingRules::FindSettledAccount(int code, const PostedFor& item) const
{
    const auto rules = rules_.find(code);
    if (rules == rules_.end()) return nullptr;
    const PostingAccount* const first = rules->second.front().pair->credit;
    const bool isOnly =
        std::all_of(rules->second.begin(), rules->second.end(), [&](const Rule& rule) { return rule.pair->credit == first; });
    if (isOnly) return first; // whatever the conditions say
    PostedFor paid = item;
    if (paid.payee == 0) paid.payee = kPayeeWithoutNumber; // somebody gets the payment
    const Rule* const rule = FindRule(code, paid, {kGroup, kPayee});
    return rule ? rule->pair->credit : nullptr;
}

const PostingAccount* PostingRules::FindAccount(const QString& number) const
{
    const auto found =
        std::find_if(accounts_.begin(), accounts_.end(), [&](const auto& account) { return account.second.number == number; });
    return found == accounts_.end() ? nullptr : &found->second;
}
