// ALTER TABLE. For ddl*.cpp only.
#pragma once
#include "sql/ddl.h"

namespace sql {

void AlterTable(const AlterTableStatement& alter, Executor& executor);
void SwitchTriggers(const ObjectName& table, const std::vector<ObjectName>& names, bool enable, Catalog& catalog); // no names = all

} // namespace sql
