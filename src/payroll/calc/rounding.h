// Every amount, day and hour figure of the payroll passes through these three.
#pragma once
#include <cstdint>

namespace payroll {

// The smallest whole number not below x; up to a millionth above a whole number is noise.
int32_t HorniCelaCast(double x);

// The whole part for rounding down: noise below a whole number counts as that number, values between -1 and 1 give 0.
int32_t DolniCelaCast(double x);

// x as a multiple of 10^n (0 whole crowns, -2 hundredths), halves away from zero.
double ZaokrouhliNa(int8_t n, double x);

} // namespace payroll
