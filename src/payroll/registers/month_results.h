// What the payroll run left of one employment's month, as its screens show it. #KDAID# and #OBDOBI# stand for the two keys.
#pragma once
#include <QString>

QString WageSheetSQL(); // one row: fund, bases, sums of payslip lines by kind
QString PayslipLinesSQL();
QString BenefitRowsSQL();
QString CalculationLogSQL();
