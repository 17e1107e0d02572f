// What somebody earned after tax and insurance, for offices that pay him a benefit: of a quarter, of three months, or of a year.
#include "payroll/registers/periods.h"
#include "reports/procedures/insurance/insurance_reports.h"
#include <algorithm>

namespace {

// Builds one row per person from the wage sheets and payslip lines of a period, and lays it out as
// a printed certificate or a preview table. Pam754Data settles the last month, has KindOf choose
// the kind from it and the report code, and sets the period before any query runs. People are read
// first, then their months in order; AddIncome adds each month to its person's row while
// MonthPlaces says which of three places it takes. The totals follow once a person's months are
// in. Periods are numbers of year and month, 202510 being October 2025, so plain comparison
// follows time.
constexpr int kMonthlySince = 202510, kByMonthSince = 201707; // until then only a quarter's sum

// Quarter gives only sums, QuarterByMonth splits a calendar quarter into its three months, and
// Months takes three months in a row that may end in any month and cross a year's end.
enum class Certificate { Year, Quarter, QuarterByMonth, Months };

// A code without "754", such as pam854, is for a year whatever the month. For pam7541 the last
// month decides: 201706 gives Quarter, 202509 QuarterByMonth and 202510 Months. The later limit
// has to be tested first, as such months pass the earlier one too.
Certificate KindOf(const QString& code, int last)
{
    if (!code.contains("754")) return Certificate::Year;
    return last >= kMonthlySince ? Certificate::Months : last >= kByMonthSince ? Certificate::QuarterByMonth : Certificate::Quarter;
}

// Payslip lines that a month's income is told with, and the same of the wage sheets. The last ones aren't in the taxed income.
constexpr char kIncomes[] = R"(
            SELECT M.*, ISNULL(PripocAuto,0) AS PripocAuto, ISNULL(PodilZisku,0) AS PodilZisku, ISNULL(DoplDanBonus,0) AS DoplDanBonus, PripDan-ISNULL(PripocAuto,0) AS PripocDan
            FROM (SELECT vkd_kdoId, vkd_obdId, #Sums# FROM vkdMzdList WHERE vkd_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vkd_kdoId IN (#People#) GROUP BY vkd_kdoId, vkd_obdId) M
            LEFT JOIN (
              SELECT vpa_kdoId, vpa_obdId, SUM(CASE WHEN vpa_mdkodId=8000 THEN vpaPen END) AS PripocAuto, SUM(CASE WHEN vpa_mdkodId/10=476 THEN vpaPen END) AS PodilZisku,
                SUM(CASE WHEN vpa_mdkodId=5501 THEN vpaPen END) AS DoplDanBonus
              FROM vpaVyplPaska WHERE vpa_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND (vpa_mdkodId IN (8000,5501) OR vpa_mdkodId/10=476) GROUP BY vpa_kdoId, vpa_obdId) L
              ON vpa_kdoId=vkd_kdoId AND vpa_obdId=vkd_obdId
            WHERE KdDZ>0 OR CistyPrij+CistyPrijSraz+NemDavky+PreplDane+PripDan+ISNULL(PodilZisku,0)-ISNULL(DoplDanBonus,0)<>0)";

// The names become SQL columns that kIncomes filters by and AddIncome reads, so a renamed figure
// must change there as well. NemDavky is the sum of PrijNemDav and PenNahrNemDav, which are also
// kept apart because the months show only the latter.
const std::vector<ReportFigure> kIncomeOfSheets{
    {"CistyPrij", "", "vkdPrijDanTab+vkdPrijDanZal-vkdPojistne-vkdDanTab-vkdDanZal-vkdDanSolid-vkdDanSleva-vkdDanSlevaDeti"},
    {"CistyPrijSraz", "", "vkdPrijDanSraz-vkdPojistneSr-vkdDanSraz"}, {"NemDavky", "", "vkdPrijNemDav+vkdPenNahrNemDav"},
    {"PreplDane", "", "vkdDanVratka"}, {"PripDan", "", "vkdPripDan"}, {"PrijNemDav", "", "vkdPrijNemDav"},
    {"PenNahrNemDav", "", "vkdPenNahrNemDav"}, {"Pojistne", "", "vkdPojSoz+vkdPojVZP"}, {"KdDZ", "", "vkdKdDZ"}};

// Months as the certificate has places for them: three, by their order or by those in which somebody earned something
class MonthPlaces {
public:
    // Places go by order only for pam7542 from the monthly kind on, and not in the preview: there
    // ShowMonths captions the columns by calendar, and income put in by order could land under
    // another month's caption.
    MonthPlaces(const TacContainer& r, Certificate kind)
        : r_(r)
        , kind_(kind)
        , isInOrder_(kind == Certificate::Months && r.RepCode.contains("7542") && r.Destination != "Preview")
    {
    }
    // `taken` is how many of the person's months already have a place, so the caller must count
    // from 0 for each person and pass months in ascending order.
    int Of(int period, int taken) const
    {
        // Income in 202511 and 202601 alone takes places 1 and 2 here, while by calendar it would
        // take 1 and 3. The limit of 3 keeps the field names within M1 to M3.
        if (isInOrder_) return std::min(taken + 1, 3);
        // In a quarter the month number suffices: August gives (8-1)%3+1 = 2. Three free months
        // are told by the ends of the period instead, whatever is neither end being the middle
        // one.
        return kind_ == Certificate::Months ? (period == r_.PeriodFrom ? 1 : period == r_.PeriodTo ? 3 : 2) : (period % 100 - 1) % 3 + 1;
    }
    QString Caption(int period) const
    {
        return kind_ == Certificate::Months ? FormatObdobi(period, false, '/') : QString::number(period % 100) + '.';
    }

private:
    // Held by reference, with the period read at each call, so the container must outlive this
    // object and have its period set before Of is used.
    const TacContainer& r_;
    const Certificate kind_;
    const bool isInOrder_;
};

// Adds one month to what the person's row holds already, so it must run once per month and on
// fields that start at 0. The row is changed though it is passed as const, since it stands for
// data kept in the table.
void AddIncome(const ReportRow& person, const ReportRow& month)
{
    for (const char* const field : {"NemDavky", "PrijNemDav", "PenNahrNemDav", "Pojistne", "PripocAuto"})
        person.Add(field, month.Number(field));
    const double taxed = month.Number("CistyPrij"), withheld = month.Number("CistyPrijSraz");
    const bool isWithheld = taxed == 0 || (taxed < 0 && withheld != 0); // below 0: the insurance of what is taxed by withholding
    person.Add("PrijemSraz", withheld);
    // The month's other taxed items follow the main income. With taxed -500 and withheld 8000 and
    // nothing else, PrijemSraz gets 8000 and then -500, so 7500, and Prijem stays as it was. A
    // negative month with nothing withheld still goes to Prijem.
    person.Add(isWithheld ? "PrijemSraz" : "Prijem", taxed + month.Number("PripocDan") - month.Number("PodilZisku"));
    person.Add("PreplDane", month.Number("PreplDane") - month.Number("DoplDanBonus"));
    person["Mesice"] = person.Text("Mesice") + QString::number(month.Int("vkd_obdId") % 100) + ' ';
}

// Column names must match the fields that Pam754Data fills, M1_Prijem to M3_PenNahrND. Quarter
// captions hold just the month, so the year is added here, as in "(8.2025)".
void ShowMonths(const TacContainer& r, ReportTable& t, Certificate kind, const MonthPlaces& places)
{
    const QString year = kind == Certificate::Months ? QString() : QString::number(r.PeriodTo / 100);
    for (int i = 0; i < 3; ++i) {
        const QString place = 'M' + QString::number(i + 1), month = '(' + places.Caption(IncObdobi(r.PeriodFrom, i)) + year + ')';
        t.Columns({{place + "_Prijem", "(a1)Příjem" + month}, {place + "_PenNahrND", "(ab)Náhr.dávek" + month}});
    }
    t.Columns({{"M_Celkem", "Celkem"}});
}

}

static void Pam754Data(TacContainer& r)
{
    // Without a last month, a report run from a selection takes the current period; otherwise it
    // stays 0 and the report ends without data.
    const int last = r.PeriodTo || !r.FromSelection ? r.PeriodTo : r.CurrentPeriod;
    if (last == 0) return r.NoData("Nedefinované období");
    const int year = last / 100, quarter = (last % 100 - 1) / 3 + 1;
    const Certificate kind = KindOf(r.RepCode, last);
    const bool isYear = kind == Certificate::Year, isByMonth = kind == Certificate::Months || kind == Certificate::QuarterByMonth;
    // Monthly certificates reach two months back, so 202601 covers 202511 to 202601. The others
    // start with the first month of their year or quarter.
    r.ForPeriod(isYear ? r.FirstPeriod(last, 'R') : kind == Certificate::Months ? IncObdobi(last, -2) : r.FirstPeriod(last, 'Q'), last);
    r.SetValue("P901", year);
    if (!r.FromSelection && !isYear && !r.SetReportForPeriod("BFpam754")) return;
    const QString quarterText = QStringLiteral("%1. čtvrtletí roku %2").arg(quarter).arg(year);
    r.ParamS_1 = isYear               ? QStringLiteral("Kalendářní rok: %1").arg(year)
        : kind == Certificate::Months ? QString("Seznam měsíců:")
                                      : "Kalendářní čtvrtletí:" + (kind == Certificate::Quarter ? ' ' + quarterText : QString());
    if (!isYear) r.ParamS_2 = kind == Certificate::Months ? "Doklad o výši měsíčních příjmů" : "Doklad o výši čtvrtletních příjmů";

    std::vector<ReportFigure> sums = kIncomeOfSheets;
    for (ReportFigure& sum : sums) sum.value = SheetValue(sum.value);
    // Earning contains the #Sums# mark and the people's query contains #Earning#, so these values
    // are set before that query.
    r.Let("Sums", SumsOf(sums));
    r.Let("Earning", kIncomes);
    r.LetPicked("kdoId");
    r.Let("Grouped", r.SortMode > 0 ? "1=1" : "1=0");
    // People come from their primary employment in the last month of the period and need at least
    // one month that kIncomes returns. Where the birth number has six characters or fewer, or is
    // null, the birth date with Ž or M stands in for it, as in 05.03.1980Ž.
    ReportTable& t = r.Query("SSP", R"(
            SELECT kdaId, kdoId, kdoOsCis AS CisPrac, kdoPrijmeni AS Prijmeni, kdoJmeno AS Jmeno, kdoTitul AS Titul, kdoTitulZa AS TitulZa, kdaPozn AS Pozn, kdoInternalName AS JmenoSlozene,
              kdoRodJmeno AS RodneJmeno, kdoDatNar AS DatumNarozeni, hsCislo, hsNazev, kdaVS AS VS, CASE WHEN #Grouped# THEN hsCislo+' '+hsNazev END AS Hs,
              CASE WHEN LEN(kdoRodCislo)>6 THEN RodneCislo ELSE CONVERT(varchar(10),kdoDatNar,104)+CASE kdoPohlavi WHEN 'F' THEN 'Ž' ELSE 'M' END END AS RodneCislo
            FROM acvZamestnanci WHERE kda_obdId=#PeriodTo# AND kdaPrimarniPP=1
              AND kdoId IN (SELECT vkd_kdoId FROM (#Earning#) M) #Picked#)");
    t.Fields("Prijem PrijemSraz PreplDane PrijemCelkem PrijNemDav PenNahrNemDav PrijemVcDavky Mesice:t Pojistne PripocAuto NemDavky "
             "M1_Prijem M1_PenNahrND M2_Prijem "
             "M2_PenNahrND M3_Prijem M3_PenNahrND M_Celkem Obd1..3:t ObdobiTx:t");
    t.FillWithZeros().Persons();
    // The order by month matters: places by order, the list in Mesice and the text in ObdobiTx are
    // all built up as the rows come.
    const ReportRows months = r.Rows(kIncomes + QString(" ORDER BY vkd_kdoId, vkd_obdId"));
    ReportTable& list = r.Table("MesicniPrijmy", "kdoId:i Mesic:t Prijem Nahrada");
    const MonthPlaces places(r, kind);
    for (const ReportRow& person : t) {
        int taken = 0;
        for (const ReportRow& month : months.Where({{"vkd_kdoId", person["kdoId"]}})) {
            AddIncome(person, month);
            const int period = month.Int("vkd_obdId");
            const double sickPay = month.Number("PenNahrNemDav"),
                         income = month.Number("CistyPrij") + month.Number("CistyPrijSraz") + month.Number("PripocDan")
                + month.Number("PreplDane") - month.Number("DoplDanBonus");
            // Added before the check below, so the month list is filled for years and plain
            // quarters too.
            list.Add({{"kdoId", person["kdoId"]}, {"Mesic", FormatObdobi(period, false, '/')}, {"Prijem", income}, {"Nahrada", sickPay}});
            if (!isByMonth) continue;
            const QString place = QString::number(places.Of(period, taken++));
            person["Obd" + place] = places.Caption(period);
            if (kind == Certificate::Months) person["ObdobiTx"] = person.Text("ObdobiTx") + places.Caption(period) + "   ";
            person.Add('M' + place + "_Prijem", income);
            person.Add('M' + place + "_PenNahrND", sickPay);
            person.Add("M_Celkem", income + sickPay);
        }
        if (kind == Certificate::QuarterByMonth) person["ObdobiTx"] = quarterText;
        // Computed after the loop because the three parts are sums over all the person's months.
        const double all = person.Number("Prijem") + person.Number("PrijemSraz") + person.Number("PreplDane");
        person.Set({{"PrijemCelkem", all}, {"PrijemVcDavky", all + person.Number("NemDavky")}});
    }
    // Employments are cut to the period: one that began years ago and has no end shows the
    // period's first and last day. Only those with a sheet where vkdKdCelk is above 0, or with a
    // payslip line in the period, are listed.
    r.Query("PracPom", R"(
            SELECT kdaId, kda_kdoId, CASE WHEN kdaDatVZPV<#DateFrom# THEN #DateFrom# ELSE kdaDatVZPV END AS DatVZPV,
              CASE WHEN kdaDatKonPV<#DateTo# THEN kdaDatKonPV ELSE #DateTo# END AS DatKonPV, DruhPPV AS DruhPopis
            FROM acvZamestnanci WHERE kda_obdId=#PeriodTo# AND kda_kdoId IN (#People#) AND kdaId IN (#VisibleEmployments#) AND kdaDatVZPV<=#DateTo# AND ISNULL(kdaDatKonPV,#DateTo#)>=#DateFrom# AND (
              kdaId IN (SELECT vkd_kdaId FROM vkdMzdList WHERE vkd_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vkdKdCelk>0)
              OR kdaId IN (SELECT vpa_kdaId FROM vpaVyplPaska WHERE vpa_obdId BETWEEN #PeriodFrom# AND #PeriodTo#))
            ORDER BY DatVZPV, DruhPPVNumKod, kdaId)")
        .Detail("SSP", "kda_kdoId", "kdoId")
        .Title("Pracovní poměry")
        .Columns({{"DruhPopis", "Druh"}, {"DatVZPV", "Od"}, {"DatKonPV", "Do"}});
    if (r.Destination != "Preview") {
        t.Signed("Razítko a podpis zaměstnavatele")
            .Columns({{"JmenoSlozene", "Zaměstnanec"}, {"RodneJmeno", "Rodné příjmení"}, {"RodneCislo", "Rodné číslo"},
                {"ObdobiTx", r.ParamS_1, 0, isByMonth ? "Sestava.ParamS_1" : ""}, {"PrijemCelkem", "Čistý příjem celkem", Crowns},
                {"NemDavky", "Náhrada mzdy a dávky při nemoci celkem", Crowns}});
        list.Detail("SSP", "kdoId", "kdoId")
            .Title("Příjmy po měsících")
            .Columns({{"Mesic", "Měsíc"}, {"Prijem", "Čistý příjem", Summed}, {"Nahrada", "Náhrada mzdy při nemoci", Summed}});
        return;
    }
    t.Columns({{"CisPrac", "Číslo"}, {"JmenoSlozene", "Jméno zaměstnance"}, {"RodneJmeno", "Rodné jméno"}, {"Hs", "Středisko"},
        {"VS", "VS"}, {"RodneCislo", "Rodné číslo"}});
    if (isByMonth) return ShowMonths(r, t, kind, places);
    t.Columns({{"DatumNarozeni", "Datum narození"}, {"Prijem", "Příjem zdaněný"}, {"PrijemSraz", "Příjem zvl.daní"},
        {"PreplDane", "Přeplatek daně"}, {"PrijemCelkem", "Celkem"}, {"PrijNemDav", "Nem.dávky"}, {"PenNahrNemDav", "Náhr.dávek"},
        {"PrijemVcDavky", "Celkový příjem"}, {"Mesice", "Příjem v měsících"}, {"Pojistne", "Pojistné"}, {"PripocAuto", "Přípočet auto"}});
}

// The codes share one procedure that tells them apart by the digits in them, so a new code
// containing 754 or 7542 takes over the behaviour of that group.
const ReportProcedures kIncomeCertificates{{"pam754 pam7540 pam7541 pam7542 pam854 pam8541", Pam754Data}};
