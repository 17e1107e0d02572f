#include "payroll/calc/phases.h"

namespace payroll {

void BonusNORDEM(EmploymentState&) { }

void KorekcePremieFondu(EmploymentState&) { }

void KorekcePremieDochazka(EmploymentState&) { }

} // namespace payroll
