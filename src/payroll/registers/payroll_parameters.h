// Payroll parameters that hold in the current period, for screens and rules; the payroll run loads its own.
#pragma once
#include "base/variant.h"

// A payroll parameter that holds in the current period: column parValNum, parValBool, parValText or parValDate. Null when there is none.
Variant GetPayrollParameter(int type, const char* column = "parValNum");
bool HasAccountingInterface(); // an outside system takes the payroll's entries
bool IsIfsItem(const QString& item); // it takes these: "UCTO", "PLATBY", "ZAMEST"
bool HasOrders(); // wages may be entered for orders
bool HasWorkingTimeAccount(); // parameter 68
