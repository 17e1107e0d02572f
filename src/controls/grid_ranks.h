// Ranks the values of one column, so that rows sort, group and filter by comparing integers.
#pragma once
#include "base/variant.h"
#include <functional>
#include <string>
#include <vector>

// Records lie all over the memory. Who goes through a whole column asks early for what comes next, and need not wait for it.
constexpr int kFetchAhead = 16;
inline void FetchAhead(const Variant& value) { __builtin_prefetch(&value); }

// Distinct texts with their place in the Czech order. It only grows, so that a changed row costs one text, not all.
class TextRanks {
public:
    quint32 IdOf(const QString& text); // new texts get their rank with the next Arrange
    void Arrange();
    quint32 Rank(quint32 id) const { return ranks_[id]; }
    int Count() const { return int(texts_.size()); }
    const QString& Text(quint32 id) const { return texts_[id]; }
    void Clear() { *this = {}; }

private:
    void Grow();

    std::vector<QString> texts_;
    std::vector<size_t> hashes_;
    std::vector<std::string> keys_;
    std::vector<quint32> ranks_; // by id; texts that differ by letter case only share one
    std::vector<quint32> order_; // ids in their order
    std::vector<quint32> slots_; // open hash table of id + 1
};

class ValueRanks {
public:
    // Nulls rank lowest, then numbers and dates, or texts in the Czech order when any value is a text.
    void Build(int count, const std::function<const Variant&(int)>& value);
    bool IsBuilt() const { return built_; }
    void Forget() { built_ = false; } // the values may have changed; known texts keep their order
    void Clear() { *this = {}; }

    quint32 Rank(int record) const { return rankOfId_.empty() ? ids_[record] : rankOfId_[ids_[record]]; }
    // Equal ids mean equal values, to the letter; any record that holds the value stands for it.
    quint32 Id(int record) const { return ids_[record]; }
    int IdCount() const { return int(sample_.size()); }
    int SampleOf(quint32 id) const { return sample_[id]; } // -1: no record holds it any more

    // Sorts the records by rank; records of equal rank keep their order.
    void Sort(std::vector<int>& records, bool descending) const;

private:
    using Values = std::function<const Variant&(int)>;
    void RankNumbers(const Values& value);
    void RankTexts(const Values& value);

    bool built_ = false;
    int rankCount_ = 0;
    std::vector<quint32> ids_; // by record
    std::vector<quint32> rankOfId_; // empty when ids are ranks
    std::vector<int> sample_;
    TextRanks texts_;
};
