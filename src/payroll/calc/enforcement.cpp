#include "payroll/calc/phases.h"

namespace payroll {

void Exekuce(NetWage&) { }

void KontrolaExekuci(NetWage&) { }

} // namespace payroll
