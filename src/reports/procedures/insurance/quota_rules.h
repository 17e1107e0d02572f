// Who counts as disabled for the quota, and what is paid for him at most: these rules change every few years.
#pragma once
#include "reports/procedures/insurance/disabled_months.h"

// Whom a status counts as. The former forms (`isFormer`) call the same columns otherwise.
enum QuotaColumn { Everybody, Disabled, Severe, Disadvantaged, ColumnCount };
constexpr const char* kColumnNames[] = {"", "OZP", "TZP", "OZZ"};

// A status has a number, by which the lists name it. Pensions give it, by their codes in the list of pensions.
struct QuotaStatus {
    QuotaColumn column;
    const char* name; // in the list of contributions
    std::array<int, 5> pensions;
};
struct QuotaStatuses {
    int from; // the year
    bool pensionsFirst; // else offices' decisions: the others only give a status to who has none
    int firstDecision, otherDecisions; // the status of who has a decision with code 1, or another
    QuotaStatus statuses[3];
};
const QuotaStatuses& StatusesOf(int year, bool isFormer);
double MostPaidFor(int status, int period, bool isFormer); // in a month

struct StatusOfMonth {
    int number = 0; // none
    QDate from, to;
    bool lasts = false; // beyond the month
};
StatusOfMonth StatusIn(const DaysOfMonth& month, const std::vector<Disability>& records, const QuotaStatuses& rules);
