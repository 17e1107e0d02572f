// What an export remembers, and what the next one is offered.
#include "exports/batch.h"
#include <test_session.h>

TEST_F(DatabaseTest, TheNewestBatchOfAGroupIsFound)
{
    const auto formats = ReadExportFormats("PLATBY", "HPU");
    ASSERT_GT(formats.size(), 1u);
    const auto add = [&](const ExportFormat& format, int fkId, bool central, std::map<QString, Variant> values) {
        return AddBatch({.format = format,
            .period = 202605,
            .central = central,
            .fkId = fkId,
            .fileName = "/tmp/příkazy.kpc",
            .values = std::move(values)});
    };
    EXPECT_FALSE(FindLastBatch({"PLATBY", "HPU"}));
    const int first = add(formats[0], 7, false, {{"eipHodnI1", 3}, {"eipHodnD1", DateTime(QDate(2026, 6, 10))}, {"eipHodnS2", "X'"}});
    const int second = add(formats[1], 8, false, {});
    const int central = add(formats[0], 0, true, {});
    // Batches added in quick succession must still have different times, or the newest of them
    // would be undecided.
    EXPECT_EQ(Value("SELECT COUNT(DISTINCT eipDatExp) FROM eiParams").ToInt(), 3);

    const ExportBatch batch = ReadBatch(first);
    EXPECT_EQ(batch.Value("eipHodnI1").ToInt(), 3);
    EXPECT_EQ(batch.Value("eipHodnD1").ToDate(), QDate(2026, 6, 10));
    // The quote has to survive the way into the database and back.
    EXPECT_EQ(batch.Value("eipHodnS2").ToText(), "X'");
    // A value that wasn't given reads as NULL and isn't an error.
    EXPECT_TRUE(batch.Value("eipHodnS1").IsNull());
    EXPECT_FALSE(batch.exported);
    EXPECT_EQ(batch.format.code, formats[0].code);
    EXPECT_EQ(batch.fileName, "/tmp/příkazy.kpc");

    // The central batch is newer, but a search that doesn't ask for central ones passes over it.
    EXPECT_EQ(FindLastBatch({"PLATBY", "HPU"})->id, second);
    EXPECT_EQ(FindLastBatch({.group = "PLATBY", .subgroup = "HPU", .formatId = formats[0].id})->id, first);
    // fkId 7 narrows the search to the first batch, although the second is newer.
    EXPECT_EQ(FindLastBatch({.group = "PLATBY", .subgroup = "HPU", .fkId = 7})->id, first);
    EXPECT_EQ(FindLastBatch({.group = "PLATBY", .subgroup = "HPU", .central = true})->id, central);
    EXPECT_THROW(ReadBatch(central + 1), Error);

    GetDB().Run("UPDATE eiParams SET eipDatExp='2072-01-02' WHERE eipId=@id", {{"id", first}}); // mistyped
    // A batch dated 2072 must not push the next one past it: the new one gets the server's day.
    EXPECT_EQ(ReadBatch(add(formats[0], 7, false, {})).created.Date(), GetDB().GetServerDay().Date());
}
