// Sick pay and sickness benefits that went through the payroll, and what they are of the month's premiums.
#include "payroll/calc/code_list.h"
#include "reports/procedures/insurance/insurance_reports.h"
#include <algorithm>
#include <cmath>

namespace {

// Links a group of wage codes with the summary fields that its rows are added to. The texts are
// field names of the table, so they must also stand in kBenefitFields.
struct BenefitTotal {
    int hundred; // of the wage code
    // An empty name in cases means that the group's cases are not counted.
    const char *days, *amount, *cases;
    // Set where a row counts as a case by itself, whatever its document number says.
    bool isEachRowACase = false;
};
constexpr char kSickCases[] = "NemDavPocNovPripadu";
// Five groups share one counter of cases. A code whose hundred is not listed, such as 6910 with
// 69, is passed over by AddBenefits.
constexpr BenefitTotal kBenefitTotals[] = {{60, "NemocKd", "NemocCastka", kSickCases}, {61, "OsetrKd", "OsetrCastka", ""},
    {62, "NeprUrazKd", "NeprUrazCastka", kSickCases}, {63, "PracUrazKd", "PracUrazCastka", kSickCases},
    {64, "NemPovolKd", "NemPovolCastka", kSickCases}, {65, "KarantenaKd", "KarantenaCastka", kSickCases},
    {67, "VpmtKd", "VpmtCastka", "VpmtPocPripadu", true}, {68, "PpmKd", "PpmCastka", "PpmPocNovychPripadu"}};

// These hold both what AddBenefits writes and the premium sums that Pam750Data adds for a report
// of everybody.
constexpr char kBenefitFields[] =
    "UhrnZakladu PocetPrac UhrnPojistneho NemocKd NemocCastka NeprUrazKd NeprUrazCastka PracUrazKd PracUrazCastka NemPovolKd "
    "NemPovolCastka "
    "KarantenaKd KarantenaCastka NemocCelkemKd NemocCelkemCastka NemDavPocNovPripadu OsetrKd OsetrCastka PpmKd PpmPocNovychPripadu "
    "PpmCastka VpmtKd VpmtPocPripadu VpmtCastka UhrnDavekCelkem RozdilPojDavek";

// What both lists say of a benefit
constexpr char kBenefit[] = R"(
            SELECT #Person#, CASE WHEN #PeriodFrom#<>#PeriodTo# THEN vpn_obdId/100 END AS ObdobiRok, CASE WHEN #PeriodFrom#<>#PeriodTo# THEN vpn_obdId%100 END AS ObdobiMes,
              mdkodKod AS DruhDavky, mdkodNazev AS PopisDavky, vpnCisDokl AS CisloDokladu, vpnCisDokOpr AS CisloDokladuOprava, vpnSkutPd AS SkutPracDoba,
              vpnNemocenOd AS NemocenOd, vpnNemocenDo AS NemocenDo, vpnPrumerBez AS PrumerBez, vpnNdOd AS NdOd, vpnVdOd AS VdOd, vpnNeplOd AS NeplatitOd,
              vpnKdND AS KdNd, vpnKdVD AS KdVd, vpnKdNepl AS KdNepl, vpnKracDavky AS ProcKracDavky, vpnKracOd AS KraceniOd, vpnKracDo AS KraceniDo,
              vpnPd AS Pd, vpnPdBez AS PdBez, vpnKd AS Kd, vpnKdBez AS KdBez, vpnKdProplac AS KdProplac, vpnKdCelk AS KdCelkem, vpnKdRok AS KdRok,
              vpn_mdkodId, vpn_obdId, vpnZV, vpnZlikvid, #Further#
            FROM vpnDavkyNP JOIN acvZamestnanci ON kda_obdId=#PeriodTo# AND kdaId=vpn_kdaId LEFT JOIN mdkodZVP ON mdkodId=vpn_mdkodId
            WHERE vpn_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND #Kinds# ORDER BY vpnCisDokl, vpn_obdId, vpnNemocenOd, vpn_mdkodId, vpnId)";

ReportTable& ListBenefits(TacContainer& r, const char* kinds, const char* further)
{
    // Both values fill placeholders in kBenefit, so they must be set before the query runs. Kinds
    // is a condition on vpnDavkyNP, Further a list of more columns without a comma at its end.
    r.Let("Kinds", kinds);
    r.Let("Further", further);
    // Persons are joined as they stand in the last period, so a benefit of somebody without a row
    // in that month is not listed. Year and month stay empty when the report covers one period.
    ReportTable& t = r.Query("DavkyNP", kBenefit);
    t.Fields("Stredisko:t Poznamka:t PokracDavka:t").Persons().Order("CisloDokladu", "CISLODOKL");
    // The centre is filled only in this sort mode; otherwise the field stays as it was created.
    for (const ReportRow& row : t)
        if (r.SortMode == 1) row["Stredisko"] = row["HS"];
    return t;
}

// Leading columns of both lists; each procedure appends its own behind them.
const std::vector<TRepColumnsRec> kBegin{{"CisPrac", "Číslo"}, {"JmenoSlozene", "Jméno zaměstnance"}, {"ObdobiMes", "Měsíc"},
    {"ObdobiRok", "Rok"}, {"PopisDavky", "Dávka"}, {"CisloDokladu", "Doklad"}};

// Employees that were insured on average; a half is rounded to the even number
double AverageHeads(double counted, int months) { return months > 0 ? std::nearbyint(counted / months) : 0; }

}

void PutSums(TacContainer& r, const ReportRow& row, const std::vector<ReportFigure>& figures, const QString& from)
{
    // Sums without grouping give exactly one row even when nothing matches, so taking the first is
    // sound. The text in from may carry its own WHERE. A figure's name serves as the column of the
    // query and as the field of the row, and the value there is replaced, not added to.
    const ReportRow sums = r.Rows("SELECT " + SumsOf(figures) + " FROM " + from).At(0);
    for (const ReportFigure& figure : figures) row[figure.name] = sums.Number(figure.name);
}

// The text in which goes behind an existing WHERE, so it must begin with AND. Values are added to
// what the row holds, which is why the caller fills it with zeros first.
void AddBenefits(TacContainer& r, const ReportRow& t, const QString& which)
{
    // No document has this number, so the first row always differs from the one before. A missing
    // number is read as 0.
    int before = -1;
    for (const ReportRow& row : r.Rows(R"(
            SELECT vpn_mdkodId, vpn_obdId, ISNULL(vpnCisDokl,0) AS Doklad, ISNULL(vpnKdND,0)+ISNULL(vpnKdVD,0) AS Kd, ISNULL(vpnPenND,0)+ISNULL(vpnPenVD,0) AS Castka
            FROM vpnDavkyNP WHERE vpn_obdId BETWEEN #PeriodFrom# AND #PeriodTo# )"
             + which + " ORDER BY vpn_kdaId, vpn_obdId, vpnCisDokl, vpnId")) {
        // The remembered number moves on before the group is looked up, so a skipped row counts as
        // the previous one too. The comparison relies on the query's order, which keeps rows of
        // one document in a month together.
        const int code = row.Int("vpn_mdkodId"), document = row.Int("Doklad"), last = std::exchange(before, document);
        const auto* const total = std::ranges::find(kBenefitTotals, code / 100, &BenefitTotal::hundred);
        if (total == std::end(kBenefitTotals)) continue;
        t.Add(total->days, row.Number("Kd"));
        t.Add(total->amount, row.Number("Castka"));
        // A document's number begins with the month in which it was opened.
        const bool isNew = code % 100 != 0 && document / 1000 == row.Int("vpn_obdId") % 10000 && document != last;
        if (*total->cases && (isNew || total->isEachRowACase)) t.Add(total->cases, 1);
    }
    // Runs after the loop because it adds up finished sums. Field names are put together from kind
    // and unit, for example NemocKd and NemocCastka, so renaming a field breaks this without a
    // compile error.
    for (const char* const what : {"Kd", "Castka"})
        for (const char* const kind : {"Nemoc", "NeprUraz", "PracUraz", "NemPovol", "Karantena"})
            t.Add(QString("NemocCelkem") + what, t.Number(QString(kind) + what));
    // Needs the total for sickness from the loop above. Only amounts are added up here, not days.
    for (const char* const kind : {"NemocCelkem", "Osetr", "Ppm", "Vpmt"}) t.Add("UhrnDavekCelkem", t.Number(QString(kind) + "Castka"));
}

// Benefits that the employer paid himself, until 2008
static void Pam750Data(TacContainer& r)
{
    r.ForPeriod();
    // Read once here; premiums and heads are summed only for a report that is not limited to
    // chosen persons.
    const bool isOfAll = !r.SelectPersons;
    // A missing vpnZV counts as 0 and belongs to this list. The same condition goes to AddBenefits
    // below, so that the summary covers the kinds of payment that are listed.
    ReportTable& t = ListBenefits(
        r, "ISNULL(vpnZV,0)<2", R"(vpnPrumCely AS PrumerNezkr, vpnPrumerNP AS PrumerNP, vpnPrumerND AS PrumerNd, vpnPrumerVD AS PrumerVd,
              vpnHod1Den AS Hod1den, vpnPenND AS PenNd, vpnPenVD AS PenVd, vpnPenKrac AS PenKrac, ISNULL(vpnPenND,0)+ISNULL(vpnPenVD,0) AS PenCelkem)");
    for (const ReportRow& row : t) {
        // There is room for one note: a later condition overwrites an earlier one, so the order of
        // these three lines is their priority.
        if (row.Int("CisloDokladuOprava") > 0) row["Poznamka"] = "O. " + row.Text("CisloDokladuOprava");
        if (row.Number("ProcKracDavky") > 0) row["Poznamka"] = "K. " + row.Text("ProcKracDavky") + " / " + row.Text("PenKrac");
        if (row.Number("PrumerBez") > 0) row["Poznamka"] = "B. " + row.Text("PrumerBez");
        // A benefit that is not closed by vpnZlikvid is marked as going on.
        if (!row["vpnZlikvid"].ToBool()) row["PokracDavka"] = "dále";
    }
    t.Columns(kBegin).Columns({{"NemocenOd", "Od"}, {"NemocenDo", "Do"}, {"PokracDavka", "Trvá"}, {"PrumerNP", "Denní základ"},
        {"KdCelkem", "Dny"}, {"PenCelkem", "Částka", Summed}, {"Poznamka", "Poznámka"}});

    ReportTable& summary = r.Table("Souhrn", kBenefitFields);
    const ReportRow s = summary.Add();
    // AddBenefits adds to these fields, so they need a number to begin with.
    summary.FillWithZeros();
    summary.Title("Souhrn").Down().Columns({{"PocetPrac", "Počet zaměstnanců"}, {"UhrnZakladu", "Úhrn vyměřovacích základů"},
        {"UhrnPojistneho", "Úhrn pojistného"}, {"NemocKd", "Nemoc, dny"}, {"NemocCastka", "Nemoc"}, {"NeprUrazKd", "Nepracovní úrazy, dny"},
        {"NeprUrazCastka", "Nepracovní úrazy"}, {"PracUrazKd", "Pracovní úrazy, dny"}, {"PracUrazCastka", "Pracovní úrazy"},
        {"NemPovolKd", "Nemoci z povolání, dny"}, {"NemPovolCastka", "Nemoci z povolání"}, {"KarantenaKd", "Karanténa, dny"},
        {"KarantenaCastka", "Karanténa"}, {"NemDavPocNovPripadu", "Nové případy"}, {"NemocCelkemKd", "Nemocenské celkem, dny"},
        {"NemocCelkemCastka", "Nemocenské celkem"}, {"OsetrKd", "Ošetřovné, dny"}, {"OsetrCastka", "Ošetřovné"},
        {"PpmPocNovychPripadu", "Mateřství, nové případy"}, {"PpmKd", "Mateřství, dny"}, {"PpmCastka", "Mateřství"},
        {"VpmtPocPripadu", "Vyrovnávací příspěvky, případy"}, {"VpmtKd", "Vyrovnávací příspěvky, dny"},
        {"VpmtCastka", "Vyrovnávací příspěvky"}, {"UhrnDavekCelkem", "Dávky celkem"}, {"RozdilPojDavek", "Pojistné bez dávek"}});
    AddBenefits(r, s, "AND ISNULL(vpnZV,0)<2 AND vpn_kdaId IN (#Employments#)");
    if (!isOfAll) return;
    r.Let("Seen", "+0 IN (#VisibleEmployments#)"); // +0: found by their months, not each employment with all that it has
    // The count of heads comes from a payslip line too and is summed over the months of the
    // period; it becomes an average only below.
    PutSums(r, s, {{"UhrnPojistneho", "", "vpaPen", CodeList("700 850").In()}, {"PocetPrac", "", "vpaPocet", "vpa_mdkodId=9700"}},
        "vpaVyplPaska WHERE vpa_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vpa_kdaId #Seen#");
    PutSums(
        r, s, {{"UhrnZakladu", "", "vkdZaklSoz"}}, "vkdMzdList WHERE vkd_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vkd_kdaId #Seen#");
    // A sum of 21 over two months is 10.5 and gives 10, while 23 gives 11.5 and 12.
    s["PocetPrac"] = AverageHeads(s.Number("PocetPrac"), r.Months());
    // Depends on both the premium sums from above and the total that AddBenefits left in the row.
    s["RozdilPojDavek"] = s.Number("UhrnPojistneho") - s.Number("UhrnDavekCelkem");
}

namespace {

// Long decision numbers leave no room for the benefit's name.
QString ShortBenefit(int code)
{
    // The last two digits decide, so 6980 gives PPM. An empty answer tells the caller to keep the
    // full name.
    switch (code % 100) {
    case 11: return "Dl.OČR";
    case 70: return "VPTM";
    case 80: return "PPM";
    case 90: return "OPP";
    default: return {};
    }
}

// The last of them that applies stands there; a star behind it means that the benefit goes on.
QString NoteOf(const ReportRow& row, bool isQuarantineAllowance)
{
    constexpr int kExtra = 3; // vpnZV of what is paid later
    const int way = row.Int("vpnZV");
    QString note;
    // From here to the star an applicable line replaces the note, so a reference to the first
    // document has the highest priority and a corrected document the lowest.
    if (row.Int("CisloDokladuOprava") > 0) note = "ČD " + row.Text("CisloDokladuOprava");
    // Tests for a missing number, not for zero: a row with 0 in this column gets no such note.
    if (way == kExtra && row["CisloDokladuOprava"].IsNull() && !isQuarantineAllowance) note = "doplaceno";
    if (row.Number("PenZadrzeno") > 0) note = "N " + row.Text("PenZadrzeno");
    if (row.Number("ProcKracDavky") > 0) note = "KR " + row.Text("vpnPenNahrKrac") + ' ';
    if (row.Number("PrumerBez") > 0) note = "BP " + row.Text("PrumerBez");
    if (row.Int("vpnCisDoklPrvni") > 0) note = "DO " + row.Text("vpnCisDoklPrvni");
    // The star is appended and not assigned, so it keeps the note. What is paid later does not get
    // one, even if it is still open.
    if (!row["vpnZlikvid"].ToBool() && way != kExtra) note += note.isEmpty() ? "*" : " *";
    return note;
}

}

// Sick pay and benefits that the office pays, each by its document
static void Pam751Data(TacContainer& r)
{
    constexpr int kQuarantineAllowance = 6908, kPaidByOffice = 5; // vpnZV
    r.ForPeriod();
    // Sorting by the index with IDXKOD switches the list from centres to kinds of benefit, with
    // groups and their own headings.
    const bool isOfAll = !r.SelectPersons, isByKind = r.SortIndex.contains("IDXKOD");
    if (isByKind) r.SetValue("P130", r.Paging ? 2 : 1);
    // Takes the rows that Pam750Data leaves out, as the limit between them is vpnZV 2. Udaj_1 to
    // Udaj_4 change their source when vpnZV is above 4, so a layout must read them together with
    // the kind of payment.
    ReportTable& t = ListBenefits(r, "vpnZV>=2",
        R"(vpnCisRozhod, vpnHod1Den, vpnHodPoslDen, vpnPdNd AS PdNd, vpnPdVd AS PdVd, ISNULL(vpnPdNd,0)+ISNULL(vpnPdVd,0) AS PdNahrCelk,
              vpnHodNd AS HodNd, vpnHodVd AS HodVd, vpnHodNepl AS HodNepl, vpnPdProplac AS PdProplac, vpnPenNahrNd AS PenNahrNd, vpnPenNahrVd AS PenNahrVd,
              ISNULL(vpnPenNahrNd,0)+ISNULL(vpnPenNahrVd,0) AS PenCelkem, vpnPenZadrzeno AS PenZadrzeno, vpnPenNahrKrac, vpnCisDoklPrvni,
              CASE WHEN vpnZV>4 THEN vpnCSSZHod1Den ELSE vpnPrumCely END AS Udaj_1, CASE WHEN vpnZV>4 THEN vpnCSSZPd1Den ELSE vpnPrumerNP END AS Udaj_2,
              CASE WHEN vpnZV>4 THEN vpnCSSZHodPoslDen ELSE vpnPrumerNd END AS Udaj_3, CASE WHEN vpnZV>4 THEN vpnCSSZPDPoslDen ELSE vpnPrumerVd END AS Udaj_4,
              vpnKdOdprac AS KdOdprac, vpnPraceVeDnech,
              (SELECT COUNT(*) FROM zkdSrazky WHERE kds_obdId=vpn_obdId AND kds_kdoId=vpn_kdoId AND kds_mdkodId/100=73) AS PocetEx)");
    // Fields that the query does not deliver under these names; the loop below fills some of them,
    // and the rest stay empty unless something else sets them.
    t.Fields("TrideniTxt:t CisRozhod:t Hod1den HodPoslDen PrumerNP PrumerNezkr PrumerNd PrumerVd PenNahrKrac PenKrac CSSZDatumOd:d "
             "Exekuce:t PraceVeDnech:t");
    for (const ReportRow& row : t) {
        const int code = row.Int("vpn_mdkodId");
        // The quarantine allowance is shown without a decision number and keeps its name.
        if (code != kQuarantineAllowance) {
            // Shortened only for codes above 6910 with a decision number of more than 10
            // characters. With 6911 and a long number the name becomes Dl.OČR; a code that
            // ShortBenefit does not know keeps its own.
            const QString name = code > 6910 && row.Text("vpnCisRozhod").trimmed().size() > 10 ? ShortBenefit(code) : QString();
            if (!name.isEmpty()) row["PopisDavky"] = name;
            row["CisRozhod"] = row["vpnCisRozhod"];
        }
        // For benefits paid by the office these two fields stay empty; their hours are in the Udaj
        // columns instead.
        if (row.Int("vpnZV") < kPaidByOffice) row.Set({{"Hod1den", row["vpnHod1Den"]}, {"HodPoslDen", row["vpnHodPoslDen"]}});
        row["Poznamka"] = NoteOf(row, code == kQuarantineAllowance);
        if (row.Int("PocetEx") > 0) row["Exekuce"] = 'A' + row.Text("PocetEx");
        // The stored text ends with a semicolon, which becomes the separator before the total:
        // "3-5;9-9;" turns into "3-5; 9-9; celkem 4 Kd" when KdOdprac is 4.
        if (const QString days = row.Text("vpnPraceVeDnech"); !days.isEmpty())
            row["PraceVeDnech"] =
                "zaměstnanec vykonával práci ve dnech: " + QString(days).replace(";", "; ") + "celkem " + row.Text("KdOdprac") + " Kd";
        // Default heading for a list by centre; the branch below replaces it for a list by kind.
        row["TrideniTxt"] = row["Stredisko"];
    }
    if (isByKind) {
        // Read once for all codes from 6000 to 6999 and searched in memory, instead of a query for
        // each row.
        const ReportRows names = r.Rows("SELECT mdkodId, mdkodNazev FROM mdkodZVP WHERE mdkodId/1000=6");
        for (const ReportRow& row : t) {
            const ReportRows kind = names.Where({{"mdkodId", row["vpn_mdkodId"]}});
            // The register's name goes first because PopisDavky may have been shortened above;
            // otherwise one kind could fall apart into two groups.
            const Variant name = kind.Count() > 0 ? kind.At(0)["mdkodNazev"] : row["PopisDavky"];
            // The centre is overwritten too, so it can no longer be read from the row after this.
            row.Set({{"Trideni", row["DruhDavky"]}, {"TrideniTxt", name}, {"Stredisko", name}});
        }
        t.Group("TrideniTxt", "DruhDavky");
    }
    t.Columns(kBegin).Columns({{"CisRozhod", "Rozhodnutí"}, {"NemocenOd", "Od"}, {"NemocenDo", "Do"}, {"Kd", "Dny"},
        {"PdNahrCelk", "Dny náhrady"}, {"HodVd", "Hodiny náhrady"}, {"PenCelkem", "Náhrada mzdy", Summed},
        {"PenZadrzeno", "Zadrženo", Summed}, {"Exekuce", "Exekuce"}, {"Poznamka", "Poznámka"}, {"PraceVeDnech", "Práce při nemoci"}});

    ReportTable& summary = r.Table("Souhrn",
        "PocetPrac UhrnZakladu UhrnZaklDuchP UhrnPojistneho UhrnPojDuchP UhrnNahrad UhrnNahrOdpocet RozdilPojNahr UhrnDavekCelkem "
        "RozdilPojDavek SlUhrnZakladu SlPocetPrac SlevaUhrn");
    // The row is added even when the report is for chosen persons; it then stays without sums, and
    // the table without a title and columns.
    const ReportRow s = summary.Add();
    if (!isOfAll) return;
    r.Let("Seen", "+0 IN (#VisibleEmployments#)"); // +0: found by their months, not each employment with all that it has
    // Codes 7001 and 8501 are kept out of the general premium and summed on their own, so that the
    // differences below can add both without counting anything twice.
    PutSums(r, s,
        {{"PocetPrac", "", "vpaPocet", "vpa_mdkodId=9700"}, {"UhrnPojistneho", "", "vpaPen", CodeList("700 850 !7001 !8501").In()},
            {"UhrnPojDuchP", "", "vpaPen", CodeList("7001 8501").In()}, {"UhrnNahrad", "", "vpaPen", CodeList("310").In()},
            {"UhrnNahrOdpocet", "", "vpaPen", CodeList("8520 8523").In()}, {"SlevaUhrn", "", "vpaPen", CodeList("8524").In()},
            {"UhrnDavekCelkem", "", "vpaPen", CodeList("60-68").In()}},
        "vpaVyplPaska WHERE vpa_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vpa_kdaId #Seen#");
    // Kept as a placeholder because two queries use the same sheets; Seen must be set before it is
    // used within.
    r.Let("Sheets", "vkdMzdList WHERE vkd_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vkd_kdaId #Seen#");
    // The last figure has a condition of its own, so one query gives the base of all sheets and
    // that of the sheets with a discount.
    PutSums(r, s,
        {{"UhrnZakladu", "", "vkdZaklSOZ"}, {"UhrnZaklDuchP", "", "vkdZaklDuchPoj"},
            {"SlUhrnZakladu", "", "vkdZaklSOZ", "vkdSlevaSozKod IS NOT NULL"}},
        "#Sheets#");
    // Counts people, not employments or months: somebody with two employments over three months is
    // one. This is why it is not averaged like PocetPrac.
    s["SlPocetPrac"] = r.Rows("SELECT COUNT(DISTINCT vkd_kdoId) AS Lidi FROM #Sheets# AND vkdSlevaSozKod IS NOT NULL").At(0)["Lidi"];
    // Both ends are included: 202311 to 202402 gives 12 + 2 - 11 + 1 = 4.
    const int months = (r.PeriodTo / 100 - r.PeriodFrom / 100) * 12 + r.PeriodTo % 100 - r.PeriodFrom % 100 + 1;
    s["PocetPrac"] = AverageHeads(s.Number("PocetPrac"), months);
    // Reads fields that PutSums has just filled, so it must stay behind both calls.
    s["RozdilPojNahr"] = s.Number("UhrnPojistneho") + s.Number("UhrnPojDuchP") - s.Number("UhrnNahrOdpocet") - s.Number("SlevaUhrn");
    // Continues from the difference computed in the line before; the two cannot change places.
    s["RozdilPojDavek"] = s.Number("RozdilPojNahr") - s.Number("UhrnDavekCelkem");
    summary.Title("Souhrn").Down().Columns({{"PocetPrac", "Počet zaměstnanců"}, {"UhrnZakladu", "Úhrn vyměřovacích základů"},
        {"UhrnZaklDuchP", "Základy jen na důchodové pojištění"}, {"UhrnPojistneho", "Úhrn pojistného"},
        {"UhrnPojDuchP", "Pojistné jen na důchodové pojištění"}, {"UhrnNahrad", "Náhrady mzdy při nemoci"},
        {"UhrnNahrOdpocet", "Odpočet z náhrad"}, {"SlPocetPrac", "Zaměstnanců se slevou na pojistném"},
        {"SlUhrnZakladu", "Jejich vyměřovací základy"}, {"SlevaUhrn", "Slevy na pojistném"}, {"RozdilPojNahr", "Pojistné k úhradě"},
        {"UhrnDavekCelkem", "Dávky vyplacené zaměstnavatelem"}, {"RozdilPojDavek", "Pojistné bez dávek"}});
}

// The names on the left are what a report is found by, so changing one cuts it off from whoever
// asks for it.
const ReportProcedures kSickness{{"pam750", Pam750Data}, {"pam751", Pam751Data}};
