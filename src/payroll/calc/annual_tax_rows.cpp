// The rows of the annual tax settlement: made from the year's wage sheets, and changed together.
#include "data/transaction.h"
#include "payroll/calc/annual_tax.h"
#include "payroll/calc/rounding.h"
#include "payroll/calc/row_writer.h"
#include <unordered_set>

namespace payroll {

namespace {
constexpr int kJanuary = 1, kDecember = 12;
using YearRows = Table<AnnualTaxRow, &AnnualTaxRow::rda_kdoId>;

// What an entered row brings into the settlement. The own year's row has them all, too.
using Amount = double AnnualTaxRow::*;
constexpr Amount kCounted[] = {&AnnualTaxRow::rdaPrijCelk, &AnnualTaxRow::rdaOdpPoj, &AnnualTaxRow::rdaOdpDary, &AnnualTaxRow::rdaOdpUrok,
    &AnnualTaxRow::rdaOdpPPS, &AnnualTaxRow::rdaOdpDPS, &AnnualTaxRow::rdaOdpPenze, &AnnualTaxRow::rdaOdpZivot, &AnnualTaxRow::rdaOdpDIP,
    &AnnualTaxRow::rdaOdpPDP, &AnnualTaxRow::rdaDanSnizManz, &AnnualTaxRow::rdaDanSnizInvC, &AnnualTaxRow::rdaDanSnizInvP,
    &AnnualTaxRow::rdaDanSnizInvT, &AnnualTaxRow::rdaDanSnizExekuce, &AnnualTaxRow::rdaDanZal, &AnnualTaxRow::rdaBonusVyplac};

void Count(AnnualTaxRow& settlement, const AnnualTaxRow& row, int sign)
{
    for (const Amount amount : kCounted) settlement.*amount = ZaokrouhliNa(-2, settlement.*amount + sign * row.*amount);
}

bool HasAmounts(const AnnualTaxRow& row)
{
    return row.rdaDanZvyhod != 0 || std::ranges::any_of(kCounted, [&](Amount amount) { return row.*amount != 0; });
}

// --- the year's wage sheets --------------------------------------------------------------------------------------------

struct YearsSum {
    const char *column, *sheetColumns; // joined by "+"
};
constexpr YearsSum kAdvanceTax[] = {{"rdaPrijCelk", "vkdPrijDanTab+vkdPrijDanZal+vkdPripDan"}, {"rdaOdpPoj", "vkdOdpPoj+vkdPripPojDan"},
    {"rdaDanZal", "vkdDanTab+vkdDanZal+vkdDanSolid+vkdDanSleva+vkdDanSlevaDeti"}, // reliefs are negative there
    {"rdaDanZvyhod", "vkdDanZvyhod"}, {"rdaBonusVyplac", "vkdDanBonus"}, {"rdaDanSnizZakl", "vkdDanSnizZakl"},
    {"rdaDanSnizInvC", "vkdDanSnizInvC"}, {"rdaDanSnizInvP", "vkdDanSnizInvP"}, {"rdaDanSnizInvT", "vkdDanSnizInvT"}};
constexpr YearsSum kWithheldTax[] = {{"rdaPrijCelk", "vkdPrijDanSraz"}, {"rdaOdpPoj", "vkdOdpPojSr"}, {"rdaDanZal", "vkdDanSraz"}};

// Only the last sheet of an employment knows its end.
constexpr char kLastEnd[] = "ISNULL(MAX(CASE WHEN vkd_obdId=@december THEN ISNULL(vkdDatKonPV,@lastDay) ELSE vkdDatKonPV END),@lastDay)";

QString SumsAsRows(std::span<const YearsSum> sums, const QString& persons)
{
    QStringList cells;
    for (const Column<AnnualTaxRow>& column : RowInfo<AnnualTaxRow>::columns) {
        const std::string_view name = column.name;
        const auto sum = std::ranges::find_if(sums, [&](const YearsSum& one) { return name == one.column; });
        const QString value = sum != sums.end() ? "SUM(ISNULL(" + QString(sum->sheetColumns).replace("+", ",0)+ISNULL(") + ",0))"
            : name == "rda_kdoId"               ? QStringLiteral("vkd_kdoId")
            : name == "rdaZamestnanOd"          ? QStringLiteral("MIN(vkdDatVZPV)")
            : name == "rdaZamestnanDo"          ? QString::fromLatin1(kLastEnd)
                                                : QStringLiteral("NULL");
        cells.append(value + " AS " + QLatin1StringView(column.name));
    }
    return "SELECT " + cells.join(',') + " FROM vkdMzdList WHERE vkd_obdId BETWEEN @january AND @december AND " + persons
        + " GROUP BY vkd_kdoId ORDER BY vkd_kdoId";
}

QString SheetsOf(const AnnualTaxPersons& persons)
{
    const QString visible = "vkd_kdoId IN (SELECT kdoId FROM kdOsoba WHERE 1=1" + persons.visible + ") AND vkd_kdoId IN (";
    return visible
        + (persons.chosen.empty() ? QStringLiteral("SELECT vkd_kdoId FROM vkdMzdList WHERE vkd_obdId=@december AND vkdVztahPPD IN (1,4)")
                                  : JoinIds(persons.chosen))
        + ')';
}

constexpr char kOfAdvances[] = "Zálohová daň", kOfWithheld[] = "Srážková daň"; // rdaPopis

YearRows ReadYear(Database& database, int year, std::span<const YearsSum> sums, const char* name, const AnnualTaxPersons& persons)
{
    const QDate firstDay(year, kJanuary, 1), lastDay(year, kDecember, 31);
    std::vector<SqlParameter> parameters = {{"january", year * 100 + kJanuary}, {"december", year * 100 + kDecember}, {"lastDay", lastDay}};
    std::vector<AnnualTaxRow> rows = RowsOf<AnnualTaxRow>(database.Execute(SumsAsRows(sums, SheetsOf(persons)), parameters));
    for (AnnualTaxRow& row : rows) {
        row.rda_rokId = year;
        row.rdaTyp = kOwnYear;
        row.rdaPopis = QString::fromUtf8(name);
        row.rdaZamestnanOd = std::max(row.rdaZamestnanOd, firstDay);
        row.rdaZamestnanDo = std::min(row.rdaZamestnanDo, lastDay);
        row.rdaKlZapocteno = true;
        row.rdaBonusVyplac = 0 - row.rdaBonusVyplac;
        for (const Amount amount : kCounted) row.*amount = ZaokrouhliNa(-2, row.*amount);
    }
    return YearRows(std::move(rows));
}

// --- settlements -------------------------------------------------------------------------------------------------------

std::vector<AnnualTaxRow> ReadRows(Database& database, const QString& condition, const std::vector<SqlParameter>& parameters)
{
    return RowsOf<AnnualTaxRow>(
        database.Execute("SELECT " + ColumnList<AnnualTaxRow>() + " FROM rdaRokVyrDan WHERE " + condition, parameters));
}

std::unordered_set<int> ReadSettled(Database& database, int year)
{
    const SqlResult found =
        database.Execute("SELECT rda_kdoId FROM rdaRokVyrDan WHERE rda_rokId=@year AND rdaTyp=0 AND rdaKlVyrov=1", {{"year", year}});
    std::unordered_set<int> persons;
    for (int i = 0; i < found.sets.at(0).Rows(); ++i) persons.insert(int(found.sets[0].At(i, 0).ToInt()));
    return persons;
}

std::unordered_map<int, double> ReadChildBenefits(Database& database, int year)
{
    const SqlResult found =
        database.Execute("SELECT rdz_kdoId,SUM(rdzNarokCelk) FROM rdzDanZvyhod WHERE rdz_rokId=@year GROUP BY rdz_kdoId", {{"year", year}});
    std::unordered_map<int, double> benefits;
    for (int i = 0; i < found.sets.at(0).Rows(); ++i) benefits[int(found.sets[0].At(i, 0).ToInt())] = found.sets[0].At(i, 1).ToDouble();
    return benefits;
}

// Deletes the persons' rows but those entered.
void DeleteMadeRows(Database& database, int year, const std::vector<Variant>& persons)
{
    database.Execute("CREATE TABLE #assembled (person int NOT NULL PRIMARY KEY)");
    database.InsertRows("#assembled", {"person"}, persons);
    database.Execute(
        "DELETE FROM rdaRokVyrDan WHERE rda_rokId=@year AND rdaTyp<>2 AND rda_kdoId IN (SELECT person FROM #assembled)", {{"year", year}});
    database.Execute("UPDATE rdaRokVyrDan SET rdaKlZapocteno=1 WHERE rda_rokId=@year AND rdaTyp=2 AND rda_kdoId IN (SELECT person FROM "
                     "#assembled)",
        {{"year", year}});
    database.Execute("DROP TABLE #assembled");
}

void Insert(Database& database, const std::vector<AnnualTaxRow>& rows)
{
    Block<AnnualTaxRow> block([](const Column<AnnualTaxRow>& column) { return column.source != ColumnSource::Identity; });
    for (const AnnualTaxRow& row : rows) block.Add(row);
    if (!rows.empty()) database.InsertRows(RowInfo<AnnualTaxRow>::table, block.names, block.cells);
}

void Update(Database& database, const YearRows& rows, const YearRows& loaded)
{
    RunLog log;
    Writer(database, 0, log).Update(rows, loaded, {"rdaId"});
}

// The settlement with all that was typed and certified, also what the limits took off. Whatever was typed there since holds as it is.
AnnualTaxRow WholeOf(const AnnualTaxRow& settlement, std::span<const AnnualTaxRow> ofPerson, const AnnualTaxLimits& limits)
{
    const auto kept = std::ranges::find(ofPerson, int(kWhole), &AnnualTaxRow::rdaTyp);
    if (kept == ofPerson.end()) return settlement;
    AnnualTaxRow whole = settlement, cut = *kept;
    CutToLimits(cut, limits);
    for (const Amount amount : kTypedAmounts)
        if (settlement.*amount == cut.*amount) whole.*amount = (*kept).*amount;
    return whole;
}

// Cuts a whole settlement and computes it. What was more than allowed is kept in a row of its own, to return with the room for it.
void Settle(AnnualTaxRow& settlement, std::vector<AnnualTaxRow>& kept, const AnnualTaxLimits& limits)
{
    for (const Amount amount : kTypedAmounts) settlement.*amount = std::max(settlement.*amount, 0.0);
    AnnualTaxRow whole = settlement;
    CutToLimits(settlement, limits);
    StoreAnnualTax(settlement, limits);
    if (std::ranges::none_of(kTypedAmounts, [&](Amount amount) { return settlement.*amount != whole.*amount; })) return;
    whole.rdaTyp = kWhole;
    whole.rdaKlVypoc = false; // nobody is paid by it
    StoreAnnualTax(whole, limits);
    kept.push_back(whole);
}

// The whole settlement. `before`: the person's rows as they were, the settlement among them when there was one.
AnnualTaxRow SettlementOf(const AnnualTaxRow& own, std::span<const AnnualTaxRow> before, bool hasChildRows, const AnnualTaxLimits& limits)
{
    AnnualTaxRow settlement = own, brought; // by the rows that were counted in
    settlement.rdaTyp = kSettlement;
    settlement.rdaPopis.clear();
    settlement.rdaKlZapocteno = false;
    for (const AnnualTaxRow& row : before) {
        if (row.rdaTyp == kEntered) Count(settlement, row, 1);
        if (row.rdaTyp == kEntered && row.rdaKlZapocteno) Count(brought, row, 1);
        if (row.rdaTyp != kOwnYear || row.rdaPopis != QString::fromUtf8(kOfAdvances)) continue;
        Count(brought, row, 1);
        brought.rdaDanSnizZakl = row.rdaDanSnizZakl;
        brought.rdaDanZvyhod = row.rdaDanZvyhod;
    }
    const auto found = std::ranges::find(before, int(kSettlement), &AnnualTaxRow::rdaTyp);
    if (found == before.end()) return settlement;
    const AnnualTaxRow former = WholeOf(*found, before, limits);
    for (const Amount amount : kTypedAmounts) settlement.*amount = ZaokrouhliNa(-2, settlement.*amount + former.*amount - brought.*amount);
    if (!hasChildRows) settlement.rdaDanZvyhod = std::max(0.0, settlement.rdaDanZvyhod + former.rdaDanZvyhod - brought.rdaDanZvyhod);
    settlement.rdaKlVypoc = former.rdaKlVypoc;
    return settlement;
}

// A row in the settlement was `before` and is `after`. Refused when the sum is more than the law knows; less than nothing isn't kept.
void ChangeRow(AnnualTaxRow& settlement, const AnnualTaxRow& before, const AnnualTaxRow& after, const AnnualTaxLimits& limits)
{
    Count(settlement, before, -1);
    Count(settlement, after, 1);
    const QString reason = WhyNotSum(settlement, before, after, limits);
    if (!reason.isEmpty() && HasAmounts(after)) throw Error(reason);
    for (const Amount amount : kCounted)
        if (after.*amount < before.*amount) settlement.*amount = std::max(settlement.*amount, 0.0);
}

std::vector<AnnualTaxRow> ReadSettlement(Database& database, const AnnualTaxRow& of) // with what is kept beside it
{
    return ReadRows(
        database, "rda_rokId=@year AND rda_kdoId=@person AND rdaTyp IN (-1,0)", {{"year", of.rda_rokId}, {"person", of.rda_kdoId}});
}

// The person's settlement changes by `change`, with all that follows from it. What was paid stays as it was paid.
void ChangeSettlement(
    Database& database, const AnnualTaxLimits& limits, const AnnualTaxRow& of, const std::function<void(AnnualTaxRow&)>& change)
{
    const std::vector<AnnualTaxRow> before = ReadSettlement(database, of);
    const YearRows loaded(before);
    YearRows rows = loaded;
    std::vector<AnnualTaxRow> kept;
    for (AnnualTaxRow& settlement : rows.All()) {
        if (settlement.rdaTyp != kSettlement) continue;
        if (settlement.rdaKlVyrov)
            throw Error(QStringLiteral("Daň za rok %1 je už vyrovnána, její podklady nelze měnit.").arg(of.rda_rokId));
        settlement = WholeOf(settlement, before, limits);
        change(settlement);
        Settle(settlement, kept, limits);
    }
    Update(database, rows, loaded);
    database.Execute("DELETE FROM rdaRokVyrDan WHERE rda_rokId=@year AND rda_kdoId=@person AND rdaTyp=-1",
        {{"year", of.rda_rokId}, {"person", of.rda_kdoId}});
    Insert(database, kept);
}
}

bool AssembleAnnualTax(Database& database, const AnnualTaxLimits& limits, const AnnualTaxPersons& persons, RunObserver& observer)
{
    const int year = limits.year;
    YearRows advances = ReadYear(database, year, kAdvanceTax, kOfAdvances, persons);
    const YearRows withheld = ReadYear(database, year, kWithheldTax, kOfWithheld, persons);
    observer.NastavPrubeh(0, int(advances.All().size()), {});

    Transaction transaction(database);
    const std::unordered_set<int> settled = ReadSettled(database, year);
    const std::unordered_map<int, double> childBenefits = ReadChildBenefits(database, year);
    const YearRows before(ReadRows(database, "rda_rokId=@year", {{"year", year}}));
    std::vector<AnnualTaxRow> made;
    std::vector<Variant> assembled;
    for (int done = 0; AnnualTaxRow & own : advances.All()) {
        observer.NastavPrubeh(++done, 0, {});
        if (observer.Interrupted()) return false;
        if (settled.contains(own.rda_kdoId)) continue;
        assembled.push_back(own.rda_kdoId);
        if (const AnnualTaxRow* const final = withheld.Find(own.rda_kdoId); final && HasAmounts(*final)) made.push_back(*final);
        const bool hasAdvances = HasAmounts(own);
        const std::span<const AnnualTaxRow> ofPerson = before.Of(own.rda_kdoId);
        const bool hasSettlement = std::ranges::find(ofPerson, int(kSettlement), &AnnualTaxRow::rdaTyp) != ofPerson.end();
        if (!hasAdvances && !hasSettlement && persons.chosen.empty()) continue;
        if (own.rdaDanSnizZakl > 0) own.rdaDanSnizZakl = limits.basicRelief; // one month is enough for the whole year
        if (const auto children = childBenefits.find(own.rda_kdoId); children != childBenefits.end()) own.rdaDanZvyhod = children->second;
        if (hasAdvances) made.push_back(own);
        AnnualTaxRow settlement = SettlementOf(own, ofPerson, childBenefits.contains(own.rda_kdoId), limits);
        Settle(settlement, made, limits);
        made.push_back(settlement);
    }
    DeleteMadeRows(database, year, assembled);
    Insert(database, made);
    transaction.Commit();
    return true;
}

void MarkAllForSettlement(Database& database, const AnnualTaxLimits& limits, const AnnualTaxPersons& persons)
{
    Transaction transaction(database);
    const YearRows loaded(ReadRows(database,
        "rda_rokId=@year AND rdaTyp=0 AND ISNULL(rdaKlVyrov,0)=0 AND ISNULL(rdaKlVypoc,0)=0 AND rdaDanSnizZakl>0 AND rda_kdoId IN (SELECT "
        "kdoId FROM kdOsoba WHERE 1=1"
            + persons.visible + ')' + (persons.chosen.empty() ? QString() : " AND rda_kdoId IN (" + JoinIds(persons.chosen) + ')'),
        {{"year", limits.year}}));
    YearRows rows = loaded;
    for (AnnualTaxRow& row : rows.All()) {
        if (limits.bulkIncome > 0 && row.rdaPrijCelk >= limits.bulkIncome) continue;
        row.rdaKlVypoc = true;
        StoreAnnualTax(row, limits);
    }
    Update(database, rows, loaded);
    transaction.Commit();
}

void CountIntoSettlement(Database& database, const AnnualTaxLimits& limits, int rdaId)
{
    const std::vector<AnnualTaxRow> found = ReadRows(database, "rdaId=@id AND rdaTyp>0", {{"id", rdaId}});
    if (found.empty()) return;
    const AnnualTaxRow& row = found.front();
    if (row.rdaTyp == kEntered) {
        ChangeSettlement(database, limits, row, [&](AnnualTaxRow& settlement) {
            row.rdaKlZapocteno ? ChangeRow(settlement, row, {}, limits) : ChangeRow(settlement, {}, row, limits);
        });
        database.Execute(
            "UPDATE rdaRokVyrDan SET rdaKlZapocteno=@counted WHERE rdaId=@id", {{"counted", !row.rdaKlZapocteno}, {"id", rdaId}});
        return;
    }
    // Income with a final tax is never settled: the way back leads to the advances, whichever of the employer's rows was chosen.
    const std::vector<SqlParameter> ofPerson = {{"year", row.rda_rokId}, {"person", row.rda_kdoId}};
    std::vector<SqlParameter> advances = ofPerson;
    advances.push_back({"advances", QString::fromUtf8(kOfAdvances)});
    std::vector<AnnualTaxRow> own =
        ReadRows(database, "rda_rokId=@year AND rda_kdoId=@person AND rdaTyp=1 AND rdaPopis=@advances", advances);
    own.resize(1);
    ChangeSettlement(database, limits, row, [&](AnnualTaxRow& settlement) {
        for (const Amount amount : kCounted) settlement.*amount = own.front().*amount;
    });
    database.Execute("UPDATE rdaRokVyrDan SET rdaKlZapocteno=CASE WHEN rdaTyp=1 THEN 1 ELSE 0 END WHERE rda_rokId=@year AND "
                     "rda_kdoId=@person AND rdaTyp>0",
        ofPerson);
}

void FollowEnteredRow(Database& database, const AnnualTaxLimits& limits, const AnnualTaxRow& before, const AnnualTaxRow& after)
{
    const auto change = [&](AnnualTaxRow& settlement) { ChangeRow(settlement, before, after, limits); };
    if (before.rdaKlZapocteno) return ChangeSettlement(database, limits, before, change);
    const std::vector<AnnualTaxRow> ofPerson = ReadSettlement(database, after);
    const auto found = std::ranges::find(ofPerson, int(kSettlement), &AnnualTaxRow::rdaTyp);
    AnnualTaxRow settlement = found == ofPerson.end() ? AnnualTaxRow() : WholeOf(*found, ofPerson, limits); // there may be none yet
    if (settlement.rdaKlVyrov) return;
    Count(settlement, before, 1); // only to see if it could take the row
    change(settlement);
}

void AssembleChildBenefits(Database& database, const AnnualTaxLimits& limits, int kdoId)
{
    Transaction transaction(database);
    const int year = limits.year;
    const SqlResult found =
        database.Execute("SELECT vzd_kddId,vzdPoradi,vzdInvalida,vzdPen FROM vzdDetiZvyhod WHERE vzd_kdoId=@person AND vzd_obdId BETWEEN "
                         "@january AND @december ORDER BY vzd_kddId",
            {{"person", kdoId}, {"january", year * 100 + kJanuary}, {"december", year * 100 + kDecember}});
    constexpr struct {
        int ChildYear::*months;
        int ChildYear::*withCard;
    } kOrders[] = {{&ChildYear::rdzPocMesPor1, &ChildYear::rdzPocMesInv1}, {&ChildYear::rdzPocMesPor2, &ChildYear::rdzPocMesInv2},
        {&ChildYear::rdzPocMesPor3, &ChildYear::rdzPocMesInv3}};
    std::vector<ChildYear> children;
    for (int i = 0; i < found.sets.at(0).Rows(); ++i) {
        const auto cell = [&](int column) { return found.sets[0].At(i, column); };
        const int kddId = int(cell(0).ToInt()), order = std::clamp(int(cell(1).ToInt()), 1, int(std::size(kOrders)));
        if (children.empty() || children.back().rdz_kddId != kddId)
            children.push_back({.rdz_rokId = year, .rdz_kdoId = kdoId, .rdz_kddId = kddId, .rdzTyp = kBuiltChild});
        ChildYear& child = children.back();
        ++(child.*kOrders[order - 1].months);
        if (cell(2).ToBool()) ++(child.*kOrders[order - 1].withCard);
        child.rdzUplatneno += cell(3).ToDouble();
    }
    database.Execute("DELETE FROM rdzDanZvyhod WHERE rdz_rokId=@year AND rdz_kdoId=@person AND (rdzTyp=1 OR rdz_kddId IN (SELECT vzd_kddId "
                     "FROM vzdDetiZvyhod WHERE vzd_kdoId=@person AND vzd_obdId/100=@year))",
        {{"year", year}, {"person", kdoId}});
    int id = int(database.Execute("SELECT ISNULL(MAX(rdzId),0) FROM rdzDanZvyhod").Value().ToInt());
    Block<ChildYear> block([](const Column<ChildYear>&) { return true; });
    for (ChildYear& child : children) {
        child.rdzId = ++id;
        child.rdzNarokCelk = BenefitOfChild(child, limits);
        block.Add(child);
    }
    if (!children.empty()) database.InsertRows(RowInfo<ChildYear>::table, block.names, block.cells);
    transaction.Commit();
}

} // namespace payroll
