// CREATE, ALTER and DROP of tables, indexes and modules.
#include "sql/names.h"
#include "sql/parser_impl.h"

namespace sql {

namespace {

// Leaves `kind` untouched when it returns false. PROC and PROCEDURE give the same kind.
bool FindObjectKind(Word word, ObjectKind& kind)
{
    switch (word) {
    case Word::Table: kind = ObjectKind::Table; return true;
    case Word::Index: kind = ObjectKind::Index; return true;
    case Word::View: kind = ObjectKind::View; return true;
    case Word::Function: kind = ObjectKind::Function; return true;
    case Word::Proc:
    case Word::Procedure: kind = ObjectKind::Procedure; return true;
    case Word::Trigger: kind = ObjectKind::Trigger; return true;
    default: return false;
    }
}

// Modules are views, functions, procedures and triggers: every kind that FindObjectKind() knows
// except tables and indexes. A kind added there counts as a module here unless it is excluded too.
bool IsModuleWord(Word word)
{
    ObjectKind kind{};
    return FindObjectKind(word, kind) && kind != ObjectKind::Table && kind != ObjectKind::Index;
}

}

// Chooses by the word after CREATE but does not consume CREATE itself; the functions called here
// step over it. The batch is marked as not cacheable before anything is read.
StatementPtr Parser::Create()
{
    batch_->cacheable = false;
    const Word what = Ahead(1).word;
    if (what == Word::Table) return CreateTable();
    if (what == Word::Unique || what == Word::Clustered || what == Word::NonClustered || what == Word::Index) return CreateIndex();
    if (what == Word::Or && Ahead(2).word == Word::Alter) {
        // Moves to ALTER, since CreateModule() steps over exactly one word before it looks for the
        // kind. CREATE OR ALTER VIEW thus arrives there just like ALTER VIEW.
        at_ += 2;
        return CreateModule(false, true);
    }
    if (IsModuleWord(what)) return CreateModule(false, false);
    // A number or symbol after CREATE is a syntax error. A word that could name some kind of
    // object is refused as not supported, which is a different message.
    if (what == Word::None && !IsName(Ahead(1))) Unexpected(Ahead(1));
    Refuse("CREATE " + TextOf(Ahead(1)));
}

// Works like Create(): ALTER is still the current token when the chosen function starts.
StatementPtr Parser::Alter()
{
    batch_->cacheable = false;
    const Word what = Ahead(1).word;
    if (what == Word::Table) return AlterTable();
    if (IsModuleWord(what)) return CreateModule(true, false);
    if (what == Word::None && !IsName(Ahead(1))) Unexpected(Ahead(1));
    Refuse("ALTER " + TextOf(Ahead(1)));
}

StatementPtr Parser::CreateTable()
{
    auto create = Make<CreateTableStatement>(0);
    at_ += 2;
    create->name = NewTable();
    create->table = TableItems();
    StorageOptions();
    return create;
}

// ON [PRIMARY], TEXTIMAGE_ON .., WITH (..): where and how the server would store it.
void Parser::StorageOptions()
{
    // The parts may come in any order and number, and none is kept. WITH counts only if "("
    // follows, so another use of WITH stays for the caller.
    for (;;) {
        if (Is(Word::With) && IsSymbol(Ahead(1), "(")) {
            ++at_;
            SkipParentheses();
        } else if (Is(Word::On) || IsPlain("TEXTIMAGE_ON")) {
            ++at_;
            // DEFAULT is a word of the grammar and not a name, so it is tried first.
            if (!Take(Word::Default)) Name();
        } else {
            return;
        }
    }
}

TableDef Parser::TableItems()
{
    TableDef table;
    Expect("(");
    do {
        if (Is(")")) break; // a comma before the end is allowed
        TableItem(table);
    } while (Take(","));
    // Constraints alone do not make a table; at least one column must have been read.
    if (table.columns.empty()) Unexpected();
    Expect(")");
    return table;
}

// The empty column name tells Constraint() that it stands at table level. If it returns false it
// has consumed nothing, and the item is read as a column.
void Parser::TableItem(TableDef& table)
{
    if (Constraint(table, {})) return;
    if (Is(Word::Index)) Refuse("INDEX v CREATE TABLE");
    table.columns.push_back(Column(table));
}

// The table is passed along because a key, check or reference written after a column is stored in
// the table's constraints, not in the column.
ColumnDef Parser::Column(TableDef& table)
{
    ColumnDef column;
    column.offset = Now().offset;
    column.name = Name();
    if (Is(Word::As)) Refuse("počítaný sloupec");
    column.type = Type();
    // Properties may come in any order; the loop ends at the first token that is none, usually a
    // comma or ")".
    while (ColumnProperty(column, table)) { }
    return column;
}

// Reads one property and returns true, or returns false with nothing consumed.
bool Parser::ColumnProperty(ColumnDef& column, TableDef& table)
{
    if (Take(Word::Null)) {
        column.nullable = true;
    } else if (Is(Word::Not) && Ahead(1).word == Word::For) { // NOT FOR REPLICATION
        at_ += 3;
    } else if (Take(Word::Not)) {
        Expect(Word::Null);
        column.nullable = false;
    } else if (Take(Word::Identity)) {
        column.identity = true;
        // The parentheses are optional. Without them the seed and step keep the values ColumnDef
        // starts with.
        if (Take("(")) {
            column.identitySeed = FixedInteger();
            Expect(",");
            column.identityStep = FixedInteger();
            Expect(")");
        }
    } else if (Take(Word::Collate)) {
        column.collation = Name();
    } else if (!Take(Word::RowGuidCol) && !TakePlain("SPARSE")) {
        if (!Constraint(table, column.name)) return false;
        const ConstraintDef& constraint = table.constraints.back();
        if (constraint.kind != ConstraintKind::Default) return true;
        // A default belongs to the column, so it is taken back out of the table's list. For a int
        // CONSTRAINT d DEFAULT 0 the column gets the text 0 and the name d. Both must be copied
        // before pop_back(), which destroys what `constraint` refers to.
        column.defaultText = constraint.text;
        column.defaultName = constraint.name;
        table.constraints.pop_back();
    }
    return true;
}

// A constraint of the table, or of `column` if one is given. False if there is none.
bool Parser::Constraint(TableDef& table, const std::string& column)
{
    ConstraintDef constraint;
    constraint.offset = Now().offset;
    // Once CONSTRAINT and a name are read there is no way back: a kind must follow or it is an
    // error. Only an unnamed constraint can end in false.
    const bool named = Take(Word::Constraint);
    if (named) constraint.name = Name();
    const bool isKey = Is(Word::Primary) || Is(Word::Unique);
    if (isKey) {
        // Take() has consumed UNIQUE, but PRIMARY is still the current token; hence the extra step
        // before KEY.
        constraint.kind = Take(Word::Unique) ? ConstraintKind::Unique : ConstraintKind::PrimaryKey;
        if (constraint.kind == ConstraintKind::PrimaryKey) {
            ++at_;
            Expect(Word::Key);
        }
        if (!Take(Word::Clustered)) Take(Word::NonClustered);
        // At table level the key lists its columns; after a column it consists of that column
        // alone, ascending. `columns` and `descending` run in parallel, one flag for each column.
        if (column.empty()) {
            KeyList(constraint.columns, constraint.descending);
        } else {
            constraint.columns = {column};
            constraint.descending = {false};
        }
        // Four tokens without parentheses. StorageOptions() would not take them, as it wants "("
        // after WITH.
        if (Is(Word::With) && Ahead(1).word == Word::FillFactor) at_ += 4; // WITH FILLFACTOR = 90
        StorageOptions();
    } else if (Is(Word::Foreign) || Is(Word::References)) {
        // After a column both REFERENCES t and FOREIGN KEY REFERENCES t are accepted, and the
        // column itself is the key. At table level the columns are listed after FOREIGN KEY.
        constraint.kind = ConstraintKind::ForeignKey;
        if (Take(Word::Foreign)) {
            Expect(Word::Key);
            if (column.empty()) constraint.columns = NameList();
        }
        if (!column.empty()) constraint.columns = {column};
        References(constraint);
    } else if (Take(Word::Check)) {
        constraint.kind = ConstraintKind::Check;
        Expect("(");
        // The parentheses are read outside the expression, so CHECK (a > 0) stores a > 0.
        constraint.text = ExpressionText(true);
        Expect(")");
    } else if (Take(Word::Default)) {
        constraint.kind = ConstraintKind::Default;
        constraint.text = ExpressionText(false);
        // At table level the column has to be named: DEFAULT 0 FOR a. After a column it is already
        // known.
        if (column.empty()) {
            Expect(Word::For);
            constraint.columns = {Name()};
        }
        if (Take(Word::With)) Expect(Word::Values);
    } else if (named) {
        Unexpected();
    } else {
        return false;
    }
    table.constraints.push_back(std::move(constraint));
    return true;
}

// The column list is optional and stays empty if it is not given. ON DELETE and ON UPDATE may
// follow in either order.
void Parser::References(ConstraintDef& constraint)
{
    Expect(Word::References);
    constraint.references = Object();
    if (Is("(")) constraint.referencedColumns = NameList();
    while (Is(Word::On)) {
        ++at_;
        const bool isDelete = Take(Word::Delete);
        if (!isDelete) Expect(Word::Update);
        // A reference, so that the branches below write straight into the constraint.
        ReferenceAction& action = isDelete ? constraint.onDelete : constraint.onUpdate;
        if (Take(Word::Cascade)) {
            action = ReferenceAction::Cascade;
        } else if (Take(Word::Set)) {
            action = Take(Word::Null) ? ReferenceAction::SetNull : ReferenceAction::SetDefault;
            if (action == ReferenceAction::SetDefault) Expect(Word::Default);
        } else {
            // NO ACTION is checked but assigns nothing; the field keeps the value it had.
            ExpectPlain("NO");
            ExpectPlain("ACTION");
        }
    }
    if (Is(Word::Not) && Ahead(1).word == Word::For) at_ += 3; // NOT FOR REPLICATION
}

// Parses the expression only to check it and find where it ends. The tree is dropped, and the
// source text from the first token on is returned.
std::string Parser::ExpressionText(bool condition)
{
    const size_t first = at_;
    if (condition) {
        Condition();
    } else {
        Value();
    }
    return TextSince(first);
}

// The word after the table name selects the action. ADD and ALTER COLUMN put their definitions in
// `added`, the rest put names in `names`.
StatementPtr Parser::AlterTable()
{
    auto alter = Make<AlterTableStatement>(0);
    at_ += 2;
    alter->name = Object();
    // Read over without a trace in the statement. In WITH CHECK CHECK CONSTRAINT c the first CHECK
    // is consumed here and the second one switches the constraint on, further down.
    if (Take(Word::With)) { // WITH [NO]CHECK ADD CONSTRAINT
        if (!Take(Word::Check)) Expect(Word::NoCheck);
    }
    if (Take(Word::Add)) {
        do TableItem(alter->added);
        while (Take(","));
        return alter;
    }
    if (Take(Word::Alter)) {
        Expect(Word::Column);
        alter->action = AlterAction::AlterColumn;
        alter->added.columns.push_back(Column(alter->added));
        return alter;
    }
    if (Take(Word::Drop)) {
        // Without COLUMN a constraint is meant, and the word CONSTRAINT may be left out: DROP c.
        alter->action = Take(Word::Column) ? AlterAction::DropColumn : AlterAction::DropConstraint;
        if (alter->action == AlterAction::DropConstraint) Take(Word::Constraint);
        if (Take(Word::If)) {
            Expect(Word::Exists);
            alter->ifExists = true;
        }
        do {
            // The word may be repeated after a comma: DROP COLUMN a, COLUMN b. For the first name
            // it has been read already, hence the test for an empty list.
            if (!alter->names.empty()) Take(alter->action == AlterAction::DropColumn ? Word::Column : Word::Constraint);
            alter->names.push_back(Name());
        } while (Take(","));
        return alter;
    }
    // Both fields are read off the current token, so they must be set before at_ moves on. CHECK
    // and NOCHECK switch constraints, ENABLE and DISABLE switch triggers.
    alter->enable = Is(Word::Check) || IsPlain("ENABLE");
    alter->action = Is(Word::Check) || Is(Word::NoCheck) ? AlterAction::SwitchConstraint : AlterAction::SwitchTrigger;
    if (alter->action == AlterAction::SwitchTrigger && !IsPlain("ENABLE") && !IsPlain("DISABLE")) Unexpected();
    ++at_;
    Expect(alter->action == AlterAction::SwitchTrigger ? Word::Trigger : Word::Constraint);
    // ALL leaves `names` empty, which is how the statement says that all are meant.
    if (Take(Word::All)) return alter;
    do alter->names.push_back(Name());
    while (Take(","));
    return alter;
}

// CLUSTERED and NONCLUSTERED are accepted but not kept; only UNIQUE is recorded.
StatementPtr Parser::CreateIndex()
{
    auto create = Make<CreateIndexStatement>(0);
    ++at_;
    create->unique = Take(Word::Unique);
    if (!Take(Word::Clustered)) Take(Word::NonClustered);
    Expect(Word::Index);
    create->name = Name();
    Expect(Word::On);
    create->table = Object();
    KeyList(create->columns, create->descending);
    if (TakePlain("INCLUDE")) create->included = NameList();
    if (Take(Word::Where)) {
        // The filter is kept both as a tree and as text. The index of its first token must be
        // saved before Condition() moves past it.
        const size_t first = at_;
        create->where = Condition();
        create->whereText = TextSince(first);
    }
    StorageOptions();
    return create;
}

// One kind applies to the whole list: in DROP TABLE a, b both are tables.
StatementPtr Parser::Drop()
{
    auto drop = Make<DropStatement>(0);
    ++at_;
    if (!FindObjectKind(Now().word, drop->object)) {
        if (Now().word == Word::None && !IsName()) Unexpected();
        Refuse("DROP " + TextOf(Now()));
    }
    ++at_;
    if (Take(Word::If)) {
        Expect(Word::Exists);
        drop->ifExists = true;
    }
    do {
        DropStatement::Item item;
        item.name = Object();
        if (drop->object == ObjectKind::Index) {
            if (Take(Word::On)) {
                item.table = Object();
            } else { // the old form: table.index
                // Object() has read the table as if it were a schema. From dbo.t.i it made
                // database dbo, schema t, name i, so each part moves one place: table t in schema
                // dbo, index i. A bare i names no table and is an error.
                if (item.name.schema.empty()) Unexpected();
                item.table.name = std::move(item.name.schema);
                item.table.schema = std::move(item.name.database);
                // A moved-from string may hold anything, so both are cleared explicitly.
                item.name.schema.clear();
                item.name.database.clear();
            }
        }
        drop->items.push_back(std::move(item));
    } while (Take(","));
    if (drop->object == ObjectKind::Trigger && Take(Word::On)) Refuse("DROP TRIGGER .. ON");
    return drop;
}

StatementPtr Parser::SwitchTrigger()
{
    auto statement = Make<SwitchTriggerStatement>(0);
    // Must be read before at_ skips both words. Whatever is not ENABLE counts as DISABLE, so the
    // caller has to make sure that one of the two stands here.
    statement->enable = IsPlain("ENABLE");
    at_ += 2;
    // With ALL the list stays empty, as in AlterTable().
    if (!Take(Word::All)) {
        do statement->triggers.push_back(Object());
        while (Take(","));
    }
    Expect(Word::On);
    if (Is(Word::Database)) Refuse("TRIGGER ON DATABASE");
    statement->table = Object();
    return statement;
}

// A module takes the whole batch, so that its text can be stored as it is.
StatementPtr Parser::CreateModule(bool alter, bool orAlter)
{
    // Nothing may come before the module in the batch, and it may not be nested in another
    // statement.
    const bool isFirst = batch_->statements.empty() && depth_ == 1;
    ++at_;
    const Word what = Now().word;
    if (!isFirst) FailAt(Now(), kMustBeFirst, {(alter ? "ALTER " : "CREATE ") + TextOf(Now())});
    auto module = Make<CreateModuleStatement>(0);
    ++at_;
    module->alter = alter;
    module->orAlter = orAlter;
    module->name = Object();
    batch_->singleModule = true;
    switch (what) {
    case Word::View: View(*module); break;
    case Word::Function: Function(*module); break;
    case Word::Trigger: Trigger(*module); break;
    default: Procedure(*module);
    }
    // Semicolons may follow the module, but no further statement.
    while (Take(";")) { }
    if (!AtEnd()) Unexpected();
    return module;
}

// WITH SCHEMABINDING, ENCRYPTION, RECOMPILE, EXECUTE AS OWNER..
void Parser::ModuleOptions()
{
    // All options are checked for their form and then forgotten; the module keeps none of them.
    if (!Take(Word::With)) return;
    do {
        if (Take(Word::Execute) || Take(Word::Exec)) {
            Expect(Word::As);
            // One token, whichever it is: OWNER, CALLER or a quoted user name.
            ++at_;
        } else if (TakePlain("RETURNS")) { // RETURNS NULL ON NULL INPUT
            at_ += 4;
        } else {
            Name();
        }
    } while (Take(","));
}

void Parser::View(CreateModuleStatement& module)
{
    module.module = ModuleKind::View;
    if (Is("(")) module.viewColumns = NameList();
    ModuleOptions();
    Expect(Word::As);
    module.query = QueryWithTables();
    // WITH CHECK OPTION is accepted, but nothing of it is put in the module.
    if (Take(Word::With)) {
        Expect(Word::Check);
        Expect(Word::Option);
    }
}

// The list is empty if no variable stands here, which covers both f() and a procedure without
// parameters. VARYING and READONLY are read over.
std::vector<Parameter> Parser::Parameters()
{
    std::vector<Parameter> parameters;
    if (Now().kind != TokenKind::Variable) return parameters;
    do {
        Parameter parameter;
        parameter.variable = NewVariable();
        Take(Word::As);
        parameter.type = Type();
        TakePlain("VARYING");
        if (Take("=")) parameter.defaultValue = ArgumentValue();
        parameter.output = TakeAnyPlain({"OUTPUT", "OUT"});
        TakePlain("READONLY");
        parameters.push_back(std::move(parameter));
    } while (Take(","));
    return parameters;
}

// Functions read and compute: nothing else, and the same for the same arguments.
void Parser::CheckHasNoEffects() const
{
    constexpr Word kEffects[] = {Word::Exec, Word::Execute, Word::Print, Word::RaisError, Word::Create, Word::Alter, Word::Drop,
        Word::Truncate, Word::Tran, Word::Transaction, Word::Commit, Word::Rollback};
    // Scans the raw tokens from the body to the end of the batch, which works because a module
    // takes the whole batch. The last token is only ever looked at as `next`.
    for (size_t i = at_; i + 1 < tokens_.size(); ++i) {
        const ParserToken &token = tokens_[i], &next = tokens_[i + 1];
        // Only a call counts: a column named rand, without "(" behind it, passes.
        const bool isCall = IsSymbol(next, "(") && (IsPlain(token, "NEWID") || IsPlain(token, "RAND"));
        const bool isTry = token.word == Word::Begin && IsPlain(next, "TRY");
        const bool isTemporary = IsName(token) && token.text.starts_with('#');
        const bool isEffect = std::find(std::begin(kEffects), std::end(kEffects), token.word) != std::end(kEffects);
        if (isCall || isTemporary || isEffect) FailAt(token, kSideEffect, {TextOf(token)});
        if (isTry) FailAt(next, kSideEffect, {TextOf(next)});
    }
}

// What follows RETURNS decides the kind: @t TABLE (..) fills a result table, TABLE alone returns a
// single query, and a type returns one value. The first and last have a BEGIN .. END body.
void Parser::Function(CreateModuleStatement& module)
{
    Expect("(");
    module.parameters = Parameters();
    Expect(")");
    ExpectPlain("RETURNS");
    if (Now().kind == TokenKind::Variable) {
        module.module = ModuleKind::TableFunction;
        module.resultTable = NewVariable();
        Expect(Word::Table);
        module.resultColumns = TableItems();
    } else if (Take(Word::Table)) {
        module.module = ModuleKind::InlineFunction;
    } else {
        module.module = ModuleKind::ScalarFunction;
        module.returns = Type();
    }
    ModuleOptions();
    Take(Word::As);
    // Called once the header is read and before the body is parsed, so the scan starts at the body
    // and a forbidden word is reported before any other error in it.
    CheckHasNoEffects();
    if (module.module != ModuleKind::InlineFunction) {
        Expect(Word::Begin);
        module.body = StatementsUntil(Word::End);
        // The body must end in RETURN at its outermost level. An empty body is tested first, as
        // back() needs an element.
        if (module.body.empty() || module.body.back()->kind != StatementKind::Return) Fail(kLastIsReturn, {module.name.name});
        return;
    }
    Expect(Word::Return);
    // WITH is tested separately because StartsQuery() accepts only SELECT behind the parentheses.
    // The "(" is stepped over here, since QueryWithTables() does not expect one.
    const bool parenthesised = Is("(") && (Ahead(1).word == Word::With || StartsQuery());
    if (parenthesised) ++at_;
    module.query = QueryWithTables();
    if (parenthesised) Expect(")");
}

// The parentheses around the parameters are optional, but if opened they must be closed. The body
// needs no BEGIN: each statement up to the end of the batch belongs to it.
void Parser::Procedure(CreateModuleStatement& module)
{
    module.module = ModuleKind::Procedure;
    const bool parenthesised = Take("(");
    module.parameters = Parameters();
    if (parenthesised) Expect(")");
    ModuleOptions();
    if (Take(Word::For)) Expect(Word::Replication);
    Expect(Word::As);
    while (!AtEnd()) AddStatement(module.body);
}

void Parser::Trigger(CreateModuleStatement& module)
{
    module.module = ModuleKind::Trigger;
    Expect(Word::On);
    if (Is(Word::Database) || Is(Word::All)) Refuse("TRIGGER ON DATABASE");
    module.table = Object();
    ModuleOptions();
    if (TakePlain("INSTEAD")) {
        Expect(Word::Of);
        // FOR and AFTER mean the same and leave this flag alone.
        module.insteadOf = true;
    } else if (!Take(Word::For)) {
        ExpectPlain("AFTER");
    }
    do {
        const TriggerEvent event = Take(Word::Insert) ? TriggerEvent::Insert
            : Take(Word::Update)                      ? TriggerEvent::Update
                                                      : TriggerEvent::Delete;
        // Delete is also what remains when neither INSERT nor UPDATE was found. Expect() then
        // consumes DELETE or reports the wrong word.
        if (event == TriggerEvent::Delete) Expect(Word::Delete);
        // The events are gathered as bits, so AFTER INSERT, UPDATE sets both, and neither order
        // nor repetition matters.
        module.events |= static_cast<int>(event);
    } while (Take(","));
    if (Is(Word::Not)) at_ += 3; // NOT FOR REPLICATION
    Expect(Word::As);
    while (!AtEnd()) {
        // Stray semicolons between the statements are skipped and add nothing to the body.
        if (!Take(";")) module.body.push_back(OneStatement());
    }
}

} // namespace sql
