// Yearly settlements of the income tax, and the reliefs for families that they rest on.
#include "base/formats.h"
#include "reports/procedures/yearly/year_papers.h"
#include "reports/procedures/yearly/yearly_reports.h"
#include <cmath>

namespace {

constexpr int kInsuranceAdded = 2008; // since then the employer's insurance raises the base, before the employee's lowered it

// Parts of two sums of a settlement
using Parts = std::vector<std::pair<const char*, const char*>>; // column, caption
// Feeds both NezdanCastky and NezdanText in Complete, so a column added here enters the sum and
// its wording together. The order of the pairs is the order of the captions in the text.
const Parts kUntaxed{{"rdaOdpZakl", "na poplatníka"}, {"rdaOdpDeti", "na děti"}, {"rdaOdpManz", "na manžela"}, {"rdaOdpInvC", "invalidita"},
    {"rdaOdpInvP", "invalidita"}, {"rdaOdpInvT", "průkaz ZTP/P"}, {"rdaOdpZaci", "student"}, {"rdaOdpDary", "dary"},
    {"rdaOdpUrok", "úroky"}, {"rdaOdpPenze", "penzijní připojištění"}, {"rdaOdpZivot", "životní pojištění"},
    {"rdaOdpPPS", "penzijní spoření"}, {"rdaOdpDPS", "doplňkové penzijní spoření"}, {"rdaOdpDIP", "investiční produkt"},
    {"rdaOdpPDP", "pojištění dlouhodobé péče"}, {"rdaOdpOdbory", "odbory"}, {"rdaOdpZkousky", "zkoušky"}};
// rdaDanZvyhod isn't among these: it has its own line on the paper, so adding it here would count
// it in SlevaCelk and print it a second time.
const Parts kReliefs{{"rdaDanSnizZakl", "na poplatníka"}, {"rdaDanSnizManz", "na manžela"}, {"rdaDanSnizInvC", "invalidita 1. a 2. stupně"},
    {"rdaDanSnizInvP", "invalidita 3. stupně"}, {"rdaDanSnizInvT", "průkaz ZTP/P"}, {"rdaDanSnizZaci", "student"},
    {"rdaDanSnizSkolka", "školka"}, {"rdaDanSnizExekuce", "zastavená exekuce"}};

double SumOf(const ReportRow& row, const Parts& parts)
{
    double sum = 0;
    for (const auto& [column, caption] : parts) sum += row.Number(column);
    return sum;
}

// The test is on the unrounded number: columns of exactly 0 are left out, negative ones stay. When
// every column is 0 the text is empty.
QString Explain(const ReportRow& row, const Parts& parts) // "na poplatníka 30 840, student 4 020"
{
    QStringList texts;
    for (const auto& [column, caption] : parts)
        if (row.Number(column) != 0) texts.append(QString(caption) + ' ' + Formats::Current().FormatNumber(row.Number(column), "#,##0"));
    return texts.join(", ");
}

// The months are worked out from r.Year, so it must hold the right year by then: 2023 gives 202301
// to 202312.
void ChooseWholeYear(TacContainer& r)
{
    LetClosedYear(r);
    r.PeriodFrom = r.Year * 100 + 1;
    r.PeriodTo = r.Year * 100 + 12;
    r.SetValue("ROK", r.Year);
}

// What the stored settlement leaves to be worked out
void Complete(const ReportRow& row, int year)
{
    // Income of 400 000 with rdaOdpPoj of 50 000 gives 350 000 for 2007. From 2008 the same column
    // is added: 400 000 with 136 000 gives 536 000.
    const double partial = row.Number("rdaPrijCelk") + (year < kInsuranceAdded ? -1 : 1) * row.Number("rdaOdpPoj");
    const double untaxed = SumOf(row, kUntaxed), base = row.Number("rdaDanZaklad"), refund = row.Number("rdaVyrDane");
    // With rdaDanRok 45 000 and rdaDanSleva 27 840 this is 17 160. Advances of 30 000 then make
    // RozdilPoSleve 12 840.
    const double reduced = row.Number("rdaDanRok") - row.Number("rdaDanSleva");
    // Chooses which columns show the result. Without children the refund goes to DanRozdil and the
    // other three are 0; with them DanPoSleve, RozdilPoSleve and VyrDane are filled and DanRozdil
    // is 0.
    const bool hasChildren = row.Number("rdaDanZvyhod") > 0;
    // A stored base above 0 wins. Otherwise it is rounded down to whole hundreds, so 312 456 less
    // 24 000 gives 288 400, and max keeps it at 0 when the deductions exceed the income.
    // VracenaDan is the refund without the bonus supplement: 9 000 less 2 000 leaves 7 000.
    row.Set({{"DilciZaklad", partial}, {"NezdanCastky", untaxed}, {"NezdanText", Explain(row, kUntaxed)},
        {"DanZaklad", base > 0 ? base : std::max(0., std::floor((partial - untaxed) / 100) * 100)},
        {"OdpZkousky", row.Number("rdaOdpZkousky")}, {"DanSnizSkolka", row.Number("rdaDanSnizSkolka")}, {"SlevaCelk", SumOf(row, kReliefs)},
        {"SlevaText", Explain(row, kReliefs)}, {"DanRozdil", hasChildren ? 0 : refund}, {"DanPoSleve", hasChildren ? reduced : 0},
        {"RozdilPoSleve", hasChildren ? row.Number("rdaDanZal") - reduced : 0}, {"VyrDane", hasChildren ? refund : 0},
        {"VracenaDan", refund - row.Number("rdaDoplBonusu")}});
}

}

// Queries the settlements first, completes each row and collects their people, then queries just
// those people and prints a paper for them. The pam877 and pam878 codes share it and differ in the
// #Computed# condition.
static void Pam877Data(TacContainer& r)
{
    // Comes before ChooseWholeYear, which builds the period from r.Year.
    if (r.Standalone) r.Year = int(r.Value("rda_rokId").ToInt()); // started on a settlement
    ChooseWholeYear(r);
    if (r.Standalone && !r.SetReportForPeriod("BFpam877")) return;
    const bool areComputed = r.RepCode.startsWith("pam878", Qt::CaseInsensitive);
    r.Let("Computed", areComputed ? "AND rdaKlVypoc=1" : "");
    // A standalone report is narrowed to the one person of the settlement it was started on. ToInt
    // makes sure that a number lands in the query text.
    r.Let("Chosen", r.Standalone ? "AND rda_kdoId=" + QString::number(r.Value("rda_kdoId").ToInt()) : QString());
    // In SQL one null would make the whole sum null and drop the row, hence an ISNULL around each
    // amount. Settlements where these amounts add up to 0 are left out.
    ReportTable& taxes = r.Query("Dane", R"(
            SELECT * FROM rdaRokVyrDan WHERE rda_rokId=#Year# AND rdaTyp=0 AND rda_kdoId IN (#People#) #Computed# #Chosen#
              AND ISNULL(rdaPrijCelk,0)+ISNULL(rdaOdpPoj,0)+ISNULL(rdaOdpZakl,0)+ISNULL(rdaDanZaklad,0)+ISNULL(rdaDanZal,0)<>0)");
    // These are the columns that Complete writes, so they are added before the loop that calls it.
    // A name added to its Set list has to be added here too.
    taxes
        .Fields("DilciZaklad NezdanCastky NezdanText:t OdpZkousky DanSnizSkolka DanZaklad DanRozdil SlevaCelk SlevaText:t DanPoSleve "
                "RozdilPoSleve VyrDane VracenaDan")
        .Detail("Osoba", "rda_kdoId", "kdoId");
    // Starts with 0 because IN () with nothing inside is a syntax error in SQL: without any
    // settlement the condition becomes kdoId IN (0).
    QStringList settled{"0"};
    for (const ReportRow& row : taxes) {
        Complete(row, r.Year);
        settled.append(row.Text("rda_kdoId"));
    }
    // Has to follow the loop and precede the query below, which reads #Settled#.
    r.Let("Settled", settled.join(','));
    r.Let("BirthNumber", BirthNumber("kdoRodCislo", "''"));
    // A missing title is null, and null joined with a space is null too, so ISNULL drops the space
    // along with the title. A person needs a primary employment in the current period to be
    // listed, even when a settlement exists.
    ReportTable& people = r.Query("Osoba", R"(
            SELECT RTRIM(kdoPrijmeni+' '+kdoJmeno+ISNULL(' '+kdoTitul,'')+ISNULL(' '+kdoTitulZa,'')) AS JmenoSlozene,
              LTRIM(ISNULL(kdoTitul+' ','')+kdoPrijmeni+' '+kdoJmeno+ISNULL(' '+kdoTitulZa,'')) AS JmenoPrijmeni, #BirthNumber# AS RodneCislo, #Person#, kdoId,
              kdaCisPrac, kdoOsCis, kdoInternalName, kdoPrijmeni, kdoJmeno, kdoTitul, kdoTitulZa, kdaPozn, kdaVS, kdoRodCislo, kdoDatNar, kdoRodCisZP, kdoRodJmeno,
              hsCisloNazev AS CisNazevHS, '0' AS XXX_POM, kdaPrimarniPP
            FROM acvZamestnanci WHERE kda_obdId=#CurrentPeriod# AND kdaPrimarniPP=1 AND kdoId IN (#Settled#))");
    people.Persons()
        .Order("kdoOsCis")
        .Order("kdoPrijmeni;kdoJmeno", "JMENO")
        .Signed("Podpis plátce daně")
        .Columns({{"JmenoPrijmeni", "Poplatník"}, {"RodneCislo", "Rodné číslo"}, {"Bydliste", "Bydliště"}});
    AddAddresses(r, "Adresy", people, "Osoba");
    // Mixes stored columns with those from Complete. The last three lines belong together:
    // VracenaDan and rdaDoplBonusu add up to rdaVyrDane.
    PrintOnPaper(people, taxes, "rda_kdoId",
        {{"rdaPrijCelk", "Úhrn příjmů od všech plátců", Crowns}, {"rdaOdpPoj", "Povinné pojistné"},
            {"DilciZaklad", "Dílčí základ daně", Crowns}, {"NezdanCastky", "Nezdanitelné částky", Crowns}, {"NezdanText", "  z toho"},
            {"DanZaklad", "Základ daně", Crowns}, {"rdaDanVypoc", "Vypočtená daň", Crowns}, {"SlevaCelk", "Slevy na dani", Crowns},
            {"SlevaText", "  z toho"}, {"rdaDanZvyhod", "Daňové zvýhodnění na děti", Crowns},
            {"rdaDanZal", "Sražené zálohy na daň", Crowns}, {"rdaBonusVyplac", "Vyplacené daňové bonusy", Crowns},
            {"VracenaDan", "Přeplatek na dani", Crowns}, {"rdaDoplBonusu", "Doplatek na daňovém bonusu", Crowns},
            {"rdaVyrDane", "K vrácení celkem", Crowns}});
}

// Who claimed the relief for a husband or a wife
static void Pam880Data(TacContainer& r)
{
    ChooseWholeYear(r);
    // Details of the spouse come from the newest month of zkdOsoba up to March of the next year,
    // so 202403 at the latest for 2023. The CASEs test whether the person has a record there, not
    // whether the column is filled, so details from the two sources are never mixed for one
    // person. The amount adds the deduction and the tax relief, whichever the year used.
    r.Query("DanSleva", R"(
            SELECT kdaId, Z.kdoId, kdaCisPrac, Z.kdoInternalName, Z.kdoRodCislo, Z.kdoDatNar, hsCislo, hsNazev, kdaVS, rda_kdoId, rda_rokId,
              ISNULL(rdaOdpManz,0)+ISNULL(rdaDanSnizManz,0) AS SlevaManzel, Adresa, adrPSC, adresa_MUL2,
              CASE WHEN S.kdoId IS NULL THEN Z.kdoManJm ELSE S.kdoManJm END AS kdoManJm, CASE WHEN S.kdoId IS NULL THEN Z.kdoManRodJm ELSE S.kdoManRodJm END AS kdoManRodJm,
              CASE WHEN S.kdoId IS NULL THEN Z.kdoManRC ELSE S.kdoManRC END AS kdoManRC, CASE WHEN S.kdoId IS NULL THEN Z.kdoManDatNar ELSE S.kdoManDatNar END AS kdoManDatNar
            FROM rdaRokVyrDan JOIN acvZamestnanci Z ON Z.kdoId=rda_kdoId AND kda_obdId=#CurrentPeriod# AND kdaPrimarniPP=1
            LEFT JOIN acvAdresy ON sub_kdoId=rda_kdoId AND sub_tsId=1 AND adrDefault=1
            LEFT JOIN zkdOsoba S ON S.kdoId=rda_kdoId AND S.kdo_obdId=(SELECT MAX(kdo_obdId) FROM zkdOsoba WHERE kdo_obdId<=(#Year#+1)*100+3) -- when it was settled
            WHERE rda_rokId=#Year# AND rdaKlVyrov=1 AND rda_kdoId IN (#People#) AND ISNULL(rdaOdpManz,0)+ISNULL(rdaDanSnizManz,0)<>0)")
        .Persons()
        .Columns(
            {{"kdaCisPrac", "Číslo"}, {"kdoInternalName", "Jméno poplatníka"}, {"kdoRodCislo", "Rodné číslo"}, {"kdoDatNar", "Dt.narození"},
                {"adrPSC", "PSČ"}, {"adresa_MUL2", "Adresa"}, {"SlevaManzel", "Daň.sleva"}, {"kdoManJm", "na manželku/la"},
                {"kdoManRodJm", "rodné jméno"}, {"kdoManRC", "rodné číslo"}, {"kdoManDatNar", "datum narození"}});
}

// Employees with their children, for the declaration by which the tax relief is claimed
static void Pam879Data(TacContainer& r)
{
    // Must come first: everything below derives from PeriodTo, and 0 would give the year 0.
    if (r.PeriodTo == 0) return r.NoData("Nedefinované období");
    r.ForPeriod(r.PeriodTo);
    // Sets r.Year inside the call, 202305 giving 2023. The query of the children counts months
    // from January of that year.
    r.SetValue("ROK", r.Year = r.PeriodTo / 100);
    r.LetPicked("kdoId");
    // Style 104 writes a date as dd.mm.yyyy, which just fills the ten characters.
    r.Let("BirthNumber", BirthNumber("kdoRodCislo", "CONVERT(varchar(10),kdoDatNar,104)"));
    r.Let("ChildNumber", BirthNumber("kddRC", "CONVERT(varchar(10),kddDatNar,104)"));
    ReportTable& people = r.Query("PracPomer", R"(
            SELECT #BirthNumber# AS RodneCislo, #Person#, kdoId, kdaCisPrac, kdoPrijmeni, kdoJmeno, kdoTitul, kdoTitulZa, kdoInternalName, kdoRodCislo, kdoDatNar, kdaDatVZPV,
              kdaDatKonPV, kdoRodCisZP, kdoRodJmeno, kdaVS, hsCisloNazev AS CisNazevHS, kdaPrimarniPP
            FROM acvZamestnanci WHERE kda_obdId=#CurrentPeriod# AND kdaPrimarniPP=1 AND dbo.acfGetNull2Date(kdaDatKonPV,1)>=#DateFrom# #Picked#)")
                              .Persons()
                              .Order("Prijmeni;Jmeno", "JMENO")
                              .Columns({{"kdaCisPrac", "Číslo"}, {"JmenoSlozene", "Jméno zaměstnance"}, {"RodneCislo", "Rodné číslo"},
                                  {"Bydliste", "Bydliště"}});
    AddAddresses(r, "Adresa", people, "PracPomer");
    // Counts the rows of vzdDetiZvyhod by vzdPoradi from January to PeriodTo. A child with 1 in
    // four months and 2 in two more gets 4, 2 and 0. Children come in when marked by kddVyzivovane
    // or when they have such a row, so one no longer marked still shows its earlier months;
    // without rows ISNULL gives zeros.
    r.Query("Deti", R"(
            SELECT K.*, #ChildNumber# AS RodCisloDeti, ISNULL(PocetMesicuVyse1,0) AS PocetMesicuVyse1, ISNULL(PocetMesicuVyse2,0) AS PocetMesicuVyse2, ISNULL(PocetMesicuVyse3,0) AS PocetMesicuVyse3
            FROM kddRodPrisl K JOIN cisCisel ON cisId=kddTypOsoby_cisId AND cisNumKod=1
            LEFT JOIN (
              SELECT vzd_kddId, SUM(CASE vzdPoradi WHEN 1 THEN 1 ELSE 0 END) AS PocetMesicuVyse1, SUM(CASE vzdPoradi WHEN 2 THEN 1 ELSE 0 END) AS PocetMesicuVyse2,
                SUM(CASE vzdPoradi WHEN 3 THEN 1 ELSE 0 END) AS PocetMesicuVyse3
              FROM vzdDetiZvyhod WHERE vzd_obdId BETWEEN #Year#*100+1 AND #PeriodTo# GROUP BY vzd_kddId) V ON vzd_kddId=kddId
            WHERE kdd_kdoId IN (#People#) AND (kddVyzivovane=1 OR vzd_kddId IS NOT NULL) ORDER BY kdd_kdoId, kddRC)")
        .Detail("PracPomer", "kdd_kdoId", "kdoId")
        .Columns({{"kddInternalName", "Dítě"}, {"RodCisloDeti", "Rodné číslo"}, {"PocetMesicuVyse1", "Měsíců jako 1. dítě"},
            {"PocetMesicuVyse2", "2. dítě"}, {"PocetMesicuVyse3", "3. a další"}});
}

// Codes are separated by spaces. Pam877Data tells its two groups apart by the prefix pam878, so a
// new code for computed settlements must begin with it.
const ReportProcedures kTaxSettlements{{"pam877 pam8771 pam8772 pam8773 pam8774 pam8775 pam8777", Pam877Data},
    {"pam878 pam8781 pam8782 pam8783 pam8784 pam8785 pam8786 pam8787", Pam877Data}, {"pam880", Pam880Data}, {"pam879", Pam879Data}};
