// Payroll parameters for screens, rules and filings; the payroll run loads its own. In SQL: dbo.ParameterRow.
#pragma once
#include "base/variant.h"
#include "payroll/calc/parameters.h"

Variant GetPayrollParameter(payroll::parameter::Number number, int period = 0); // in the current one; null when there is none
bool HasAccountingInterface(); // an outside system takes the payroll's entries
bool IsIfsItem(const QString& item); // it takes these: "UCTO", "PLATBY", "ZAMEST"
bool HasOrders(); // wages may be entered for orders
bool HasWorkingTimeAccount();
