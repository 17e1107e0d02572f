/*
 * Builds survey rows column by column: payslip lines are added to columns by their code, totals
 * are drawn from those columns, and the finished rows are flattened into one batch for the
 * database.
 */
#include "surveys/survey_rows.h"
#include "core/db.h"
#include "payroll/calc/rounding.h"

using payroll::ZaokrouhliNa;

void AddTo(SurveyRow& row, const QString& column, double value)
{
    Variant& sum = row[column];
    sum = ZaokrouhliNa(-2, sum.ToDouble() + value);
}

void CountLine(std::span<const SurveyLines> groups, int code, double amount, double hours, SurveyRow& row)
{
    const auto found = std::ranges::find_if(groups, [&](const SurveyLines& group) { return group.codes.Has(code); });
    if (found == groups.end()) return;
    if (found->amount) AddTo(row, found->amount, amount);
    if (found->hours) AddTo(row, found->hours, hours);
}

double SumOf(const SurveyRow& row, std::initializer_list<const char*> columns)
{
    double sum = 0;
    for (const char* const column : columns) sum += row.value(column).ToDouble();
    return ZaokrouhliNa(-2, sum);
}

void StoreRows(const QString& table, const std::vector<SurveyRow>& rows)
{
    if (rows.empty()) return;
    // The first row fixes the columns and their order, since each hash may list its keys
    // differently; a column that only a later row has is not stored.
    const QStringList columns = rows[0].keys();
    std::vector<Variant> cells;
    cells.reserve(rows.size() * size_t(columns.size()));
    for (const SurveyRow& row : rows)
        for (const QString& column : columns) cells.push_back(row.value(column));
    GetDB().InsertRows(table, columns, cells);
}

double YearsBetween(QDate first, QDate last)
{
    // A common year from its first day to its last gives 365 / 365.25 = 0.9993, rounded to 1.
    constexpr double kDaysOfYear = 365.25;
    return first.isValid() ? ZaokrouhliNa(-2, double(first.daysTo(last) + 1) / kDaysOfYear) : 0;
}
