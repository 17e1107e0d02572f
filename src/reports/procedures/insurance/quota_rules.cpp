/*
 * Answers which status an employee has in a month and the most that is paid for it, from tables
 * ordered by the time from which a row holds. StatusIn turns disability records into a status
 * number by the rules that StatusesOf picked for a year; the same number then chooses the amount
 * in MostPaidFor.
 */
#include "reports/procedures/insurance/quota_rules.h"
#include <algorithm>

namespace {

// A status's number is its place here plus one, and the limits below use the same order. Any
// decision gives status 1 under these rules; the others come from pensions.
constexpr QuotaStatuses kStatuses{
    0, true, 1, 1, {{Disadvantaged, "OZZ", {}}, {Disabled, "OZP12", {31, 41, 42}}, {Severe, "TZP", {32, 43}}}};
constexpr QuotaStatuses kFormerStatuses[] = {{0, false, 1, 2, {{Disabled, "OZP", {11, 21}}, {Severe, "TZP", {}}, {Disabled, "TZP", {}}}},
    {2005, false, 1, 2, {{Disabled, "OZP", {11, 21, 31, 41}}, {Severe, "TZP", {12, 22, 32, 42}}, {Disabled, "TZP", {43}}}},
    {2009, false, 1, 2, {{Disabled, "ZZ", {}}, {Severe, "TZP", {12, 22, 32, 42}}, {Disabled, "ČID", {11, 21, 31, 41, 43}}}},
    {2010, true, 1, 1, {{Disabled, "ZZ", {}}, {Severe, "TZP", {12, 22, 32, 43}}, {Disabled, "OZP12", {11, 21, 31, 41, 42}}}},
    {2015, true, 1, 1, {{Disadvantaged, "OZZ", {}}, {Severe, "TZP", {12, 22, 32, 43}}, {Disabled, "OZP12", {11, 21, 31, 41, 42}}}}};

// The most that is paid for a month, by the number of the status
struct Limits {
    int from; // the period
    double most[3];
};
// Rows must stay in ascending order and begin with 0, because ValidIn searches from the back and
// expects to find one.
constexpr Limits kLimits[] = {{0, {5000, 8000, 8000}}, {201604, {5000, 8800, 8800}}, {201701, {5000, 9500, 9500}},
    {201801, {5000, 12000, 12000}}, {202001, {5000, 12800, 12800}}, {202010, {5000, 13600, 13600}}, {202207, {5000, 14200, 14200}},
    {202401, {5000, 15700, 15700}}, {202501, {5000, 17300, 17300}}, {202601, {5000, 18600, 18600}}};
constexpr Limits kFormerLimits[] = {{0, {6500, 9000, 0}}, {200901, {8000, 8000, 8000}}, {201501, {5000, 8000, 8000}},
    {201604, {5000, 8800, 8800}}, {201701, {5000, 9500, 9500}}};

template <typename Row, size_t n> const Row& ValidIn(const Row (&rows)[n], int time)
{
    // Takes the latest row that has begun: period 202209 finds the one from 202207.
    return *std::find_if(std::rbegin(rows), std::rend(rows), [&](const Row& row) { return row.from <= time; });
}

}

const QuotaStatuses& StatusesOf(int year, bool isFormer) { return isFormer ? ValidIn(kFormerStatuses, year) : kStatuses; }

double MostPaidFor(int status, int period, bool isFormer)
{
    // The status must be 1 to 3; 0, which StatusIn gives for none, has no place in the row.
    return (isFormer ? ValidIn(kFormerLimits, period) : ValidIn(kLimits, period)).most[status - 1];
}

StatusOfMonth StatusIn(const DaysOfMonth& month, const std::vector<Disability>& records, const QuotaStatuses& rules)
{
    const auto numberOf = [&](const Disability& record) {
        if (!record.isPension) return record.code == 1 ? rules.firstDecision : rules.otherDecisions;
        // The first status that lists the pension's code wins.
        for (int i = 0; i < 3; ++i)
            if (std::ranges::count(rules.statuses[i].pensions, record.code)) return i + 1;
        return 0;
    };
    StatusOfMonth found;
    // The preferred kind of record goes first. Within it a later record replaces an earlier one;
    // in the second round a record counts only while no status is found.
    for (const bool arePensions : {rules.pensionsFirst, !rules.pensionsFirst})
        for (const Disability& record : records) {
            const int number = numberOf(record);
            if (record.isPension != arePensions || number == 0 || !record.IsIn(month)) continue;
            if (arePensions == rules.pensionsFirst || found.number == 0) {
                found.number = number;
                found.from = record.from;
                found.to = record.to;
            }
            // Any record that gives a status and applies in the month can set this, even one whose
            // status was not taken. An invalid end date means an open end.
            found.lasts = found.lasts || !record.to.isValid() || record.to >= month.last;
        }
    return found;
}
