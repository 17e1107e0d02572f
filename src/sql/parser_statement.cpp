// Statements: which one it is, changes of data, and the flow of programs.
#include "sql/names.h"
#include "sql/parser_impl.h"

namespace sql {

StatementPtr Parser::OneStatement()
{
    const DepthGuard guard(*this);
    const uint32_t offset = Now().offset;
    StatementPtr statement = Now().word == Word::None ? StatementByPlainWord() : StatementByWord();
    statement->offset = offset;
    statement->end = LastEnd();
    statement->plan = batch_->planCount++;
    Take(";");
    return statement;
}

StatementPtr Parser::StatementByWord()
{
    const Word word = Now().word;
    switch (word) {
    case Word::Select:
    case Word::With:
    case Word::Insert:
    case Word::Update:
    case Word::Delete: return DataStatement();
    case Word::Truncate: return Truncate();
    case Word::Create: return Create();
    case Word::Alter: return Alter();
    case Word::Drop: return Drop();
    case Word::Begin: return Begin();
    case Word::If: return If();
    case Word::While: return While();
    case Word::Break: return ++at_, Make<BreakStatement>(0);
    case Word::Continue: return ++at_, Make<ContinueStatement>(0);
    case Word::Return: return Return();
    case Word::Declare: return Declare();
    case Word::Set: return Set();
    case Word::Exec:
    case Word::Execute: return Execute();
    case Word::Commit:
    case Word::Rollback:
    case Word::Save: return Transaction();
    case Word::Open: return CursorAction(CursorVerb::Open);
    case Word::Close: return CursorAction(CursorVerb::Close);
    case Word::Deallocate: return CursorAction(CursorVerb::Deallocate);
    case Word::Fetch: return Fetch();
    case Word::Print: return Print();
    case Word::RaisError: return RaisError();
    case Word::Use: return Use();
    case Word::Merge:
    case Word::Grant:
    case Word::Revoke:
    case Word::Deny:
    case Word::Goto:
    case Word::WaitFor:
    case Word::Backup:
    case Word::Restore:
    case Word::Dbcc:
    case Word::Kill:
    case Word::Bulk:
    case Word::Shutdown:
    case Word::Checkpoint:
    case Word::Reconfigure:
    case Word::Revert: Refuse(WordText(word));
    default: Unexpected();
    }
}

// A statement whose first word is reserved nowhere else; at the start of a batch also the bare name of a procedure.
StatementPtr Parser::StatementByPlainWord()
{
    if (Is("(")) return DataStatement(); // (SELECT ..) UNION ..
    if (IsPlain("THROW")) return Throw();
    if ((IsPlain("ENABLE") || IsPlain("DISABLE")) && Ahead(1).word == Word::Trigger) return SwitchTrigger();
    if (!IsName() || at_ != 0) Unexpected();
    return ExecuteProcedure(-1);
}

// Takes the next one of a list. WITH and THROW have other meanings behind a statement that doesn't end.
void Parser::AddStatement(std::vector<StatementPtr>& statements)
{
    if (Take(";")) return;
    const bool needsEnd = Is(Word::With) || IsPlain("THROW");
    if (needsEnd && !statements.empty() && !IsSymbol(tokens_[at_ - 1], ";")) FailAt(Now(), kNotEnded, {TextOf(Now())});
    statements.push_back(OneStatement());
}

std::vector<StatementPtr> Parser::StatementsUntil(Word end)
{
    std::vector<StatementPtr> statements;
    while (!Is(end)) {
        if (AtEnd()) Unexpected();
        AddStatement(statements);
    }
    ++at_;
    return statements;
}

StatementPtr Parser::DataStatement()
{
    const uint32_t offset = Now().offset;
    std::vector<CommonTable> with = With();
    if (Is(Word::Insert)) return Insert(std::move(with));
    if (Is(Word::Update)) return Update(std::move(with));
    if (Is(Word::Delete)) return Delete(std::move(with));
    if (Is(Word::Merge)) Refuse("MERGE");
    auto select = Make<SelectStatement>(offset);
    select->query = SelectQuery();
    select->query->with = std::move(with);
    select->query->offset = offset;
    OptionClause();
    return select;
}

StatementPtr Parser::Insert(std::vector<CommonTable> with)
{
    constexpr size_t kMostRows = 1000;
    auto insert = Make<InsertStatement>(Now().offset);
    insert->with = std::move(with);
    ++at_;
    if (Is(Word::Top)) Refuse("INSERT TOP");
    Take(Word::Into);
    insert->table = ObjectOrVariable();
    Hints();
    if (Is("(") && !StartsQuery()) {
        ++at_;
        do insert->columns.push_back(Object().name);
        while (Take(","));
        Expect(")");
    }
    Output(insert->output, insert->outputInto);
    if (Take(Word::Values)) {
        insert->rows = Rows();
        if (insert->rows.size() > kMostRows) FailAt(Now(), kTooManyRows, {std::to_string(kMostRows)});
    } else if (Take(Word::Default)) {
        Expect(Word::Values);
    } else if (Is(Word::Exec) || Is(Word::Execute)) {
        insert->execute = OneStatement();
    } else {
        insert->query = QueryWithTables();
        OptionClause();
    }
    return insert;
}

char Parser::AssignOperator()
{
    constexpr std::string_view kAssigning = "+-*/%&|^";
    const std::string_view text = Now().text;
    if (Take("=")) return '=';
    if (Now().kind != TokenKind::Symbol || text.size() != 2 || text[1] != '=' || kAssigning.find(text[0]) == std::string_view::npos)
        Unexpected();
    ++at_;
    return text[0];
}

Assignment Parser::SetItem()
{
    Assignment item;
    item.offset = Now().offset;
    if (Now().kind == TokenKind::Variable) {
        item.variable = Variable();
        const bool setsColumn = Is("=") && IsName(Ahead(1)) && IsSymbol(Ahead(2), "="); // @a = column = expression
        if (!setsColumn) {
            item.op = AssignOperator();
            item.value = Value();
            return item;
        }
        ++at_;
    }
    ObjectName column = Object();
    item.column = std::move(column.name);
    if (!column.schema.empty()) {
        item.table.name = std::move(column.schema);
        item.table.schema = std::move(column.database);
        item.table.offset = item.offset;
    }
    item.op = AssignOperator();
    item.value = Is(Word::Default) ? (++at_, Make<DefaultExpr>(LastEnd())) : Value();
    return item;
}

StatementPtr Parser::Update(std::vector<CommonTable> with)
{
    auto update = Make<UpdateStatement>(Now().offset);
    update->with = std::move(with);
    ++at_;
    update->top = Top();
    update->target = ObjectOrVariable();
    Hints();
    Expect(Word::Set);
    do update->set.push_back(SetItem());
    while (Take(","));
    Output(update->output, update->outputInto);
    if (Take(Word::From)) update->from = Sources();
    WhereOrCurrent(update->where, update->whereCurrentOf);
    OptionClause();
    return update;
}

StatementPtr Parser::Delete(std::vector<CommonTable> with)
{
    auto statement = Make<DeleteStatement>(Now().offset);
    statement->with = std::move(with);
    ++at_;
    statement->top = Top();
    Take(Word::From);
    statement->target = ObjectOrVariable();
    Hints();
    Output(statement->output, statement->outputInto);
    if (Take(Word::From)) statement->from = Sources();
    WhereOrCurrent(statement->where, statement->whereCurrentOf);
    OptionClause();
    return statement;
}

void Parser::Output(std::vector<SelectItem>& items, ObjectName& into)
{
    if (!TakePlain("OUTPUT")) return;
    items = Items();
    if (!Take(Word::Into)) return;
    into = ObjectOrVariable();
    if (Is("(")) Refuse("OUTPUT INTO t (..)");
}

void Parser::WhereOrCurrent(ExprPtr& where, int& cursor)
{
    if (!Take(Word::Where)) return;
    if (!Is(Word::Current)) {
        where = Condition();
        return;
    }
    ++at_;
    Expect(Word::Of);
    cursor = Cursor();
}

StatementPtr Parser::Truncate()
{
    auto truncate = Make<TruncateStatement>(0);
    ++at_;
    Expect(Word::Table);
    truncate->table = Object();
    return truncate;
}

StatementPtr Parser::Begin()
{
    if (Ahead(1).word == Word::Tran || Ahead(1).word == Word::Transaction) return Transaction();
    if (Ahead(1).word == Word::Distributed) Refuse("BEGIN DISTRIBUTED TRANSACTION");
    if (IsPlain(Ahead(1), "TRY")) return TryCatch();
    auto block = Make<BlockStatement>(0);
    ++at_;
    block->body = StatementsUntil(Word::End);
    return block;
}

StatementPtr Parser::TryCatch()
{
    auto statement = Make<TryCatchStatement>(0);
    at_ += 2;
    statement->tried = StatementsUntil(Word::End);
    ExpectPlain("TRY");
    Take(";");
    Expect(Word::Begin);
    ExpectPlain("CATCH");
    statement->caught = StatementsUntil(Word::End);
    ExpectPlain("CATCH");
    return statement;
}

StatementPtr Parser::If()
{
    auto statement = Make<IfStatement>(0);
    ++at_;
    statement->condition = ComputedCondition();
    statement->then = OneStatement();
    if (Take(Word::Else)) statement->otherwise = OneStatement();
    return statement;
}

StatementPtr Parser::While()
{
    auto statement = Make<WhileStatement>(0);
    ++at_;
    statement->condition = ComputedCondition();
    statement->body = OneStatement();
    return statement;
}

StatementPtr Parser::Return()
{
    auto statement = Make<ReturnStatement>(0);
    ++at_;
    if (StartsValue()) statement->value = ComputedValue();
    return statement;
}

StatementPtr Parser::Transaction()
{
    auto statement = Make<TransactionStatement>(0);
    const Word word = Now().word;
    statement->verb = word == Word::Begin ? TransactionVerb::Begin
        : word == Word::Commit            ? TransactionVerb::Commit
        : word == Word::Rollback          ? TransactionVerb::Rollback
                                          : TransactionVerb::Save;
    ++at_;
    const bool named = Take(Word::Tran) || Take(Word::Transaction);
    if (!named) {
        if (statement->verb == TransactionVerb::Save) Unexpected();
        TakePlain("WORK");
        return statement;
    }
    if (Now().kind == TokenKind::Variable) {
        statement->nameVariable = Variable();
    } else if (IsName()) {
        statement->name = Name();
    } else if (statement->verb == TransactionVerb::Save) {
        Unexpected();
    }
    return statement;
}

StatementPtr Parser::Print()
{
    auto statement = Make<PrintStatement>(0);
    ++at_;
    statement->text = ComputedValue();
    return statement;
}

StatementPtr Parser::RaisError()
{
    auto statement = Make<RaisErrorStatement>(0);
    ++at_;
    if (!Is("(")) Refuse("RAISERROR číslo text");
    ++at_;
    statement->message = ArgumentValue();
    Expect(",");
    statement->severity = ArgumentValue();
    Expect(",");
    statement->state = ArgumentValue();
    while (Take(",")) statement->arguments.push_back(ArgumentValue());
    Expect(")");
    if (Take(Word::With)) {
        do ExpectPlain(IsPlain("LOG") ? "LOG" : IsPlain("SETERROR") ? "SETERROR" : "NOWAIT");
        while (Take(","));
    }
    return statement;
}

StatementPtr Parser::Throw()
{
    auto statement = Make<ThrowStatement>(0);
    ++at_;
    if (Now().kind != TokenKind::Integer && Now().kind != TokenKind::Variable) return statement;
    statement->number = ArgumentValue();
    Expect(",");
    statement->text = ArgumentValue();
    Expect(",");
    statement->state = ArgumentValue();
    return statement;
}

StatementPtr Parser::Use()
{
    auto statement = Make<UseStatement>(0);
    ++at_;
    statement->database = Name();
    return statement;
}

} // namespace sql
