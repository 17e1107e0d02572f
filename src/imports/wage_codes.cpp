#include "imports/wage_codes.h"
#include "base/texts.h"
#include "core/query_rows.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/shared_data.h"

namespace {

constexpr int kUsable = 0, kNotInUse = 1, kNotValid = 2, kOfOtherType = 3, kSeveral = 4, kUnknown = 5;

constexpr std::pair<int, const char*> kUnusable[] = {
    {kUnknown, "kódy nenalezené v seznamu mzdových položek"},
    {kSeveral, "duplicitní kódy"},
    {kOfOtherType, "kódy jiného typu"},
    {kNotValid, "kódy neplatné pro importované období"},
    {kNotInUse, "nepovolené kódy"},
};

struct TKodyR { // what became of one value
    int mdkodId = -1; // -1: its rows are left out
    int state = kUsable;
    int rows = 0;
};

struct KnownCode {
    int mdkodId = 0, type = 0;
    bool isInUse = false, isValid = false; // at this company; in the imported month
    bool IsUsable() const { return isInUse && isValid; }
};

// By the number that sources write, or by its own; those in use first.
std::multimap<int, KnownCode> ReadCodes(bool byId, int period)
{
    std::multimap<int, KnownCode> codes;
    QueryRows row("SELECT mdkodId, mdkodKod, mdkodTyp, mdkodPlati, dbo.acfPlati4Obdobi(mdkodPlatnostOd, mdkodPlatnostDo, @period) AS Plati "
                  "FROM mdkodZVP WHERE mdkodKl_Zobraz=1 AND mdkodKl_Ucto=0 ORDER BY ISNULL(mdkodPlati,0) DESC, mdkodId",
        {{"period", period}});
    qint64 number = 0;
    while (row.Next())
        if (row[byId ? "mdkodId" : "mdkodKod"].ReadInt(number))
            codes.emplace(int(number), KnownCode{row.Int("mdkodId"), row.Int("mdkodTyp"), row.Bool("mdkodPlati"), row.Bool("Plati")});
    return codes;
}

// Two customers' attendance systems have numbers of their own for codes that only they use.
int CodeOfCustomer(int value)
{
    constexpr int kClocked = 10, kBanked = 999;
    const payroll::CustomerRules& customer = ShdGlob().Customer();
    if (customer.importsClockedHours && value == kClocked) return payroll::codes::kClockedHours;
    if (customer.importsBankedHours && value == kBanked) return payroll::codes::kBankedHours;
    return 0;
}

TKodyR Resolve(int value, int type, const std::multimap<int, KnownCode>& codes)
{
    if (const int own = CodeOfCustomer(value); own > 0) return {.mdkodId = own};
    const auto [first, last] = codes.equal_range(value);
    if (first == last) return {.state = kUnknown};
    TKodyR resolved;
    int usable = 0;
    for (auto code = first; code != last; ++code)
        if (code->second.type == type && code->second.IsUsable() && ++usable == 1) resolved.mdkodId = code->second.mdkodId;
    if (usable == 1) return resolved;
    const KnownCode& known = first->second;
    return {.state = usable > 1 ? kSeveral : known.type != type ? kOfOtherType : known.isInUse ? kNotValid : kNotInUse};
}

bool AreUsable(const std::map<int, TKodyR>& values, ImportProtocol& protocol) // and tells which aren't
{
    bool areUsable = true;
    for (const auto& [state, text] : kUnusable) {
        QStringList found;
        for (const auto& [value, code] : values)
            if (code.state == state) found.append(FillText("%d(%dx)", {value, code.rows}));
        if (found.isEmpty()) continue;
        found.sort();
        areUsable = false;
        protocol.Add(FillText("%s %s (%s). %s.",
            {QStringLiteral("Vstupní soubor obsahuje"), QString::fromUtf8(text), found.join(','),
                QStringLiteral("Tyto kódy budou ignorovány")}));
    }
    return areUsable;
}

// Both at once can't be told apart afterwards.
HourCodes FindHourCodes(const std::map<int, TKodyR>& values, bool& areUsable, ImportProtocol& protocol)
{
    namespace codes = payroll::codes;
    const payroll::CustomerRules& customer = ShdGlob().Customer();
    if (!customer.importsClockedHours && !customer.importsHoursOfOthers) return {};
    const int first = customer.importsClockedHours ? codes::kClockedHours : codes::kBasicWage;
    const int second = customer.importsClockedHours ? codes::kOtherWork : codes::kHourlyWageOfOthers;
    const auto valueOf = [&](int code) {
        const auto found = std::ranges::find_if(values, [&](const auto& one) { return one.second.mdkodId == code; });
        return found == values.end() ? 0 : found->first;
    };
    const HourCodes found{valueOf(first) != 0, valueOf(second) != 0};
    if (!found.first || !found.second) return found;
    areUsable = false;
    protocol.Add(FillText("Kódy pro přepočet hodin (%d, %d) nesmí být společně v jedné dávce", {valueOf(first), valueOf(second)}));
    return {};
}

}

QString WhyNotImported(int mdkodId, int period)
{
    const auto codes = ReadCodes(true, period);
    const auto code = codes.find(mdkodId);
    if (code == codes.end()) return QStringLiteral("Vyberte kód pro import dat");
    if (!code->second.isValid) return QStringLiteral("Vybraný kód je pro importované období neplatný");
    return code->second.isInUse ? QString() : QStringLiteral("Vybraný kód není povolený");
}

HourCodes CheckWageCodes(const ImportSchema& schema, int period, StagedRows& staged, ImportProtocol& protocol)
{
    // What a user or a procedure chose for a row is the code itself, whatever number the company gave it.
    const bool areIds = schema.wageCode > 0 || schema.format == ImportFormat::Procedure || schema.HasCodeColumns();
    const auto codes = ReadCodes(areIds, period);
    const int field = schema.FindOwn("_mdkodId"), hours = schema.Find("mdaHod");
    std::map<int, TKodyR> values;
    for (ImportRow& row : staged.rows) {
        const int value = int(row.Get(field).ToInt());
        const auto [known, isNew] = values.try_emplace(value);
        if (isNew) known->second = Resolve(value, schema.Type().wageCodes, codes);
        ++known->second.rows;
        row.Set(field, known->second.mdkodId);
        if (CodeOfCustomer(value) == payroll::codes::kBankedHours && !row.Get(hours).IsNull()) row.Set(hours, -row.Get(hours).ToDouble());
    }
    bool areUsable = AreUsable(values, protocol);
    const HourCodes hourCodes = FindHourCodes(values, areUsable, protocol);
    if (areUsable) protocol.Add(QStringLiteral("Kódy OK"));
    return hourCodes;
}
