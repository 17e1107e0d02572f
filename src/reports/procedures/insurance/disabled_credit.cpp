// The tax credit for employing disabled people: the hours planned for them, without their absences, as parts of a year's working time.
#include "payroll/calc/code_list.h"
#include "payroll/calc/rounding.h"
#include "reports/procedures/insurance/disabled_months.h"
#include "reports/procedures/insurance/insurance_reports.h"
#include <numeric>
#include <optional>

namespace {

using payroll::ZaokrouhliNa;

// The newest record decides; others of the same kind may last longer.
std::optional<Disability> DisabilityIn(const DaysOfMonth& days, const std::vector<Disability>& records)
{
    // Relies on the order Disabilities::Of gives: newest first, and the severe one last among
    // those from the same day. The first record that touches the days is therefore the one to
    // start from.
    std::optional<Disability> found;
    for (const Disability& record : records) {
        if (!record.IsIn(days)) continue;
        // A severe record from the same day replaces a lighter one. Otherwise an older one of
        // equal severity can only push the end out: a record for 1 to 31 March, followed by an
        // open one from January, gives 1 March with an open end.
        if (!found || (record.from == found->from && record.isSevere && !found->isSevere))
            found = record;
        else if (record.isSevere == found->isSevere && found->to.isValid() && (!record.to.isValid() || record.to > found->to))
            found->to = record.to;
    }
    return found;
}

// The hours that somebody was to work, day by day. What is taken is gone: no day counts twice.
class PlannedHours {
public:
    PlannedHours(const ReportRow& sheet, const WorkMonth& month, const DaysOfMonth& days)
        : period_(sheet.Int("vkd_obdId"))
    {
        // Below vkdPdZakon, each day the calendar plans counts vkdPdSkut instead of the calendar's
        // hours: with 8 planned and 4 against 8 here, the day counts 4.
        const double daily = sheet.Number("vkdPdSkut");
        const bool isFullTime = daily >= sheet.Number("vkdPdZakon");
        for (QDate day = days.first; day <= days.last; day = day.addDays(1))
            if (const double planned = month.On(day); planned > 0) hours_[size_t(day.day())] = isFullTime ? planned : daily;
    }
    double All() const { return std::accumulate(hours_.begin(), hours_.end(), 0.); }
    // Zeroes each day as it is counted, so an overlapping absence adds nothing for it later.
    // DaysWithin cuts the dates to this month, which also keeps the index within the array.
    double Take(const QDate& from, const QDate& to)
    {
        double taken = 0;
        const DaysOfMonth days = DaysWithin(period_, from, to);
        for (QDate day = days.first; day <= days.last; day = day.addDays(1)) taken += std::exchange(hours_[size_t(day.day())], 0);
        return taken;
    }

private:
    int period_;
    std::array<double, 32> hours_{};
};

struct Absences {
    double outside = 0, unexcused = 0, unpaid = 0; // outside: he isn't counted among the employees then
};

// Takes the plan by value, so the caller's hours stay whole. The lines come sorted by code, and
// the first to cover a day gets its hours.
Absences AbsencesIn(const ReportRow& sheet, const ReportRows& lines, PlannedHours planned)
{
    Absences absences;
    for (const ReportRow& line : lines) {
        const int code = line.Int("vpa_mdkodId");
        const QDate from = line["vpaOd"].ToDate(), to = line["vpaDo"].ToDate();
        // These count by their dates alone, whatever hours the line carries; an open date reaches
        // to the month's edge.
        if (CodeList("91").Has(code)) {
            absences.outside += planned.Take(from, to);
            continue;
        }
        double hours = line.Number("vpaHod");
        // Months before 2021 add the planned hours of the dates to the line's own or, without a
        // start date, days times daily hours: 2 days at 8 add 16. Later months use the line's
        // hours alone.
        if (sheet.Int("vkd_obdId") < 202101)
            hours += from.isValid() ? planned.Take(from, to) : line.Number("vpaDny") * sheet.Number("vkdPdSkut");
        (CodeList("321").Has(code) ? absences.unexcused : absences.unpaid) += hours;
    }
    return absences;
}

// The same fields are named here, in the declaration string and in the column list, so a new one
// has to go into all three. The string opens with a space because it is appended to other names.
constexpr const char* kHours[] = {"HodNormoSkut", "HodMimoES", "HodNeoml", "HodNeplac", "HodNDnepl", "HodUprZP", "HodUprTZP"};
constexpr char kHourFields865[] = " HodNormoSkut HodMimoES HodNeoml HodNeplac HodNDnepl HodUprZP HodUprTZP";
const std::vector<TRepColumnsRec> kHourColumns{{"HodNormoSkut", "Hod.plánované"}, {"HodMimoES", "Hod.mimo ES"}, {"HodNeoml", "Hod.neomluv"},
    {"HodNeplac", "Hod.neplac"}, {"HodNDnepl", "Hod.nemocNepl"}, {"HodUprZP", "ZP hod.upravené"}, {"HodUprTZP", "TZP hod.upravené"}};

// The three passes need this order: hours are summed by year and yearly fund, the full sums are
// divided by the fund, and the year's headcounts are then priced.
void FillCredit(const ReportRows& employees, ReportTable& bases, ReportTable& summary)
{
    for (const ReportRow& employee : employees) {
        const ReportRow base = bases.Row({{"Rok", employee["Rok"]}, {"RokFond", employee["RokFond"]}});
        for (const char* const field : kHours) base.Add(field, employee.Number(field));
    }
    for (const ReportRow& base : bases) {
        const ReportRow year = summary.Row({{"Rok", base["Rok"]}});
        for (const auto& [count, hours] : {std::pair("PocetZP", "HodUprZP"), {"PocetTZP", "HodUprTZP"}}) {
            // Rounded for each fund before it joins the year's sum, so merging funds first could
            // change the credit. 1500 hours of a 2000-hour fund make 0.75; without a fund nothing
            // is divided.
            if (const double fund = base.Number("RokFond"); fund > 0) base[count] = ZaokrouhliNa(-2, base.Number(hours) / fund);
            year.Add(count, base.Number(count));
        }
    }
    for (const ReportRow& year : summary) {
        // A headcount of 0.75 gives 13500 at kCredit and 45000 at kCreditForSevere. Each is
        // rounded on its own before they are added.
        const double credit = ZaokrouhliNa(0, year.Number("PocetZP") * kCredit),
                     creditForSevere = ZaokrouhliNa(0, year.Number("PocetTZP") * kCreditForSevere);
        year.Set({{"DanOdpZP", kCredit}, {"DanOdpTZP", kCreditForSevere}, {"DanSlevaZP", credit}, {"DanSlevaTZP", creditForSevere},
            {"DanSlevaCelkem", credit + creditForSevere}});
    }
}

}

// Goes through the wage sheets month by month, adding hours to the rows of t, and lets FillCredit
// derive the other two tables once t is complete.
static void Pam865Data(TacContainer& r)
{
    r.ForPeriod();
    if (r.Months() > 12) return r.NoData("Zadáno více než 12 měsíců, neprovedeno. Zadejte \"Období\" znovu !!!");
    // Has to precede the queries that use #Disabled#. It admits people with a record from any
    // time; DisabilityIn decides for each month.
    r.Let("Disabled", "SELECT kdc_kdoId FROM kdcKdZmeny WHERE kdc_tcId IN (200,220)");
    const ReportRows people = r.Rows(R"(
            SELECT #Person#, kdaDatVZPV AS VznikPP, kdaDatKonPV AS UkonceniPP FROM acvZamestnanci WHERE kda_obdId=#PeriodTo# AND kda_kdoId IN (#Disabled#))");
    const ReportRows lines = r.Rows("SELECT vpa_kdaId, vpa_obdId, vpa_mdkodId, vpaHod, vpaDny, vpaOd, vpaDo FROM vpaVyplPaska"
                                    " WHERE vpa_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vpa_kdoId IN (#Disabled#) AND "
        + CodeList("32 91").In() + " ORDER BY vpa_kdaId, vpa_obdId, vpa_mdkodId");
    const WorkCalendars calendars(r);
    const Disabilities disabilities(r);
    MissingFunds missingFunds;
    const bool isPreview = r.Destination == "Preview";
    ReportTable& bases = r.Table(isPreview ? "" : "Podklady", QString("Rok:i RokFond PocetZP PocetTZP") + kHourFields865);
    ReportTable& summary =
        r.Table(isPreview ? "" : "Souhrn", "Rok:i PocetZP PocetTZP DanOdpZP DanOdpTZP DanSlevaZP DanSlevaTZP DanSlevaCelkem");
    ReportTable& t = r.Table("SeznamZPS",
        QString("kdaId:i CisPrac:i JmenoSlozene:t VznikPP:d UkonceniPP:d ZPS:i ZPStext:t ZPSOd:d ZPSDo:d pkaId:i PracDoba PdZakon PdSkut "
                "RokFond Rok:i Mes:i")
            + kHourFields865);
    // The LEFT JOIN keeps sheets without a planned fund, with RokFond 0, so that they can be
    // reported. Period 202103 divided by 100 finds the fund of 2021.
    for (const ReportRow& sheet : r.Rows(R"(
            SELECT vkd_kdoId, vkd_kdaId, vkd_obdId, vkdDatVZPV, vkdDatKonPV, vkdPdSkut, vkdPdZakon, vkdTPK, vkdTPK_pkaId,
              ISNULL(pkfQ1FondPd,0)+ISNULL(pkfQ2FondPd,0)+ISNULL(pkfQ3FondPd,0)+ISNULL(pkfQ4FondPd,0) AS RokFond
            FROM vkdMzdList LEFT JOIN pkfPlanFond ON pkf_pkaId=vkdTPK_pkaId AND pkf_rokId=vkd_obdId/100
            WHERE vkd_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vkdPPVDruh=1 AND vkd_kdoId IN (#Disabled#) ORDER BY vkd_kdaId, vkd_obdId)")) {
        const int period = sheet.Int("vkd_obdId"), year = period / 100;
        const DaysOfMonth employed = DaysWithin(period, sheet["vkdDatVZPV"].ToDate(), sheet["vkdDatKonPV"].ToDate());
        const auto disability = DisabilityIn(employed, disabilities.Of(sheet.Int("vkd_kdoId")));
        if (employed.IsEmpty() || !disability) continue;
        // Only days both employed and disabled count: employed from 1 March and disabled from 10
        // March leaves 10 to 31 March.
        const QDate from = std::max(employed.first, disability->from),
                    to = disability->to.isValid() ? std::min(employed.last, disability->to) : employed.last;
        const PlannedHours planned(sheet, calendars.Of(sheet.Int("vkdTPK_pkaId"), period), {from, to});
        const double all = planned.All();
        // An unknown calendar ends here too, since it plans no hours.
        if (all <= 0) continue;
        const Absences absences = AbsencesIn(sheet, lines.Where({{"vpa_kdaId", sheet["vkd_kdaId"]}, {"vpa_obdId", period}}), planned);
        // The month is still entered below, but FillCredit won't divide its hours.
        if (sheet.Number("RokFond") <= 0) missingFunds.Add(sheet.Int("vkdTPK"), year);

        // The count must be read before Row, which may add a row; a higher count afterwards marks
        // a new one. A change from ZP to TZP within a year opens a second row.
        const int status = disability->isSevere ? 2 : 1, before = t.Count();
        const ReportRow row = t.Row({{"kdaId", sheet["vkd_kdaId"]}, {"Rok", year}, {"RokFond", sheet["RokFond"]}, {"ZPS", status}});
        if (const ReportRows person = people.Where({{"kdaId", sheet["vkd_kdaId"]}}); t.Count() > before && person.Count() > 0) {
            for (const char* const field : {"CisPrac", "JmenoSlozene", "VznikPP"}) row[field] = person.At(0)[field];
            // An end in a later year is left off: a 2022 row doesn't show one from 2023.
            if (const QDate end = person.At(0)["UkonceniPP"].ToDate(); end.isValid() && end.year() <= year) row["UkonceniPP"] = end;
        }
        // Sheets come in order of months, so this keeps the first month's start, while ZPSDo is
        // overwritten up to the last.
        if (t.Count() > before) row["ZPSOd"] = disability->from;
        row.Set({{"ZPStext", status == 1 ? "ZP" : "TZP"}, {"ZPSDo", disability->to}, {"pkaId", sheet["vkdTPK_pkaId"]},
            {"PdZakon", sheet["vkdPdZakon"]}, {"PdSkut", sheet["vkdPdSkut"]}});
        // 160 planned hours less 16 outside, 8 unexcused and 16 unpaid add 120 to the one adjusted
        // field that fits the status.
        for (const auto& [field, hours] : {std::pair("HodNormoSkut", all), {"HodMimoES", absences.outside},
                 {"HodNeoml", absences.unexcused}, {"HodNeplac", absences.unpaid}, {"HodNDnepl", 0.},
                 {status == 1 ? "HodUprZP" : "HodUprTZP", all - absences.outside - absences.unexcused - absences.unpaid}})
            row.Add(field, hours);
    }
    FillCredit(t, bases, summary);
    r.ParamS_1 = missingFunds.Text();
    summary.Title("Sleva na dani")
        .Columns({{"Rok", "Rok"}, {"PocetZP", "Počet ZP"}, {"PocetTZP", "Počet TZP"}, {"DanSlevaZP", "Sleva ZP"},
            {"DanSlevaTZP", "Sleva TZP"}, {"DanSlevaCelkem", "Sleva celkem"}});
    bases.Title("Podklady")
        .Columns({{"Rok", "Rok"}, {"RokFond", "Roční fond"}})
        .Columns(kHourColumns)
        .Columns({{"PocetZP", "Počet ZP"}, {"PocetTZP", "Počet TZP"}});
    t.Persons()
        .Order("Rok;RokFond;JmenoSlozene")
        .Title("Zaměstnanci")
        .Columns({{"CisPrac", "Číslo"}, {"JmenoSlozene", "Jméno"}, {"VznikPP", "Dat.vzniku PP"}, {"UkonceniPP", "Dat.skončení PP"},
            {"ZPSOd", "ZP od"}, {"ZPSDo", "ZP do"}, {"ZPStext", "Status"}, {"Rok", "Rok"}, {"RokFond", "Roční fond"}})
        .Columns(kHourColumns);
}

const ReportProcedures kDisabledCredit{{"pam865", Pam865Data}};
