// Wages, insurance, hours and headcounts by cost centre, beside those of the year before.
#include "payroll/calc/code_list.h"
#include "payroll/calc/rounding.h"
#include "reports/procedures/wages/sheets.h"
#include "reports/procedures/wages/wage_reports.h"
#include <array>
#include <cstring>

namespace {

// `sum` is where shares and averages find it, together with the others of that number.
struct ComparedItem {
    // The number becomes Kod, by which the rows are ordered, so share 400 lands between items 390
    // and 420. A number used in both lists would give two rows of the same Kod.
    int number;
    // `value` is the stem of a column in the query: Pen with 1 appended is the year before, with 2
    // the chosen period. A new stem needs both columns in the SELECT.
    const char *caption, *value; // Pen, Hod, or the average headcount: Pocet
    CodeList codes;
    // Read digit by digit: "23" means 2 or 3, not twenty-three.
    const char *funds = "", *groups = ""; // of employees: 1 workers in production, 2 other workers, 3 staff. Empty: all
    // Items left at 0 add up in sum[0], which no share reads.
    int sum = 0;
};
// Items with this list are told apart by `funds` and `groups` alone, as 240, 300 and 330 are by
// funds 1, 3 and 2.
constexpr char kEveryCode[] = "0-9";
// Codes go by their leading digits, and "!" takes a narrower one out: 420 covers 4201, so item 210
// excludes it and 220 counts it. Item 190 likewise leaves out what 160, 170, 180 and 760 count.
// Rows overlap: a line of code 1311 in fund 1 enters 10, 240 and 340, so the printed rows can't
// simply be added up.
const std::vector<ComparedItem> kComparedItems{{10, "úkolová jednicová mzda", "Pen", "1311 1312", "", "", 1},
    {20, "časová jednicová mzda", "Pen", "1313-1316", "", "", 1}, {30, "měsíční mzda", "Pen", "1317", "", "", 1},
    {40, "prémie k jednicové mzdě", "Pen", "140 141", "", "1", 2}, {50, "prémie k režijní mzdě", "Pen", "140 141", "", "23", 2},
    {60, "náhrada za prostoje", "Pen", "11", "", "", 3}, {70, "příplatek za přesčasovou práci", "Pen", "120", "", "", 4},
    {80, "příplatek za svátek", "Pen", "150", "", "", 5}, {90, "příplatek za sobotu a neděli", "Pen", "151", "", "", 5},
    {100, "příplatek za vedení čety", "Pen", "154", "", "", 5}, {110, "příplatek za odpolední směny", "Pen", "155", "", "", 5},
    {120, "příplatek za noční směny", "Pen", "156", "", "", 5}, {130, "příplatek řidičům za námahu", "Pen", "160", "", "", 5},
    {140, "příplatek za prostředí", "Pen", "158", "", "", 5}, {150, "příplatek za pohotovost", "Pen", "180", "", "", 5},
    {160, "náhrady za dovolenou", "Pen", "300 350", "", "", 6}, {170, "náhrady za placené svátky", "Pen", "302", "", "", 6},
    {180, "náhrady za nemoc", "Pen", "310 311", "", "", 6},
    {190, "náhrady ostatní", "Pen", "3 !300 !350 !302 !309 !310 !311 !352 !3011 !3511", "", "", 6},
    {200, "odměny mimořádné", "Pen", "400", "", "", 7}, {210, "odměny stabilizační", "Pen", "420 !4201", "", "", 8},
    {220, "odměny věrnostní horníků", "Pen", "4201", "", "", 8}, {230, "prémie roční", "Pen", "144", "", "", 9},
    {240, "ZÁKLADNÍ MZDOVÉ PROSTŘEDKY", "Pen", kEveryCode, "1", "", 10},
    {250, "   Z TOHO PRÉMIE A ODMĚNY", "Pen", "140-145 400-450 47", "1"}, {260, "dohody o provedení práce", "Pen", "480"},
    {270, "dohody o pracovní činnosti", "Pen", "485"}, {280, "odstupné", "Pen", "460"}, {290, "odměny statutárním orgánům", "Pen", "478"},
    {300, "OON CELKEM", "Pen", kEveryCode, "3", "", 11}, {310, "odměny za významné výročí", "Pen", "4060"},
    {320, "odměny ostatní ze zisku", "Pen", "0-9 !4060", "2"}, {330, "FOND ZISKU CELKEM", "Pen", kEveryCode, "2", "", 11},
    {340, "MZD.PROSTŘEDKY CELKEM vč.OON", "Pen", kEveryCode, "123", "", 12}, {350, "cestovní náhrady", "Pen", "502 522"},
    {360, "Organizace, soc.pojištění", "Pen", "850", "", "", 24}, {370, "Organizace, zdr.pojištění", "Pen", "851", "", "", 24},
    {380, "Organizace, poj.odpovědnosti", "Pen", "860", "", "", 25}, {390, "dělníci - počet", "Pocet", "961", "", "12", 14},
    {420, "THP - počet", "Pocet", "961", "", "3", 15}, {460, "SUM odpr.hod.", "Hod", "130 131", "", "", 16},
    {470, "přesčasové hodiny", "Hod", "120", "", "", 17}, {520, "zaměstnanci", "Pocet", "961", "", "", 13},
    {750, "odměna studentů z prakt.přípravy", "Pen", "490"}, {760, "refundovaná mzda", "Pen", "3011 3511 309 352"},
    {1010, "xHodOdpr D", "Hod", "130 131", "", "12", 18}, {1020, "xHodOdpr T", "Hod", "130 131", "", "3", 19},
    {1030, "xHodPres D", "Hod", "120", "", "12", 20}, {1040, "xHodPres T", "Hod", "120", "", "3", 21},
    {1110, "xZMP dělníci", "Pen", kEveryCode, "1", "12", 22}, {1120, "xZMP THP", "Pen", kEveryCode, "1", "3", 23}};
// Hidden items still fill their sums: 1010 to 1120 supply sums 18 to 23, split by group of
// employees, to the shares 400 to 440.
constexpr int kHidden = 1000; // lines from here on are there for the shares

// The items' sums by number (headcounts: of all months together), the levies for a crown of wages, and the rows worked out so far
struct ComparedSums {
    // The highest `sum` among the items is 25. A higher one needs a longer array, or the addition
    // would write past its end.
    std::array<double, 26> sum{};
    double levy = 0;
    // Holds results of shares, already rounded. Share numbers must stay below 800, and a row reads
    // as 0 until its share has been computed.
    std::array<double, 80> row{}; // by number / 10
};
struct ComparedShare {
    int number;
    const char* caption;
    // The order matters: kinds from Hundredths on are written as type "2", the earlier ones as
    // "1", save Heading, which is "0".
    enum { Heading, Sum, Whole, Hundredths, Percent } kind = Heading;
    // Null in a heading. `by` may be null only where this is, since Compute then doesn't call it.
    double (*of)(const ComparedSums& a) = nullptr;
    double (*by)(const ComparedSums& a) = nullptr;
};
using Sums = const ComparedSums&;
// Divisor for rows that are amounts and not ratios, so that Compute can treat both alike.
double One(Sums) { return 1; }
double Basic(Sums a) { return a.sum[1]; }
double Bonuses(Sums a) { return a.sum[2] + a.sum[7] + a.sum[8] + a.sum[9]; }
double Fund(Sums a) { return a.sum[10]; }
// Headcounts of the months added up, so a wage divided by them is a monthly one: 18,000,000 paid
// over 6 months to 100 people gives 18,000,000 / 600 = 30,000.
double People(Sums a) { return a.sum[13]; }
double Hours(Sums a) { return a.sum[16]; }
double OvertimeHours(Sums a) { return a.sum[17]; }
// Order matters, as some shares read rows of earlier ones. With basic wages of 1,000,000, 500
// overtime hours in 10,000 hours and overtime supplements of 12,500, row 570 is 50,000, row 580 is
// 62,500, and row 590 at a levy of 0.34 is 21,250. Rows 700 and 720 use 570 and 580 again, and 740
// needs 730.
const std::vector<ComparedShare> kComparedShares{
    {400, "   % přesčasové práce", ComparedShare::Percent, [](Sums a) { return a.sum[20]; }, [](Sums a) { return a.sum[18]; }},
    {410, "   průměrný výdělek", ComparedShare::Whole, [](Sums a) { return a.sum[22]; }, [](Sums a) { return a.sum[14]; }},
    {430, "   % přesčasové práce", ComparedShare::Percent, [](Sums a) { return a.sum[21]; }, [](Sums a) { return a.sum[19]; }},
    {440, "   průměrný výdělek", ComparedShare::Whole, [](Sums a) { return a.sum[23]; }, [](Sums a) { return a.sum[15]; }},
    {450, "ORG.CELKEM"}, {480, "% přesčasové práce", ComparedShare::Percent, OvertimeHours, Hours},
    {490, "průměrný výdělek", ComparedShare::Whole, Fund, People},
    {500, "prémie (% k tarifu)", ComparedShare::Percent, [](Sums a) { return a.sum[2]; }, Basic},
    {510, "SUM PR a odměn (% k tarifu)", ComparedShare::Percent, Bonuses, Basic}, {530, ""},
    {540, "přesčas v hod/1 zam.", ComparedShare::Hundredths, OvertimeHours, People}, {550, "Přesčasy (náklady)"},
    {560, "   přesč.přípl. v Kč/hod.", ComparedShare::Hundredths, [](Sums a) { return a.sum[4]; }, OvertimeHours},
    {570, "   tarifní mzda za přečasy", ComparedShare::Whole, [](Sums a) { return a.sum[1] * a.sum[17]; }, Hours},
    {580, "SUM v Kč", ComparedShare::Sum, [](Sums a) { return a.sum[4] + a.row[57]; }, One},
    {590, "   PŘ organizace - odvody SP+ZP", ComparedShare::Sum, [](Sums a) { return a.levy * a.row[58]; }, One}, {600, ""},
    {610, "struktura čerpání ZMP v % "}, {620, "   tarifní mzda", ComparedShare::Percent, Basic, Fund},
    {630, "   PR a ODM", ComparedShare::Percent, Bonuses, Fund},
    {640, "   přesč.přípl.", ComparedShare::Percent, [](Sums a) { return a.sum[4]; }, Fund},
    {650, "   ost.přípl.", ComparedShare::Percent, [](Sums a) { return a.sum[5]; }, Fund},
    {660, "   náhrady", ComparedShare::Percent, [](Sums a) { return a.sum[3] + a.sum[6]; }, Fund}, {670, ""},
    {680, "   OON+FZ", ComparedShare::Percent, [](Sums a) { return a.sum[11]; }, [](Sums a) { return a.sum[12]; }}, {690, ""},
    {700, "   tarifní mzda (bez přesčasů)", ComparedShare::Percent, [](Sums a) { return a.sum[1] - a.row[57]; }, Fund},
    {710, "   PR", ComparedShare::Percent, [](Sums a) { return a.sum[2]; }, Fund},
    {720, "   přesč.(vč.MO)", ComparedShare::Percent, [](Sums a) { return a.row[58]; }, Fund},
    {730, "náklady na 1 odprac.hod (bez OON)", ComparedShare::Hundredths, Fund, Hours},
    {740, "náklady na 1 odprac.hod vč.odvodů", ComparedShare::Hundredths, [](Sums a) { return (1 + a.levy) * a.row[73]; }, One}};

double Compute(const ComparedShare& share, const ComparedSums& a)
{
    // Without `of` the divisor counts as 0, which sends headings out through the next line.
    const double by = share.of ? share.by(a) : 0;
    // A centre without people or hours gets 0 here, where the division would give infinity or no
    // number at all.
    if (by == 0) return 0;
    const double value = share.of(a) / by;
    switch (share.kind) {
    case ComparedShare::Whole: return payroll::ZaokrouhliNa(0, value);
    // The factor of 100 comes before the rounding: 0.0526 gives 5.26, while rounding first would
    // leave 5.
    case ComparedShare::Percent: return payroll::ZaokrouhliNa(-2, value * 100);
    // Sum and Hundredths end here.
    default: return payroll::ZaokrouhliNa(-2, value);
    }
}

// An empty list admits any number, even 0. Otherwise the range check must come before strchr:
// beyond 9 the sum is no digit, and strchr would also find the closing zero of the string.
bool IsAmong(const char* digits, int number) { return *digits == '\0' || (number > 0 && number < 10 && std::strchr(digits, '0' + number)); }

}

static void Pmdrusov01Data(TacContainer& r)
{
    r.ForPeriod();
    // Taken before the period is widened below, which changes PeriodFrom. Periods are year and
    // month in one number, so minus 100 is the same month a year earlier: 202003 becomes 201903.
    const int months = r.Months(), from = r.PeriodFrom, to = r.PeriodTo;
    // Also keeps the averages of headcounts from dividing by zero.
    if (months == 0) return r.NoData("Zvolená období nejsou založena.");
    // One reading spans both years. For 202001 to 202006 it also brings July to December 2019,
    // which neither CASE below takes.
    r.ForPeriod(from - 100, to);
    ReadLines(r);
    // Back to the chosen period, since the conditions below are written relative to it.
    r.ForPeriod(from, to);
    // Both texts are left open: the query adds the column and END. With no ELSE, months outside
    // the range give NULL, which SUM passes over.
    r.Let("Now", "CASE WHEN vpa_obdId BETWEEN #PeriodFrom# AND #PeriodTo# THEN ");
    r.Let("Then", "CASE WHEN vpa_obdId BETWEEN #PeriodFrom#-100 AND #PeriodTo#-100 THEN ");
    // Grouped just finely enough for the items to choose by code, fund and group of employees in
    // memory, so one query serves all centres. A Kateg that is null or above 5 falls into group 3.
    const ReportRows lines = r.Rows(R"(
            SELECT vpa_hsId AS hsId, HsCisNazev, vpa_mdkodId, vpaFond, CASE WHEN Kateg IN (1,3) THEN 1 WHEN Kateg IN (2,4,5) THEN 2 ELSE 3 END AS Skupina,
              SUM(#Then# vpaPen END) AS Pen1, SUM(#Now# vpaPen END) AS Pen2, SUM(#Then# vpaHod END) AS Hod1, SUM(#Now# vpaHod END) AS Hod2,
              SUM(#Then# vpaPocet END) AS Pocet1, SUM(#Now# vpaPocet END) AS Pocet2
            FROM #Lines# GROUP BY vpa_hsId, HsCisNazev, vpa_mdkodId, vpaFond, CASE WHEN Kateg IN (1,3) THEN 1 WHEN Kateg IN (2,4,5) THEN 2 ELSE 3 END)");
    ReportTable& t = r.Table("Vstup", "Id:i hsId:i HsCisNazev:t Kod:i Typ:t Nazev:t Hodnota1 Hodnota2 ORG:i");
    const bool withCentres = r.Value("DETAIL").ToBool();
    // Works out all rows for one set of lines, a centre or the whole organization. Items go first,
    // because the shares read the sums they leave in `years`.
    const auto add = [&](const ReportRows& of, int hsId, const QString& name) {
        const bool isAll = hsId == 0;
        std::array<ComparedSums, 2> years;
        const auto addRow = [&](int number, const char* caption, const QString& type, const std::array<double, 2>& values) {
            if (number < kHidden)
                t.Add({{"hsId", hsId}, {"HsCisNazev", name}, {"Kod", number}, {"Typ", type}, {"Nazev", caption}, {"Hodnota1", values[0]},
                    {"Hodnota2", values[1]}, {"ORG", int(isAll)}});
        };
        for (const ComparedItem& item : kComparedItems) {
            const bool isHeadcount = qstrcmp(item.value, "Pocet") == 0;
            std::array<double, 2> values{};
            for (const ReportRow& line : of)
                if (item.codes.Has(line.Int("vpa_mdkodId")) && IsAmong(item.funds, line.Int("vpaFond"))
                    && IsAmong(item.groups, line.Int("Skupina")))
                    for (size_t year = 0; year < 2; ++year) values[year] += line.Number(item.value + QString::number(year + 1));
            // The sum takes the headcount before it is divided, as the shares need it for all
            // months together. The printed value is the average: 101 and 103 in two months give
            // 102.
            for (size_t year = 0; year < 2; ++year) {
                years[year].sum[size_t(item.sum)] += values[year];
                if (isHeadcount) values[year] = payroll::ZaokrouhliNa(-4, values[year] / months);
            }
            addRow(item.number, item.caption, isHeadcount ? "3" : qstrcmp(item.value, "Hod") == 0 ? "2" : "1", values);
        }
        for (const ComparedShare& share : kComparedShares) {
            std::array<double, 2> values{};
            for (size_t year = 0; year < 2; ++year) {
                // The rate goes by the end of the chosen period and applies to both columns: 0.34
                // up to 201906, 0.338 from 201907.
                years[year].levy = to <= 201906 ? 0.34 : 0.338;
                // Stored at once, so that the shares further down the list find it.
                years[year].row[size_t(share.number / 10)] = values[year] = Compute(share, years[year]);
            }
            addRow(share.number, share.caption,
                share.kind == ComparedShare::Heading          ? "0"
                    : share.kind >= ComparedShare::Hundredths ? "2"
                                                              : "1",
                values);
        }
    };
    if (withCentres)
        for (const ReportRow& centre : lines.Distinct("hsId"))
            add(lines.Where({{"hsId", centre["hsId"]}}), centre.Int("hsId"), centre.Text("HsCisNazev"));
    // Worked out anew from all lines, because averages and percentages of centres can't be added.
    // Centre number 0 marks these rows with ORG 1.
    add(lines, 0, "Organizace celkem");
    NumberRows(t);
    const auto caption = [](int first, int last) { return QStringLiteral("%1 - %2").arg(first).arg(last); };
    if (withCentres && r.Destination == "Preview") t.Columns({{"HsCisNazev", "Středisko"}});
    // Shares were appended after the items; sorting by Kod puts them in their places.
    t.Order("HsCisNazev;Kod;ORG")
        .Columns({{"Nazev", "Položka"}, {"Hodnota1", caption(from - 100, to - 100), Mixed}, {"Hodnota2", caption(from, to), Mixed}});
    if (withCentres) t.Group("HsCisNazev", "ORG");
}

const ReportProcedures kYearlyComparison{{"pmdrusov01", Pmdrusov01Data}};
