// What the keyboard and the mouse reach in a monthly row of a wage code.
#pragma once
#include "forms/edit_list.h"
#include "payroll/registers/wage_code_inputs.h"

// Enter and Tab pass marks and notes, and an amount that the run usually works out.
FieldUse UseOfInput(const WageCodeInputs& code, const QString& field); // of mdaMesData
