// Rules of single records that several screens share.
#pragma once
#include "data/data_set.h"

// A row of kdSrazky by the rules of its wage code. False: `message` says what is wrong, and the field to mend gets the focus.
bool KontrolaSrazky(DataSet& deduction, QString& message);

// The next number of a sickness document of this month: YYMM001 and on. Throws Error when there is none left.
int DalsiCisloDokladuND();

// Brings the year's vacation of an employment up to date; true when the row changed. A row that nobody edits is posted.
bool KontrolaNarokuDovolene(DataSet& employment);
