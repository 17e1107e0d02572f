#include "payroll/calc/rounding.h"
#include <cmath>

namespace payroll {

namespace {
constexpr double kNoise = 1e-6;
constexpr double kHalf = 0.5000000001; // a hair above one half, so that 1.005 divided by 0.01 still counts as a half
}

int32_t HorniCelaCast(double x) { return int32_t(int64_t(std::ceil(x - kNoise))); }

int32_t DolniCelaCast(double x)
{
    if (x > -1 && x < 0) return 0;
    return int32_t(int64_t(std::floor(x + kNoise)));
}

double ZaokrouhliNa(int8_t n, double x)
{
    double power = 1;
    for (int i = 0; i < std::abs(n); ++i) power *= 10;
    // Dividing by 100 instead of multiplying with 0.01 gives the double nearest to the decimal figure.
    const double scaled = n >= 0 ? x / power : x * power;
    const double whole = std::trunc(x >= 0 ? scaled + kHalf : scaled - kHalf);
    return n >= 0 ? whole * power : whole / power;
}

} // namespace payroll
