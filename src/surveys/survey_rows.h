// What both surveys of earnings share: rows by the names of their columns, and which payslip lines make up their figures.
#pragma once
#include "base/variant.h"
#include "payroll/calc/code_list.h"
#include <QDate>
#include <QHash>
#include <span>
#include <vector>

using SurveyRow = QHash<QString, Variant>; // what it lacks is null

// A line counts in the first of these that has its code.
struct SurveyLines {
    CodeList codes;
    const char *amount, *hours; // columns; nullptr: it counts nowhere
};
void CountLine(std::span<const SurveyLines> groups, int code, double amount, double hours, SurveyRow& row);

// Sums are cleaned of what binary fractions add: a file would show it.
void AddTo(SurveyRow& row, const QString& column, double value);
double SumOf(const SurveyRow& row, std::initializer_list<const char*> columns);

void StoreRows(const QString& table, const std::vector<SurveyRow>& rows); // each has the columns of the first one

double YearsBetween(QDate first, QDate last); // both counted, to two decimals
