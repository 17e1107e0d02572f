// What a month counts for the pension: the part of the monthly report that took the place of yearly pension records. From a month's
// results to one to three rows, without a database.
#pragma once
#include "efiling/employer_report/monthly_rows.h"
#include "payroll/calc/inputs.h"

struct DateRange { // both ends belong to it
    QDate from, to;
    int Days() const { return std::max(0, int(from.daysTo(to)) + 1); }
    DateRange Within(const DateRange& other) const { return {std::max(from, other.from), std::min(to, other.to)}; }
};

struct InsuredMonth {
    const payroll::ReportedEmployment& employment;
    const payroll::WageSheet& sheet;
    DateRange month;
    std::optional<DateRange> pension{}; // since when the person draws an old-age pension, or could
    QDate birth{}; // of the latest child, within her maternity leave
    // Of the employment
    std::span<const payroll::BenefitRow> benefits{};
    std::span<const payroll::SicknessWork> worked{}; // days of work in between
    std::span<const payroll::ReportedLine> lines{};
};

std::vector<payroll::InsuredPeriod> SestavitELDP(const InsuredMonth& month); // without jmhe_jmhzId
