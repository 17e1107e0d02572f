#include "payroll/calc/pension_record.h"

namespace payroll {

// Later rules override earlier ones.
QString ActivityBefore2009(const PensionEmployment& employment, const PensionMonth& month, const QString& before)
{
    if (employment.registeredActivity) return employment.registeredActivity->isEmpty() ? "N" : *employment.registeredActivity;
    QString activity = before;
    if (month.kind == 3) activity = "1";
    if (month.kind == 4) activity = "8";
    if (month.kind == 6) activity = "3";
    if (month.term == 9) activity = "5";
    if (month.category == 1) activity = "7";
    if (month.category == 2) activity = "9";
    return activity;
}

std::vector<ExcludedPeriod> ExcludedBefore2009(const PensionEmployment& employment, const QDate& end)
{
    std::vector<ExcludedPeriod> excluded = employment.excluded;
    for (ExcludedPeriod& period : excluded)
        if (period.kind != "M") period.to = std::min(period.to, end);
    return excluded;
}

} // namespace payroll
