// Which values a profession has by its way of paying: the numeric code of its entry in code list 110, -1 without one.
#pragma once
#include <QString>

constexpr int kNoWayOfPaying = -1;

bool TakesProfessionField(int wayOfPaying, const QString& field); // true for fields that all have
bool HasBonusScale(int wayOfPaying);
QString OfferedWaysOfPaying(); // a condition on the code list, by the payroll parameters of the current period; empty: all
