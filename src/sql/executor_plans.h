// What the executor keeps for parsed batches: SQLite's texts and prepared statements by plan number. For executor*.cpp only.
#pragma once
#include "sql/executor.h"
#include "sql/native.h"
#include <unordered_map>

namespace sql {

// One way to run a plan number: for one schema, one set of shaping literals and one set of temporary tables.
struct CompiledPlan {
    Plan plan;
    ResultColumns columns; // of the plan
    std::optional<SqlType> target; // that a value was to be converted to
    bool hasTriggers = false;
    bool readsAtOnce = false; // see Executor::CanReadAtOnce
    std::optional<ParameterSource> direct; // the value is this parameter as it is: SQLite isn't needed
    std::vector<std::unique_ptr<NativeStatement>> idle; // several if a function calls itself
};

struct BatchPlans {
    std::shared_ptr<const Batch> batch;
    std::vector<SqlType> declared; // beside Batch::variables
    std::vector<std::vector<CompiledPtr>> byNumber;
};

class PlanStore {
public:
    BatchPlans& Of(const std::shared_ptr<const Batch>& batch);
    const BatchPlans* Find(const Batch& batch) const;
    void ForgetOld();

private:
    std::unordered_map<const Batch*, std::unique_ptr<BatchPlans>> batches_;
};

// A prepared statement while it runs; afterwards the next run gets it.
class RunningStatement {
public:
    RunningStatement(sqlite3* db, CompiledPtr compiled);
    ~RunningStatement();
    RunningStatement(const RunningStatement&) = delete;
    RunningStatement& operator=(const RunningStatement&) = delete;

    void BindParameters(const Frame& frame, const ConnectionState& state);
    void BeforeAgain(const std::function<void()>& act) { statement_->beforeAgain = act; }
    bool Step() { return running_ = statement_->Step(); }
    void AppendRow(const ResultColumns& columns, std::vector<Value>& cells) const;
    Value Cell(int index, const SqlType& type) const;

private:
    CompiledPtr compiled_;
    std::unique_ptr<NativeStatement> statement_;
    bool running_ = false; // between its first row and its end
};

// What a parameter stands for in `frame`. `scratch` keeps values that stand nowhere else.
const Value& ParameterValue(const ParameterSource& source, const Frame& frame, const ConnectionState& state, Value& scratch);

} // namespace sql
