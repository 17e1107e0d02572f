// What the wage sheets of a year say of insured employments: from it their pension records are made, for the office and on paper.
#pragma once
#include "payroll/calc/pension_record.h"
#include <QStringList>

constexpr int kDeath = 42; // of the reasons why employments end

// Employments (kdaId) of the month's year that were insured until it, and have no record up to their last month.
enum class PensionRecordKind { Standard, Extraordinary }; // ended by then or the year is over; or they last
QString EmploymentsWithoutRecordSQL(PensionRecordKind kind, int period);

// What the sheets of a year say, up to the month; without employments: of all. A year's rows are read once.
struct EmploymentOfYear {
    int kdaId = 0;
    payroll::PensionEmployment employment;
};
std::vector<EmploymentOfYear> ReadPensionEmployments(int period, const QStringList& employments);
