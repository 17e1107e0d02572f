// Calls of the database's own scalar functions. Short ones become part of the expression that calls them; the others are run by the
// interpreter.
#include "sql/binder_types.h"
#include "sql/binding.h"
#include "sql/error.h"
#include "sql/functions.h"

namespace sql {

namespace {

// Above this size a call of the interpreter costs less than the expression.
constexpr int kMaxInlineSize = 120;
constexpr int kMaxInlineDepth = 6;
constexpr int kMaxCallDepth = 32;

// Whether the module, or one that it calls, has a FROM.
bool ReadsTables(const Module& module, const Catalog& catalog, int depth = 0)
{
    if (depth > kMaxCallDepth) return true;
    Lexer lexer(module.source);
    Token before, token = lexer.Next();
    for (; token.kind != TokenKind::End; before = token, token = lexer.Next()) {
        if (token.kind == TokenKind::Word && SameName(token.text, "FROM")) return true;
        const bool isName = token.kind == TokenKind::Word || token.kind == TokenKind::QuotedName;
        if (!isName || before.text != ".") continue;
        ObjectName name;
        name.name = token.text;
        const ModulePtr called = SameName(token.text, module.name) ? nullptr : catalog.FindModule(name);
        if (called && ReadsTables(*called, catalog, depth + 1)) return true;
    }
    return false;
}

}

// The statements that are still to run: those of a block, then what stands behind the block.
struct Binding::Rest {
    std::span<const StatementPtr> statements;
    const Rest* next = nullptr;
};

void Binding::MarkModuleUse(const Module& module)
{
    bound_.callsModules = true;
    bound_.modulesReadTables = bound_.modulesReadTables || ReadsTables(module, catalog_);
}

BoundExprPtr Binding::BindUserFunction(const CallExpr& call)
{
    const ModulePtr module = catalog_.FindModule(Located(call.name));
    if (!module || module->kind != ModuleKind::ScalarFunction) Fail(kUnknownUserFunction, {call.name.Text()});
    const std::map<int, Closure> arguments = MatchParameters(module, call.arguments);
    if (BoundExprPtr inlined = Inlined(module, arguments)) return inlined;

    CountInlined(kMaxInlineSize / 4);
    MarkModuleUse(*module);
    const CreateModuleStatement& definition = module->Definition();
    BoundExprPtr node = MakeNode(BoundKind::UserFunction, definition.returns);
    for (const Parameter& parameter : definition.parameters) node->arguments.push_back(BindClosure(arguments.at(parameter.variable)));
    node->module = module;
    node->nullable = true;
    return node;
}

void Binding::CountInlined(int size)
{
    if (inlineDepth_ && (inlineSize_ += size) > kMaxInlineSize) throw NotInlined();
}

// nullptr = the function does more than DECLARE, SET, IF and RETURN, or would become too long.
BoundExprPtr Binding::Inlined(const ModulePtr& module, const std::map<int, Closure>& arguments)
{
    if (inlineDepth_ >= kMaxInlineDepth) return nullptr;
    if (!inlineDepth_) inlineSize_ = 0;
    Temporarily<int> deeper(inlineDepth_, inlineDepth_ + 1);
    try {
        Temporarily<const Environment*> inside(environment_, AddEnvironment(module, arguments, {}));
        Temporarily<Scope*> alone(scope_, nullptr);
        Temporarily<bool> outside(insideAggregate_, false); // its own subqueries may stand inside a SUM
        const CreateModuleStatement& definition = module->Definition();
        return ResultOf({definition.body, nullptr}, definition.returns);
    } catch (const NotInlined&) {
        return nullptr;
    } catch (SqlError& error) {
        error.InModule(module->name);
        throw;
    }
}

const Environment* Binding::WithVariable(int variable, const Expr* value, const SqlType& type)
{
    static const NullExpr kNothing;
    const Environment* before = environment_;
    Environment& added = environments_.emplace_back(*before);
    added.variables[variable] = {value ? value : &kNothing, type, scope_, before};
    return &added;
}

// What a function returns whose remaining statements are `rest`, with the variables as they are by then.
BoundExprPtr Binding::ResultOf(Rest rest, const SqlType& type)
{
    while (rest.statements.empty() && rest.next) rest = Rest(*rest.next);
    if (rest.statements.empty()) return MakeConstant({}, type);
    const Statement& statement = *rest.statements.front();
    const Rest after{rest.statements.subspan(1), rest.next};
    switch (statement.kind) {
    case StatementKind::Block: return ResultOf({statement.As<BlockStatement>().body, &after}, type);
    case StatementKind::Return: {
        const ExprPtr& value = statement.As<ReturnStatement>().value;
        if (!value) throw NotInlined();
        return BindClosure({value.get(), type, scope_, environment_});
    }
    case StatementKind::Declare: {
        Temporarily<const Environment*> with(environment_, environment_);
        for (const DeclareStatement::Item& item : statement.As<DeclareStatement>().items) {
            if (item.type.kind >= Kind::Table) throw NotInlined();
            environment_ = WithVariable(item.variable, item.value.get(), item.type);
        }
        return ResultOf(after, type);
    }
    case StatementKind::SetVariable: {
        const SetVariableStatement& set = statement.As<SetVariableStatement>();
        const auto known = environment_->variables.find(set.variable);
        if (set.op != '=' || !set.value || known == environment_->variables.end()) throw NotInlined();
        Temporarily<const Environment*> with(environment_, WithVariable(set.variable, set.value.get(), known->second.type));
        return ResultOf(after, type);
    }
    case StatementKind::If: {
        const IfStatement& choice = statement.As<IfStatement>();
        BoundExprPtr condition = BindCondition(*choice.condition);
        BoundExprPtr yes = ResultOf({{&choice.then, 1}, &after}, type);
        BoundExprPtr no = choice.otherwise ? ResultOf({{&choice.otherwise, 1}, &after}, type) : ResultOf(after, type);
        BoundExprPtr node = MakeNode(BoundKind::Case, type, std::move(condition), std::move(yes), std::move(no));
        node->nullable = true;
        return node;
    }
    default: throw NotInlined();
    }
}

} // namespace sql
