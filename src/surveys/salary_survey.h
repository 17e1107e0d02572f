// The survey of salaries paid from public budgets, for half a year or the whole one: the employer in ispMFOrg, his employments in ispMFZam.
#pragma once
#include "surveys/survey_rows.h"

struct SurveyPeriod {
    int year = 0, months = 0; // from January: 6 or 12

    int Start() const { return year * 100 + 1; }
    int End() const { return year * 100 + months; }
    QString Text() const; // "1 - 6 2026"
};
SurveyPeriod FindSurveyPeriod(); // by the current month

// Replaces both. What somebody typed for the employer stays, else it comes from his latest survey. Throws, and then all is as before.
void BuildIspData(const SurveyPeriod& period);
