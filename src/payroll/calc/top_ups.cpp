#include "payroll/calc/phases.h"

namespace payroll {

void Doplatky(EmploymentState&) { }

} // namespace payroll
