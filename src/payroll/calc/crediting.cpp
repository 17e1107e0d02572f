#include "payroll/calc/phases.h"

namespace payroll {

void VypocetDovolene(EmploymentState&) { }

} // namespace payroll
