// The payroll's reports, for whoever runs reports.
#pragma once
#include "reports/manager/report_manager.h"

void RegisterPayrollReports(IfwReportManager& manager);
