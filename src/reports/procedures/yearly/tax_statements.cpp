// The employer's yearly statements for the tax office. It takes them as files: these are his copies, with the numbers of the office's
// forms.
#include "payroll/registers/periods.h"
#include "reports/procedures/yearly/year_papers.h"
#include "reports/procedures/yearly/yearly_reports.h"

namespace {

// Compared with periods written as year and month. Month 00 lies below January, so 201801 is
// already counted the new way and 201712 still the old one.
constexpr int kCountedMonthly = 201800; // since then employees are counted on a day of each month, before on one day of the year

// Sums of a month's payslip lines. Codes 550 are the yearly settlement, 7106 is the bonus.
const std::vector<ReportFigure> kTaxLines{{"ZalDanSpocit", "", "vpaPen-ISNULL(vpaPenRuc,0)", "#Advance#"},
    {"ZalDanPen", "", "vpaPen", "#Advance#"}, {"ZalDanPenRuc", "", "vpaPenRuc", "#Advance#"},
    {"ZalBonusSpocit", "", "-vpaPen+ISNULL(vpaPenRuc,0)", "vpa_mdkodId=7106"}, {"ZalBonusPen", "", "-vpaPen", "vpa_mdkodId=7106"},
    {"ZalBonusPenRuc", "", "-vpaPenRuc", "vpa_mdkodId=7106"}, {"RokDanPrepl", "", "vpaPen", "vpa_mdkodId=5500 AND vpaPen>0"},
    {"RokBonusDopl", "", "vpaPen", "vpa_mdkodId=5501 AND vpaPen>0"}, {"RokDanNedopl", "", "-vpaPen", "vpa_mdkodId/10=550 AND vpaPen<0"}};

// What the statement works out from them
const std::vector<ReportFigure> kStatement{{"VracDan", "", "RokDanPrepl"}, {"BonusCelk", "", "ZalBonusPen+RokBonusDopl"},
    {"UpravyCelk", "", "RokDanPrepl+ZalBonusPen+RokBonusDopl"}, {"VyuctCelk", "", "ZalDanSpocit-RokDanPrepl-ZalBonusPen-RokBonusDopl"}};
// The values are SQL over the columns of kTaxLines and BankaPen, so the names must match those
// there. For odvedeno, advances of 100 000 and arrears of 2 000, less refunds of 10 000,
// supplements of 3 000 and bonuses of 5 000, give 84 000.
const std::vector<ReportFigure> kOlderStatement{{"dan", "", "ZalDanPen"}, {"ruc", "", "ZalDanPenRuc"},
    {"srazeno", "Sražené zálohy", "ZalDanSpocit"}, {"nedoplatek", "Nedoplatky z ročního zúčtování", "RokDanNedopl"},
    {"preplatek", "Přeplatky z ročního zúčtování", "RokDanPrepl"}, {"PreplCelk", "", "RokDanNedopl+RokDanPrepl"},
    {"danbonus", "Vyplacené bonusy", "ZalBonusPen"}, {"danbonusruc", "", "ZalBonusPenRuc"},
    {"doplbonus", "Doplatky na bonusu", "RokBonusDopl"}, {"doplbonus5A", "", "RokBonusDopl+ZalBonusSpocit"},
    {"doplbonus5B", "", "RokBonusDopl+ZalBonusPen"}, {"UpravyCelk", "Úpravy celkem", "RokDanNedopl+RokDanPrepl+RokBonusDopl+ZalBonusPen"},
    {"odvedeno", "K odvedení", "ZalDanSpocit+RokDanNedopl-RokDanPrepl-RokBonusDopl-ZalBonusSpocit"}, {"castka", "Odvedeno", "BankaPen"}};

// Starts from the calendar, so a month without payslip lines or payments still has its row.
// Dividing by 10 drops the last digit of a code: 710 takes 7100 to 7109. Those lines stay in their
// own month, while 550 goes to the month that #Month# picks. The smallest and the largest account
// parts give the first and the second account; the second is null when both are the same.
constexpr char kStatementMonths[] = R"(
    SELECT obdId, mesId, mesNazev, ISNULL(Pocet,0) AS Pocet, ISNULL(BankaPen,0) AS BankaPen, Ucet1FU1, Ucet2FU1, BankaFU1,
      CASE WHEN Druhy<>Prvni THEN Ucet1 END AS Ucet1FU2, CASE WHEN Druhy<>Prvni THEN Ucet2 END AS Ucet2FU2, CASE WHEN Druhy<>Prvni THEN Banka END AS BankaFU2,
      #Figures#
    FROM cisObdobi JOIN cisMesic ON mesId=obd_mesId LEFT JOIN (#Counted#) P ON vkd_obdId=obdId
    LEFT JOIN (
      SELECT Mesic, #Sums# FROM (
        SELECT vpa_mdkodId, vpaPen, vpaPenRuc, vpa_obdId AS Mesic FROM #G#vpaVyplPaska WHERE vpa_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vpa_mdkodId/10=710
        UNION ALL
        SELECT vpa_mdkodId, vpaPen, vpaPenRuc, #Month# AS Mesic FROM #G#vpaVyplPaska WHERE vpa_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vpa_mdkodId/10=550) V
      GROUP BY Mesic) L ON Mesic=obdId
    LEFT JOIN (
      SELECT vhp_obdId, SUM(vhpCastka) AS BankaPen, MIN(vhpUcet1) AS Ucet1FU1, MIN(vhpUcet2) AS Ucet2FU1, MIN(vhpBanka) AS BankaFU1,
        MAX(vhpUcet1) AS Ucet1, MAX(vhpUcet2) AS Ucet2, MAX(vhpBanka) AS Banka, ISNULL(MIN(vhpUcet1),'')+'-'+ISNULL(MIN(vhpUcet2),'')+'/'+ISNULL(MIN(vhpBanka),'') AS Prvni,
        ISNULL(MAX(vhpUcet1),'')+'-'+ISNULL(MAX(vhpUcet2),'')+'/'+ISNULL(MAX(vhpBanka),'') AS Druhy
      FROM #G#vhpPriBanka WHERE vhpKPrenosu=1 AND vhp_mdkodId=7100 GROUP BY vhp_obdId) B ON vhp_obdId=obdId
    WHERE obdId BETWEEN #PeriodFrom# AND #PeriodTo#)";

// Employees by the place where they work, as they are listed for the office
void AddPlaces(TacContainer& r)
{
    // Replaces the Employed that Pam870Data set for its monthly counts, so this has to run after
    // that query. An employment without an end counts as lasting until 2100.
    r.Let("Employed", "obdDatZac BETWEEN vkdDatVZPV AND ISNULL(vkdDatKonPV,'2100-01-01')");
    // Needs #Earns# from Pam870Data. DISTINCT counts a person with several employments once, at
    // the workplace of the primary one. Without a workplace address the default one of the subject
    // with sub_tsId 0 is used, and MIN keeps that to a single row.
    r.Query("Priloha1", R"(
        SELECT adrKodZUJ, MAX(adrMisto) AS nutsUzemi, COUNT(*) AS Pocet
        FROM (SELECT DISTINCT vkd_kdoId FROM vkdMzdList JOIN cisObdobi ON obdId=vkd_obdId WHERE obdId=#PeriodTo# AND #Earns# AND #Employed#) V
        JOIN acvPracPomer ON kda_obdId=#PeriodTo# AND kda_kdoId=vkd_kdoId AND kdaPrimarniPP=1
        JOIN cisAdresy ON adrId=ISNULL(kdaPracoviste_adrId,(SELECT MIN(adrId) FROM cisAdresy JOIN cisSubject ON subId=adr_subId WHERE sub_tsId=0 AND adrDefault=1))
        GROUP BY adrKodZUJ ORDER BY COUNT(*) DESC)");
}

// People taxed elsewhere, with their income of these months
ReportTable& AddNonResidents(TacContainer& r, const char* name)
{
    // The year of PeriodFrom decides where country and document are read from, while the condition
    // below also looks at the year of PeriodTo.
    const bool isTold = r.PeriodFrom / 100 >= kResidenceTold;
    r.Let("Country", isTold ? "kdoDanRez_czemkod" : "adr_czemKod");
    r.Let("Document", isTold ? "pieDocNo" : "ISNULL(kdoOPCislo,kdoCPCislo)");
    // 1=1 only gives the following AND something to join. A period wholly before kResidenceTold
    // tests the address, one wholly after it the stored residence, and one that spans it must pass
    // both. A person without a stored residence counts as CZ and is left out.
    r.Let("Foreign",
        QString(isTold ? "1=1" : "adr_czemKod<>'CZ'")
            + (r.PeriodTo / 100 >= kResidenceTold ? " AND ISNULL(kdoDanRez_czemkod,'CZ')<>'CZ'" : ""));
    // Enters PrijCelk only; with 0 that equals PrijDan. Travel is joined just to the sheet with
    // vkdHlavni=1, otherwise a person with two sheets in a month would have it subtracted twice.
    r.Let("Untaxed", isTold ? "vkdPrijNezd-vkdPrevod-ISNULL(Travel,0)" : "0");
    // A month is flagged when at least one of the person's sheets has vkdKlMesic=1. The remainder
    // by 100 is the month: 202305 gives 5.
    const QString isTaxed = "MAX(CASE WHEN vkd_obdId%100=$m AND vkdKlMesic=1 THEN 1 ELSE 0 END)";
    // Each flag is made twice, as a number and as a bit. Pam872Data shows the bits as columns in
    // the preview and prints KlMesice elsewhere, so the names here and there must agree.
    r.Let("Months",
        EachMonth(isTaxed + " AS KlMesic$mm, CONVERT(bit," + isTaxed + ") AS KlMes$mm") + ", " + MonthFlags("vkdKlMesic=1")
            + " AS KlMesice");
    // Reliefs are stored as negative numbers and therefore added: tax of 5 000 with vkdDanSleva of
    // -2 570 gives 2 430. The name Figures is also used by Pam870Data, whose own query has been
    // run by the time this replaces it.
    r.Let("Figures",
        SheetValue(SumsOf({{"ZakladDane", "", "vkdZaklTab+vkdZaklSraz"}, {"Pojistne", "", "vkdPojistne+vkdPojistneSr"},
            {"PrijDan", "", "vkdPrijDanTab+vkdPrijDanZal+vkdPripDan+vkdPrijDanSraz"},
            {"PrijCelk", "", "vkdPrijDanTab+vkdPrijDanZal+vkdPripDan+vkdPrijDanSraz+#Untaxed#"},
            {"DanZal", "", "vkdDanTab+vkdDanZal+vkdDanSolid+vkdDanSleva+vkdDanSlevaDeti"}, {"DanSraz", "", "vkdDanSraz"},
            {"DanCelk", "", "vkdDanTab+vkdDanZal+vkdDanSolid+vkdDanSleva+vkdDanSlevaDeti+vkdDanSraz"}, {"DelkaZam", "", "vkdKdCelk"}})));
    // Sums the sheets by person in V first, which lets the outer condition use PrijCelk by its
    // name. Personal data are those of PeriodTo, so a person without a record in that month is
    // missing even with income earlier in the period.
    return r.Query(name, R"(
        SELECT kdaId, kdaCisPrac, kdoId, kdoOsCis, kdoPrijmeni, kdoJmeno, kdoDatNar, kdoRodCislo, kdoDIC, kdoTypDanIdent,
          CASE kdoTypDanIdent WHEN 'D' THEN 'DIČ' WHEN 'R' THEN 'RČ' WHEN 'S' THEN 'Soc.poj.' WHEN 'J' THEN 'Jiné' END AS TypDanIdent, #Country# AS StatDanRez, #Document# AS CisloPT,
          pie_czemKod, cisPopis AS TypDokladu, cisKod AS TypDoklKod, CASE cisNumKod WHEN 1 THEN 'I' WHEN 2 THEN 'P' WHEN 3 THEN 'D' WHEN 4 THEN 'O' END AS TypDoklZnak,
          adrUlice, adrCislo, adrMisto, adr_pscKod, V.*, PrijStat
        FROM acvOsoba JOIN (
          SELECT vkd_kdoId, #Months#, #Figures# FROM vkdMzdList
          LEFT JOIN (SELECT vpa_kdoId, vpa_obdId, SUM(vpaPen) AS Travel FROM vpaVyplPaska WHERE vpa_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vpa_mdkodId/10=502
            GROUP BY vpa_kdoId, vpa_obdId) T ON vpa_kdoId=vkd_kdoId AND vpa_obdId=vkd_obdId AND vkdHlavni=1
          WHERE vkd_obdId BETWEEN #PeriodFrom# AND #PeriodTo# GROUP BY vkd_kdoId) V ON vkd_kdoId=kdoId
        LEFT JOIN acvPracPomer ON kda_obdId=#PeriodTo# AND kda_kdoId=kdoId AND kdaPrimarniPP=1
        LEFT JOIN acvAdresy ON sub_kdoId=kdoId AND sub_tsId=1 AND adrDefault=1
        LEFT JOIN pInfo2Entity ON pieID=kdoPT_pieId LEFT JOIN cisCisel ON cisId=pieType_cisId
        LEFT JOIN (SELECT vpa_kdoId, SUM(vpaPen) AS PrijStat FROM vpaVyplPaska WHERE vpa_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vpa_mdkodId/10=478
          GROUP BY vpa_kdoId) S ON vpa_kdoId=kdoId
        WHERE kdo_obdId=#PeriodTo# AND PrijCelk>0 AND #Foreign# ORDER BY StatDanRez, kdoPrijmeni, kdoJmeno)");
}

// Months of PeriodTo's year until then; of all plants when the code begins with pam5
void ReadScope(TacContainer& r)
{
    ChooseMonthsOfYear(r);
    // Stands in front of table names in the queries, so #G#vkdMzdList reads GvkdMzdList for pam5
    // codes and vkdMzdList for others.
    r.Let("G", r.RepCode.startsWith("pam5", Qt::CaseInsensitive) ? "G" : "");
}

}

// Puts the query together from named pieces, reads one row a month, and then fills a single row
// for the year from them. Pieces contain other pieces, so all of them are set before the query
// that uses them.
static void Pam870Data(TacContainer& r)
{
    ReadScope(r);
    // Compares the whole code, since pam8701 begins the same way but gets the newer statement.
    const bool isOlder = r.RepCode.compare("pam870", Qt::CaseInsensitive) == 0;
    const bool isOfPlants = r.RepCode.startsWith("pam5", Qt::CaseInsensitive); // each has its own people, though they may have equal keys
    // The comma belongs to the text, so the column lists stay valid when there is no plant. With
    // it, DISTINCT keeps apart people of two plants who have the same key.
    r.Let("Plant", isOfPlants ? "vkd_gzzId," : "");
    r.Let("PlantOfLine", isOfPlants ? "vpa_gzzId," : "");
    r.Let("Earns", SheetValue("vkdPenZdanTab+vkdPenZdanZal+vkdPenZdanSr3+vkdPenZdanSr5+vkdPenZdanSr6") + ">0");
    // Before 2018 every month is tested against the same #DateTo#. Someone who left in June 2017
    // is then missing from January too when DateTo is the end of December; from 2018 on he is
    // counted until he leaves.
    r.Let("Employed",
        (r.PeriodFrom >= kCountedMonthly ? "obdDatKon" : "#DateTo#") + QString(" BETWEEN vkdDatVZPV AND ISNULL(vkdDatKonPV,'2100-01-01')"));
    // The outer brackets are needed, because the condition is joined to others by AND and OR binds
    // more weakly.
    r.Let("Declared", "(vkdVztahPPD IN (1,2,4,5) OR " + SheetValue("vkdPrijDanTab+vkdPrijDanZal") + "<>0)");
    // The older statement counts sheets, so two sheets of one person in a month count as two. The
    // newer one counts people, whatever the number of their sheets.
    r.Let("Counted",
        isOlder ? R"(
        SELECT vkd_obdId, COUNT(*) AS Pocet FROM vkdMzdList WHERE vkd_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND #Declared# GROUP BY vkd_obdId)"
                : R"(
        SELECT vkd_obdId, COUNT(*) AS Pocet FROM (
          SELECT DISTINCT vkd_obdId, #Plant# vkd_kdoId FROM #G#vkdMzdList JOIN cisObdobi ON obdId=vkd_obdId
          WHERE vkd_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND #Earns# AND #Employed#) V GROUP BY vkd_obdId)");
    // 7106 is left out because the bonus has sums of its own in kTaxLines; with it here it would
    // be counted twice.
    r.Let("Advance", "(vpa_mdkodId/10=710 AND vpa_mdkodId<>7106)");
    // Later corrections go to the month where the settlement first appeared: 3 000 in 202303 and
    // -500 in 202305 both land in 202303. The first month is looked for within the chosen period
    // only.
    r.Let("Month",
        isOlder ? "vpa_obdId" : "MIN(vpa_obdId) OVER (PARTITION BY #PlantOfLine# vpa_kdaId, vpa_mdkodId)"); // the first one of a settlement
    r.Let("Sums", SumsOf(kTaxLines));
    QStringList figures, results;
    // A month without lines has nulls from the join. Made 0 here, they can't turn the formulas of
    // the statement into null.
    for (const ReportFigure& figure : kTaxLines) figures.append("ISNULL(" + figure.name + ",0) AS " + figure.name);
    for (const ReportFigure& figure : isOlder ? kOlderStatement : kStatement) results.append(figure.value + " AS " + figure.name);
    r.Let("Figures", figures.join(", "));
    // SQL can't use a column's new name within the same SELECT, so the sums are named in the inner
    // query and the formulas work on them in the outer one.
    ReportTable& months = r.Query("Vyuctovani", "SELECT M.*, " + results.join(", ") + " FROM (" + kStatementMonths + ") M ORDER BY obdId");
    ReportTable& year = r.Sums("Soucty", months).Fields("RozdilCelk preplrok Zam1..12:i");
    const ReportRow sum = year.At(0);
    // What the bank sent less what was due: 1 200 000 against 1 250 000 gives -50 000, so a
    // negative number is still owed. The two statements name the due amount differently, hence the
    // choice.
    sum.Set({{"RozdilCelk", sum.Number("BankaPen") - sum.Number(isOlder ? "odvedeno" : "VyuctCelk")}, {"preplrok", sum["RokDanPrepl"]}});
    // Spreads the monthly counts over Zam1 to Zam12 of the year's row, as adding up employees over
    // months would mean nothing.
    for (const ReportRow& month : months) {
        sum["Zam" + month.Text("mesId")] = month["Pocet"];
        // Months without a payment have null accounts and are skipped. The comparison is of texts,
        // so 19 comes before 2.
        for (const char* const account :
            {"Ucet1FU1", "Ucet2FU1", "BankaFU1", "Ucet1FU2", "Ucet2FU2", "BankaFU2"}) // the first by their order
            if (!month[account].IsNull() && (sum[account].IsNull() || month.Text(account) < sum.Text(account)))
                sum[account] = month[account];
    }
    months.Columns({{"mesNazev", "Měsíc"}, {"Pocet", "Zaměstnanců"}});
    if (isOlder)
        months.Figures(kOlderStatement, Summed);
    else {
        months.Columns(
            {{"ZalDanSpocit", "1 Zálohy vypočtené"}, {"ZalDanPen", "2 Zálohy sražené"}, {"RokDanPrepl", "4 Přeplatky z ročního zúčtování"},
                {"BonusCelk", "5 Bonusy"}, {"UpravyCelk", "8 Úpravy celkem"}, {"VyuctCelk", "9 K odvedení"}, {"BankaPen", "11 Odvedeno"}});
        year.Title("Za zdaňovací období")
            .Columns({{"ZalDanSpocit", "01 Zálohy vypočtené"}, {"RokDanPrepl", "02 Přeplatky z ročního zúčtování"},
                {"BonusCelk", "03a Bonusy"}, {"VyuctCelk", "08 K odvedení"}, {"BankaPen", "09 Odvedeno"}, {"RozdilCelk", "10 Rozdíl"}})
            .SignedBelow("Podpis");
    }
    // The tables of places and of non-residents are only made for the export; preview and print
    // end here.
    if (r.Destination != "Export") return;
    AddPlaces(r);
    AddNonResidents(r, "Nerezidenti");
}

// Works like Pam870Data but for the tax under codes 711, with the tax shifted by a month against
// the calendar.
static void Pam871Data(TacContainer& r)
{
    ReadScope(r);
    r.Let("Base", SheetValue("vkdPrijDanSraz-vkdOdpPojSr+vkdPripPojDanSr"));
    // Zdaneno is the month whose amounts are shown: 201512 stays itself, 201602 shows 201601, and
    // 201701 less 89 gives 201612. January 2016 gets 0, which matches nothing and shows zeros,
    // since December 2015 was already shown under itself. The inner sums aren't limited to the
    // period because January needs the December before it.
    ReportTable& months = r.Query("Vyuctovani", R"(
            SELECT mesId, mesNazev, Zdaneno AS obdId, vkd_obdId, ISNULL(Zaklad,0) AS Zaklad, vpa_obdId, ISNULL(DanPen,0) AS Dan, ISNULL(DanPen,0) AS DanPen,
              ISNULL(DanPen,0)-ISNULL(DanPenRuc,0) AS DanSpocit, ISNULL(DanPenRuc,0) AS DanPenRuc, vhp_obdId, ISNULL(BankaPen,0) AS BankaPen
            FROM ( -- since February 2016 each month shows what was withheld in the one before
              SELECT obdId AS Mesic, mesId, mesNazev, CASE WHEN obdId<201601 THEN obdId WHEN obdId=201601 THEN 0 WHEN obdId%100=1 THEN obdId-89 ELSE obdId-1 END AS Zdaneno
              FROM cisObdobi JOIN cisMesic ON mesId=obd_mesId WHERE obdId BETWEEN #PeriodFrom# AND #PeriodTo#) M
            LEFT JOIN (SELECT vkd_obdId, SUM(#Base#) AS Zaklad FROM #G#vkdMzdList GROUP BY vkd_obdId) V ON vkd_obdId=Zdaneno
            LEFT JOIN (SELECT vpa_obdId, SUM(vpaPen) AS DanPen, SUM(vpaPenRuc) AS DanPenRuc FROM #G#vpaVyplPaska WHERE vpa_mdkodId/10=711 GROUP BY vpa_obdId) L ON vpa_obdId=Zdaneno
            LEFT JOIN (SELECT vhp_obdId, SUM(vhpCastka) AS BankaPen FROM #G#vhpPriBanka WHERE vhpKPrenosu=1 AND vhp_mdkodId=7114 GROUP BY vhp_obdId) B ON vhp_obdId=Zdaneno
            ORDER BY Mesic)");
    ReportTable& year = r.Sums("Soucty", months).Fields("RozdilCelk");
    // Measured against the computed tax, DanSpocit, and not the withheld DanPen, which also
    // contains DanPenRuc.
    year.At(0)["RozdilCelk"] = year.At(0).Number("BankaPen") - year.At(0).Number("DanSpocit");
    months.Columns({{"mesNazev", "Měsíc"}, {"Zaklad", "Základ daně"}, {"DanSpocit", "1 Daň vypočtená"}, {"DanPen", "2 Daň sražená"},
        {"BankaPen", "10 Odvedeno"}});
    year.Title("Za zdaňovací období")
        .Columns({{"DanSpocit", "01 Daň vypočtená"}, {"BankaPen", "04 Odvedeno"}, {"RozdilCelk", "05 Rozdíl"}})
        .SignedBelow("Podpis");
}

static void Pam872Data(TacContainer& r)
{
    r.ForPeriod();
    // The same table that Pam870Data adds to its export, here as the main one with columns for
    // reading.
    ReportTable& people = AddNonResidents(r, "Prehled").Persons().Order("StatDanRez;kdoPrijmeni;kdoJmeno");
    people.Columns({{"StatDanRez", "Stát daň.rezidence"}, {"kdoPrijmeni", "Příjmení"}, {"kdoJmeno", "Jméno"}, {"adrMisto", "Obec"},
        {"adrUlice", "Ulice"}, {"adrCislo", "Č.p."}, {"adr_pscKod", "PSČ"}, {"kdoDatNar", "Datum narození"}, {"kdoRodCislo", "Rodné číslo"},
        {"kdoDIC", "DIČ"}, {"TypDanIdent", "Typ daň.ident."}, {"CisloPT", "Číslo dokladu"}, {"TypDokladu", "Typ dokladu"},
        {"PrijCelk", "Úhrn příjmů"}, {"PrijDan", "Příjmy zdaněné"}, {"Pojistne", "Pojistné"}, {"ZakladDane", "Základ daně"},
        {"DanZal", "Daň zálohová"}, {"DanSraz", "Daň srážková"}, {"DanCelk", "Sražená daň"}});
    // Outside the preview the months are one printed text; in the preview they become twelve
    // columns by the loop below.
    if (r.Destination != "Preview") PrintMonths(people, {{"KlMesice", "Zdaněno v měsících"}});
    // The destination is part of the loop's condition, so elsewhere it doesn't run at all. The
    // month is padded to two digits, KlMes01, to match the names made in AddNonResidents.
    for (int month = 1; month <= 12 && r.Destination == "Preview"; ++month)
        people.Columns({{QStringLiteral("KlMes%1").arg(month, 2, 10, QChar('0')), kMonthNames[month - 1]}});
    // Added separately so that it comes after the months.
    people.Columns({{"DelkaZam", "Délka zaměstnání"}});
}

// The prefix pam5 makes ReadScope read the tables of all plants, and only the exact code pam870
// gives the older statement. New codes have to respect both.
const ReportProcedures kTaxStatements{{"pam870 pam8701 pam58701", Pam870Data}, {"pam871 pam5871", Pam871Data}, {"pam872", Pam872Data}};
