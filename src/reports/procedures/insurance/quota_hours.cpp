/*
 * Works out the hours of one employee's month that count for the quota, from a wage sheet with its
 * payslip sums, the month's leaves and the planned calendar. HoursOfMonth fills a CountedHours,
 * lets one of two helpers add the hours of the leaves by the rules of the form and period, and
 * then takes public holidays off where no holiday pay was found. The order matters: the leaves
 * also change the holiday pay and the sick holidays, and both decide whether TakeOffHolidays runs
 * and what it does.
 */
#include "reports/procedures/insurance/quota_hours.h"
#include "payroll/calc/code_list.h"
#include "payroll/calc/rounding.h"
#include "payroll/registers/periods.h"
#include <QRegularExpression>

// The first text of an entry is the key under which HoursOfMonth later reads the sum from the
// sheet, so the two must be renamed together. Mesicni sums the constant 1, which makes it a count
// of matching lines; it is tested only for being above zero.
const std::vector<ReportFigure> kCountedLines{{"Odprac", "", "vpaHod", CodeList("1100 130 131").In()},
    {"Mesicni", "", "1", "vpa_mdkodId=1317"}, {"Prescas", "", "vpaHod", CodeList("12 !1230").In()},
    {"Dovolena", "", "#Hours#", "vkdPPVDruh<3 AND " + CodeList("300").In()},
    {"Svatky", "", "#Hours#", "vkdPPVDruh<3 AND " + CodeList("302").In()},
    {"Zavreno", "", "#Hours#", "vkdPPVDruh<3 AND " + CodeList("308").In()}, {"Prostoje", "", "vpaHod", CodeList("11 !1100").In()},
    {"Prekazky", "", "#Hours#", "vkdPPVDruh<3 AND " + CodeList("30 31 !300 !302 !310").In()}};

const char kLeaveColumns[] = "vpn_kdaId, vpn_obdId, vpn_mdkodId, vpnCisDokl, vpnNemocenOd, vpnNemocenDo, vpnDatumOd, vpnNemocDo, vpnKlOCR, "
                             "vpnKdVD, vpnKdProplac, vpnPdBez, vpnHodBez, vpnHod1Den, vpnCSSZPd1Den, vpnCSSZHod1Den, vpnCSSZPDPoslDen, "
                             "vpnCSSZHodPoslDen, vpnPraceVeDnech";

namespace {

// AddMissedHours compares the whole code with it, AddSettledHours also compares without the last
// digit, so that 6910 to 6919 are taken together there.
constexpr int kCare = 6910;

// Days of the month on which somebody worked in spite of his leave: "3-5;9-9;"
std::array<bool, 32> DaysWorked(const ReportRow& leave)
{
    static const QRegularExpression kDays("^(\\d{1,2})-(\\d{1,2})$");
    // Indexed by the day of the month itself; place 0 stays unused.
    std::array<bool, 32> worked{};
    for (const QString& part : leave.Text("vpnPraceVeDnech").split(';', Qt::SkipEmptyParts)) {
        const auto found = kDays.match(part);
        const int first = found.captured(1).toInt(), last = found.captured(2).toInt();
        // A part that does not match leaves both captures empty, which toInt turns into 0, so the
        // first test catches it as well. The upper bound keeps the loop below inside the array.
        if (first < 1 || last < first || last > 31)
            throw Error(QStringLiteral("Doklad č. %1: dny práce v době nemoci \"%2\" nelze přečíst.")
                            .arg(leave.Text("vpnCisDokl"), leave.Text("vpnPraceVeDnech")));
        for (int day = first; day <= last; ++day) worked[size_t(day)] = true;
    }
    return worked;
}

// Since 2020: the hours that the employee would have worked. Public holidays within the leave are paid as such.
void AddMissedHours(const ReportRow& sheet, const ReportRow& leave, const WorkMonth& month, CountedHours& hours, double& holidayPay)
{
    const int period = sheet.Int("vkd_obdId");
    const double daily = sheet.Number("vkdPdSkut");
    QDate end = leave["vpnNemocenDo"].ToDate();
    DaysOfMonth days = DaysWithin(period, leave["vpnNemocenOd"].ToDate(), end);
    // Has to stand before the end is shortened: holidays are paid for the whole leave within the
    // month, even for days beyond the limit for care.
    if (month.holidays > 0) holidayPay += daily * month.Holidays(days);
    if (leave.Int("vpn_mdkodId") == kCare && !leave["vpnKlOCR"].ToBool()) {
        constexpr int kDays = 9, kDaysOfSingles = 16;
        // The limit runs from vpnDatumOd and includes that day, hence the -1: nine days from 1
        // March end on 9 March. A leave with vpnKlOCR set is not cut.
        end = std::min(end, leave["vpnDatumOd"].ToDate().addDays((sheet["vkdOsam"].ToBool() ? kDaysOfSingles : kDays) - 1));
    }
    if (const QDate left = sheet["vkdDatKonPV"].ToDate(); left.isValid()) end = std::min(end, left);
    days = DaysWithin(period, days.first, end);
    if (days.IsEmpty()) return;

    const std::array<bool, 32> worked = DaysWorked(leave);
    const double firstDay = leave.Number("vpnHod1Den"), firstShift = leave.Number("vpnCSSZPd1Den"),
                 lastShift = leave.Number("vpnCSSZPDPoslDen");
    // A first day with recorded hours counts with those and leaves the loop below, which would add
    // a full day. The date test keeps a leave that goes on from an earlier month from getting them
    // again. With no vpnHod1Den, a shift of 8 hours of which 3 are in vpnCSSZHod1Den gives 5.
    if ((firstDay > 0 || firstShift > 0) && leave["vpnDatumOd"].ToDate() == days.first) {
        hours.sickness += firstDay > 0 ? firstDay : firstShift - leave.Number("vpnCSSZHod1Den");
        days.first = days.first.addDays(1);
    }
    if (lastShift > 0 && leave["vpnNemocDo"].ToDate() == days.last) {
        hours.sickness += lastShift - leave.Number("vpnCSSZHodPoslDen");
        days.last = days.last.addDays(-1);
    }
    for (QDate day = days.first; day <= days.last; day = day.addDays(1)) {
        const double planned = month.On(day);
        const bool isWorked = worked[size_t(day.day())];
        // Whoever has a shorter day than vkdPdZakon gets his own daily hours, others what the
        // calendar plans. With 6 against 8, a planned shift of 12 adds 6; with 8 against 8 it adds
        // 12.
        if (planned > 0 && !isWorked) hours.sickness += daily < sheet.Number("vkdPdZakon") ? daily : planned;
        // Takes back what was added above for this holiday, because he worked on it.
        if (planned == payroll::kHoliday && isWorked) holidayPay -= daily;
    }
}

// Until 2019: the hours that were settled with the benefit. Answers how many of them are public holidays.
double AddSettledHours(const ReportRow& sheet, const ReportRow& leave, const WorkMonth& month, CountedHours& hours)
{
    constexpr int kFormerCare = 61, kLastFormer = 68;
    const int code = leave.Int("vpn_mdkodId"), group = code / 100, period = sheet.Int("vkd_obdId");
    const double daily = sheet.Number("vkdPdSkut"), settled = leave.Number("vpnHodBez");
    const QDate begin = leave["vpnNemocenOd"].ToDate();
    // Two kinds of leave end by a count of days, not by their date. A count of 0 puts the end one
    // day before the beginning.
    const QDate end = group == kFormerCare ? begin.addDays(leave.Int("vpnKdVD") - 1)
        : code == kCare                    ? begin.addDays(leave.Int("vpnKdProplac") - 1)
                                           : leave["vpnNemocenDo"].ToDate();
    const DaysOfMonth days = DaysWithin(period, begin, end);
    if (days.IsEmpty()) return 0;
    // The order of these cases decides: settled hours go before the count of working days, so a
    // care leave is counted from the calendar only when vpnHodBez is not above zero.
    if (group == kFormerCare)
        hours.sickness += period < 200501 ? 0 : month.WorkingDays(days) * daily;
    else if (group > kLastFormer && settled > 0)
        hours.sickness += settled;
    else if (code / 10 == kCare / 10)
        hours.sickness += month.WorkingDays(days) * daily;
    else
        hours.sickness += leave.Number("vpnHod1Den") + leave.Number("vpnPdBez") * daily;
    // The hours added above may include these holidays; the caller gathers the answers and takes
    // them off the sickness after the last leave.
    return month.holidays > 0 ? month.Holidays(days) * daily : 0;
}

// Whoever has a monthly wage is paid for public holidays with it: they come off what he worked.
void TakeOffHolidays(const ReportRow& sheet, const WorkMonth& month, bool isFormer, double sickHolidays, CountedHours& hours)
{
    const int period = sheet.Int("vkd_obdId");
    const double daily = sheet.Number("vkdPdSkut");
    // The former forms look at a start or end within the month only from 2011 on.
    const bool knowsPartMonths = !isFormer || period >= 201101;
    if (knowsPartMonths && (DateToObdobi(sheet["vkdDatVZPV"]) == period || DateToObdobi(sheet["vkdDatKonPV"]) == period)) {
        // Only holidays between the start and the end of the employment count here. They are added
        // to what a closed month may have put there already, and the whole sum comes off the
        // worked hours, down to zero at the lowest.
        hours.holidays += daily * month.Holidays(DaysWithin(period, sheet["vkdDatVZPV"].ToDate(), sheet["vkdDatKonPV"].ToDate()));
        if (hours.holidays > 0) hours.worked = std::max(0., hours.worked - hours.holidays);
        return;
    }
    // Sick holidays were already taken off the sickness in HoursOfMonth. They stay 0 when
    // AddMissedHours handled the leaves.
    if (sickHolidays != 0) return;
    // Unlike the branch above, this replaces an earlier value. Two holidays at 8 hours make 16, so
    // 150 worked hours become 134 below.
    hours.holidays = knowsPartMonths && sheet.Int("vkdOdPd") < month.holidays ? 0 : month.holidays * daily;
    if (hours.worked >= hours.holidays)
        hours.worked -= hours.holidays;
    else if (isFormer && period < 200501 && hours.sickness >= hours.holidays)
        hours.sickness -= hours.holidays;
    else {
        // Fewer worked hours than holidays: nothing goes below zero, while hours.holidays keeps
        // its full value.
        hours.worked = 0;
        if (isFormer) hours.sickness = 0;
    }
}

}

std::optional<CountedHours> HoursOfMonth(const ReportRow& sheet, const ReportRows& leaves, const WorkMonth& month, bool isFormer)
{
    const int period = sheet.Int("vkd_obdId");
    CountedHours hours{.worked = sheet.Number("Odprac"),
        .overtime = sheet.Number("Prescas"),
        .vacation = sheet.Number("Dovolena"),
        .obstacles = sheet.Number("Prostoje") + sheet.Number("Prekazky")};
    // Overtime leaves the worked hours and is cleared in one step, so these old months report
    // none.
    if (isFormer && period < 200501) hours.worked -= std::exchange(hours.overtime, 0);
    // Starts with the payslip's holiday pay; AddMissedHours raises or lowers it for holidays
    // within leaves.
    double holidayPay = sheet.Number("Svatky"), sickHolidays = 0;
    for (const ReportRow& leave : leaves) {
        // The kind belongs to the sheet and not to the leave, so this stops at the first leave or
        // not at all.
        if (sheet.Int("vkdPPVDruh") > 2) break; // an agreement: only its work counts
        if (isFormer || period < 202001)
            sickHolidays += AddSettledHours(sheet, leave, month, hours);
        else
            AddMissedHours(sheet, leave, month, hours, holidayPay);
    }
    hours.sickness -= sickHolidays;

    const double closed = isFormer ? 0 : sheet.Number("Zavreno"); // all month: its holidays are no obstacle
    // Holds only if the closed hours fill the whole month's plan. With 168 of 168 hours, one
    // holiday and 8 hours a day, 8 hours move from the obstacles to the holidays.
    if (closed > 0 && closed == sheet.Number("vkdNormoHodSkut") && month.holidays > 0) {
        hours.holidays = std::min(month.holidays * sheet.Number("vkdPdSkut"), closed);
        hours.obstacles -= hours.holidays;
    }
    // Tested before holidays come off, so a month that they reduce to zero still gives a result.
    // Overtime is not in Total() and cannot save a month alone.
    if (hours.Total() <= 0) return {};
    // Rounded first, so that a tiny remainder from adding and subtracting doubles does not pass
    // for holiday pay.
    if (sheet.Int("Mesicni") > 0 && month.holidays > 0 && payroll::ZaokrouhliNa(-2, holidayPay) == 0)
        TakeOffHolidays(sheet, month, isFormer, sickHolidays, hours);
    return hours;
}
