// The package "ADMN": screens for administrators.
#pragma once

void RegisterAdministrationPackage(); // before the program runs

// When the main window is there. Every new screen adds its line to it, in package.cpp.
void RegisterAdministrationForms();
