// The package "PERL": positions, their chart, requests for employments, what is kept about people besides their pay.
#pragma once

void RegisterPersonnelPackage(); // before the program runs, behind the payroll's
