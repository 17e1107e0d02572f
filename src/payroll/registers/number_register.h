// Personal and employment numbers of everybody whom the user may see, and what holds when they are changed.
#pragma once
#include "core/ds.h"

// A row for each employment, and one for whoever has none. Keys: kdoId;kdaId.
QString NumberRegisterSQL();
// In the post's transaction. False: its `Refusal` says why.
bool CheckNumbers(IfwDEO& row);
void PassOnPersonalNumber(const DataSet& row); // others keep a copy of it
