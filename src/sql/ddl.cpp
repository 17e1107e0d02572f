#include "sql/ddl.h"
#include "sql/ddl_alter.h"
#include "sql/native.h"
#include <algorithm>

namespace sql {

namespace {

TablePtr ExistingTable(const Catalog& catalog, const ObjectName& name)
{
    const TablePtr table = catalog.FindTable(name);
    if (!table || !table->systemQuery.empty()) Fail(kUnknownObject, {name.Text()});
    return table;
}

void CreateTable(const CreateTableStatement& create, Catalog& catalog)
{
    Table table = DescribeTable(create.name, create.table);
    if (!create.name.IsTemporary()) table.file = catalog.FileFor(create.name);
    catalog.CreateTable(std::move(table));
}

void CreateIndex(const CreateIndexStatement& create, Catalog& catalog)
{
    const TablePtr table = ExistingTable(catalog, create.table);
    Index index;
    index.name = create.name;
    index.unique = create.unique;
    index.descending = create.descending;
    index.whereText = create.whereText;
    for (const std::string& column : create.columns) {
        index.columns.push_back(table->FindColumn(column));
        if (index.columns.back() < 0) Fail(kUnknownColumn, {column});
    }
    CheckKey(*table, index.columns);
    catalog.CreateIndex(create.table, std::move(index));
}

// The catalogue keeps CREATE texts only.
std::string SourceOf(const CreateModuleStatement& create, const Batch& batch)
{
    constexpr std::string_view kAlter = "ALTER";
    std::string source = batch.source.substr(create.offset, create.end - create.offset);
    if (create.alter && source.size() > kAlter.size() && SameName(std::string_view(source).substr(0, kAlter.size()), kAlter))
        source.replace(0, kAlter.size(), "CREATE");
    return source;
}

void DescribeView(const CreateModuleStatement& create, const Frame& frame, const Executor& executor, Module& module)
{
    const std::vector<ResultColumn> columns = executor.Describe(*create.query, frame);
    if (!create.viewColumns.empty() && create.viewColumns.size() != columns.size())
        Fail(create.viewColumns.size() > columns.size() ? kMoreColumns : kFewerColumns, {create.name.Text()});
    for (size_t i = 0; i < columns.size(); ++i) {
        TableColumn& column = module.columns.emplace_back();
        column.name = create.viewColumns.empty() ? columns[i].name : create.viewColumns[i];
        column.type = columns[i].type;
        column.nullable = columns[i].nullable;
        if (column.name.empty()) Fail(kColumnWithoutName, {std::to_string(i + 1), create.name.Text()});
    }
}

void CreateModule(const CreateModuleStatement& create, const Frame& frame, const Executor& executor)
{
    Catalog& catalog = executor.GetCatalog();
    Module module;
    module.name = create.name.name;
    module.file = catalog.FileFor(create.name);
    module.kind = create.module;
    module.source = SourceOf(create, *frame.batch);
    if (create.alter && !catalog.FindModule(create.name)) Fail(kUnknownObject, {create.name.Text()});
    if (create.module == ModuleKind::View) DescribeView(create, frame, executor, module);
    if (create.module == ModuleKind::Trigger) {
        const TablePtr table = ExistingTable(catalog, create.table);
        module.table = table->name;
        module.file = table->file;
    }
    catalog.SaveModule(std::move(module), create.alter || create.orAlter);
}

ModuleKind ModuleKindOf(ObjectKind object)
{
    switch (object) {
    case ObjectKind::Function: return ModuleKind::ScalarFunction;
    case ObjectKind::Procedure: return ModuleKind::Procedure;
    case ObjectKind::Trigger: return ModuleKind::Trigger;
    default: return ModuleKind::View;
    }
}

void DropOne(ObjectKind object, const DropStatement::Item& item, Catalog& catalog)
{
    if (object == ObjectKind::Table) {
        catalog.DropTable(item.name);
    } else if (object == ObjectKind::Index) {
        catalog.DropIndex(item.table, item.name.name);
    } else {
        catalog.DropModule(item.name, ModuleKindOf(object));
    }
}

void Drop(const DropStatement& drop, Catalog& catalog)
{
    for (const DropStatement::Item& item : drop.items) {
        try {
            DropOne(drop.object, item, catalog);
        } catch (const SqlError& error) {
            if (!drop.ifExists || error.Number() != kCannotDrop) throw;
        }
    }
}

void Truncate(const TruncateStatement& truncate, Executor& executor)
{
    Catalog& catalog = executor.GetCatalog();
    const TablePtr table = ExistingTable(catalog, truncate.table);
    if (table->file != "temp") {
        for (const TablePtr& other : catalog.Tables(table->file)) {
            const auto refers = [&](const ForeignKey& key) { return SameName(key.table, table->name); };
            if (other != table && std::any_of(other->foreignKeys.begin(), other->foreignKeys.end(), refers))
                Fail(kTruncateReferenced, {table->name});
        }
    }
    executor.RunNative("DELETE FROM " + table->QualifiedName());
    if (table->IdentityColumn() < 0) return;
    const std::string& stored = table->StoredName();
    NativeStatement(executor.Database(), "UPDATE " + QuoteName(table->file) + ".sqlite_sequence SET seq=? WHERE name=?")
        .BindAll(table->identitySeed - 1, stored)
        .Run();
}

}

void SwitchTriggers(const ObjectName& tableName, const std::vector<ObjectName>& names, bool enable, Catalog& catalog)
{
    if (!names.empty()) {
        for (const ObjectName& name : names) catalog.EnableTrigger(name, enable);
        return;
    }
    const TablePtr table = ExistingTable(catalog, tableName);
    for (const ModulePtr& module : catalog.Modules(table->file)) {
        if (module->kind != ModuleKind::Trigger || !SameName(module->table, table->name)) continue;
        ObjectName name;
        name.database = tableName.database;
        name.name = module->name;
        catalog.EnableTrigger(name, enable);
    }
}

bool IsSchemaStatement(const Statement& statement)
{
    return (statement.kind >= StatementKind::CreateTable && statement.kind <= StatementKind::SwitchTrigger)
        || statement.kind == StatementKind::Truncate;
}

void RunSchemaStatement(const Statement& statement, Executor& executor, Frame& frame)
{
    Catalog& catalog = executor.GetCatalog();
    switch (statement.kind) {
    case StatementKind::CreateTable: CreateTable(statement.As<CreateTableStatement>(), catalog); break;
    case StatementKind::CreateIndex: CreateIndex(statement.As<CreateIndexStatement>(), catalog); break;
    case StatementKind::CreateModule: CreateModule(statement.As<CreateModuleStatement>(), frame, executor); break;
    case StatementKind::AlterTable: AlterTable(statement.As<AlterTableStatement>(), executor); break;
    case StatementKind::Drop: Drop(statement.As<DropStatement>(), catalog); break;
    case StatementKind::Truncate: Truncate(statement.As<TruncateStatement>(), executor); break;
    case StatementKind::SwitchTrigger: {
        const auto& change = statement.As<SwitchTriggerStatement>();
        SwitchTriggers(change.table, change.triggers, change.enable, catalog);
        break;
    }
    default: break;
    }
}

} // namespace sql
