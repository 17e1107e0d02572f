// The packages "MZDL" (payroll) and "SHDL" (persons and employments, which others share), and the screens that they bring along.
#pragma once
#include "core/package_part.h"

void RegisterPayrollPackage(std::vector<PackagePart> parts = {}); // before the program runs

// When the main window is there. A new screen adds its line to one of them, in package.cpp.
void RegisterPayrollForms();
void RegisterSharedForms();
