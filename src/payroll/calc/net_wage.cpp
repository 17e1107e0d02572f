#include "payroll/calc/phases.h"

namespace payroll {

void VypocetCisteMzdy(PersonState&) { }

} // namespace payroll
