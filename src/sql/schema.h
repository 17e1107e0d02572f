// Brings a database up to date from a folder of T-SQL scripts.
#pragma once
#include "sql/session.h"

namespace sql {

struct Script {
    std::string name; // "101_sessions.sql"
    std::string text;
};

struct SchemaScripts {
    std::vector<Script> numbered; // each runs once, in the order of names
    std::vector<Script> routines; // one function, procedure, view or trigger each; made anew whenever its text has changed
};

// Reads `folder`/schema/*.sql and `folder`/routines/*.sql.
SchemaScripts ReadScripts(const std::string& folder);

// Runs what is missing, each script in one transaction. The names of the scripts that ran; raises SqlError with the script as module.
// A numbered script whose text differs from the one that ran is an error.
std::vector<std::string> Upgrade(Session& session, const SchemaScripts& scripts);

} // namespace sql
