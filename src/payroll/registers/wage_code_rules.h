// What users may change in the table of wage codes, and how codes of one family follow each other.
#pragma once
#include <QString>

// The column that says whether `field` may be changed in a row of mdkodZVP; nullptr: no column does.
const char* GetWageCodeRight(const QString& field);
bool IsPaidOutAsUsual(int mdkodId); // deductions that users don't direct elsewhere: standing advances and the pay-out

// 1311 to 1319 are booked by orders and sorted as 1310, the ways of pay-out sorted as 7900. False after an error, which was shown.
bool AlignWageCodeFamilies();

// mdkodKl_Zobraz of the codes that only some customers have: what is hidden isn't offered to anybody. The built-in administrator sees
// all while he works in their table. False after an error, which was shown.
bool UpdateWageCodeVisibility(bool inTheirTable);
