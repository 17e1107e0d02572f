// Which inputs a monthly row of a wage code takes: every screen, import and bulk change that writes mdaMesData asks here.
#pragma once
#include "data/data_set.h"

struct WageCodeInputs {
    int code = 0; // mdkodId; 0: unknown, which takes nothing
    bool valid = false; // in use at this installation
    bool period = false, days = false, hours = false; // mdaOd and mdaDo, mdaDny, mdaHod
    int hoursKind = 0; // what mdaHod holds, see HoursCaption
    int amountKind = 0; // of mdaPenRuc. 0: none; 1: typed; 2: usually worked out by the run, so that the keyboard passes it by
    bool paidInCash = false, byProfession = false, byOrder = false; // mdaZaloha, mda_saaId, mdaZakazka

    bool IsKnown() const { return code != 0; }
    bool TakesFlags() const; // mdaStala, mdaSpocit
    bool Takes(const QString& field) const; // of a row of mdaMesData; true for fields that no code decides about
    QString HoursCaption() const;
    QString WhyNotHours(const Variant& hours) const; // empty unless they are more than there are: an amount typed a cell too early
};

WageCodeInputs InputsOfWageCode(int mdkodId); // from the shared list "wageCodes"

// Wage codes that users enter, with KodNazev, what they choose by, and Plati: it holds in the current period. By a condition on them.
QString EnteredWageCodesSQL(const QString& condition);

QStringList UntakenInputs(const WageCodeInputs& inputs); // fields of mdaMesData
void ClearUntakenInputs(DataSet& row, const WageCodeInputs& inputs); // of a row that is being edited
