#include "sql/session_cache.h"
#include "sql/parser.h"
#include <algorithm>

namespace sql {

std::shared_ptr<const Batch> StatementCache::Find(
    std::string_view text, const NormalisedText& normalised, const std::string& signature, const std::vector<std::string>& parameters)
{
    constexpr size_t kCapacity = 500;
    key_ = signature;
    key_ += '\n';
    key_ += normalised.key;
    const auto found = byKey_.find(key_);
    if (found != byKey_.end()) {
        const auto entry = found->second;
        const auto isWrittenAlike = [&](const FixedLiteral& fixed) {
            return normalised.literals[static_cast<size_t>(fixed.slot)].text == fixed.text;
        };
        const auto& fixed = entry->batch->fixedLiterals;
        if (std::all_of(fixed.begin(), fixed.end(), isWrittenAlike)) {
            entries_.splice(entries_.begin(), entries_, entry);
            return entry->batch;
        }
        byKey_.erase(found);
        entries_.erase(entry);
    }
    std::shared_ptr<const Batch> batch = ParseBatch(text, parameters);
    if (!batch->cacheable) return batch;
    entries_.push_front({key_, batch});
    byKey_[entries_.front().key] = entries_.begin();
    if (entries_.size() > kCapacity) {
        byKey_.erase(entries_.back().key);
        entries_.pop_back();
    }
    return batch;
}

} // namespace sql
