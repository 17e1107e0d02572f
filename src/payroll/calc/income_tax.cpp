#include "payroll/calc/phases.h"

namespace payroll {

void DanZPrijmu(NetWage&) { }

void SoucetMzdovehoListu(NetWage&) { }

void PrumernyMesicniVydelek(NetWage&) { }

} // namespace payroll
