#include "payroll/calc/phases.h"

namespace payroll {

void VypPodklNahradNemoci(EmploymentState&) { }

} // namespace payroll
