#include "payroll/calc/phases.h"

namespace payroll {

void ZakladyPojisteni(EmploymentState&) { }

} // namespace payroll
