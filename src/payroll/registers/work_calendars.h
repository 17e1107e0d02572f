// Work calendars: day values, what their months add up to, and building months from a sequence of shifts that repeats.
#pragma once
#include "core/ds.h"
#include "payroll/calc/day_values.h"
#include <QDate>
#include <QSet>
#include <array>

constexpr double kDayOff = 0; // the other day values: payroll/calc/day_values.h
constexpr int kMonthsOfYear = 12, kDaysOfMonth = 31; // so many columns has a month

QString DayField(int day); // "pkbD01"
QString DayValueText(double value); // "V", "S" or the hours: "7,50"
bool IsDayLength(double hours); // up to 24, in quarters
QSet<int> HolidaysOf(QDate first); // days of that month, by number
std::vector<double> DayValuesInUse(); // of all calendars and months; throws

// Before a row of pkaPracKal is posted. False: its `Refusal` says why.
bool CheckCalendar(IfwDEO& calendar);
// The months after the last closed one follow the statutory calendar too: those that have another one are counted, and put right.
int CountMonthsOfOtherParent(const Variant& pkaId, const Variant& parent);
void SetParentOfOpenMonths(const Variant& pkaId, const Variant& parent);

struct CalendarMonthSums {
    int workingDays = 0, holidays = 0;
    double fundPd = 0, fundSv = 0; // hours without and with those of public holidays
};
CalendarMonthSums SumCalendarMonth(const DataSet& month); // a row of pkbPracRozvrh
void CountCalendarMonth(DataSet& month); // its working days and public holidays; the row is being edited
bool CheckCalendarMonth(IfwDEO& month); // before it is posted: counted; false: its `Refusal` says why

// "12;12;V;V". What is neither a length nor a day off is told by its place in `wrong`, from 1.
std::vector<double> ReadShiftSequence(const QString& text, QStringList& wrong);
std::vector<double> StandardWeek(QDate first, double hours); // Monday to Friday

struct CalendarBuild {
    int pkaId = 0;
    QDate from, to;
    std::vector<double> sequence; // its first value is that of `from`
    bool withHolidays = true; // a working day that is one becomes one
};
// Writes the months' days. Asks before it replaces a month; what was written stays when the user stops it then. Answers the last
// month written, 0: none. Throws.
int BuildCalendar(const CalendarBuild& build);

// Planned funds of a year by quarters, from the months of the calendar with the statutory working time.
struct QuarterFund {
    double fundPd = 0, fundSv = 0;
};
// False: that calendar has no months for the whole year.
bool SumPlannedFund(int pkaId, int year, std::array<QuarterFund, 4>& quarters);
