#include "payroll/calc/phases.h"

namespace payroll {

void PrvniPruchodSrazek(NetWage&) { }

void StaleSrazky(NetWage&) { }

void DruhyPruchodSrazek(NetWage&) { }

void PostovneAOdbory(NetWage&) { }

} // namespace payroll
