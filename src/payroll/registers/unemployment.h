// What the labour office wants to know of those who left, however it is told.
#pragma once
#include "base/variant.h"
#include <QDate>
#include <functional>
#include <vector>

struct InsuredTime {
    QDate from, to;
};
std::vector<InsuredTime> ReadInsuredTimes(const Variant& employment, QDate end); // of the last 24 months; months that touch are one
Variant ReadNetEarnings(const Variant& employment, QDate end); // a month's, on average; null: the last month has none

constexpr int kToldTimes = 12; // places that documents have for them
// A finding when a record was built before the payroll of the last month, whose days and earnings it lacks; else when nobody knows of
// months, as before the program was used; else empty. `told`: the time in a place, from 1.
QString FindLackForSupport(
    const Variant& employment, const Variant& end, const Variant& earnings, const std::function<InsuredTime(int place)>& told);

QString ListMonths(const std::vector<int>& months); // in their order: "5/2024 až 12/2025, 3/2026"
