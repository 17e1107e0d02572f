// Comparing names: tables, columns, variables are the same in any letter case, Czech letters included.
#pragma once
#include <map>
#include <string>
#include <string_view>

namespace sql {

// The form under which names are looked up.
std::string FoldName(std::string_view name);
bool SameName(std::string_view a, std::string_view b);

struct NameLess {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const;
};
template <typename T> using NameMap = std::map<std::string, T, NameLess>;

// "name" with inner quotes doubled, for SQLite's text.
std::string QuoteName(std::string_view name);
// Each $ in `text` becomes the quoted name of an attached file.
std::string WithFile(std::string_view text, std::string_view file);
// 'text' with inner quotes doubled.
std::string QuoteText(std::string_view text);

} // namespace sql
