// Screens in which administrators make reports.
#pragma once
#include "payroll/screens/package.h"

PackagePart ReportDesignPart();
