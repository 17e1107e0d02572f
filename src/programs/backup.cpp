// backup save DATABASE COPY | backup restore COPY DATABASE
#include "sql/file_copy.h"
#include "sql/session.h"
#include <iostream>

namespace {

constexpr const char* kUsage = "backup save DATABASE COPY     checks the database and saves it as one new file, while others work\n"
                               "backup restore COPY DATABASE  puts a copy back as a whole; refuses while anybody has the database open\n";

// Other commands take the number of a database that DB.ini offers.
bool IsNumber(const std::string& name) { return name.find_first_not_of("0123456789") == std::string::npos; }

// Gives 0 for success and 2 for an unknown verb, on which main prints the usage. Failures leave as
// SqlError, which main turns into 1.
int Run(const std::string& verb, const std::string& from, const std::string& to)
{
    // Stands before the verbs, so it covers both. A name of digits only, such as "12", is refused;
    // so is an empty one, as it holds no other character either.
    if (IsNumber(from) || IsNumber(to)) throw sql::SqlError(sql::kUserError, "Databáze na serveru zálohuje a obnovuje správce serveru.");
    if (verb == "restore") {
        const std::string replaced = sql::PutBack(from, to);
        if (!replaced.empty()) std::cout << "Dosavadní databáze zůstává v souboru " << replaced << '\n';
        std::cout << "Co odešlo od uložení kopie (platby, hlášení, přehledy), nabídne program znovu: nejdříve to označte za odeslané.\n";
        return 0;
    }
    if (verb != "save") return 2;
    sql::SessionOptions options;
    options.path = from;
    // Saving only reads the source database, so it is opened without the right to write.
    options.readOnly = true;
    options.applicationName = "backup";
    sql::Session(options).SaveCopy(to);
    return 0;
}

}

int main(int count, char** texts)
{
    try {
        // Four texts are the program's name, the verb and two databases or files.
        const int code = count == 4 ? Run(texts[1], texts[2], texts[3]) : 2;
        if (code == 2) std::cerr << kUsage;
        return code;
    } catch (const sql::SqlError& error) {
        std::cerr << error.Text() << '\n';
        return 1;
    }
}
