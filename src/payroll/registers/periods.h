// Periods: whole numbers YYYYMM, the keys of cisObdobi.
#pragma once
#include "base/variant.h"

constexpr const char* kMonthNames[] = {
    "Leden", "Únor", "Březen", "Duben", "Květen", "Červen", "Červenec", "Srpen", "Září", "Říjen", "Listopad", "Prosinec"};
constexpr int kFirstObdobi = 200001, kLastObdobi = 210001; // what has no other limits holds in between

int IncObdobi(int obdId, int months); // months may be negative
int ShiftObdobi(int obdId, int step); // a step over the year's end always gives its first or last month
QDate FirstDayOf(int obdId);
QDate LastDayOf(int obdId);
int DateToObdobi(const Variant& date, int fallback = 0); // the fallback for null
QString FormatObdobi(int obdId, bool yearFirst, QChar separator); // 2024/5 or 5/2024
