// The package "ADMN": screens for administrators.
#pragma once
#include "core/package_part.h"

void RegisterAdministrationPackage(std::vector<PackagePart> parts = {}); // before the program runs
