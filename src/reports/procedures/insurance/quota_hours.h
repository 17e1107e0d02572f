// Which hours of an employee's month count for the quota of disabled people.
#pragma once
#include "reports/procedures/insurance/disabled_months.h"
#include <optional>

struct CountedHours {
    double worked = 0, overtime = 0, vacation = 0, obstacles = 0, sickness = 0;
    double holidays = 0; // what was taken off the others for them
    double Total() const { return worked + vacation + obstacles + sickness; }
};

// Sums of payslip lines that HoursOfMonth reads beside the wage sheet. #Hours# are those of a line that may be given in days.
extern const std::vector<ReportFigure> kCountedLines;
// And of the benefits of the month
extern const char kLeaveColumns[];

// Nothing without any hours. The forms until 2019 counted otherwise (`isFormer`); they can still be printed.
std::optional<CountedHours> HoursOfMonth(const ReportRow& sheet, const ReportRows& leaves, const WorkMonth& month, bool isFormer);
