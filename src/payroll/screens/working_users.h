// Who else works in the database: a month is closed by somebody who is alone in it.
#pragma once

// True when nobody else is logged in, or when the user has waited until all have left.
bool KontrolaPrihlasenychUzivatelu();
