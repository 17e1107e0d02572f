// The window in which administrators draw the layout of a report.
#pragma once
#include <QString>

// Says why when the user may not change the report. Workbooks and letters have none.
void OpenDesigner(const QString& code);
