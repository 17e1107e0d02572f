// "Add report": asks for a report's internal name, its kind, its object group and the data sets that it uses.
#pragma once
#include <QString>

// A new one, or a copy of the report that has the focus (repID; empty: there is none). Answers the new repID; empty: it was given up.
QString AddReport(const QString& current);
bool EditReport(const QString& repID); // false: it was given up
