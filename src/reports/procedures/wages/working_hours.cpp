// Hours of each kind by cost centre and category of employees, in all and for one employee.
#include "payroll/calc/code_list.h"
#include "payroll/calc/rounding.h"
#include "reports/procedures/wages/category_columns.h"
#include "reports/procedures/wages/sheets.h"
#include "reports/procedures/wages/wage_reports.h"

namespace {

// The line below each, 5 further, is for one employee.
struct HoursLine {
    int number;
    const char *caption, *captionForOne;
    CodeList codes;
};
constexpr int kHeadcount = 10, kWorked = 20, kOvertime = 30, kWithoutOvertime = 40, kForOne = 5;
const std::vector<HoursLine> kHoursLines{{kHeadcount, "Přepočtený stav zaměstnanci", "", "9610"},
    {kWorked, "Odprac. hod. vč. dohody ze zákl.mezd", "Odprac. hod. na 1 zaměstnance", "130 131"},
    {kOvertime, "z toho presčas", "z toho presčas na 1 zam.", "120"},
    {kWithoutOvertime, "Hodiny bez přesčasů", "Hodiny bez přesčasů na 1 zam.", ""},
    {50, "Hodiny prostojů", "Hodiny prostojů na 1 zam.", "11"}, {60, "Hodiny svátků", "Hodiny svátků na 1 zam.", "302"},
    {70, "Hodiny dovolené", "Hodiny dovolené na 1 zam.", "300"},
    {80, "Hodiny ostatní placené náhrady", "Hodiny ostatní placené náhrady na 1 zam.", "301-319 !302 !310"},
    {90, "Hodiny neplaceného volna", "Hodiny neplaceného volna na 1 zam.", "320"},
    {100, "Hodiny neomluvené", "Hodiny neomluvené na 1 zam.", "321"},
    {110, "Hodiny pracovního klidu", "Hodiny pracovního klidu na 1 zam.", "900"},
    {120, "Hodiny náhrad nemoci", "Hodiny náhrad nemoci na 1 zam.", "310"},
    {130, "Hodiny nemoci", "Hodiny nemoci na 1 zam.",
        "60 62-66 690 !6030 !6040 !6230 !6240 !6330 !6340 !6430 !6440 !6530 !6540 !6630 !6640"},
    {140, "Hodiny ošetřování", "Hodiny ošetřování na 1 zam.", "61 691 !6130 !6140"}};

}

static void Pam707Data(TacContainer& r)
{
    r.ForPeriod();
    const int months = r.Months();
    if (months == 0) return r.NoData("Zvolená období nejsou založena.");
    ReadLines(r);
    const ReportRows sums = r.Rows(R"(
            SELECT hsCislo, hsNazev, HsCisNazev, vpa_mdkodId, Kateg, KatNazev, SUM(vpaPocet) AS Pocet, SUM(vpaHodFond) AS Hod
            FROM #Lines# WHERE vpa_mdkodId=9610 OR vpaHod<>0 OR vpaDny<>0
            GROUP BY hsCislo, hsNazev, HsCisNazev, vpa_mdkodId, Kateg, KatNazev ORDER BY Kateg)");
    constexpr int kPlaces = 11;
    const CategoryColumns columns(CategoryColumns::Usual(sums, kPlaces), r, kPlaces);
    std::vector<TRepColumnsRec> shown = columns.Shown();
    shown.insert(shown.begin(), {"Nazev", "Ukazatel"});
    ReportTable& t =
        r.Table("Vstup", "Id:i ZZ:i CisStred:t HsNazev:t HsCisNazev:t Kod:i Typ:t Nazev:t Udaj:t " + columns.Fields() + " mdKod:i");
    ShowCentres(r, t);
    t.Order("CisStred;Kod").Columns(shown);
    for (const ReportRow& sum : sums)
        for (const HoursLine& line : kHoursLines) {
            const auto add = [&](int number, const char* caption, double value) {
                columns.Add(t.Row({{"CisStred", sum["hsCislo"]}, {"HsNazev", sum["hsNazev"]}, {"HsCisNazev", sum["HsCisNazev"]},
                                {"Kod", number}, {"Nazev", caption}}),
                    sum.Int("Kateg"), value);
            };
            if (!line.codes.Has(sum.Int("vpa_mdkodId"))) continue;
            add(kHeadcount, kHoursLines[0].caption, line.number == kHeadcount ? sum.Number("Pocet") / months : 0);
            if (line.number != kHeadcount) add(line.number, line.caption, sum.Number("Hod"));
        }
    ReportTable& all = SumsOfCentres(r, "VstupSub", t, "Kod;Nazev");
    all.Order("Kod").Columns(shown);
    for (ReportTable* const table : {&t, &all})
        for (const ReportRow& centre : table->Distinct("CisStred")) {
            const auto find = [&](int number) { return table->Where({{"CisStred", centre["CisStred"]}, {"Kod", number}}); };
            const auto compute = [&](int number, const char* caption, const ReportRow& a, const ReportRow& b, const auto& value) {
                const ReportRow row = table->Add(a);
                row.Set({{"Kod", number}, {"Nazev", caption}});
                columns.Compute(row, a, b, value);
            };
            const ReportRow headcount = find(kHeadcount).At(0);
            columns.Compute(headcount, headcount, headcount, [](double count, double) { return payroll::ZaokrouhliNa(-4, count); });
            for (const HoursLine& line : kHoursLines) {
                if (line.number == kWithoutOvertime && find(kWorked).Count() > 0) {
                    const ReportRows overtime = find(kOvertime);
                    const bool hasOvertime = overtime.Count() > 0;
                    compute(line.number, line.caption, find(kWorked).At(0), hasOvertime ? overtime.At(0) : headcount,
                        [&](double worked, double above) { return worked - (hasOvertime ? above : 0); });
                }
                const ReportRows hours = find(line.number);
                if (line.number == kHeadcount || hours.Count() == 0) continue;
                compute(line.number + kForOne, line.captionForOne, hours.At(0), headcount,
                    [](double all, double people) { return people == 0 ? 0 : payroll::ZaokrouhliNa(-2, all / people); });
            }
        }
    NumberRows(t);
    for (const ReportRow& row : all) row["Id"] = row["Kod"];
}

const ReportProcedures kWorkingHours{{"pam707", Pam707Data}};
