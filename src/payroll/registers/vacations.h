// Vacation: entitlements and balances of the current year, and what its closed months used.
#pragma once
#include <QString>

class DataSet;

// Brings the year's vacation of an employment up to date; true when the row changed. A row that nobody edits is posted.
bool KontrolaNarokuDovolene(DataSet& employment);

// Lists of all employees whom the user may see
QString VacationBalancesSQL(); // rows of kdaPracPom
QString VacationMonthsSQL(); // by months

// Splits the vacation taken in a closed month among its four kinds anew, and corrects the balances that the next month began with; so on
// until the last closed month. Shows each month's changes and asks before they are written. True: something was.
bool RepairVacationMonths(int kdaId, int fromObdId);
