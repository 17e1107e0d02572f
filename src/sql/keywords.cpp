#include "sql/keywords.h"
#include <algorithm>
#include <array>
#include <string>
#include <unordered_map>

namespace sql {

namespace {

constexpr std::string_view kWordNames[] = {"",
#define KORVAT_SQL_WORD(name) #name,
    KORVAT_SQL_WORDS(KORVAT_SQL_WORD)
#undef KORVAT_SQL_WORD
};
constexpr size_t kLongestWord = 17;

std::string Capitals(std::string_view text)
{
    std::string out(text);
    for (char& c : out) c = c >= 'a' && c <= 'z' ? static_cast<char>(c - 32) : c;
    return out;
}

struct WordTable {
    std::array<std::string, std::size(kWordNames)> texts;
    std::unordered_map<std::string_view, Word> words;

    WordTable()
    {
        for (size_t i = 1; i < texts.size(); ++i) {
            texts[i] = Capitals(kWordNames[i]);
            words.emplace(texts[i], static_cast<Word>(i));
        }
    }
};

const WordTable& Words()
{
    static const WordTable table;
    return table;
}

}

Word FindWord(std::string_view text)
{
    if (text.size() < 2 || text.size() > kLongestWord) return Word::None;
    const auto& words = Words().words;
    const auto found = words.find(Capitals(text));
    return found == words.end() ? Word::None : found->second;
}

std::string_view WordText(Word word) { return Words().texts[static_cast<size_t>(word)]; }

} // namespace sql
