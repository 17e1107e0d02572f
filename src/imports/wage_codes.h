// The wage codes that a source names: which of them this company uses now, for this kind of data.
#pragma once
#include "imports/readers.h"

// `period`: the month that is imported
QString WhyNotImported(int mdkodId, int period); // a code chosen for all rows; empty when it can be

// Which of the two codes an import brought whose hours follow from each other, at customers with such a rule.
struct HourCodes {
    bool first = false, second = false;
};

// Puts the mdkodId in the place of each row's value; -1 where there is none. Tells the others in the protocol.
HourCodes CheckWageCodes(const ImportSchema& schema, int period, StagedRows& staged, ImportProtocol& protocol);
