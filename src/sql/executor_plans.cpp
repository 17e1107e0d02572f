/*
 * Keeps what was compiled for each parsed batch and lends out its prepared statements, one run at
 * a time. A RunningStatement takes an idle statement of its plan or prepares a new one, and its
 * destructor hands it back. In between a run binds, steps and reads cells. Constants are bound
 * once, at preparing; BindParameters sets all others and has to come before the first step, since
 * a reused statement may still carry the values of its last run.
 */
#include "sql/executor_plans.h"
#include "sql/names.h"
#include <algorithm>
#include <sqlite3.h>

namespace sql {

// The key is the batch's address. The entry holds the batch as well, so no other batch can get
// that address while the entry stands.
BatchPlans& PlanStore::Of(const std::shared_ptr<const Batch>& batch)
{
    std::unique_ptr<BatchPlans>& plans = batches_[batch.get()];
    if (!plans) {
        plans = std::make_unique<BatchPlans>();
        plans->batch = batch;
        plans->declared = DeclaredTypes(*batch);
        plans->byNumber.resize(static_cast<size_t>(batch->planCount));
    }
    return *plans;
}

const BatchPlans* PlanStore::Find(const Batch& batch) const
{
    const auto found = batches_.find(&batch);
    return found == batches_.end() ? nullptr : found->second.get();
}

void PlanStore::ForgetOld()
{
    constexpr size_t kEnough = 64; // not worth looking for
    if (batches_.size() < kEnough) return;
    // A count of 1 means that the store itself is the last holder. A running frame holds its batch
    // too, which keeps its `plans` pointer valid here.
    std::erase_if(batches_, [](const auto& entry) { return entry.second->batch.use_count() == 1; });
}

RunningStatement::RunningStatement(sqlite3* db, CompiledPtr compiled)
    : compiled_(std::move(compiled))
{
    auto& idle = compiled_->idle;
    if (!idle.empty()) {
        statement_ = std::move(idle.back());
        idle.pop_back();
        return;
    }
    statement_ = std::make_unique<NativeStatement>(db, compiled_->plan.text);
    const auto& parameters = compiled_->plan.parameters;
    for (size_t i = 0; i < parameters.size(); ++i) {
        // SQLite numbers parameters from 1. A reset leaves bindings in place, so constants last
        // for all later runs.
        if (parameters[i].kind == ParameterSource::Constant) statement_->Bind(static_cast<int>(i) + 1, parameters[i].value);
    }
}

RunningStatement::~RunningStatement()
{
    // A statement left between two rows would keep its read open in SQLite.
    if (running_) statement_->Reset();
    compiled_->idle.push_back(std::move(statement_));
}

void RunningStatement::BindParameters(const Frame& frame, const ConnectionState& state)
{
    const auto& parameters = compiled_->plan.parameters;
    Value scratch;
    for (size_t i = 0; i < parameters.size(); ++i) {
        if (parameters[i].kind != ParameterSource::Constant)
            statement_->Bind(static_cast<int>(i) + 1, ParameterValue(parameters[i], frame, state, scratch));
    }
}

// SQLite gives a whole number where an expression of decimals has none behind the point.
Value RunningStatement::Cell(int index, const SqlType& type) const
{
    Value value = statement_->Column(index);
    if (!value.IsInteger()) return value;
    const int64_t whole = value.Integer();
    // 3000000000 in an int column becomes -1294967296 when narrowed, differs and raises the
    // overflow; a bigint column lets it through.
    if (type.kind == Kind::Int && whole != static_cast<int32_t>(whole)) Fail(kOverflow, {std::to_string(whole), "int"});
    const Family family = FamilyOf(type);
    if (family == Family::Decimal || family == Family::Float) return static_cast<double>(whole);
    return value;
}

void RunningStatement::AppendRow(const ResultColumns& columns, std::vector<Value>& cells) const
{
    for (size_t i = 0; i < columns.size(); ++i) cells.emplace_back(Cell(static_cast<int>(i), columns[i].type));
}

namespace {

Value SystemValue(SystemVariable variable, const Frame& frame, const ConnectionState& state)
{
    switch (variable) {
    case SystemVariable::RowCount: return state.rowCount;
    case SystemVariable::Error: return state.error;
    case SystemVariable::Identity: return state.identity;
    case SystemVariable::Spid: return state.spid;
    case SystemVariable::TranCount: return state.transactionDepth;
    case SystemVariable::FetchStatus: return state.fetchStatus;
    case SystemVariable::ServerName: return state.hostName;
    case SystemVariable::Version: return "Korvat SQL";
    case SystemVariable::NestLevel: return frame.depth;
    case SystemVariable::ProcId: return frame.module ? frame.module->id : 0;
    case SystemVariable::CursorRows: return state.cursorRows;
    case SystemVariable::CurrentRow: return state.currentRow;
    }
    return {};
}

}

// The answer refers into the frame, the source or `scratch`, so it holds only until that one
// changes. A literal's index is checked by at(), a variable's is not.
const Value& ParameterValue(const ParameterSource& source, const Frame& frame, const ConnectionState& state, Value& scratch)
{
    switch (source.kind) {
    case ParameterSource::Literal: return frame.literals.at(static_cast<size_t>(source.index)).value;
    case ParameterSource::Variable: return frame.variables[static_cast<size_t>(source.index)].value;
    case ParameterSource::System: scratch = SystemValue(static_cast<SystemVariable>(source.index), frame, state); return scratch;
    case ParameterSource::Now: scratch = frame.now; return scratch;
    default: return source.value;
    }
}

} // namespace sql
