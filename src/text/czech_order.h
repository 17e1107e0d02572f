// The one Czech order and letter case that database, data sets and grids share. Texts are UTF-8 or UTF-16.
#pragma once
#include <string>
#include <string_view>

namespace text {

// Indexes in stored databases depend on the order: raise this whenever any text sorts otherwise than before.
constexpr int kOrderVersion = 1;

// Letters with a place of their own: c < č, h < ch < i, r < ř, s < š, z < ž. Other accents count second, letter case
// not at all; digits stand before letters.
int Compare(std::string_view a, std::string_view b);
int Compare(std::u16string_view a, std::u16string_view b);
// Keys compare bytewise (unsigned) as their texts do under Compare; they hold no zero byte.
std::string SortKey(std::string_view s);
std::string SortKey(std::u16string_view s);
// Letter by letter, case ignored: "Chata" starts with "c".
bool StartsWith(std::string_view s, std::string_view prefix);
bool StartsWith(std::u16string_view s, std::u16string_view prefix);
std::string Upper(std::string_view s);
std::string Lower(std::string_view s);

}
