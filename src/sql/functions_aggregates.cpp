// Aggregates: exact sums of decimals, joined texts in a given order, and the check that a subquery gives one value.
#include "sql/functions_impl.h"
#include "text/czech_order.h"
#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <memory>
#include <vector>

namespace sql {

namespace {

// SQLite aligns an aggregate's memory to 8 bytes only.
typedef __int128 WideInteger __attribute__((aligned(8)));

struct SumOfScale {
    int scale = 0;
    long double power = 1;
};

// Scale and power advance together, so scale 2 gets 100 and scale 18 gets 10^18. A long double
// holds these powers without rounding.
std::array<SumOfScale, kMostSumScale + 1> MakeScales()
{
    std::array<SumOfScale, kMostSumScale + 1> scales;
    long double power = 1;
    for (int scale = 0; scale <= kMostSumScale; ++scale, power *= 10) scales[static_cast<size_t>(scale)] = {scale, power};
    return scales;
}
// SQLite keeps pointers to these elements as the user data of the decimal sums and averages, so
// the array must live as long as the connections do.
const std::array<SumOfScale, kMostSumScale + 1> kScales = MakeScales();

// A double as the whole number of its last decimal place: added up so, nothing is lost.
struct ExactSum {
    // Counted in the last decimal place of the scale: 12.34 at scale 2 adds 1234. For t_avg it
    // holds plain whole numbers.
    WideInteger total;
    int64_t count;
};

// SQLite hands out the same block for a whole group, zeroed at first, and frees it by itself. No
// constructor or destructor runs, so zero bytes must be a valid start for State, and whatever
// State points to has to be released by the result code. It can throw, so the steps call it inside
// Guarded.
template <typename State> State& StateOf(sqlite3_context* context)
{
    void* memory = sqlite3_aggregate_context(context, sizeof(State));
    if (!memory) throw std::bad_alloc();
    return *static_cast<State*>(memory);
}

// Size 0 asks for the block without creating one: nullptr means that no step has stored anything,
// as in an empty group.
template <typename State> State* FinishedState(sqlite3_context* context)
{
    return static_cast<State*>(sqlite3_aggregate_context(context, 0));
}

__int128 InUnits(sqlite3_context* context, sqlite3_value* value)
{
    constexpr long double kLimit = 1e36L;
    const auto& scale = *static_cast<const SumOfScale*>(sqlite3_user_data(context));
    // 19.99 has no exact double, but multiplied by 100 and rounded it becomes exactly 1999, so
    // errors of single values cannot pile up in the sum.
    const long double units = std::rint(static_cast<long double>(sqlite3_value_double(value)) * scale.power);
    // The negated comparison refuses NaN too. The limit leaves room in 128 bits for at least 170
    // values of the largest size.
    if (!(std::fabs(units) < kLimit)) Fail(kOverflow, {TextOf(value), "decimal(38,0)"});
    return static_cast<__int128>(units);
}

// The sign is 1 for a row that enters and -1 for a row that leaves a window frame. NULL returns
// before StateOf, so a group of nothing but NULLs has no state and its result is NULL.
template <int sign> void AddExact(sqlite3_context* context, int, sqlite3_value** values)
{
    if (sqlite3_value_type(values[0]) == SQLITE_NULL) return;
    Guarded(context, [&] {
        ExactSum& sum = StateOf<ExactSum>(context);
        sum.total += sign * InUnits(context, values[0]);
        sum.count += sign;
    });
}

// Also gives the running result of a window, so it must leave the state as it is. Units 1999 and 1
// at scale 2 sum to 20 and average 10.
template <bool average> void ExactResult(sqlite3_context* context)
{
    const ExactSum* sum = FinishedState<ExactSum>(context);
    // The count falls back to 0 when a window frame has lost its last value; setting no result
    // means NULL.
    if (!sum || sum->count == 0) return;
    const auto& scale = *static_cast<const SumOfScale*>(sqlite3_user_data(context));
    const long double total = static_cast<long double>(sum->total) / scale.power;
    sqlite3_result_double(context, static_cast<double>(average ? total / static_cast<long double>(sum->count) : total));
}

// The average of whole numbers is a whole number.
void WholeAverage(sqlite3_context* context)
{
    const ExactSum* sum = FinishedState<ExactSum>(context);
    // Integer division cuts towards zero: 1 and 2 average 1, -1 and -2 average -1.
    if (sum && sum->count) sqlite3_result_int64(context, static_cast<sqlite3_int64>(sum->total / sum->count));
}

template <int sign> void AddWhole(sqlite3_context* context, int, sqlite3_value** values)
{
    if (sqlite3_value_type(values[0]) == SQLITE_NULL) return;
    Guarded(context, [&] {
        ExactSum& sum = StateOf<ExactSum>(context);
        sum.total += sign * static_cast<__int128>(sqlite3_value_int64(values[0]));
        sum.count += sign;
    });
}

// Plain sums instead of a running mean, so that a row leaving a window can be subtracted again.
struct Spread {
    long double sum, squares;
    int64_t count;
};

template <int sign> void AddSpread(sqlite3_context* context, int, sqlite3_value** values)
{
    if (sqlite3_value_type(values[0]) == SQLITE_NULL) return;
    Guarded(context, [&] {
        const long double value = sqlite3_value_double(values[0]);
        Spread spread;
        Spread& state = StateOf<Spread>(context);
        // The block is aligned to 8 bytes only, while a long double may want 16. The arithmetic
        // therefore runs on a local copy that is written back at the end.
        std::memcpy(&spread, &state, sizeof spread);
        spread.sum += sign * value;
        spread.squares += sign * value * value;
        spread.count += sign;
        std::memcpy(&state, &spread, sizeof spread);
    });
}

void SpreadResult(sqlite3_context* context)
{
    const void* memory = sqlite3_aggregate_context(context, 0);
    if (!memory) return;
    Spread spread;
    std::memcpy(&spread, memory, sizeof spread);
    // The divisor is count - 1, so a single value has no deviation and gives NULL. For 2, 4, 6:
    // sum 12, squares 56, variance (56 - 144 / 3) / 2 = 4, result 2.
    if (spread.count < 2) return;
    const long double count = static_cast<long double>(spread.count);
    const long double variance = (spread.squares - spread.sum * spread.sum / count) / (count - 1);
    // Rounding can push the variance of nearly equal values slightly below zero, and its root
    // would be NaN.
    sqlite3_result_double(context, static_cast<double>(std::sqrt(std::max(variance, 0.0L))));
}

// The only value of a subquery that may not give more.
struct SingleValue {
    sqlite3_value* value;
    bool found;
};

// There is no check for NULL: a NULL row counts as a row, and a second row fails even if it equals
// the first.
void TakeSingle(sqlite3_context* context, int, sqlite3_value** values)
{
    Guarded(context, [&] {
        SingleValue& single = StateOf<SingleValue>(context);
        if (std::exchange(single.found, true)) Fail(kSubqueryRows);
        // The arguments belong to SQLite and end with this call, so the state owns a duplicate
        // until SingleResult frees it.
        single.value = sqlite3_value_dup(values[0]);
    });
}

void SingleResult(sqlite3_context* context)
{
    const SingleValue* single = FinishedState<SingleValue>(context);
    if (!single || !single->value) return;
    sqlite3_result_value(context, single->value);
    sqlite3_value_free(single->value);
}

// STRING_AGG(text, separator) WITHIN GROUP (ORDER BY ..): arguments are text, separator, and for each key its value and whether it
// descends.
struct JoinedPart {
    std::string text;
    std::vector<Value> keys;
};
struct JoinedTexts {
    std::vector<JoinedPart> parts;
    // One flag for each key, at the same index as in JoinedPart::keys.
    std::vector<bool> descending;
    std::string separator;
};
constexpr int kFirstKey = 2;

// A NULL text is left out together with its separator. Separator and directions are read from the
// first text that is not NULL; those of later rows are ignored.
void CollectText(sqlite3_context* context, int count, sqlite3_value** values)
{
    if (sqlite3_value_type(values[0]) == SQLITE_NULL) return;
    Guarded(context, [&] {
        // Only a pointer lives in SQLite's block, because vectors and strings need a constructor;
        // zero bytes read as nullptr, which marks the first row.
        JoinedTexts*& joined = StateOf<JoinedTexts*>(context);
        if (!joined) {
            joined = new JoinedTexts;
            joined->separator = TextOf(values[1]);
            for (int i = kFirstKey; i < count; i += 2) joined->descending.push_back(sqlite3_value_int(values[i + 1]) != 0);
        }
        JoinedPart part{std::string(TextOf(values[0])), {}};
        for (int i = kFirstKey; i < count; i += 2) part.keys.push_back(ValueOf(values[i]));
        joined->parts.push_back(std::move(part));
    });
}

int CompareKeys(const Value& a, const Value& b)
{
    if (a.IsNull() || b.IsNull()) return int{b.IsNull()} - int{a.IsNull()}; // NULL comes first
    if (a.IsText() && b.IsText()) return text::Compare(a.Text(), b.Text());
    // Compared as integers, since large ones such as 2^53 and 2^53 + 1 would become equal as
    // doubles.
    if (a.IsInteger() && b.IsInteger()) return a.Integer() < b.Integer() ? -1 : a.Integer() > b.Integer();
    const auto number = [](const Value& value) {
        return value.IsInteger() ? static_cast<double>(value.Integer()) : value.IsDouble() ? value.Double() : 0;
    };
    return number(a) < number(b) ? -1 : number(a) > number(b);
}

void JoinedResult(sqlite3_context* context)
{
    auto** state = FinishedState<JoinedTexts*>(context);
    if (!state || !*state) return;
    // Takes ownership, so the texts are freed on leaving by whatever way.
    const std::unique_ptr<JoinedTexts> joined(*state);
    // Stable, so rows with equal keys, or with no keys given, stay in the order in which they
    // arrived. Descending turns the whole comparison round, which puts NULL last.
    std::stable_sort(joined->parts.begin(), joined->parts.end(), [&](const JoinedPart& a, const JoinedPart& b) {
        for (size_t i = 0; i < a.keys.size(); ++i) {
            const int order = CompareKeys(a.keys[i], b.keys[i]);
            if (order) return joined->descending[i] ? order > 0 : order < 0;
        }
        return false;
    });
    std::string result;
    for (const JoinedPart& part : joined->parts) {
        // Compares addresses and not texts, so an empty or repeated text still gets its separator.
        if (&part != &joined->parts.front()) result += joined->separator;
        result += part.text;
    }
    ReturnText(context, result);
}

using StepCode = void (*)(sqlite3_context*, int, sqlite3_value**);
using ResultCode = void (*)(sqlite3_context*);

// Without an inverse the value callback must be nullptr as well: SQLite takes both or neither, and
// then the function is a plain aggregate whose result runs once. SingleResult and JoinedResult
// rely on that, as they free their state.
void RegisterAggregate(sqlite3* db, const std::string& name, int arguments, StepCode step, ResultCode result, StepCode inverse = nullptr,
    const void* data = nullptr)
{
    constexpr int kFlags = SQLITE_UTF8 | SQLITE_DETERMINISTIC | SQLITE_INNOCUOUS;
    CheckRegistered(db,
        sqlite3_create_window_function(
            db, name.c_str(), arguments, kFlags, const_cast<void*>(data), step, result, inverse ? result : nullptr, inverse, nullptr));
}

}

void RegisterAggregates(sqlite3* db)
{
    // The loop has to go by reference, because the address of the element itself is handed to
    // SQLite.
    for (const SumOfScale& scale : kScales) {
        const std::string digits = std::to_string(scale.scale);
        RegisterAggregate(db, "t_sum" + digits, 1, AddExact<1>, ExactResult<false>, AddExact<-1>, &scale);
        RegisterAggregate(db, "t_avg" + digits, 1, AddExact<1>, ExactResult<true>, AddExact<-1>, &scale);
    }
    RegisterAggregate(db, "t_avg", 1, AddWhole<1>, WholeAverage, AddWhole<-1>);
    RegisterAggregate(db, "t_stdev", 1, AddSpread<1>, SpreadResult, AddSpread<-1>);
    RegisterAggregate(db, "t_single", 1, TakeSingle, SingleResult);
    RegisterAggregate(db, "t_string_agg", -1, CollectText, JoinedResult);
}

} // namespace sql
