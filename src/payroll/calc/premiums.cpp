#include "payroll/calc/phases.h"

namespace payroll {

void PremieZeZakladniMzdy(EmploymentState&, WageRecord&, const BasicWage&, const PremiumBase&) { }

void MesicniSazba(EmploymentState&, const MonthlyRate&) { }

} // namespace payroll
