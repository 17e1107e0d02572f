// What must hold for cost centres, before one is saved and before one is deleted.
#pragma once
#include "core/ds.h"

bool CheckCostCentre(IfwDEO& centre); // in the post; false: its `Refusal` says why
// Nothing that names it, in its own table or as an entity, and no user whose sight ends there.
bool IsCostCentreUsed(const DataSet& centre);
