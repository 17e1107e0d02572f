// The screens of imports. The program hands them to the payroll's package.
#pragma once
#include "core/package_part.h"

PackagePart ImportsPart();
