// Prints payslips on a dot-matrix printer: asks where to, shows how far it is, and can be interrupted.
#pragma once
#include "reports/manager/report_run.h"

void PrintPayslipsMatrix(const ReportRun& run, const ReportWindows& windows);
