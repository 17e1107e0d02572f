// The packages "MZDL" (payroll) and "SHDL" (persons and employments, which others share), and the screens that they bring along.
#pragma once
#include <vector>

struct PackageAction { // a menu entry that calls the payroll's package
    const char* name;
    void (*run)();
};

// What a folder above this one adds. Nothing here can name it: the program hands it over.
struct PayrollPart {
    void (*registerForms)();
    std::vector<PackageAction> actions;
};

void RegisterPayrollPackage(std::vector<PayrollPart> parts = {}); // before the program runs

// When the main window is there. A new screen adds its line to one of them, in package.cpp.
void RegisterPayrollForms();
void RegisterSharedForms();
