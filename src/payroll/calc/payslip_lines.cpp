#include "payroll/calc/payslip_lines.h"

namespace payroll {

TVetaProf HomeKey(const EmploymentState&) { return {}; }

void Profese(EmploymentState&, const WageLine&) { }

void ProfVse(EmploymentState&, const WageLine&) { }

void Ostatni(EmploymentState&, const PlainLine&) { }

void Pripoj(EmploymentState&, const PlainLine&, const Deduction&) { }

void PocetZam(EmploymentState&, const HeadcountLine&) { }

void PresunVpaES(EmploymentState&) { }

void vES(EmploymentState&, int, const TVetaProf&, double) { }

void VetaNahrad(EmploymentState&, const AbsenceLine&) { }

double VetaDavky(EmploymentState&, const BenefitRow&, bool) { return {}; }

void Srazky(EmploymentState&, const DeductionLine&) { }

bool SrazkyStaci(EmploymentState&, const LimitedDeduction&) { return {}; }

void EditUcty(PayslipLine&, const Deduction*) { }

QString ZprExekuce(EmploymentState&, const Deduction&, double) { return {}; }

} // namespace payroll
