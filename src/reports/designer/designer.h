// The window in which administrators draw the layout of a report.
#pragma once
#include "reports/manager/report_run.h"

// Says why when the user may not change the report. Workbooks and letters have none.
void OpenDesigner(const QString& code);
void OpenDesigner(const ReportRun& run, IfwParamProvider* provider); // its pages show the data of this run
// A data set is called otherwise by now: layouts that are being drawn follow. `repID` empty: all of them.
void FollowRenamedSet(const QString& from, const QString& to, const QString& repID = {});
