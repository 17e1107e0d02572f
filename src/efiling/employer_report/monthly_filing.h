// How a monthly report leaves, and what each way leaves behind:
//
//        the report's identifier    its forms                       earlier batches
//   R    a new one                  keep their identifiers          stay
//   N    of an accepted report      get new ones, if wanted         stay
//   O    of an accepted report      keep theirs                     stay
//   S    of an accepted report      lose them: they are cancelled   stay
//   Z    of the cancelled report    all of the month lose them      those of this report are cancelled, its own one goes
//   X    a new one                  nothing is recorded
//
// All but X copy the forms into the history with the identifiers that stood in the document. Identifiers change when the authority has the
// document, not before: a refusal, or silence, leaves the forms as they were. When it refuses later, the batch's state "Odmítnuto" gives
// them back; so does "Přijato" on a report that was cancelled.
#pragma once
#include "efiling/employer_report/monthly_document.h"
#include "efiling/filing.h"
#include "efiling/submission.h"

extern const FilingType kMonthlyReport; // its records are the forms

// Asks, sends or saves, tells. True: it left, or may have.
bool ExportJMHZ(TJMHZParams params);

// "Přijato": the batches that carried the forms are accepted; forms that were filed elsewhere get one that says so. False: the day can't
// be.
bool ZapsatPrijetiJMHZ(int period, const std::vector<int>& forms, const Variant& day);

// Closed months of the last year without a report that was sent or accepted, though one of a month before was. The newest first.
QStringList UnreportedMonths(int before);

bool CanCancelReport(int period, const QDate& today); // until the 20th of the next month
// A clerk learnt what became of a batch, and set its state by hand: the forms follow. In the transaction that stores it. `before`: the
// state that it had. Who cancels what was refused takes nothing from the report that the authority has.
void FollowBatchState(int batch, int before = filing::kSent);
bool WentThroughGateway(const QString& target); // of a batch (eipFileName), not into a file
// Before a batch is deleted, in that transaction: what was only saved to a file never left, and its forms are as they were.
void ForgetBatch(int batch);
bool CancelsReport(int batch, const QString& state); // setting this one: all forms of the month lose their identifiers

struct ChosenForms {
    int all = 0, accepted = 0;
    int withoutIdentifier = 0; // they were cancelled, and have to be built again
};
ChosenForms CountChosenForms(const TJMHZParams& params);
