#include "payroll/calc/phases.h"

namespace payroll {

QString KontrolaSlevySOZ(EmploymentState&) { return {}; }

void KontrolaSlevyOsoby(PersonState&, EmploymentState&) { }

} // namespace payroll
