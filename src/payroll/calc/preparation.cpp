#include "payroll/calc/run.h"

namespace payroll {

LockAnswer TakeRunLock(Database&, const QString&) { return {}; }

void ReleaseRunLock(Database&, const QString&) { }

Parameters ReadParameters(Database&, int) { return {}; }

void DeriveParameters(Parameters&, int) { }

bool PripravaVypoctu(Database&, const RunRequest&, RunObserver&, RunContext&, RunOutput&) { return {}; }

} // namespace payroll
