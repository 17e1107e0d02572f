// Brings a database up to date from a folder of T-SQL scripts.
#pragma once
#include "sql/session.h"

namespace sql {

struct Script {
    std::string name; // "schema/101_sessions.sql"
    std::string text;
};

struct SchemaScripts {
    std::vector<Script> numbered; // each runs once, in the order of names; its text must never change afterwards
    std::vector<Script> routines; // functions, procedures, views and triggers; made anew whenever their text or the tables have changed
    std::vector<Script> data; // each runs once, after the routines; a changed text concerns new databases only
    std::vector<Script> definitions; // all run again, as one, when one of them or a routine has changed
};

// All scripts of `folder`/`part`, by name; none if there is no such folder.
std::vector<Script> ReadScripts(const std::string& folder, const std::string& part);

// Runs what the database hasn't seen yet, each script in one transaction, the definitions together in one. The names of the scripts
// that ran. `registerTable` keeps them.
std::vector<std::string> Upgrade(Session& session, const SchemaScripts& scripts, const std::string& registerTable = "_SchemaScripts");

} // namespace sql
