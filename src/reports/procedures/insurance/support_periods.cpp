// How long each sick leave may still be paid: earlier ones count into its support period.
#include "reports/procedures/insurance/insurance_reports.h"
#include <algorithm>

namespace {

// Of most people a year, into which leaves of the year before count; of those with an old-age or full disability pension a number of days
// in each calendar year
constexpr int kSupportYears = 1, kPensionersDays = 81, kPensionersDaysBefore = 84, kNewRules = 2008;
constexpr int kMonthsBetween = 6; // a longer time between two leaves ends the chain
constexpr int kShown = 182, kShownOfPensioner = 40, kWarned = 270; // those with more days
constexpr char kPensions[] = "12,13,22,23,32,33,43"; // cisNumKod

struct SickLeave {
    int employment, document;
    QDate from, to; // until the month's end, if it goes on
    bool goesOn;
};

struct CountedLeave {
    int document;
    QDate from, to;
    QDate countedFrom; // if not all of it counts
    QDate supportEnds; // of the one that goes on
    int days, daysOfYear;
};

int DaysOf(const QDate& from, const QDate& to) { return int(from.daysTo(to)) + 1; }

// The leaves of one person that count, as one of his employments shows them
class SupportPeriod {
public:
    SupportPeriod(int employment, const QDate& first, const QDate& last) // of the month
        : employment_(employment)
        , first_(first)
        , last_(last)
        , year_(last.year(), 1, 1)
    {
    }
    void SetPension(const QDate& since)
    {
        isPensioner_ = true;
        pensionFrom_ = since;
    }
    bool Take(const SickLeave& leave); // the newest first. False: it and all older ones don't count
    void Finish();
    const std::vector<CountedLeave>& Leaves() const { return leaves_; }
    int Days() const { return days_; }

private:
    bool IsTooOld(const SickLeave& leave) const;
    void Add(const SickLeave& leave);

    const int employment_;
    const QDate first_, last_, year_;
    bool isPensioner_ = false;
    QDate pensionFrom_;
    QDate yearBefore_; // only what lies behind it counts
    int days_ = 0, earlierDays_ = 0;
    std::vector<CountedLeave> leaves_;
};

bool SupportPeriod::IsTooOld(const SickLeave& leave) const
{
    if (isPensioner_ && (leave.to < year_ || (pensionFrom_.isValid() && leave.to < pensionFrom_))) return true;
    if (leaves_.empty()) return !isPensioner_ && leave.to < first_.addMonths(-kMonthsBetween);
    return leave.to < yearBefore_ || (leaves_.size() == 1 && leave.to < leaves_[0].from.addMonths(-kMonthsBetween));
}

bool SupportPeriod::Take(const SickLeave& leave)
{
    if (!leaves_.empty() && leave.from >= leaves_.back().from && leave.to <= leaves_.back().to) { // the same one, or within it
        if (leave.employment == employment_) leaves_.back().document = leave.document;
        return true;
    }
    if (IsTooOld(leave)) return false;
    if (leaves_.empty()) yearBefore_ = (leave.goesOn ? leave.from : last_.addDays(1)).addYears(-kSupportYears);
    Add(leave);
    return true;
}

void SupportPeriod::Add(const SickLeave& leave)
{
    const bool goesOn = leave.goesOn && leaves_.empty();
    CountedLeave counted{
        .document = leave.document, .from = leave.from, .to = leave.to, .countedFrom = {}, .supportEnds = {}, .days = 0, .daysOfYear = 0};
    if (yearBefore_ > leave.from) counted.countedFrom = yearBefore_;
    if (isPensioner_ && !goesOn && pensionFrom_.isValid() && pensionFrom_ > leave.from) counted.countedFrom = pensionFrom_;
    const QDate begin = counted.countedFrom.isValid() ? counted.countedFrom : leave.from;
    counted.days = DaysOf(begin, leave.to);
    if (isPensioner_) counted.daysOfYear = DaysOf(std::max(begin, year_), leave.to);
    if (goesOn)
        counted.supportEnds = isPensioner_
            ? std::max(leave.from, year_).addDays((year_.year() < kNewRules ? kPensionersDaysBefore : kPensionersDays) - 1)
            : leave.from.addYears(kSupportYears).addDays(-1);
    if (!leaves_.empty()) earlierDays_ += counted.days;
    days_ += isPensioner_ ? counted.daysOfYear : counted.days;
    leaves_.push_back(counted);
}

// What earlier leaves have used up is missing at the end.
void SupportPeriod::Finish()
{
    if (leaves_.empty()) return;
    CountedLeave& newest = leaves_.front();
    if (const QDate end = newest.supportEnds; end.isValid()) {
        newest.supportEnds = end.addDays(-earlierDays_);
        const QDate february(newest.supportEnds.year(), 2, 1);
        if (QDate::isLeapYear(end.year()) && newest.supportEnds < february.addMonths(1).addDays(-1))
            newest.supportEnds = newest.supportEnds.addDays(-1);
    }
    const QDate yearAgo = last_.addDays(1).addYears(-kSupportYears);
    if (newest.countedFrom.isValid() || newest.from >= yearAgo) return;
    newest.countedFrom = yearAgo; // it alone fills the year
    newest.days = days_ = DaysOf(yearAgo, newest.to);
    if (isPensioner_ && yearAgo > year_) newest.daysOfYear = days_;
}

std::vector<SickLeave> LeavesOf(const ReportRows& rows, bool isPensioner, const QDate& last)
{
    std::vector<SickLeave> leaves;
    for (const ReportRow& row : rows) {
        const QDate to = row["vpdNemocenDo"].ToDate(), paidFrom = row["vpdPlacenoOd"].ToDate();
        const bool isOfPaidDays = isPensioner && last.year() >= kNewRules && paidFrom.isValid();
        const SickLeave leave{row.Int("vpd_kdaId"), row.Int("vpdCisDoklad"), isOfPaidDays ? paidFrom : row["vpdNemocenOd"].ToDate(),
            to.isValid() ? std::min(to, last) : last, !to.isValid() || to > last || (to == last && row.Int("Trva") == 1)};
        if (leave.from <= leave.to) leaves.push_back(leave);
    }
    return leaves;
}

}

static void Pam759Data(TacContainer& r)
{
    r.ForPeriod();
    const QDate first = r.DateFrom.Date(), last = r.DateTo.Date();
    r.Let("Pensions", kPensions);
    const ReportRows pensions = r.Rows(R"(
            SELECT kdc_kdoId, cisNumKod, cisPopis, kdcDatumOd FROM kdcKdZmeny JOIN cisCisel ON cisId=kdc_cisId
            WHERE kdc_tcId=200 AND cisNumKod IN (#Pensions#) AND ISNULL(kdcDatumOd,#DateTo#)<=#DateTo#
              AND (kdcDatumDo IS NULL OR YEAR(kdcDatumDo)>=#PeriodTo#/100) ORDER BY kdc_kdoId, kdcDatumOd, kdcId)");
    // A leave ends with the month that was calculated last, until the next one is: whether it goes on, its benefit of the month says.
    const ReportRows leaves = r.Rows(R"(
            SELECT *, CASE WHEN EXISTS (
                SELECT * FROM vpnDavkyNP WHERE vpn_obdId=#Period# AND vpn_kdaId=vpd_kdaId AND vpnCisDokl=vpdCisDoklad AND ISNULL(vpnNemocDo,'2100-01-01')>#DateTo#) THEN 1 ELSE 0 END AS Trva
            FROM vpdPodpDoba WHERE vpdNemocenOd<=#DateTo# AND (vpdNemocenDo IS NULL OR vpdNemocenDo>DATEADD(year,-2,#DateFrom#))
              AND vpd_mdkodId/100 NOT IN (63,64) ORDER BY vpd_kdoId, CASE WHEN vpdNemocenDo<#DateTo# THEN vpdNemocenDo ELSE #DateTo# END DESC, vpdNemocenOd, vpdId)");
    ReportTable& t = r.Table("PodpurciDoba",
        "Id:i kdaId:i CisStred:t VS:t CisPrac:i Prijmeni:t Jmeno:t Titul:t JmenoSlozene:t DruhDuchodu:i Duchod:t DuchodOd:d CisDoklad:i "
        "DruhDavky:i "
        "DatumOd:d DatumDo:d DatZapocetOd:d DatKoncePodpDoby:d Pokrac:t KdNemoci:i KdCelkem:i KdDoVsechVet:i KdRok:i Upozorneni:t "
        "KlZobraz:b "
        "NazevHS:t CisNazevHS:t hsCislo:t hsNazev:t");
    for (const ReportRow& employment : r.Rows(R"(
            SELECT #Person#, kdoId, hsCislo AS CisStred, hsNazev AS NazevHS, hsCislo+' '+hsNazev AS CisNazevHS FROM acvZamestnanci
            WHERE kda_obdId=#Period# AND kdoId IN (SELECT vpd_kdoId FROM vpdPodpDoba) ORDER BY kdaCisPrac, kdaId)")) {
        const ReportRows pension = pensions.Where({{"kdc_kdoId", employment["kdoId"]}}); // the oldest one counts
        const bool isPensioner = pension.Count() > 0;
        SupportPeriod period(employment.Int("kdaId"), first, last);
        if (isPensioner) period.SetPension(pension.At(0)["kdcDatumOd"].ToDate());
        for (const SickLeave& leave : LeavesOf(leaves.Where({{"vpd_kdoId", employment["kdoId"]}}), isPensioner, last))
            if (!period.Take(leave)) break;
        period.Finish();
        if (period.Days() <= (isPensioner ? kShownOfPensioner : kShown)) continue;
        for (const CountedLeave& leave : period.Leaves()) {
            const ReportRow row = t.Add(employment);
            row.Set({{"Id", t.Count()}, {"CisDoklad", leave.document}, {"DatumOd", leave.from}, {"DatumDo", leave.to},
                {"DatZapocetOd", leave.countedFrom}, {"DatKoncePodpDoby", leave.supportEnds}, {"KdNemoci", leave.days},
                {"KdDoVsechVet", period.Days()}, {"KlZobraz", true}});
            if (leave.supportEnds.isValid()) row["Pokrac"] = "Ano";
            if (&leave == &period.Leaves().front()) row["KdCelkem"] = period.Days();
            if (isPensioner)
                row.Set({{"DruhDuchodu", pension.At(0)["cisNumKod"]}, {"Duchod", pension.At(0)["cisPopis"]},
                    {"DuchodOd", pension.At(0)["kdcDatumOd"]}, {"KdRok", leave.daysOfYear}});
            else if (leave.supportEnds.isValid() && period.Days() > kWarned)
                row["Upozorneni"] = "POZOR !!!";
        }
    }
    t.Persons().Columns({{"CisPrac", "Číslo"}, {"JmenoSlozene", "Jméno zaměstnance"}, {"CisStred", "Středisko"}, {"VS", "VS"},
        {"DatumOd", "Nemocen od"}, {"DatZapocetOd", "Zápočet od"}, {"DatumDo", "Nemocen do"}, {"KdNemoci", "Kd nemoci"},
        {"KdRok", "Kd od počátku roku"}, {"KdCelkem", "Kd celkem"}, {"Upozorneni", "Zpráva"}, {"DatKoncePodpDoby", "Konec podpůrčí doby"},
        {"Pokrac", "Pokračování"}, {"Duchod", "Důchod"}, {"DuchodOd", "Datum přiznání důchodu"}});
}

const ReportProcedures kSupportPeriods{{"pam759", Pam759Data}};
