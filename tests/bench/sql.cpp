// The engine beside the same work written by hand for SQLite.
#include "sql/session.h"
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <sqlite3.h>

namespace {

constexpr int kRows = 100'000;
constexpr int kSelects = 50'000;
constexpr int kUpdates = 50'000;

double SecondsOf(const std::function<void()>& work)
{
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// The best of some rounds: other programs only ever slow one down.
double BestOf(const std::function<void()>& work)
{
    double best = SecondsOf(work);
    for (int round = 0; round < 4; ++round) best = std::min(best, SecondsOf(work));
    return best;
}

void Compare(const char* name, int count, const std::function<void()>& engine, const std::function<void()>& byHand)
{
    const double own = BestOf(engine), hand = BestOf(byHand);
    std::printf("%-46s %10.0f/s   by hand %10.0f/s   %5.2f times\n", name, count / own, count / hand, own / hand);
}

class HandWritten {
public:
    explicit HandWritten(const std::string& path)
    {
        Check(sqlite3_open(path.c_str(), &db_));
        Run("PRAGMA journal_mode=WAL; PRAGMA synchronous=FULL; PRAGMA cache_size=-65536");
    }
    ~HandWritten() { sqlite3_close(db_); }
    void Run(const char* text) { Check(sqlite3_exec(db_, text, nullptr, nullptr, nullptr)); }
    sqlite3_stmt* Prepare(const char* text)
    {
        sqlite3_stmt* statement = nullptr;
        Check(sqlite3_prepare_v3(db_, text, -1, SQLITE_PREPARE_PERSISTENT, &statement, nullptr));
        return statement;
    }
    // All rows as the engine gives them.
    static std::vector<sql::Value> Read(sqlite3_stmt* statement)
    {
        std::vector<sql::Value> cells;
        const int columns = sqlite3_column_count(statement);
        while (sqlite3_step(statement) == SQLITE_ROW) {
            for (int i = 0; i < columns; ++i) {
                switch (sqlite3_column_type(statement, i)) {
                case SQLITE_INTEGER: cells.emplace_back(int64_t{sqlite3_column_int64(statement, i)}); break;
                case SQLITE_FLOAT: cells.emplace_back(sqlite3_column_double(statement, i)); break;
                case SQLITE_NULL: cells.emplace_back(); break;
                default: cells.emplace_back(reinterpret_cast<const char*>(sqlite3_column_text(statement, i)));
                }
            }
        }
        sqlite3_reset(statement);
        return cells;
    }

private:
    static void Check(int code)
    {
        if (code == SQLITE_OK) return;
        std::fprintf(stderr, "SQLite: %s\n", sqlite3_errstr(code));
        std::exit(1);
    }
    sqlite3* db_ = nullptr;
};

constexpr const char* kTables[] = {
    "CREATE TABLE person (id INT NOT NULL PRIMARY KEY, name VARCHAR(40), department INT)",
    "CREATE TABLE department (id INT NOT NULL PRIMARY KEY, name VARCHAR(40))",
    "CREATE TABLE slip (id INT NOT NULL PRIMARY KEY, person INT, period INT, amount DECIMAL(12,2))",
    "CREATE FUNCTION dbo.periodText (@period INT, @pattern VARCHAR(10)) RETURNS VARCHAR(10) AS BEGIN IF @pattern = 'M' RETURN "
    "RIGHT(@period, 2) "
    "RETURN LEFT(@period, 4) + '/' + RIGHT(@period, 2) END",
};

constexpr const char* kHandTables = "CREATE TABLE person (id INTEGER PRIMARY KEY, name TEXT, department INTEGER);"
                                    "CREATE TABLE department (id INTEGER PRIMARY KEY, name TEXT);"
                                    "CREATE TABLE slip (id INTEGER PRIMARY KEY, person INTEGER, period INTEGER, amount REAL);";

constexpr const char* kFill[] = {
    "WITH n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 50) INSERT INTO department SELECT i, 'Středisko' FROM n",
    "WITH n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 5000) INSERT INTO person SELECT i, 'Dvořáková Marie', i % 50 + 1 FROM "
    "n",
    "WITH n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 100000) INSERT INTO slip SELECT i, i % 5000 + 1, 202401 + i % 12, i * "
    "0.25 "
    "FROM n",
};

void CompareAll(const std::string& folder)
{
    sql::SessionOptions options;
    options.path = folder + "/engine.db";
    options.create = true;
    sql::Session session(options);
    HandWritten hand(folder + "/hand.db");
    for (const char* text : kTables) session.Execute(text);
    hand.Run(kHandTables);
    for (const char* text : kFill) {
        session.Execute(text);
        hand.Run(text);
    }

    sqlite3_stmt* one = hand.Prepare("SELECT name, department FROM person WHERE id = ?");
    Compare(
        "short SELECTs, each with another number", kSelects,
        [&] {
            for (int i = 0; i < kSelects; ++i)
                session.Execute("SELECT name, department FROM person WHERE id = " + std::to_string(i % 5000 + 1));
        },
        [&] {
            for (int i = 0; i < kSelects; ++i) {
                sqlite3_bind_int(one, 1, i % 5000 + 1);
                HandWritten::Read(one);
            }
        });

    sqlite3_stmt* joined = hand.Prepare("SELECT s.id, p.name, d.name, s.amount, substr(s.period,1,4)||'/'||substr(s.period,-2) FROM slip s "
                                        "JOIN person p ON p.id = s.person JOIN department d ON d.id = p.department");
    Compare(
        "rows over two joins with a function", kRows,
        [&] {
            session.Execute(
                "SELECT s.id, p.name, d.name, s.amount, dbo.periodText(s.period, 'RM') FROM slip s JOIN person p ON p.id = s.person JOIN "
                "department d ON d.id = p.department");
        },
        [&] { HandWritten::Read(joined); });

    sqlite3_stmt* update = hand.Prepare("UPDATE slip SET amount = ?, period = ? WHERE id = ?");
    Compare(
        "UPDATEs of one row in a transaction", kUpdates,
        [&] {
            session.Begin();
            for (int i = 0; i < kUpdates; ++i)
                session.Execute(
                    "UPDATE slip SET amount = " + std::to_string(i) + ".5, period = 202401 WHERE id = " + std::to_string(i + 1));
            session.Commit();
        },
        [&] {
            hand.Run("BEGIN IMMEDIATE");
            for (int i = 0; i < kUpdates; ++i) {
                sqlite3_bind_double(update, 1, i + 0.5);
                sqlite3_bind_int(update, 2, 202401);
                sqlite3_bind_int(update, 3, i + 1);
                sqlite3_step(update);
                sqlite3_reset(update);
            }
            hand.Run("COMMIT");
        });
    for (sqlite3_stmt* statement : {one, joined, update}) sqlite3_finalize(statement);
}

}

int main()
{
    std::string folder = std::filesystem::temp_directory_path() / "sql-bench-XXXXXX";
    if (!mkdtemp(folder.data())) return 1;
    int code = 0;
    try {
        CompareAll(folder);
    } catch (const sql::SqlError& error) {
        std::fprintf(stderr, "error %d: %s\n", error.Number(), error.Text().c_str());
        code = 1;
    }
    std::filesystem::remove_all(folder);
    return code;
}
