#include "payroll/registers/hours_top_up.h"
#include "core/query_rows.h"
#include "payroll/calc/formulas.h"
#include "payroll/calc/row_sql.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"

using namespace payroll;

namespace {

constexpr int kLastKindWithFund = 3; // agreements have no hours to fill
constexpr double kNoise = 0.0001;
enum Category { kWorkers = 1, kTechnicians = 2 };

const QString kEmploymentsSQL =
    "SELECT kdaId, kda_pkaId, kdaHs_hsId, kda_saaId, kdaCisPrac, kdaDatVzPv, kdaDatKonPv, K.cisNumKod, S.cisNumKod, "
    "CASE WHEN kdaDatZmPd<=@last AND kdaZmeSkutPd>0 THEN kdaZmeSkutPd ELSE kdaPdSkut END, "
    "CASE WHEN kdaDatZmPd<=@last AND kdaZmeZakPd>0 THEN kdaZmeZakPd ELSE kdaPdZakon END FROM kdaPracPom LEFT JOIN cisCisel K ON "
    "K.cisId=kdaPPVDruh_cisId LEFT JOIN saaProfese ON saaId=kda_saaId LEFT JOIN cisCisel S ON S.cisId=saaKateg_cisId WHERE EXISTS (SELECT "
    "1 FROM mdaMesData WHERE mda_kdaId=kdaId AND "
    + codes::kOverheadWages.In("mda_mdkodId") + ") AND (@id=0 OR kdaId=@id)";

// The part of a sickness in the month, and what was worked at its ends.
struct SickRange {
    int from = 0, to = 0;
    bool hasPartialFirst = false;
    double firstSick = 0, firstWorked = 0, lastSick = 0, lastWorked = 0;
};

SickRange RangeOf(const SickDocument& sick, QDate first, QDate last)
{
    SickRange range;
    const QDate from = std::max(sick.mdnNemocenOd, first);
    const QDate to = sick.mdnNemocenDo.isValid() ? std::min(sick.mdnNemocenDo, last) : last;
    if (from > to) return range;
    range.from = from.day(), range.to = to.day();
    const auto setFirst = [&](double hours) { range.hasPartialFirst = true, range.firstSick = hours; };
    if (sick.mdnHod1den > 0 && sick.mdnNemocenOd >= first) setFirst(sick.mdnHod1den);
    const int ofMonth = first.year() % 100 * 100 + first.month();
    if (sick.mdnCisDok / 1000 == ofMonth && sick.mdnCSSZHod1Den < sick.mdnCSSZPd1Den) setFirst(sick.mdnCSSZPd1Den - sick.mdnCSSZHod1Den);
    if (sick.mdnCSSZHod1Den > 0 && sick.mdnHod1den == 0 && (!sick.mdnDatumOd.isValid() || sick.mdn_mdkodId == codes::kLongTermCare)) {
        setFirst(std::max(sick.mdnCSSZPd1Den - sick.mdnCSSZHod1Den, 0.0));
        range.firstWorked = sick.mdnCSSZHod1Den;
    }
    if (sick.mdnNemocenDo.isValid() && sick.mdnNemocenDo <= last) {
        range.lastSick = sick.mdnHodPoslDen;
        range.lastWorked = sick.mdnCSSZHodPoslDen;
    }
    return range;
}

// What is left to be worked on a day of it.
double LeftOfDay(const SickRange& range, int day, double hours)
{
    if (day == range.from && range.hasPartialFirst) {
        if (hours < range.firstSick) return hours;
        return range.firstWorked > 0 ? range.firstWorked : hours - range.firstSick;
    }
    if (day == range.to && range.lastWorked > 0) return std::min(range.lastWorked, hours);
    if (day == range.to && range.lastSick > 0) return 0;
    return kSickDay;
}

}

TdmoMorvikDopocetHodin::TdmoMorvikDopocetHodin(int kdaId)
    : first_(ShdGlob().CurrentPeriod().from)
    , last_(ShdGlob().CurrentPeriod().to)
{
    const SqlResult found =
        GetDB().Run(kEmploymentsSQL + VisibleEmploymentsCondition() + " ORDER BY kdaCisPrac", {{"last", last_}, {"id", kdaId}});
    const ResultSet& rows = found.sets.at(0);
    for (int i = 0; i < rows.Rows(); ++i) {
        const auto number = [&](int column) { return int(rows.At(i, column).ToInt()); };
        employments_.push_back({.kdaId = number(0),
            .calendar = number(1),
            .costCentre = number(2),
            .profession = number(3),
            .number = rows.At(i, 4).ToText(),
            .from = rows.At(i, 5).ToDate(),
            .to = rows.At(i, 6).ToDate(),
            .kind = number(7),
            .category = number(8),
            .dailyHours = rows.At(i, 9).ToDouble(),
            .statutoryHours = rows.At(i, 10).ToDouble()});
    }
}

std::unique_ptr<TdmoMorvikDopocetHodin> CreateMorvikDopocetHodin(int kdaId)
{
    try {
        return std::make_unique<TdmoMorvikDopocetHodin>(kdaId);
    } catch (const Error& error) {
        FwMessageDlg(error.Text(), DialogType::Error);
        return nullptr;
    }
}

// Hours made from half the data would be paid: an error leaves the employment as it is.
bool TdmoMorvikDopocetHodin::Run(const Employment& employment)
{
    try {
        TopUp(employment);
        return true;
    } catch (const Error& error) {
        leftOut_.append(employment.number + ": " + error.Text());
        return false;
    }
}

void TdmoMorvikDopocetHodin::TopUp(const Employment& employment)
{
    const bool hasEnded = employment.to.isValid() && employment.to < first_;
    if (hasEnded || employment.kind > kLastKindWithFund) return;
    const int mdkodId = employment.category == kWorkers ? codes::kOtherWork : employment.category == kTechnicians ? codes::kBasicWage : 0;
    if (mdkodId == 0) return;
    DayTable days = DaysAtWork(employment);
    TakeSickness(employment, days);
    double missing = -EnteredHours(employment, days);
    for (const double day : days) missing += HoursOfDay(day, employment.dailyHours);
    if (std::abs(missing) > kNoise) Insert(employment, mdkodId, missing);
}

const TdmoMorvikDopocetHodin::Calendar& TdmoMorvikDopocetHodin::CalendarOf(const Employment& employment)
{
    if (const auto known = calendars_.find(employment.calendar); known != calendars_.end()) return known->second;
    QueryRows month("SELECT * FROM pkbPracRozvrh WHERE pkb_pkaId=@calendar AND pkb_obdId=@period",
        {{"calendar", employment.calendar}, {"period", ShdGlob().CurrentPeriod().obdId}});
    if (!month.Next()) throw Error(QStringLiteral("pracovní kalendář nemá rozvrh na tento měsíc"));
    Calendar calendar{.hasParent = month.Int("pkbParent_pkaId") != 0};
    for (int day = 1; day <= last_.day(); ++day)
        calendar.days[size_t(day)] = month.Number(QStringLiteral("pkbD%1").arg(day, 2, 10, QLatin1Char('0')).toStdString());
    return calendars_.emplace(employment.calendar, calendar).first->second;
}

// Days of the calendar on which he was employed and not out of the register.
DayTable TdmoMorvikDopocetHodin::DaysAtWork(const Employment& employment)
{
    const Calendar& calendar = CalendarOf(employment);
    DayTable days = calendar.days;
    if (!calendar.hasParent && employment.dailyHours < employment.statutoryHours)
        for (double& day : days)
            if (day > 0) day = employment.dailyHours;

    const SqlResult found =
        GetDB().Run("SELECT kdcDatumOd, kdcDatumDo FROM kdcKdZmeny WHERE kdc_kdaId=@id AND kdc_tcId IN (170,0) AND (kdcDatumOd IS NULL OR "
                    "kdcDatumOd<=@last) AND (kdcDatumDo IS NULL OR kdcDatumDo>=@first)",
            {{"id", employment.kdaId}, {"first", first_}, {"last", last_}});
    const ResultSet& away = found.sets.at(0);
    for (int day = 1; day <= last_.day(); ++day) {
        const QDate date = first_.addDays(day - 1);
        bool isEmployed = date >= employment.from && (!employment.to.isValid() || date <= employment.to);
        for (int i = 0; i < away.Rows(); ++i) {
            const QDate from = away.At(i, 0).ToDate(), to = away.At(i, 1).ToDate();
            if ((!from.isValid() || date >= from) && (!to.isValid() || date <= to)) isEmployed = false;
        }
        if (!isEmployed) days[size_t(day)] = 0;
    }
    return days;
}

void TdmoMorvikDopocetHodin::TakeSickness(const Employment& employment, DayTable& days) const
{
    const std::vector<SqlParameter> of = {{"id", employment.kdaId}, {"last", last_}};
    const auto documents = RowsOf<SickDocument>(GetDB().Run("SELECT " + ColumnList<SickDocument>()
            + " FROM mdNemDav WHERE mdn_kdaId=@id AND mdnNemocenOd<=@last ORDER BY mdnNemocenOd, mdn_mdkodId",
        of));
    const auto worked = RowsOf<SicknessWork>(GetDB().Run(
        "SELECT " + ColumnList<SicknessWork>() + " FROM SSZPracePriND WHERE pnd_kdaId=@id AND pndTyp='P' AND pndDtPraceOd<=@last", of));
    for (const SickDocument& sick : documents) {
        if (codes::kBenefitsBesideWork.Has(sick.mdn_mdkodId)) continue;
        const SickRange range = RangeOf(sick, first_, last_);
        for (int day = range.from; day > 0 && day <= range.to; ++day) {
            const QDate date = first_.addDays(day - 1);
            const bool isWorked = std::ranges::any_of(worked, [&](const SicknessWork& work) {
                const QDate to = work.pndDtPraceDo.isValid() ? work.pndDtPraceDo : work.pndDtPraceOd;
                return work.pndCisDokl == sick.mdnCisDok && date >= work.pndDtPraceOd && date <= to;
            });
            const double hours = HoursOfDay(days[size_t(day)], employment.dailyHours);
            const bool counts = hours > 0 || (day == range.from && range.hasPartialFirst);
            if (!isWorked && counts) days[size_t(day)] = LeftOfDay(range, day, hours);
        }
    }
}

// Absences with dates count by the calendar where nobody entered their hours.
double TdmoMorvikDopocetHodin::EnteredHours(const Employment& employment, DayTable& days) const
{
    QueryRows input("SELECT mda_mdkodId, mdaOd, mdaDo, mdaHod FROM mdaMesData WHERE mda_kdaId=@id", {{"id", employment.kdaId}});
    double entered = 0;
    while (input.Next()) {
        const int code = input.Int("mda_mdkodId");
        const double hours = input.Number("mdaHod");
        if (codes::kDowntime.Has(code) || codes::kTimeWorked.Has(code)) entered += hours;
        if (codes::kOvertime.Has(code) || codes::kOvertimeInWage.Has(code)) entered -= hours;
        if (!codes::kAbsencesOfMonth.Has(code)) continue;
        const QDate from = input["mdaOd"].ToDate(), to = input["mdaDo"].ToDate();
        if (hours != 0 || !from.isValid())
            entered += hours;
        else if (const QDate end = std::min(to.isValid() ? to : from, last_); end >= first_ && from <= last_)
            entered +=
                SpoctiDnyHodinyKalendare(days, {.from = std::max(from, first_), .to = end, .dailyHours = employment.dailyHours}).hours;
    }
    return entered;
}

void TdmoMorvikDopocetHodin::Insert(const Employment& employment, int mdkodId, double hours)
{
    const auto key = [](int id) { return id == 0 ? Variant() : Variant(id); };
    GetDB().Run("INSERT INTO mdaMesData (mda_kdaId, mda_hsId, mda_saaId, mda_mdkodId, mdaHod, mdaSpocit, mdaCisDavky) VALUES (@employment, "
                "@centre, @profession, @code, @hours, @skipped, @batch)",
        {{"employment", employment.kdaId}, {"centre", key(employment.costCentre)}, {"profession", key(employment.profession)},
            {"code", mdkodId}, {"hours", hours}, {"skipped", mdkodId == codes::kOtherWork}, {"batch", BatchNumber}});
    ++inserted_;
}
