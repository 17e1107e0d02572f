#include "data/database.h"
#include "payroll/calc/code_list.h"
#include <QTemporaryDir>
#include <gtest/gtest.h>

TEST(CodeList, HoldsTheSameCodesHereAndInSQL)
{
    struct Case {
        CodeList codes;
        std::vector<int> ranges; // first and last code of each
    };
    const Case cases[] = {
        {"130 11", {1100, 1199, 1300, 1309}},
        {"301-319 !310", {3010, 3099, 3110, 3199}},
        {"!1313 13", {1300, 1312, 1314, 1399}},
        {"0990 05-08", {500, 899, 990, 990}},
        {"0-71 7900", {0, 7199, 7900, 7900}},
        {"", {}},
    };
    const QTemporaryDir folder;
    const auto database = OpenEmbeddedDatabase(folder.filePath("codes.db"), {.create = true, .group = {}});
    std::vector<Variant> all;
    for (int code = 0; code <= 9999; ++code) all.emplace_back(code);
    database->Execute("CREATE TABLE codes (code int)");
    database->InsertRows("codes", {"code"}, all);
    for (const Case& c : cases) {
        std::vector<int> expected, here, inSQL;
        for (size_t i = 0; i < c.ranges.size(); i += 2)
            for (int code = c.ranges[i]; code <= c.ranges[i + 1]; ++code) expected.push_back(code);
        for (int code = 0; code <= 9999; ++code)
            if (c.codes.Has(code)) here.push_back(code);
        const SqlResult found = database->Execute("SELECT code FROM codes WHERE " + c.codes.In("code") + " ORDER BY code");
        for (int row = 0; row < found.sets.at(0).Rows(); ++row) inSQL.push_back(int(found.sets[0].At(row, 0).ToInt()));
        EXPECT_EQ(here, expected) << c.codes.In("code").toStdString();
        EXPECT_EQ(inSQL, expected) << c.codes.In("code").toStdString();
    }
}
