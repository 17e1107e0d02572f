// Arithmetic that SQLite lacks or does otherwise than T-SQL.
#include "sql/convert.h"
#include "sql/functions_impl.h"
#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

namespace sql {

namespace {

// A divisor, which SQLite would let be 0 and give NULL.
void NumberDivisor(FunctionCall& call)
{
    if (call.Number(0) == 0) Fail(kDivisionByZero);
    // Hands back the argument itself and not a double, so that dividing two integers stays an
    // integer division in SQLite.
    call.ReturnArgument(0);
}

void NumberModulo(FunctionCall& call)
{
    if (call.Number(1) == 0) Fail(kDivisionByZero);
    // fmod keeps fractions and takes the sign of the dividend: 5.5 by 2 leaves 1.5, and -7 by 3
    // leaves -1.
    call.Return(std::fmod(call.Number(0), call.Number(1)));
}

void NumberToScale(FunctionCall& call) { call.Return(RoundToScale(call.Number(0), static_cast<int>(call.Integer(1)))); }

void NumberRound(FunctionCall& call)
{
    constexpr int kMostDigits = 30;
    // Clamped while still 64 bits wide, so that a huge scale cannot wrap when it becomes an int.
    const int scale = static_cast<int>(std::clamp<int64_t>(call.Integer(1), -kMostDigits, kMostDigits));
    // An integer has no decimals to round, and a detour through double would lose digits beyond
    // 2^53.
    if (call.IsInteger(0) && scale >= 0) return call.ReturnArgument(0);
    const bool cuts = call.Has(2) && call.Integer(2) != 0;
    double rounded = 0;
    if (cuts) {
        const double power = std::pow(10.0, scale);
        // What the decimal text means may lie a hair above the double: 1.15 * 100 is 114.99999999999999.
        const double scaled = RoundToScale(call.Number(0) * power, 9);
        // trunc cuts towards zero: -1.29 at scale 1 becomes -12.9, then -12, then -1.2.
        rounded = std::trunc(scaled) / power;
    } else {
        rounded = RoundToScale(call.Number(0), scale);
    }
    // An integer comes this far only with a negative scale, as 1234 at -2, which gives 1200, and
    // it stays an integer.
    if (call.IsInteger(0)) {
        call.Return(static_cast<int64_t>(std::llround(rounded)));
    } else {
        call.Return(rounded);
    }
}

void NumberPower(FunctionCall& call)
{
    const double power = std::pow(call.Number(0), call.Number(1));
    // pow gives NaN for a negative base with a fractional exponent, and infinity for 0 to a
    // negative power or a result too large for a double.
    if (!std::isfinite(power)) Fail(kInvalidMath, {"POWER"});
    // The base decides the type of the result: 2.0 to the power -1 is 0.5, but with the integer 2
    // the cast below cuts it to 0.
    if (!call.IsInteger(0)) return call.Return(power);
    // Just below 2^63, since casting a double outside the range of int64_t is undefined.
    constexpr double kLimit = 9.2e18;
    if (std::fabs(power) > kLimit) Fail(kOverflow, {FormatNumber(power, {Kind::Float}), "int"});
    call.Return(static_cast<int64_t>(power));
}

void ReturnFinite(FunctionCall& call, double value, std::string_view function)
{
    // The shared check of the functions below: the root of -1 is NaN, the logarithm of 0 is minus
    // infinity and EXP(1000) is infinity, and each ends here as an error.
    if (!std::isfinite(value)) Fail(kInvalidMath, {function});
    call.Return(value);
}

void NumberFloor(FunctionCall& call) { call.Return(std::floor(call.Number(0))); }
void NumberCeiling(FunctionCall& call) { call.Return(std::ceil(call.Number(0))); }
void NumberRoot(FunctionCall& call) { ReturnFinite(call, std::sqrt(call.Number(0)), "SQRT"); }
void NumberSquare(FunctionCall& call) { ReturnFinite(call, call.Number(0) * call.Number(0), "SQUARE"); }
void NumberExponential(FunctionCall& call) { ReturnFinite(call, std::exp(call.Number(0)), "EXP"); }
void NumberLog10(FunctionCall& call) { ReturnFinite(call, std::log10(call.Number(0)), "LOG10"); }
void NumberPi(FunctionCall& call) { call.Return(std::numbers::pi); }

void NumberLog(FunctionCall& call)
{
    // A logarithm to a base is a quotient of natural ones: log(8) / log(2) is 3. Base 1 divides by
    // zero, which ReturnFinite then refuses.
    const double base = call.Has(1) ? std::log(call.Number(1)) : 1;
    ReturnFinite(call, std::log(call.Number(0)) / base, "LOG");
}

void NumberRandom(FunctionCall& call)
{
    // Each thread has its own generator, so calls need no lock. A seed restarts it: the same seed
    // gives the same number, and later calls without one go on from there.
    static thread_local std::mt19937_64 generator{std::random_device{}()};
    if (call.Has(0)) generator.seed(static_cast<uint64_t>(call.Integer(0)));
    call.Return(std::uniform_real_distribution<>()(generator));
}

// The entries with -1 take any number of arguments, and their code asks Has for the optional one.
// t_rand is marked Varies so that SQLite does not treat its result as constant.
constexpr NativeFunction kNumberFunctions[] = {
    {"t_divisor", 1, NumberDivisor},
    {"t_mod", 2, NumberModulo},
    {"t_scale", 2, NumberToScale},
    {"t_round", 2, NumberRound},
    {"t_round", 3, NumberRound},
    {"t_floor", 1, NumberFloor},
    {"t_ceiling", 1, NumberCeiling},
    {"t_power", 2, NumberPower},
    {"t_sqrt", 1, NumberRoot},
    {"t_square", 1, NumberSquare},
    {"t_exp", 1, NumberExponential},
    {"t_log", -1, NumberLog},
    {"t_log10", 1, NumberLog10},
    {"t_pi", 0, NumberPi},
    {"t_rand", -1, NumberRandom, NativeFunction::Varies},
};

}

std::span<const NativeFunction> NumberFunctions() { return kNumberFunctions; }

} // namespace sql
