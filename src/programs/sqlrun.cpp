// Runs T-SQL batches on a database file: sqlrun [-k] [-c] DATABASE [FILE]
#include "sql/parser.h"
#include "sql/session.h"
#include <cstring>
#include <fstream>
#include <iostream>
#include <iterator>

namespace {

constexpr const char* kUsage = "sqlrun [-k] [-c] DATABASE [FILE]\n"
                               "Runs the batches of FILE, or of standard input, which are separated by lines with GO.\n"
                               "  -k  goes on after an error and shows it in place of the result\n"
                               "  -c  makes the database if it is missing\n";

struct Arguments {
    bool keepsGoing = false, creates = false;
    std::string database, file;
};

bool ReadArguments(int count, char** texts, Arguments& arguments)
{
    std::vector<std::string> names;
    for (int i = 1; i < count; ++i) {
        const std::string_view text = texts[i];
        if (text == "-k") {
            arguments.keepsGoing = true;
        } else if (text == "-c") {
            arguments.creates = true;
        } else if (text.size() > 1 && text[0] == '-') {
            return false;
        } else {
            names.emplace_back(text);
        }
    }
    if (names.empty() || names.size() > 2) return false;
    arguments.database = names[0];
    if (names.size() > 1) arguments.file = names[1];
    return true;
}

void Print(const sql::ResultSet& rows)
{
    for (size_t i = 0; i < rows.columns.size(); ++i) std::cout << (i ? "\t" : "") << rows.columns[i].name;
    std::cout << '\n';
    for (size_t row = 0; row < rows.RowCount(); ++row) {
        for (size_t i = 0; i < rows.columns.size(); ++i) std::cout << (i ? "\t" : "") << CellText(rows, row, i);
        std::cout << '\n';
    }
}

void Print(const sql::Result& result)
{
    for (const std::string& message : result.messages) std::cout << message << '\n';
    bool isFirst = true;
    for (const sql::ResultSet& set : result.sets) {
        if (!set.HasRows()) {
            std::cout << set.affected << " rows affected\n";
            continue;
        }
        if (!isFirst) std::cout << '\n';
        Print(set);
        isFirst = false;
    }
}

std::string ReadAll(const std::string& file)
{
    if (file.empty()) return std::string(std::istreambuf_iterator<char>(std::cin), {});
    std::ifstream stream(file, std::ios::binary);
    if (!stream) throw sql::MakeError(sql::kFileError, {file, std::strerror(errno)});
    return std::string(std::istreambuf_iterator<char>(stream), {});
}

int Run(const Arguments& arguments)
{
    const auto tell = [](std::ostream& stream, const sql::SqlError& error) {
        stream << "error " << error.Number() << ": " << error.Text() << std::endl;
    };
    try {
        const std::string script = ReadAll(arguments.file);
        sql::SessionOptions options;
        options.path = arguments.database;
        options.create = arguments.creates;
        options.applicationName = "sqlrun";
        options.commandLimit = {};
        sql::UseLiveFile(options);
        options.writesBoth = true;
        sql::Session session(options);
        for (const std::string& batch : sql::SplitBatches(script)) {
            try {
                Print(session.Execute(batch));
            } catch (const sql::SqlError& error) {
                if (!arguments.keepsGoing) throw;
                tell(std::cout, error);
            }
        }
        return 0;
    } catch (const sql::SqlError& error) {
        std::cout.flush();
        tell(std::cerr, error);
        return 1;
    }
}

}

int main(int count, char** texts)
{
    std::ios::sync_with_stdio(false);
    Arguments arguments;
    if (!ReadArguments(count, texts, arguments)) {
        std::cerr << kUsage;
        return 2;
    }
    return Run(arguments);
}
