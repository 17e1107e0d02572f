#include "payroll/calc/run.h"

namespace payroll {

LockAnswer TakeRunLock(Database&, int) { return {}; }

void ReleaseRunLock(Database&, int) { }

Parameters ReadParameters(Database&, int) { return {}; }

void DeriveParameters(Parameters&, int) { }

bool PripravaVypoctu(Database&, const RunRequest&, RunObserver&, RunContext&, RunOutput&) { return {}; }

} // namespace payroll
