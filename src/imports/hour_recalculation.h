// At some customers an import's hours change those that stand there already.
#pragma once
#include "imports/wage_codes.h"

// Within the transaction that wrote the batch. Answers whether anything had to be told or changed; throws Error.
bool RecalcHours(const HourCodes& imported, int batch, ImportProtocol& protocol);
void ReturnHours(int batch); // that others' rows lost for those of the batch, which will be deleted
