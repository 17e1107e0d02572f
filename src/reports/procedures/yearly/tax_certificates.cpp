// What a year's income was taxed by: certificates for each employee.
#include "reports/procedures/yearly/year_papers.h"
#include "reports/procedures/yearly/yearly_reports.h"
#include <map>

namespace {

// Reliefs and bonuses are negative in the sheets.
const std::vector<ReportFigure> kTaxes{{"PrijmyZdan", "", "vkdPrijDanTab+vkdPrijDanZal+vkdPripDan"}, {"OdpPoj", "", "vkdOdpPoj"},
    {"PripPojDan", "", "vkdPripPojDan"}, {"DilZaklDan", "", "vkdPrijDanTab+vkdPrijDanZal+vkdPripDan-vkdOdpPoj+vkdPripPojDan"},
    {"DanZaloha", "", "vkdDanTab+vkdDanZal+vkdDanSolid+vkdDanSleva+vkdDanSlevaDeti"}, {"DanSleva", "", "-vkdDanSleva-vkdDanSlevaDeti"},
    {"DanBonus", "", "-vkdDanBonus"}};
// The insurance is that of months which the certificate names: what was taxed by withholding stands on another one.
const std::vector<ReportFigure> kTaxesOfYear{{"Pojistne", "", "vkdPojistne", " AND (vkdKlMesic=1 OR vkdPripDan<>0)"},
    {"DanSlevaDeti", "", "-vkdDanSlevaDeti"}, {"OdpZakl", "", "vkdOdpZakl+vkdOdpZaci"}, {"OdpDeti", "", "vkdOdpDeti+vkdOdpDetiT"},
    {"OdpInv", "", "vkdOdpInvC+vkdOdpInvP+vkdOdpInvT"}, {"OdpUrok", "", "vkdOdpUrok"}};

// In which months something held. Reliefs are printed together.
struct TaxMonths {
    // The condition is SQL for a single wage sheet, and the flags of its months get the name in
    // column. An empty relief means that the months are printed by themselves, in a field named
    // after the column with "Text" added.
    const char *column, *condition, *relief;
};
// An entry with an empty relief needs its Text field declared in AddTaxes: KlPodepsalText,
// KlMesicText and KlDanSolidText are there. The others are joined into SlevyText in the order
// given here.
constexpr TaxMonths kTaxMonths[] = {{"KlPodepsal", "vkdVztahPPD IN (1,2,4,6)", ""}, {"KlMesic", "vkdKlMesic=1", ""},
    {"KlDanSolid", "vkdDanSolid>0", ""}, {"KlOdpZakl", "vkdKlOdpZakl=1", "na poplatníka"}, {"KlOdpZaci", "vkdKlOdpZaci=1", "na studenta"},
    {"KlOdpInvC", "vkdKlOdpInvC=1", "na invaliditu 1. a 2. stupně"}, {"KlOdpInvP", "vkdKlOdpInvP=1", "na invaliditu 3. stupně"},
    {"KlOdpInvT", "vkdKlOdpInvT=1", "na průkaz ZTP/P"}, {"KlOdpUrok", "ISNULL(vkdOdpUrok,0)<>0", "úroky"}};

// What the employer contributed without tax: payslip lines less what of them was taxed
struct Contribution {
    // lines is an SQL condition for payslip lines to be added, taxed the code of those to be taken
    // off.
    const char *column, *caption, *lines, *taxed;
};
// The last entry has no line of taxed amounts. Its 0 matches nothing, because the query reads only
// codes from 8010 to 8139.
constexpr Contribution kContributions[] = {{"sumPrispPenze_A", "Penzijní připojištění", "vpa_mdkodId IN (8101,8102)", "8010"},
    {"sumPrispPenze_B", "Doplňkové penzijní spoření", "vpa_mdkodId=8104", "8014"},
    {"sumPrispPoj_C", "Penzijní pojištění", "vpa_mdkodId=8105", "8015"},
    {"sumPrispDIP_E", "Dlouhodobý investiční produkt", "vpa_mdkodId=8106", "8016"},
    {"sumVpaPenPrispZP", "Životní pojištění", "vpa_mdkodId/10=813", "0"}};

// Some contributions are taxed without a line of their own: what the run has added to the month's taxed income, less the lines that tell of
// it. It belongs to those that are never free, then to the last ones: they are above the year's limit.
constexpr char kTaxedWithoutLine[] = R"(
    SELECT vpa_kdoId, vpa_obdId, vpaPen, Taxed,
      CASE WHEN vpa_mdkodId/10=813 THEN 'sumVpaPenPrispZP' WHEN vpa_mdkodId=8101 AND kdsDatDoruc>='2024-01-01' THEN 'sumPrispPenze_A' END AS Certified
    FROM vpaVyplPaska JOIN (
      SELECT vkd_kdoId, vkd_obdId, SUM(ISNULL(vkdPripDan,0)+ISNULL(vkdPripDanSr,0))-ISNULL(MAX(Lines),0) AS Taxed
      FROM vkdMzdList LEFT JOIN (
        SELECT vpa_kdoId AS kdoId, vpa_obdId AS obdId, SUM(vpaPen) AS Lines FROM vpaVyplPaska JOIN mdkodZVP ON mdkodId=vpa_mdkodId
        WHERE vpa_obdId BETWEEN #Year#*100+1 AND #PeriodTo# AND vpa_mdkodId/100=80 AND mdkod_zpzId>0 GROUP BY vpa_kdoId, vpa_obdId) L ON kdoId=vkd_kdoId AND obdId=vkd_obdId
      WHERE vkd_obdId BETWEEN #Year#*100+1 AND #PeriodTo# AND vkd_kdoId+0 IN (#People#) GROUP BY vkd_kdoId, vkd_obdId) T ON vkd_kdoId=vpa_kdoId AND vkd_obdId=vpa_obdId
    LEFT JOIN zkdSrazky ON kds_obdId=vpa_obdId AND kdsId=vpa_kdsId LEFT JOIN cisCisel ON cisId=kdsZvPrisp_cisId
    WHERE (vpa_mdkodId IN (8101,8109) OR vpa_mdkodId/10=813) AND Taxed<>0
    ORDER BY vpa_kdoId, vpa_obdId, CASE WHEN cisNumKod NOT IN (1,2,5) THEN 0 ELSE 1 END, vpaId DESC)";

// The taxes of #Year# until PeriodTo, which stored layouts also know with a "1", and of earlier months that count, too ("2"). Sheets on
// which there was nothing to tax say nothing, either. +0: they are found by their months, not each person with all that he has.
ReportTable& AddTaxes(TacContainer& r)
{
    // For 2024 this means above 202400, that is, from January on. The opposite comparison takes
    // the earlier months, which the range of the query may also let in.
    const QString ofYear = "vkd_obdId>#Year#*100";
    // Every figure of kTaxes is asked for three times: PrijmyZdan and PrijmyZdan1 for this year,
    // PrijmyZdan2 for earlier months.
    std::vector<ReportFigure> figures;
    for (const auto& [suffix, months] : {std::pair("", ofYear), {"1", ofYear}, {"2", "vkd_obdId<#Year#*100"}})
        for (const ReportFigure& figure : kTaxes) figures.push_back({figure.name + suffix, "", figure.value, months});
    // A figure's own condition is put straight after that of the year, so it has to begin with "
    // AND".
    for (const ReportFigure& figure : kTaxesOfYear) figures.push_back({figure.name, "", figure.value, ofYear + figure.condition});
    QString flags;
    for (const auto& [column, condition, relief] : kTaxMonths)
        flags += ", " + MonthFlags(ofYear + " AND " + QString(condition)) + " AS " + column;
    // One of these is enough to keep a sheet. The flag comes first, so a month that it marks is
    // kept even when all its amounts are zero.
    QStringList said{"vkdKlMesic=1"};
    for (const char* const value : {"vkdPrijDanTab+vkdPrijDanZal+vkdPripDan", "vkdDanTab+vkdDanZal+vkdDanSolid",
             "vkdDanSleva+vkdDanSlevaDeti", "vkdDanBonus", "vkdOdpPoj", "vkdOdpZakl", "vkdOdpZaci", "vkdOdpDeti", "vkdOdpDetiT",
             "vkdOdpInvC", "vkdOdpInvP", "vkdOdpInvT", "vkdOdpUrok", "vkdPrijNezd", "vkdPrijDanSraz"})
        said.append(SheetValue(value) + "<>0");
    // One row for each person. The months are limited twice: here by the whole period, and within
    // each figure by its own condition, which parts this year from the one before.
    ReportTable& taxes = r.Query("Dane",
        "SELECT vkd_kdoId, vkd_kdoId AS vkd_kdoId1, #Year# AS RokZdan, #Year#+1 AS RokVyplacDo, " + SheetValue(SumsOf(figures)) + flags
            + " FROM vkdMzdList WHERE vkd_kdoId+0 IN (#People#) AND vkd_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND (" + said.join(" OR ")
            + ") GROUP BY vkd_kdoId");
    taxes.FillWithZeros().Fields("DanBonusVypl SlevyText:t KlPodepsalText:t KlMesicText:t KlDanSolidText:t");
    for (const ReportRow& row : taxes) {
        // Earlier months are added to the tax base, so 300000 of this year and 25000 of earlier
        // months make 325000. Other figures without a suffix stay those of this year alone.
        row.Add("DilZaklDan", row.Number("DilZaklDan2"));
        row["DanBonusVypl"] = row.Number("DanBonus1") + row.Number("DanBonus2");
        QStringList reliefs;
        // An empty relief sends the months to a field of their own. Otherwise they join the list,
        // unless there are none, which gives, for example, "na poplatníka 1-12, na studenta 1-6".
        for (const auto& [column, condition, relief] : kTaxMonths)
            if (const QString months = MonthsText(row[column].ToInt()); !*relief)
                row[QString(column) + "Text"] = months;
            else if (!months.isEmpty())
                reliefs.append(QString(relief) + ' ' + months);
        row["SlevyText"] = reliefs.join(", ");
    }
    return taxes;
}

// Works in two steps: the query adds up payslip lines and takes off those that tell of taxed
// amounts, then the loops take off what was taxed without such a line. Nothing goes below zero.
ReportTable& AddContributions(TacContainer& r)
{
    QString sums;
    // Each entry becomes one column. Contributions of 1000 under code 8104 with a line of 300
    // under 8014 leave 700 in sumPrispPenze_B.
    for (const auto& [column, caption, lines, taxed] : kContributions)
        sums +=
            QStringLiteral(", SUM(CASE WHEN %1 THEN vpaPen WHEN vpa_mdkodId=%2 THEN -vpaPen ELSE 0 END) AS %3").arg(lines, taxed, column);
    // Dividing whole numbers picks groups of codes: 801 covers 8010 to 8019, 813 covers 8130 to
    // 8139. For the 810 group the contract's date decides; a line without a contract or a date
    // does not pass the comparison.
    ReportTable& t = r.Query("VpaPrispZP", "SELECT vpa_kdoId" + sums + R"(
        FROM vpaVyplPaska LEFT JOIN zkdSrazky ON kds_obdId=vpa_obdId AND kdsId=vpa_kdsId
        WHERE vpa_obdId BETWEEN #Year#*100+1 AND #PeriodTo# AND vpa_kdoId+0 IN (#People#) AND vpa_mdkodId BETWEEN 8010 AND 8139
          AND (vpa_mdkodId/10 IN (801,813) OR (vpa_mdkodId/10=810 AND kdsDatDoruc>='2024-01-01')) -- contracts of earlier years are free of tax as they were
        GROUP BY vpa_kdoId)");
    std::map<std::pair<int, QString>, double> taxedOf; // by person and column
    std::pair<int, int> month;
    // What remains to be shared out among the lines of the current person and month.
    double left = 0;
    // The loop relies on the order of the query: rows of a person's month must follow one another,
    // and those that bear the tax first must come first.
    for (const ReportRow& line : r.Rows(kTaxedWithoutLine)) {
        const std::pair of(line.Int("vpa_kdoId"), line.Int("vpa_obdId"));
        // Taxed is repeated on each line of a month, so it is taken over only when the person or
        // month changes. exchange stores the new pair and returns the old one for the comparison.
        if (std::exchange(month, of) != of) left = line.Number("Taxed");
        // A line takes no more than its own amount, in its own direction. With 1500 taxed and
        // lines of 1000 and 800, the first takes 1000 and the second 500. A negative line takes
        // nothing of a positive remainder.
        const double amount = line.Number("vpaPen"), part = std::clamp(left, std::min(amount, 0.), std::max(amount, 0.));
        left -= part;
        // Lines without a certified column still use up their share, but it is kept under a name
        // that matches no column and so lowers no printed figure.
        taxedOf[{of.first, line.Text("Certified")}] += part;
    }
    for (const auto& [column, caption, lines, taxed] : kContributions) {
        t.Columns({{column, caption}});
        // A person and column with nothing in the map give 0, so the sum stays as it was.
        for (const ReportRow& row : t)
            row[column] = std::max(0., row.Number(column) - taxedOf[{row.Int("vpa_kdoId"), QLatin1StringView(column)}]);
    }
    return t.Detail("PracPomer", "vpa_kdoId", "kda_kdoId").Title("Nezdaněné příspěvky zaměstnavatele");
}

ReportTable& AddNonResidentMarks(TacContainer& r)
{
    // Residence is read from the person's tax country once it is recorded, from kResidenceTold on;
    // a missing country counts as CZ. For earlier years, relations 2 and 7 in the wage sheets tell
    // it. Either way a person gets one row or none, and Pam875Data fills in the "ne".
    return r
        .Query("Nerezident",
            r.PeriodTo / 100 < kResidenceTold ? "SELECT DISTINCT vkd_kdoId, 1 AS Nerezident, 'ano' AS NerezidentText FROM vkdMzdList WHERE "
                                                "vkd_obdId BETWEEN #Year#*100 AND #PeriodTo# AND "
                                                "vkdVztahPPD IN (2,7) AND vkd_kdoId IN (#People#)"
                                              : "SELECT DISTINCT kdoId AS vkd_kdoId, 1 AS Nerezident, 'ano' AS NerezidentText FROM "
                                                "acvOsoba WHERE kdo_obdId BETWEEN #Year#*100 AND #PeriodTo# "
                                                "AND ISNULL(kdoDanRez_czemkod,'CZ')<>'CZ' AND kdoId IN (#People#)")
        .Detail("PracPomer", "vkd_kdoId", "kda_kdoId");
}

// They are made of whole years.
ReportTable& AddSettlements(TacContainer& r)
{
    // There are rows only if PeriodTo is a December. Without a bonus the whole result goes to
    // PreplatekDane. With one it goes to DoplatekDane, and PreplDanePoSleve is the rest: 5000 with
    // a bonus of 1200 leaves 3800.
    return r
        .Query("RdaVyrDane", R"(
        SELECT rda_kdoId, rdaVyrDane, CASE WHEN ISNULL(rdaDoplBonusu,0)=0 THEN rdaVyrDane ELSE 0 END AS PreplatekDane,
          CASE WHEN ISNULL(rdaDoplBonusu,0)<>0 THEN rdaVyrDane ELSE 0 END AS DoplatekDane,
          CASE WHEN ISNULL(rdaDoplBonusu,0)<>0 THEN rdaVyrDane-rdaDoplBonusu ELSE 0 END AS PreplDanePoSleve, rdaDoplBonusu, rdaOdpPenze, rdaOdpZivot,
          rdaOdpPPS, rdaOdpDPS, rdaOdpDIP, rdaOdpPDP
        FROM rdaRokVyrDan WHERE rda_rokId=#Year# AND #PeriodTo#%100=12 AND rdaKlVyrov=1 AND rdaTyp=0 AND rda_kdoId IN (#People#) ORDER BY rda_kdoId)")
        .Detail("PracPomer", "rda_kdoId", "kda_kdoId");
}

// Those who were taxed; started on people: these, whether they were or not
ReportTable& ListTaxpayers(TacContainer& r, const ReportTable& taxes)
{
    // The leading 0 keeps the list valid SQL when nobody was taxed; IN () would be an error.
    QStringList taxed{"0"};
    for (const ReportRow& row : taxes) taxed.append(row.Text("vkd_kdoId"));
    r.LetPicked("kdoId");
    // From the selection, the list is narrowed to people who have a row of taxes. Otherwise the
    // condition made by LetPicked decides, so it must be set before this text is used in the
    // query.
    r.Let("Chosen", r.FromSelection ? "AND kdoId IN (" + taxed.join(',') + ')' : "#Picked#");
    r.Let("Name", kSurnameFirst);
    r.Let("BirthNumber", BirthNumber("kdoRodCislo", DayText("kdoDatNar")));
    // Only employments with kdaPrimarniPP=1 are read, in their state at PeriodTo, since the
    // certificate is for a person and not for each employment. This table is the one to which the
    // other tables are joined as details.
    ReportTable& people = r.Query("PracPomer", R"(
        SELECT #Name#, #BirthNumber# AS RodneCislo, #Person#, kda_kdoId, kdoId, kdaCisPrac, kdoOsCis, kdoInternalName, kdoTitul, kdoPrijmeni, kdoJmeno, kdoTitulZa, kdoDatNar,
          kdoRodCislo, kdoRodJmeno, kdoRodMisto, kdo_czemKod, kdoManJm, kdoManRC, kdoManDatNar, kdoManRodJm, kdaDatVZPV, kdaDatKonPV, kdaVS
        FROM acvZamestnanci WHERE kda_obdId=#PeriodTo# AND kdaPrimarniPP=1 AND kdoId IN (#People#) #Chosen#)");
    people.Persons().Order("Prijmeni;Jmeno", "JMENO");
    if (!r.FromSelection) people.Order("Prijmeni;Jmeno");
    people.Signed("Razítko a podpis plátce daně")
        .Columns({{"JmenoSlozene", "Poplatník"}, {"RodneCislo", "Rodné číslo"}, {"Bydliste", "Bydliště"}});
    AddAddresses(r, "Adresa", people, "PracPomer");
    return people;
}

// Income whose tax was withheld for good, and the months in which it was paid
ReportTable& AddWithheldTaxes(TacContainer& r)
{
    // The parts ending in 4 are taken off each amount. A sheet counts if some such income remains,
    // or if it has days in relation 3 or 7 without vkdKlMesic, even with no income. The flags need
    // no further condition (1=1), because the WHERE clause has already chosen the months.
    ReportTable& taxes =
        r.Query("Dane",
             "SELECT vkd_kdoId, #Year# AS RokZdan, #Year#+1 AS RokVyplacDo, " + MonthFlags("1=1") + " AS KlMesic, "
                 + SumsOf({{"vkdPrijDanSraz", "", SheetValue("vkdPrijDanSraz-vkdPenZdanSr4")}, {"vkdPripPojDanSr", "", "vkdPripPojDanSr"},
                     {"vkdZaklSraz", "", SheetValue("vkdZaklSraz-vkdZaklSraz4")}, {"vkdDanSraz", "", SheetValue("vkdDanSraz-vkdDanSr4")}})
                 + " FROM vkdMzdList WHERE vkd_kdoId+0 IN (#People#) AND vkd_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND "
                   "(ISNULL(vkdPrijDanSraz,0)-ISNULL(vkdPenZdanSr4,0)<>0"
                   " OR (vkdKdCelk>0 AND vkdVztahPPD IN (3,7) AND ISNULL(vkdKlMesic,0)<>1)) GROUP BY vkd_kdoId")
            .Fields("KlMesicText:t");
    for (const ReportRow& row : taxes) row["KlMesicText"] = MonthsText(row["KlMesic"].ToInt());
    return taxes;
}

}

// Serves both kinds of certificate, for tax advances and for tax withheld for good. The order
// matters: period and year come first, then the taxes, which tell ListTaxpayers whom to list, and
// only then the details that hang on its table.
static void Pam875Data(TacContainer& r)
{
    const bool isWithheld = r.RepCode.startsWith("pam874", Qt::CaseInsensitive);
    if (!ChooseMonthsOfPapers(r, isWithheld ? "BFpam874" : "BFpam875")) return;
    const int last = r.PeriodTo ? r.PeriodTo : r.CurrentPeriod, january = last / 100 * 100 + 1;
    const bool takesEarlier = r.RepCode.compare("pam8751", Qt::CaseInsensitive) == 0; // months of the year before
    // With a start in 202312 and an end in 202406, pam8751 begins in 202312, certificates of
    // withheld tax in 202401. The others begin in January whatever the start was. An unset start
    // is 0, and the minimum would then take in all years, hence the test before it.
    r.ForPeriod(takesEarlier && r.PeriodFrom ? std::min(r.PeriodFrom, january)
            : isWithheld                     ? std::max(r.PeriodFrom, january)
                                             : january,
        last);
    // The queries of nearly all the helpers below name #Year#, so it has to be set before the
    // first of them.
    r.Let("Year", QString::number(last / 100));
    ReportTable& taxes = isWithheld ? AddWithheldTaxes(r) : AddTaxes(r);
    ReportTable& people = ListTaxpayers(r, taxes);
    taxes.Detail("PracPomer", "vkd_kdoId", "kda_kdoId");
    PrintOnPaper(people, AddNonResidentMarks(r), "vkd_kdoId", {{"NerezidentText", "Daňový nerezident"}});
    // The marks have rows only for non-residents, so an empty value after the join means a
    // resident.
    for (const ReportRow& person : people)
        if (person["NerezidentText"].IsNull()) person["NerezidentText"] = "ne";
    // The certificate of withheld tax ends here: reliefs, children, settlement and contributions
    // belong to the other one.
    if (isWithheld)
        return PrintOnPaper(people, taxes, "vkd_kdoId",
            {{"KlMesicText", "Příjmy vyplacené v měsících"}, {"vkdPrijDanSraz", "Příjmy zdaněné srážkou", Crowns},
                {"vkdZaklSraz", "Základ daně", Crowns}, {"vkdDanSraz", "Sražená daň", Crowns}});
    PrintOnPaper(people, taxes, "vkd_kdoId",
        {{"PrijmyZdan", "Zúčtované příjmy", Crowns}, {"PrijmyZdan2", "Příjmy za měsíce minulého roku"},
            {"KlMesicText", "Zúčtované v měsících"}, {"PripPojDan", "Povinné pojistné zaměstnavatele"},
            {"DilZaklDan", "Dílčí základ daně", Crowns}, {"DanZaloha", "Sražené zálohy na daň", Crowns},
            {"DanZaloha2", "Sražené zálohy v minulém roce"}, {"KlDanSolidText", "Solidární zvýšení zálohy v měsících"},
            {"DanBonusVypl", "Vyplacené daňové bonusy", Crowns}, {"Pojistne", "Sražené pojistné", Crowns},
            {"KlPodepsalText", "Prohlášení podepsáno v měsících"}, {"SlevyText", "Slevy v měsících"}});
    ReportTable& disabled = r.Table("ZdanInv", "vkd_kdoId:i KlOdpInvC KlOdpInvP KlOdpInvT").Detail("PracPomer", "vkd_kdoId", "kda_kdoId");
    // The flags are never negative, so a sum above zero means at least one month with one of the
    // three reliefs. Other people get no row in this table.
    for (const ReportRow& row : taxes)
        if (row.Number("KlOdpInvC") + row.Number("KlOdpInvP") + row.Number("KlOdpInvT") > 0) disabled.Add(row);
    AddChildren(r, "ZdanDeti", "PracPomer");
    PrintOnPaper(people, AddSettlements(r), "rda_kdoId", {{"rdaVyrDane", "Vráceno ročním zúčtováním", Crowns}});
    AddContributions(r);
}

// Both lists lead to the same procedure, which tells them apart by the beginning of the code. A
// new certificate of withheld tax must therefore have a code that starts with pam874.
const ReportProcedures kTaxCertificates{{"pam874 pam8741 pam8742 pam8743 pam8744", Pam875Data},
    {"pam875 pam8751 pam8752 pam8753 pam8754 pam8755 pam8756 pam8757 pam8758", Pam875Data}};
