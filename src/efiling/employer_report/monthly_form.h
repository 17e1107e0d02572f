// One employment's form of the monthly report, from a month's results: what it worked and was paid, its insurance, and on the person's
// primary employment all that is told of the person. Pure.
#pragma once
#include "efiling/employer_report/monthly_rows.h"
#include "payroll/calc/inputs.h"
#include <set>

struct ReportedPlace { // of work
    QString town, code, country;
};

struct SocialRates { // shares of a base
    double employee = 0, employer = 0;
    double ofRescuers = 0, ofRisk = 0; // what the employer pays for them
};

struct ReportedPeriod { // the same for all forms
    int obdId = 0;
    QDate from, to;
    SocialRates rates{};
    ReportedPlace employer{}; // where somebody works who has no place of his own
    std::set<int> countedCodes{}; // compensations and bonuses that belong to the wage
};

struct ReportedPerson {
    std::span<const payroll::WageSheet> sheets;
    std::span<const payroll::ReportedLine> lines; // of all his employments
    double benefits = 0; // untaxed ones
    const payroll::WageSheet* taxed = nullptr; // which has the person's sums; null: the form's own
};

payroll::MonthlyForm SestavitFormular(const ReportedPeriod& period, const payroll::ReportedEmployment& employment,
    const payroll::WageSheet& sheet, const ReportedPerson& person);
