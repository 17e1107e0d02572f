#include "payroll/calc/phases.h"

namespace payroll {

void PujckyZamestnancu(EmploymentState&, double) { }

} // namespace payroll
