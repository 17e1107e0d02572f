#include "payroll/calc/phases.h"

namespace payroll {

void PrispevekNaRiziko(NetWage&, EmploymentState&) { }

void PrispevkyOrganizace(NetWage&) { }

} // namespace payroll
