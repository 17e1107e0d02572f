/*
 * Reads from wage sheets how long an employee was insured and what he earned on average, and tells
 * whether a document made earlier lacks the last month. FindLackOfLastMonth uses both readers, and
 * compares what they find with what the document told.
 */
#include "efiling/unemployment.h"
#include "core/query_rows.h"
#include "payroll/registers/periods.h"

std::vector<InsuredTime> ReadInsuredTimes(const Variant& employment, QDate end)
{
    constexpr int kMonths = 24;
    std::vector<InsuredTime> times;
    // The day is added so that a month's end gives whole months: 30 June 2024 becomes 1 July, less
    // 24 months is July 2022, and July 2022 to June 2024 are 24 periods.
    QueryRows months("SELECT obdDatZac, obdDatKon, ISNULL(kdaDatVznikPoj, kdaDatVZPV) AS Od FROM vkdMzdList INNER JOIN cisObdobi ON "
                     "obdId=vkd_obdId INNER JOIN kdaPracPom ON kdaId=vkd_kdaId WHERE vkd_kdaId=@id AND vkdKdDZ>0 AND vkd_obdId BETWEEN "
                     "@first AND @last ORDER BY vkd_obdId",
        {{"id", employment}, {"first", DateToObdobi(end.addDays(1).addMonths(-kMonths))}, {"last", DateToObdobi(end)}});
    while (months.Next()) {
        const QDate begin = months["Od"].ToDate(), first = months["obdDatZac"].ToDate();
        // Insurance that began on 10 March makes the month 10 to 31 March. April then starts the
        // day after, so both become 10 March to 30 April. This relies on the order by period.
        const InsuredTime month{begin.isValid() ? std::max(begin, first) : first, std::min(end, months["obdDatKon"].ToDate())};
        if (!times.empty() && times.back().to.addDays(1) == month.from)
            times.back().to = month.to;
        else
            times.push_back(month);
    }
    return times;
}

Variant ReadNetEarnings(const Variant& employment, QDate end)
{
    return GetDB().Value("SELECT TOP 1 vkdPrumMesC FROM vkdMzdList WHERE vkd_kdaId=@id AND vkd_obdId=@month AND vkdPrumMesC>0",
        {{"id", employment}, {"month", DateToObdobi(end)}});
}

QString FindLackOfLastMonth(
    const Variant& employment, const Variant& end, const Variant& earnings, const std::function<Variant(int place)>& toldTill)
{
    // Wage sheets say nothing of an end that the employment doesn't have.
    if (end.IsNull() || !GetDB().Exists("kdaPracPom WHERE kdaId=@id AND kdaDatKonPV=@end", {{"id", employment}, {"end", end}})) return {};
    const QDate lastDay = end.ToDate();
    const bool isCalculated =
        GetDB().Exists("vkdMzdList WHERE vkd_kdaId=@id AND vkd_obdId=@month", {{"id", employment}, {"month", DateToObdobi(lastDay)}});
    // Missing earnings are no lack when the month is calculated and has none either.
    const bool hasEarnings = !earnings.IsNull() || (isCalculated && ReadNetEarnings(employment, lastDay).IsNull());
    QDate insuredTill = lastDay, told;
    if (isCalculated) {
        const std::vector<InsuredTime> times = ReadInsuredTimes(employment, lastDay);
        // Only the first kToldTimes times can be told, so the end of the last that fits is
        // expected. Without times the date is invalid, which is less than any valid one, so
        // nothing is missing.
        insuredTill = times.empty() ? QDate() : times[std::min(times.size(), size_t(kToldTimes)) - 1].to;
    }
    // Places without an end are skipped and the latest end counts, whatever the order.
    for (int place = 1; place <= kToldTimes; ++place)
        if (const Variant till = toldTill(place); !till.IsNull()) told = std::max(told, till.ToDate());
    if (hasEarnings && told >= insuredTill) return {};
    return QStringLiteral("Sestaveno před výpočtem mzdy za poslední měsíc: doba pojištění a průměrný výdělek pro podporu v nezaměstnanosti "
                          "nejsou úplné");
}
