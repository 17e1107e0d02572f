// Work positions: copies of one, and what follows when one changes.
#pragma once
#include "data/data_set.h"

// With its activities and cost centres, named "... - kopie 1" and on. Answers the last one's key; all or none, and throws.
QString CopyPosition(const Variant& position, int count);

// People and open requests that have the position have its profession and occupation too, until somebody gives them another one.
struct FollowedValue {
    const char* field; // of pWorkPlace
    const char* name; // in the question to the user
    const char *employment, *request; // where they have it; nullptr: requests have none
};
struct FollowedChange {
    const FollowedValue* value;
    Variant position, former, now;
};
std::vector<FollowedChange> FindFollowedChanges(const DataSet& position); // of the record being saved: those that reach somebody
void CarryOver(const FollowedChange& change); // in its post; throws

QString WhyPositionIsKept(const Variant& position); // empty: it can be deleted
