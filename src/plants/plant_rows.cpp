#include "plants/plant_rows.h"
#include "core/query_rows.h"
#include "plants/plant_orders.h"

namespace {

constexpr char kSheets[] = R"(
SELECT V.*, kdoId, kdoPrijmeni, kdoJmeno, kdoTitul, kdoTitulZa, kdoInternalName, kdoRodCislo, kdoDatNar, kdoPohlavi, kdaPrimarniPP,
  ISNULL(place.adrKodZUJ, (SELECT MIN(adrKodZUJ) FROM cisAdresy WHERE adrDefault = 1
    AND adr_subId = (SELECT MAX(subId) FROM cisSubject WHERE sub_tsId = 0))) AS adrKodZUJ
FROM vkdMzdList V JOIN zkdOsoba ON kdo_obdId = vkd_obdId AND kdoId = vkd_kdoId JOIN zkdaPracPom ON kda_obdId = vkd_obdId AND kdaId = vkd_kdaId
LEFT JOIN cisAdresy place ON place.adrId = kdaPracoviste_adrId
WHERE vkd_obdId = @period)";

constexpr char kSums[] = R"(
SELECT @period AS vpa_obdId, vpa_kdaId, MIN(vpa_kdoId) AS vpa_kdoId, vpa_mdkodId, vpaFond, cisNumKod AS vpaKategorie, vpaVzp, vpaSoz,
  vpaAnoVzp, vpaAnoSoz, vpaAnoDuchP, MIN(vpaDruhPomeru) AS vpaDruhPomeru, SUM(vpaHod) AS vpaHod, SUM(vpaDny) AS vpaDny, SUM(vpaDnyKd) AS vpaDnyKd,
  SUM(vpaPocet) AS vpaPocet, SUM(vpaPen) AS vpaPen, SUM(vpaPenRuc) AS vpaPenRuc, SUM(vpaDluh) AS vpaDluh, SUM(vpaPenSozNadMax) AS vpaPenSozNadMax,
  SUM(vpaPenVzpNadMax) AS vpaPenVzpNadMax, SUM(vpaSazba) AS vpaSazba, MIN(vkd_kzamKod) AS vpa_kzamKod
FROM vpaVyplPaska LEFT JOIN zsaaProfese ON saa_obdId = vpa_obdId AND saaId = vpa_saaId LEFT JOIN cisCisel ON cisId = saaKateg_cisId
LEFT JOIN vkdMzdList ON vkd_obdId = vpa_obdId AND vkd_kdaId = vpa_kdaId
WHERE vpa_obdId = @period
GROUP BY vpa_kdaId, vpa_mdkodId, vpaFond, cisNumKod, vpaVzp, vpaSoz, vpaAnoVzp, vpaAnoSoz, vpaAnoDuchP)";

constexpr char kOrders[] = R"(
SELECT V.*, cisNumKod AS vhpKategNumKod, subICO AS vhpSubjKod
FROM vhpPriBanka V LEFT JOIN cisCisel ON cisId = vhpKateg_cisId LEFT JOIN cisSubject ON subId = vhp_subId AND sub_tsId = 120
WHERE vhp_obdId = @period AND vhpTyp > 9 AND vhpKPrenosu = 1 AND ISNULL(vhpZaloha, 0) = @advances ORDER BY vhpId)";

// The total of all plants isn't theirs any more, and findings of rows that go would meet others with their numbers.
constexpr char kBeforeSurvey[] = R"(
DELETE FROM infProtokol WHERE zprUloha = 'GISPV' AND zpr_kdaId IN (SELECT ispvId FROM GispvTREX WHERE ispv_gzzId = 0 OR ispv_gzzId = @plant AND ispv_obdId = @period)
DELETE FROM GispvTREX WHERE ispv_gzzId = 0)";

constexpr char kAfterSurvey[] = R"(
UPDATE GispvTREX SET ispvCorrect = NULL, ispvMiKodLJ = CASE ispvTyp WHEN 'I' THEN @number END, ispvMpKodLJ = CASE ispvTyp WHEN 'I' THEN NULL ELSE @number END
WHERE ispv_gzzId = @plant AND ispv_obdId = @period)";

constexpr PlantTable kPlantTables[] = {
    {"vkd", "GvkdMzdList", "Mzdový list", kSheets, "", ""},
    {"vpa", "GvpaVyplPaska", "Výplatní páska", kSums, "", ""},
    {"vpn", "GvpnDavkyNP", "Dávky NP", "SELECT * FROM vpnDavkyNP WHERE vpn_obdId = @period", "", "", true},
    {"vhp", "GvhpPriBanka", "Platební příkazy", kOrders, "", ""},
    {"ispv", "GispvTREX", "ISPV", "SELECT * FROM ispvTREX WHERE ispv_obdId = @period ORDER BY ispvId", kBeforeSurvey, kAfterSurvey},
};

std::vector<SqlParameter> Parameters(const PlantMonth& month)
{
    return {{"plant", month.plant}, {"number", month.number}, {"period", month.period}, {"advances", int(month.advances)}};
}

bool IsSame(const QString& column, const QString& other) { return column.compare(other, Qt::CaseInsensitive) == 0; }

}

std::span<const PlantTable> PlantTables() { return kPlantTables; }

const PlantTable* FindPlantTable(const QString& prefix)
{
    const auto found =
        std::ranges::find_if(kPlantTables, [&](const PlantTable& table) { return prefix == QLatin1StringView(table.prefix); });
    return found == std::end(kPlantTables) ? nullptr : found;
}

bool PlantTable::IsOrders() const { return !qstrcmp(prefix, "vhp"); }

bool IsPlantNumber(const QString& text)
{
    return text.size() == 2 && std::ranges::all_of(text, [](QChar c) { return c.unicode() < 0x80 && c.isLetterOrNumber(); });
}

bool HandsOverSurvey(int period) { return period % 100 % 6 == 0; }

int PlantRows::Place(const char* column) const
{
    for (int place = 0; place < int(columns.size()); ++place)
        if (IsSame(columns[size_t(place)].name, column)) return place;
    throw Error(QStringLiteral("Field '%1' not found").arg(column));
}

bool PlantRows::TakeNext(std::vector<Variant>& to)
{
    if (read) {
        if (!read->Next()) return false;
        for (const int place : places) to.push_back(read->At(place));
        return true;
    }
    if (taken == cells.size()) return false;
    const auto first = cells.begin() + std::ptrdiff_t(taken);
    taken += columns.size();
    std::move(first, cells.begin() + std::ptrdiff_t(taken), std::back_inserter(to));
    return true;
}

std::vector<ResultColumn> ColumnsOf(const PlantTable& table)
{
    return GetDB().Run(QStringLiteral("SELECT TOP 0 * FROM %1").arg(table.table)).sets.at(0).columns;
}

PlantRows EmptyPlantRows(const PlantTable& table)
{
    PlantRows rows{&table, ColumnsOf(table)};
    std::erase_if(rows.columns,
        [&](const ResultColumn& column) { return IsSame(column.name, table.Column("Id")) || IsSame(column.name, table.Column("_gzzId")); });
    return rows;
}

PlantRows ReadPlantRows(IfwDBBase& plant, const PlantTable& table, const PlantMonth& month)
{
    PlantRows rows = EmptyPlantRows(table);
    rows.read = plant.Read(QString::fromUtf8(table.query), Parameters(month));
    for (const ResultColumn& column : rows.columns) {
        rows.places.push_back(rows.read->Find(column.name));
        if (rows.places.back() < 0) throw Error(QStringLiteral("Závod %1 nemá sloupec %2.").arg(month.number, column.name));
    }
    if (!table.IsOrders()) return rows;
    std::vector<Variant> orders; // they are changed before they are stored
    while (rows.TakeNext(orders)) { }
    rows.cells = std::move(orders);
    rows.read.reset();
    return rows;
}

void TakeOver(PlantRows rows, const PlantMonth& month)
{
    constexpr size_t kCellsAtOnce = 50000; // tables of two hundred columns, too, have a few hundred rows then
    const PlantTable& table = *rows.table;
    const QString name = table.table, key = table.Column("Id");
    if (*table.before) GetDB().Run(QString::fromUtf8(table.before), Parameters(month));
    if (table.IsOrders())
        ReplaceOrders(rows, month);
    else
        GetDB().Run(
            QStringLiteral("DELETE FROM %1 WHERE %2=@plant AND %3=@period").arg(name, table.Column("_gzzId"), table.Column("_obdId")),
            Parameters(month));

    const std::vector<ResultColumn> all = ColumnsOf(table);
    const bool isNumbered = std::ranges::any_of(all, [&](const ResultColumn& column) { return column.identity; }); // else it is done here
    QStringList columns;
    for (const ResultColumn& column : rows.columns) columns.append(column.name);
    columns.append(table.Column("_gzzId"));
    if (!isNumbered) columns.append(key);
    qint64 last = isNumbered ? 0 : GetDB().GetMaxInt(name, key);
    std::vector<Variant> cells;
    const auto store = [&] {
        if (!cells.empty()) GetDB().InsertRows(name, columns, cells);
        cells.clear();
    };
    while (rows.TakeNext(cells)) {
        cells.push_back(month.plant);
        if (!isNumbered) cells.push_back(++last);
        if (cells.size() >= kCellsAtOnce) store();
    }
    store();
    if (*table.after) GetDB().Run(QString::fromUtf8(table.after), Parameters(month));
}
