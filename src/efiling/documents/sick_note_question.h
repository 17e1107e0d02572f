// Asks the office for the sick notes of some days, and waits for its answer. Each question is a run in the log (sszDPNLog): whatever
// interrupts it, the answer can be fetched later.
#pragma once
#include "efiling/submission.h"
#include <QDate>

struct SickNoteQuestion {
    QDate from, to;
    QString symbol; // of the employer
    SubmissionChannel channel;
    TRecCert reader; // the user's own certificate, for which the office encrypts
    QByteArray readerPassword;
};

struct SickNotePatience {
    int all = 20 * 60 * 1000, between = 5000; // milliseconds; between two polls
};

enum class SickNoteAnswer { Stored, Late, Failed };

QString WhyAskedTooSoon(QDate from, QDate to); // the same days can be asked for once in 24 hours. Empty: they can
QDate FirstDayToAskFor(QDate today); // behind the last answer
int LogSickNoteQuestion(const SickNoteQuestion& question); // the new run
// Sends the question unless the office has it, and polls for the answer. What went wrong stands in the run (dpnChybaPopis).
SickNoteAnswer FetchSickNotes(int run, const SickNoteQuestion& question, const SickNotePatience& patience = {});
QString UnfinishedRunsSQL(); // of this month: without an answer, or not imported
