// Personal and employment numbers that nobody has yet.
#pragma once
#include <QStringList>

enum class NumberKind { Personal, Employment, Both };

// Appends single numbers ("10") and ranges ("3..4") between the bounds. Over the whole column they begin at the first number used.
// Without any it appends "Žádná volná čísla"; errors are thrown.
void FindFreeNumbers(QStringList& result, NumberKind kind, bool wholeColumn, int upper, int lower);

// The window for one kind.
void ShowFreeNumbers(NumberKind kind);
