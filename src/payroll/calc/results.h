// Rows that a run writes.
#pragma once
#include "payroll/calc/columns.h"

// The three macros are the parameters of the include below them, so each block has to stay
// together in this order. The next block defines the same names anew, which needs define_row.h to
// undefine them and to work when included repeatedly.
#define ROW WageSheet
#define ROW_TABLE "vkdMzdList"
#define ROW_COLUMNS "payroll/calc/columns/wage_sheet.def"
#include "payroll/calc/define_row.h"

#define ROW PayslipLine
#define ROW_TABLE "vpaVyplPaska"
#define ROW_COLUMNS "payroll/calc/columns/payslip_line.def"
#include "payroll/calc/define_row.h"

#define ROW BenefitRow
#define ROW_TABLE "vpnDavkyNP"
#define ROW_COLUMNS "payroll/calc/columns/benefit_row.def"
#include "payroll/calc/define_row.h"

#define ROW SupportPeriod
#define ROW_TABLE "vpdPodpDoba"
#define ROW_COLUMNS "payroll/calc/columns/support_period.def"
#include "payroll/calc/define_row.h"

#define ROW ChildBenefit
#define ROW_TABLE "vzdDetiZvyhod"
#define ROW_COLUMNS "payroll/calc/columns/child_benefit.def"
#include "payroll/calc/define_row.h"

#define ROW ProtocolRow
#define ROW_TABLE "infProtokol"
#define ROW_COLUMNS "payroll/calc/columns/protocol_row.def"
#include "payroll/calc/define_row.h"
