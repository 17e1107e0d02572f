// Stored filters: the conditions that their rows make, and how both are kept.
#include "forms/stored_filters.h"
#include "viewer_test.h"

struct StoredFiltersTest : ViewerTest {
    using Kind = FilterValueType;
    const std::vector<FilterColumn> columns{{"name", "Název"}, {"kind", "Druh", FieldType::Integer}, {"amount", "Částka", FieldType::Float},
        {"born", "Narození", FieldType::Date}, {"at", "Kdy", FieldType::DateTime}, {"valid", "Platí", FieldType::Boolean},
        {"KindLook", "Druh slovy", FieldType::Integer, "kind"}, {"s t", "Dva", FieldType::Integer}};
    QString Condition(const std::vector<FilterRow>& rows) const
    {
        try {
            return MakeFilterCondition(rows, columns, GetDB()).simplified();
        } catch (const Error&) {
            return "refused";
        }
    }
};

TEST_F(StoredFiltersTest, RowsMakeOneConditionAndNothingElse)
{
    const auto row = [](const char* column, const char* operation, const Variant& value, Kind kind = Kind::Constant, bool ask = false) {
        return FilterRow{.number = 3, .column = column, .operation = operation, .valueType = kind, .value = value, .ask = ask};
    };
    const struct {
        FilterRow row;
        const char* condition;
    } cases[] = {
        {row("name", "=", "O'Neill"), "InterParse.name = 'O''Neill'"},
        {row("name", "=", "#DATE#"), "InterParse.name = '#DATE'+'#'"}, // typed, so it stays a text
        {row("name", "=", "#USERNAME#", Kind::Function), "InterParse.name = #USERNAME#"},
        {row("name", "=", "x' OR 1=1--", Kind::Function), "InterParse.name = 'x'' OR 1=1--'"},
        {row("name", "NOT LIKE", "N?v*"), "InterParse.name NOT LIKE 'N_v%'"},
        {row("name", "LIKE", {}, Kind::Constant, true), "InterParse.name LIKE #Row3#"},
        {row("name", "IS NULL", "left", Kind::Constant, true), "InterParse.name IS NULL"},
        {row("name", "IN", "('a','b')", Kind::Expression, true), "InterParse.name IN ('a','b')"},
        {row("kind", ">=", "12"), "InterParse.kind >= 12"},
        {row("kind", "=", "#OBDOBI#", Kind::Function), "InterParse.kind = #OBDOBI#"},
        {row("kind", "LIKE", "1*"), "InterParse.kind LIKE '1%'"},
        {row("s t", "=", 1), "InterParse.[s t] = 1"},
        {row("amount", "<", 1234.5), "InterParse.amount < 1234.5"},
        {row("born", "=", QDate(2024, 3, 1)), "InterParse.born = '2024-03-01'"},
        {row("at", "<", "#DATE+1#", Kind::Function), "InterParse.at < #DATE+1#"},
        {row("valid", "=", true), "InterParse.valid = 1"},
        {row("KindLook", "<>", 2, Kind::List), "InterParse.kind <> 2"},
        {row("kind", "=", {}), "refused"},
        {row("gone", "=", 1), "refused"},
        {row("kind", "=", "1 OR 1=1"), "refused"},
        {row("kind", "=", "1) UPDATE _UsersGroups SET usgAdmin=1 --", Kind::Expression), "refused"},
        {row("kind", "=", "1; DELETE FROM t", Kind::Function), "refused"},
        {row("kind", "= 1 DELETE t WHERE 1", 1), "refused"},
        // An answer stands between quotes of its own: they would end these.
        {row("name", "=", "'#Row3#'", Kind::Expression), "refused"},
        {row("name", "=", "'a #Row3# b'", Kind::Expression), "refused"},
        {row("name", "=", "[#Row3#]", Kind::Expression), "refused"},
        {row("name", "=", "'a #Row3# b' AND 7041958000=7041958000", Kind::Expression), "refused"},
        {row("name", "=", "7041958000 OR name='a #Row3# b'", Kind::Expression), "refused"},
        {row("name", "=", "'a' /* #Row3# */", Kind::Expression), "refused"},
    };
    for (const auto& c : cases) EXPECT_EQ(Condition({c.row}), c.condition);

    // Row by row a query would tell a clerk what he may not see. What an administrator has saved is never checked again.
    const FilterRow query = row("kind", "IN", "(sElect id FROM t)", Kind::Expression),
                    text = row("name", "=", "'select'", Kind::Expression),
                    account = row("name", "=", "dbo . [acfGetBankUcet](kind,1,1,1)", Kind::Expression),
                    holds = row("kind", "=", "dbo.ACFPlatnost(born,at,202605)", Kind::Expression);
    for (const FilterRow& reading : {query, account}) EXPECT_NE(Condition({reading}), "refused");
    LogInAs("ucetni");
    for (const FilterRow& reading : {query, account}) EXPECT_EQ(Condition({reading}), "refused");
    EXPECT_EQ(Condition({text}), "InterParse.name = 'select'");
    EXPECT_NE(Condition({holds}), "refused");

    std::vector<FilterRow> rows{row("kind", "=", 1), row("kind", "=", 2), row("name", "LIKE", "a", Kind::Constant, true)};
    rows[0].open = "(";
    rows[0].next = "OR";
    rows[1].close = ")";
    rows[1].next = "AND";
    NumberFilterRows(rows); // asked values are found by them
    const QString condition = Condition(rows);
    EXPECT_EQ(condition, "(InterParse.kind = 1 OR InterParse.kind = 2) AND InterParse.name LIKE #Row5#");
    EXPECT_EQ(WithTestAnswers(condition, rows, columns, GetDB()).right(3), "'a'");
    EXPECT_EQ(Condition({}), "refused");

    for (const auto& [type, value] :
        {std::pair(FieldType::Float, Variant(0.5)), {FieldType::DateTime, Variant(DateTime(QDate(2024, 3, 1)))},
            {FieldType::Boolean, Variant(false)}, {FieldType::Integer, Variant(7)}})
        EXPECT_TRUE(FilterValueFromText(FilterValueToText(value, type), type).IsSame(value)) << int(type);
}

TEST_F(StoredFiltersTest, ASaveThatFailsHalfWayLeavesTheOldOne)
{
    StoredFilter filter{.id = CreateGuidID(), .group = GetApp().GetObjectGroupID(), .condition = "old", .names = {{1029, {}, "Starý", {}}}};
    std::vector<FilterRow> rows{{.id = "R1", .number = 1, .column = "kind", .value = 1}};
    SaveStoredFilter(FilterObject::DataSet, "D1", filter, rows, columns);
    filter.condition = "new";
    filter.names[0].shortText = "Nový";
    rows[0].value = 2;
    rows.push_back({.id = "R2", .number = 2, .open = QString(9, '('), .column = "kind"}); // its column has room for five
    EXPECT_THROW(SaveStoredFilter(FilterObject::DataSet, "D1", filter, rows, columns), Error);
    const std::vector<StoredFilter> stored = ReadStoredFilters("D1");
    ASSERT_EQ(stored.size(), 1u);
    EXPECT_EQ(stored[0].condition + stored[0].ShownName(), "oldStarý");
    EXPECT_TRUE(ReadFilterRows(filter.id, columns).at(0).value.IsSame(qint64(1)));

    LogInAs("jina");
    EXPECT_TRUE(ReadStoredFilters("D1").empty()) << "it is another's";
    GetDB().Run("UPDATE _Filters SET fltPublic=1");
    EXPECT_EQ(ReadStoredFilters("D1").size(), 1u);
}
