// The screens of payments and exports. The program hands them to the payroll's package.
#pragma once
#include "payroll/screens/package.h"

PackagePart ExportsPart(); // a new screen adds its line in package.cpp
