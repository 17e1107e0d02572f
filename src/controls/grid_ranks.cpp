#include "controls/grid_ranks.h"
#include "data/order_keys.h"
#include "text/czech_order.h"
#include <QHash>
#include <algorithm>
#include <array>

namespace {
struct KeyedRecord {
    quint64 key;
    quint32 record;
};

// By bytes from the lowest, leaving out those that all keys share.
void SortByKey(std::vector<KeyedRecord>& items)
{
    std::vector<std::array<quint32, 256>> counts(8);
    for (auto& c : counts) c.fill(0);
    for (const KeyedRecord& item : items)
        for (int byte = 0; byte < 8; ++byte) ++counts[byte][(item.key >> (8 * byte)) & 255];
    std::vector<KeyedRecord> other(items.size());
    for (int byte = 0; byte < 8; ++byte) {
        auto& count = counts[byte];
        if (std::ranges::any_of(count, [&](quint32 n) { return n == items.size(); })) continue;
        quint32 start = 0;
        for (quint32& n : count) start += std::exchange(n, start);
        for (const KeyedRecord& item : items) other[count[(item.key >> (8 * byte)) & 255]++] = item;
        items.swap(other);
    }
}

quint64 PrefixOf(const std::string& key)
{
    quint64 prefix = 0;
    for (size_t i = 0; i < 8; ++i) prefix = prefix << 8 | (i < key.size() ? quint8(key[i]) : 0);
    return prefix;
}
}

quint32 TextRanks::IdOf(const QString& text)
{
    if (texts_.size() * 2 >= slots_.size()) Grow();
    const size_t hash = qHash(text);
    const size_t mask = slots_.size() - 1;
    for (size_t at = hash & mask;; at = (at + 1) & mask) {
        if (slots_[at] == 0) {
            texts_.push_back(text);
            hashes_.push_back(hash);
            slots_[at] = quint32(texts_.size());
            return slots_[at] - 1;
        }
        const quint32 id = slots_[at] - 1;
        if (hashes_[id] == hash && texts_[id] == text) return id;
    }
}

void TextRanks::Grow()
{
    slots_.assign(std::max<size_t>(64, slots_.size() * 4), 0);
    const size_t mask = slots_.size() - 1;
    for (quint32 id = 0; id < texts_.size(); ++id) {
        size_t at = hashes_[id] & mask;
        while (slots_[at]) at = (at + 1) & mask;
        slots_[at] = id + 1;
    }
}

void TextRanks::Arrange()
{
    const size_t known = keys_.size();
    if (known == texts_.size()) return;
    struct Item {
        quint64 prefix;
        quint32 id;
    };
    std::vector<Item> fresh;
    fresh.reserve(texts_.size() - known);
    keys_.reserve(texts_.size());
    for (size_t id = known; id < texts_.size(); ++id) {
        keys_.push_back(
            text::SortKey(std::u16string_view(reinterpret_cast<const char16_t*>(texts_[id].utf16()), size_t(texts_[id].size()))));
        fresh.push_back({PrefixOf(keys_.back()), quint32(id)});
    }
    std::ranges::sort(
        fresh, [this](const Item& a, const Item& b) { return a.prefix != b.prefix ? a.prefix < b.prefix : keys_[a.id] < keys_[b.id]; });
    const size_t middle = order_.size();
    for (const Item& item : fresh) order_.push_back(item.id);
    std::inplace_merge(
        order_.begin(), order_.begin() + qsizetype(middle), order_.end(), [this](quint32 a, quint32 b) { return keys_[a] < keys_[b]; });
    ranks_.resize(texts_.size());
    quint32 rank = 0;
    for (size_t i = 0; i < order_.size(); ++i) {
        if (i > 0 && keys_[order_[i]] != keys_[order_[i - 1]]) ++rank;
        ranks_[order_[i]] = rank;
    }
}

void ValueRanks::Build(int count, const Values& value)
{
    const auto isText = [](const Variant& v) {
        return v.GetType() == Variant::Type::Text || v.GetType() == Variant::Type::Bytes || v.GetType() == Variant::Type::Object;
    };
    ids_.assign(size_t(count), 0);
    built_ = true;
    int first = 0;
    while (first < count && value(first).IsNull()) ++first;
    if (first < count && isText(value(first))) return RankTexts(value);

    // Numbers are looked at several times, so they are laid side by side: the records lie all over the memory.
    std::vector<Variant> values;
    values.reserve(size_t(count));
    bool texts = false;
    for (int record = 0; record < count; ++record) {
        values.push_back(value(record));
        texts = texts || isText(values.back());
    }
    const Values copied = [&](int record) -> const Variant& { return values[size_t(record)]; };
    if (texts)
        RankTexts(copied);
    else
        RankNumbers(copied);
}

void ValueRanks::RankNumbers(const Values& value)
{
    rankOfId_.clear();
    sample_.assign(1, -1); // null is 0
    const std::vector<quint64> keys = OrderKeys(ids_.size(), [&](size_t record) -> const Variant& { return value(int(record)); });
    std::vector<KeyedRecord> items;
    items.reserve(ids_.size());
    for (quint32 record = 0; record < ids_.size(); ++record) {
        if (keys[record] == 0 && value(int(record)).IsNull())
            sample_[0] = int(record);
        else
            items.push_back({keys[record], record});
    }
    SortByKey(items);
    for (size_t i = 0; i < items.size(); ++i) {
        if (i == 0 || items[i].key != items[i - 1].key) sample_.push_back(int(items[i].record));
        ids_[items[i].record] = quint32(sample_.size() - 1);
    }
    rankCount_ = int(sample_.size());
}

void ValueRanks::RankTexts(const Values& value)
{
    for (size_t record = 0; record < ids_.size(); ++record) {
        const Variant& v = value(int(record));
        if (!v.IsNull()) ids_[record] = texts_.IdOf(v.ToText()) + 1;
    }
    texts_.Arrange();
    sample_.assign(size_t(texts_.Count()) + 1, -1);
    for (size_t record = 0; record < ids_.size(); ++record) sample_[ids_[record]] = int(record);
    rankOfId_.assign(sample_.size(), 0);
    for (quint32 id = 1; id < rankOfId_.size(); ++id) rankOfId_[id] = texts_.Rank(id - 1) + 1;
    rankCount_ = int(sample_.size());
}

void ValueRanks::Sort(std::vector<int>& records, bool descending) const
{
    std::vector<quint32> start(size_t(rankCount_) + 1, 0);
    std::vector<quint32> ranks(records.size());
    for (size_t i = 0; i < records.size(); ++i) {
        const quint32 rank = Rank(records[i]);
        ranks[i] = descending ? quint32(rankCount_) - 1 - rank : rank;
        ++start[ranks[i] + 1];
    }
    for (size_t i = 1; i < start.size(); ++i) start[i] += start[i - 1];
    std::vector<int> sorted(records.size());
    for (size_t i = 0; i < records.size(); ++i) sorted[start[ranks[i]]++] = records[i];
    records.swap(sorted);
}
