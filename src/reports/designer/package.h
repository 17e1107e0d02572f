// Screens in which administrators make reports.
#pragma once
#include "payroll/core/package.h"

PackagePart ReportDesignPart();
