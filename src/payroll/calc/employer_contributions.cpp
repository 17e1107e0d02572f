#include "payroll/calc/phases.h"

namespace payroll {

void PojisteniZaFirmu(CompanyState&) { }

} // namespace payroll
