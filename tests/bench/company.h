// Made-up companies of any size.
#pragma once
#include "data/database.h"
#include <span>

// The statements that need the number of employees call it @count.
inline void MakeCompany(Database& database, std::span<const char* const> statements, int size)
{
    database.Begin();
    for (const char* text : statements) {
        const QString statement = QString::fromUtf8(text);
        database.Execute(
            statement, statement.contains("@count") ? std::vector<SqlParameter>{{"count", size}} : std::vector<SqlParameter>{});
    }
    database.Commit();
}
