#include "payroll/registers/wage_code_inputs.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/shared_data.h"

namespace {

constexpr const char* kHoursCaptions[] = {"Hodiny", "%", "Sazba", "Počet"};

constexpr const char* kDecidedFields[] = {
    "mdaOd", "mdaDo", "mdaDny", "mdaHod", "mdaPenRuc", "mdaZaloha", "mda_saaId", "mdaZakazka", "mdaStala", "mdaSpocit"};

}

bool WageCodeInputs::TakesFlags() const { return IsKnown() && code != payroll::codes::kClockedHours; }

bool WageCodeInputs::Takes(const QString& field) const
{
    const auto is = [&](const char* known) { return field.compare(QLatin1StringView(known), Qt::CaseInsensitive) == 0; };
    if (is("mdaOd") || is("mdaDo")) return period;
    if (is("mdaDny")) return days;
    if (is("mdaHod")) return hours;
    if (is("mdaPenRuc")) return amountKind > 0;
    if (is("mdaZaloha")) return paidInCash;
    if (is("mda_saaId")) return byProfession;
    if (is("mdaZakazka")) return byOrder;
    if (is("mdaStala") || is("mdaSpocit")) return TakesFlags();
    return true;
}

QString WageCodeInputs::HoursCaption() const
{
    const bool isKnownKind = hoursKind >= 0 && hoursKind < int(std::size(kHoursCaptions));
    return QString::fromUtf8(kHoursCaptions[isKnownKind ? hoursKind : 0]);
}

QString WageCodeInputs::WhyNotHours(const Variant& hours) const
{
    constexpr int kLongestMonth = 31 * 24, kLongestYear = 366 * 24;
    const bool isEarlier = payroll::codes::kEarlierWork.Has(code); // one row may put several months right
    if (hoursKind != 0 || std::abs(hours.ToDouble()) <= (isEarlier ? kLongestYear : kLongestMonth)) return {};
    return QStringLiteral("Hodin je víc, než má %1. Částka patří do sloupce \"Kč\".").arg(isEarlier ? "rok" : "měsíc");
}

WageCodeInputs InputsOfWageCode(int mdkodId)
{
    DataSet& codes = ShdGlob().Lists().Get("wageCodes").GetDataSet();
    const auto flag = [&](const char* column) { return codes.LookupValue("mdkodId", {mdkodId}, QString::fromLatin1(column)); };
    if (flag("mdkodId").IsNull()) return {};
    return {.code = mdkodId,
        .valid = flag("mdkodPlati").ToBool(),
        .period = flag("mdkodKl_oddo").ToBool(),
        .days = flag("mdkodKl_dny").ToBool(),
        .hours = flag("mdkodKl_hod").ToBool(),
        .hoursKind = int(flag("mdkodKl_hodN").ToInt()),
        .amountKind = int(flag("mdkodKl_pen").ToInt()),
        .paidInCash = flag("mdkodKl_vyp").ToBool(),
        .byProfession = flag("mdkodKl_profese").ToBool(),
        .byOrder = flag("mdkodKl_zakazka").ToBool()};
}

QString EnteredWageCodesSQL(const QString& condition)
{
    return QStringLiteral("SELECT * FROM (SELECT mdkodId, mdkodKod, mdkodNazev, mdkodKod+' '+mdkodNazev AS KodNazev, mdkodTyp, mdkodPlati, "
                          "CONVERT(BIT, CASE WHEN mdkodPlati=1 AND dbo.acfPlati4Obdobi(mdkodPlatnostOd, mdkodPlatnostDo, %1)=1 THEN 1 "
                          "ELSE 0 END) AS Plati FROM mdkodZVP WHERE mdkodKl_Zobraz=1 AND mdkodKl_Ucto=0) K WHERE ")
               .arg(ShdGlob().CurrentPeriod().obdId)
        + condition + " ORDER BY mdkodId";
}

QStringList UntakenInputs(const WageCodeInputs& inputs)
{
    QStringList fields;
    for (const char* field : kDecidedFields)
        if (!inputs.Takes(field)) fields.append(field);
    return fields;
}

void ClearUntakenInputs(DataSet& row, const WageCodeInputs& inputs)
{
    for (const QString& field : UntakenInputs(inputs))
        if (!row.Value(field).IsNull()) row.SetValue(field, Variant());
}
