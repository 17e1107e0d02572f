// The tables in which a T-SQL database describes itself, as queries over the catalogue's own tables.
#pragma once
#include "sql/catalog.h"

namespace sql {

// `name` is "sysobjects", "sys.columns" or "INFORMATION_SCHEMA.COLUMNS"; nullptr = no such table. `file` is SQLite's name of the file.
TablePtr SystemTable(std::string_view name, const std::string& file);

} // namespace sql
