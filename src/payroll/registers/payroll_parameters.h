// Payroll parameters that hold in the current period, for screens and rules; the payroll run loads its own.
#pragma once
#include "base/variant.h"
#include "payroll/calc/parameters.h"

Variant GetPayrollParameter(payroll::parameter::Number number); // null when there is none
bool HasAccountingInterface(); // an outside system takes the payroll's entries
bool IsIfsItem(const QString& item); // it takes these: "UCTO", "PLATBY", "ZAMEST"
bool HasOrders(); // wages may be entered for orders
bool HasWorkingTimeAccount();
