// Sorting and finding by integers instead of texts.
#pragma once
#include "base/variant.h"
#include <functional>
#include <vector>

// Integers that compare as the values do under Variant::Compare; null gives 0. Each distinct text is collated once.
std::vector<quint64> OrderKeys(size_t count, const std::function<const Variant&(size_t)>& value);

// Equal values of one column give equal hashes.
size_t KeyHash(const Variant& value, size_t seed = 0);

// Finds slots by the hash of their key. It holds no keys: who asks compares what it finds.
class KeyIndex {
public:
    void Reserve(size_t count);
    void Add(int slot, size_t hash);
    void Remove(int slot, size_t hash);
    template <typename Visit> void Find(size_t hash, Visit visit) const // until `visit` answers false
    {
        if (heads_.empty()) return;
        for (int slot = heads_[hash & (heads_.size() - 1)]; slot >= 0; slot = entries_[size_t(slot)].next)
            if (entries_[size_t(slot)].hash == hash && !visit(slot)) return;
    }

private:
    struct Entry {
        size_t hash = 0;
        int next = kAbsent;
    };
    static constexpr int kEnd = -1, kAbsent = -2;
    std::vector<int> heads_;
    std::vector<Entry> entries_; // by slot
    size_t count_ = 0;
};
