// The windows for payroll parameters that pack several values into one text.
#pragma once
#include <QString>

bool HasParameterEditor(int tpId);
// Shows that of the parameter. True: `packed` is another text now. `year` is the one that a wage reduction holds for.
bool EditPackedParameter(int tpId, int year, QString& packed);
