// Where the columns of a query come from. Servers tell that only by halves (one table joined twice), our own engine knows it: it is asked
// on an empty copy of the schema.
#pragma once
#include "data/database.h"
#include <QTemporaryDir>

// The statements that repeat what administrators have done to the tables: columns and tables that they added, changed or dropped.
QStringList TableChanges(Database& shipped, Database& changed);

class ServerColumns {
public:
    // The copy begins with the tables, views and functions of the folder's scripts; without a folder it is empty.
    explicit ServerColumns(const QString& scripts);
    // Empty for a query that our engine doesn't understand: its rows can be read, not edited.
    std::vector<ResultColumn> Describe(Database& server, const QString& select, const std::vector<SqlParameter>& parameters);

private:
    void FollowTables(Database& server);
    const QTemporaryDir folder_;
    std::unique_ptr<Database> copy_;
    Variant state_; // of the server's tables when they were last looked at
};
