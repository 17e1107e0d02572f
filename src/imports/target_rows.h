// Turns what was read into rows of the payroll: finds each row's employee, its cost centre, profession and order, and writes all at once.
#pragma once
#include "imports/readers.h"
#include <functional>

// Within a transaction. Answers how many rows were written; what was left out, and why, stands in the protocol.
int WriteTargetTable(const ImportSchema& schema, int batch, const StagedRows& staged, ImportProtocol& protocol,
    const std::function<void(int row, int rows)>& step = {});
// Once the database has refused the rows and all is taken back: writes them one by one to find out which it was, and leaves nothing. The
// line of the source; 0: it wasn't for one of them.
int FindRefusedLine(const ImportSchema& schema, const StagedRows& staged);
