#include "payroll/calc/phases.h"

namespace payroll {

double KaranteniPrispevek(EmploymentState&, const BenefitRow&) { return {}; }

} // namespace payroll
