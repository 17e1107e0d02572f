// What was spent of the wage funds.
#include "payroll/registers/shared_data.h"
#include "reports/procedures/procedures.h"
#include <algorithm>

namespace {

struct CategoryGroup {
    int first, last;
    const char* total;
};
constexpr CategoryGroup kGroups[] = {{1, 5, "Celkem dělníci"}, {6, 8, "Celkem THP"}, {9, 10, "Celkem Manager"}};
constexpr int kFieldsOfLayouts = 10;

// One column for each category of employees that occurs, one behind each group of several, and one for all
class CategoryColumns {
public:
    CategoryColumns(const ReportRows& categories, int fields);
    QString Of(int category) const { return Field(columnOf_.value(category, Count())); } // those of no category have only the last one
    void AddTotals(const ReportRow& row) const;
    int Count() const { return int(captions_.size()); }
    const QStringList& Captions() const { return captions_; }
    static QString Field(int column) { return "Hodnota" + QString::number(column); }

private:
    struct Total {
        int column, first, last;
    };
    QStringList captions_;
    QHash<int, int> columnOf_;
    std::vector<Total> totals_;
};

CategoryColumns::CategoryColumns(const ReportRows& categories, int fields)
{
    for (const CategoryGroup& group : kGroups) {
        const int first = Count() + 1;
        for (const ReportRow& category : categories) {
            const int number = category.Int("Kateg");
            if (number < group.first || number > group.last || columnOf_.contains(number)) continue;
            captions_.append(category.Text("KatNazev"));
            columnOf_.insert(number, Count());
        }
        if (Count() <= first || Count() + 2 > fields) continue;
        captions_.append(group.total);
        totals_.push_back({Count(), first, Count() - 1});
    }
    captions_.append("CELKEM");
}

void CategoryColumns::AddTotals(const ReportRow& row) const
{
    for (const int column : columnOf_) row.Add(Field(Count()), row.Number(Field(column)));
    for (const Total& total : totals_)
        for (int column = total.first; column <= total.last; ++column) row.Add(Field(total.column), row.Number(Field(column)));
}

// Totals below the wage codes. A code belongs to a total by its tens, or the line by the fund that pays it.
struct FundTotal {
    int key;
    const char* caption;
    std::vector<std::pair<int, int>> tens;
    int firstFund = 0, lastFund = 0;
    bool Has(int code, int fund) const
    {
        if (tens.empty()) return fund >= firstFund && fund <= lastFund;
        return std::any_of(
            tens.begin(), tens.end(), [&](const auto& range) { return code / 10 >= range.first && code / 10 <= range.second; });
    }
};
constexpr int kBasicWages = 1340, kFirstFund = 100010;
const std::vector<FundTotal> kFundTotals{
    {kBasicWages, "* Základní mzda celkem", {{130, 131}}},
    {1470, "* Prémie k zákl.mzdě celkem", {{140, 144}}},
    {11905, "* Prostoje celkem", {{110, 119}}},
    {19905, "* Příplatky a doplatky celkem", {{120, 120}, {128, 129}, {148, 148}, {150, 179}, {190, 192}}},
    {19906, "* Pohotovost celkem", {{180, 180}}},
    {39905, "* Náhrady celkem", {{300, 399}}},
    {kFirstFund, "* Základní mzdové prostředky", {}, 1, 1},
    {100015, "*     z toho prémie a odměny", {{140, 144}, {400, 409}, {450, 450}}},
    {100020, "* Fond zisku", {}, 2, 2},
    {100030, "* OON", {}, 3, 3},
    {100040, "*** Mzdové prostředky celkem", {}, 1, 3},
    {100050, "*** Jiné fondy celkem", {}, 4, 4},
};

// Basic wages and premiums stand before all other codes.
int SortKey(int code)
{
    const int tens = code / 10;
    return tens == 130 || tens == 131 || (tens >= 140 && tens <= 145) || tens == 149 ? code : code * 10;
}

}

// What each wage code cost, by cost centre and category of employees
void Pam705Data(TacContainer& r)
{
    const bool isWider = ShdGlob().Customer().reportsOtherFunds;
    r.ForPeriod();
    r.Choose("Centres", R"(
            SELECT DISTINCT hsId, hsCislo, hsNazev FROM vpaVyplPaska JOIN cisStred ON hsId=vpa_hsId
            WHERE vpa_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND hsId IN (#VisibleCentres#))",
        {{"hsCislo", "HS"}, {"hsNazev", "HS název"}});
    r.Let("Lines", R"(
            vpaVyplPaska JOIN mdkodZVP ON mdkodId=vpa_mdkodId JOIN cisStred ON hsId=vpa_hsId
            LEFT JOIN zsaaProfese ON saaId=vpa_saaId AND saa_obdId=vpa_obdId LEFT JOIN cisCisel ON cisId=saaKateg_cisId
            WHERE vpa_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vpaPen<>0 AND vpa_hsId IN (#Centres#))");
    const CategoryColumns columns(
        r.Rows("SELECT DISTINCT cisNumKod AS Kateg, cisPopis AS KatNazev FROM #Lines# AND vpa_mdkodId<6000 ORDER BY Kateg"),
        kFieldsOfLayouts);
    const int count = std::max(columns.Count(), kFieldsOfLayouts);
    const ReportRow head = r.Table("Hlavicka", QStringLiteral("Kat1..%1:t").arg(count)).Add();
    ReportTable& t = r.Table(
        "CerpaniFondu", QStringLiteral("Id:i ZZ:i HsCislo:t HsCisNazev:t Kod:i Typ:t Nazev:t Udaj:t mdKod:i Hodnota1..%1").arg(count));
    t.Group("HsCisNazev").Order("HsCislo;Kod;Nazev;Typ");
    std::vector<TRepColumnsRec> shown{{"Nazev", "Složka"}, {"Udaj", ""}};
    for (int column = 1; column <= columns.Count(); ++column) {
        const QString caption = "Kat" + QString::number(column);
        head[caption] = columns.Captions()[column - 1];
        shown.push_back({columns.Field(column), columns.Captions()[column - 1], 0, "Hlavicka." + caption});
    }
    t.Columns(shown);

    for (const ReportRow& line : r.Rows(R"(
            SELECT hsCislo, hsCislo+' '+hsNazev AS HsCisNazev, vpa_mdkodId, vpaFond, cisNumKod AS Kateg,
              CASE WHEN vpa_mdkodId/1000 IN (1,3) THEN CASE vpaDruhPomeru WHEN 6 THEN 'DPČ - ' WHEN 7 THEN 'DPP - ' ELSE '' END ELSE '' END
                +mdkodNazev AS Nazev, SUM(vpaHod) AS Hod, SUM(vpaPen) AS Pen
            FROM #Lines# AND vpa_mdkodId<)"
             + QString(isWider ? "6000 AND vpaFond BETWEEN 1 AND 4" : "5000 AND vpaFond BETWEEN 1 AND 3") + R"(
            GROUP BY hsCislo, hsNazev, vpa_mdkodId, mdkodNazev, vpaDruhPomeru, vpaFond, cisNumKod ORDER BY hsCislo, vpa_mdkodId)")) {
        const int code = line.Int("vpa_mdkodId"), fund = line.Int("vpaFond");
        const auto add = [&](int key, const QString& name, int ofCode, bool hours) {
            const double value = line.Number(hours ? "Hod" : "Pen");
            if (value == 0) return;
            t.Row({{"HsCislo", line["hsCislo"]}, {"HsCisNazev", line["HsCisNazev"]}, {"Kod", key}, {"Typ", hours ? "h" : "k"},
                      {"Nazev", name}, {"Udaj", hours ? "Hod" : "Kč."}, {"mdKod", ofCode}})
                .Add(columns.Of(line.Int("Kateg")), value);
        };
        if (SortKey(code) < 30000) add(SortKey(code), line.Text("Nazev"), code, true);
        add(SortKey(code), line.Text("Nazev"), code, false);
        for (const FundTotal& total : kFundTotals) {
            if (!total.Has(code, fund)) continue;
            if (total.key == kBasicWages) add(total.key, total.caption, 0, true);
            if (total.key == kFirstFund)
                t.Row({{"HsCislo", line["hsCislo"]}, {"HsCisNazev", line["HsCisNazev"]}, {"Kod", 100000}, {"Nazev", QString(37, '*')}});
            add(total.key, total.caption, 0, false);
        }
    }
    int number = 0;
    for (const ReportRow& row : t) {
        row["Id"] = ++number;
        columns.AddTotals(row);
    }
    ReportTable& all = r.Sums("CerpaniFonduSub", t, "Kod;Nazev;Typ;mdKod");
    all.Order("Kod;Nazev;Typ").Title("Všechna střediska").Columns(shown);
    if (!isWider || columns.Count() >= kFieldsOfLayouts) return; // an amount stands in the codes' place
    for (const ReportTable* const table : {&t, &all})
        for (const ReportRow& row : *table)
            if (row.Text("Typ") == "k") row[columns.Field(kFieldsOfLayouts)] = row["mdKod"];
}
