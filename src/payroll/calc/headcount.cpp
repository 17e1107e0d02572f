#include "payroll/calc/phases.h"

namespace payroll {

void PoctyZamestnancu(EmploymentState&) { }

} // namespace payroll
