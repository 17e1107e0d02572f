#include "payroll/calc/phases.h"

namespace payroll {

void ZakladniMzda(EmploymentState&, WageRecord&, BasicWage&) { }

} // namespace payroll
