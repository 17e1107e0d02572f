// What the payroll run left of one employment's month, as its screens show it. #KDAID# and #OBDOBI# stand for the two keys.
#pragma once
#include <QString>

class IfwDEO;

QString WageSheetSQL(); // one row: fund, bases, sums of payslip lines by kind
QString WageHistorySQL(); // the same of all months, the last one first
QString PayslipLinesSQL();
QString BenefitRowsSQL();
QString CalculationLogSQL();
// What was entered: of the current period as it stands now, of others as it was paid.
QString MonthInputsSQL(bool isCurrentPeriod);

// Whoever had something on his payslip, as he was in that month. #OBDOBI# stands for periods, #VYBER_KDAID# for a further condition.
QString PaidMonthsSQL(); // a row for each month
// What a data set of them shows at its next opening; no employments: everybody's.
void ChoosePaidMonths(IfwDEO& months, const QString& periods, const QString& employments = {});
QString PaidEmploymentsSQL(); // a row for each employment, to choose from
