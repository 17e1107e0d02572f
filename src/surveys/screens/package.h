// The screens of surveys of earnings. The program hands them to the payroll's package.
#pragma once
#include "core/package_part.h"

PackagePart SurveysPart();
