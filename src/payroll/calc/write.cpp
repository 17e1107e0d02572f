#include "payroll/calc/run.h"

namespace payroll {

void WriteResults(Database&, CompanyState&) { }

} // namespace payroll
