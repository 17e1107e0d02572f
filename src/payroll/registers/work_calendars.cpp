/*
 * Works on calendars (pkaPracKal) and their months (pkbPracRozvrh), where each day is a number:
 * hours above zero, zero for a day off, below zero for a public holiday. BuildCalendar hands a
 * repeating sequence to CalendarBuilder, which writes month after month, each in its own
 * transaction, and counts the days before it posts. The stored counts and the quarterly funds both
 * rest on SumCalendarMonth, so they agree on what a working day is. The checks before posting put
 * their reason into Refusal and move the focus to the field concerned.
 */
#include "payroll/registers/work_calendars.h"
#include "base/formats.h"
#include "core/ds.h"
#include "core/query_rows.h"
#include "payroll/registers/shared_data.h"
#include <cmath>

namespace {

constexpr int kDaysOfWeek = 7, kQuarterMonths = 3;
// Begins with FROM so that it can follow a SELECT COUNT(*) as well as an UPDATE with its SET;
// whoever uses it has to bind @id and @closed.
const QString kOpenMonths = QStringLiteral(" FROM pkbPracRozvrh WHERE pkb_pkaId=@id AND pkb_obdId>@closed");
const QString kMissingShift = QStringLiteral("Není uvedena délka 1. směny!");
constexpr double kLongestDay = 24, kDayStep = 0.25;

// Columns that a month takes over from its calendar; their names differ in the first three letters.
constexpr const char* kMonthlySettings[] = {
    "Smena1", "Smena2", "Smena3", "Smena4", "Hod_po", "Hod_ut", "Hod_st", "Hod_ct", "Hod_pa", "Hod_so", "Hod_ne", "Parent_pkaId"};

// The id gets in through the macro #ID#, so the sql has to contain it under that name. The rows
// come back already open.
std::unique_ptr<IfwDEO> OpenRows(const QString& sql, int pkaId, bool editable = false)
{
    auto rows = GetDB().CreateDS(sql, editable);
    rows->SetMacro("ID", QString::number(pkaId));
    rows->Open();
    return rows;
}

// One run over the months of a build. It holds only a reference to the CalendarBuild, which
// therefore has to outlive it.
class CalendarBuilder {
public:
    explicit CalendarBuilder(const CalendarBuild& build)
        : build_(build)
        , calendar_(OpenRows("SELECT * FROM pkaPracKal WHERE pkaId=#ID#", build.pkaId))
        , months_(OpenRows("SELECT * FROM pkbPracRozvrh WHERE pkb_pkaId=#ID#", build.pkaId, true))
        , calculated_(int(GetDB().GetInt("SELECT obdId FROM cisObdobi WHERE obdAktualni=1 AND obdStav=1")))
    {
    }

    int Run()
    {
        int last = 0;
        // The first pass may begin in the middle of a month, later ones begin on the 1st: 15
        // January is followed by 1 February. Without the step back to the 1st, every later month
        // would lose its first days.
        for (QDate day = build_.from; day <= build_.to; day = QDate(day.year(), day.month(), 1).addMonths(1)) {
            const int obdId = day.year() * 100 + day.month();
            const bool exists = months_->Locate("pkb_obdId", {obdId});
            const DialogResult answer = exists ? AskReplace(day, obdId) : DialogResult::Yes;
            if (answer == DialogResult::Abort) break;
            // No leaves out just this month. Abort has ended the loop above, with `last` still
            // naming the latest month written.
            if (answer != DialogResult::Yes) continue;
            if (!GetDB().RunInTransaction([&] { return WriteMonth(day, obdId, exists); })) break;
            last = obdId;
        }
        return last;
    }

private:
    // Yes, No or Abort
    DialogResult AskReplace(QDate day, int obdId)
    {
        // YesToAll silences this question for the rest of the run, but not the one below about the
        // calculated month.
        if (!replacesAll_) {
            const DialogResult answer =
                FwMessageDlgOpt(QStringLiteral("Kalendář na období %1/%2 je již založen ! Přepsat?").arg(day.year()).arg(day.month()),
                    DialogType::Confirmation, mbYes | mbNo | mbAbort | mbYesToAll, -1, kFocusNo);
            replacesAll_ = answer == DialogResult::YesToAll;
            if (answer == DialogResult::No) return answer;
            if (answer != DialogResult::Yes && !replacesAll_) return DialogResult::Abort; // also a closed dialog
        }
        if (obdId != calculated_) return DialogResult::Yes;
        return ConfirmRisk(QStringLiteral("Za %1. měsíc už byl proveden výpočet doplatku ! Založit?").arg(day.month())) ? DialogResult::Yes
                                                                                                                        : DialogResult::No;
    }

    // Writes the days from `from` to the end of the month or of the build, whichever comes first.
    // In a month that exists, days outside that stretch keep their values, while the settings are
    // taken over from the calendar in either case.
    bool WriteMonth(QDate from, int obdId, bool exists)
    {
        if (!exists && !ShdGlob().EnsureObdobi(from.year(), from.month())) return false;
        if (!(exists ? months_->Edit() : months_->Append())) return false;
        if (!exists) {
            months_->SetValue("pkb_pkaId", build_.pkaId);
            months_->SetValue("pkb_obdId", obdId);
            months_->SetValue("pkbPocKd", from.daysInMonth());
        }
        for (const char* setting : kMonthlySettings)
            months_->SetValue(QStringLiteral("pkb") + setting, calendar_->Value(QStringLiteral("pka") + setting));

        // From 10 March this adds 31-10=21 days and arrives at 31 March, unless the build ends
        // earlier.
        const QDate end = std::min(build_.to, from.addDays(from.daysInMonth() - from.day()));
        const QSet<int> holidays = build_.withHolidays ? HolidaysOf(QDate(from.year(), from.month(), 1)) : QSet<int>();
        for (QDate day = from; day <= end; day = day.addDays(1)) {
            // The place in the sequence is counted from the start of the build, not of the month,
            // so shifts rotate on across month ends and over months that were left out. With
            // 12;12;V;V from 30 January, 1 February is 2 days on and gets V. The remainder needs a
            // sequence with at least one value, which BuildCalendar makes sure of.
            const double value = build_.sequence.at(size_t(build_.from.daysTo(day)) % build_.sequence.size());
            // Only a day with hours turns into a holiday. A day off that falls on one stays a day
            // off, otherwise it would add a shift to fundSv.
            months_->SetValue(DayField(day.day()), value > 0 && holidays.contains(day.day()) ? payroll::kHoliday : value);
        }
        // Comes after the days and before Post, because it counts from the fields of the row being
        // edited and writes into the same row.
        CountCalendarMonth(*months_);
        if (!months_->Post()) return false;
        if (exists && obdId == calculated_) // its check has to run again
            GetDB().Run(
                "UPDATE cisObdobi SET obdKontrolaOd=GETDATE() WHERE obdId=@obdId AND obdKontrolaOd IS NOT NULL", {{"obdId", obdId}});
        return true;
    }

    const CalendarBuild& build_;
    std::unique_ptr<IfwDEO> calendar_, months_;
    const int calculated_; // the open period, once its wages are
    bool replacesAll_ = false;
};

}

// Asks the database once for the whole month: the days go in as a table of values (1),(2),(3) and
// so on, and DATEADD makes day 9 out of `first` plus 8. `first` has to be the 1st, or the numbers
// returned wouldn't be days of the month.
QSet<int> HolidaysOf(QDate first)
{
    QStringList days;
    for (int day = 1; day <= first.daysInMonth(); ++day) days.append(QStringLiteral("(%1)").arg(day));
    QSet<int> holidays;
    for (QueryRows row("SELECT day FROM (VALUES " + days.join(',') + ") D (day) WHERE dbo.acfJeSvatek(DATEADD(day, day-1, @first))=1",
             {{"first", first}});
         row.Next();)
        holidays.insert(row.Int("day"));
    return holidays;
}

QString DayField(int day) { return QStringLiteral("pkbD%1").arg(day, 2, 10, QLatin1Char('0')); }

QString DayValueText(double value)
{
    if (value == payroll::kHoliday) return QStringLiteral("S");
    return value == kDayOff ? QStringLiteral("V") : Formats::Current().FormatNumber(value, "0.##");
}

// Quarters such as 7.25 are exact in binary, so the remainder can be compared with zero; 7.3 is
// refused. Zero itself passes here, and ReadShiftSequence rules it out separately.
bool IsDayLength(double hours) { return hours >= 0 && hours <= kLongestDay && std::fmod(hours, kDayStep) == 0; }

std::vector<double> DayValuesInUse()
{
    QStringList columns;
    for (int shift = 1; shift <= 4; ++shift) columns.append(QStringLiteral("pkbSmena%1").arg(shift));
    for (int day = 1; day <= kDaysOfMonth; ++day) columns.append(DayField(day));
    QStringList parts;
    // Every column becomes a SELECT of its own, 4 shifts and 31 days of the months and then 4
    // shifts of the calendars. UNION puts them into one column, which takes its name Hodn from the
    // first SELECT. The condition Hodn>0 later drops days off and holidays.
    for (const QString& column : columns) parts.append(QStringLiteral("SELECT %1 AS Hodn FROM pkbPracRozvrh").arg(column));
    for (int shift = 1; shift <= 4; ++shift) parts.append(QStringLiteral("SELECT pkaSmena%1 FROM pkaPracKal").arg(shift));
    std::vector<double> values;
    for (QueryRows row("SELECT DISTINCT Hodn FROM (" + parts.join(" UNION ") + ") T WHERE Hodn>0 ORDER BY Hodn"); row.Next();)
        values.push_back(row.Number("Hodn"));
    return values;
}

bool CheckCalendar(IfwDEO& calendar)
{
    const auto refuse = [&](const QString& why, const char* field) {
        calendar.FieldByName(field).FocusControl();
        calendar.Refusal = why;
        return false;
    };
    const Variant number = calendar.Value("pkaTPK");
    for (const char* field : {"pkaTPK", "pkaNazev"})
        if (calendar.Value(field).ToText().trimmed().isEmpty())
            return refuse(QStringLiteral("Položka \"Číslo a název kalendáře\" musí být vyplněna!"), field);
    if (calendar.Value("pkaSmena1").ToDouble() <= 0) return refuse(kMissingShift, "pkaSmena1");
    // The calendar's own row is left out of the search, so that it can be posted again under the
    // number it has.
    if (GetDB().Exists("pkaPracKal WHERE pkaTPK=@number AND pkaId<>@id", {{"number", number}, {"id", calendar.Value("pkaId").ToInt()}}))
        return refuse(QStringLiteral("Pracovní kalendář s uvedeným číslem je již zařazen v seznamu!"), "pkaTPK");
    // Without pkaZkracPD a parent has no meaning here, so one that was left from before is cleared
    // instead of being refused.
    if (!calendar.Value("pkaZkracPD").ToBool())
        calendar.SetValue("pkaParent_pkaId", {});
    else if (calendar.Value("pkaParent_pkaId").IsNull())
        return refuse(QStringLiteral("Není uveden zákonný úvazek"), "pkaParent_pkaId");
    return true;
}

bool CheckCalendarMonth(IfwDEO& month)
{
    // Counts are set even if the row is refused below. The first shift is required because
    // SumCalendarMonth gives its length to every public holiday.
    CountCalendarMonth(month);
    if (month.Value("pkbSmena1").ToDouble() > 0) return true;
    month.FieldByName("pkbSmena1").FocusControl();
    month.Refusal = kMissingShift;
    return false;
}

int CountMonthsOfOtherParent(const Variant& pkaId, const Variant& parent)
{
    // A month without a parent counts as 0. With a bare <> the comparison with NULL would never be
    // true and such months would be missed.
    return int(GetDB()
                   .Value("SELECT COUNT(*)" + kOpenMonths + " AND ISNULL(pkbParent_pkaId, 0)<>@parent",
                       {{"id", pkaId}, {"closed", ShdGlob().LastClosedPeriod().obdId}, {"parent", parent.ToInt()}})
                   .ToInt());
}

void SetParentOfOpenMonths(const Variant& pkaId, const Variant& parent)
{
    GetDB().Run("UPDATE pkbPracRozvrh SET pkbParent_pkaId=@parent" + kOpenMonths,
        {{"id", pkaId}, {"closed", ShdGlob().LastClosedPeriod().obdId}, {"parent", parent}});
}

// A holiday is stored as a negative mark without hours, so fundSv adds the first shift for each.
// Twenty days of 8 and two holidays give fundPd 160 and, with pkbSmena1 of 8, fundSv 160+2*8=176.
// Days past pkbPocKd are not read, whatever their columns hold.
CalendarMonthSums SumCalendarMonth(const DataSet& month)
{
    CalendarMonthSums sums;
    const int days = int(month.Value("pkbPocKd").ToInt());
    for (int day = 1; day <= std::min(days, kDaysOfMonth); ++day) {
        const double value = month.Value(DayField(day)).ToDouble();
        sums.workingDays += value > 0;
        sums.holidays += value < 0;
        sums.fundPd += std::max(value, 0.0);
    }
    sums.fundSv = sums.fundPd + sums.holidays * month.Value("pkbSmena1").ToDouble();
    return sums;
}

void CountCalendarMonth(DataSet& month)
{
    const CalendarMonthSums sums = SumCalendarMonth(month);
    month.SetValue("pkbPocPd", sums.workingDays);
    month.SetValue("pkbPocSv", sums.holidays);
}

std::vector<double> ReadShiftSequence(const QString& text, QStringList& wrong)
{
    std::vector<double> sequence;
    const QStringList items = text.split(';');
    for (int place = 0; place < items.size(); ++place) {
        const QString item = items[place].trimmed();
        double hours = 0;
        const bool isNumber = Formats::Current().ReadNumber(item, hours);
        const bool isDayOff = item.compare("V", Qt::CaseInsensitive) == 0;
        // A wrong item still takes its place in the sequence: "12;x;V" gives 12, 0, 0 with "2" in
        // `wrong`, and 25 is even kept as 25. The caller has to look at `wrong` before it uses the
        // result.
        if (!isDayOff && !(isNumber && hours > 0 && IsDayLength(hours))) wrong.append(QString::number(place + 1));
        sequence.push_back(isDayOff || !isNumber ? kDayOff : hours);
    }
    return sequence;
}

// The week starts with the weekday of `first`, as CalendarBuild expects of its sequence. A
// Wednesday and 8 hours give 8;8;8;V;V;8;8.
std::vector<double> StandardWeek(QDate first, double hours)
{
    std::vector<double> week;
    for (int day = 0; day < kDaysOfWeek; ++day) week.push_back(first.addDays(day).dayOfWeek() >= Qt::Saturday ? kDayOff : hours);
    return week;
}

int BuildCalendar(const CalendarBuild& build)
{
    if (build.sequence.empty()) throw Error(QStringLiteral("Není uveden harmonogram"));
    return CalendarBuilder(build).Run();
}

bool SumPlannedFund(int pkaId, int year, std::array<QuarterFund, 4>& quarters)
{
    // M are the months of the calendar asked for, S the same periods of its parent, or of the
    // calendar itself where a month names no parent. The inner join drops a month that the parent
    // lacks, so the number of rows at the end falls short of twelve.
    const auto months = OpenRows(QStringLiteral("SELECT S.* FROM pkbPracRozvrh M INNER JOIN pkbPracRozvrh S ON S.pkb_obdId=M.pkb_obdId AND "
                                                "S.pkb_pkaId=ISNULL(M.pkbParent_pkaId, M.pkb_pkaId) WHERE M.pkb_pkaId=#ID# AND "
                                                "M.pkb_obdId/100=%1 ORDER BY pkb_obdId")
                                     .arg(year),
        pkaId);
    quarters = {};
    for (bool more = months->First(); more && !months->Eof(); more = months->Next()) {
        const CalendarMonthSums sums = SumCalendarMonth(*months);
        // For 202405 the month is 5, and (5-1)/3 in whole numbers is 1, the second quarter.
        QuarterFund& quarter = quarters.at(size_t((months->Value("pkb_obdId").ToInt() % 100 - 1) / kQuarterMonths));
        quarter.fundPd += sums.fundPd;
        quarter.fundSv += sums.fundSv;
    }
    // Even when the answer is false, `quarters` holds the sums of the months that were found.
    return months->RecordCount() == kMonthsOfYear;
}
