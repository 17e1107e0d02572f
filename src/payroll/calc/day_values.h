// Day values of a work calendar: above 0 the day's working hours, 0 a day off.
#pragma once
#include <algorithm>

namespace payroll {

constexpr double kHoliday = -2; // a public holiday counts with the employment's daily hours

inline double HoursOfDay(double day, double dailyHours) { return day == kHoliday ? dailyHours : std::max(day, 0.0); }

} // namespace payroll
