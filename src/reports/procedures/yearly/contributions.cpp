// What is put aside from wages for pensions, life insurance and unions.
#include "payroll/calc/code_list.h"
#include "reports/procedures/yearly/year_papers.h"
#include "reports/procedures/yearly/yearly_reports.h"
#include <cmath>

namespace {

constexpr int kLastSplit = 200712; // until then the employer paid from profit what was above a part of the base
constexpr int kSavingsByPerson = 201312; // until then one row for each person

// The captions are empty because the columns are named by hand below, differently before and after
// kLastSplit. The query lists the same codes once more, so a code added here must be added there
// too.
const std::vector<ReportFigure> kPensions{{"PrispOsoby", "", "vpaPen", CodeList("7830").In()},
    {"PripocDan", "", "vpaPen", CodeList("8010").In()}, {"PrispFiZisk", "", "vpaPen", CodeList("8101").In()},
    {"PrispFiNakl", "", "vpaPen", CodeList("8102 8104-8108").In()}};

// By which the payment is found: symbols of an account, or the numbers of a contract
QString PaymentText(const ReportRow& row)
{
    // An account outweighs a contract: its symbols are used even when subHromPl is 1.
    const bool isAccount = !row["vpa_cucId"].IsNull(), isContract = row.Int("subHromPl") == 1;
    QStringList texts;
    // Empty values leave no label behind. An account with the variable symbol 123 alone gives "vs
    // 123"; a contract without an account, numbered 45 and 6, gives "sml. 45 id. 6". The first
    // entry names the tuple type for the braces after it.
    for (const auto& [label, ofContract, value] : {std::tuple("vs ", "sml. ", row.Text(isAccount ? "cucVariabilni" : "vpaEvidCis1")),
             {"ss ", "id. ", row.Text(isAccount ? "cucSpecificky" : "vpaEvidCis2")}})
        if (!value.isEmpty()) texts.append((isContract && !isAccount ? ofContract : label) + value);
    return texts.join(' ');
}

// What pension savings take from a wage is filed with the tax office, so its lists hold everybody.
constexpr char kSavers[] = "FROM vkdMzdList JOIN kdOsoba ON kdoId=vkd_kdoId WHERE vkdZvSOZ=2";
// The result takes the name of one of its sources. A query that groups must therefore list both
// source columns in GROUP BY, as the alias can't stand there.
constexpr char kSaver[] = "kdoPrijmeni, kdoJmeno, ISNULL(kdoCisloPojSZ,kdoRodCislo) AS kdoRodCislo";

}

// The month's people stand first in the query: sought by each person's key, all of them would be read again for each.
static void Pam869Data(TacContainer& r)
{
    constexpr int kMaximumType = 50; // of payroll parameters: per cent of the base
    r.ForPeriod();
    // The last month decides for the whole period, even if it began under the other rule.
    const bool isSplit = r.PeriodTo <= kLastSplit, isByFund = r.SortIndex.contains("PF");
    r.SetValue("P130", r.Paging ? 0 : 1);
    r.Let("Sums", SumsOf(kPensions));
    // The column must exist either way, as it is summed below; later periods get a floating zero.
    r.Let("Base", isSplit ? "Zaklad" : "0e0");
    // L has one row for a person and month, V the base of that month over all the person's wage
    // sheets; a month without a sheet drops out. Personal data come from the main employment in
    // the last month, so somebody no longer there then is not listed. The fund's name is preferred
    // to the account, and with neither the text is empty.
    ReportTable& t = r.Query("PenzeDetail", R"(
            SELECT kdoId AS ID, kdaId, kdaCisPrac, kdoOsCis, kdoInternalName AS JmenoSlozene, hsCislo, hsNazev, hsCislo+' '+ISNULL(hsNazev,'') AS HS, kdaVS, posCode, posName,
              Vedouci, L.*, vpa_obdId/100 AS Rok, vpa_obdId%100 AS Mesic, #Base# AS ZaklSOZ, 0e0 AS PrispCelk, subNazev, subHromPl, cucVariabilni, cucSpecificky,
              CASE WHEN subId IS NOT NULL THEN subNazev WHEN cucId IS NOT NULL THEN dbo.acfGetBankUcet(cucId,1,1,0) ELSE '' END AS PenzFond
            FROM acvZamestnanci CROSS JOIN (
              SELECT vpa_kdoId, vpa_obdId, #Sums#, MAX(vpa_subId) AS vpa_subId, MAX(vpa_cucId) AS vpa_cucId, MAX(vpaEvidCis1) AS vpaEvidCis1, MAX(vpaEvidCis2) AS vpaEvidCis2
              FROM vpaVyplPaska WHERE vpa_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vpaPen<>0 AND vpa_mdkodId IN (7830,8010,8101,8102,8104,8105,8106,8107,8108)
              GROUP BY vpa_kdoId, vpa_obdId) L
            JOIN (SELECT vkd_kdoId, vkd_obdId, SUM(vkdZaklSOZ) AS Zaklad FROM vkdMzdList WHERE vkd_obdId BETWEEN #PeriodFrom# AND #PeriodTo# GROUP BY vkd_kdoId, vkd_obdId) V
              ON vkd_kdoId=vpa_kdoId AND vkd_obdId=vpa_obdId
            LEFT JOIN cisSubject ON subId=vpa_subId LEFT JOIN cisUcet ON cucId=vpa_cucId
            WHERE kda_obdId=#PeriodTo# AND kdaPrimarniPP=1 AND kdoId=vpa_kdoId AND kdoId IN (#People#) ORDER BY vpa_obdId)");
    t.FillWithZeros().Fields("IdentPlatby:t").Persons();
    if (isByFund) t.Order("PenzFond").Group("PenzFond");
    for (const ReportRow& row : t) {
        row["IdentPlatby"] = PaymentText(row);
        // After the split ended nothing is shown as paid from profit, whatever the lines of code
        // 8101 hold.
        if (!isSplit) row["PrispFiZisk"] = 0.;
        // Payments without a subject are sorted under one common heading, although PenzFond shows
        // their own accounts.
        row["Trideni"] = isByFund ? Variant(row["vpa_subId"].IsNull() ? "Individuální platby" : row.Text("subNazev"))
            : r.SortMode == 1     ? Variant(row.Text("hsCislo") + ' ' + row.Text("hsNazev"))
                                  : Variant();
    }
    t.Columns({{"kdaCisPrac", "Číslo"}, {"JmenoSlozene", "Jméno zaměstnance"}, {"hsCislo", "HS"}, {"hsNazev", "HS název"}, {"kdaVS", "VS"},
        {"posCode", "Kód prac."}, {"posName", "Pracoviště"}, {"Vedouci", "Vedoucí"}, {"vpa_obdId", "Obdobi"}});
    if (isSplit)
        t.Columns({{"ZaklSOZ", "Základ pro poj.", Summed}, {"PrispFiNakl", "Přísp.firma-nakl", Summed},
            {"PrispFiZisk", "Přísp.firma-zisk", Summed}, {"PripocDan", "z toho připoč. k dani", Summed}});
    else
        t.Columns({{"PrispFiNakl", "Příspěvek org.", Summed}, {"PripocDan", "z toho přípoč. k dani a poj.", Summed}});
    t.Columns({{"PrispOsoby", "Částka zam.", Summed}, {"PenzFond", "Fond"}, {"IdentPlatby", "Identifikace platby"}});

    // The row valid in the last month sets the percentage for the whole period.
    const ReportRows maxima =
        r.Rows("SELECT parValNum FROM mzdParams WHERE parId=dbo.ParameterRow(" + QString::number(kMaximumType) + ",#PeriodTo#)");
    // With no row found this is 0, which is read below as 100, so the limit becomes the whole
    // base.
    const double percent = maxima.Count() > 0 ? maxima.At(0).Number("parValNum") : 0;
    const QString group = isByFund ? "PenzFond" : "HS";
    // Months are added up for each person before the limit is applied, so a high month can be
    // offset by a low one. By funds, a person has a row for each fund.
    ReportTable& people = r.Sums("PenzeSumaId", t, "ID;" + group)
                              .Fields("PrispNaklMax")
                              .Detail("PenzeDetail", isByFund ? "ID;PenzFond" : "ID", isByFund ? "ID;PenzFond" : "ID");
    for (const ReportRow& row : people) {
        // Rounded down to whole crowns: 3 per cent of 25,430 is 762.90, so at most 762. A
        // contribution of 1,000 then has an excess of 238.
        const double most = std::floor(row.Number("ZaklSOZ") * (percent == 0 ? 100 : percent) / 100),
                     excess = row.Number("PrispFiNakl") - most;
        row["PrispNaklMax"] = most;
        // PrispNaklMax is filled in any case, but amounts are moved only in periods of the split
        // and when grouped by cost centre.
        if (!isSplit || isByFund || excess <= 0) continue;
        // Added to what the lines already paid from profit, and taken from the costs in the next
        // step, so the employer's total stays the same.
        row.Add("PrispFiZisk", excess);
        row["PrispFiNakl"] = most;
    }
    // Summed from `people` and not from the months, so it must come after the loop that moves the
    // excess.
    ReportTable& all = r.Sums("PenzeCelkem", people, group).Fields("ZZ:i GroupRekap:t").Title("Celkem");
    // One column name for either grouping, so order and caption needn't know which was chosen.
    for (const ReportRow& row : all) row.Set({{"ZZ", 0}, {"GroupRekap", row[group]}});
    all.Order("GroupRekap")
        .Columns({{"GroupRekap", isByFund ? "Fond" : "Středisko"}, {"PrispOsoby", "Částka zam.", Summed},
            {"PrispFiNakl", "Příspěvek org.", Summed}, {"PrispFiZisk", "Ze zisku", Summed}, {"PripocDan", "Připočteno k dani", Summed}});
}

// Looks at the last month of the period alone. A wage sheet is listed if it has a kind of activity
// or a base other than zero.
static void Pam772Data(TacContainer& r)
{
    r.ForPeriod();
    r.Let("Savers", QString(kSavers) + " AND vkd_obdId=#PeriodTo# AND (vkdDruhCinSoz IS NOT NULL OR ISNULL(vkdZaklSOZ,0)<>0)");
    r.Let("Saver", kSaver);
    // The later form doesn't add up, so somebody with two wage sheets has two rows. The person's
    // key in the order keeps them together among people of the same name, the larger deduction
    // first.
    ReportTable& people = r.Query("Rozpis",
        r.PeriodTo <= kSavingsByPerson
            ? "SELECT vkd_kdoId, SUM(vkdDuchSpor) AS vkdDuchSpor, SUM(vkdZaklSOZ) AS vkdZaklSoz, #Saver# #Savers# GROUP BY vkd_kdoId, "
              "kdoPrijmeni, kdoJmeno, kdoCisloPojSZ, kdoRodCislo ORDER BY kdoPrijmeni, kdoJmeno"
            : "SELECT vkd_kdoId, vkdDuchSpor, vkdZaklSOZ AS vkdZaklSoz, #Saver# #Savers# ORDER BY kdoPrijmeni, kdoJmeno, vkd_kdoId, "
              "vkdDuchSpor DESC");
    people
        .Columns({{"kdoPrijmeni", "Příjmení"}, {"kdoJmeno", "Jméno"}, {"kdoRodCislo", "Rodné číslo"},
            {"vkdZaklSoz", "Vyměřovací základ", Summed}, {"vkdDuchSpor", "Sražené pojistné", Summed}})
        .SignedBelow("Podpis");
    // A sum without GROUP BY returns a row even when nothing was found; HAVING removes it, so an
    // empty list has no row of totals.
    r.Query("Soucty", "SELECT SUM(vkdDuchSpor) AS vkdDuchSpor, SUM(vkdZaklSOZ) AS vkdZaklSoz #Savers# HAVING COUNT(*)>0");
}

// The same savers over the months of a year, one row for a person, with marks for the months in
// which a wage sheet was found. Unlike the monthly list, it sets no condition on base or kind of
// activity.
static void Pam873Data(TacContainer& r)
{
    ChooseMonthsOfYear(r);
    r.Let("Saver", kSaver);
    r.Let("Savers", QString(kSavers) + " AND vkd_obdId BETWEEN #PeriodFrom# AND #PeriodTo#");
    // Being in #Savers# is condition enough, hence 1=1. A month is marked twice, as 1 or 0 in M
    // and as A or N in E. MAX gives the mark if one of several sheets belongs to that month.
    ReportTable& people = r.Query("Rozpis",
        "SELECT vkd_kdoId, #Saver#, SUM(vkdDuchSpor) AS vkdDuchSpor, " + MonthFlags("1=1") + " AS Mesice, "
            + EachMonth(
                "MAX(CASE WHEN vkd_obdId%100=$m THEN 1 ELSE 0 END) AS M$m, MAX(CASE WHEN vkd_obdId%100=$m THEN 'A' ELSE 'N' END) AS E$m")
            + " #Savers# GROUP BY vkd_kdoId, kdoPrijmeni, kdoJmeno, kdoCisloPojSZ, kdoRodCislo ORDER BY kdoPrijmeni, kdoJmeno");
    people.Columns({{"kdoPrijmeni", "Příjmení"}, {"kdoJmeno", "Jméno"}, {"kdoRodCislo", "Rodné číslo"}});
    PrintMonths(people, {{"Mesice", "V měsících"}}).Columns({{"vkdDuchSpor", "Sražené pojistné", Summed}}).SignedBelow("Podpis");
    r.Query("Soucty", "SELECT vkd_obdId%100 AS Mes, SUM(vkdDuchSpor) AS vkdDuchSpor #Savers# GROUP BY vkd_obdId ORDER BY vkd_obdId");
    r.Query("Uhrn", "SELECT SUM(vkdDuchSpor) AS vkdDuchSpor #Savers# HAVING COUNT(*)>0");
}

// Adds up code 7750 by employment, so somebody with two employments can have two rows. An
// employment missing in the last month is left out, even if it paid earlier in the period.
static void Pam776Data(TacContainer& r)
{
    r.ForPeriod();
    LetEmployee(r);
    r.Query("Odbory", R"(
            SELECT #Employee#, kdoUsekOdboru, vpa_kdaId AS Id, Prispevek FROM acvZamestnanci
            JOIN (SELECT vpa_kdaId, SUM(vpaPen) AS Prispevek FROM vpaVyplPaska WHERE vpa_mdkodId=7750 AND vpa_obdId BETWEEN #PeriodFrom# AND #PeriodTo# GROUP BY vpa_kdaId) L
              ON vpa_kdaId=kdaId WHERE kda_obdId=#PeriodTo#)")
        .Persons()
        .Columns({{"kdaCisPrac", "Číslo"}, {"JmenoSlozene", "Jméno zaměstnance"}, {"hsCislo", "Středisko"}, {"hsNazev", "Název střediska"},
            {"kdaVS", "VS"}, {"Prispevek", "Příspěvek", Summed}});
}

// What a member paid to his union, for his tax return: of twelve months at most
static void Pam876Data(TacContainer& r)
{
    constexpr int kMonthsOnPaper = 12;
    if (!ChooseMonthsOfPapers(r, "BFpam876")) return;
    r.ForPeriod();
    r.LetPicked("kdoId");
    // Numbers of months are read from the table of periods, which leaves out those not set up and
    // needs no arithmetic across the end of a year.
    const ReportRows periods = r.Rows("SELECT obdId FROM cisObdobi WHERE obdId BETWEEN #PeriodFrom# AND #PeriodTo# ORDER BY obdId");
    ReportTable& labels = r.Table("Labels", "");
    // One row, which gets a field for each month in the loop.
    labels.Add();
    QString sums;
    std::vector<TRepColumnsRec> months;
    int last = 0;
    // Twelve columns and labels are made whatever the period, so Prisp01 to Prisp12 exist even for
    // a shorter one. Missing months have period 0, which no line is expected to match, and an
    // empty label; they get no printed column.
    for (int i = 1; i <= kMonthsOnPaper; ++i) {
        const QString number = QStringLiteral("%1").arg(i, 2, 10, QChar('0'));
        const int period = i <= periods.Count() ? periods.At(i - 1).Int("obdId") : 0;
        const QString label = period ? QStringLiteral("%1/%2").arg(period % 100).arg(period / 100) : QString();
        sums += QStringLiteral(", SUM(CASE WHEN vpa_obdId=%1 THEN vpaPen ELSE 0 END) AS Prisp").arg(period) + number;
        labels.Fields("Label" + number + ":t").At(0)["Label" + number] = label;
        if (!period) continue;
        months.push_back({"Prisp" + number, label, Crowns});
        // Ends at the last month on the paper. Of 202301 to 202403 the first twelve are taken, so
        // this is 202312.
        last = period;
    }
    r.SetValue("P901", last / 100);
    // Limits PrispRok to the months printed, so that the total agrees with them when the period is
    // longer. It stays 0 if no month was found, and then nobody is listed.
    r.Let("Last", QString::number(last));
    r.Let("Sums", sums);
    ReportTable& people = r.Query("Odbory", R"(
            SELECT kdaId, kdoId, kdoId AS ID, kdoDatNar, kdoPohlavi, JmenoSlozene, kdaCisPrac AS CisPrac, kdoInternalName AS Jmeno, hsCislo AS CisStred, hsNazev, kdaVS, L.*
            FROM acvZamestnanci JOIN (
              SELECT vpa_kdoId, SUM(vpaPen) AS PrispRok #Sums# FROM vpaVyplPaska WHERE vpa_mdkodId=7750 AND vpaPen<>0 AND vpa_obdId BETWEEN #PeriodFrom# AND #Last#
              GROUP BY vpa_kdoId) L ON vpa_kdoId=kdoId
            WHERE kda_obdId=#PeriodTo# AND kdaPrimarniPP=1 AND kdoId IN (#People#) #Picked#)");
    people.Persons().Signed("Razítko a podpis zaměstnavatele");
    // People picked by the user are not sorted by name here.
    if (!r.FromSelection) people.Order("Jmeno");
    people
        .Columns({{"JmenoSlozene", "Zaměstnanec"}, {"kdoDatNar", "Datum narození"}, {"Bydliste", "Bydliště"},
            {"PrispRok", "Zaplacené příspěvky odborům", Crowns}})
        .Columns(months);
    AddAddresses(r, "Adresy", people, "Odbory");
}

const ReportProcedures kWageContributions{
    {"pam869", Pam869Data}, {"pam772", Pam772Data}, {"pam873", Pam873Data}, {"pam776", Pam776Data}, {"pam876", Pam876Data}};
