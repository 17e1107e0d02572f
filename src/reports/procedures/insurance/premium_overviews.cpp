// What the employer owes the offices for a month: social insurance with its benefits and discounts, health insurance for each insurer.
#include "payroll/calc/code_list.h"
#include "payroll/calc/rounding.h"
#include "reports/procedures/insurance/insurance_reports.h"
#include <algorithm>

namespace {

// TOP 1 with ORDER BY cucId makes the choice repeatable: of the default accounts of the subject
// with the highest subId under sub_tsId=0, the one with the lowest cucId is taken. The LEFT JOIN
// keeps the account even when its bank isn't found.
constexpr char kOwnAccount[] = R"(
            SELECT TOP 1 U.*, B.*, dbo.acfGetBankUcet(cucId,0,0,0) AS U1U2, dbo.acfGetBankUcet(cucId,1,1,0) AS Ucet FROM cisUcet U LEFT JOIN cisBanka B ON banId=cuc_banId
            WHERE cucDefault=1 AND cuc_subId=(SELECT MAX(subId) FROM cisSubject WHERE sub_tsId=0) ORDER BY cucId)";

// The kind of activity that the office's lists know
QString ActivityCode(const ReportRow& sheet, double base)
{
    // The tests run by precedence: the group decides first, then vkdPPVdoba, and only then the
    // relation. Someone in group 1 gets "7" even if the relation alone would give "8".
    const int group = sheet.Int("vkdSkupPrac");
    if (group == 1) return "7";
    if (group == 2) return "9";
    if (sheet.Int("vkdPPVdoba") == 9) return "5";
    switch (sheet.Int("vkdPPVdruh")) {
    case 2:
    case 3: return "1";
    case 4: return "8";
    case 6: return "3";
    // The only relation for which the base matters: with a base of 5000 the code is "3", with none
    // it is "7".
    case 7: return base != 0 ? "3" : "7";
    // Pam761Data takes "0" as a sign of insurance, so a sheet that ends here is listed among the
    // insured even without a base. A new case above would take its relation out of that rule.
    default: return "0";
    }
}

// Neither insured nor earning, or insured only from a later month on
bool IsLeftOut(const ReportRow& sheet, const QDate& last)
{
    const int relation = sheet.Int("vkdPPVdruh"), group = sheet.Int("vkdSkupPrac");
    // These are the sheets that count only if they have a base. The last condition adds those with
    // no calendar days and no income in PenSOZ, whatever their relation.
    const bool needsBase = relation > 8 || relation == 7 || sheet.Int("vkdPPVdoba") == 4 || group == 5 || group == 6
        || (sheet.Int("vkdKdCelk") == 0 && sheet.Number("PenSOZ") == 0);
    // The date stands apart from needsBase: insurance that begins after the month's last day
    // leaves the sheet out even if it has a base. An empty date compares as earlier than a valid
    // one, so it leaves nobody out.
    return (needsBase && sheet.Number("vkdZaklSoz") == 0) || sheet["kdaDatVznikPoj"].ToDate() > last;
}

// Days of the month behind the employment's last one
int DaysAfter(const QDate& end, const QDate& first, const QDate& last)
{
    // Both ends are clamped, so the result runs from 0 to the length of the month. For March, an
    // end on the 20th gives 11 days; an end on 10 February is moved to the last of February and
    // gives 31; an end in April gives 0, as does no end at all.
    return end.isValid() ? int(std::max(end, first.addDays(-1)).daysTo(std::max(end, last))) : 0;
}

// The printed part of the overview, in its printed order. Each name here must also stand in
// kOverviewFields, from which the table is made.
const std::vector<TRepColumnsRec> kOverview{{"PocetPrac", "Počet zaměstnanců"}, {"UhrnZakladu", "Úhrn vyměřovacích základů"},
    {"ZaklDuchSpor", "Vyměřovací základy s důchodovým spořením"}, {"UhrnZakladuDuchP", "Vyměřovací základy jen na důchodové pojištění"},
    {"PojSoz", "Pojistné zaměstnanců"}, {"FirmaPoj", "Pojistné zaměstnavatele"}, {"UhrnPojCelk", "Pojistné celkem"},
    {"PocSlev", "Počet slev"}, {"UhrnSleva", "Slevy na pojistném"}, {"UhrnSlevaMim", "Slevy na pojistném za dřívější měsíce"},
    {"RozdilPojSleva", "Pojistné po odečtení slev"}, {"UhrnNahrad", "Zúčtované náhrady mzdy při nemoci"},
    {"UhrnNahradSniz", "Odpočet z náhrad mzdy"}, {"NemocCelkemKd", "Nemocenské, dny"}, {"NemocCelkemCastka", "Nemocenské"},
    {"OsetrKd", "Ošetřovné, dny"}, {"OsetrCastka", "Ošetřovné"}, {"VpmtKd", "Vyrovnávací příspěvek v těhotenství, dny"},
    {"VpmtCastka", "Vyrovnávací příspěvek v těhotenství"}, {"PpmKd", "Peněžitá pomoc v mateřství, dny"},
    {"PpmCastka", "Peněžitá pomoc v mateřství"}, {"UhrnDavekCelkem", "Dávky celkem"}, {"RozdilPojSlevaDavky", "K úhradě"}};

// The literals are joined into one string, so each but the last has to end with a blank, or two
// field names would run into one. Several fields are only steps of the calculation or figures that
// kOverview doesn't print.
constexpr char kOverviewFields[] =
    "ID:i UhrnZakladu PocetPrac UhrnPojistneho NemocKd NemocCastka NeprUrazKd NeprUrazCastka PracUrazKd PracUrazCastka NemPovolKd "
    "NemPovolCastka KarantenaKd KarantenaCastka NemocCelkemKd NemocCelkemCastka NemDavPocNovPripadu OsetrKd OsetrCastka PpmKd "
    "PpmPocNovychPripadu PpmCastka VpmtKd VpmtPocPripadu VpmtCastka UhrnDavekCelkem RozdilPojDavek UhrnZakladuDuchP UhrnDuchPoj UhrnNahrad "
    "UhrnNahradSniz RozdilPojNahrady KodSazby ZaklDuchSpor PojDuchSpor DuchSpor UhrnZaklCelk FirmaPoj PojSoz UhrnPojCelk UhrnSleva "
    "UhrnSlevaMim PocSlev RozdilPojSleva RozdilPojSlevaDavky";

// Which part of the compensations the employer takes off: none, the usual one, or all of it for a higher premium
void PutRate(TacContainer& r, const ReportRow& t)
{
    // Works on sums that are already in the row, so it must follow PutSums, and it may clear two
    // of them, so it must come before the differences are taken. Before kByRate no parameter is
    // read and the code stays 1.
    constexpr int kByRate = 201101, kOneRate = 201501, kHigherRate = 78;
    double rate = 0;
    if (r.Period >= kByRate) {
        r.Let("Type", QString::number(kHigherRate));
        const ReportRows found = r.Rows("SELECT parValNum FROM mzdParams WHERE parId=dbo.ParameterRow(#Type#,#Period#)");
        if (found.Count() > 0) rate = found.At(0).Number("parValNum");
    }
    // A rate above zero gives 2 in any month from kByRate on. Without one, 201406 gives 1 and
    // 201501 gives 0.
    int code = rate > 0 ? 2 : r.Period < kOneRate ? 1 : 0;
    // Between kByRate and kOneRate a 1 is checked against what was really taken off. With 500 in
    // UhrnNahradSniz the code becomes 2; with nothing there it stays 1 and both compensation
    // figures are set to zero, so that the overview shows none.
    if (r.Period >= kByRate && code == 1) {
        if (t.Number("UhrnNahradSniz") > 0)
            code = 2;
        else
            t.Set({{"UhrnNahrad", 0.}, {"UhrnNahradSniz", 0.}});
    }
    t["KodSazby"] = double(code);
}

// Discounts that were claimed later than they were due: in August 2009 for the year's first seven months
void FillLateDiscounts(TacContainer& r)
{
    constexpr int kClaimed = 200908;
    // Made before the month is tested, so the table exists in other months too, only without a
    // row.
    ReportTable& t = r.Table("PrilohaSlevMim", "PocSlevMim1..7 PojSlevaMim1..7 PocSlevMimCelk PojSlevaMimCelk");
    if (r.Period != kClaimed) return;
    const ReportRow row = t.Add();
    // The lines were paid in the current month, and vpaZa_obdId says which month each belongs to.
    // Grouping by it gives one row for each month caught up on.
    for (const ReportRow& month : r.Rows("SELECT vpaZa_obdId, COUNT(*) AS Pocet, SUM(vpaPen) AS Sleva FROM vpaVyplPaska WHERE "
                                         "vpa_obdId=#Period# AND vpa_mdkodId=8521 AND vpaPen>0 GROUP BY vpaZa_obdId")) {
        const int paidFor = month.Int("vpaZa_obdId");
        // 200903 gives "3" and so the fields PocSlevMim3 and PojSlevaMim3. A month outside January
        // to July 2009, such as 200812, gives an empty number and is counted in the Celk fields
        // alone.
        const QString number = paidFor / 100 == 2009 && paidFor % 100 <= 7 ? QString::number(paidFor % 100) : QString();
        for (const QString& end : {number, QString("Celk")}) {
            if (end.isEmpty()) continue;
            row.Add("PocSlevMim" + end, month.Number("Pocet"));
            row.Add("PojSlevaMim" + end, month.Number("Sleva"));
        }
    }
}

}

// Everybody's base and days without income, as the office's list has them
static void Pam761Data(TacContainer& r)
{
    constexpr int kLines = 25; // of the form
    constexpr char kFields[] = "kdaId:i Klic:i JmenoSlozene:t DruhCinn:t RodneCislo:t VymerZaklad OmluvAbs:i VyloucDoby:i Razeni:i";
    // Written to Razeni as 0, 1 and 2, so the order of the names is part of the data.
    enum Place { Employed, Former, Filler };
    r.ForPeriod();
    ReportTable &insured = r.Table("ZamPoj", kFields), &others = r.Table("ZamNePoj", kFields);
    const QDate first = r.DateFrom.Date(), last = r.DateTo.Date();
    r.Let("Absent", SheetValue("vkdKdNpBez+vkdKdOCRPl+vkdKdNeoml+vkdKdNeplac+vkdKdNeplNahr+vkdKdVS+vkdKdDMD+vkdKdOst+vkdKdVazba"));
    // PenSOZ sums the payslip lines with vpaSoz=1 and those with codes 6000 to 6999, since the
    // division by 1000 is a whole-number one. It helps IsLeftOut to decide, and it stands in for
    // the base of people who aren't insured.
    for (const ReportRow& sheet : r.Rows(R"(
            SELECT kdaId, kdoRodCislo AS RodneCislo, kdaDatVznikPoj, kdaDatKonPV, kdoPrijmeni+' '+ISNULL(kdoJmeno,'')+' '+ISNULL(kdoTitul,'')+' '+ISNULL(kdoTitulZa,'') AS JmenoSlozene,
              vkdSkupPrac, vkdPPVdruh, vkdPPVdoba, vkdZaklSoz, vkdKdCelk, vkdKdDZ, vkdKdNahr AS VyloucDoby, #Absent# AS OmluvAbs, PenSOZ
            FROM vkdMzdList JOIN acvZamestnanci ON kda_obdId=vkd_obdId AND kdaId=vkd_kdaId
            LEFT JOIN (SELECT vpa_kdaId, SUM(vpaPen) AS PenSOZ FROM vpaVyplPaska WHERE vpa_obdId=#Period# AND (vpaSoz=1 OR vpa_mdkodId/1000=6) GROUP BY vpa_kdaId) L
              ON vpa_kdaId=vkd_kdaId
            WHERE vkd_obdId=#Period# ORDER BY JmenoSlozene, kdaId)")) {
        if (IsLeftOut(sheet, last)) continue;
        const double base = sheet.Number("vkdZaklSoz");
        const QString activity = ActivityCode(sheet, base);
        // One sign is enough: a base, days in vkdKdDZ, or the activity "0". The rest go to the
        // second table, where VymerZaklad holds their income instead of a base and is captioned
        // so.
        const bool isInsured = base != 0 || sheet.Int("vkdKdDZ") != 0 || activity == "0";
        const ReportRow row = (isInsured ? insured : others).Add(sheet);
        row.Set({{"Klic", isInsured ? 0 : 1}, {"DruhCinn", activity}, {"VymerZaklad", isInsured ? base : sheet.Number("PenSOZ")},
            {"Razeni", Employed}});
        const QDate end = sheet["kdaDatKonPV"].ToDate();
        // Days after the employment's end are added to the absences. With 3 days absent and an end
        // on 20 March the row shows 3 + 11 = 14. An end before the month's first day marks the
        // person as Former, one within the month doesn't.
        if (isInsured)
            row.Set({{"OmluvAbs", sheet.Int("OmluvAbs") + DaysAfter(end, first, last)},
                {"Razeni", end.isValid() && end < first ? Former : Employed}});
        else
            row["OmluvAbs"] = {};
    }
    const std::vector<TRepColumnsRec> begin{
        {"JmenoSlozene", "Jméno zaměstnance"}, {"DruhCinn", "Druh činnosti"}, {"RodneCislo", "Rodné číslo"}};
    // Persons() comes before the blank lines are added, and those lines have no name, only Klic
    // and Razeni. They fill the form up to kLines; a longer list isn't cut.
    insured.Persons()
        .Title("Pojištění zaměstnanci")
        .Columns(begin)
        .Columns({{"VymerZaklad", "Vyměřovací základ", Summed}, {"OmluvAbs", "Omluvené dny"}, {"VyloucDoby", "Vyloučené dny"}});
    while (insured.Count() < kLines) insured.Add({{"Klic", 0}, {"Razeni", Filler}});
    // With nobody in the second list, it gets one empty row, and no title or columns.
    if (others.Persons().Count() == 0)
        others.Add();
    else
        others.Title("Zaměstnanci bez vyměřovacího základu").Columns(begin).Columns({{"VymerZaklad", "Příjem", Summed}});
    // The total needs no condition of its own, because the query below already keeps to 7000-7009
    // and 8500-8509.
    static const std::vector<ReportFigure> kPremiums{{"ZamSOZ", "Zaměstnanci", "vpaPen", "vpa_mdkodId/10=700"},
        {"OrgSOZ", "Zaměstnavatel", "vpaPen", "vpa_mdkodId/10=850"}, {"CelkemSOZ", "Celkem", "vpaPen"}};
    // Built after the fillers, so there are at least kLines entries and IN (#Listed#) can't come
    // out empty. It also limits the premiums to the people printed, without those whom IsLeftOut
    // dropped.
    QStringList listed;
    for (const ReportTable* const people : {&insured, &others})
        for (const ReportRow& row : *people) listed.append(QString::number(row.Int("kdaId")));
    r.Let("Listed", listed.join(','));
    r.Query("SozOrg",
         "SELECT " + SumsOf(kPremiums)
             + " FROM vpaVyplPaska WHERE vpa_obdId=#Period# AND vpa_mdkodId/10 IN (700,850) AND vpa_kdaId IN (#Listed#)")
        .Title("Pojistné organizace")
        .Figures(kPremiums);
    r.Query("UcetOrg", kOwnAccount);
}

// Fills a single row in steps that build on each other: sums from payslips and wage sheets, then
// the rate's code, then the benefits, and last the totals and differences. A step moved ahead of
// its sources would reckon with figures not yet there.
static void Pam764Data(TacContainer& r)
{
    r.ForPeriod();
    ReportTable& table = r.Table("PrehledDavek", kOverviewFields).Down().Columns(kOverview);
    const ReportRow t = table.Add({{"ID", 0}});
    table.FillWithZeros();
    // The lists keep the premium's parts apart, since they are added up again below: 7001 and 8501
    // are excluded from UhrnPojistneho because UhrnDuchPoj has them. PocSlev sums 1 for each
    // positive 8522 line, while UhrnSleva takes in 8522 to 8529.
    PutSums(r, t,
        {{"PocetPrac", "", "vpaPocet", CodeList("970").In()}, {"UhrnPojistneho", "", "vpaPen", CodeList("700 850 !7001 !7002 !8501").In()},
            {"FirmaPoj", "", "vpaPen", CodeList("850 !8501").In()}, {"UhrnDuchPoj", "", "vpaPen", CodeList("7001 8501").In()},
            {"UhrnNahradSniz", "", "vpaPen", CodeList("8520").In()}, {"UhrnSlevaMim", "", "vpaPen", CodeList("8521").In()},
            {"UhrnSleva", "", "vpaPen", CodeList("8522-8529").In()}, {"PocSlev", "", "1", "vpa_mdkodId=8522 AND vpaPen>0"}},
        "vpaVyplPaska WHERE vpa_obdId=#Period#");
    // vkdZvSOZ splits the sheets in two, those with 2 and the others, so the bases don't overlap
    // and can be added into UhrnZaklCelk. Only UhrnNahrad is taken over both parts.
    PutSums(r, t,
        {{"UhrnZakladu", "", "vkdZaklSOZ", "vkdZvSOZ<>2"}, {"PojSoz", "", "vkdPojSOZ", "vkdZvSOZ<>2"},
            {"UhrnZakladuDuchP", "", "vkdZaklDuchPoj", "vkdZvSOZ<>2"}, {"UhrnNahrad", "", "vkdPenNahrNemDav"},
            {"ZaklDuchSpor", "", "vkdZaklSOZ", "vkdZvSOZ=2"}, {"PojDuchSpor", "", "vkdPojSOZ", "vkdZvSOZ=2"}},
        "vkdMzdList WHERE vkd_obdId=#Period# AND vkdZvSOZ IS NOT NULL");
    t["PocetPrac"] = payroll::ZaokrouhliNa(0, t.Number("PocetPrac"));
    PutRate(r, t);
    AddBenefits(r, t);
    const auto number = [&](const char* field) { return t.Number(field); };
    // With a premium of 100000, discounts of 3000, compensations of 2000 and benefits of 5000,
    // RozdilPojNahrady is 98000, RozdilPojDavek 93000, RozdilPojSleva 97000 and
    // RozdilPojSlevaDavky 90000. The first two differences leave the discounts out of account; the
    // last one takes off everything.
    t["UhrnPojCelk"] = number("PojDuchSpor") + number("UhrnPojistneho") + number("UhrnDuchPoj");
    t["UhrnZaklCelk"] = number("ZaklDuchSpor") + number("UhrnZakladu");
    t["RozdilPojNahrady"] = number("UhrnPojCelk") - number("UhrnNahradSniz");
    t["RozdilPojDavek"] = number("RozdilPojNahrady") - number("UhrnDavekCelkem");
    t["RozdilPojSleva"] = number("UhrnPojCelk") - number("UhrnSleva") - number("UhrnSlevaMim");
    t["RozdilPojSlevaDavky"] = number("RozdilPojSleva") - number("UhrnDavekCelkem") - number("UhrnNahradSniz");
    FillLateDiscounts(r);
    r.Query("UcetOrg", kOwnAccount);
}

namespace {

// Health insurers with their addresses and accounts
constexpr char kInsurers[] = R"(
              SELECT subId, subNazev, subPojKod, A.*, O.*, U.*, banKod, dbo.acfGetBankUcet(cucId,1,0,0) AS Ucet, pscKod AS obcPSC, pscPosta AS obcNazev,
                CASE WHEN adrUlice>'' THEN LTRIM(adrUlice)+' '+LTRIM(ISNULL(adrCislo,'')) ELSE '' END AS UliceCislo,
                CASE WHEN adrUlice>'' THEN ISNULL(adrCast,'') ELSE LTRIM(ISNULL(adrCast,'')+' '+ISNULL(adrCislo,'')) END AS CastMisto
              FROM cisSubject LEFT JOIN cisAdresy A ON adr_subId=subId LEFT JOIN cisPsc O ON pscKod=adr_pscKod
              LEFT JOIN cisUcet U ON cuc_subId=subId LEFT JOIN cisBanka ON banId=cuc_banId WHERE sub_tsId=10)";
// Kept apart from kInsurers because SQL Server refuses ORDER BY in a derived table without TOP,
// and Pam765Data uses the list as one. A default account outranks a default address, and the two
// ids at the end settle ties.
constexpr char kDefaultsFirst[] = "ORDER BY ISNULL(cucDefault,0) DESC, ISNULL(adrDefault,0) DESC, cucId, adrId";

}

// What each insurer is told of a month: a paper for each, or for the one whose overview is open
static void Pam765Data(TacContainer& r)
{
    // Two ways in: an open overview brings its own month, insurer and kind, while a selection
    // takes the month from ForPeriod and covers each insurer that has sheets in it.
    const bool isOfRecord = !r.FromSelection, isPreview = r.Destination == "Preview";
    r.ForPeriod(isOfRecord ? int(r.Value("ppz_obdId").ToInt()) : 0);
    if (isOfRecord && r.Value("FORMULAR").ToBool()) r.RepCode = "pam7651"; // a layout of its own, if the company has drawn one
    // This text is pasted right behind vkdCisloZp_subId, so it must be a whole comparison: "=12"
    // for one insurer, "IS NOT NULL" for all.
    r.Let("Chosen", isOfRecord ? "=" + QString::number(r.Value("ppz_subId").ToInt()) : "IS NOT NULL");
    r.Let("Kind", isOfRecord && r.Value("ppzOprava").ToBool() ? "'opravný'" : "'řádný'");
    r.Let("Insurers", kInsurers);
    r.Let("DefaultsFirst", kDefaultsFirst);
    // M makes the rows from wage sheets, and premiums are only joined to them, so an insurer
    // without payslip lines still gets its paper. A sheet with a base but without vkdDoPoctuZP=1
    // adds to the base and not to PocetZam. TOP 1 in the first OUTER APPLY keeps an insurer with
    // several accounts or addresses from being printed more than once.
    ReportTable& t = r.Query(isPreview ? "ZP" : "ZdrPoj", R"(
            SELECT M.*, P.*, S.*, #Kind# AS Druh, subNazev+CHAR(10)+UliceCislo+CastMisto+CHAR(10)+ISNULL(adr_pscKod+' ','')+ISNULL(adrMisto,'') AS Adresat,
              #Period#/100 AS obdobiRok, #Period#%100 AS obdobiMesic, E.*
            FROM (
              SELECT vkdCisloZp_subId, vkdCisloZP, SUM(vkdZaklVZP) AS VymerZaklad, SUM(CASE WHEN vkdDoPoctuZP=1 THEN 1 ELSE 0 END) AS PocetZam
              FROM vkdMzdList WHERE vkd_obdId=#Period# AND vkdCisloZp_subId #Chosen# AND (vkdDoPoctuZP=1 OR vkdZaklVZP<>0 OR vkdPojVZPf<>0)
              GROUP BY vkdCisloZp_subId, vkdCisloZP) M
            LEFT JOIN (SELECT vpa_subId, SUM(vpaPen) AS Pojistne FROM vpaVyplPaska WHERE vpa_obdId=#Period# AND vpa_mdkodId IN (7010,8510)
              GROUP BY vpa_subId) P ON vpa_subId=vkdCisloZp_subId
            OUTER APPLY (SELECT TOP 1 * FROM (#Insurers#) I WHERE subId=vkdCisloZp_subId #DefaultsFirst#) S
            OUTER APPLY (
              SELECT TOP 1 orgICO, orgVOJ, orgZkracNazev, LTRIM(ISNULL(adrUlice,'')+' '+ISNULL(adrCislo,'')) AS orgUliceCislo, adrCast AS orgCastMisto, adr_pscKod AS orgPsc,
                adrMisto AS orgMisto FROM sysOrganiz LEFT JOIN acvAdresy ON sub_tsId=0 AND adrDefault=1 ORDER BY orgId, adrId) E
            ORDER BY vkdCisloZP)");
    // The preview is a plain table, so it returns before the signature and the detail, which only
    // the paper has.
    if (isPreview) {
        t.Columns({{"subPojKod", "Kód"}, {"subNazev", "Název ZP"}, {"obdobiRok", "Rok"}, {"obdobiMesic", "Měsíc"},
            {"pocetZam", "Počet zaměstnanců"}, {"vymerZaklad", "Úhrn vyměr.základu"}, {"pojistne", "Výše pojistného"},
            {"orgZkracNazev", "Organizace"}, {"orgUliceCislo", "Ulice čp"}, {"orgCastMisto", "Část obce"}, {"orgPsc", "PSČ"},
            {"orgMisto", "Město"}, {"orgIco", "IČO"}, {"orgVoj", "Org.jednotka"}});
        return;
    }
    t.Signed("Razítko a podpis zaměstnavatele", "Adresat")
        .Columns({{"Druh", "Přehled"}, {"vkdCisloZP", "Kód zdravotní pojišťovny"}, {"PocetZam", "Počet zaměstnanců", Mixed},
            {"VymerZaklad", "Úhrn vyměřovacích základů", Crowns}, {"Pojistne", "Výše pojistného", Crowns}});
    // Here the insurers' list stands as a query by itself, so the ordering may follow it directly.
    // There is no TOP 1: an insurer with two accounts has two rows, the default one first.
    r.Query("SeznamZP", "#Insurers# #DefaultsFirst#").Detail("ZdrPoj", "subId", "vkdCisloZP_subId");
}

// One key may hold several report codes divided by blanks, all served by the same procedure.
// pam7651 is listed too, as the code that Pam765Data itself can switch to.
const ReportProcedures kInsuranceOverviews{{"pam761", Pam761Data},
    {"pam764 pam7641 pam7642 pam7643 pam7644 pam7645 pam7646 pam564 pam5641", Pam764Data}, {"pam765 pam7651 pam565 pam556", Pam765Data}};
