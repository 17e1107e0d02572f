// What holds for the addresses of persons, of the organisation and of other subjects.
#pragma once
#include "core/ds.h"

// Before a post of a row of cisAdresy: puts right what follows from the rest, asks for what is missing. False: `Refusal` tells why.
// There is one default address at most; `defaultCaption` is what the screen calls it.
bool CompleteAddress(IfwDEO& address, const QString& defaultCaption);
