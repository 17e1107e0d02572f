// Until the SQL engine is linked there is no database to open; then this file goes and the tests in database/ move up.
#include "data/database.h"

[[gnu::weak]] std::unique_ptr<Database> OpenEmbeddedDatabase(const QString& file, const EmbeddedOptions&)
{
    throw DatabaseError(0, "no engine", file);
}

[[gnu::weak]] int ResultSet::Find(const QString&) const { return -1; }
