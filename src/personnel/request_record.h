// One request as its page works on it; no window is needed.
#pragma once
#include "core/fw_data_set.h"
#include "personnel/request_kinds.h"
#include <QDate>

constexpr char kContent[] = "Obsah"; // all that it says, with its rates, as it was read: see SeenRequest

std::unique_ptr<TfwDataSet> MakeRequestDataSet(RequestKind kind); // macro ID: the etchID
QStringList MissingInRequest(const DataSet& request); // captions, for the user

// Something was chosen: what comes with it
void FollowEmploymentOf(DataSet& request); // its person, and when its contract was signed
void FollowPositionOf(DataSet& request); // its profession
void FollowProbation(DataSet& request); // when it ends

// Months end the day before; a weekend or holiday passes the end on. It is no longer than half of a fixed term.
QDate GetProbationEnd(QDate from, int months, int days, QDate agreedEnd);

// A fixed term can be prolonged before the whole change is realized: by a request that could be, from the day after its end, which is in
// this month or the next.
bool CanExtendNow(const DataSet& request);
