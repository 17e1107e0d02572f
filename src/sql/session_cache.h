// Keeps the trees of texts that were run before, for texts that differ in their literals only.
#pragma once
#include "sql/ast.h"
#include "sql/lexer.h"
#include <list>
#include <memory>
#include <unordered_map>

namespace sql {

class StatementCache {
public:
    // The tree for a text; `signature` says which parameters it has. Parses it if no kept tree fits.
    std::shared_ptr<const Batch> Find(
        std::string_view text, const NormalisedText& normalised, const std::string& signature, const std::vector<std::string>& parameters);

private:
    struct Entry {
        std::string key;
        std::shared_ptr<const Batch> batch;
    };
    std::list<Entry> entries_; // the one used last comes first
    std::unordered_map<std::string_view, std::list<Entry>::iterator> byKey_;
    std::string key_; // its memory is reused
};

} // namespace sql
