// Amounts are crowns in the database, and whole hellers wherever they are added up or compared.
#pragma once
#include "base/variant.h"
#include <cmath>

inline qint64 Hellers(const Variant& crowns) { return std::llround(crowns.ToDouble() * 100); }
inline double ToCrowns(qint64 hellers) { return double(hellers) / 100; }
