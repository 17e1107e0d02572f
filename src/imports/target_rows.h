// Turns what was read into rows of the payroll: finds each row's employee, its cost centre, profession and order, and writes all at once.
#pragma once
#include "imports/readers.h"
#include <functional>

// Within a transaction. Answers how many rows were written; what was left out, and why, stands in the protocol.
int WriteTargetTable(const ImportSchema& schema, int batch, const StagedRows& staged, ImportProtocol& protocol,
    const std::function<void(int row, int rows)>& step = {});
