// The beginning and the end of one thing, which no record may hold the other way round. Every post over the database asks
// for them; a rule asks itself only where it judges a record that isn't posted.
#pragma once
#include "data/data_set.h"

struct ReversedDates {
    Field* end = nullptr; // nullptr: there are none
    QString text; // what the user is told
    explicit operator bool() const { return end; }
};

// Only among pairs of which the user changed a date: what was stored long ago keeps nobody from changing the rest of the record.
ReversedDates FindReversedDates(const DataSet& record);
