// Cost centres, and whose people a user may see by them.
#pragma once
#include "core/ds.h"
#include <QStringList>

bool CheckCostCentre(IfwDEO& centre); // in the post; false: its `Refusal` says why
// Nothing that names it, in its own table or as an entity, and no user whose sight ends there.
bool IsCostCentreUsed(const DataSet& centre);
