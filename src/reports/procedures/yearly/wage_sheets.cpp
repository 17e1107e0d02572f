// Yearly wage sheets: what the law wants to be kept of each employee, with a column for each month.
#include "data/database.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/shared_data.h"
#include "reports/procedures/yearly/wage_sheet.h"
#include "reports/procedures/yearly/year_papers.h"
#include "reports/procedures/yearly/yearly_reports.h"

namespace {

constexpr int kMonthsOfYear = 12, kRiskIsTold = 2020; // the first year whose sheets part risky work

// A block's position in kBlocks is its number Blok in SQL, so a change of order changes both the
// numbering and which block wins a line that meets two conditions. With ofEmployment the rows are
// kept apart by vpa_kdaId and hang on PracPomery, otherwise they are summed per person and hang on
// List.
struct PayslipBlock {
    const char *set, *title, *condition;
    bool ofEmployment = false;
};
// A line stands in the first one whose condition it meets.
const std::vector<PayslipBlock> kBlocks{{"VPA", "Příjmy s pojištěním", "(vpaAnoSoz=1 OR vpaAnoDuchP=1) AND vpa_mdkodId<=5999", true},
    {"VpaNePoj", "Příjmy bez pojištění", "NOT (ISNULL(vpaSoz,0)=1 AND ISNULL(vpaAnoSoz,0)=1) AND vpa_mdkodId BETWEEN 1100 AND 5999"},
    {"VpaSrazky", "Srážky", "vpa_mdkodId BETWEEN 7200 AND 7899", true}, {"VpaVyplata", "Výplata", "vpa_mdkodId BETWEEN 7900 AND 7999"},
    {"VpaPripocty", "Přípočty", "vpa_mdkodId/10 IN (800,801,803,804)"},
    {"VpaSrazkyZakon", "Pojistné a daň", "vpa_mdkodId BETWEEN 7000 AND 7119"},
    {"VpaFiPrispevek", "Příspěvky zaměstnavatele", "vpa_mdkodId BETWEEN 8100 AND 8139"},
    {"VpaFiPojistne", "Pojistné zaměstnavatele", "#EmployersInsurance#"}};

struct SocialNote { // about the social insurance of an employment
    const char *text, *value, *condition;
};
// The position gives Pol_ID. AddSocialNotes puts the text between apostrophes in its SQL, so the
// text can't contain one itself; value and condition are SQL over vkdMzdList.
const std::vector<SocialNote> kSocialNotes{{"sleva soc.pojištění organizace (kód)", "vkdSlevaSozKod", "ISNULL(vkdSlevaSozKod,'')<>''"},
    {"sleva soc.pojištění důchodce (D)", "'D'", "vkdZvSOZ=3"},
    {"riziková činnost (3..kategorie  B..hasič/záchranář  C..ostatní)", "CASE vkdRiziko WHEN 1 THEN 'C' WHEN 2 THEN 'B' ELSE '3' END",
        "vkdRiziko IN (1,2,3)"}};

// The text column comes first and the thirteen figures after it. AddPaidSums counts on this order
// when it skips index 0.
std::vector<TRepColumnsRec> MonthColumns(const QString& caption, const QString& text)
{
    std::vector<TRepColumnsRec> columns{{text, caption}};
    for (int month = 1; month <= kMonthsOfYear; ++month)
        columns.push_back({"Udaj_" + QString::number(month), QString::number(month), Mixed});
    columns.push_back({"Udaj_Celk", "Celkem", Mixed});
    return columns;
}

// With "vpa_obdId" and "vpaPen" the third column is SUM(CASE WHEN vpa_obdId%100=3 THEN vpaPen END)
// AS Udaj_3. There is no ELSE, so a month without rows is NULL, not zero. Values that can't be
// added up are passed with MAX.
QString MonthValues(const char* period, const QString& value, const char* sum = "SUM")
{
    return EachMonth(QStringLiteral("%1(CASE WHEN %2").arg(QLatin1StringView(sum), QLatin1StringView(period)) + "%100=$m THEN " + value
        + " END) AS Udaj_$m");
}

// Each line that says something of an employment or a person, with its months
ReportTable& AddLines(TacContainer& r, const char* name, const std::vector<SheetLine>& lines, const QString& key)
{
    struct Line {
        QString text;
        int marks;
        std::array<Variant, kMonthsOfYear> months = {}; // of whom is being read
    };
    std::vector<Line> known;
    QString values;
    for (const SheetLine& line : lines) {
        // A line left out here gets neither a place in known nor a column in the SQL, which keeps
        // the two in step. The lines after it move up, so their V numbers and Pol_ID are lower for
        // 201912 than for 202012.
        if (line.marks & Since2020 && r.PeriodTo / 100 < kRiskIsTold) continue;
        known.push_back({line.text, line.marks});
        values += ", " + SheetSum(line) + " AS V" + QString::number(known.size());
    }
    std::array<QString, kMonthsOfYear> columns;
    for (size_t month = 0; month < columns.size(); ++month) columns[month] = "Udaj_" + QString::number(month + 1);
    ReportTable& t = r.Table(name, key + ":i Pol_ID:i Pol_Txt:t Udaj_1..12 Udaj_Celk");
    // Writes the rows of one employment or person. The exchange empties the months, so nothing is
    // carried over to the next one. A line whose months are all zero or missing is dropped unless
    // it is marked Always; months of 100 and -100 still give a row, with a total of 0.
    const auto add = [&](const Variant& whose) {
        for (size_t i = 0; i < known.size(); ++i) {
            const std::array<Variant, kMonthsOfYear> months = std::exchange(known[i].months, {});
            const auto& [text, marks, read] = known[i];
            const bool isSaid = std::ranges::any_of(months, [](const Variant& month) { return month.ToDouble() != 0; });
            if (!isSaid && !(marks & Always)) continue;
            const ReportRow row = t.Add({{key, whose}, {"Pol_ID", int(i + 1)}, {"Pol_Txt", text}});
            double total = 0;
            for (size_t month = 0; month < months.size(); ++month) {
                row[columns[month]] = months[month];
                total += months[month].ToDouble();
            }
            row["Udaj_Celk"] = marks & NoTotal ? 0 : total;
        }
    };
    // Rows by employment are limited to the visible ones, while sums by person take in his other
    // employments too.
    const char* const seen = key == "vkd_kdaId" ? " AND vkd_kdaId IN (#VisibleEmployments#)" : "";
    // The query gives one row per key and month. Ordering by the key is what lets the loop below
    // finish an employment or person as soon as the key changes.
    const std::unique_ptr<RowReader> sheets = r.Read("SELECT " + key + ", vkd_obdId" + values
        + " FROM vkdMzdList WHERE vkd_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vkd_kdoId IN (#People#)" + seen + " GROUP BY " + key
        + ", vkd_obdId ORDER BY " + key + ", vkd_obdId");
    Variant whose;
    while (sheets->Next()) {
        if (!whose.IsNull() && whose != sheets->At(0)) add(whose);
        whose = sheets->At(0);
        // Period 202403 gives index 2. The month part has to be 1 to 12, because it indexes the
        // array directly.
        const auto month = size_t(sheets->At(1).ToInt() % 100 - 1);
        for (size_t i = 0; i < known.size(); ++i) known[i].months[month] = sheets->At(int(i + 2));
    }
    // No further row follows the last key to set off add in the loop, so it is written here.
    // Without any sheets whose is still null and the table stays empty.
    if (!whose.IsNull()) add(whose);
    return t;
}

// The payslip lines of the year, a row for each wage code of a person, or of an employment in the blocks that are about one
ReportRows ReadPayslips(TacContainer& r)
{
    // Fills the condition of the last block. The bounds lie between real months, so periods 200801
    // to 202012 take codes 8020-8029 and 8050-8059, and the others take 8500-8519.
    r.Let("EmployersInsurance",
        r.PeriodTo >= 200713 && r.PeriodTo <= 202100 ? "vpa_mdkodId/10 IN (802,805)" : "vpa_mdkodId BETWEEN 8500 AND 8519");
    // The CASE has no ELSE: a code that fits no block gets NULL, and Blok>=0 in the query drops
    // it. With the present table ofEmployments becomes "0,2".
    QString block = "CASE", ofEmployments;
    for (size_t i = 0; i < kBlocks.size(); ++i) {
        block += QStringLiteral(" WHEN %1 THEN %2").arg(kBlocks[i].condition).arg(i);
        if (kBlocks[i].ofEmployment) ofEmployments += (ofEmployments.isEmpty() ? "" : ",") + QString::number(i);
    }
    r.Let("Block", block + " END");
    // NULL in the blocks of a person makes GROUP BY merge his employments into one row for each
    // wage code.
    r.Let("Employment", "CASE WHEN Blok IN (" + ofEmployments + ") THEN vpa_kdaId END");
    // For a user who doesn't see everybody, the blocks of employments are cut to the visible ones;
    // the blocks of a person stay whole.
    r.Let("Seen", ShdGlob().SeesEverybody() ? "1=1" : "(Blok NOT IN (" + ofEmployments + ") OR vpa_kdaId IN (#VisibleEmployments#))");
    // Codes 1310 to 1319 keep their value in KodTrid while the others are multiplied by ten, so
    // 1315 sorts ahead of 1100, which becomes 11000. Codes in kBalances show their months but add
    // nothing to Udaj_Celk.
    return r.Rows(
        "SELECT L.*, mdkodKod, mdkodNazev, CASE WHEN vpa_mdkodId/10=131 THEN vpa_mdkodId ELSE vpa_mdkodId*10 END AS KodTrid FROM ("
        "SELECT vpa_kdoId, #Employment# AS vpa_kdaId, Blok, vpa_mdkodId, SUM(CASE WHEN "
        + payroll::codes::kBalances.In() + " THEN 0 ELSE vpaPen END) AS Udaj_Celk, " + MonthValues("vpa_obdId", "vpaPen")
        + " FROM (SELECT vpa_kdoId, vpa_kdaId, vpa_obdId, vpa_mdkodId, vpaPen, #Block# AS Blok FROM vpaVyplPaska"
          " WHERE vpaPen<>0 AND vpa_obdId BETWEEN #PeriodFrom# AND #PeriodTo#) V WHERE Blok>=0 AND vpa_kdoId IN (#People#) AND #Seen#"
          " GROUP BY vpa_kdoId, #Employment#, Blok, vpa_mdkodId) L JOIN mdkodZVP ON mdkodId=vpa_mdkodId ORDER BY vpa_kdoId, KodTrid");
}

// What was paid out and what was deducted from it. What a pay-out leaves to the next one is counted there.
void AddPaidSums(TacContainer& r, const std::vector<ReportRows>& blocks)
{
    namespace codes = payroll::codes;
    constexpr int kDeductions = 78, kPaid = 79;
    ReportTable& t = r.Table("VpaVyplataSuma", "vpa_kdoId:i KodTrid:i mdkodNazev:t Udaj_1..12 Udaj_Celk");
    const std::vector<TRepColumnsRec> columns = MonthColumns("Výplata a srážky", "mdkodNazev");
    // The CASE in ReadPayslips puts a payslip line in one block at most, so going through all the
    // blocks counts nothing twice.
    for (const ReportRows& block : blocks)
        for (const ReportRow& line : block) {
            // Being paid out is asked first, so a code found in both sets would count as a pay-out
            // and not as a deduction.
            const bool isPaid = codes::kPaidOut.Has(line.Int("vpa_mdkodId"));
            if (!isPaid && !codes::kTakenFromPay.Has(line.Int("vpa_mdkodId"))) continue;
            const ReportRow sum = t.Row({{"vpa_kdoId", line["vpa_kdoId"]}, {"KodTrid", isPaid ? kPaid : kDeductions}});
            sum["mdkodNazev"] = isPaid ? "K výplatě" : "Srážky celkem";
            for (size_t i = 1; i < columns.size(); ++i) sum.Add(columns[i].Name, line.Number(columns[i].Name));
        }
    t.Order("KodTrid").Detail("List", "vpa_kdoId", "kdoId").Columns(columns);
}

void AddSocialNotes(TacContainer& r)
{
    // The number is taken before the note is appended, so the notes count from 1. The empty
    // Udaj_Celk fills the total column, as codes have no sum.
    QStringList notes;
    for (const auto& [text, value, condition] : kSocialNotes)
        notes.append("SELECT vkd_kdaId, " + QString::number(notes.size() + 1) + " AS Pol_ID, '" + text + "' AS Pol_Txt, "
            + MonthValues("vkd_obdId", value, "MAX")
            + ", '' AS Udaj_Celk FROM vkdMzdList WHERE vkd_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND " + condition
            + " AND vkdKdCelk>0 AND vkd_kdaId IN (#VisibleEmployments#) AND vkd_kdoId IN (#People#) GROUP BY vkd_kdaId");
    r.Query("VKD_SlevaSoz", notes.join(" UNION ALL ") + " ORDER BY vkd_kdaId, Pol_ID")
        .Detail("PracPomery", "vkd_kdaId", "kdaId")
        .Columns(MonthColumns("Sociální pojištění", "Pol_Txt"));
}

}

// A table for each block; answers their rows.
static std::vector<ReportRows> AddPayslips(TacContainer& r)
{
    ReportRows payslips = ReadPayslips(r);
    std::vector<ReportRows> blocks;
    // The index is the same number that ReadPayslips wrote into Blok. The rows go to the table and
    // also stay in blocks, from which AddPaidSums reckons later.
    for (size_t i = 0; i < kBlocks.size(); ++i) {
        const auto& [set, title, condition, ofEmployment] = kBlocks[i];
        r.Table(set, blocks.emplace_back(payslips.Take("Blok", int(i))))
            .Detail(ofEmployment ? "PracPomery" : "List", ofEmployment ? "vpa_kdaId" : "vpa_kdoId", ofEmployment ? "kdaId" : "kdoId")
            .Columns(MonthColumns(title, "mdkodNazev"));
    }
    return blocks;
}

// The months come first because the queries after them use #PeriodFrom# and #PeriodTo#. The
// condition kdaPrimarniPP=1 lists a person by his primary employment; details of the other ones
// hang on PracPomery.
static void Pam897Data(TacContainer& r)
{
    ChooseMonthsOfYear(r);
    ReportTable& list = ListEmployees(
        r, "kdaPrimarniPP=1 AND kdoId IN (SELECT vkd_kdoId FROM vkdMzdList WHERE vkd_obdId BETWEEN #PeriodFrom# AND #PeriodTo#)");
    AddAddressesAndJobs(r, list).Title("Pracovní poměr");
    AddInsurers(r, list);
    AddChanges(r);
    std::vector<ReportRows> blocks = AddPayslips(r);
    // Codes 8200 to 8299 belong to none of the blocks, so these amounts don't repeat a row of the
    // payslips.
    r.Query("rdnBenefity",
         "SELECT rdnb_kdoId, mdkodKod, mdkodNazev, mdkodId*10 AS KodTrid, SUM(rdnbPen) AS Udaj_Celk, "
             + MonthValues("rdnb_obdId", "rdnbPen")
             + " FROM rdnBenefity JOIN mdkodZVP ON mdkodId=rdnb_mdkodId WHERE rdnbPen<>0 AND mdkodId/100=82 AND rdnb_obdId BETWEEN "
               "#PeriodFrom# AND "
               "#PeriodTo# AND rdnb_kdoId IN (#People#) GROUP BY rdnb_kdoId, mdkodId, mdkodKod, mdkodNazev ORDER BY rdnb_kdoId, mdkodId")
        .Detail("List", "rdnb_kdoId", "kdoId")
        .Columns(MonthColumns("Benefity", "mdkodNazev"));
    AddChildren(r, "KDD", "List");
    AddPaidSums(r, blocks);
    // AddPaidSums was the last to need these rows, so they are let go before the tables are
    // packed.
    blocks.clear();
    r.PackTables();
    AddSocialNotes(r);
    AddLines(r, "VKD_Obecne", kEmploymentLines, "vkd_kdaId")
        .Detail("PracPomery", "vkd_kdaId", "kdaId")
        .Columns(MonthColumns("Údaje pracovního poměru", "Pol_Txt"));
    r.PackTables();
    AddLines(r, "VKD_Souhrn", kPersonLines, "vkd_kdoId")
        .Detail("List", "vkd_kdoId", "kdoId")
        .Columns(MonthColumns("Daň a čistá mzda", "Pol_Txt"));
}

const ReportProcedures kWageSheets{{"pam897 pam8971", Pam897Data}};
