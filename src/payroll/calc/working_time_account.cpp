#include "payroll/calc/phases.h"

namespace payroll {

void KontoPracovniDoby(EmploymentState&, bool) { }

} // namespace payroll
