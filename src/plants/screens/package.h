// The screens of plants and their headquarters. The program hands them to the payroll's package.
#pragma once
#include "core/package_part.h"

PackagePart PlantsPart();
