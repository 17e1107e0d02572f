// The screens of a month: its inputs, later its closing and the annual tax. The program hands them to the payroll's package.
#pragma once
#include "payroll/screens/package.h"

PackagePart MonthlyPart(); // a new screen or menu action adds its line in package.cpp
