// Documents of sickness benefits (mdNemDav): their lists, what each kind of document takes, and what must hold when one is stored.
#pragma once
#include "core/ds.h"

// With what earlier months have withheld and not paid yet (Doplatit). `condition` begins with "WHERE", or is empty.
QString SicknessDocumentsSQL(const QString& condition);
QString FirstLongTermCaresSQL(); // what a further document may continue
extern const char kSicknessKindsSQL[], kSicknessSupplementsSQL[], kReferencePeriodsSQL[];

struct SicknessChoices { // of one document
    int code = 0; // mdn_mdkodId
    int type = 0; // mdkodKl_typND of that code: 0 no sickness, 1 a correction, 2 the employer pays too, more: only others do
    int state = 0; // mdnZV
    bool isContinued = false; // of a long-term care: another document was the first
    bool isOwed = false; // earlier months have withheld a part of the pay
    bool isPaidLater = false; // such a part waits, or is paid now
};
// The list lets less be changed than the page of one document.
bool TakesInput(const SicknessChoices& choices, const QString& field, bool inList);

// Before one is posted: links that its kind doesn't have are cleared, and it gets a number. False: its `Refusal` says why.
bool CompleteSicknessDocument(IfwDEO& document, const SicknessChoices& choices);
int DalsiCisloDokladuND(); // the next number of this month: YYMM001 and on. Throws Error when there is none left
bool HasAverageBase(const Variant& kdaId, const QString& period); // "2026/04"
