// Rows of the monthly report: its forms, one for each employment, what belongs to them, and the employments that they are made from.
#pragma once
#include "core/db.h"
#include "payroll/calc/columns.h"
#include "payroll/calc/row_sql.h"

#define ROW MonthlyForm
#define ROW_TABLE "jmhMesZec"
#define ROW_COLUMNS "efiling/employer_report/columns/monthly_form.def"
#include "payroll/calc/define_row.h"

#define ROW InsuredPeriod
#define ROW_TABLE "jmhELDP"
#define ROW_COLUMNS "efiling/employer_report/columns/insured_period.def"
#include "payroll/calc/define_row.h"

#define ROW ReportedDependant
#define ROW_TABLE "jmhVyzivOsoby"
#define ROW_COLUMNS "efiling/employer_report/columns/dependant.def"
#include "payroll/calc/define_row.h"

#define ROW ReportedEmployment
#define ROW_TABLE "zkdaPracPom"
#define ROW_COLUMNS "efiling/employer_report/columns/reported_employment.def"
#include "payroll/calc/define_row.h"

#define ROW ReportedLine
#define ROW_TABLE "vpaVyplPaska"
#define ROW_COLUMNS "efiling/employer_report/columns/reported_line.def"
#include "payroll/calc/define_row.h"

template <typename Row> std::vector<Row> ReadRows(const QString& condition, int period) // @period
{
    return payroll::RowsOf<Row>(
        GetDB().Run(QStringLiteral("SELECT %1 FROM %2 WHERE %3").arg(payroll::ColumnList<Row>(), payroll::RowInfo<Row>::table, condition),
            {{"period", period}}));
}
