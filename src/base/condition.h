// Reads the conditions that users store, such as "(Value<>0) and (Value<5)". Nothing but values can be reached from them.
#pragma once
#include "base/variant.h"
#include <functional>

// Numbers, 'texts', True, False, Null, + - * / div mod, = <> < > <= >=, and or xor not, brackets, and the functions listed in
// condition.cpp. "and" and "or" bind weaker than comparisons. `read` gives the value of any other name, or answers false.
// Throws Error with the place of the fault.
Variant EvaluateExpression(const QString& expression, const std::function<bool(const QString& name, Variant& value)>& read);
bool EvaluateCondition(const QString& condition, const Variant& value); // with the one name Value
