// The package "ADMN": screens for administrators.
#pragma once

void RegisterAdministrationPackage(); // before the program runs
