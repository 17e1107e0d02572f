// Screens in which administrators make reports.
#pragma once
#include "payroll/core/package.h"

PayrollPart ReportDesignPart();
