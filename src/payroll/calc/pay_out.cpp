#include "payroll/calc/phases.h"

namespace payroll {

void Vyplata(NetWage&) { }

} // namespace payroll
