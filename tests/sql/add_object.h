// A table, view or function of a test, from its CREATE statement into the catalogue.
#pragma once
#include "sql/catalog.h"
#include "sql/parser.h"

inline void AddObject(sql::Catalog& catalog, const char* text)
{
    const auto batch = sql::ParseBatch(text);
    const sql::Statement& statement = *batch->statements.at(0);
    if (statement.kind == sql::StatementKind::CreateTable) {
        const auto& create = statement.As<sql::CreateTableStatement>();
        catalog.CreateTable(sql::DescribeTable(create.name, create.table));
        return;
    }
    const auto& create = statement.As<sql::CreateModuleStatement>();
    sql::Module module;
    module.name = create.name.name;
    module.kind = create.module;
    module.source = text;
    catalog.SaveModule(std::move(module), false);
}
