// A person's net income over some months, for confirmations of his average.
#pragma once
#include <QString>

// One row for each period with income: Obdobi, what it consists of, PrijCist and, with the tax bonus, PrijCistB.
QString NetIncomeSQL(int kdoId, int lastObdobi, int months);

void ShowNetIncome(int kdoId, const QString& caption); // the window
