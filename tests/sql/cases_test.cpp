// Runs tests/sql/*.test, each on a new database. A file is a list of blocks between empty lines; # begins a comment.
//
//   run                          rows                              error 208
//   CREATE TABLE t (a INT)       SELECT a, b FROM t                SELECT * FROM missing
//   INSERT t VALUES (1)          ----
//                                1 | NULL
//
// "run" has to succeed, "error" to be refused with that number. "rows" compares the last result set, shown as tools/sqlrun shows it, with
// " | " between the cells. A text with empty lines inside stands between lines that say only GO.
#include "sql/session.h"
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <testkit.h>

namespace {

struct FileCase {
    int line = 0;
    std::string kind; // run, rows, error 208
    std::string text;
    std::string expected;
};

std::vector<FileCase> ReadCases(const std::filesystem::path& path)
{
    std::vector<FileCase> cases;
    std::ifstream file(path);
    std::string line;
    bool inCase = false, inExpected = false, inScript = false;
    for (int number = 1; std::getline(file, line); ++number) {
        if (!inCase) {
            if (line.empty() || line[0] == '#') continue;
            cases.push_back({number, line, {}, {}});
            inCase = true;
            inExpected = inScript = false;
        } else if (line == "GO") {
            inScript = !inScript;
        } else if (line.empty() && !inScript) {
            inCase = false;
        } else if (line == "----") {
            inExpected = true;
        } else {
            (inExpected ? cases.back().expected : cases.back().text) += line + '\n';
        }
    }
    return cases;
}

std::string Shown(const sql::ResultSet& rows)
{
    std::string text;
    for (size_t row = 0; row < rows.RowCount(); ++row) {
        for (size_t column = 0; column < rows.columns.size(); ++column) text += (column ? " | " : "") + CellText(rows, row, column);
        text += '\n';
    }
    return text;
}

std::string Answer(sql::Session& session, const FileCase& wanted)
{
    try {
        const sql::Result result = session.Execute(wanted.text);
        if (wanted.kind != "rows") return "run";
        for (auto set = result.sets.rbegin(); set != result.sets.rend(); ++set) {
            if (set->HasRows()) return Shown(*set);
        }
        return "no result set";
    } catch (const sql::SqlError& error) {
        const std::string number = "error " + std::to_string(error.Number());
        return wanted.kind == number ? number : number + ": " + error.Text();
    }
}

class SqlCases : public testing::TestWithParam<std::filesystem::path> { };

TEST_P(SqlCases, giveTheExpectedAnswers)
{
    std::string folder = std::filesystem::temp_directory_path() / "sql-cases-XXXXXX";
    ASSERT_TRUE(mkdtemp(folder.data()));
    {
        sql::SessionOptions options;
        options.path = folder + "/cases.db";
        options.create = true;
        sql::Session session(options);
        const std::vector<FileCase> cases = ReadCases(GetParam());
        EXPECT_FALSE(cases.empty());
        for (const FileCase& wanted : cases)
            EXPECT_EQ(Answer(session, wanted), wanted.kind == "rows" ? wanted.expected : wanted.kind)
                << GetParam().string() << ':' << wanted.line << ": " << wanted.text;
    }
    std::filesystem::remove_all(folder);
}

std::vector<std::filesystem::path> CaseFiles()
{
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::directory_iterator(kit::source("tests/sql").toStdString())) {
        if (entry.path().extension() == ".test") files.push_back(entry.path());
    }
    std::sort(files.begin(), files.end());
    return files;
}

std::string NameOf(const testing::TestParamInfo<std::filesystem::path>& file) { return file.param.stem().string(); }

INSTANTIATE_TEST_SUITE_P(Files, SqlCases, testing::ValuesIn(CaseFiles()), NameOf);

}
