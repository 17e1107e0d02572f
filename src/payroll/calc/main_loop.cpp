#include "payroll/calc/phases.h"
#include "payroll/calc/run.h"

namespace payroll {

void VypocetKolektivu(RunContext&, RunData&, RunOutput&) { }

bool VypocetHrubeMzdy(CompanyState&, RunObserver&) { return {}; }

} // namespace payroll
