// What must hold for a row of the survey of average earnings before it leaves.
#pragma once
#include "surveys/earnings_survey.h"

struct SurveyFinding {
    char mark; // I a warning, Z an error
    QString text;
};
std::vector<SurveyFinding> CheckSurveyRow(const Quarter& quarter, const SurveyRow& row);
int SumUp(const std::vector<SurveyFinding>& findings); // 0 none, 1 warnings, 2 errors
