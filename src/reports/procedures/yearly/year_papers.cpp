/*
 * Gives the yearly reports their common steps: choosing the period, building SQL for twelve months
 * and adding sets for addresses and children. Months in which something held travel as one decimal
 * number, with a digit for each month; MonthFlags makes it in SQL, and PrintMonths has MonthsText
 * turn it into words such as "1-3, 5". The container carries the period and the named pieces of
 * SQL between the functions. The period has to be chosen before AddChildren, which takes the year
 * from it.
 */
#include "reports/procedures/yearly/year_papers.h"

namespace {

constexpr int kMonths = 12;
constexpr int kChildrenInOrder = 2015; // the first year in which the relief depends on the child's order

// January is 1, February 10, December 100000000000, which doesn't fit a 32-bit int and so needs
// bigint. The month may be an expression like vzd_obdId%100, because % is reckoned before the -1
// that follows it.
QString Power(const QString& month) { return "POWER(CONVERT(bigint,10)," + month + "-1)"; }

}

// Reliefs and bonuses are negative in the sheets. The solidarity tax was 7 % of what was above its limit.
const std::vector<ReportFigure> kTaxation{{"PrijZdan", "Zdaněné příjmy", "vkdPrijDanTab+vkdPrijDanZal+vkdPripDan"},
    {"PrijDanSraz", "Příjmy zdaněné srážkou", "#Withheld#"}, {"OdpPoj", "Odečtené pojistné", "vkdOdpPoj"}, {"OdpPojSr", "", "vkdOdpPojSr"},
    {"PripPojDan", "Připočtené pojistné", "vkdPripPojDan"}, {"PripPojDanSr", "", "vkdPripPojDanSr"},
    {"ZaklDil", "Dílčí základ daně", "vkdPrijDanTab+vkdPrijDanZal+vkdPripDan-vkdOdpPoj+vkdPripPojDan"},
    {"OdpZakl", "Odpočet na poplatníka", "vkdOdpZakl"}, {"OdpZaci", "Odpočet studenta", "vkdOdpZaci"},
    {"OdpDeti", "Odpočet na děti", "vkdOdpDeti+vkdOdpDetiT"}, {"OdpInvC", "Odpočet při invaliditě", "vkdOdpInvC"},
    {"OdpInvP", "Odpočet při plné invaliditě", "vkdOdpInvP"}, {"OdpInvT", "Odpočet na průkaz ZTP/P", "vkdOdpInvT"},
    {"OdpUrok", "Odpočet úroků", "vkdOdpUrok"}, {"ZaklTab", "Základ zálohy", "vkdZaklTab"},
    {"ZaklDanSolid", "Základ solidárního zvýšení", "vkdDanSolid/0.07e0"}, {"DanZal", "Záloha na daň", "vkdDanTab+vkdDanZal+vkdDanSolid"},
    {"DanSolid", "  z toho solidární zvýšení", "vkdDanSolid"}, {"DanSnizZakl", "Sleva na poplatníka", "vkdDanSnizZakl"},
    {"DanSnizZaci", "Sleva na studenta", "vkdDanSnizZaci"}, {"DanSnizInvC", "Sleva na invaliditu 1. a 2. stupně", "vkdDanSnizInvC"},
    {"DanSnizInvP", "Sleva na invaliditu 3. stupně", "vkdDanSnizInvP"}, {"DanSnizInvT", "Sleva na průkaz ZTP/P", "vkdDanSnizInvT"},
    {"DanSleva", "Uplatněné slevy", "vkdDanSleva"}, {"DanPoSleve", "Záloha po slevách", "vkdDanTab+vkdDanZal+vkdDanSolid+vkdDanSleva"},
    {"DanZvyhod", "Daňové zvýhodnění na děti", "vkdDanZvyhod"}, {"DanSlevaDeti", "  z toho sleva", "vkdDanSlevaDeti"},
    {"DanBonus", "  z toho bonus", "vkdDanBonus"},
    {"DanCelkem", "Sražená záloha s bonusem", "vkdDanTab+vkdDanZal+vkdDanSolid+vkdDanSleva+vkdDanSlevaDeti+vkdDanBonus"},
    {"ZaklSraz", "Základ srážkové daně", "vkdZaklSraz"}, {"DanSraz", "Srážková daň", "vkdDanSraz"},
    {"VratkaDane", "Vyrovnání daně", "vkdDanVratka"}};

// The placeholder is replaced before SheetValue gets the text, so the income passed by the report
// is treated like the other columns.
QString SumsOfTaxes(const char* withheldIncome) { return SheetValue(SumsOf(kTaxation).replace("#Withheld#", withheldIncome)); }

// $mm has to be replaced before $m: for March it gives 03, while the other order would turn $mm
// into 3m.
QString EachMonth(const QString& sql, const char* between)
{
    QStringList months;
    for (int month = 1; month <= kMonths; ++month)
        months.append(
            QString(sql).replace("$mm", QStringLiteral("%1").arg(month, 2, 10, QChar('0'))).replace("$m", QString::number(month)));
    return months.join(between);
}

// DISTINCT counts a month once even if several rows meet the condition in it; otherwise two rows
// in March would give 200 and spoil the digits. January to March and May give
// 1+10+100+10000=10111.
QString MonthFlags(const QString& condition, const QString& period)
{
    return "SUM(DISTINCT CASE WHEN " + condition + " THEN " + Power(period + "%100") + " ELSE 0 END)";
}

// Reads the digits from the right, January first, and joins neighbouring months. For 10111 the
// inner loop moves from month 1 to 3 and adds "1-3", month 4 is skipped, and month 5 gives "1-3,
// 5". Zero gives an empty text.
QString MonthsText(qint64 flags)
{
    QStringList parts;
    for (int month = 1; flags > 0; ++month, flags /= 10) {
        if (flags % 10 == 0) continue;
        const int first = month;
        for (; flags / 10 % 10 != 0; flags /= 10) ++month;
        parts.append(first == month ? QString::number(first) : QStringLiteral("%1-%2").arg(first).arg(month));
    }
    return parts.join(", ");
}

// The number stays in its column and the words go to a new one with "Text" added to the name,
// which has to be declared before the rows are filled.
ReportTable& PrintMonths(ReportTable& table, const std::vector<TRepColumnsRec>& flags)
{
    for (const auto& [column, caption, marks, field] : flags) {
        table.Fields(column + "Text:t").Columns({{column + "Text", caption, marks, field}});
        for (const ReportRow& row : table) row[column + "Text"] = MonthsText(row[column].ToInt());
    }
    return table;
}

// The argument without is SQL as well, used when the number is empty or NULL. Ten characters are
// parted as six, a slash and four: 1234567890 becomes 123456/7890.
QString BirthNumber(const char* number, const QString& without)
{
    return QStringLiteral("CASE WHEN ISNULL(%1,'')='' THEN %2 ELSE SUBSTRING(%1,1,6)+'/'+SUBSTRING(%1,7,4) END")
        .arg(QLatin1StringView(number), without);
}

QString DayText(const char* date)
{
    return QStringLiteral("CONVERT(varchar(2),DAY(%1))+'.'+CONVERT(varchar(2),MONTH(%1))+'.'+CONVERT(varchar(4),YEAR(%1))")
        .arg(QLatin1StringView(date));
}

// Defines the column list #Employee# for other queries. It has #Person# and #SortMode# inside, so
// these need a value too. ISNULL keeps CisNazevHS from becoming NULL when just the name is
// missing.
void LetEmployee(TacContainer& r)
{
    r.Let("Employee",
        BirthNumber("kdoRodCislo", "' '")
            + R"( AS RodneCislo, #Person#, kdoId, kdaCisPrac, kdoOsCis, kdoPrijmeni, kdoJmeno, kdoTitul, kdoTitulZa,
      kdaPozn, kdaVS, kdoInternalName, kdoRodCislo, kdoDatNar, kdoRodCisZP, kdoCisloCiziPoj, kdoCisloPojSZ, kdoRodJmeno, CisloZP, NazevZP, kdaHs_hsId,
      hsCislo+' '+ISNULL(hsNazev,'') AS CisNazevHS, CONVERT(varchar(1),#SortMode#) AS XXX_POM, DruhCinn_SOZ, DruhCinn_Popis, kdaPrimarniPP)");
}

ReportTable& AddAddresses(TacContainer& r, const char* name, ReportTable& people, const char* peopleName)
{
    ReportTable& addresses = r.Query(name,
        "SELECT * FROM acvAdresy WHERE sub_tsId=1 AND sub_kdoId IN (#People#) AND ISNULL(adrVlastnik,0)=0 ORDER BY adrDefault DESC, adrId");
    addresses.Detail(peopleName, "sub_kdoId", "kdoId");
    // The query puts the default address first, so the first row of a person becomes his Bydliste.
    // People without an address keep the field unfilled.
    people.Fields("Bydliste:t");
    for (const ReportRow& person : people) {
        const ReportRows own = addresses.Where({{"sub_kdoId", person["kdoId"]}});
        if (own.Count() > 0) person["Bydliste"] = own.At(0)["Adresa"];
    }
    return addresses;
}

// The source of the reliefs changes with the year. Before 2015 kdzDetiZdan has a column for each
// month, and those up to the month of PeriodTo are added into one number of flags. Since then
// vzdDetiZvyhod has a row for each month, from which come flags for each order, flags for
// disability and separate month columns.
ReportTable& AddChildren(TacContainer& r, const char* name, const char* people)
{
    const int year = r.PeriodTo / 100;
    r.Let("Year", QString::number(year));
    r.Let("ChildNumber", BirthNumber("kddRC", DayText("kddDatNar")));
    // Each piece ends with a comma because more columns follow it in the query.
    QString orders;
    for (int order = 1; order <= 3; ++order)
        orders += MonthFlags(QStringLiteral("vzdPoradi=%1").arg(order), "vzd_obdId") + QStringLiteral(" AS KlZvyhod%1, ").arg(order);
    // In KlDanZvyhod the digit is the order itself: a second child in March adds 2*100=200. The
    // plus sign passed to EachMonth in the older query makes one sum of its twelve cases.
    ReportTable& children = year < kChildrenInOrder
        ? r.Query(name,
            R"(
            SELECT Z.*, K.*, cisKod, cisNumKod, cisPopis, #ChildNumber# AS RodCisloDeti, )"
                + EachMonth("CASE WHEN kdzKl_danD$m=1 AND #PeriodTo#%100>=$m THEN " + Power("$m") + " ELSE 0 END", "+") + R"( AS KlOdpDeti
            FROM kdzDetiZdan Z JOIN kddRodPrisl K ON kddId=kdz_kddId LEFT JOIN cisCisel ON cisId=kddKlDan_cisId
            WHERE kdz_RokId=#Year# AND kdd_kdoId IN (#People#) ORDER BY kdd_kdoId, kddRC)")
        : r.Query(name,
            R"(
            SELECT K.*, #ChildNumber# AS RodCisloDeti, Z.* FROM kddRodPrisl K JOIN (
              SELECT vzd_kddId, SUM(vzdPoradi*POWER(CONVERT(bigint,10),vzd_obdId%100-1)) AS KlDanZvyhod, )"
                + MonthFlags("vzdInvalida=1", "vzd_obdId") + " AS KlDiteInvalida, " + orders
                + EachMonth("MAX(CASE WHEN vzd_obdId%100=$m THEN vzdPoradi ELSE 0 END) AS PoradiM$m, "
                            "MAX(CASE WHEN vzd_obdId%100=$m AND vzdInvalida=1 THEN 'A' ELSE ' ' END) AS InvalidaM$m")
                + R"(
              FROM vzdDetiZvyhod WHERE vzd_obdId BETWEEN #Year#*100+1 AND #PeriodTo# GROUP BY vzd_kddId) Z ON vzd_kddId=kddId
            WHERE kdd_kdoId IN (#People#) ORDER BY kdd_kdoId, kddRC)");
    children.Detail(people, "kdd_kdoId", "kdoId")
        .Title("Daňové zvýhodnění na děti")
        .Columns({{"kddInternalName", "Dítě"}, {"RodCisloDeti", "Rodné číslo"}});
    // The two queries give different flag columns, so this choice has to follow the same year as
    // the one above.
    if (year < kChildrenInOrder) return PrintMonths(children, {{"KlOdpDeti", "V měsících"}});
    return PrintMonths(children,
        {{"KlZvyhod1", "Jako první dítě v měsících"}, {"KlZvyhod2", "Jako druhé"}, {"KlZvyhod3", "Jako třetí a další"},
            {"KlDiteInvalida", "S průkazem ZTP/P"}});
}

// A missing PeriodTo is replaced by the current period. The dates are read after ForPeriod has
// been given the new range.
void ChooseMonthsOfYear(TacContainer& r)
{
    const int last = r.PeriodTo ? r.PeriodTo : r.CurrentPeriod;
    r.ForPeriod(r.FirstPeriod(last, 'M'), last);
    r.SetValue("DATUM_OD", r.DateFrom);
    r.SetValue("DATUM_DO", r.DateTo);
}

void LetClosedYear(TacContainer& r)
{
    constexpr char kYear[] =
        "SELECT ISNULL(ISNULL(MAX(CASE WHEN rokId=#PeriodTo#/100 THEN rokId END),MAX(rokId)),0) AS Rok FROM cisRok WHERE rokUzavreno=1";
    // A year already chosen is kept. Otherwise the year of PeriodTo is taken if it is closed, then
    // the latest closed one, then 0. MAX without GROUP BY always gives a row, so At(0) exists.
    if (r.Year == 0) r.Year = r.Rows(kYear).At(0).Int("Rok");
}

// Answers false when no month can be found, and the caller then has nothing to print. A selection
// is accepted as it is, and a given PeriodTo goes straight to SetReportForPeriod.
bool ChooseMonthsOfPapers(TacContainer& r, const char* beforeProc)
{
    if (r.FromSelection) return true;
    if (r.PeriodTo == 0) {
        LetClosedYear(r);
        // The year must be settled by now, because the query asks for #Year#. It takes the last
        // period with obdStav above zero, so the range may end before December.
        const int last = r.Rows("SELECT ISNULL(MAX(obdId),0) AS Do FROM cisObdobi WHERE obd_rokId=#Year# AND obdStav>0").At(0).Int("Do");
        if (last == 0) return r.NoData("Nedefinované období"), false;
        r.ForPeriod(r.FirstPeriod(last, 'M'), last);
    }
    return r.SetReportForPeriod(beforeProc);
}

// Copies figures into the rows of people, matching key to kdoId and taking the first row found. A
// column is declared as text if its name ends with "Text", as those of PrintMonths do.
void PrintOnPaper(ReportTable& people, const ReportRows& figures, const char* key, const std::vector<TRepColumnsRec>& columns)
{
    people.Columns(columns);
    for (const TRepColumnsRec& column : columns) people.Fields(column.Name + (column.Name.endsWith("Text") ? ":t" : ""));
    for (const ReportRow& person : people) {
        const ReportRows own = figures.Where({{key, person["kdoId"]}});
        for (const TRepColumnsRec& column : columns) {
            if (own.Count() > 0) person[column.Name] = own.At(0)[column.Name];
            // This stands outside the check for figures, so a person without any also gets 0 in
            // the Crowns columns; the other columns stay empty.
            if (column.Marks & Crowns && person[column.Name].IsNull()) person[column.Name] = 0.;
        }
    }
}
