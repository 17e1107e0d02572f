// What a closing ended with an employment, given back when the employment lasts longer after all.
#pragma once

class DataSet;

// Before a row of kdaPracPom is posted whose end was moved or taken away: rates, reliefs, deductions, the person's status and all else
// that the closing changed because of the end stand as they would without it. What was changed since then stays.
void GiveBackEndedValues(DataSet& employment);
