// Workbooks that fetch their rows from databases become reports.
#pragma once
#include <QString>

// Lets the user choose the files. Answers the last new report (repID); empty: none.
QString ImportWorkbooks();
