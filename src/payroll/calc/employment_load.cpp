#include "payroll/calc/phases.h"

namespace payroll {

bool VypNastavZamestnance(EmploymentState&) { return {}; }

} // namespace payroll
