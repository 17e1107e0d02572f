// UTF-8 texts letter by letter, as T-SQL counts and compares them inside LIKE, CHARINDEX, REPLACE and their like.
#pragma once
#include <cstddef>
#include <string>
#include <string_view>

namespace sql {

// The letter at `at`, which must lie before `end`; moves behind it. A byte that is no UTF-8 is a letter of its own.
char32_t NextLetter(const char*& at, const char* end);
void AppendLetter(std::string& text, char32_t letter);
// The same for both cases of a letter.
char32_t FoldLetter(char32_t letter);

size_t CountLetters(std::string_view text);
// How many bytes the first `letters` take.
size_t BytesOfLetters(std::string_view text, size_t letters);

// Where `sought` stands in `text` from the byte `from` on, in any letter case; npos = nowhere. `length` becomes the bytes it takes there.
size_t FindLetters(std::string_view text, std::string_view sought, size_t from, size_t& length);

std::string_view WithoutTrailingBlanks(std::string_view text);

} // namespace sql
