// Dated codes: from one day to another somebody, or one of his employments, has an entry of a code list. Pensions, disabilities,
// states outside the register, tax reliefs.
#pragma once
#include "data/data_set.h"

// A row of kdcKdZmeny whose code is one of `codes`. What is wrong, for the user; empty when all is well.
QString CheckDatedCode(const DataSet& row, DataSet& codes);
