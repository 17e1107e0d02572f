/*
 * Cuts months to given dates and holds what is planned and recorded in them. WorkCalendars and
 * Disabilities each run one query in the constructor and keep the rows in a map, so Of is a mere
 * lookup that answers with a shared empty object when the key is absent. The counting loops go day
 * by day through a DaysOfMonth and don't run at all when it is empty.
 */
#include "reports/procedures/insurance/disabled_months.h"
#include "payroll/registers/periods.h"

// Dates that miss the month give a last day before the first: period 202103 from 10 April yields
// 10 April to 31 March, which IsEmpty reports.
DaysOfMonth DaysWithin(int period, const QDate& from, const QDate& to)
{
    const QDate first = FirstDayOf(period), last = LastDayOf(period);
    return {from.isValid() ? std::max(first, from) : first, to.isValid() ? std::min(last, to) : last};
}

int WorkMonth::Holidays(const DaysOfMonth& days) const
{
    int count = 0;
    for (QDate day = days.first; day <= days.last; day = day.addDays(1)) count += On(day) == payroll::kHoliday;
    return count;
}

int WorkMonth::WorkingDays(const DaysOfMonth& days) const
{
    int count = 0;
    for (QDate day = days.first; day <= days.last; day = day.addDays(1)) count += On(day) > 0;
    return count;
}

WorkCalendars::WorkCalendars(TacContainer& r)
{
    QStringList days;
    for (int day = 1; day <= 31; ++day) days.append(QStringLiteral("pkbD%1").arg(day, 2, 10, QChar('0')));
    for (const ReportRow& row : r.Rows("SELECT pkb_pkaId, pkb_obdId, pkbPocSv, " + days.join(", ")
             + " FROM pkbPracRozvrh WHERE pkb_obdId BETWEEN #PeriodFrom# AND #PeriodTo#")) {
        WorkMonth& month = months_[{row.Int("pkb_pkaId"), row.Int("pkb_obdId")}];
        month.holidays = row.Int("pkbPocSv");
        // The hours are indexed by the day's number from 1, the column names from 0.
        for (int day = 1; day <= 31; ++day) month.hours[size_t(day)] = row.Number(days[day - 1]);
    }
}

const WorkMonth& WorkCalendars::Of(int calendar, int period) const
{
    static const WorkMonth kNothingPlanned;
    const auto found = months_.find({calendar, period});
    return found == months_.end() ? kNothingPlanned : found->second;
}

Disabilities::Disabilities(TacContainer& r)
{
    // DisabilityIn depends on this order: it starts from the first fitting record and lets a
    // severe one from the same day replace it.
    for (const ReportRow& row : r.Rows(R"(
            SELECT * FROM (
              SELECT kdc_kdoId, cisNumKod, kdcDatumOd, kdcDatumDo, CASE kdc_tcId WHEN 200 THEN 1 ELSE 0 END AS Duchod,
                CASE WHEN kdc_tcId=200 AND cisNumKod IN (12,22,32,43) THEN 1 ELSE 0 END AS Tezke
              FROM kdcKdZmeny JOIN cisCisel ON cisId=kdc_cisId
              WHERE (kdc_tcId=200 AND cisNumKod IN (11,12,21,22,31,32,41,42,43) OR kdc_tcId=220 AND cisNumKod>0)
                AND dbo.acfGetNull2Date(kdcDatumOd,0)<=#DateTo# AND dbo.acfGetNull2Date(kdcDatumDo,1)>=#DateFrom#) Z
            ORDER BY kdc_kdoId, kdcDatumOd DESC, Tezke)"))
        people_[row.Int("kdc_kdoId")].push_back(
            {row["Duchod"].ToBool(), row["Tezke"].ToBool(), row.Int("cisNumKod"), row["kdcDatumOd"].ToDate(), row["kdcDatumDo"].ToDate()});
}

const std::vector<Disability>& Disabilities::Of(int person) const
{
    static const std::vector<Disability> kNone;
    const auto found = people_.find(person);
    return found == people_.end() ? kNone : found->second;
}

QString MissingFunds::Text() const
{
    QStringList calendars;
    // The set sorts by year, then by calendar; calendar 5 missing in 2022 reads 5 (2022).
    for (const auto& [year, calendar] : missing_) calendars.append(QStringLiteral("%1 (%2)").arg(calendar).arg(year));
    return calendars.isEmpty() ? QString() : "Bez plánovaného fondu: kalendář " + calendars.join(", ");
}
