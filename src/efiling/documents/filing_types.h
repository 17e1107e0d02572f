// The documents that can be filed.
#pragma once
#include "efiling/filing.h"

const FilingType& LookupFilingType(const QString& code); // letter case doesn't matter; throws Error for an unknown one
// Once more, since values in them were corrected past their screen: those of a table that the user may see.
void CheckCorrectedFilings(const QString& table, const std::vector<int>& records);
