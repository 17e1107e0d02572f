// Reports of kind 50 are no paper but screens of their own, opened under the report's code.
#pragma once
#include "base/properties.h"
#include "reports/manager/catalogue.h"
#include "reports/manager/report_run.h"

constexpr int kGridReport = 50; // rep_rptID

// What was chosen, by name, for the screen: "ViewID", orders by their data sets, answers. "FormCaption" lists the answers.
TfwParams GridReportParams(const StoredReport& report, const ReportRun& run);
