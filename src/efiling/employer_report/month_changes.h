// What has become of a form since it was compiled: the month holds something else now, or a clerk has corrected it.
#pragma once
#include <QStringList>
#include <map>

void KeepCompiled(int period); // of forms that have just been stored
std::map<int, QStringList> FindOutdated(int period); // what the month holds otherwise, by form (jmhzId)
QString IsCorrected(); // by hand: a condition on forms
