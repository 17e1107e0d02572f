// What holds for a database in a file and on a server alike.
#include "both_places.h"

// Builds cdOsoba anew for every test, because googletest makes a new fixture object per test. The
// cases below count on the table being empty and on its identity starting at 1, so the first row
// inserted gets id 1.
class DatabaseCases : public BothPlaces {
protected:
    DatabaseCases()
    {
        database_->Execute("CREATE TABLE cdOsoba (id INT IDENTITY PRIMARY KEY, name VARCHAR(20), born DATETIME, wage DECIMAL(10,2), active "
                           "BIT, photo IMAGE)");
    }
    // Asks through database_ itself, so inside an open transaction it would also count rows that
    // connection has not committed yet.
    int Count() { return int(database_->Execute("SELECT COUNT(*) FROM cdOsoba").Value().ToInt()); }
};
// Runs each TEST_P below once per Place. The printed form of the parameter becomes part of the
// test name, so it has to stay unique and usable in a name.
INSTANTIATE_TEST_SUITE_P(Both, DatabaseCases, testing::Values(Place::File, Place::Server), testing::PrintToStringParamName());

TEST_P(DatabaseCases, ValuesComeBackAsTheyWereGiven)
{
    // The 123 milliseconds are a value that DATETIME can hold exactly on SQL Server, which keeps
    // steps ending in 0, 3 or 7. With 124 the round trip could not be exact.
    const DateTime day(QDate(1968, 8, 21)), moment(QDate(1968, 8, 21), QTime(6, 30, 0, 123));
    const QByteArray photo(300'000, '\x9D');
    // Thirty characters that tend to break on the way: accents, both a quote and a backslash,
    // braces, a line end, a tab and a semicolon. Repeated 1000 times they make 30,000, past the
    // 8000 that a plain varchar can have.
    const QString letters = QString::fromUtf8("Žluťoučký kůň, \"čřž\" \\ {€}\r\n\t;");
    // One row per column type: what goes in, which FieldType the column must report and what comes
    // back. The last member defaults to the value given, so it is spelled out just where they
    // differ, as for the number 12 that a varchar returns as "12". 0.1 + 0.2 needs 17 digits to
    // survive, so a detour through shorter text would show.
    const struct {
        const char* type;
        Variant value;
        FieldType field;
        Variant comes = value;
    } cases[] = {
        {"varchar(50)", letters, FieldType::String},
        {"varchar(50)", "", FieldType::String},
        {"varchar(max)", letters.repeated(1000), FieldType::Memo},
        {"text", letters, FieldType::Memo},
        {"char(5)", "čř", FieldType::FixedChar},
        {"int", -7, FieldType::Integer},
        {"smallint", 7, FieldType::SmallInt},
        {"tinyint", 255, FieldType::Word},
        {"bigint", qint64(1) << 60, FieldType::LargeInt},
        {"bit", true, FieldType::Boolean},
        {"money", 35000.5, FieldType::Currency},
        {"decimal(9,2)", -0.07, FieldType::Bcd},
        {"float", 0.1 + 0.2, FieldType::Float},
        {"float", 1e-7, FieldType::Float},
        {"datetime", moment, FieldType::DateTime},
        {"date", day, FieldType::Date},
        {"image", photo, FieldType::Blob},
        {"varbinary(max)", photo, FieldType::Blob},
        {"varbinary(20)", QByteArray("\0\1", 2), FieldType::VarBytes},
        {"varchar(10)", 12, FieldType::String, "12"},
    };
    int number = 0;
    for (const auto& one : cases) {
        SCOPED_TRACE(one.type);
        // The type is part of the table definition, so each case needs a table of its own. The
        // number rises before it is used: t1, t2 and so on.
        const QString table = QStringLiteral("t%1").arg(++number), type = QString::fromLatin1(one.type);
        database_->Execute("CREATE TABLE " + table + " (id int NOT NULL PRIMARY KEY, value " + type + ')');
        database_->Execute("INSERT INTO " + table + " VALUES (1,@value)", {{"value", one.value}});
        // An empty Variant stands for NULL. It has no type of its own, yet must be accepted by
        // every column type in the list.
        database_->Execute("INSERT INTO " + table + " VALUES (2,@value)", {{"value", {}}});
        // The cells form one flat list, row after row. Two columns and four cells make rows 3 and
        // 4, so the same value and the same NULL also travel by the bulk path.
        database_->InsertRows(table, {"id", "value"}, {3, one.value, 4, {}});
        const ResultSet rows = database_->Execute("SELECT value FROM " + table + " ORDER BY id").sets.at(0);
        EXPECT_EQ(rows.columns[0].type, one.field);
        // Ordered by id, positions 0 and 2 are ids 1 and 3, the rows with the value; positions 1
        // and 3 are the NULLs. One loop thus compares the parameter path with the bulk path.
        for (const int row : {0, 2}) EXPECT_TRUE(rows.At(row, 0).IsSame(one.comes)) << row << ' ' << rows.At(row, 0).ToText().toStdString();
        for (const int row : {1, 3}) EXPECT_TRUE(rows.At(row, 0).IsNull()) << row;
    }
}

TEST_P(DatabaseCases, ChangesTellTheirCountAndNumber)
{
    const SqlResult inserted = database_->Execute("INSERT INTO cdOsoba (name) VALUES ('a')");
    EXPECT_EQ(inserted.affected, 1);
    EXPECT_TRUE(inserted.identity.IsSame(1));
    // The statement reads the table it is filling: one existing row plus 'b' makes two, with ids 2
    // and 3. Rows it adds must not feed its own SELECT.
    EXPECT_EQ(database_->Execute("INSERT INTO cdOsoba (name) SELECT name FROM cdOsoba UNION ALL SELECT 'b'").affected, 2);
    // A batch without separators, mixing a local variable with a passed parameter. The count must
    // be that of the UPDATE, which hits ids 2 and 3.
    EXPECT_EQ(database_->Execute("DECLARE @n varchar(5) SET @n='c' UPDATE cdOsoba SET name=@n WHERE id>@id", {{"id", 1}}).affected, 2);
    // Zero means that a change ran and met no row; -1 below means that nothing was there to
    // change. Callers can tell the two apart.
    EXPECT_EQ(database_->Execute("DELETE FROM cdOsoba WHERE id=9").affected, 0);
    EXPECT_EQ(database_->Execute("SELECT 1").affected, -1);
    EXPECT_TRUE(database_->Execute("SELECT * FROM cdOsoba").sets.at(0).columns[0].identity);
    EXPECT_EQ(database_->KeyColumns("[cdOsoba]"), QStringList{"id"});
    EXPECT_EQ(database_->Tables(), QStringList{"cdOsoba"});
}

// Drivers look for marks of their own in a text.
TEST_P(DatabaseCases, TextsArriveAsTheyStand)
{
    // Question marks, braces and apostrophes stand in a literal, an alias and both kinds of
    // comment, where they mean nothing. The %1 at the end is filled in below.
    const QString text =
        "SELECT '?{fn now()} it''s ?' AS [what?],\"id\" /* ? {call} isn't */ -- it's {? \nFROM (SELECT 7 AS id) t WHERE id<>%1";
    // Three ways to run the same text: without parameters, with @p in use, and with a parameter
    // that the text never mentions. In each the condition becomes 7 <> 8, so one row is expected.
    for (const std::vector<SqlParameter>& parameters : {std::vector<SqlParameter>{}, {{"p", 8}}, {{"none", {}}}}) {
        const ResultSet row =
            database_->Execute(text.arg(parameters.empty() || parameters[0].value.IsNull() ? "8" : "@p"), parameters).sets.at(0);
        ASSERT_EQ(row.Rows(), 1);
        EXPECT_EQ(row.columns[0].name, "what?");
        EXPECT_EQ(row.At(0, 0).ToText(), "?{fn now()} it's ?");
    }
}

TEST_P(DatabaseCases, RowsComeOneAfterAnotherWhileTheConnectionIsFree)
{
    const DateTime born(QDate(1968, 8, 21));
    // The fill letter depends on the id, 'c' for 2 up to 'f' for 5, so a photo handed out with the
    // wrong row is noticed.
    const auto photoOf = [](qint64 id) { return QByteArray(700'000, char('a' + id)); }; // more than is kept in memory
    // Row 1 stays NULL in every column but its id, and the loop below checks it apart from the
    // full rows 2 to 5.
    database_->Execute("INSERT cdOsoba (name) VALUES (NULL)");
    for (int id = 2; id < 6; ++id)
        database_->Execute(
            "INSERT cdOsoba (name,born,wage,active,photo) VALUES ('Žižka',@born,12.5,1,@photo)", {{"born", born}, {"photo", photoOf(id)}});

    // The first pass deletes each row as it reads it, so the second meets an empty table and tests
    // a reader without rows.
    for (const int expected : {5, 0}) {
        const auto rows = database_->Read("DECLARE @all int SET @all=9 SELECT * FROM cdOsoba WHERE id<@all ORDER BY id DESC");
        EXPECT_EQ(rows->Rows(), expected);
        EXPECT_EQ(rows->Find("wage"), 3);
        int left = expected;
        // Ids come in falling order from 5, so left is both the id expected and the number of rows
        // still to come. It falls after a continue too, and reaches 0 just when the count was
        // right.
        for (; rows->Next(); --left) {
            ASSERT_EQ(rows->At(0).ToInt(), left);
            // Uses the connection while the reader is still open. The reader must go on delivering
            // the current row, photo included, after that row is gone from the table.
            EXPECT_EQ(database_->Execute("DELETE FROM cdOsoba WHERE id=@id", {{"id", left}}).affected, 1);
            if (left == 1) {
                for (int column = 1; column < 6; ++column) EXPECT_TRUE(rows->At(column).IsNull());
                continue;
            }
            EXPECT_TRUE(rows->At(1).IsSame("Žižka") && rows->At(2).IsSame(born) && rows->At(3).IsSame(12.5) && rows->At(4).IsSame(true));
            EXPECT_TRUE(rows->At(5).IsSame(photoOf(left)));
        }
        EXPECT_EQ(left, 0);
        EXPECT_FALSE(rows->Next());
    }
    // The error must come from Read itself and not wait for the first Next.
    EXPECT_THROW(database_->Read("SELECT nothing FROM cdOsoba"), DatabaseError);
}

TEST_P(DatabaseCases, WhatALevelUndoesStaysUndone)
{
    const auto add = [&](const char* name) { database_->Execute("INSERT cdOsoba (name) VALUES (@name)", {{"name", name}}); };
    database_->Begin();
    add("a");
    database_->Savepoint("s1");
    add("b");
    // A statement that fails must not end the transaction around it, otherwise "a" would be lost
    // and the rollback to s1 would have nothing to return to.
    EXPECT_THROW(database_->Execute("INSERT cdOsoba (photo) SELECT id FROM missing"), DatabaseError);
    EXPECT_TRUE(database_->InTransaction());
    database_->RollbackTo("s1");
    // Two inner levels in turn: the first "c" is rolled back, the second committed. Neither may
    // close the outer level. With "a" kept and "b" undone by the savepoint, two rows remain.
    for (const bool stays : {false, true}) {
        database_->Begin();
        add("c");
        stays ? database_->Commit() : database_->Rollback();
        EXPECT_TRUE(database_->InTransaction());
    }
    database_->Commit();
    EXPECT_FALSE(database_->InTransaction());
    EXPECT_EQ(Count(), 2);

    // The same call on the outermost level does end the transaction, and "d" goes with it.
    database_->Begin();
    add("d");
    database_->Rollback();
    EXPECT_EQ(Count(), 2);
}

TEST_P(DatabaseCases, ManyRowsAreAddedAllOrNone)
{
    constexpr int kRows = 25'000;
    std::vector<Variant> cells;
    // Makes 75,000 cells, three per row. Every third active is NULL, then true, then false, and
    // quarters fit the two decimals of wage exactly.
    for (int i = 0; i < kRows; ++i)
        cells.insert(cells.end(), {QStringLiteral("č%1").arg(i), i * 0.25, i % 3 ? Variant(i % 3 == 1) : Variant()});
    const QStringList columns{"name", "wage", "active"};
    database_->InsertRows("cdOsoba", columns, cells);
    EXPECT_EQ(Count(), kRows);
    // 6000.25 / 0.25 = 24001, which picks a row near the end of the load and shows that names and
    // wages stayed together.
    EXPECT_EQ(database_->Execute("SELECT name FROM cdOsoba WHERE wage=6000.25").Value().ToText(), "č24001");
    // Third cell from the end is the name in the last row. With 21 letters it is too long for
    // VARCHAR(20), so the failure comes after 24,999 good rows, which must be undone as well.
    cells.end()[-3] = QString(21, 'x');
    EXPECT_THROW(database_->InsertRows("cdOsoba", columns, cells), DatabaseError);
    EXPECT_EQ(Count(), kRows);

    // Rows with their numbers, into a copy that is there for this connection only
    database_->Execute("SELECT id,name INTO #some FROM cdOsoba WHERE 1=0");
    // Here the ids are given by the caller. Rows 7 and 8 exist in cdOsoba from the load above, so
    // the join that follows must change two, one of them to a NULL name.
    database_->InsertRows("#some", {"id", "name"}, {7, "seven", 8, {}});
    EXPECT_EQ(database_->Execute("UPDATE c SET name=s.name FROM cdOsoba c INNER JOIN #some s ON s.id=c.id").affected, 2);
}

// The heartbeat must not wait for a long run on the main connection.
TEST_P(DatabaseCases, SessionsAreWrittenWhileATransactionIsOpen)
{
    const auto sessions = Open(true);
    sessions->Execute("CREATE TABLE _AppSessions (id INT, seen DATETIME)");
    sessions->Execute("INSERT _AppSessions VALUES (1, GETDATE())");
    database_->Begin();
    database_->Execute("INSERT cdOsoba (name) VALUES ('a')");
    // Has to return while the other connection still holds an uncommitted insert; if it waited for
    // that lock, the test would hang here, since the Commit comes later in the same thread.
    sessions->Execute("UPDATE _AppSessions SET id = 2");
    // The uncommitted row is neither seen nor waited for. After the Commit below the same query
    // gives 1.
    EXPECT_EQ(sessions->Execute("SELECT COUNT(*) FROM cdOsoba").Value().ToInt(), 0);
    EXPECT_EQ(database_->Execute("SELECT id FROM _AppSessions").Value().ToInt(), 2);
    database_->Commit();
    EXPECT_EQ(sessions->Execute("SELECT COUNT(*) FROM cdOsoba").Value().ToInt(), 1);
}
