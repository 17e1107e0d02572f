#include "payroll/calc/phases.h"

namespace payroll {

void VypocetOdpracovaneDoby(EmploymentState&) { }

double PriplatekPrescas(EmploymentState&, WageRecord&, const OvertimeCode&) { return {}; }

} // namespace payroll
