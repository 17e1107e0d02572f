#include "payroll/calc/phases.h"

namespace payroll {

OvertimeBank ZacatekBankyPrescasu(const EmploymentState&) { return {}; }

void BankaPrescasu(EmploymentState&, WageRecord&, OvertimeBank&, BasicWage&) { }

void ZadrzeneHodiny(EmploymentState&, double) { }

void FlexiFond(EmploymentState&, double) { }

} // namespace payroll
