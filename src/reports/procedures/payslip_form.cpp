// Payslips that are a form: every value has its name and its place.
#include "payroll/calc/rounding.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/shared_data.h"
#include "reports/procedures/procedures.h"
#include "reports/procedures/wages/sheets.h"
#include <algorithm>
#include <iterator>

namespace {

namespace codes = payroll::codes;

// Names are parted by exactly one space, and a suffix gives the type: t for text, i for a whole
// number, b for yes or no, none for an amount. Pam7941Sample splits this same string at the
// spaces, so each piece but the last has to end with one; otherwise two names would run together.
constexpr const char* kFormFields =
    "Id:i CisPrac:i Prijmeni:t Jmeno:t Titul:t TitulZa:t Pozn:t JmenoSlozene:t Obdobi:t Rok:i VS:i CisStred:t ZpCisloNazev:t "
    "NahrDovolHod NahrDovolDny NahrDovolPen NahrSvatekHod NahrSvatekDny NahrSvatekPen NahrRefundHod NahrRefundDny NahrRefundPen "
    "NahrNemocPen NeplacHod NeplacDny NeomlHod NeomlDny NahrOstatniHod NahrOstatniDny NahrOstatniPen "
    "Prof1Cislo:t Prof1Hod Prof1ZaklMzda Prof1Premie Prof2Cislo:t Prof2Hod Prof2ZaklMzda Prof2Premie "
    "Prof3Cislo:t Prof3Hod Prof3ZaklMzda Prof3Premie "
    "ProstojCisteniHod ProstojCisteniPen NeplacPrescasHod NeplacPrescasPen PriplPrescas1Hod PriplPrescas1Pen PriplPrescas2Hod "
    "PriplPrescas2Pen PriplMzvHod PriplMzvPen PriplSvatekHod PriplSvatekPen PriplOdpSmenaHod PriplOdpSmenaPen PriplNocniHod PriplNocniPen "
    "PriplProstrediHod PriplProstrediPen PriplOsobniHod PriplOsobniPen PriplVedeniHod PriplVedeniPen PriplJazykyHod PriplJazykyPen "
    "PriplPausal1Hod PriplPausal1Pen PriplPausal2Hod PriplPausal2Pen PriplDelenaSmenaHod PriplDelenaSmenaPen PriplOstatniHod "
    "PriplOstatniPen PriplDoPrumeruHod PriplDoPrumeruPen KontoPDhod KontoPDPen PriplMinMzdaHod PriplMinMzdaPen PriplPohotovostHod "
    "PriplPohotovostPen "
    "OdmMimoradne OdmFV OdmVyroci OdmOstatni OdmDalsi OdmDohody "
    "OstStravne OstCestovne OstUhradaRezie OstOdskodneni OstSocFond OstPrijmy OstSrazkyHM "
    "CelkemPrijemZdan CelkemPrijemNezdan CelkemPrijmy "
    "InfPripocetDan InfPripocetVZP InfPripocetSOZ SouhrprijmNP InfZakladSOZ InfZakladVZP InfOdpZakladni InfOdpPojSOZ InfOdpPojVZP "
    "InfOdpDeti InfOdpOstatni InfSnizZakladni InfDanZvyhod InfSnizOstatni InfPripPojDan InfZakladDanZaloha InfZakladDanPausalni "
    "InfPrispevek InfPrispevekTxt:t "
    "NDnemocHod NDnemocDny NDnemocPen NDocrHod NDocrDny NDocrPen NDvptmPen NDmatDovPen NDcelkemPen "
    "DanZakonPoj DanZakladni DanZalohova DanZakladni_a_Zalohova DanPreplatek DanPausalni DanZvyhod DanSleva DanSlevaDeti DanBonus "
    "DanPreplatek_a_Zvyhod DanCelkem "
    "SrazZaloha SrazZalohaMimoradna SrazPohledavky SrazPujckyBanka SrazPujckySF SrazPojistne SrazNajemne SrazSporeni SrazObedy SrazOdbory "
    "SrazOstatni SrazCelkem "
    "udajTarifPlat udajKlPlat:b udajZbytekDovolene udajInfoPrumer udajHodOdprac udajOdpracDny udajCistaMzda udajPrumerDen udajPrumerHod "
    "udajPrumerND Kvyplate "
    "txtKvyplate:t txtDruhES:t txtVratkaDane:t txtDanZvyhod:t txtKontoPd:t txtOdbory:t txtPripPojDan:t "
    "fyPojSOZ fyPojVZP fyPojOdpovednosti fyPrispPenze fyPrispZivot fyPrispOst fyCelkem CelkemFikceHrubeMzdy "
    "vkdPojSoz vkdPojZvp vkdDuchSpor vkdDanSleva vkdDanSlevaDeti vkdDanBonus InfPrijDalsiPP "
    "CelkPrijem CelkHod CelkPrumHod CelkPrumMes "
    "EkoProf1Cislo:t EkoProf1Hod EkoProf1ZaklMzda EkoProf1Premie EkoProf2Cislo:t EkoProf2Hod EkoProf2ZaklMzda EkoProf2Premie "
    "EkoProf3Cislo:t EkoProf3Hod EkoProf3ZaklMzda EkoProf3Premie EkoProf4Cislo:t EkoProf4Hod EkoProf4ZaklMzda EkoProf4Premie "
    "EkoProf5Cislo:t EkoProf5Hod EkoProf5ZaklMzda EkoProf5Premie";

// Where the hours, days and amount of wage codes are added up. The first row that has a code decides.
struct Place {
    CodeList codes;
    // AddLines uses these texts as keys of the form's row, so they must be spelled as in
    // kFormFields. Several places may name one field, as 3 and 500 do with NahrOstatniPen; their
    // values add up there.
    const char *hours, *days, *amount; // nullptr: not shown
};
// AddLines compares the pointer and not the text, so a place has to name this array itself. A
// literal with the same content need not have the same address.
constexpr char kByProfession[] = ""; // in place of a field
// Broad entries such as 1, 3 or 72-79 stand behind the particular ones, because PlaceOf stops at
// the first match. A row of three nullptrs keeps its codes off the form: 101-104 would otherwise
// fall to the broad 1. In the same way 790 stands before 72-79, so that the pay-out doesn't get
// into SrazOstatni and from there into SrazCelkem. 310 puts its hours and days beside those of 6,
// but its amount into NahrNemocPen.
constexpr Place kPlaces[] = {
    {"101-104 139", nullptr, nullptr, nullptr},
    {"110-112 114 119 130", "ProstojCisteniHod", nullptr, "ProstojCisteniPen"},
    {"1200", "PriplPrescas1Hod", nullptr, "PriplPrescas1Pen"},
    {"1201-1209", "PriplPrescas2Hod", nullptr, "PriplPrescas2Pen"},
    {"123", "NeplacPrescasHod", nullptr, "NeplacPrescasPen"},
    {"124 131 140-145", nullptr, nullptr, kByProfession},
    {"135", "KontoPDhod", nullptr, "KontoPDPen"},
    {"148 154", "PriplVedeniHod", nullptr, "PriplVedeniPen"},
    {"149", "PriplOsobniHod", nullptr, "PriplOsobniPen"},
    {"150", "PriplSvatekHod", nullptr, "PriplSvatekPen"},
    {"151", "PriplMzvHod", nullptr, "PriplMzvPen"},
    {"155", "PriplOdpSmenaHod", nullptr, "PriplOdpSmenaPen"},
    {"156", "PriplNocniHod", nullptr, "PriplNocniPen"},
    {"158", "PriplProstrediHod", nullptr, "PriplProstrediPen"},
    {"162", "PriplPausal1Hod", nullptr, "PriplPausal1Pen"},
    {"163", "PriplDelenaSmenaHod", nullptr, "PriplDelenaSmenaPen"},
    {"167", "PriplJazykyHod", nullptr, "PriplJazykyPen"},
    {"180", "PriplPohotovostHod", nullptr, "PriplPohotovostPen"},
    {"192", "PriplDoPrumeruHod", nullptr, "PriplDoPrumeruPen"},
    {"1", "PriplOstatniHod", nullptr, "PriplOstatniPen"},
    {"300", "NahrDovolHod", "NahrDovolDny", "NahrDovolPen"},
    {"301 309 351 352", "NahrRefundHod", "NahrRefundDny", "NahrRefundPen"},
    {"302", "NahrSvatekHod", "NahrSvatekDny", "NahrSvatekPen"},
    {"310", "NDnemocHod", "NDnemocDny", "NahrNemocPen"},
    {"320 329", "NeplacHod", "NeplacDny", nullptr},
    {"321", "NeomlHod", "NeomlDny", nullptr},
    {"360", "PriplOstatniHod", nullptr, "PriplOstatniPen"},
    {"3", "NahrOstatniHod", "NahrOstatniDny", "NahrOstatniPen"},
    {"400", nullptr, nullptr, "OdmMimoradne"},
    {"405", nullptr, nullptr, "OdmFV"},
    {"406", nullptr, nullptr, "OdmVyroci"},
    {"469", nullptr, nullptr, "PriplMinMzdaPen"},
    {"470", nullptr, nullptr, "OdmDalsi"},
    {"480 485", nullptr, nullptr, "OdmDohody"},
    {"4", nullptr, nullptr, "OdmOstatni"},
    {"500", "NahrOstatniHod", "NahrOstatniDny", "NahrOstatniPen"},
    {"502 522", nullptr, nullptr, "OstCestovne"},
    {"505 515", nullptr, nullptr, "OstUhradaRezie"},
    {"513 514", nullptr, nullptr, "OstStravne"},
    {"516 517 526 527", nullptr, nullptr, "OstOdskodneni"},
    {"550", nullptr, nullptr, "DanPreplatek"},
    {"560-562", nullptr, nullptr, "OstSocFond"},
    {"5", nullptr, nullptr, "OstPrijmy"},
    {"691", "NDocrHod", "NDocrDny", "NDocrPen"},
    {"697", nullptr, nullptr, "NDvptmPen"},
    {"698 699", nullptr, nullptr, "NDmatDovPen"},
    {"6", "NDnemocHod", "NDnemocDny", "NDnemocPen"},
    {"70 71", nullptr, nullptr, nullptr}, // insurance and tax come from the wage sheet
    {"720", nullptr, nullptr, "SrazZaloha"},
    {"722", nullptr, nullptr, "SrazZalohaMimoradna"},
    {"730-744 749 760 786", nullptr, nullptr, "SrazPohledavky"},
    {"750", nullptr, nullptr, "SrazPujckyBanka"},
    {"755", nullptr, nullptr, "SrazPujckySF"},
    {"775", nullptr, nullptr, "SrazOdbory"},
    {"780", nullptr, nullptr, "SrazNajemne"},
    {"782", nullptr, nullptr, "SrazObedy"},
    {"783", nullptr, nullptr, "SrazPojistne"},
    {"784", nullptr, nullptr, "SrazSporeni"},
    {"790", nullptr, nullptr, "Kvyplate"},
    {"72-79", nullptr, nullptr, "SrazOstatni"},
    {"810", nullptr, nullptr, "fyPrispPenze"},
    {"813", nullptr, nullptr, "fyPrispZivot"},
    {"81", nullptr, nullptr, "fyPrispOst"},
    {"850", nullptr, nullptr, "fyPojSOZ"},
    {"851", nullptr, nullptr, "fyPojVZP"},
};

// What is taken over from the wage sheet
struct Copy {
    // Fill puts the expression through SheetValue into the select list of kFormPeople, with the
    // field as its alias. PrijZdan is not among kFormFields; it is fetched because AddTotals reads
    // it from the person.
    const char *field, *sheet; // an expression
};
// A CASE without ELSE gives NULL, so InfOdpPojSOZ has a value in 200712 and none from 200801 on.
// InfPrijDalsiPP is the part of the taxed income above this sheet's own: 30000 against 25000 gives
// 5000, and equal amounts give NULL. One column may serve two fields, as vkdDanSleva does.
constexpr Copy kCopies[] = {
    {"CelkemPrijemZdan", "vkdPenZdanTab+vkdPenZdanZal+vkdPenZdanSr3+vkdPenZdanSr4+vkdPenZdanSr5+vkdPenZdanSr6"},
    {"CelkemPrijemNezdan", "vkdPenNezdan"},
    {"InfPripocetDan", "vkdPripDan"},
    {"InfPripocetVZP", "vkdPripVZP"},
    {"InfPripocetSOZ", "vkdPripSoz"},
    {"SouhrprijmNP", "vkdPrijSOZ"},
    {"InfZakladSOZ", "vkdZaklSOZ"},
    {"InfZakladVZP", "vkdZaklVZP"},
    {"InfOdpZakladni", "vkdOdpZakl"},
    {"InfOdpPojSOZ", "CASE WHEN vkd_obdId<200801 THEN vkdPojSOZ END"},
    {"InfOdpPojVZP", "CASE WHEN vkd_obdId<200801 THEN vkdPojVZP END"},
    {"InfOdpDeti", "vkdOdpDeti+vkdOdpDetiT"},
    {"InfOdpOstatni", "vkdOdpInvC+vkdOdpInvP+vkdOdpInvT+vkdOdpUrok+vkdOdpZaci"},
    {"InfSnizZakladni", "vkdDanSnizZakl"},
    {"InfDanZvyhod", "vkdDanZvyhod"},
    {"InfSnizOstatni", "vkdDanSnizInvC+vkdDanSnizInvP+vkdDanSnizInvT+vkdDanSnizZaci"},
    {"InfPripPojDan", "vkdPripPojDan"},
    {"InfZakladDanZaloha", "vkdZaklTab"},
    {"InfZakladDanPausalni", "vkdZaklSraz"},
    {"InfPrijDalsiPP", "CASE WHEN vkdPrijDanTab>vkdPenZdanTab THEN vkdPrijDanTab-vkdPenZdanTab END"},
    {"DanZakonPoj", "vkdPojistne+vkdPojistneSr"},
    {"DanZakladni", "vkdDanTab+vkdDanSolid"},
    {"DanZalohova", "vkdDanZal"},
    {"DanPausalni", "vkdDanSraz"},
    {"DanSleva", "vkdDanSleva"},
    {"DanSlevaDeti", "vkdDanSlevaDeti"},
    {"DanBonus", "vkdDanBonus"},
    {"DanCelkem", "vkdDanTab+vkdDanZal+vkdDanSolid+vkdDanSraz+vkdDanSleva+vkdDanSlevaDeti+vkdDanBonus"},
    {"udajZbytekDovolene", "vkdDovNevyb"},
    {"udajHodOdprac", "vkdHodOdprac+vkdHodProstoj"},
    {"udajOdpracDny", "vkdPdOdprac"},
    {"udajPrumerDen", "vkdPrumerDen"},
    {"udajPrumerHod", "vkdPrumerPPU"},
    {"udajPrumerND", "vkdPrumerNP"},
    {"PrijZdan", "vkdPrijDanTab+vkdPrijDanZal+vkdPrijDanSraz"},
    {"vkdPojSoz", "vkdPojSOZ"},
    {"vkdPojZvp", "vkdPojVZP"},
    {"vkdDuchSpor", "vkdDuchSpor"},
    {"vkdDanSleva", "vkdDanSleva"},
    {"vkdDanSlevaDeti", "vkdDanSlevaDeti"},
    {"vkdDanBonus", "vkdDanBonus"},
};

// What some have otherwise: customers, or the one layout that parts work by how it is paid
enum Version { WithYear = 1, WithLunches = 2, ByKindOfWage = 4 };
// Replaces the whole place of a code for one version. A nullptr here hides a value even if kPlaces
// would show it.
struct OtherPlace {
    Version version;
    Place place;
};
// Searched from the top before kPlaces, and a row counts when its bit is set. If both WithLunches
// and ByKindOfWage are set, 7793 goes to SrazOdbory, since that row comes first; with ByKindOfWage
// alone it goes to SrazObedy.
constexpr OtherPlace kOtherPlaces[] = {
    {WithYear, {"502 522", nullptr, nullptr, "OstStravne"}},
    {WithYear, {"7890", nullptr, nullptr, "SrazObedy"}},
    {WithLunches, {"1403", "PriplPausal2Hod", nullptr, "PriplPausal2Pen"}},
    {WithLunches, {"7793", nullptr, nullptr, "SrazOdbory"}}, // their caption changes too
    {ByKindOfWage, {"74 760 786", nullptr, nullptr, "SrazOstatni"}},
    {ByKindOfWage, {"7791-7793", nullptr, nullptr, "SrazObedy"}},
};

// The texts are appended to the number of a profession. Their leading space is needed: CostName
// recognises a profession in a finished name by the number and the space behind it.
constexpr std::pair<int, const char*> kKindsOfWage[] = {{codes::kHourlyWage, " časová RPV"}, {codes::kHourlyWageOfOthers, " časová RPV"},
    {codes::kOverheadWage, " režijní RPV"}, {codes::kOverheadWage2, " režijní RPV"}, {codes::kPieceWage, " úkol RPV"},
    {codes::kSalary, " měsíční mzda"}};
// For a code that kKindsOfWage doesn't list; it begins with a space for the same reason.
constexpr const char* kOtherKind = " osobní tarif";

// The aliases are the names of form fields, so a person's row can be handed to the form as it is.
// Centre and kind of employment are left joins, so that an employment without them still gets its
// form. ISNULL round kdaPozn matters: a NULL there would make the whole JmenoSlozene NULL.
constexpr const char* kFormPeople = R"(
    SELECT kdaId, kdaId AS Id, kdaCisPrac AS CisPrac, kdoPrijmeni AS Prijmeni, kdoJmeno AS Jmeno, kdoTitul AS Titul, kdoTitulZa AS TitulZa,
      kdaPozn AS Pozn, RTRIM(kdoInternalName+' '+ISNULL(kdaPozn,'')) AS JmenoSlozene, hsCislo AS CisStred, hsNazev, kdaVS AS VS,
      vkdCisloZP AS ZpCisloNazev, cisPopis AS txtDruhES, vkdPlat, vkdTarif, vkdPenZ, vkdHodOdprac, vkdDruhCinSoz, #Copies#
    FROM vkdMzdList JOIN zkdaPracPom ON kda_obdId=vkd_obdId AND kdaId=vkd_kdaId JOIN zkdOsoba ON kdo_obdId=vkd_obdId AND kdoId=kda_kdoId
    LEFT JOIN cisStred ON hsId=kdaHs_hsId LEFT JOIN cisCisel ON cisId=vkdEsDruh_cisId
    WHERE vkd_obdId=#Period# AND vkd_kdaId IN (SELECT vpa_kdaId FROM vpaVyplPaska WHERE #Counted#))";
// Shared by the query for people and the one for lines, so that both go by the same lines. A line
// whose hours, days and amount are all zero or NULL brings nobody a form.
constexpr const char* kFormCounted = "vpa_obdId=#Period# AND NOT #Statistics# AND (vpaHod<>0 OR vpaDny<>0 OR vpaPen<>0)";
// AddLines relies on this order: the lines of one profession follow each other, by code within it,
// so that a premium can be joined to the wage before it. The left join keeps lines that have no
// profession.
constexpr const char* kFormLines = R"(
    SELECT vpa_kdaId, vpa_mdkodId, vpaHod, vpaDny, vpaPen, saaProfCis
    FROM vpaVyplPaska LEFT JOIN zsaaProfese ON saa_obdId=vpa_obdId AND saaId=vpa_saaId
    WHERE #Counted# AND vpa_kdaId IN (#Employments#) ORDER BY vpa_kdaId, saaProfCis, vpa_mdkodId)";
// From January up to the period itself: 202405 gives 202401 to 202405. Months without income are
// left out, so they don't lower the monthly average in AddYear either.
constexpr const char* kEarnedInYear = R"(
    SELECT vkd_kdaId, COUNT(*) AS PocetMes, SUM(ISNULL(vkdPrijSOZ,0)+ISNULL(vkdPenNemDav,0)) AS Prijem,
      SUM(ISNULL(vkdHodOdprac,0)+ISNULL(vkdHodProstoj,0)) AS HodOdprac
    FROM vkdMzdList WHERE vkd_obdId BETWEEN FLOOR(#Period#/100)*100+1 AND #Period# AND ISNULL(vkdPrijSOZ,0)+ISNULL(vkdPenNemDav,0)<>0
    GROUP BY vkd_kdaId)";

// Takes the values as they stand in the row at that moment, so whatever feeds a sum has to be
// written before it.
double SumOf(const ReportRow& row, std::initializer_list<const char*> fields)
{
    double sum = 0;
    for (const char* field : fields) sum += row.Number(field);
    return sum;
}

// Work is shown by profession: the first ones have a slot each, all others share the last one.
class Slots {
public:
    // Keeps a reference to the row, which must outlive the slots.
    Slots(const ReportRow& row, const char* prefix, int count)
        : row_(row)
        , prefix_(prefix)
        , count_(count)
    {
    }
    // With three slots and the professions A, B, C, D in this order, D has index 3 and goes to
    // slot min(4, 3) = 3. Its amounts are added to those of C, and the slot keeps C as its number.
    void Add(const QString& name, int code, double hours, double amount)
    {
        // Slots are given out in the order in which names first come up. An empty name counts as a
        // name and takes a slot too.
        auto found = names_.indexOf(name);
        if (found < 0) {
            found = names_.size();
            names_.append(name);
        }
        const QString slot = prefix_ + QString::number(std::min(int(found) + 1, count_));
        if (found < count_) row_[slot + "Cislo"] = name;
        // A premium adds its amount under Premie but no hours, so Hod shows the hours of the basic
        // wages.
        const bool isWage = codes::kBasicWages.Has(code);
        if (isWage) row_.Add(slot + "Hod", hours);
        row_.Add(slot + (isWage ? "ZaklMzda" : "Premie"), amount);
    }

private:
    const ReportRow& row_;
    const QString prefix_;
    const int count_;
    // The index of a name plus one is its slot, up to the last.
    QStringList names_;
};

// Fills the form of each employment.
class Forms {
public:
    // The versions are bits and may be combined: two come from the customer's rules, the third
    // from the code of the report in whatever case it is written.
    explicit Forms(TacContainer& run)
        : r_(run)
    {
        const payroll::CustomerRules& customer = ShdGlob().Customer();
        if (customer.payslipsWithYear) version_ |= WithYear;
        if (customer.payslipsWithLunches) version_ |= WithLunches;
        if (run.RepCode.compare(QLatin1StringView("pmlusatin01"), Qt::CaseInsensitive) == 0) version_ |= ByKindOfWage;
    }
    // Called once for a run. It fixes the period and the placeholders of the queries first and
    // then builds one form after another.
    void Fill();

private:
    const Place* PlaceOf(int code) const;
    void AddLines(const ReportRow& row, const ReportRows& lines) const;
    QString CostName(const QString& profession, int code, const QString& wage) const;
    void AddIdentity(const ReportRow& row, const ReportRow& person) const;
    void AddTotals(const ReportRow& row, const ReportRow& person) const;
    void AddEmployersShare(const ReportRow& row, const ReportRow& person) const;
    void AddTexts(const ReportRow& row) const;
    void AddYear(const ReportRow& row) const;

    TacContainer& r_;
    int version_ = 0;
    // Per thousand of the base for social insurance; Fill reads it once before the first form.
    double liabilityRate_ = 0;
    // Loaded when WithYear is set and otherwise left empty.
    ReportRows year_;
};

// The places of the version go before the general ones. Returns nullptr for a code that no table
// has, and AddLines then skips the line.
const Place* Forms::PlaceOf(int code) const
{
    for (const OtherPlace& other : kOtherPlaces)
        if ((version_ & other.version) && other.place.codes.Has(code)) return &other.place;
    for (const Place& place : kPlaces)
        if (place.codes.Has(code)) return &place;
    return nullptr;
}

// Adds to what the row already holds, so it may run once for a form. The lines must be those of
// one employment, in the order of kFormLines.
void Forms::AddLines(const ReportRow& row, const ReportRows& lines) const
{
    // The same work is shown twice: by profession in three slots, and in five slots under the name
    // from CostName.
    Slots professions(row, "Prof", 3), costs(row, "EkoProf", 5);
    QString wage; // of the lines before: premiums belong to it
    for (const ReportRow& line : lines) {
        const int code = line.Int("vpa_mdkodId");
        const Place* const place = PlaceOf(code);
        if (!place) continue;
        const double hours = line.Number("vpaHod"), amount = line.Number("vpaPen");
        // Has to be tested before the sums below, because the marker is no name of a field.
        if (place->amount == kByProfession) {
            const QString profession = line.Text("saaProfCis");
            // The new name is also what the next line sees, so a run of premiums stays with one
            // wage.
            wage = CostName(profession, code, wage);
            professions.Add(profession, code, hours, amount);
            costs.Add(wage, code, hours, amount);
            continue;
        }
        if (place->hours) row.Add(place->hours, hours);
        if (place->days) row.Add(place->days, line.Number("vpaDny"));
        if (place->amount) row.Add(place->amount, amount);
        if (code == codes::kPayOutToAccount) row["txtKvyplate"] = QString("na konto");
    }
    // Without a first kind of overtime the second moves up into its place: 0 hours and 0 beside 5
    // hours and 300 become 5 hours and 300 beside 0 and 0. Either value in the first keeps both
    // where they are.
    if (row.Number("PriplPrescas1Hod") == 0 && row.Number("PriplPrescas1Pen") == 0)
        row.Set({{"PriplPrescas1Hod", row["PriplPrescas2Hod"]}, {"PriplPrescas1Pen", row["PriplPrescas2Pen"]}, {"PriplPrescas2Hod", 0},
            {"PriplPrescas2Pen", 0}});
}

// One layout parts the work of a profession by the kind of its wage.
QString Forms::CostName(const QString& profession, int code, const QString& wage) const
{
    if (!(version_ & ByKindOfWage)) return profession;
    // A premium takes the name of the wage before it if that was of the same profession: after "12
    // úkol RPV" a premium of 12 goes there too. The space keeps 1 from matching 12. A premium with
    // no such wage before it is named by its own code below.
    if (!codes::kBasicWages.Has(code) && wage.startsWith(profession + ' ')) return wage;
    for (const auto& [kindCode, kind] : kKindsOfWage)
        if (kindCode == code) return profession + kind;
    return profession + kOtherKind;
}

// Overwrites what the person's row brought for VS and adds values that have to be worked out
// first.
void Forms::AddIdentity(const ReportRow& row, const ReportRow& person) const
{
    // The period is year times 100 plus month: 202405 gives 2024 and 5, shown as "5 / 2024" in the
    // layout by kind of wage and as "202405" elsewhere.
    const int year = r_.Period / 100, month = r_.Period % 100;
    row.Set({{"VS", person.Int("VS")}, {"Rok", year},
        {"Obdobi", version_ & ByKindOfWage ? QStringLiteral("%1 / %2").arg(month).arg(year) : QString::number(r_.Period)}});
    // A monthly salary other than zero goes before the tariff, and udajKlPlat tells the form which
    // of the two it shows. Without hours worked the average is 0, which avoids a division by zero.
    const double salary = person.Number("vkdPlat"), hours = person.Number("vkdHodOdprac");
    row.Set({{"udajKlPlat", salary != 0}, {"udajTarifPlat", salary != 0 ? salary : person.Number("vkdTarif")},
        {"udajInfoPrumer", hours != 0 ? payroll::ZaokrouhliNa(-2, person.Number("vkdPenZ") / hours) : 0}});
}

// Needs the sums of AddLines, and the order within matters, since later totals read earlier ones.
void Forms::AddTotals(const ReportRow& row, const ReportRow& person) const
{
    // Must come before CelkemPrijmy: 1500 untaxed with a refund of 400 leaves 1100, and with 30000
    // taxed the total is 31100.
    row.Add("CelkemPrijemNezdan", -row.Number("DanPreplatek")); // a refund of tax is no income
    row["CelkemPrijmy"] = SumOf(row, {"CelkemPrijemZdan", "CelkemPrijemNezdan"});
    row["NDcelkemPen"] = SumOf(row, {"NDnemocPen", "NDocrPen", "NDvptmPen", "NDmatDovPen"});
    row["DanZakladni_a_Zalohova"] = SumOf(row, {"DanZakladni", "DanZalohova"});
    // The sign is turned for the form: -1000 and -200 become 1200. The next total already uses the
    // turned value.
    row["DanZvyhod"] = -SumOf(row, {"DanSlevaDeti", "DanBonus"});
    row["DanPreplatek_a_Zvyhod"] = SumOf(row, {"DanPreplatek", "DanZvyhod"});
    row["SrazCelkem"] = SumOf(row,
        {"SrazZaloha", "SrazZalohaMimoradna", "SrazPohledavky", "SrazPujckyBanka", "SrazPujckySF", "SrazPojistne", "SrazNajemne",
            "SrazSporeni", "SrazObedy", "SrazOdbory", "SrazOstatni"});
    // Comes after SrazCelkem, or lunches would be counted twice: with 300 for lunches and 200 for
    // others the total stays 500, and SrazOstatni then shows 500 as well.
    if (version_ & ByKindOfWage) row.Add("SrazOstatni", row.Number("SrazObedy"));
    row["InfPrispevek"] = row["InfPrijDalsiPP"];
    // Taxed income less insurance and tax: 30000 - 3300 - 2000 = 24700. PrijZdan is taken from the
    // person because the form has no such field.
    row["udajCistaMzda"] = person.Number("PrijZdan") - row.Number("DanZakonPoj") - row.Number("DanCelkem");
}

// Runs after AddTotals, whose CelkemPrijmy goes into the last sum here.
void Forms::AddEmployersShare(const ReportRow& row, const ReportRow& person) const
{
    const QString work = person.Text("vkdDruhCinSoz");
    // No liability insurance is set when the kind of work is empty or begins with a letter from O
    // to S. Otherwise a base of 30000 at a rate of 4.2 gives 126 before rounding.
    if (!work.isEmpty() && !(work[0] >= 'O' && work[0] <= 'S'))
        row["fyPojOdpovednosti"] = payroll::HorniCelaCast(row.Number("InfZakladSOZ") * liabilityRate_ / 1000);
    row["fyCelkem"] = SumOf(row, {"fyPojSOZ", "fyPojVZP", "fyPojOdpovednosti", "fyPrispPenze", "fyPrispZivot", "fyPrispOst"});
    row["CelkemFikceHrubeMzdy"] = SumOf(row, {"CelkemPrijmy", "fyCelkem"});
}

// Captions for amounts that are not on every form. It runs after AddTotals, which sets DanZvyhod
// and InfPrispevek.
void Forms::AddTexts(const ReportRow& row) const
{
    const auto text = [&](const char* field, const char* amount, const char* caption) {
        if (row.Number(amount) != 0) row[field] = QString(caption);
    };
    text("txtKontoPd", "KontoPDPen", "konto PD");
    text("txtVratkaDane", "DanPreplatek", "vrácení daně");
    text("txtDanZvyhod", "DanZvyhod", "zvýhod");
    text("txtPripPojDan", "InfPripPojDan", "Do super HM");
    text("InfPrispevekTxt", "InfPrispevek", "další");
    if (version_ & WithLunches) row["txtOdbory"] = QString("obědy");
}

// An employment without income in the year has no row here, and its yearly fields stay unset.
// 180000 in 5 months and 900 hours gives averages of 36000 and 200.
void Forms::AddYear(const ReportRow& row) const
{
    const ReportRows found = year_.Where({{"vkd_kdaId", row["Id"]}});
    if (found.Count() == 0) return;
    const double income = found.At(0).Number("Prijem"), hours = found.At(0).Number("HodOdprac"), months = found.At(0).Number("PocetMes");
    row.Set({{"CelkPrijem", income}, {"CelkHod", hours}, {"CelkPrumHod", hours != 0 ? payroll::ZaokrouhliNa(-2, income / hours) : 0},
        {"CelkPrumMes", months != 0 ? payroll::ZaokrouhliNa(0, income / months) : 0}});
}

void Forms::Fill()
{
    // The period has to be set before the queries, which name it; without a chosen one the current
    // month is taken.
    r_.ForPeriod(r_.PeriodTo ? r_.PeriodTo : r_.CurrentPeriod);
    QStringList copies;
    for (const Copy& copy : kCopies) copies.append(SheetValue(copy.sheet) + " AS " + copy.field);
    // The placeholders must be filled before the first query that names them.
    r_.Let("Copies", copies.join(", "));
    r_.Let("Statistics", codes::kStatistics.In());
    r_.Let("Counted", kFormCounted);
    const ReportRows people = r_.Query({}, kFormPeople).Persons();
    const ReportRows lines = r_.Rows(kFormLines);
    liabilityRate_ = LiabilityRate(r_);
    if (version_ & WithYear) year_ = r_.Rows(kEarnedInYear);

    ReportTable& forms = r_.Table("VyplPaska", kFormFields).Order("CisPrac").Order("Prijmeni;Jmeno;Titul;TitulZa;Pozn", "JMENO");
    forms.Order("CisStred", "IDXHS").Order("VS", "IDXVS");
    for (const ReportRow& person : people) {
        // The form starts with the person's columns. The steps after it build on each other:
        // lines, then totals, then the employer's share and the texts.
        const ReportRow row = forms.Add(person);
        AddIdentity(row, person);
        AddLines(row, lines.Where({{"vpa_kdaId", person["kdaId"]}}));
        AddTotals(row, person);
        AddEmployersShare(row, person);
        AddTexts(row);
        if (version_ & WithYear) AddYear(row);
    }
}

}

// Outside the unnamed namespace, so other procedures can use the same rate.
double LiabilityRate(TacContainer& r) { return PayrollParameter(r, 44); }

void Pam7941Data(TacContainer& r) { Forms(r).Fill(); }

// Fills the fields straight from kFormFields, so a new field gets its sample value without a
// change here.
void Pam7941Sample(TacContainer& r)
{
    ReportTable& forms = r.Table("VyplPaska", kFormFields);
    const ReportRow row = forms.Add();
    // A name without a colon has an empty type and gets the large amount, which shows how wide a
    // column has to be.
    for (const QString& field : QString(kFormFields).split(' ')) {
        const QString name = field.section(':', 0, 0), type = field.section(':', 1);
        row[name] = type == "t" ? Variant(QString("XXXXX"))
            : type == "i"       ? Variant(99999)
            : type == "b"       ? Variant(false)
                                : Variant(999990000.);
    }
    // After the loop, which has put the general text here; this one has the six characters of a
    // real period.
    row["Obdobi"] = QString("RRRRMM");
}
