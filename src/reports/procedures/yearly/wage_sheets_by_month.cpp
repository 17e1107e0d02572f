// Yearly wage sheets laid out otherwise: a set of rows for each month, of a person's taxes or of an employment's insurance.
#include "payroll/calc/wage_codes.h"
#include "reports/procedures/yearly/wage_sheet.h"
#include "reports/procedures/yearly/year_papers.h"
#include "reports/procedures/yearly/yearly_reports.h"
#include <QRegularExpression>

namespace {

constexpr int kMonthsOfSheet = 12;

// An employment's income and insurance, with what the employer contributed
const std::vector<ReportFigure> kJobFigures{{"Pocet", "", "CASE WHEN vkdKlVyber IS NULL THEN 0 ELSE 1 END"},
    {"PenZdan", "Zdaněné příjmy", "vkdPenZdanTab+vkdPenZdanZal+vkdPenZdanSr3+vkdPenZdanSr4+vkdPenZdanSr5+vkdPenZdanSr6"},
    {"vkdPenNezdan", "Nezdaněné příjmy", "vkdPenNezdan-vkdPrevod"},
    {"UhrnMezd", "Úhrn mezd", "vkdPenZdanTab+vkdPenZdanZal+vkdPenZdanSr3+vkdPenZdanSr4+vkdPenZdanSr5+vkdPenZdanSr6+vkdPenNezdan-vkdPrevod"},
    {"vkdPripDan", "Připočteno k dani", "vkdPripDan"}, {"PripCelk", "", "ISNULL(Pripocty,0)"}, {"vkdPripDanSr", "", "vkdPripDanSr"},
    {"vkdPripSoz", "", "vkdPripSoz"}, {"vkdPripVzp", "", "vkdPripVZP"}, {"vkdPenNemDav", "Nemocenské dávky", "vkdPenNemDav"},
    {"PrispPenze", "Příspěvky na penzi", "ISNULL(Penze,0)"}, {"PrispZivot", "Příspěvky na životní pojištění", "ISNULL(Zivot,0)"},
    {"PrispOst", "", "ISNULL(Ostatni,0)"}, {"Pojistne", "Pojistné", "vkdPojSOZ+vkdPojVZP+vkdDuchSpor"},
    {"vkdZaklSOZ", "Základ soc. pojištění", "vkdZaklSOZ+vkdZaklDuchPoj"}, {"vkdZaklVZP", "Základ zdr. pojištění", "vkdZaklVZP"},
    {"vkdPojSOZ", "", "vkdPojSOZ"}, {"vkdPojVZP", "", "vkdPojVZP"}, {"vkdDuchSpor", "", "vkdDuchSpor"}};

// A set for each month, in which SQL has #Month#. Those to come are empty.
void AddMonths(TacContainer& r, const QString& name, const QString& sql, const char* key, const char* ofList,
    const std::vector<TRepColumnsRec>& columns = {})
{
    // A set is made for all twelve months even when the period ends earlier, so names such as
    // VKD12 exist in every run.
    for (int month = 1; month <= kMonthsOfSheet; ++month) {
        // With PeriodTo 202405, month 3 becomes 202403, but month 9 stays a bare 9. No period has
        // that value, so the query runs and finds nothing. #Month# has to be set anew before each
        // Query.
        r.Let("Month", QString::number(month > r.PeriodTo % 100 ? month : r.PeriodTo / 100 * 100 + month));
        r.Query(name + QString::number(month), sql).Detail("List", key, ofList).Title(QString::number(month)).Columns(columns);
    }
}

// Sums over some months for each employment, or for each person. Those that say nothing are left out.
QString JobFigures(const QString& months, bool isOfPeople = false)
{
    // months is the tail of a condition, such as "=#Month#" or "BETWEEN ...", because it is put
    // after two different columns: vpa_obdId inside the subquery and vkd_obdId outside it.
    const QString keys = isOfPeople ? "vkd_kdoId" : "vkd_kdoId, vkd_kdaId";
    // For employments the inner join adds kdaCisPrac and keeps the visible ones that have a row
    // for #PeriodTo#. Sums of a person take neither the join nor the limit, so they can exceed the
    // sum of his listed employments.
    const char* const number =
        isOfPeople ? "" : " JOIN acvPracPomer ON kda_obdId=#PeriodTo# AND kdaId=vkd_kdaId AND kdaId IN (#VisibleEmployments#)";
    // The zero test is made on the finished sums, which is why the grouped query is wrapped as V:
    // WHERE can't use an alias of its own SELECT. A row stays if at least one figure differs from
    // zero, including those without a caption.
    QStringList sums, said;
    for (const auto& [name, caption, value, condition] : kJobFigures) {
        sums.append("SUM(" + SheetValue(value) + ") AS " + name);
        said.append(name + "<>0");
    }
    // The payslip lines are summed by period and employment before the join, so a sheet meets one
    // row at most and its own amounts aren't multiplied. The left join keeps sheets without such
    // lines, and ISNULL in kJobFigures turns their missing amounts into 0. Code 8105 counts in
    // Penze, 8131 in Zivot, 8112 and 8120 in Ostatni.
    return "SELECT V.*" + QString(isOfPeople ? "" : ", kdaCisPrac") + " FROM (SELECT " + keys + ", " + sums.join(", ") + R"( FROM vkdMzdList
        LEFT JOIN (
          SELECT vpa_obdId, vpa_kdaId, SUM(CASE WHEN vpa_mdkodId/100=80 THEN vpaPen END) AS Pripocty, SUM(CASE WHEN vpa_mdkodId/10=810 THEN vpaPen END) AS Penze,
            SUM(CASE WHEN vpa_mdkodId/10=813 THEN vpaPen END) AS Zivot, SUM(CASE WHEN vpa_mdkodId/10 IN (811,812) THEN vpaPen END) AS Ostatni
          FROM vpaVyplPaska WHERE vpa_mdkodId/100 IN (80,81) AND vpa_obdId )"
        + months + R"( GROUP BY vpa_obdId, vpa_kdaId) L ON vpa_obdId=vkd_obdId AND vpa_kdaId=vkd_kdaId
        WHERE vkd_kdoId IN (#People#) AND vkd_obdId )"
        + months + " GROUP BY " + keys + ") V" + number + " WHERE " + said.join(" OR ");
}

// All columns that the lines of the usual sheet are made from; rates aren't added up.
QString SheetColumns()
{
    // The columns are picked out of the SQL text of the lines: each word that begins with vkd is
    // taken as a column name, even in the middle of an expression.
    static const QRegularExpression kColumn("vkd\\w+");
    // The map holds a column once however many lines use it, so no alias is given twice by the
    // loop below.
    QMap<QString, bool> isRate;
    for (const auto* const lines : {&kEmploymentLines, &kPersonLines})
        for (const SheetLine& line : *lines)
            for (auto found = kColumn.globalMatch(line.value); found.hasNext();) {
                const QString column = found.next().captured();
                // A column stays a rate only while every line that uses it is marked NoTotal. One
                // line without the mark turns it to false for good, whatever the order of the
                // lines, and it is then summed.
                isRate[column] = isRate.value(column, true) && line.marks & NoTotal;
            }
    // These sums are written out because they have aliases of their own, which the search for vkd
    // names wouldn't give.
    QString columns = "MAX(vkdCisloZP) AS vkdCisloZP, SUM("
        + SheetValue("vkdPenZdanTab+vkdPenZdanZal+vkdPenZdanSr3+vkdPenZdanSr4+vkdPenZdanSr5+vkdPenZdanSr6") + ") AS PenZdan, SUM("
        + SheetValue("vkdPenNezdan-vkdPrevod") + ") AS PenNezdan";
    // Over a single month MAX and SUM give the same for one sheet. Over the year a rate of 10 in
    // two months stays 10, while an amount of 10 becomes 20.
    for (const auto& [column, isOne] : isRate.asKeyValueRange()) columns += (isOne ? ", MAX(" : ", SUM(") + column + ") AS " + column;
    return columns;
}

}

// Taxes: what was earned, taken off and taxed in each month
static void Pam898Data(TacContainer& r)
{
    // Figures without a caption are still selected by the queries and can be used by the layout;
    // they just get no printed column.
    std::vector<TRepColumnsRec> taxes, jobs{{"kdaCisPrac", "Poměr"}};
    for (const ReportFigure& figure : kTaxation)
        if (!figure.caption.isEmpty()) taxes.push_back({figure.name, figure.caption});
    for (const ReportFigure& figure : kJobFigures)
        if (!figure.caption.isEmpty()) jobs.push_back({figure.name, figure.caption});
    ChooseMonthsOfYear(r);
    r.SetValue("ROK", r.PeriodTo / 100);
    ReportTable& list = ListEmployees(
        r, "kdaPrimarniPP=1 AND kdoId IN (SELECT vkd_kdoId FROM vkdMzdList WHERE vkd_obdId BETWEEN #PeriodFrom# AND #PeriodTo#)");
    AddAddressesAndJobs(r, list);
    AddInsurers(r, list);
    AddChanges(r);
    // The text stops right after vkd_obdId, so that either "=#Month#" or range can finish the
    // condition. The monthly sets and the yearly sum therefore reckon the same figures.
    const QString sums = SumsOfTaxes("vkdPrijDanSraz+vkdPripDanSr") + " FROM vkdMzdList WHERE vkd_kdoId IN (#People#) AND vkd_obdId ",
                  range = "BETWEEN #PeriodFrom# AND #PeriodTo#";
    AddMonths(r, "VKD", "SELECT vkd_kdoId, " + sums + "=#Month# GROUP BY vkd_kdoId", "vkd_kdoId", "kdoId", taxes);
    r.Query("DanSouhrn", "SELECT vkd_kdoId, " + sums + range + " GROUP BY vkd_kdoId")
        .Detail("List", "vkd_kdoId", "kdoId")
        .Title("Celkem")
        .Columns(taxes);
    // These rows are per employment but hang on List by person, so one person can have several in
    // a month. InfoVPA below has one row for a person and month.
    AddMonths(r, "VPA", JobFigures("=#Month#"), "vkd_kdoId", "kdoId");
    r.Query("DanDetail", JobFigures(range)).Detail("List", "vkd_kdoId", "kdoId").Title("Podle poměrů").Columns(jobs);
    AddMonths(r, "InfoVPA", JobFigures("=#Month#", true), "vkd_kdoId", "kdoId");
    r.Query("InfoSouhrn", JobFigures(range, true)).Detail("List", "vkd_kdoId", "kdoId");
    AddChildren(r, "ZdanDeti", "List");
}

// Insurance: each employment with its bases, the income that they are made of, and sicknesses
static void Pam899Data(TacContainer& r)
{
    constexpr int kBasesOfOffice = 2009; // since then benefits are reckoned by the office
    // PenZdan and PenNezdan are made by SheetColumns itself. The vkd columns reach the query only
    // through the lines of the usual sheet, so one that is removed from those lines has no data
    // here.
    static const std::vector<TRepColumnsRec> kPrinted{{"PenZdan", "Zdaněné příjmy"}, {"PenNezdan", "Nezdaněné příjmy"},
        {"vkdPrijSOZ", "Započitatelné příjmy - sociální"}, {"vkdZaklSOZ", "Vyměřovací základ sociální"},
        {"vkdZaklSozNadMax", "  nad limit"}, {"vkdPrijVZP", "Započitatelné příjmy - zdravotní"},
        {"vkdZaklVZP", "Vyměřovací základ zdravotní"}, {"vkdZaklVzpNadMax", "  nad limit"}, {"vkdKdCelk", "Kd zaměstnání"},
        {"vkdKdDZ", "Kd důchodového pojištění"}, {"vkdKdNahr", "  z toho vyloučené"}, {"vkdKdOchrLh", "Kd ochranné lhůty"},
        {"vkdKdProPrum", "Kd do průměru pro NP"}, {"vkdKdVylouc", "Kd vyloučené z průměru"}, {"vkdPdOdprac", "Odpracované dny"},
        {"vkdHodOdprac", "Odpracované hodiny"}};
    ChooseMonthsOfYear(r);
    // List holds employments here, not just primary ones, so the sets below hang on it by kdaId.
    // An employment needs at least one sheet with vkdKdCelk above zero in the period.
    ReportTable& list =
        ListEmployees(r, "kdaId IN (SELECT vkd_kdaId FROM vkdMzdList WHERE vkd_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vkdKdCelk>0)");
    AddAddressesAndJobs(r, list);
    AddChanges(r);
    const QString sums = "SELECT vkd_kdaId, " + SheetColumns() + " FROM vkdMzdList WHERE vkd_kdaId IN (#Employments#) AND vkd_obdId ";
    AddMonths(r, "VKD", sums + "=#Month# GROUP BY vkd_kdaId", "vkd_kdaId", "kdaId", kPrinted);
    r.Query("MzdList", sums + "BETWEEN #PeriodFrom# AND #PeriodTo# GROUP BY vkd_kdaId")
        .Detail("List", "vkd_kdaId", "kdaId")
        .Title("Celkem")
        .Columns(kPrinted);
    // The parts of a tuple are the set, its column of the total, the prefix of its month columns,
    // the title and the condition. The first condition needs its parentheses, because it is joined
    // to others by AND.
    for (const auto& [set, total, ofMonth, title, condition] :
        {std::tuple("VPA", "PenSoz", "AnoPenSoz", "Příjmy s pojištěním", "(vpaAnoSoz=1 OR vpaAnoDuchP=1)"),
            {"VpaNePoj", "NePenSoz", "NePenSoz", "Příjmy bez pojištění", "ISNULL(vpaAnoSoz,0)=0 AND vpa_mdkodId BETWEEN 1100 AND 5999"}}) {
        // As in the usual sheet, codes in kBalances show their months but are left out of the
        // total.
        ReportTable& t = r.Query(set,
            "SELECT vpa_kdaId, mdkodKod, mdkodNazev, SUM(CASE WHEN " + payroll::codes::kBalances.In() + " THEN 0 ELSE vpaPen END) AS "
                + total + ", " + EachMonth("SUM(CASE WHEN vpa_obdId%100=$m THEN vpaPen END) AS " + QString(ofMonth) + "$m")
                + " FROM vpaVyplPaska JOIN mdkodZVP ON mdkodId=vpa_mdkodId WHERE vpaPen<>0 AND vpa_obdId BETWEEN #PeriodFrom# AND "
                  "#PeriodTo# AND vpa_kdaId IN (#Employments#) AND "
                + condition + " GROUP BY vpa_kdaId, mdkodId, mdkodKod, mdkodNazev ORDER BY vpa_kdaId, mdkodId");
        // Columns are added in the order of the calls, so the text must come first, then the
        // months, then the total.
        t.Detail("List", "vpa_kdaId", "kdaId").Columns({{"mdkodNazev", title}});
        for (int month = 1; month <= kMonthsOfSheet; ++month)
            t.Columns({{ofMonth + QString::number(month), QString::number(month), Mixed}});
        t.Columns({{total, "Celkem", Mixed}});
    }
    // VPN and VPN09 share this tail, so both have the same benefits in the same order. The
    // division takes codes up to 6899.
    const QString benefits =
        "vpnDavkyNP JOIN mdkodZVP ON mdkodId=vpn_mdkodId WHERE vpn_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vpn_mdkodId/100<69 "
        "AND vpn_kdaId IN (#Employments#) ORDER BY vpn_kdaId, vpnNemocenOd";
    // Each part is made zero when missing, since in SQL a sum with NULL is NULL and the other part
    // would be lost.
    r.Query("VPN", "SELECT vpnDavkyNP.*, mdkodKod, mdkodNazev, ISNULL(vpnPenND,0)+ISNULL(vpnPenVD,0) AS Castka FROM " + benefits)
        .Detail("List", "vpn_kdaId", "kdaId")
        .Title("Dávky nemocenského pojištění")
        .Columns({{"mdkodNazev", "Dávka"}, {"vpnNemocenOd", "Od"}, {"vpnNemocenDo", "Do"}, {"vpnKd", "Dny"}, {"Castka", "Částka"}});
    // A missing vpnZV isn't below 5 in SQL, so such a benefit takes the vpnCSSZ values from the
    // ELSE branch.
    if (r.PeriodTo / 100 >= kBasesOfOffice)
        r.Query("VPN09",
             "SELECT vpnDavkyNP.*, mdkodKod, mdkodNazev, CASE WHEN vpnZV<5 THEN vpnPrumCely ELSE vpnCSSZHod1Den END AS Udaj_1, "
             "CASE WHEN vpnZV<5 THEN vpnPrumerNP ELSE vpnCSSZPd1Den END AS Udaj_2 FROM "
                 + benefits)
            .Detail("List", "vpn_kdaId", "kdaId");
    // A change counts if its dates cover #DateTo#, so entitlements that ended earlier in the year
    // aren't listed. The left join keeps a child whose change has no entry in cisCisel.
    r.Query("KDD", R"(
            SELECT kddId, kdd_kdoId, kddDatNar, kddJmeno, kddInternalName, kddRC, kddRodJm, kdcDatumOd, kdcDatumDo, cisPopis
            FROM kddRodPrisl JOIN kdcKdZmeny ON kdc_kddId=kddId LEFT JOIN cisCisel ON cisId=kdc_cisId
            WHERE kdd_kdoId IN (#People#) AND dbo.acfGetNull2Date(kdcDatumOd,0)<=#DateTo# AND dbo.acfGetNull2Date(kdcDatumDo,1)>=#DateTo# ORDER BY kdd_kdoId, kddRC)")
        .Detail("List", "kdd_kdoId", "kdoId")
        .Title("Děti")
        .Columns({{"kddInternalName", "Dítě"}, {"kddRC", "Rodné číslo"}, {"cisPopis", "Nárok"}, {"kdcDatumOd", "Od"}});
}

const ReportProcedures kWageSheetsByMonth{
    {"pam898 pam8981 pam8982 pam8983 pam8984 pam8985", Pam898Data}, {"pam899 pam8991 pam8992", Pam899Data}};
