// What has become of a form since it was compiled: the month holds something else now, or a clerk has corrected it. Each form keeps what it
// told then (jmhzSestaveno).
#pragma once
#include "efiling/employer_report/monthly_rows.h"
#include <QStringList>
#include <map>
#include <span>
#include <vector>

bool IsTyped(const QString& column); // of a form: only clerks fill it in, and compiling keeps it
// All that compiling would replace
QString ContentsOf(const payroll::MonthlyForm& form, std::span<const payroll::InsuredPeriod> periods,
    std::span<const payroll::ReportedDependant> dependants); // of its person: the primary form tells them

// What the month holds otherwise, by form (jmhzId): of all, or of one form
std::map<int, QStringList> FindOutdated(int period, int form = 0);
std::vector<int> FindCorrected(int period); // by hand
bool IsSummaryCorrected(int period);
