// What has become of a form since it was compiled: the month holds something else now, or a clerk has corrected it. Each form keeps what it
// told then (jmhzSestaveno).
#pragma once
#include <QStringList>
#include <map>
#include <vector>

// What the month holds otherwise, by form (jmhzId): of all, or of one form
std::map<int, QStringList> FindOutdated(int period, int form = 0);
std::vector<int> FindCorrected(int period); // by hand
bool IsSummaryCorrected(int period);
