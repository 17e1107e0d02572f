// What time brings: birthdays, children who grow up, ends of employments, retirement.
#include "core/db.h"
#include "payroll/registers/periods.h"
#include "reports/procedures/people/people_reports.h"
#include <array>

namespace {

constexpr std::array<const char*, 12> kMonths{
    "leden", "unor", "brezen", "duben", "kveten", "cerven", "cervenec", "srpen", "zari", "rijen", "listopad", "prosinec"};

// The age of retirement in months: that of people born in 1935, then how much later those of each following year retire.
struct RetirementAge {
    struct Step {
        int lastYear, months;
    };
    int first;
    std::vector<Step> steps;
};
constexpr int kSameForAll = 1965; // whoever was born later retires at an age that depends on the year alone
const std::array<RetirementAge, 6> kRetirementAges{{
    {684, {{1938, 0}, {1955, 4}, {1957, 6}, {kSameForAll, 2}}}, // women without children
    {672, {{1939, 0}, {1956, 4}, {1961, 6}, {1962, 4}, {kSameForAll, 2}}}, // with one child
    {660, {{1940, 0}, {1957, 4}, {kSameForAll, 6}}}, {648, {{1941, 0}, {1958, 4}, {kSameForAll, 6}}}, // three or four
    {636, {{1942, 0}, {1959, 4}, {kSameForAll, 6}}}, {720, {{kSameForAll, 2}}}, // men
}};

QDate RetirementOf(const QDate& born, bool isWoman, int children)
{
    constexpr int kFirstYear = 1935, kUsual = 65 * 12, kLatest = 67 * 12;
    if (born.year() > kSameForAll) return born.addMonths(std::min(kUsual + born.year() - kSameForAll, kLatest));
    const RetirementAge& age = kRetirementAges[!isWoman ? 5 : children > 4 ? 4 : children > 2 ? 3 : size_t(std::max(children, 0))];
    int months = age.first, year = kFirstYear;
    for (const auto& [lastYear, step] : age.steps)
        for (; year < std::min(born.year(), lastYear); ++year) months += step;
    return born.addMonths(std::min(months, kUsual));
}

// "11 let 243 dní" of years x 1000 + days
QString LengthOfService(int served)
{
    const auto count = [](int number, const char* one, const char* few, const char* many) {
        return QStringLiteral("%1 %2").arg(number).arg(QString::fromUtf8(number == 1 ? one : number > 1 && number < 5 ? few : many));
    };
    constexpr int kYear = 365; // so many days can stand there: the next one begins a year
    const int years = served / 1000 + served % 1000 / kYear, days = served % 1000 % kYear;
    QStringList parts;
    if (years > 0) parts.append(count(years, "rok", "roky", "let"));
    if (days > 0 || years == 0) parts.append(count(days, "den", "dny", "dní"));
    return parts.join(' ');
}

}

// Birthdays, with the age that is reached in this year
static void Pam606Data(TacContainer& r)
{
    r.ForPeriod(r.CurrentPeriod);
    QString months;
    std::vector<TRepColumnsRec> columns{{"CisPrac", "Číslo"}, {"JmenoSlozene", "Jméno zaměstnance"}, {"HsCisStred", "HS"},
        {"HsNazev", "HS název"}, {"VS", "VS"}, {"posCode", "Kód prac."}, {"posName", "Pracoviště"}, {"Vedouci", "Vedoucí"}, {"Vek", "Věk"},
        {"Vek10", "Kulaté"}, {"Dat_nar", "Dt.narození"}};
    constexpr const char* kCaptions[] = {
        "Leden", "Únor", "Březen", "Duben", "Květen", "Červen", "Červenec", "Srpen", "Záři", "Říjen", "Listopad", "Prosinec"};
    for (size_t i = 0; i < kMonths.size(); ++i) {
        months += QString(kMonths[i]) + ":i ";
        columns.push_back({kMonths[i], kCaptions[i]});
    }
    ReportTable& t = r.Query("Narozeniny", R"(
            SELECT kdoInternalName AS JmenoSlozene, #Person#, kdoDatNar AS Dat_nar, posCode, posName, Vedouci FROM acvZamestnanci
            WHERE kda_obdId=#Period# AND Aktivni=1 AND kdaPrimarniPP=1 AND kdaBezPPV IS NULL)");
    t.Fields("sDatNaroz:t Vek:i Vek10:b " + months).Persons().Order("sDatNaroz", "MMRRDD").Columns(columns);
    for (const ReportRow& person : t) {
        const QDate born = person["Dat_nar"].ToDateTime().Date();
        if (person["Dat_nar"].IsNull()) continue;
        const int age = r.CurrentPeriod / 100 - born.year();
        person.Set(
            {{"sDatNaroz", born.toString("MMyyyydd")}, {"Vek", age}, {"Vek10", age % 10 == 0}, {kMonths[size_t(born.month() - 1)], age}});
    }
}

// Children for whom somebody pays less tax
static void Pam612Data(TacContainer& r)
{
    r.ForPeriod(r.CurrentPeriod);
    ReportTable& t = r.Query("NezaopDeti", R"(
            SELECT #Person#, kddInternalName AS kddJmeno, kddDatNar AS DatNaroz, kddRC AS RodneCislo, CASE WHEN #Period#>=201501 THEN kddPoradi END AS Poradi,
              CASE WHEN kddInvalida=1 THEN 'ano' END AS Invalida, kdcDatumOd AS UplatnitOd, kdcDatumDo AS UplatnitDo
            FROM kddRodPrisl JOIN kdcKdZmeny ON kdc_kddId=kddId JOIN cisCisel ON cisId=kdc_cisId AND cisNumKod>0
            JOIN acvZamestnanci ON kdoId=kdd_kdoId AND kda_obdId=#Period# AND Aktivni=1 AND kdaPrimarniPP=1 AND kdaBezPPV IS NULL
            WHERE dbo.acfPlati4Obdobi(kdcDatumOd,kdcDatumDo,#Period#)=1)");
    t.Fields("NezlDeti:t Deti18az26:t DetiStarsi:t").Order("DatNaroz").Persons();
    t.Columns({{"CisPrac", "Číslo"}, {"JmenoSlozene", "Jméno zaměstnance"}, {"HsCisStred", "HS"}, {"hsNazev", "HS název"}, {"VS", "VS"},
        {"kddJmeno", "Jméno dítěte"}, {"RodneCislo", "Rodné číslo"}, {"DatNaroz", "Dt.narození"}, {"Invalida", "ZTP/P"},
        {"Poradi", "Pořadí"}, {"UplatnitOd", "Uplatnit od"}, {"UplatnitDo", "Uplatnit do"}, {"NezlDeti", "do 18-let"},
        {"Deti18az26", "18-26 let"}, {"DetiStarsi", "nad 26 let"}});
    const QDate today = r.DateTo.Date();
    // The column of the age, and who leaves it within half a year stands in the next one too
    const auto isBelow = [&](const ReportRow& child, int years, const char* column, const char* next) {
        const QDate birthday = child["DatNaroz"].ToDateTime().Date().addYears(years);
        if (birthday <= today) return false;
        child[column] = "X";
        if (birthday <= today.addMonths(6)) child[next] = QStringLiteral("%1 let: %2").arg(years).arg(Variant(DateTime(birthday)).ToText());
        return true;
    };
    for (const ReportRow& child : t)
        if (!isBelow(child, 18, "NezlDeti", "Deti18az26") && !isBelow(child, 26, "Deti18az26", "DetiStarsi")) child["DetiStarsi"] = "X";
}

// Who reaches the age of retirement in these years
static void Pam613Data(TacContainer& r)
{
    if (!r.YearFrom || !r.YearTo) return r.NoData("Není uveden rok");
    const int from = r.YearFrom, to = r.YearTo;
    r.ForPeriod(from * 100 + 1, to * 100 + 12);
    ReportTable& t = r.Table("OdchodDuchod",
        "kdaId:i ID:i CisPrac:i JmenoSlozene:t hsCislo:t hsNazev:t VS:t DatKonPV:d RodCislo:t DuchDruh:t DetiDuch:i DatNar:d Odchod:d "
        "Rok_odchodu:i");
    for (const ReportRow& person : r.Rows(R"(
            SELECT kdaId, kdoId AS ID, kdoOsCis AS CisPrac, kdoInternalName AS JmenoSlozene, hsCislo, hsNazev, kdaVS AS VS, kdaDatKonPV AS DatKonPV,
              kdoRodCislo AS RodCislo, CASE WHEN kdoPohlavi='F' THEN ISNULL(kdoDuchDeti,0) END AS DetiDuch, kdoDatNar AS DatNar
            FROM acvPracPomIdent JOIN kdOsoba ON kdoId=kda_kdoId
            WHERE DruhPPVNumKod=1 AND kdaPrimarniPP=1 AND kdaBezPPV IS NULL AND #YearTo#-YEAR(kdoDatNar)>54 AND MaxDatKonPV>=DATEADD(day,-10,#DateFrom#)
              AND NOT EXISTS (SELECT 1 FROM kdcKdZmeny JOIN cisCisel ON cisId=kdc_cisId WHERE kdc_kdoId=kdoId AND cis_tcId=200 AND cisNumKod IN (13,23,33)))")) {
        const QDate day = RetirementOf(person["DatNar"].ToDateTime().Date(), !person["DetiDuch"].IsNull(), person.Int("DetiDuch"));
        if (day.year() >= from && day.year() <= to) t.Add(person).Set({{"Odchod", DateTime(day)}, {"Rok_odchodu", day.year()}});
    }
    t.Persons()
        .Order("Odchod;JmenoSlozene", "DATUM")
        .Columns({{"CisPrac", "Číslo"}, {"JmenoSlozene", "Jméno zaměstnance"}, {"hsCislo", "HS"}, {"hsNazev", "HS název"}, {"VS", "VS"},
            {"DatNar", "Datum narození"}, {"DatKonPV", "Dt.ukončení PPV"}, {"DetiDuch", "Počet dětí"}, {"Odchod", "Odchod do důchodu"},
            {"Rok_odchodu", "Rok"}});
}

// Employments for a limited time that end until a day; without one all
static void Pam615Data(TacContainer& r)
{
    constexpr int kOpenEnd = 2100;
    const DateTime last = r.DateTo;
    const bool isLimited = last.days > 0 && last.Date().year() < kOpenEnd;
    r.ForPeriod(r.CurrentPeriod);
    r.ParamS_1 = isLimited ? "ukončení do " + Variant(last).ToText() : QString("ukončení bez omezení");
    r.Let("Until", isLimited ? "AND MaxDatKonPV<=" + GetDB().FormatVariant(last) : QString());
    ReportTable& t = r.Query("DobaUrcita", R"(
            SELECT kdaId, kdaCisPrac, kdoPrijmeni, kdoJmeno, kdoTitul, kdoTitulZa, kdoInternalName AS JmenoSlozene, ISNULL(kdaVS,0) AS kdaVS, hsNazev, hsCislo,
              DruhPPV AS PpvDruh, DobaPPV AS PpvDoba, kdaDatVZPV, kdaDatKonPV, MaxDatKonPV
            FROM acvPracPomIdent JOIN kdOsoba ON kdoId=kda_kdoId
            WHERE kdaBezPPV IS NULL AND DruhPPVNumKod IS NOT NULL AND DobaPPVNumKod>1 AND Aktivni=1 #Until#)");
    t.Persons().Order("kdaDatKonPV;kdaDatVZPV;JmenoSlozene", "DATKONCE");
    t.Columns({{"kdaCisPrac", "Číslo"}, {"JmenoSlozene", "Jméno zaměstnance"}, {"HsCislo", "HS"}, {"HsNazev", "HS název"}, {"kdaVS", "VS"},
        {"PpvDruh", "Druh poměru"}, {"kdaDatVZPV", "Dat.vzniku"}, {"kdaDatKonPV", "Dat.ukončení"}});
    if (r.SortMode == 1) return;
    for (const ReportRow& row : t) { // layouts part the list by these
        row["hsCislo"] = r.SortMode == 2 ? row["kdaVS"] : Variant();
        row["hsNazev"] = r.SortMode == 2 ? Variant("VS") : Variant();
    }
}

// How long everybody has worked here, and altogether
static void Pam616Data(TacContainer& r)
{
    r.ForPeriod(r.CurrentPeriod);
    ReportTable& t = r.Query("DobaZamestnani", R"(
            SELECT #Person#, kdaCisPrac, kdoInternalName, kdoRodCislo, kdoDatNar, hsCisloNazev AS HS, saaProfCis, saaProfNazev, KategNumKod AS Kateg,
              KategNazev AS KatNazev, SkupPrac, SkupPracNazev AS SkupNazev, DruhESNumKod AS ES, DruhES AS EsPopis, kdaDatVZPV, kdaDatKonPV, kdaDobaZamP, kdaDobaPraxe
            FROM acvZamestnanci WHERE kda_obdId=#Period# AND Aktivni=1 AND kdaBezPPV IS NULL)");
    t.Fields("DobaZam:t DobaPraxe:t").Persons().Order("kdaDobaZamP", "DOBAZAM");
    t.Columns({{"kdaCisPrac", "Číslo"}, {"kdoInternalName", "Jméno zaměstnance"}, {"HsCislo", "HS"}, {"VS", "VS"}, {"kdaDatVZPV", "vznik"},
        {"kdaDatKonPV", "ukončení"}, {"DobaZam", "doba zaměst"}, {"DobaPraxe", "doba praxe"}});
    for (const ReportRow& person : t)
        person.Set({{"DobaZam", LengthOfService(person.Int("kdaDobaZamP"))}, {"DobaPraxe", LengthOfService(person.Int("kdaDobaPraxe"))}});
}

const ReportProcedures kTerms{
    {"pam606", Pam606Data}, {"pam612", Pam612Data}, {"pam613", Pam613Data}, {"pam615", Pam615Data}, {"pam616", Pam616Data}};
