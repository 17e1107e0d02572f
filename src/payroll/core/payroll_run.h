// A month's payroll from the menu or from one employee's screen.
#pragma once
#include "payroll/calc/run.h"

// With its window it tells how far it is and can be interrupted. Nothing happens while another run is at work.
payroll::RunOutcome VypocetMezd(const std::vector<int>& persons = {}, bool showProgress = true);
