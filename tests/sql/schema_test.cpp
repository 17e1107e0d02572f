// Bringing a database up to date from scripts.
#include "sql/schema.h"
#include <cstdlib>
#include <filesystem>
#include <gtest/gtest.h>

namespace {

using sql::Script;
using Names = std::vector<std::string>;

class SchemaTest : public testing::Test {
protected:
    SchemaTest()
    {
        EXPECT_TRUE(mkdtemp(folder_.data()));
        session_ = Open();
    }
    ~SchemaTest() override
    {
        session_.reset();
        std::filesystem::remove_all(folder_);
    }
    std::unique_ptr<sql::Session> Open() const
    {
        sql::SessionOptions options;
        options.path = folder_ + "/schema.db";
        options.create = true;
        return std::make_unique<sql::Session>(options);
    }
    std::string Ask(const std::string& query) const
    {
        const sql::Result read = session_->Execute(query);
        return CellText(read.sets.back(), 0, 0);
    }
    std::string Refusal(const sql::SchemaScripts& scripts) const
    {
        try {
            Upgrade(*session_, scripts);
            return {};
        } catch (const sql::SqlError& error) {
            return std::to_string(error.Number()) + ' ' + error.Text().substr(0, error.Text().find(' '));
        }
    }

    std::string folder_ = std::filesystem::temp_directory_path() / "sql-schema-XXXXXX";
    std::unique_ptr<sql::Session> session_;
};

TEST_F(SchemaTest, runsWhatIsNewAndMakesChangedRoutinesAnew)
{
    sql::SchemaScripts scripts;
    scripts.numbered = {{"schema/100.sql", "CREATE TABLE t (id INT NOT NULL PRIMARY KEY)\nGO\nCREATE TABLE u (id INT)"}};
    scripts.routines = {{"routines/f.sql", "CREATE FUNCTION dbo.f (@a INT) RETURNS INT AS BEGIN RETURN @a + 1 END"},
        {"routines/v.sql", "CREATE VIEW v AS SELECT dbo.f(id) AS next, * FROM t"}};
    scripts.data = {{"seed/100.sql", "INSERT t VALUES (1)"}};
    EXPECT_EQ(Upgrade(*session_, scripts), (Names{"schema/100.sql", "routines/f.sql", "routines/v.sql", "seed/100.sql"}));
    EXPECT_EQ(Ask("SELECT next FROM v"), "2");
    EXPECT_EQ(Upgrade(*session_, scripts), Names());

    // The next version of the program; another user has the database open.
    const auto other = Open();
    scripts.numbered.push_back({"schema/110.sql", "ALTER TABLE t ADD name VARCHAR(5)"});
    scripts.routines[0].text = "CREATE FUNCTION dbo.f (@a INT) RETURNS INT AS BEGIN RETURN @a + 10 END";
    scripts.data[0].text = "INSERT t VALUES (2)"; // concerns new databases only
    scripts.data.push_back({"seed/110.sql", "UPDATE t SET name = 'x'"});
    EXPECT_EQ(Upgrade(*other, scripts), (Names{"schema/110.sql", "routines/f.sql", "routines/v.sql", "seed/110.sql"}));
    EXPECT_EQ(Ask("SELECT next FROM v"), "11");
    EXPECT_EQ(Ask("SELECT COUNT(*) FROM INFORMATION_SCHEMA.COLUMNS WHERE TABLE_NAME = 'v'"), "3");
    EXPECT_EQ(Ask("SELECT name FROM t"), "x");
}

TEST_F(SchemaTest, definitionsRunAgainTogether)
{
    sql::SchemaScripts scripts;
    scripts.numbered = {{"schema/100.sql", "CREATE TABLE t (id INT)"}};
    scripts.routines = {{"routines/p.sql", "CREATE PROCEDURE p @id INT AS INSERT t VALUES (@id)"}};
    scripts.definitions = {{"definitions/100.sql", "DELETE t EXEC p 1"}, {"definitions/200.sql", "EXEC p 2"}};
    EXPECT_EQ(Upgrade(*session_, scripts), (Names{"schema/100.sql", "routines/p.sql", "definitions"}));
    EXPECT_EQ(Upgrade(*session_, scripts), Names());

    scripts.definitions[1].text = "EXEC p 3";
    EXPECT_EQ(Upgrade(*session_, scripts), Names{"definitions"});
    EXPECT_EQ(Ask("SELECT SUM(id) FROM t"), "4");
    scripts.routines[0].text = "CREATE PROCEDURE p @id INT AS INSERT t VALUES (10 * @id)";
    EXPECT_EQ(Upgrade(*session_, scripts), (Names{"routines/p.sql", "definitions"}));
    EXPECT_EQ(Ask("SELECT SUM(id) FROM t"), "40");

    scripts.definitions[1].text = "EXEC missing";
    EXPECT_EQ(Refusal(scripts), "2812 definitions/200.sql:");
    EXPECT_EQ(Ask("SELECT SUM(id) FROM t"), "40");
}

TEST_F(SchemaTest, aScriptThatFailsLeavesNothingAndIsNamed)
{
    const Script first{"schema/100.sql", "CREATE TABLE t (id INT)"};
    const Script broken{"schema/110.sql", "CREATE TABLE u (id INT)\nGO\nINSERT missing VALUES (1)"};
    EXPECT_EQ(Refusal({{first, broken}, {}, {}, {}}), "208 schema/110.sql:");
    EXPECT_EQ(Ask("SELECT COUNT(*) FROM sysobjects WHERE name IN ('t', 'u')"), "1");
    EXPECT_EQ(session_->TransactionDepth(), 0);

    EXPECT_EQ(Upgrade(*session_, {{first, {"schema/110.sql", "CREATE TABLE u (id INT)"}}, {}, {}, {}}), Names{"schema/110.sql"});
    EXPECT_EQ(Refusal({{{"schema/100.sql", "CREATE TABLE t (id BIGINT)"}}, {}, {}, {}}), "50000 Skript");
}

}
