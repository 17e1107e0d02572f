#include "payroll/calc/phases.h"

namespace payroll {

void VypocetNepritomnosti(EmploymentState&) { }

double PrumerProNahrady(EmploymentState&) { return {}; }

} // namespace payroll
