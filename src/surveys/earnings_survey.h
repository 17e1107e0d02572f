// The survey of average earnings, quarter by quarter: a row for the employer, and one for each employee with what he earned since January.
// The employer's own rows stand in ispvTREX; those that all plants handed over, and their total, in GispvTREX.
#pragma once
#include "surveys/survey_rows.h"

class DataSet;

struct TFormInfo {
    bool Consolidated = false; // of all plants
    const char* TaskCode = "ISPV"; // of its findings in infProtokol
    const char* TableName = "ispvTREX";
};
constexpr TFormInfo kOwnSurvey{}, kSurveyOfPlants{true, "GISPV", "GispvTREX"};

struct Quarter {
    int last = 0; // its last month, 202603
    int days = 0; // since the year began

    int First() const { return last - 2; }
    int YearStart() const { return last / 100 * 100 + 1; }
    QString Text() const; // "1.Q 2026"
};

std::vector<Quarter> ListQuarters(); // calculated ones of the latest year that has any; none: nothing was calculated yet
// When only its first quarter is there: rows of earlier years go.
void PurgeEarlierYears(const TFormInfo& survey, const std::vector<Quarter>& quarters);

// Replaces the quarter's rows, also their corrections; of all plants only the total. Throws, and then the old ones are still there.
void BuildIspvData(const TFormInfo& survey, const Quarter& quarter);

// Writes the findings of a row in place of its earlier ones. Answers what belongs into ispvCorrect: 0 none, 1 warnings, 2 errors.
int CheckIspvData(const TFormInfo& survey, const Quarter& quarter, const DataSet& row);
void CompleteCheckProtocol(const TFormInfo& survey, const Quarter& quarter); // checks the rows that never were
