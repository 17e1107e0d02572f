#include "text/czech_order.h"
#include <gtest/gtest.h>
#include <vector>

TEST(CzechOrder, ComparesAndKeysAlike)
{
    // Each stands before the next; texts in one row differ in letter case only.
    const std::vector<std::vector<std::string>> order = {{""}, {" "}, {"-"}, {"„"}, {"1"}, {"9"}, {"a", "A"}, {"á", "Á"}, {"ab"}, {"áb"},
        {"abc", "ABC"}, {"c"}, {"cz"}, {"č", "Č"}, {"čb"}, {"d"}, {"ď"}, {"da"}, {"e"}, {"é"}, {"ě"}, {"h"}, {"hz"},
        {"ch", "Ch", "CH", "cH"}, {"chyba"}, {"i"}, {"Nguyen"}, {"Nguyễn", "NGUYỄN"}, {"r"}, {"rz"}, {"ř"}, {"s"}, {"š"}, {"u"}, {"ú"},
        {"ů"}, {"uz"}, {"z"}, {"zz"}, {"ž", "Ž"}, {"Щ", "щ"}, {"Я"}, {"\xF0\x9F\x98\x80"}};
    auto sign = [](int n) { return (n > 0) - (n < 0); };
    for (size_t i = 0; i < order.size(); ++i)
        for (size_t j = 0; j < order.size(); ++j)
            for (const std::string& a : order[i])
                for (const std::string& b : order[j]) {
                    int expected = sign(int(i) - int(j));
                    EXPECT_EQ(text::Compare(a, b), expected) << a << " " << b;
                    EXPECT_EQ(sign(text::SortKey(a).compare(text::SortKey(b))), expected) << "keys of " << a << " " << b;
                }
    EXPECT_EQ(text::Compare(u"chléb", u"CHLÉB"), 0);
    EXPECT_EQ(text::SortKey(u"Žluťoučký"), text::SortKey("žluťoučký"));
}

TEST(CzechOrder, BrokenTextHasAPlaceToo)
{
    for (std::string broken : {"\xC4", "a\xE2\x82", "\xFF\xFE", "\x80z"}) {
        EXPECT_EQ(text::Compare(broken, broken), 0);
        EXPECT_GT(text::Compare(broken + "a", broken), 0);
        EXPECT_EQ(text::Lower(broken), broken);
    }
}

TEST(CzechOrder, PrefixAndCase)
{
    EXPECT_TRUE(text::StartsWith("Chalupa", "c"));
    EXPECT_TRUE(text::StartsWith("ŘÍHA Jan", "říha"));
    EXPECT_FALSE(text::StartsWith("Řiha", "ří"));
    EXPECT_FALSE(text::StartsWith("No", "Nov"));
    EXPECT_EQ(text::Upper("příliš žluťoučký kůň ß"), "PŘÍLIŠ ŽLUŤOUČKÝ KŮŇ ß");
    EXPECT_EQ(text::Lower("ĎÁBELSKÉ ÓDY Щ Ł"), "ďábelské ódy щ ł");
}
