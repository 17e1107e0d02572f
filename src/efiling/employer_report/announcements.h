// "Předběžná registrace": employments that begin within days, and those that didn't begin after all. Records of jmhPreZec.
#pragma once
#include "efiling/filing.h"

extern const FilingType kAnnouncements;
constexpr char kAnnouncementVersion[] = "PREZEC26";

// Expected starts of the chosen employments: for all of them or for none. Answers the new records; throws Error.
std::vector<int> AnnounceStarts(const QStringList& employments);
// He didn't come, which is told by the identifier of the announcement: once for each. Answers the new record; throws Error.
int TellNotStarted(int announcement);
bool CanTellNotStarted(int announcement);
