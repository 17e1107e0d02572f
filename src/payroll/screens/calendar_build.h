// The window that asks from when to when a work calendar's months are built, and of which shifts.
#pragma once
#include "payroll/registers/work_calendars.h"
#include <optional>

// `proposed` has the calendar and the days that stand there at first; `firstShift` is the length of its ordinary day.
std::optional<CalendarBuild> AskCalendarBuild(const CalendarBuild& proposed, double firstShift);
