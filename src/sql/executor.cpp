/*
 * Turns bound T-SQL statements into SQLite plans, keeps those plans for the next run and carries
 * them out. Enter ties a frame to the plans of its batch and must come before statements with a
 * plan number are run in it. Run, SetVariable, Evaluate, IsTrue and ReadCursor then all go through
 * Compile, which returns a stored plan or binds a new one, and through RunningStatement, which
 * binds the parameters and steps SQLite. Row counts and identities are left in the shared
 * ConnectionState, so the order in which they are written matters wherever triggers or helper
 * statements run in between.
 */
#include "sql/executor.h"
#include "sql/convert.h"
#include "sql/executor_plans.h"
#include "sql/functions_impl.h"
#include "sql/stored_rows.h"
#include "sql/transaction.h"
#include <algorithm>

namespace sql {

namespace {

// Whether a temporary table that a plan was made for is still the one that its name means.
bool IsCurrent(const TablePtr& table, const Frame& frame, const Catalog& catalog)
{
    // Names with # are looked up in the catalog again and compared by pointer. If #t now means
    // another table object, the plan no longer fits, even when the columns are the same.
    if (table->name[0] == '#') {
        ObjectName name;
        name.name = table->name;
        return catalog.FindTable(name) == table;
    }
    // Other local tables belong to the frame, either in a variable's cell or in localTables, so a
    // plan bound in one call does not fit a call that holds its own table object.
    const auto isIt = [&](const auto& cell) { return cell.table == table; };
    if (std::any_of(frame.variables.begin(), frame.variables.end(), isIt)) return true;
    return std::any_of(frame.localTables.begin(), frame.localTables.end(), [&](const auto& entry) { return entry.second == table; });
}

// A stored plan may be used again if the catalog has not changed since it was bound, the literals
// that shaped it still fit, and its local tables are the ones this frame sees.
bool Fits(const Plan& plan, const Frame& frame, const Catalog& catalog)
{
    if (plan.generation != catalog.Generation()) return false;
    for (const PinnedLiteral& pinned : plan.pinned) {
        // Only pinned literals are compared; the others may differ without a new plan. A frame
        // that carries no literals skips the check, and the slot must not be used as an index
        // then.
        if (!frame.literals.empty() && !pinned.Fits(frame.literals[static_cast<size_t>(pinned.slot)].value)) return false;
    }
    return std::all_of(
        plan.localTables.begin(), plan.localTables.end(), [&](const TablePtr& table) { return IsCurrent(table, frame, catalog); });
}

// True for a query whose SQLite text names something in "main" and which takes no System
// parameter. Compile stores the answer with the plan for CanReadAtOnce.
bool ReadsAtOnce(const Plan& plan)
{
    const auto isSystem = [](const ParameterSource& source) { return source.kind == ParameterSource::System; };
    return plan.kind == BoundStatementKind::Query && plan.text.find("\"main\".") != std::string::npos
        && std::none_of(plan.parameters.begin(), plan.parameters.end(), isSystem);
}

// For as long as a statement runs that sets variables row by row.
class Accumulating {
public:
    // Keeps a reference to the executor's pointer and the frame it held before. Runs can nest, and
    // the destructor gives the outer one its frame back, also when an exception ends the inner
    // one.
    Accumulating(Frame*& place, Frame* frame)
        : place_(place)
        , old_(std::exchange(place, frame))
    {
    }
    ~Accumulating() { place_ = old_; }

private:
    Frame*& place_;
    Frame* old_;
};

TriggerEvent EventOf(BoundStatementKind kind)
{
    // Whatever is neither Insert nor Update counts as Delete, so callers must first make sure that
    // the plan is a change at all.
    if (kind == BoundStatementKind::Insert) return TriggerEvent::Insert;
    return kind == BoundStatementKind::Update ? TriggerEvent::Update : TriggerEvent::Delete;
}

}

// Both SQL functions receive this as their user data, so the executor must stay at its address for
// as long as the connection may call them. They work on the frame in accumulating_ and may
// therefore appear only in statements that run under an Accumulating.
Executor::Executor(sqlite3* db, Catalog& catalog, ConnectionState& state)
    : db_(db)
    , catalog_(catalog)
    , state_(state)
    , plans_(std::make_unique<PlanStore>())
{
    const auto variable = [](sqlite3_context* context, int, sqlite3_value** values) {
        const auto& executor = *static_cast<const Executor*>(sqlite3_user_data(context));
        FunctionCall call(context, 1, values);
        call.Return(executor.accumulating_->variables.at(static_cast<size_t>(call.Integer(0))).value);
    };
    // The function is not registered as deterministic, so SQLite may not compute it once and reuse
    // the result: the same slot can hold another value on the next row.
    sqlite3_create_function_v2(db, "t_variable", 1, SQLITE_UTF8, this, variable, nullptr, nullptr, nullptr);
    // t_assign(slot, value, result) stores the second argument in the variable and returns the
    // third unchanged, so an assignment can sit inside an expression that yields something else.
    const auto assign = [](sqlite3_context* context, int, sqlite3_value** values) {
        const auto& executor = *static_cast<const Executor*>(sqlite3_user_data(context));
        FunctionCall call(context, 3, values);
        VariableCell& cell = executor.accumulating_->variables.at(static_cast<size_t>(call.Integer(0)));
        // SQLite may hand over a whole number as an integer. For a Decimal or Float variable it is
        // read through Number, so the cell gets the form that fits its type.
        const bool isReal = FamilyOf(cell.type) == Family::Decimal || FamilyOf(cell.type) == Family::Float;
        cell.value = isReal && call.IsInteger(1) ? Value(call.Number(1)) : call.Get(1);
        call.ReturnArgument(2);
    };
    sqlite3_create_function_v2(db, "t_assign", 3, SQLITE_UTF8, this, assign, nullptr, nullptr, nullptr);
}

// Stands here because unique_ptr needs the complete PlanStore to delete it.
Executor::~Executor() = default;

void Executor::Enter(Frame& frame)
{
    frame.plans = &plans_->Of(frame.batch);
    const std::vector<SqlType>& declared = frame.plans->declared;
    frame.variables.resize(declared.size());
    for (size_t i = 0; i < declared.size(); ++i) {
        // Kind::Null marks a variable whose declaration is not known yet. Its cell is left alone,
        // and SetVariable refuses a cell that still has this kind.
        if (declared[i].kind != Kind::Null) frame.variables[i].type = declared[i];
    }
}

// Notes the state that a call must not change for its caller: the IDENTITY_INSERT table and the
// newest temporary table. The destructor puts the first back and drops temporary tables made after
// the second.
CallScope::CallScope(Catalog& catalog, ConnectionState& state)
    : catalog_(catalog)
    , state_(state)
    , identityInsert_(state.identityInsert)
    , newestTemporary_(catalog.NewestTemporary())
{
}

CallScope::~CallScope()
{
    state_.identityInsert = identityInsert_;
    // A destructor is noexcept, so an error that left it would end the program.
    try {
        catalog_.DropTemporarySince(newestTemporary_);
    } catch (const SqlError&) {
        // The error of the call itself is the one to be told.
    }
}

void Executor::ForgetOldPlans() { plans_->ForgetOld(); }

// Answers only from plans that exist already and compiles nothing, so a batch that has not run yet
// gives false. Of several variants the oldest one is asked.
bool Executor::CanReadAtOnce(const Batch& batch) const
{
    if (batch.statements.size() != 1 || batch.statements[0]->kind != StatementKind::Select) return false;
    const BatchPlans* plans = plans_->Find(batch);
    if (!plans) return false;
    const auto& variants = plans->byNumber[static_cast<size_t>(batch.statements[0]->plan)];
    return !variants.empty() && variants.front()->readsAtOnce;
}

// Looks for a stored variant that fits and otherwise binds, emits and stores a new one. If binding
// fails, the exception leaves before anything is stored. The shared pointer keeps a plan alive for
// its caller even if a nested call pushes it out of the list.
CompiledPtr Executor::Compile(int plan, Frame& frame, const Bind& bind, const SqlType* target)
{
    constexpr size_t kVariants = 8; // of a text whose literals shape it
    std::vector<CompiledPtr> none;
    // Without a plan number the list is a local one that dies with this call, so such an
    // expression is compiled each time and frame.plans is not touched.
    std::vector<CompiledPtr>& variants = plan == kNoPlan ? none : frame.plans->byNumber[static_cast<size_t>(plan)];
    for (const CompiledPtr& variant : variants) {
        // The target type is part of the key: a value bound for one type is not reused for
        // another, nor for a call that names no type.
        const bool hasType = target ? variant->target == *target : !variant->target;
        if (hasType && Fits(variant->plan, frame, catalog_)) return variant;
    }
    Binder binder(catalog_, frame);
    const Bound bound = bind(binder);
    auto compiled = std::make_shared<CompiledPlan>();
    compiled->plan = Emit(bound);
    compiled->plan.generation = catalog_.Generation();
    compiled->columns = compiled->plan.columns;
    if (target) compiled->target = *target;
    const BoundExpr* scalar = bound.statement.scalar.get();
    // A value that is nothing but one parameter needs no SQLite statement. ReadValue fetches it
    // straight from its source.
    if (scalar && scalar->kind == BoundKind::Parameter) compiled->direct = scalar->source;
    if (beforePreparing) beforePreparing(compiled->plan);
    const bool isChange = compiled->plan.kind == BoundStatementKind::Insert || compiled->plan.kind == BoundStatementKind::Update
        || compiled->plan.kind == BoundStatementKind::Delete;
    // The hook is asked once for each compiled plan and the answer stays with it. isChange stands
    // first because EventOf would take a query for a Delete.
    compiled->hasTriggers = isChange && changes.concern && changes.concern(compiled->plan.target, EventOf(compiled->plan.kind));

    compiled->readsAtOnce = ReadsAtOnce(compiled->plan);

    // Plans of an older generation can never fit again. Those that failed only on literals or
    // local tables stay, since another call may match them.
    std::erase_if(variants, [this](const CompiledPtr& old) { return old->plan.generation != catalog_.Generation(); });
    // The oldest variant goes first: with eight stored, the ninth takes the place of the one at
    // the front.
    if (variants.size() >= kVariants) variants.erase(variants.begin());
    variants.push_back(compiled);
    return compiled;
}

// A null result means that nobody takes the rows. The statement still runs and still sets the row
// count.
void Executor::Run(const Statement& statement, Frame& frame, Result* result)
{
    const CompiledPtr compiled = Compile(statement.plan, frame, [&](Binder& binder) { return binder.BindStatement(statement); });
    switch (compiled->plan.kind) {
    case BoundStatementKind::Assign: AssignVariables(compiled, frame); return;
    case BoundStatementKind::SelectInto: SelectInto(compiled, frame); break;
    case BoundStatementKind::Query: {
        // Only a batch or a procedure may select without a taker; in a function or trigger this is
        // an error, raised before any row is read.
        if (!result && frame.module && frame.module->kind != ModuleKind::Procedure) Fail(kFunctionReturnsData);
        // The row store takes one query only. ReadRows fills its columns, so a later query finds
        // them set and keeps its rows in memory.
        const bool isStored = result && result->stored && result->stored->columns.empty();
        ResultSet rows = ReadRows(compiled, frame, isStored ? result->stored : nullptr);
        if (result) result->sets.push_back(std::move(rows));
        return;
    }
    default:
        CheckIdentity(compiled->plan);
        // A function may change tables in the temp file, such as its own table variables, but no
        // others.
        if (frame.module && IsFunction(frame.module->kind) && compiled->plan.target->file != "temp")
            Fail(kSideEffect, {compiled->plan.target->name});
        if (compiled->hasTriggers) {
            ChangeWithTriggers(compiled, frame, result);
            return;
        }
        std::optional<ImplicitTransaction> transaction;
        // Changes in the temp file alone get no implicit transaction. For the others Commit is
        // reached only if ChangeRows did not throw.
        if (compiled->plan.target->file != "temp") transaction.emplace(*this);
        ResultSet changed = ChangeRows(compiled, frame);
        if (transaction) transaction->Commit();
        if (result) result->sets.push_back(std::move(changed));
        return;
    }
    if (!result) return;
    // SELECT INTO comes here: the caller gets a set without columns that tells only how many rows
    // were written.
    ResultSet changed;
    changed.affected = state_.rowCount;
    result->sets.push_back(std::move(changed));
}

// Reads all rows of the cursor's query at once, under the same row limit as any query, and sets
// the row count too.
ResultSet Executor::ReadCursor(const Query& query, int plan, Frame& frame)
{
    return ReadRows(Compile(plan, frame, [&](Binder& binder) { return binder.BindCursor(query); }), frame);
}

std::vector<ResultColumn> Executor::Describe(const Query& query, const Frame& frame) const
{
    // Binding alone gives the column names and types. Nothing is run or stored.
    return Binder(catalog_, frame).BindQuery(query).statement.query->columns;
}

Value Executor::Evaluate(const Expr& expr, Frame& frame, const SqlType* target)
{
    return ReadValue(Compile(
                         expr.plan, frame, [&](Binder& binder) { return binder.BindValue(expr, target); }, target),
        frame);
}

bool Executor::IsTrue(const Expr& condition, Frame& frame)
{
    const Value value = ReadValue(Compile(condition.plan, frame, [&](Binder& binder) { return binder.BindCondition(condition); }), frame);
    // Only an integer other than zero is true, so a condition that comes out as NULL counts as
    // false.
    return value.IsInteger() && value.Integer() != 0;
}

void Executor::SetVariable(const SetVariableStatement& set, Frame& frame)
{
    VariableCell& cell = frame.variables[static_cast<size_t>(set.variable)];
    if (cell.type.kind == Kind::Null) Fail(kUnknownVariable, {frame.batch->variables[static_cast<size_t>(set.variable)]});
    // The value is complete before it is stored, so an error leaves the old one in place. For an
    // operator other than =, BindSum builds the expression from the variable itself and the new
    // operand.
    cell.value = ReadValue(Compile(set.value->plan, frame,
                               [&](Binder& binder) {
                                   return set.op == '=' ? binder.BindValue(*set.value, &cell.type)
                                                        : binder.BindSum(set.variable, set.op, *set.value, cell.type);
                               }),
        frame);
}

Value Executor::ReadValue(const CompiledPtr& compiled, Frame& frame)
{
    if (compiled->direct) {
        Value scratch;
        return ParameterValue(*compiled->direct, frame, state_, scratch);
    }
    RunningStatement running(db_, compiled);
    running.BindParameters(frame, state_);
    // Only the first cell of the first row is read. A query without rows gives an empty Value.
    return running.Step() ? running.Cell(0, compiled->plan.type) : Value();
}

ResultSet Executor::ReadRows(const CompiledPtr& compiled, Frame& frame, StoredRows* stored)
{
    RunningStatement running(db_, compiled);
    running.BindParameters(frame, state_);
    ResultSet rows;
    rows.columns = compiled->columns;
    rows.cells.reserve(rows.columns.size());
    // Set before the first row, so that even an empty result marks the store as used.
    if (stored) stored->columns = rows.columns;
    // A limit of 0 means none. The count is tested before Step, so with a limit of 2 a third row
    // is never computed.
    while ((!state_.rowLimit || rows.affected < state_.rowLimit) && running.Step()) {
        running.AppendRow(rows.columns, rows.cells);
        ++rows.affected;
        if (!stored) continue;
        // Each row goes to the store and the buffer is emptied, so memory holds one row at a time.
        // The returned set then has columns and a count but no cells.
        stored->Add(rows.cells);
        rows.cells.clear();
    }
    state_.rowCount = rows.affected;
    return rows;
}

void Executor::AssignVariables(const CompiledPtr& compiled, Frame& frame)
{
    // Lets t_variable in the plan read the frame while it changes. Declared before running, it is
    // destroyed after it, so the pointer is valid for the statement's whole life.
    const Accumulating accumulating(accumulating_, &frame);
    const std::vector<int>& variables = compiled->plan.variables;
    RunningStatement running(db_, compiled);
    running.BindParameters(frame, state_);
    int64_t count = 0;
    // Every row is read and overwrites the variables, so the last one stays and no rows leave them
    // as they were. Step computes a row before its cells are stored: a sum that reads its variable
    // through t_variable, starting at 0 over the rows 1, 2, 3, goes 1, 3, 6.
    for (; running.Step(); ++count) {
        for (size_t i = 0; i < variables.size(); ++i) {
            VariableCell& cell = frame.variables[static_cast<size_t>(variables[i])];
            cell.value = running.Cell(static_cast<int>(i), cell.type);
        }
    }
    state_.rowCount = count;
}

void Executor::SelectInto(const CompiledPtr& compiled, Frame& frame)
{
    ImplicitTransaction transaction(*this);
    // Covers both the new table and its rows, so that they stand or fall together.
    NativeSavepoint savepoint(db_);
    const TablePtr table = catalog_.CreateTable(*compiled->plan.target);
    auto filling = std::make_shared<CompiledPlan>();
    // The SELECT follows the INSERT unchanged, so its parameters keep their order. Without a
    // column list, values go to the table's columns by position.
    filling->plan.text = "INSERT INTO " + table->QualifiedName() + ' ' + compiled->plan.text;
    filling->plan.parameters = compiled->plan.parameters;
    {
        // The inner block ends the statement before the savepoint is released. The change count is
        // read inside it, before other statements can replace it.
        RunningStatement running(db_, filling);
        running.BindParameters(frame, state_);
        running.BeforeAgain(renewLocalTables);
        while (running.Step()) { }
        state_.rowCount = sqlite3_changes64(db_);
    }
    savepoint.Release();
    transaction.Commit();
}

// T-SQL lets values be given to an identity column of one table at a time, and then wants one for each row.
void Executor::CheckIdentity(const Plan& plan) const
{
    const Table& table = *plan.target;
    // The id alone is not enough: a table in another file may have the same one.
    const bool isOn = state_.identityInsert && state_.identityInsert->id == table.id && state_.identityInsert->file == table.file;
    if (plan.setsIdentity && !isOn) Fail(kIdentityInsertOff, {table.name});
    if (plan.kind == BoundStatementKind::Insert && !plan.setsIdentity && isOn) Fail(kIdentityMissing, {table.name});
}

ResultSet Executor::ChangeRows(const CompiledPtr& compiled, Frame& frame)
{
    const Plan& plan = compiled->plan;
    ResultSet changed;
    {
        const Accumulating accumulating(accumulating_, &frame);
        RunningStatement running(db_, compiled);
        running.BindParameters(frame, state_);
        running.BeforeAgain(renewLocalTables);
        while (running.Step()) running.AppendRow(compiled->columns, changed.cells);
    }
    // The count and the row id must be read before KeepOutput, whose own INSERTs would replace
    // both.
    changed.affected = state_.rowCount = sqlite3_changes64(db_);
    // SQLite keeps the last row id of an earlier INSERT. It is taken only if this one added rows
    // to a table with an identity column; otherwise the previous identity stays.
    const bool numbers = plan.kind == BoundStatementKind::Insert && changed.affected && plan.target->IdentityColumn() >= 0;
    if (numbers) changed.identity = state_.identity = int64_t{sqlite3_last_insert_rowid(db_)};
    changed.columns = compiled->columns;
    if (!plan.outputInto) return changed;
    KeepOutput(*plan.outputInto, changed);
    // Rows that went into a table are not returned as well; the caller keeps the count and the
    // identity.
    changed.columns = {};
    changed.cells.clear();
    return changed;
}

// OUTPUT .. INTO: its columns stand in the order of the table's own.
void Executor::KeepOutput(const Table& table, const ResultSet& rows)
{
    std::vector<const TableColumn*> columns;
    std::string names, marks;
    for (const TableColumn& column : table.columns) {
        // An identity column gets its number from the table and is left out of the names, the
        // marks and the count below. A table with an identity and columns a and b thus expects two
        // output columns and gets the marks ?,?.
        if (column.identity) continue;
        names += (columns.empty() ? "" : ",") + QuoteName(column.name);
        marks += columns.empty() ? "?" : ",?";
        columns.push_back(&column);
    }
    if (columns.size() != rows.columns.size()) Fail(kColumnCountDiffers, {table.name});
    NativeStatement insert(db_, "INSERT INTO " + table.QualifiedName() + '(' + names + ") VALUES(" + marks + ')');
    for (size_t row = 0; row < rows.RowCount(); ++row) {
        for (size_t i = 0; i < columns.size(); ++i)
            insert.Bind(
                static_cast<int>(i) + 1, ConvertForColumn(rows.At(row, i), rows.columns[i].type, columns[i]->type, columns[i]->name));
        insert.Run();
    }
}

// Makes the change and then runs its triggers, all inside one transaction and savepoint, so an
// error in a trigger prevents the commit of the change too.
void Executor::ChangeWithTriggers(const CompiledPtr& compiled, Frame& frame, Result* result)
{
    const TablePtr table = compiled->plan.target;
    const TriggerEvent event = EventOf(compiled->plan.kind);
    ImplicitTransaction transaction(*this);
    NativeSavepoint savepoint(db_);
    changes.before(table, event, compiled->plan.changedColumns);
    // Calls finished on every way out, also when the change or a trigger throws. It is declared
    // after before() has succeeded, so the two calls stay paired.
    struct Finish {
        const ChangeHook& hook;
        ~Finish() { hook.finished(); }
    } finish{changes};
    ResultSet changed = ChangeRows(compiled, frame);
    // Statements in the triggers overwrite the row count and the identity. Both are kept here and
    // put back below, so the caller sees those of its own statement.
    const int64_t count = changed.affected;
    const Value identity = state_.identity;
    // Added before the triggers run, so this set stands ahead of any that they produce.
    if (result) result->sets.push_back(std::move(changed));
    changes.after(frame, result);
    // Autocommit is on only when no transaction is open, which here means that a trigger ended it.
    // The savepoint went with it, so this must come before Release.
    if (sqlite3_get_autocommit(db_)) Fail(kEndedInTrigger);
    state_.rowCount = count;
    state_.identity = identity;
    savepoint.Release();
    transaction.Commit();
}

// The qualified name picks the free function; without it the call would find this method.
void Executor::RunNative(const std::string& text) { sql::RunNative(db_, text); }

} // namespace sql
