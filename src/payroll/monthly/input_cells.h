// What the keyboard and the mouse reach in a monthly row of a wage code.
#pragma once
#include "forms/edit_list.h"
#include "payroll/registers/wage_code_inputs.h"

// Of mdaMesData. Enter and Tab pass marks and notes, and an amount that the run works out, unless the employment has agreed on one.
FieldUse UseOfInput(const WageCodeInputs& code, const QString& field, bool hasAgreedAmount);
