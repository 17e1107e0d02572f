// Sorting and finding by integers instead of texts.
#include "data/order_keys.h"
#include "text/czech_order.h"
#include <QHash>
#include <algorithm>
#include <bit>
#include <numeric>

namespace {

using Values = std::function<const Variant&(size_t)>;
constexpr quint64 kTopBit = quint64(1) << 63;

std::string CollationKey(const QString& text)
{
    return text::SortKey(std::u16string_view(reinterpret_cast<const char16_t*>(text.utf16()), size_t(text.size())));
}

// Turns doubles into integers that sort the same way. The bits of a positive double already rise
// with its value, so it only gets the top bit, which lifts it above the negative ones. Those of a
// negative double rise with its magnitude, so all are flipped: 1.0 goes from 0x3FF0... to
// 0xBFF0..., -1.0 from 0xBFF0... to 0x400F..., -2.0 from 0xC000... to 0x3FFF...
quint64 NumberKey(double value)
{
    quint64 bits = std::bit_cast<quint64>(value + 0.0); // turns -0 into 0
    return bits & kTopBit ? ~bits : bits | kTopBit;
}

// A distinct text. Most comparisons end within the first eight bytes of its key, which stand in one number.
struct Collated {
    Collated(std::string collated, quint32 number)
        : key(std::move(collated))
        , number(number)
    {
        // The first byte lands highest, so the numbers compare as the strings do byte by byte.
        // Short keys are filled with zeros: "ab" gives 0x6162000000000000. Ties are left to the
        // whole key.
        for (size_t i = 0; i < sizeof start; ++i) start = start << 8 | (i < key.size() ? quint8(key[i]) : 0);
    }
    bool operator<(const Collated& other) const { return start != other.start ? start < other.start : key < other.key; }
    quint64 start = 0;
    std::string key;
    quint32 number;
};

// Each value first gets the number of its distinct text plus one, which is swapped for a rank
// after sorting; 0 stays with null throughout. The texts b, null, a, b get 1, 0, 2, 1 and end as
// 2, 0, 1, 2.
std::vector<quint64> TextKeys(size_t count, const Values& value)
{
    QHash<QString, quint32> numbers;
    std::vector<quint64> keys(count);
    std::vector<Collated> texts;
    for (size_t i = 0; i < count; ++i) {
        const Variant& v = value(i);
        if (v.IsNull()) continue;
        QString text = v.ToText();
        auto found = numbers.constFind(text);
        if (found == numbers.constEnd()) {
            found = numbers.insert(text, quint32(texts.size()));
            texts.emplace_back(CollationKey(text), *found);
        }
        keys[i] = *found + 1;
    }
    std::sort(texts.begin(), texts.end());
    std::vector<quint64> ranks(texts.size() + 1);
    quint64 rank = 0;
    for (size_t i = 0; i < texts.size(); ++i) {
        // Different texts with one collation key share a rank.
        if (i == 0 || texts[i].key != texts[i - 1].key) ++rank;
        ranks[texts[i].number + 1] = rank;
    }
    for (quint64& key : keys) key = ranks[key];
    return keys;
}

std::vector<quint64> MixedKeys(size_t count, const Values& value)
{
    std::vector<size_t> order(count);
    std::iota(order.begin(), order.end(), size_t(0));
    // Values of several kinds may contradict each other, which only a merging sort bears.
    std::stable_sort(order.begin(), order.end(), [&](size_t a, size_t b) { return Variant::Compare(value(a), value(b)) < 0; });
    std::vector<quint64> keys(count);
    quint64 rank = 0;
    for (size_t i = 0; i < count; ++i) {
        if (value(order[i]).IsNull()) continue;
        if (i == 0 || Variant::Compare(value(order[i - 1]), value(order[i])) != 0) ++rank;
        keys[order[i]] = rank;
    }
    return keys;
}

}

std::vector<quint64> OrderKeys(size_t count, const Values& value)
{
    using Type = Variant::Type;
    bool texts = false, integers = false, numbers = false, others = false;
    for (size_t i = 0; i < count; ++i) {
        Type type = value(i).GetType();
        texts |= type == Type::Text;
        integers |= type == Type::Integer;
        numbers |= type == Type::Double || type == Type::DateTime || type == Type::Boolean;
        others |= type == Type::Bytes || type == Type::Object;
    }
    // Integers among other numbers don't count as a mixture; they all go through NumberKey below.
    if (others || (texts && (integers || numbers))) return MixedKeys(count, value);
    if (texts) return TextKeys(count, value);
    std::vector<quint64> keys(count);
    for (size_t i = 0; i < count; ++i) {
        const Variant& v = value(i);
        // Flipping the top bit puts negative integers first: -1 becomes 0x7FFF..., 0 becomes
        // 0x8000...
        if (!v.IsNull()) keys[i] = numbers ? NumberKey(v.ToDouble()) : quint64(v.ToInt()) ^ kTopBit;
    }
    return keys;
}

size_t KeyHash(const Variant& value, size_t seed)
{
    switch (value.GetType()) {
    case Variant::Type::Null: return qHashMulti(seed, 0);
    case Variant::Type::Text: return qHashMulti(seed, std::hash<std::string>()(CollationKey(value.ToText())));
    case Variant::Type::Bytes: return qHashMulti(seed, value.ToBytes());
    case Variant::Type::Object: return qHashMulti(seed, value.ToObject());
    // Integers, doubles, dates and booleans take one path, so that 1 and 1.0 get the same hash.
    default: return qHashMulti(seed, NumberKey(value.ToDouble()));
    }
}

void KeyIndex::Reserve(size_t count)
{
    // A power of two, so that a mask can choose the chain: 65 slots get 128 heads.
    size_t size = std::bit_ceil(std::max<size_t>(count, 64));
    if (size <= heads_.size()) return;
    heads_.assign(size, kEnd);
    // The chains are linked anew from the stored hashes, so no keys are needed here.
    for (size_t slot = 0; slot < entries_.size(); ++slot) {
        Entry& entry = entries_[slot];
        if (entry.next == kAbsent) continue;
        entry.next = std::exchange(heads_[entry.hash & (size - 1)], int(slot));
    }
}

void KeyIndex::Add(int slot, size_t hash)
{
    Reserve(++count_);
    if (entries_.size() <= size_t(slot)) entries_.resize(std::max(size_t(slot) + 1, entries_.size() * 2));
    // The new slot becomes the head of its chain. It must not be in the index already: a head
    // added again would point to itself, and Find would never end.
    entries_[size_t(slot)] = {hash, std::exchange(heads_[hash & (heads_.size() - 1)], slot)};
}

void KeyIndex::Remove(int slot, size_t hash)
{
    // The hash must be the one given to Add, or the search runs through another chain and removes
    // nothing.
    int* link = &heads_[hash & (heads_.size() - 1)];
    while (*link >= 0 && *link != slot) link = &entries_[size_t(*link)].next;
    if (*link < 0) return;
    *link = std::exchange(entries_[size_t(slot)].next, kAbsent);
    --count_;
}
