// Wages by profession, category and kind of wage (piece work, time, salary), with what they come to for an hour.
#include "payroll/calc/code_list.h"
#include "payroll/calc/rounding.h"
#include "reports/procedures/wages/sheets.h"
#include "reports/procedures/wages/wage_reports.h"
#include <algorithm>

namespace {

// Where a wage code stands in a group, and what is counted of it
struct KindLine {
    int order;
    CodeList codes;
    const char* count;
};
constexpr int kPeople = 1, kBasic = 4, kOthers = 14;
constexpr KindLine kKindLines[] = {{kPeople, "920", "Pocet"}, {2, "101-109", "Dny"}, {kBasic, "131", "Hod"}, {6, "128 129", "Hod"},
    {7, "130", "Hod"}, {9, "140-145", "Hod"}, {10, "149", "Hod"}, {12, "11", "Hod"}, {kOthers, "0-9", "Hod"}};

struct KindTotal {
    int order;
    const char* caption;
    CodeList paid, counted;
    const char* count = "Hod";
};
constexpr int kWages = 11, kEverything = 19;
constexpr char kWageCodes[] = "0991-1389 1391-1999";
constexpr KindTotal kKindTotals[] = {{3, "** odprac. dny celkem", "", "101-109", "Dny"},
    {kWages, "** mzdy celkem", "125-138 140-147 149", "125-138"}, {13, "** prostoje", "11", "11"},
    {15, "** příplatky celkem", "0991-1099 120-127 15-19", ""}, {kEverything, "** C e l k e m", kWageCodes, "130 131 11"}};

constexpr char kSummary[] = "* Souhrn *";

const char* KindOfWage(int kind)
{
    return kind >= 1 && kind <= 4 ? "úkol"
        : kind == 5 || kind == 9  ? "čas"
        : kind == 6               ? "plat děl."
        : kind == 7               ? "plat"
        : kind == 8               ? "podíl"
                                  : "";
}

// Each wage for an hour of its own reference, whose hours count whole
void AddHourlyWages(const ReportTable& t, const QString& keys)
{
    for (const ReportRow& row : t) {
        const int order = row.Int("Poradi");
        const int by = order == 6 || order == 9 || order == 10 ? kBasic
            : order == 7                                       ? kWages
            : order == 13 || order == 15                       ? kEverything
                                                               : order;
        if (by != kBasic && by != kWages && by != kEverything) continue;
        ReportValues same{{"Poradi", by}};
        for (const QString& key : (keys + ";Group").split(';', Qt::SkipEmptyParts)) same.emplace_back(key, row[key]);
        double hours = order == kBasic ? row.Number("Pocet") : 0;
        if (order != kBasic)
            for (const ReportRow& reference : t.Where(same)) hours += reference.Number("Pocet");
        hours = payroll::DolniCelaCast(hours);
        row["Prumer"] = hours == 0 ? 0 : payroll::ZaokrouhliNa(-2, row.Number("Pen") / hours);
    }
}

// Lines of those wages that have the same keys, and below them their totals. A summary adds up all categories and kinds.
void AddLines(ReportTable& t, const ReportRows& wages, const QString& keys, bool isSummary = false)
{
    for (const ReportRow& wage : wages) {
        ReportValues same;
        for (const QString& key : keys.split(';', Qt::SkipEmptyParts)) same.emplace_back(key, wage[key]);
        const QString kind = wage.Text("Kategorie") + wage.Text("DruhMzdy");
        same.emplace_back("Group", isSummary ? "X" : keys.contains("ProfCis") ? wage.Text("ProfCis") + kind : kind);
        if (isSummary)
            same.emplace_back("KategorieTxt", kSummary);
        else
            same.emplace_back("DruhMzdyTxt", KindOfWage(wage.Int("DruhMzdy")));
        const auto add = [&](int order, const QString& caption, const Variant& code, double count, double pay) {
            ReportValues line = same;
            line.insert(line.end(), {{"Poradi", order}, {"Kod", code}, {"Polozka", caption}});
            const ReportRow row = t.Row(line);
            row.Add("Pocet", count);
            row.Add("Pen", pay);
        };
        const int code = wage.Int("Kod");
        const KindLine& own = *std::ranges::find_if(kKindLines, [&](const KindLine& line) { return line.codes.Has(code); });
        add(own.order, wage.Text("Polozka"), code, wage.Number(own.count), wage.Number("Pen"));
        for (const auto& [order, caption, paid, counted, count] : kKindTotals) {
            const double hours = counted.Has(code) ? wage.Number(count) : 0, pay = paid.Has(code) ? wage.Number("Pen") : 0;
            if (hours != 0 || pay != 0) add(order, caption, {}, hours, pay);
        }
    }
}

ReportTable& Finish(ReportTable& t, const QString& keys, int months)
{
    NumberRows(t);
    for (const ReportRow& row : t)
        if (row.Int("Poradi") == kPeople) row["Pocet"] = payroll::ZaokrouhliNa(0, row.Number("Pocet") / months);
    AddHourlyWages(t, keys);
    return t.Order("Group;Poradi;Kod");
}

const std::vector<TRepColumnsRec> kKindFigures{{"Polozka", "položka"}, {"Pocet", "počet"}, {"Pen", "částka"}, {"Prumer", "průměr"}};

// Printed, what the lines of a group have in common stands above them.
ReportTable& PrintInGroups(ReportTable& t, const char* order)
{
    t.Fields("Nadpis:t");
    for (const ReportRow& row : t) {
        QStringList words;
        for (const char* const word : {"HsNazev", "ProfNazev", "KategorieTxt", "DruhMzdyTxt"})
            if (row.Has(word) && !row.Text(word).isEmpty()) words.append(row.Text(word));
        row["Nadpis"] = words.join(", ");
    }
    return t.Group("Nadpis", order).Columns(kKindFigures);
}

}

static void Pam733Data(TacContainer& r)
{
    const bool byCentre = r.SortIndex.contains("HS", Qt::CaseInsensitive);
    r.ForPeriod();
    const int months = r.Months();
    if (months == 0) return r.NoData("Zvolená období nejsou založena.");
    ReadLines(r);
    r.Let("Number", byCentre ? "TRY_CONVERT(int,hsCislo)" : "NULLIF(hsCislo,hsCislo)");
    r.Let("Name", byCentre ? "hsNazev" : "NULLIF(hsNazev,hsNazev)");
    const ReportRows wages = r.Rows(R"(
            SELECT #Number# AS CisStred, #Name# AS HsNazev, L.saaProfCis AS ProfCis, vpa_saaId AS saaId, L.saaProfNazev AS ProfNazev, Kateg AS Kategorie,
              KatNazev AS KategorieTxt, Z.cisNumKod/10 AS DruhMzdy, vpa_mdkodId AS Kod, mdkodNazev AS Polozka, SUM(vpaPen) AS Pen, SUM(vpaHod) AS Hod,
              SUM(vpaDny) AS Dny, SUM(vpaPocet) AS Pocet
            FROM #Lines# JOIN mdkodZVP ON mdkodId=vpa_mdkodId JOIN zsaaProfese P ON P.saa_obdId=vpa_obdId AND P.saaId=vpa_saaId
            LEFT JOIN cisCisel Z ON Z.cisId=P.saaZv_cisId
            WHERE vpaDruhPomeru NOT IN (6,7) AND (vpaPen<>0 OR vpaHod<>0 OR vpaPocet<>0 OR vpaDny<>0) AND (vpa_mdkodId/10=920 OR )"
        + CodeList(kWageCodes).In() + R"()
            GROUP BY #Number#, #Name#, L.saaProfCis, vpa_saaId, L.saaProfNazev, Kateg, KatNazev, Z.cisNumKod/10, vpa_mdkodId, mdkodNazev
            ORDER BY vpa_mdkodId)");
    const QString centre = byCentre ? "CisStred;HsNazev;" : "", kind = "Kategorie;KategorieTxt;DruhMzdy",
                  profession = "ProfCis;saaId;ProfNazev;";
    const QString centreFields = "Id:i CisStred:i HsNazev:t ",
                  fields = "Kategorie:i KategorieTxt:t DruhMzdy:i DruhMzdyTxt:t Kod:i Polozka:t Pocet Pen Prumer Poradi:i Group:t";

    ReportTable& t = r.Table("Rozbor", centreFields + "ProfCis:i saaId:i ProfNazev:t " + fields);
    AddLines(t, wages, centre + profession + kind);
    Finish(t, centre + profession + kind, months).Order("CisStred");
    if (r.Destination == "Preview") {
        if (byCentre) t.Columns({{"CisStred", "číslo střediska"}, {"HsNazev", "název střediska"}});
        t.Columns(
             {{"ProfCis", "číslo profese"}, {"ProfNazev", "název profese"}, {"KategorieTxt", "Kategorie"}, {"DruhMzdyTxt", "druh mzdy"}})
            .Columns(kKindFigures)
            .Columns({{"Poradi", "pořadí"}});
        return;
    }
    PrintInGroups(t, "CisStred;ProfCis;Group");
    if (byCentre) t.PageBy("CisStred");
    ReportTable& ofCentres = r.Table("RozborSub", centreFields + fields);
    if (byCentre) {
        AddLines(ofCentres, wages, centre + kind);
        AddLines(ofCentres, wages, centre, true);
        Finish(ofCentres, centre + kind, months).Order("CisStred").Detail("Rozbor", "CisStred", "CisStred");
        PrintInGroups(r.Copy("Strediska", ofCentres), "CisStred;Group").Order("Poradi;Kod").Title("Podle středisek").PageBy("CisStred");
        r.SetValue("P130", !r.Paging);
    }
    ReportTable& all = r.Table("RozborOrg", "Id:i " + fields);
    AddLines(all, wages, kind);
    AddLines(all, wages, {}, true);
    PrintInGroups(Finish(all, kind, months), "Group").Title("Celkem").PageBy({});
}

const ReportProcedures kWageKinds{{"pam733", Pam733Data}};
