// What became of a monthly report: the authority is asked, and answers minutes later. Each call is one step: a question leaves, or the open
// one is looked after.
//
// Only an answer or a refusal closes a question. What can't be read here, and silence, leave it open: after a day it can be given up.
#pragma once
#include "core/observer.h"
#include "efiling/certificates.h"
#include "efiling/submission.h"
#include <optional>

struct StatusQuestion {
    int period = 0;
    int batch = 0; // 0: the whole month is asked about
    QString identifier = {}; // of its report
};

struct TDZMHZjistiStav { // one step
    QString message = {}; // empty: the user was told, or has cancelled
    DialogType type = DialogType::Information;
    bool isStored = false; // an answer came: forms may be faulty now
    bool canGiveUp = false; // the question has waited for a day
};

// Which certificate signs, with its password. Nothing: the user cancelled.
using ChooseSigner = std::function<std::optional<FilingSigner>(const std::vector<TRecCert>& signers)>;

TDZMHZjistiStav DotazNaStavDZMH(const StatusQuestion& question, const ChooseSigner& choose);
void GiveUpQuestion(const StatusQuestion& question);

// Numbered lines. The errors of a form by its identifier; those that belong to no form of the month.
QStringList NactiChybyFormulareDZMH(const QString& identifier);
QStringList NactiSouhrnneChybyDZMH(int period);
