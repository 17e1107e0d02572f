#include "payroll/calc/run.h"

namespace payroll {

RunResult Run(const RunRequest&, Database&, RunObserver&) { return {}; }

} // namespace payroll
