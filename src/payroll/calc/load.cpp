#include "payroll/calc/run.h"

namespace payroll {

void LoadTables(Database&, RunContext&) { }

RunData LoadData(Database&, const RunRequest&, const RunContext&) { return {}; }

} // namespace payroll
