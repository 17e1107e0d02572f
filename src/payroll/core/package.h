// The payroll package: which screens the payroll brings along.
#pragma once

void RegisterPayrollPackage(); // before the program runs
