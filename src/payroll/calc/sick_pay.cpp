#include "payroll/calc/phases.h"

namespace payroll {

void VypocetNahradNemoci(EmploymentState&, const SickPayCall&) { }

} // namespace payroll
