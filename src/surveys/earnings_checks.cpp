#include "surveys/earnings_checks.h"
#include "base/texts.h"
#include "payroll/calc/rounding.h"
#include "payroll/registers/periods.h"

namespace {

constexpr int kYoungest = 15, kOldest = 85;
constexpr double kLowestAverage = 28.4;
constexpr char kFirstWithField[] = "C"; // levels of education behind it have a field

struct Row {
    const Quarter& quarter;
    const SurveyRow& cells;

    Variant operator[](const char* column) const { return cells.value(column); }
    double Number(const char* column) const { return (*this)[column].ToDouble(); }
    QString Text(const char* column) const { return (*this)[column].ToText().trimmed(); }
    QDate Left() const { return (*this)["ispvMpDatKonPv"].ToDate(); }
};

using Fails = bool (*)(const Row& row, const char* column);

constexpr Fails kEmpty = [](const Row& row, const char* column) { return row.Text(column).isEmpty(); };
constexpr Fails kMissing = [](const Row& row, const char* column) { return row[column].IsNull(); };
constexpr Fails kZero = [](const Row& row, const char* column) { return row.Number(column) == 0; };
constexpr Fails kNotAboveZero = [](const Row& row, const char* column) { return row.Number(column) <= 0; };
constexpr Fails kNegative = [](const Row& row, const char* column) { return row.Number(column) < 0; };

bool IsNeither(const Row& row, const char* column, const char* first, const char* second)
{
    const QString text = row.Text(column);
    return text != QLatin1StringView(first) && text != QLatin1StringView(second);
}

bool IsOfWrongAge(const Row& row, const char* column)
{
    const double age = row.quarter.last / 100 - row.Number(column) - 1;
    return age < kYoungest || age > kOldest;
}

bool LacksField(const Row& row, const char* column)
{
    return row.Text("ispvMpVzdelani") > QLatin1StringView(kFirstWithField) && row.Text(column).isEmpty();
}

bool LeftBeforeItsDays(const Row& row, const char*)
{
    const QDate left = row.Left();
    return left.isValid() && left.dayOfYear() < row.Number("ispvMpEvidDny");
}

double TotalHours(const Row& row)
{
    return row.Number("ispvMpHodOdprac") - row.Number("ispvMpHodPrescas") + row.Number("ispvMpHodAbsCelk");
}

bool IsOutsideFunds(const Row& row, const char*)
{
    const double total = payroll::ZaokrouhliNa(-2, TotalHours(row));
    return total < row.Number("ispvMpFondSku") || total > row.Number("ispvMpFondZak");
}

bool AreWageSupplementsMore(const Row& row, const char* column)
{
    return SumOf(row.cells, {"ispvMpKcPrOdPrav", "ispvMpKcPrOdNeprav", "ispvMpKcPriplPres", "ispvMpKcPriplOst"}) > row.Number(column);
}

struct SurveyCheck {
    const char* column;
    Fails fails;
    const char* text;
    char mark = 'Z';
};

constexpr SurveyCheck kOfEmployer[] = {
    {"ispvICO", kEmpty, "Neuvedeno IČO"},
    {"ispvMiNazev", kEmpty, "Neuveden název"},
    {"ispvMiUliceCp", kEmpty, "Neuvedena ulice a č.p."},
    {"ispvMiMisto", kEmpty, "Neuvedeno místo"},
    {"ispvMiPSC", kEmpty, "Neuvedeno PSČ"},
    {"ispvMiNuts4", kEmpty, "Chybný kód okresu"},
    {"ispvMiKcMzdyQ", kMissing, "Neuvedeny celkové hrubé mzdy"},
    {"ispvMiKcPONeQ", kMissing, "Neuvedeny Prémie a odměny"},
    {"ispvMiHodOdprQ", kMissing, "Neuvedena celková odpracovaná doba"},
    {"ispvMiHodPresQ", kMissing, "Neuvedeny celkové přesčasové hodiny"},
    {"ispvMiAbsCelkQ", kMissing, "Neuvedena celková doba absence"},
    {"ispvMiAbsPlacQ", kMissing, "Neuvedena celková doba absence s náhradou"},
    {"ispvMiKcOONQ", kMissing, "Neuvedeny OON"},
    {"ispvMiKcDPCQ", kMissing, "Neuvedeny odměny na DPČ"},
    {"ispvMiHodDPCQ", kMissing, "Neuvedena odpracovaná doba na DPČ"},
    {"ispvMiKcDPPQ", kMissing, "Neuvedeny odměny na DPP"},
    {"ispvMiHodDPPQ", kMissing, "Neuvedena odpracovaná doba na DPP"},
    {"ispvMiOdmStatQ", kMissing, "Neuvedeny odměny členů statutárních orgánu"},
    {"ispvMiOdstupQ", kMissing, "Neuvedeno odstupné a odchodné"},
    {"ispvMiPocFyzQ", kMissing, "Chybný počet zaměstnanců (fyzický)"},
    {"ispvMiPocPrepQ", kMissing, "Chybný počet zaměstnanců (přepočtený)"},
};

constexpr SurveyCheck kOfEmployee[] = {
    {"ispvMpRokNaroz", IsOfWrongAge, "Rok narození není uveden nebo je chybný (povoleno rozmezí 15 - 85 let)"},
    {"ispvMpPohlavi", [](const Row& row, const char* column) { return IsNeither(row, column, "M", "Z"); },
        "Kód pohlaví není vyplněn nebo je chybný. Uveďte \"M\" nebo \"Z\""},
    {"ispvMpStObcan", kEmpty, "Kód státního občanství není uveden nebo neodpovídá klasifikaci CZ-GEONOM"},
    {"ispvMpVzdelani", kEmpty, "Kód vzdělání není uveden nebo neodpovídá klasifikaci KKOV"},
    {"ispvMpOborVzd", LacksField, "Není uveden obor vzdělání"},
    {"ispvMpIcse", kZero, "Kód postavení v zaměstnání není uveden nebo neodpovídá klasifikaci CZ-ICSE"},
    {"ispvMpNuts4", kEmpty, "Chybný kód okresu (MistoVP)"},
    {"ispvMpKzam", kZero, "Kód zaměstnání není uveden nebo neodpovídá klasifikaci CZ-ISCO"},
    {"ispvMpVedouci", [](const Row& row, const char* column) { return IsNeither(row, column, "A", "N"); },
        "Kód \"vedoucí\" není uveden nebo je chybný. Uveďte \"A\" nebo \"N\"", 'I'},
    {"ispvMpEvidDny", [](const Row& row, const char* column) { return row.Number(column) < 1 || row.Number(column) > row.quarter.days; },
        "Počet evidenčních dnů není uveden nebo je mimo povolený rozsah"},
    {"ispvMpDatKonPv",
        [](const Row& row, const char* column) {
            const int month = DateToObdobi(row[column]);
            return month != 0 && (month < row.quarter.YearStart() || month > row.quarter.last);
        },
        "Datum posledního vyřazení zaměstnance z ES je mimo rozsah sledovaného období"},
    {"ispvMpDatKonPv", LeftBeforeItsDays,
        "Počet KD od počátku sledovaného období k datu posledního vyřazení zaměstnance z ES je menší než počet dnů v ES"},
    {"ispvMpFondZak", kNotAboveZero, "Stanovený hodinový fond je chybný"},
    {"ispvMpFondSku", kNotAboveZero, "Sjednaný hodinový fond je chybný"},
    {"ispvMpFondSku", [](const Row& row, const char* column) { return row.Number(column) > row.Number("ispvMpFondZak"); },
        "Sjednaný hodinový fond je vyšší než stanovený hodinový fond"},
    {"ispvMpDobaZam", kNegative, "Doba zaměstnání je chybná", 'I'},
    {"ispvMpHodOdprac", kNegative, "Odpracovaná doba je chybná"},
    {"ispvMpHodPrescas", kNegative, "Hod přesčasu jsou chybné"},
    {"ispvMpHodAbsCelk", kNegative, "Hod absence jsou chybné"},
    {nullptr, IsOutsideFunds, "Celkový počet hodin leží mimo rozsah sjednaného a stanoveného fondu (%s %f hod)"},
    {"ispvMpHodNemoc", kNegative, "Hod nemoci jsou chybné", 'I'},
    {"ispvMpHodOstPl", kNegative, "Hod náhrad jsou chybné", 'I'},
    {"ispvMpHodAbsCelk",
        [](const Row& row, const char* column) {
            return SumOf(row.cells, {"ispvMpHodNemoc", "ispvMpHodOstPl"}) > row.Number(column);
        },
        "Hod nemoci + náhrad převyšují celkovou dobu absence"},
    {"ispvMpHodDovol", kNegative, "Hod dovolené jsou chybné", 'I'},
    {"ispvMpHodDovol", [](const Row& row, const char* column) { return row.Number(column) > row.Number("ispvMpHodOstPl"); },
        "Hod dovolené převyšují celkové hodiny adsence s náhradou mzdy"},
    {"ispvMpKcMzda", kNegative, "Mzda je chybná"},
    {"ispvMpKcPrOdPrav", kNegative, "Premie a odměny pravidelné jsou chybné", 'I'},
    {"ispvMpKcPrOdNeprav", kNegative, "Premie a odměny nepravidelné jsou chybné", 'I'},
    {"ispvMpKcPriplPres", kNegative, "Příplatky za přesčas jsou chybné", 'I'},
    {"ispvMpKcPriplOst", kNegative, "Ostatní příplatky jsou chybné", 'I'},
    {"ispvMpKcMzda", AreWageSupplementsMore, "Součet premií, odměn a příplatků převyšuje mzdu"},
    {"ispvMpKcNahrady", kNegative, "Náhrady jsou chybné"},
    {"ispvMpKcPohotov", kNegative, "Odměna za pracovní pohotovost je chybná"},
    {"ispvMpPrumerPpu", kNegative, "Průměrný výdělek je chybný"},
    {"ispvMpPrumerPpu", [](const Row& row, const char* column) { return row.Number(column) > 0 && row.Number(column) < kLowestAverage; },
        "Průměrný výdělek je příliš nízký", 'I'},
};

QString TextOf(const SurveyCheck& check, const Row& row)
{
    if (check.column) return QString::fromUtf8(check.text);
    const double missing = row.Number("ispvMpFondSku") - TotalHours(row);
    return FillText(check.text, {missing < 0 ? QStringLiteral("přebývá") : QStringLiteral("chybí"), std::abs(missing)});
}

}

std::vector<SurveyFinding> CheckSurveyRow(const Quarter& quarter, const SurveyRow& cells)
{
    const Row row{quarter, cells};
    const bool isEmployer = row.Text("ispvTyp") == "I";
    std::vector<SurveyFinding> findings;
    for (const SurveyCheck& check : isEmployer ? std::span<const SurveyCheck>(kOfEmployer) : kOfEmployee)
        if (check.fails(row, check.column)) findings.push_back({check.mark, TextOf(check, row)});
    return findings;
}

int SumUp(const std::vector<SurveyFinding>& findings)
{
    if (findings.empty()) return 0;
    return std::ranges::any_of(findings, [](const SurveyFinding& finding) { return finding.mark == 'Z'; }) ? 2 : 1;
}
