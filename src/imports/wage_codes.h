// The wage codes that a source names: which of them this company uses now, for this kind of data.
#pragma once
#include "imports/readers.h"
#include <map>

struct TKodyR { // what became of one value
    int mdkodId = -1; // -1: its rows are left out
    int state = 0; // 0 usable, 1 not in use, 2 not valid in the imported period, 3 of another kind, 4 several have this number, 5 unknown
    int rows = 0;
};

// `period`: the month that is imported
QString WhyNotImported(int mdkodId, int period); // a code chosen for all rows; empty when it can be

// Puts the mdkodId in the place of each row's value; -1 where there is none. Tells the others in the protocol.
std::map<int, TKodyR> CheckWageCodes(const ImportSchema& schema, int period, StagedRows& staged, ImportProtocol& protocol);
