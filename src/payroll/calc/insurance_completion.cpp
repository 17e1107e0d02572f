#include "payroll/calc/phases.h"

namespace payroll {

void PrispevkyDoZakladu(NetWage&) { }

void DoplatekZdravotnihoPojisteni(NetWage&) { }

void MaximalniZaklady(NetWage&) { }

void PocetProPojistovnu(NetWage&) { }

} // namespace payroll
