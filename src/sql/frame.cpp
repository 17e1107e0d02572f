/*
 * Finds the declared type of each variable by walking the statement tree of a batch, nested bodies
 * included, without running anything. The two forms of CollectTypes call each other, one for a
 * list and one for a single statement, and write into the one vector that DeclaredTypes has sized.
 */
#include "sql/frame.h"

namespace sql {

namespace {

void CollectTypes(const std::vector<StatementPtr>& statements, std::vector<SqlType>& types);

void CollectTypes(const Statement* statement, std::vector<SqlType>& types)
{
    // An IF without ELSE has no second branch.
    if (!statement) return;
    switch (statement->kind) {
    case StatementKind::Declare:
        for (const DeclareStatement::Item& item : statement->As<DeclareStatement>().items) {
            if (item.type.kind != Kind::Table) types[static_cast<size_t>(item.variable)] = item.type;
        }
        break;
    case StatementKind::Block: CollectTypes(statement->As<BlockStatement>().body, types); break;
    case StatementKind::If:
        CollectTypes(statement->As<IfStatement>().then.get(), types);
        CollectTypes(statement->As<IfStatement>().otherwise.get(), types);
        break;
    case StatementKind::While: CollectTypes(statement->As<WhileStatement>().body.get(), types); break;
    case StatementKind::TryCatch:
        CollectTypes(statement->As<TryCatchStatement>().tried, types);
        CollectTypes(statement->As<TryCatchStatement>().caught, types);
        break;
    case StatementKind::CreateModule:
        // Parameters are numbered together with the variables of the module's body.
        for (const Parameter& parameter : statement->As<CreateModuleStatement>().parameters)
            types[static_cast<size_t>(parameter.variable)] = parameter.type;
        CollectTypes(statement->As<CreateModuleStatement>().body, types);
        break;
    default: break;
    }
}

void CollectTypes(const std::vector<StatementPtr>& statements, std::vector<SqlType>& types)
{
    for (const StatementPtr& statement : statements) CollectTypes(statement.get(), types);
}

}

std::vector<SqlType> DeclaredTypes(const Batch& batch)
{
    // Table variables keep the default type. Every variable number in the tree must be below this
    // size, as the writes are unchecked.
    std::vector<SqlType> types(batch.variables.size());
    CollectTypes(batch.statements, types);
    return types;
}

} // namespace sql
