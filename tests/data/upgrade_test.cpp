// Bringing a database up to date from scripts.
#include "both_places.h"
#include "data/upgrade.h"

// Runs its tests twice, once on a database file and once on a server, so both have to give the
// same lists, values and error numbers.
class UpgradeCases : public BothPlaces {
protected:
    // Returns the value as text, so numbers are compared as "2" and not as 2.
    QString Ask(const QString& query) const { return database_->Execute(query).Value().ToText(); }
    // Gives the number and the first word of the message, which for a failing script is its name
    // with a colon. An upgrade that goes through gives an empty text.
    QString Refusal(const DatabaseScripts& scripts) const
    {
        try {
            Upgrade(*database_, scripts);
            return {};
        } catch (const DatabaseError& error) {
            return QString::number(error.number) + ' ' + error.Text().section(' ', 0, 0);
        }
    }
};
INSTANTIATE_TEST_SUITE_P(Both, UpgradeCases, testing::Values(Place::File, Place::Server), testing::PrintToStringParamName());

TEST_P(UpgradeCases, RunsWhatIsNewAndMakesChangedRoutinesAnew)
{
    DatabaseScripts scripts;
    scripts.numbered = {{"schema/100.sql", "CREATE TABLE t (id INT NOT NULL PRIMARY KEY)\nGO\nCREATE TABLE u (id INT)"}};
    scripts.routines = {{"routines/a.sql", "CREATE VIEW a AS SELECT * FROM v"}, // needs one that comes later
        {"routines/f.sql", "CREATE FUNCTION dbo.f (@a INT) RETURNS INT AS BEGIN RETURN @a + 1 END"},
        {"routines/v.sql", "CREATE VIEW v AS SELECT dbo.f(id) AS next, * FROM t"}};
    scripts.data = {{"seed/100.sql", "INSERT t VALUES (1)"}};
    // The returned list shows the order in which the scripts took effect: numbered ones, routines,
    // data. View a comes after v, which it reads, although it stands first among the routines.
    EXPECT_EQ(Upgrade(*database_, scripts),
        (QStringList{"schema/100.sql", "routines/f.sql", "routines/v.sql", "routines/a.sql", "seed/100.sql"}));
    // Row 1 goes through f, which adds 1, then through v and a.
    EXPECT_EQ(Ask("SELECT next FROM a"), "2");
    EXPECT_EQ(Upgrade(*database_, scripts), QStringList());

    // The next version of the program; another user has the database open.
    const auto other = Open();
    scripts.routines.erase(scripts.routines.begin());
    scripts.numbered.push_back({"schema/110.sql", "ALTER TABLE t ADD name VARCHAR(5)"});
    scripts.routines[0].text = "CREATE FUNCTION dbo.f (@a INT) RETURNS INT AS BEGIN RETURN @a + 10 END";
    scripts.data[0].text = "INSERT t VALUES (2)"; // concerns new databases only
    scripts.data.push_back({"seed/110.sql", "UPDATE t SET name = 'x'"});
    // The text of v is unchanged, yet it is made anew along with f, on which it depends. The
    // changed seed/100.sql is left out, while the new seed/110.sql runs.
    EXPECT_EQ(Upgrade(*other, scripts), (QStringList{"schema/110.sql", "routines/f.sql", "routines/v.sql", "seed/110.sql"}));
    EXPECT_EQ(Ask("SELECT next FROM v"), "11");
    // The columns are next, id and name. A view keeps the columns that its * had when it was made,
    // so without making v anew there would be two.
    EXPECT_EQ(Ask("SELECT COUNT(*) FROM INFORMATION_SCHEMA.COLUMNS WHERE TABLE_NAME = 'v'"), "3");
    EXPECT_EQ(Ask("SELECT name FROM t"), "x");
}

TEST_P(UpgradeCases, DefinitionsRunAgainTogether)
{
    DatabaseScripts scripts;
    scripts.numbered = {{"schema/100.sql", "CREATE TABLE t (id INT)"}};
    scripts.routines = {{"routines/p.sql", "CREATE PROCEDURE p @id INT AS INSERT t VALUES (@id)"}};
    // The first script empties the table, because the definitions run again as a whole and their
    // rows would pile up otherwise.
    scripts.definitions = {{"definitions/100.sql", "DELETE t EXEC p 1"}, {"definitions/200.sql", "EXEC p 2"}};
    EXPECT_EQ(Upgrade(*database_, scripts), (QStringList{"schema/100.sql", "routines/p.sql", "definitions"}));
    EXPECT_EQ(Upgrade(*database_, scripts), QStringList());

    scripts.definitions[1].text = "EXEC p 3";
    EXPECT_EQ(Upgrade(*database_, scripts), QStringList{"definitions"});
    // 1 and 3. Had the changed script run alone, the old rows 1 and 2 would be there too and the
    // sum would be 6.
    EXPECT_EQ(Ask("SELECT SUM(id) FROM t"), "4");
    scripts.routines[0].text = "CREATE PROCEDURE p @id INT AS INSERT t VALUES (10 * @id)";
    // No definition has changed, but they call p, so a new p makes them run again: 10 and 30.
    EXPECT_EQ(Upgrade(*database_, scripts), (QStringList{"routines/p.sql", "definitions"}));
    EXPECT_EQ(Ask("SELECT SUM(id) FROM t"), "40");

    scripts.definitions[1].text = "EXEC missing";
    // Error 2812 is an unknown procedure. By then the first script has emptied and refilled the
    // table, and that is undone with it, so the old sum of 40 remains.
    EXPECT_EQ(Refusal(scripts), "2812 definitions/200.sql:");
    EXPECT_EQ(Ask("SELECT SUM(id) FROM t"), "40");
}

TEST_P(UpgradeCases, AScriptThatFailsLeavesNothingAndIsNamed)
{
    const Script first{"schema/100.sql", "CREATE TABLE t (id INT)"};
    const Script broken{"schema/110.sql", "CREATE TABLE u (id INT)\nGO\nINSERT missing VALUES (1)"};
    // The table u is made in the part before GO and has to vanish with the failure behind it. The
    // script before it stays, so one table of the two is found.
    EXPECT_EQ(Refusal({{first, broken}, {}, {}, {}}), "208 schema/110.sql:");
    EXPECT_EQ(Ask("SELECT COUNT(*) FROM sysobjects WHERE name IN ('t', 'u')"), "1");
    EXPECT_FALSE(database_->InTransaction());

    // The failed script was not recorded as done, so it may come again with another text. The
    // first is not repeated.
    EXPECT_EQ(Upgrade(*database_, {{first, {"schema/110.sql", "CREATE TABLE u (id INT)"}}, {}, {}, {}}), QStringList{"schema/110.sql"});
    // A numbered script that has already run must keep its text, as its changes can't be made anew
    // the way a routine can.
    EXPECT_EQ(Refusal({{{"schema/100.sql", "CREATE TABLE t (id BIGINT)"}}, {}, {}, {}}), "50000 Skript");
    EXPECT_EQ(Refusal({{}, {{"routines/v.sql", "CREATE VIEW v AS SELECT * FROM missing"}}, {}, {}}), "208 routines/v.sql:");
}

TEST_P(UpgradeCases, AnOlderProgramLeavesWhatANewerOneHasUsed)
{
    // The last value is the version of the program, here 2.
    DatabaseScripts scripts{{}, {{"routines/v.sql", "CREATE VIEW v AS SELECT 2 AS version"}}, {}, {}, 2};
    Upgrade(*database_, scripts);
    EXPECT_EQ(Upgrade(*database_, scripts), QStringList());
    scripts.routines[0].text = "CREATE VIEW v AS SELECT 1 AS version";
    // The changed view would be made anew if the version were not looked at first. Zero is refused
    // like 1.
    for (const int older : {1, 0}) {
        scripts.version = older;
        EXPECT_EQ(Refusal(scripts), "50000 Databázi");
    }
    EXPECT_EQ(Ask("SELECT version FROM v"), "2");
}
