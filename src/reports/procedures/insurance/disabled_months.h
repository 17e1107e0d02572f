// Who was disabled in a month, and what his work calendar says of it: the quota and the tax credit are both worked out from these.
#pragma once
#include "payroll/calc/day_values.h"
#include "reports/manager/container.h"
#include <array>
#include <map>
#include <set>

constexpr double kCredit = 18000, kCreditForSevere = 60000; // off the tax, for a disabled employee's whole year of work

struct DaysOfMonth {
    QDate first, last;
    bool IsEmpty() const { return last < first; }
};
DaysOfMonth DaysWithin(int period, const QDate& from, const QDate& to); // an invalid date is an open end

struct WorkMonth { // of a calendar
    std::array<double, 32> hours{}; // by the day's number; payroll::kHoliday on public ones
    int holidays = 0;

    double On(const QDate& day) const { return hours[size_t(day.day())]; }
    int Holidays(const DaysOfMonth& days) const;
    int WorkingDays(const DaysOfMonth& days) const;
};

class WorkCalendars { // in the header's months
public:
    explicit WorkCalendars(TacContainer& r);
    const WorkMonth& Of(int calendar, int period) const; // without any hours when nothing is planned

private:
    std::map<std::pair<int, int>, WorkMonth> months_;
};

struct Disability { // recorded by a pension, else by an office's decision
    bool isPension, isSevere;
    int code;
    QDate from, to; // invalid: open
    bool IsIn(const DaysOfMonth& days) const { return !(from > days.last) && (!to.isValid() || to > days.first); }
};

class Disabilities { // that touch the header's months
public:
    explicit Disabilities(TacContainer& r);
    const std::vector<Disability>& Of(int person) const; // the newest first; of those from the same day the severe one is the last

private:
    std::map<int, std::vector<Disability>> people_;
};

// Work calendars whose hours of a year aren't planned: without them there is no average headcount.
class MissingFunds {
public:
    void Add(int calendar, int year) { missing_.emplace(year, calendar); }
    bool IsEmpty() const { return missing_.empty(); }
    QString Text() const; // empty when none is missing

private:
    std::set<std::pair<int, int>> missing_;
};
