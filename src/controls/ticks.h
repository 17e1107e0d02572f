// Which items of a list are ticked, as one value: a number with one bit an item. Lists of more than 63 items, which no number
// holds, become a text of 1 and 0.
#pragma once
#include "base/variant.h"
#include <vector>

constexpr size_t kMostTickBits = 63;

inline Variant TicksValue(const std::vector<bool>& ticks)
{
    qint64 bits = 0;
    QString text;
    for (size_t i = 0; i < ticks.size(); ++i) {
        if (i < kMostTickBits) bits |= qint64(ticks[i]) << i;
        text += ticks[i] ? '1' : '0';
    }
    return ticks.size() > kMostTickBits ? Variant(text) : Variant(bits);
}

inline std::vector<bool> TicksOf(const Variant& value, size_t count)
{
    std::vector<bool> ticks(count);
    const QString text = count > kMostTickBits ? value.ToText() : QString();
    const bool written = size_t(text.size()) == count;
    const qint64 bits = written ? 0 : value.ToInt();
    for (size_t i = 0; i < count; ++i) ticks[i] = written ? text[qsizetype(i)] == '1' : i < kMostTickBits && (bits >> i & 1);
    return ticks;
}
