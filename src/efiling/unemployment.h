// What the labour office wants to know of those who left, however it is told.
#pragma once
#include "base/variant.h"
#include <QDate>
#include <vector>

struct InsuredTime {
    QDate from, to;
};
std::vector<InsuredTime> ReadInsuredTimes(const Variant& employment, QDate end); // of the last 24 months; months that touch are one
Variant ReadNetEarnings(const Variant& employment, QDate end); // a month's, on average; null: the last month has none
