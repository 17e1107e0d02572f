#include "payroll/registers/rate_types.h"
#include "payroll/calc/wage_codes.h"

namespace {

constexpr char kNoRates[] = "00000";
constexpr char kUsualCaptions[] = "01340"; // of columns that the wage code doesn't use
constexpr const char* kRateCaptions[] = {" ", "%", "Kč", "Kč/hod", "Kč/měs", "Tarif", "Mzda", "Přepočteno", "Přepočítat", "V plné výši"};

struct RateField {
    const char* name;
    int digit;
};
constexpr int kTariffDigit = 0; // 1: the tariff's columns are used
constexpr RateField kRateFields[] = {{"SkupPraci", kTariffDigit}, {"TarifStupen", kTariffDigit}, {"TarifTrida", kTariffDigit},
    {"Procento", 1}, {"SazbaHod", 2}, {"SazbaMes", 3}, {"Parametr", 4}};
constexpr char kTablePrefix[] = "kdm"; // "x" in EmploymentRatesSQL

int DigitOf(const QString& field)
{
    const QString name = field.mid(field.startsWith(kTablePrefix) ? int(sizeof kTablePrefix) - 1 : 1);
    for (const RateField& known : kRateFields)
        if (name.compare(QLatin1StringView(known.name), Qt::CaseInsensitive) == 0) return known.digit;
    return -1;
}

}

RateType::RateType(const QString& stored)
    : digits_(stored.trimmed())
{
    const auto isDigit = [](QChar c) { return c >= '0' && c <= '9'; };
    if (digits_.size() != int(sizeof kNoRates) - 1 || !std::all_of(digits_.cbegin(), digits_.cend(), isDigit)) digits_ = kNoRates;
}

bool RateType::Uses(const QString& field) const
{
    const int digit = DigitOf(field);
    return digit < 0 || (digit == kTariffDigit ? digits_[digit] == '1' : digits_[digit] != '0');
}

QString RateType::CaptionOf(const QString& field) const
{
    const int digit = DigitOf(field);
    if (digit <= kTariffDigit) return {};
    const QChar shown = Uses(field) ? digits_[digit] : QChar(kUsualCaptions[digit]);
    return QString::fromUtf8(kRateCaptions[shown.digitValue()]);
}

QString RateCodesSQL(bool onlyValid)
{
    return QStringLiteral("SELECT C.*, Nazev+' ('+mdkodKod+')' AS NazevKod FROM (SELECT mdkodId, mdkodPlati, mdkodKod, mdkodKl_KDM, "
                          "mdkodKl_kdmTyp, CASE mdkodId WHEN %1 THEN 'tarif / měsíční mzda' ELSE mdkodNazev END AS Nazev FROM mdkodZVP "
                          "WHERE (mdkodKl_KDM > 0) AND (mdkodKl_Zobraz=1) AND (mdkodKl_Ucto=0)%2) C ORDER BY mdkodKl_KDM, Nazev")
        .arg(QString::number(payroll::codes::kBasicWage), onlyValid ? " AND mdkodPlati=1" : "");
}

QString EmploymentRatesSQL(int obdId)
{
    return QStringLiteral("SELECT * FROM (SELECT kdmId AS xID, kdm_kdaId, kdm_mdkodId AS x_mdkodID, kdmSkupPraci AS xSkupPraci, "
                          "kdmTarifStupen AS xTarifStupen, kdmTarifTrida AS xTarifTrida, kdmProcento AS xProcento, kdmSazbaHod AS "
                          "xSazbaHod, kdmSazbaMes AS xSazbaMes, kdmParametr AS xParametr, kdmDatZac, kdmDatKonec, kdmZmeKdy, kdmZmeKdo, "
                          "dbo.acfPlatnost(kdmDatZac, kdmDatKonec, %1) AS Platnost, CONVERT(BIT, CASE dbo.acfPlati4Obdobi(kdmDatZac, "
                          "kdmDatKonec, %1) WHEN 1 THEN 1 ELSE 0 END) AS Plati FROM kdMesSazby) R")
        .arg(obdId);
}
