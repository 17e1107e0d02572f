/*
 * Works out, stores, checks and writes the monthly statement of what an employer owes for social
 * insurance. StoreOverview gathers employer, rate and the month's sums into a record,
 * CompletePremiumOverview adds zeros and totals, and the stored row then gets its discounted
 * employees and is checked. Two tables steer this: kOverviewVersions picks version, schema and
 * formulas by month, and kOverview says which columns a version and type hold, for the writer and
 * the check alike. The rate must be in the record before the sums, which read it.
 */
#include "efiling/documents/premium_overview.h"
#include "base/texts.h"
#include "core/db.h"
#include "core/query_rows.h"
#include "efiling/checks.h"
#include "efiling/documents/filing_types.h"
#include "efiling/employer_report/monthly_report.h"
#include "efiling/submission.h"
#include "payroll/calc/rounding.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/payroll_parameters.h"
#include "payroll/registers/periods.h"
#include "payroll/registers/shared_data.h"

namespace {

// Indentation nests the elements and @ marks an attribute. Brackets limit a line to the types or
// years in them, matched against the type and the first four characters of the version. An element
// may therefore stand several times with different columns: pojistneZamestnance takes
// pvpojUhrnPojNemPbezDS in 2023 but pvpojUhrnPojZamestnanec in 2025. A new version has to be added
// to the year brackets of the lines it keeps, or they drop out of its document and of its check.
constexpr char kOverview[] = R"(
@verze        = pvpojVerze
@typPrehledu  = pvpojTyp
@corrIDStorna = pvpojCorrId [Z S]
okres
  kodOSSZ   = pvpojKodOSSZ
  nazevOSSZ = pvpojNazevOSSZ
obdobi
  mesic     = pvpoj_obdId :MM
  rok       = pvpoj_obdId :RRRR
zamestnavatel
  vs        = pvpojOrgVS
  IC        = pvpojOrgIC
  nazev     = pvpojOrgNazev
  adresa
    ulice     = pvpojOrgAdrUlice
    cisloDomu = pvpojOrgAdrCislo
    obec      = pvpojOrgAdrMisto
    PSC       = pvpojOrgAdrPsc :PSC
    stat      = pvpojOrgAdrStat
pojistne [N Z]
  uhrnVymerovacichZakladu = pvpojUhrnVZNem [2021]
  pojistneZamestnance     = pvpojUhrnPojNemPbezDS [2016 2019 2021]
  pojistneZamestnavatele  = pvpojUhrnPojNem [2016 2019 2021]
  pojistneCelkem          = pvpojUhrnPojCelk [2016 2019 2021]
  pojistneZamestnance     = pvpojUhrnPojNemPbezDS [2020]
  uplatneniSnizeniVymerovacihoZakladu   = UplatSnizVZ [2020]
  snizenyVymerovaciZakladZamestnavatele = pvpojUhrnVZDuch [2020]
  pojistneZamestnavatele  = pvpojUhrnPojDuch [2020]
  pojistneCelkem          = pvpojRozdilPojNahr [2020]
  uhrnVymerovacichZakladuBezni  = pvpojUhrnVZNem [2023]
  pojistneZamestnavateleBezni   = pvpojUhrnPojNem [2023]
  pojistneZamestnavateleCelkem  = pvpojUhrnPojNem [2023]
  zakladZamestnavateleA   = pvpojUhrnVZFirmaA [2025]
  pojistneZamestnavateleA = pvpojUhrnPojFirmaA [2025]
  zakladZamestnavateleB   = pvpojUhrnVZFirmaB [2025]
  pojistneZamestnavateleB = pvpojUhrnPojFirmaB [2025]
  zakladZamestnavateleC   = pvpojUhrnVZFirmaC [2025]
  pojistneZamestnavateleC = pvpojUhrnPojFirmaC [2025]
  pojistneZamestnavateleCelkem = pvpojUhrnPojFirmaCelk [2025]
  pojistneZamestnance     = pvpojUhrnPojNemPbezDS [2023]
  pojistneZamestnance     = pvpojUhrnPojZamestnanec [2025]
  pojistneCelkem          = pvpojUhrnPojCelk [2023 2025]
odecty [N Z] [2021]
  pocetZamestnancu        = pvpojPocZam
  uhrnOdecitanychKarantennichPrispevku = pvpojUhrnNahrad
pojistneUhrada            = pvpojRozdilPojNahr [N Z] [2021]
sleva [N Z] [2023]
  pocetZamestnancu        = pvpojPocZam
  uhrnVymerovacichZakladu = pvpojUhrnVZSleva
  pojistneSleva           = pvpojUhrnPojSleva
slevaZamestnavatele [N Z] [2025]
  pocetZamestnancu        = pvpojPocZam
  uhrnVymerovacichZakladu = pvpojUhrnVZSleva
  pojistneSleva           = pvpojUhrnPojSleva
slevyZamestnancu [N Z] [2025]
  pocetZamestnancu        = pvpojPocZamSlevaDuch
  uhrnVymerovacichZakladu = pvpojUhrnVZSlevaDuch
  pojistneSleva           = pvpojUhrnPojSlevaDuch
pojistneUhrada            = pvpojRozdilPojNahr [N Z] [2023]
pojistneUhrada            = pvpojUhrnPojKUhrade [N Z] [2025]
platebniUdaje [N Z]
  bankaCisloUctu          = pvpojUcetBanka
pracovnik [N Z]
  jmeno                   = pvpojKontJmeno
  prijmeni                = pvpojKontPrijmeni
  telefon                 = pvpojKontTelefon
  email                   = pvpojKontEmail [2019 2020 2021 2023 2025]
datumVyplneni             = pvpojDtVyhotoveni [2019 2020 2021 2023 2025]
+Employees [N Z] [2023 2025]
poznamka                  = pvpojPoznamka
)";

constexpr char kDiscountedEmployee[] = R"(
zamestnanec
  jmeno            = pvpojzsJmeno
  prijmeni         = pvpojzsPrijmeni
  rodneCislo       = pvpojzsRodCislo :RC
  datumNarozeni    = pvpojzsDtNarozeni
  vymerovaciZaklad = pvpojzsVymZaklad
  duvodSlevy       = pvpojzsDuvodSlevy
  kratsiPracovniDoba = pvpojzsPDTyden
)";

const XmlTable& OverviewDocument()
{
    static const XmlTable table(kOverview);
    return table;
}

constexpr int kNever = 0; // 2020.0: a user claims the reduction; those without a schema can't be filed any more
// Rows must stand by rising last month, kNever aside, because VersionOf takes the first that
// reaches the period: 201906 gives 2016.0, 201907 gives 2019.0, 202103 gives 2021.0 and 202501
// gives 2025.0. In the totals each name and sign is parted by one space, on which both readers of
// the text depend, and a total that uses another one must stand below it.
constexpr OverviewVersion kOverviewVersions[] = {
    {"2010.0", nullptr, nullptr, kNever, ""},
    {"2012.0", nullptr, nullptr, kNever, ""},
    {"2013.0", nullptr, nullptr, kNever, ""},
    {"2015.0", nullptr, nullptr, kNever, ""},
    {"2016.0", "PVPOJ2016", "PVPOJ16", 201906, ""},
    {"2019.0", "PVPOJ2016", "PVPOJ16", 202102, "pvpojRozdilPojNahr = pvpojUhrnPojCelk"},
    {"2020.0", "PVPOJ2020", "PVPOJ20", kNever, "pvpojRozdilPojNahr = pvpojUhrnPojDuch + pvpojUhrnPojNemPbezDS"},
    {"2021.0", "PVPOJ2021", "PVPOJ21", 202212,
        "pvpojRozdilPojNahr = pvpojUhrnPojCelk - pvpojUhrnNahrad\n"
        "pvpojUhrnPojKUhrade = pvpojRozdilPojNahr"},
    {"2023.0", "PVPOJ2023", "PVPOJ23", 202412,
        "pvpojUhrnPojCelk = pvpojUhrnPojNem + pvpojUhrnPojNemPbezDS\n"
        "pvpojRozdilPojNahr = pvpojUhrnPojCelk - pvpojUhrnPojSleva\n"
        "pvpojUhrnPojKUhrade = pvpojRozdilPojNahr"},
    {"2025.0", "PVPOJ2025", "PVPOJ25", kLastObdobi,
        "pvpojUhrnPojFirmaCelk = pvpojUhrnPojFirmaA + pvpojUhrnPojFirmaB + pvpojUhrnPojFirmaC\n"
        "pvpojUhrnPojCelk = pvpojUhrnPojFirmaCelk + pvpojUhrnPojZamestnanec\n"
        "pvpojUhrnPojKUhrade = pvpojUhrnPojCelk - pvpojUhrnPojSleva - pvpojUhrnPojSlevaDuch"},
};

// With isFiled a row without a schema counts as unknown, which keeps old versions from being
// written. CompletePremiumOverview passes false, so a 2010.0 record can still get its zeros.
const OverviewVersion& FindVersion(const QString& version, bool isFiled)
{
    const auto found =
        std::ranges::find_if(kOverviewVersions, [&](const OverviewVersion& known) { return version == QLatin1StringView(known.version); });
    if (found == std::end(kOverviewVersions) || (isFiled && !found->schema)) throw Error(QStringLiteral("Nedefinovaná verze"));
    return *found;
}

// 2020.0 is not found here: a record of 201907 to 202102 starts as 2019.0, and
// CompletePremiumOverview turns it into 2020.0 when pvpojSazba is 1.
QString VersionOf(int period)
{
    const auto found = std::ranges::find_if(kOverviewVersions, [&](const OverviewVersion& known) { return known.last >= period; });
    if (found == std::end(kOverviewVersions)) throw Error(FillText("Nenalezena verze pro období %s!", {period}));
    return found->version;
}

// Digits: 2 when the document of its version holds the column, 3 in addresses of earlier years
constexpr CheckedField kOverviewFields[] = {
    {"pvpojCorrId", "Identifikátor podání", "NH", "011"},
    {"pvpojKodOSSZ", "Kód OSSZ", "N", "111"},
    {"pvpojOrgVS", "Variabilní symbol", "N", "111"},
    {"pvpojOrgIC", "IČO", "ANZPL", "000"},
    {"pvpojOrgNazev", "Název zaměstnavatele", "", "111"},
    {"pvpojOrgAdrUlice", "Adresa - ulice", "ANZPLM", "000"},
    {"pvpojOrgAdrCislo", "Adresa - č.p.", "ANZPL", "333"},
    {"pvpojOrgAdrMisto", "Adresa - obec", "ANZPM", "111"},
    {"pvpojOrgAdrPsc", "Adresa - PSČ", "ANZPLM", "111"},
    {"pvpojOrgAdrStat", "Adresa - stát", "A", "111"},
    {"pvpojKontPrijmeni", "Kontaktní osoba - příjmení", "AZM", "000"},
    {"pvpojKontJmeno", "Kontaktní osoba - jméno", "AZM", "000"},
    {"pvpojKontTelefon", "Kontaktní osoba - telefon", "ANZPLM", "000"},
    {"pvpojPoznamka", "Poznamka", "", "011"},
    {"pvpojSazba", "Sazba", "N", "000"},
    {"pvpojPocZam", "Počet zaměstnanců", "N", "222"},
    {"pvpojUhrnVZNem", "Úhrn VZ na nem. a duch. poj.", "", "220"},
    {"pvpojUhrnVZDuch", "Úhrn VZ pouze na duch. poj.", "", "220"},
    {"pvpojUhrnPojNemPbezDS", "Úhrn pojistného za zam. bez DS", "", "220"},
    {"pvpojUhrnPojNem", "Úhrn pojistného na nem. a duch. poj.", "", "220"},
    {"pvpojUhrnPojDuch", "Úhrn pojistného pouze na duch. poj.", "", "220"},
    {"pvpojUhrnPojCelk", "Pojistné celkem", "", "220"},
    {"pvpojUhrnNahrad", "Úhrn zúčtovaných náhrad mzdy", "", "220"},
    {"pvpojRozdilPojNahr", "Pojistné k úhradě", "", "220"},
};

// What the month's results give, by the months in which it counts

struct MonthSum {
    const char* column;
    int from, until; // the first month, and the first one no more
    const char* ofSheet; // in SQL, from the wage sheets
    int code = 0, sign = 1; // or from the payslip lines of a wage code
};
constexpr int kAlways = 0, kSavings = 201301, k2025 = 202501; // pension savings told apart; risky work told apart
constexpr int kQuarantineAllowance = 8523;
// Bounds that are no real months: 201200 lies between 201112 and 201201, so with period < until
// the last month that counts is December 2011, and with 201300 December 2012.
constexpr int kPensionAlone = 201200, kOnePremium = 201300; // until then
// In 201212 codes 8500, 7000 and 7002 all go into pvpojUhrnPojNem; from 201301 only 8500 does, and
// 7000 goes to pvpojUhrnPojNemPbezDS. In one month a column may have just one sheet row, as
// AddMonthSums assigns those, while payslip rows add up. The payslip query reads codes 7000-7009,
// 8500-8509 and 8520-8529, so a row with a code outside them would stay at zero.
constexpr MonthSum kMonthSums[] = {
    {"pvpojUhrnVZNem", kAlways, kLastObdobi, "vkdZaklSOZ"},
    {"pvpojUhrnVZNemPbezDS", kSavings, k2025, "CASE WHEN vkdZvSOZ=1 THEN vkdZaklSOZ END"},
    {"pvpojUhrnVZNemPsDS", kSavings, k2025, "CASE WHEN vkdZvSOZ=2 THEN vkdZaklSOZ END"},
    {"pvpojUhrnVZDuch", kAlways, kPensionAlone, "vkdZaklDuchPoj"},
    {"pvpojUhrnVZFirmaA", k2025, kLastObdobi, "vkdZaklSozRiziko0"},
    {"pvpojUhrnVZFirmaB", k2025, kLastObdobi, "vkdZaklSozRiziko2"},
    {"pvpojUhrnVZFirmaC", k2025, kLastObdobi, "vkdZaklSozRiziko1"},
    {"pvpojUhrnPojNemPbezDS", kSavings, k2025, nullptr, 7000},
    {"pvpojUhrnPojNemPsDS", kSavings, k2025, nullptr, 7002},
    {"pvpojUhrnPojNem", kAlways, k2025, nullptr, 8500},
    {"pvpojUhrnPojNem", kAlways, kOnePremium, nullptr, 7000},
    {"pvpojUhrnPojNem", kAlways, kOnePremium, nullptr, 7002},
    {"pvpojUhrnPojDuch", kAlways, kPensionAlone, nullptr, 7001},
    {"pvpojUhrnPojDuch", kAlways, kPensionAlone, nullptr, 8501},
    {"pvpojUhrnPojCelk", kAlways, k2025, nullptr, 7000},
    {"pvpojUhrnPojCelk", kAlways, k2025, nullptr, 7002},
    {"pvpojUhrnPojCelk", kAlways, k2025, nullptr, 8500},
    {"pvpojUhrnPojCelk", kAlways, kPensionAlone, nullptr, 7001},
    {"pvpojUhrnPojCelk", kAlways, kPensionAlone, nullptr, 8501},
    {"pvpojUhrnNahrad", 202103, 202301, nullptr, kQuarantineAllowance},
    {"pvpojUhrnPojSleva", 202301, kLastObdobi, nullptr, payroll::codes::kEmployersDiscount},
    {"pvpojUhrnPojZamestnanec", k2025, kLastObdobi, nullptr, 7000},
    {"pvpojUhrnPojFirmaA", k2025, kLastObdobi, nullptr, 8500},
    {"pvpojUhrnPojFirmaB", k2025, kLastObdobi, nullptr, 8503},
    {"pvpojUhrnPojFirmaC", k2025, kLastObdobi, nullptr, payroll::codes::kEmployersSocialOfRisk},
    {"pvpojUhrnPojSlevaDuch", k2025, kLastObdobi, nullptr, payroll::codes::kPensionersDiscount, -1},
};

struct PremiumDiscount { // how many have it, and what they earned
    int code, from;
    const char *count, *base;
};
// The employer's discount must stay first: StoreOverview takes the first month with a list of
// employees, 202301, from element 0.
constexpr PremiumDiscount kPremiumDiscounts[] = {{payroll::codes::kEmployersDiscount, 202301, "pvpojPocZam", "pvpojUhrnVZSleva"},
    {payroll::codes::kPensionersDiscount, k2025, "pvpojPocZamSlevaDuch", "pvpojUhrnVZSlevaDuch"}};

void AddMonthSums(NewFiling& record, int period)
{
    QStringList ofSheets;
    for (const MonthSum& sum : kMonthSums) {
        if (period < sum.from || period >= sum.until) continue;
        // Starts the column at zero, so that payslip amounts can be added and a month without such
        // a line still holds a number.
        record[sum.column] = 0.0;
        if (sum.ofSheet) ofSheets.append(QStringLiteral("SUM(%1) AS %2").arg(sum.ofSheet, sum.column));
    }
    // Up to 201012 compensations count in any case, from 201101 to 201412 only at the rate "2"
    // that AddRate chose. Texts are compared, which serves for the single digits used here.
    const bool hasCompensations = period < 201100 || (period < 201500 && record["pvpojSazba"].ToText() > "1");
    if (hasCompensations) ofSheets.append("SUM(vkdPenNahrNemDav) AS pvpojUhrnNahrad");
    const SqlResult sheets = GetDB().Run("SELECT " + ofSheets.join(',') + " FROM vkdMzdList WHERE vkd_obdId=@period", {{"period", period}});
    // Sums without GROUP BY answer one row even for a month without sheets, so row 0 is there to
    // read. Its column names are the aliases given above, which are the record's own.
    for (int i = 0; i < ofSheets.size(); ++i) record[sheets.sets.at(0).columns[size_t(i)].name] = sheets.sets[0].At(0, i).ToDouble();

    QueryRows lines(
        "SELECT vpa_mdkodId, COUNT(*) AS Pocet, SUM(vpaPen) AS Pen FROM vpaVyplPaska WHERE vpa_obdId=@period AND vpa_mdkodId/10 "
        "IN (700, 850, 852) GROUP BY vpa_mdkodId",
        {{"period", period}});
    while (lines.Next()) {
        const int code = lines.Int("vpa_mdkodId");
        // One code can feed several columns: in 202012, 7000 goes into both pvpojUhrnPojNemPbezDS
        // and pvpojUhrnPojCelk. In 202501 it goes into pvpojUhrnPojZamestnanec alone, and the
        // grand total comes from the version's formulas.
        for (const MonthSum& sum : kMonthSums)
            if (sum.code == code && period >= sum.from && period < sum.until)
                record[sum.column] = record[sum.column].ToDouble() + sum.sign * lines.Number("Pen");
        // In these months the number of employees means payslip lines with the allowance and
        // replaces the 0 from AddRate. From 202301 the same column takes the discounted people
        // below.
        if (code == kQuarantineAllowance && period >= 202103 && period < 202301) record["pvpojPocZam"] = lines.Int("Pocet");
    }
    for (const PremiumDiscount& discount : kPremiumDiscounts) {
        if (period < discount.from) continue;
        const Discounted discounted = CountDiscounted(period, discount.code);
        record[discount.count] = discounted.people;
        record[discount.base] = discounted.base;
    }
}

// Sets rate and count by era. Up to 201012 the rate is "1" with a count of employees; from 201101
// to 201412 it is "1" or "2" and the count stays 0; from 201501 the defaults "0" and 0 remain.
void AddRate(NewFiling& record, int period)
{
    const auto ask = [&](const char* sql) { return GetDB().Value(sql, {{"period", period}}); };
    record["pvpojPocZam"] = 0;
    record["pvpojSazba"] = "0";
    if (period < 201100) {
        record["pvpojSazba"] = "1";
        record["pvpojPocZam"] = ask("SELECT SUM(vpaPocet) FROM vpaVyplPaska WHERE vpa_obdId=@period AND vpa_mdkodId/10=970").ToInt();
    } else if (period < 201500) {
        // One sign is enough: a payslip line of 8520 to 8529 in the month, or a parameter other
        // than zero.
        const bool isHigher = !ask("SELECT TOP 1 1 FROM vpaVyplPaska WHERE vpa_obdId=@period AND vpa_mdkodId/10=852").IsNull()
            || GetPayrollParameter(payroll::parameter::socialIncrease, period).ToDouble() != 0;
        record["pvpojSazba"] = isHigher ? "2" : "1";
    }
}

// Employer() takes no period, so a correction of an old month carries the details held now. Empty
// ones are left unset, except the state, which falls back to CZ.
void AddEmployer(NewFiling& record)
{
    const Organisation& employer = ShdGlob().Employer();
    const std::pair<const char*, QString> texts[] = {{"pvpojOrgNazev", employer.orgNazev}, {"pvpojOrgIC", employer.orgICO},
        {"pvpojOrgVS", employer.orgVariabilni}, {"pvpojKodOSSZ", employer.orgOSSZKod}, {"pvpojNazevOSSZ", employer.orgOSSZNazev},
        {"pvpojOrgAdrUlice", employer.adrUlice}, {"pvpojOrgAdrCislo", employer.adrCislo}, {"pvpojOrgAdrMisto", employer.adrMisto},
        {"pvpojOrgAdrPsc", employer.adr_pscKod}, {"pvpojOrgAdrStat", employer.adr_czemKod.isEmpty() ? "CZ" : employer.adr_czemKod}};
    for (const auto& [column, text] : texts)
        if (!text.isEmpty()) record[column] = text;
    record["pvpojUcetBanka"] = GetDB().Value("SELECT TOP 1 dbo.acfGetBankUcet(cucId, 1, 0, 0) FROM cisUcet INNER JOIN cisSubject ON "
                                             "subId=cuc_subId WHERE sub_tsId=0 ORDER BY ISNULL(cucDefault, 0) DESC, cucId");
    // The contact person is carried over from the newest overview that names one by surname;
    // before the first such record the four columns stay unset.
    QueryRows last("SELECT TOP 1 pvpojKontJmeno, pvpojKontPrijmeni, pvpojKontTelefon, pvpojKontEmail FROM sszPVPoj WHERE "
                   "ISNULL(pvpojKontPrijmeni, '')<>'' ORDER BY pvpojId DESC");
    if (!last.Next()) return;
    for (const char* column : {"pvpojKontJmeno", "pvpojKontPrijmeni", "pvpojKontTelefon", "pvpojKontEmail"}) record[column] = last[column];
}

// Those with a shorter working time and other reasons for which the employer pays less.
void AddDiscountedEmployees(int record, int period)
{
    // One row for each sheet whose payslip has a non-zero line with the employer's discount.
    // Weekly hours are summed over the person's employments of kinds 1 to 4: sheets with products
    // of 20 and 10.5 give 30.5 on both rows. The inner join leaves out a person with no such
    // employment, and reason G gets no hours. Rows go in by name, and WritePremiumOverview reads
    // them by pvpojzsId.
    GetDB().Run(R"(INSERT INTO sszPVPojZamSleva (pvpojzs_pvpojId, pvpojzsPlati, pvpojzs_obdId, pvpojzs_kdoId, pvpojzs_kdaId, pvpojzsJmeno,
        pvpojzsPrijmeni, pvpojzsRodCislo, pvpojzsDtNarozeni, pvpojzsVymZaklad, pvpojzsDuvodSlevy, pvpojzsPDTyden)
      SELECT @record, 1, vkd_obdId, kdoId, vkd_kdaId, kdoJmeno, kdoPrijmeni, ISNULL(NULLIF(kdoCisloPojSZ, ''), kdoRodCislo), kdoDatNar,
        vkdZaklSOZ, vkdSlevaSozKod, CASE WHEN vkdSlevaSozKod='G' THEN NULL ELSE Tyden END
      FROM vkdMzdList INNER JOIN kdOsoba ON kdoId=vkd_kdoId
        INNER JOIN (SELECT vkd_kdoId AS Kdo, ROUND(SUM(vkdPdSkut*vkdPdRozvrh), 2) AS Tyden FROM vkdMzdList
          WHERE vkd_obdId=@period AND vkdPPVDruh BETWEEN 1 AND 4 GROUP BY vkd_kdoId) W ON Kdo=kdoId
      WHERE vkd_obdId=@period AND vkd_kdaId IN
        (SELECT vpa_kdaId FROM vpaVyplPaska WHERE vpa_obdId=@period AND vpa_mdkodId=@code AND vpaPen<>0)
      ORDER BY kdoInternalName, vkd_kdaId)",
        {{"record", record}, {"period", period}, {"code", payroll::codes::kEmployersDiscount}});
}

// Both callers run it inside their transaction, since the row, its employees and the check belong
// together. The caller brings pvpojTyp and for S also rate and count, because no amounts are
// worked out for a cancellation.
int StoreOverview(NewFiling record, int period)
{
    const bool hasAmounts = record["pvpojTyp"].ToText() != "S";
    record["pvpoj_obdId"] = period;
    record["pvpojVerze"] = VersionOf(period);
    record["pvpojDtVyhotoveni"] = GetDB().GetServerDay();
    AddEmployer(record);
    if (hasAmounts) {
        AddRate(record, period);
        AddMonthSums(record, period);
    }
    CompletePremiumOverview(
        [&](const char* column) { return record[column]; }, [&](const char* column, const Variant& value) { record[column] = value; });
    const int made = AddFilings(LookupFilingType("PVPOJ"), {record}).front();
    // The employees point to their overview by its key, so they can be added only once it is
    // stored.
    if (hasAmounts && period >= kPremiumDiscounts[0].from) AddDiscountedEmployees(made, period);
    CheckFilings(LookupFilingType("PVPOJ"), {made});
    return made;
}

}

std::span<const OverviewVersion> OverviewVersions() { return kOverviewVersions; }

// Answers the short code, not the schema field that WritePremiumOverview puts into the namespace:
// for 2025.0 PVPOJ25 here and PVPOJ2025 there.
QString FindOverviewSchema(const QString& version) { return FindVersion(version, true).code; }

bool IsOverviewTotal(const QString& version, const QString& column)
{
    // The line break put in front makes a name match only at the start of a line, and " = " only
    // as a whole name. So pvpojUhrnPojCelk is a total in 2023.0, but not in 2021.0, where it
    // stands only on the right.
    return std::ranges::any_of(kOverviewVersions, [&](const OverviewVersion& known) {
        return version == QLatin1StringView(known.version) && ('\n' + QString(known.totals)).contains('\n' + column + " = ");
    });
}

QStringList ColumnsOfOverview(const QString& version, const QString& type)
{
    return OverviewDocument().Columns(XmlTable::AnyOf({version.left(4), type}));
}

bool HasEmployersDiscount(int period) { return !GetPayrollParameter(payroll::parameter::employerDiscount, period).IsNull(); }

// Building

QString MonthsWithoutOverviewSQL(int from)
{
    // Only a regular overview takes a month off the list; a Z or S alone does not.
    return QStringLiteral(
        "SELECT obdId, dbo.acfGetObdText(obdId, 'RRRR/MM') AS Obdobi FROM cisObdobi WHERE obdId>=%1 AND obdStav>0 AND NOT "
        "EXISTS (SELECT * FROM sszPVPoj WHERE pvpoj_obdId=obdId AND pvpojTyp='N') ORDER BY obdId DESC")
        .arg(from);
}

int BuildPremiumOverview(int period)
{
    int made = 0;
    GetDB().RunInTransaction([&] {
        if (GetDB().Exists("sszPVPoj WHERE pvpoj_obdId=@period AND pvpojTyp='N'", {{"period", period}}))
            throw Error(FillText("Hlášení za období %s je již sestaveno!", {FormatObdobi(period, true, '/')}));
        made = StoreOverview({{"pvpojTyp", "N"}}, period);
        return true;
    });
    return made;
}

int BuildFurtherOverview(int record, const QString& type)
{
    int made = 0;
    GetDB().RunInTransaction([&] {
        // The accepted state is part of the condition, so a record that is not accepted and one
        // that does not exist both give no row and the same error.
        QueryRows of("SELECT pvpoj_obdId, pvpojSazba, pvpojPocZam, eipHodnS2 FROM sszPVPoj INNER JOIN eiParams ON eipId=pvpoj_eipId WHERE "
                     "pvpojId=@record AND eipHodnI5=@accepted",
            {{"record", record}, {"accepted", filing::kAccepted}});
        if (!of.Next()) throw Error(QStringLiteral("Opravit nebo stornovat lze jen přijaté podání."));
        if (of.Text("eipHodnS2").isEmpty()) throw Error(QStringLiteral("Podání nemá identifikátor od ČSSZ."));
        NewFiling further{{"pvpojTyp", type}, {"pvpojCorrId", of.Text("eipHodnS2")}};
        // A cancellation keeps the rate because it also decides the version: a 2020.0 record has
        // rate 1, and with it CompletePremiumOverview turns the 2019.0 from VersionOf into 2020.0.
        // A correction gets rate, count and sums worked out anew.
        if (type == "S") further.insert({{"pvpojSazba", of["pvpojSazba"]}, {"pvpojPocZam", of["pvpojPocZam"]}});
        made = StoreOverview(std::move(further), of.Int("pvpoj_obdId"));
        return true;
    });
    return made;
}

// What set stores must be seen by the next call of record, because later steps and totals read
// what earlier ones put. Nulls become zeros first, so that a total can use figures the month does
// not have.
void CompletePremiumOverview(const RecordValues& record, const SetRecordValue& set)
{
    const auto number = [&](const char* column) { return record(column).ToDouble(); };
    const auto put = [&](const char* column, const Variant& value) {
        if (record(column).IsNull() || record(column) != value) set(column, value);
    };
    for (const char* count : {"pvpojPocZam", "pvpojPocZamSlevaDuch"})
        if (record(count).IsNull()) set(count, 0);
    for (const char* amount : {"pvpojUhrnVZNem", "pvpojUhrnVZNemPbezDS", "pvpojUhrnVZNemPsDS", "pvpojUhrnVZDuch", "pvpojUhrnVZFirmaA",
             "pvpojUhrnVZFirmaB", "pvpojUhrnVZFirmaC", "pvpojUhrnVZSleva", "pvpojUhrnVZSlevaDuch", "pvpojUhrnPojNemPbezDS",
             "pvpojUhrnPojNemPsDS", "pvpojUhrnPojNem", "pvpojUhrnPojDuch", "pvpojUhrnPojCelk", "pvpojUhrnPojFirmaA", "pvpojUhrnPojFirmaB",
             "pvpojUhrnPojFirmaC", "pvpojUhrnPojFirmaCelk", "pvpojUhrnPojZamestnanec", "pvpojUhrnPojSleva", "pvpojUhrnPojSlevaDuch",
             "pvpojUhrnNahrad", "pvpojUhrnNahrPul", "pvpojRozdilPojNahr", "pvpojUhrnPojKUhrade"})
        if (record(amount).IsNull()) set(amount, 0.0);

    QString version = record("pvpojVerze").ToText();
    // These two versions differ by whether the reduction is claimed: rate 1 switches to 2020.0,
    // anything else to 2019.0 with base and premium at zero. A reduced base of 100000 gives the
    // employer 100000 * 0.248 = 24800; with 6500 of the employees, the 2020.0 total is 31300.
    if (version == "2019.0" || version == "2020.0") {
        constexpr double kEmployersRate = 0.248;
        const bool isReduced = record("pvpojSazba").ToText() == "1";
        version = isReduced ? "2020.0" : "2019.0";
        put("pvpojVerze", version);
        put("pvpojSazba", isReduced ? "1" : "0");
        if (!isReduced) put("pvpojUhrnVZDuch", 0.0);
        put("pvpojUhrnPojDuch", double(payroll::HorniCelaCast(number("pvpojUhrnVZDuch") * kEmployersRate)));
    }
    // Each result is put before the next line is read, which lets 2025.0 add up the employer's
    // parts, use them for pvpojUhrnPojCelk and that for the amount due. An empty text gives no
    // lines.
    for (const QString& total : QString(FindVersion(version, false).totals).split('\n', Qt::SkipEmptyParts)) {
        const QStringList words = total.split(' '); // total = figure + figure - figure
        double sum = 0;
        // Figures stand at 2, 4, 6 with their sign just before; the first has "=" there and counts
        // as plus. For "due = total - a - b" with 30000, 500 and 200 this gives 29300.
        for (int i = 2; i < words.size(); i += 2) sum += (words[i - 1] == "-" ? -1 : 1) * number(words[i].toLatin1());
        put(words[0].toLatin1(), sum);
    }
}

// Leaving

void WritePremiumOverview(XmlText& xml, FilingRecords& records, const QString&)
{
    static const XmlTable employee(kDiscountedEmployee);
    while (records.Next()) {
        const QString version = records.Text("pvpojVerze");
        const XmlText::Element root(xml, "pvpoj", {{"xmlns", SchemaName(QStringLiteral("POJ/") + FindVersion(version, true).schema)}});
        const XmlText::Element overview(xml, "prehled");
        // Runs where the table reaches +Employees, that is for N and Z of 2023 and 2025. Without a
        // count or stored rows it returns before the list is opened, so no empty slevaZamestnanci
        // appears.
        const auto writeEmployees = [&] {
            if (records["pvpojPocZam"].ToInt() <= 0) return;
            QueryRows people(
                "SELECT * FROM sszPVPojZamSleva WHERE pvpojzs_pvpojId=@record ORDER BY pvpojzsId", {{"record", records.Key()}});
            if (people.Count() == 0) return;
            const XmlText::Element list(xml, "slevaZamestnanci");
            while (people.Next())
                employee.Write(
                    xml, [&](const QString& column, const QString& form) { return FormatFilingValue(people[column.toStdString()], form); });
        };
        OverviewDocument().Write(
            xml, records.Values(), XmlTable::AnyOf({version.left(4), records.Text("pvpojTyp")}), {{"Employees", writeEmployees}});
    }
}

void CheckPremiumOverview(const RecordValues& record, FilingFindings& findings)
{
    constexpr int kNumbersNeeded = 201500; // until then
    const QString type = record("pvpojTyp").ToText();
    // The place in "NZS" picks the digit in kOverviewFields: N 0, Z 1, S 2, so "011" asks for the
    // column in Z and S. The length is tested first because indexOf finds an empty text at 0, as
    // it would "NZ", and both would pass for N.
    const qsizetype kind = type.size() == 1 ? QStringLiteral("NZS").indexOf(type) : -1;
    if (kind < 0) return findings.AddOf("pvpojTyp", QStringLiteral("Není uveden typ podani"));
    const QStringList held = ColumnsOfOverview(record("pvpojVerze").ToText(), type);
    findings.takesAnyCharacter = true;
    // Digit 2 follows the document: pvpojUhrnNahrad is needed in a regular overview of 2021, whose
    // table has it, but not in one of 2025. The other case is the address digit, for months up to
    // 201412.
    findings.Check(kOverviewFields, int(kind), record, [&](const CheckedField& field, char digit) {
        return digit == '2' ? held.contains(field.column) : record("pvpoj_obdId").ToInt() <= kNumbersNeeded;
    });
}
