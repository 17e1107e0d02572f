#include "payroll/calc/phases.h"

namespace payroll {

void UcastNaPojisteni(PersonState&) { }

void PojistneSOZZamestnanec(EmploymentState&, SocialInsurance&) { }

} // namespace payroll
