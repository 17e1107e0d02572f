// Collects the rows that a statement changes and runs the table's T-SQL triggers on them as inserted and deleted.
#pragma once
#include "sql/interp.h"

namespace sql {

class Triggers {
public:
    explicit Triggers(Interpreter& interpreter);
    ~Triggers();

    // Fills Executor::changes.
    void Attach();

private:
    struct Implementation;
    std::unique_ptr<Implementation> implementation_;
};

} // namespace sql
