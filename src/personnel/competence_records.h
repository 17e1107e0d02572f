// Records of competences: who passed an examination or a training, was let off it, or failed. One function writes them all, with their
// rules; the plan, orders and imports call it.
#pragma once
#include "core/ds.h"
#include <QStringList>
#include <optional>

namespace record { // zpeStav
constexpr char kFulfilled[] = "S", kFailed[] = "N", kWaived[] = "P";
}

struct CompetenceRecord {
    Variant person = {}, competence = {}; // kdoId; the lowest node
    QString state = {};
    Variant day = {}; // as of which it holds
    Variant until = {}, happened = {};
    std::optional<Variant> countsFrom = {}; // where the caller knows; else worked out
    Variant participant = {}; // in whose order it was gained
    Variant examForm = {}, certificate = {}, grade = {}, text1 = {}, text2 = {};
    QString author = {}; // empty: the user
};
QString AddRecord(const CompetenceRecord& record); // why not; empty: it is written. For a transaction; throws
QString CheckRecordDates(const Variant& day, const Variant& until); // what is wrong; empty: nothing
QString CheckRecord(DataSet& record); // the same rules for one that somebody types: completes it

// What the user says at once of all whom he chose.
struct CompetenceResult {
    QString state = {};
    QDate day = {};
    enum class Lasts { Cycle, Anew, Till, Forever, OnePeriod } lasts = Lasts::Cycle; // Anew: the next one is due as counted from `day`
    QDate until = {}; // with Till
    Variant examForm = {}, certificate = {}, grade = {}, text1 = {}, text2 = {};
};
struct PlannedCompetence {
    int person = 0;
    QString competence;
    int employment = 0; // 0: none
};
// All or nothing; who was ordered, is recorded already or isn't among the user's people is left out. Answer how many were written.
int RecordPlanned(const std::vector<PlannedCompetence>& chosen, const CompetenceResult& result);
int RecordOrdered(const QStringList& participants, const CompetenceResult& result);

// Records that nobody needs every day go to the archive, but never the latest one of a competence.
struct ArchiveMove {
    QStringList records; // zpeId
    int latest = 0; // of those chosen, that have to stay
    bool putsIn = true;
};
ArchiveMove PlanArchiveMove(const QStringList& chosen); // as the first of them that may go
void ApplyArchiveMove(ArchiveMove& move); // looks again which ones are the latest; throws

// Fulfilled before an employment that asks for it began: PocDni is by how many days, `days` the most; 0: any number.
QString EarlyRecordsSQL(int days, const QString& conditions);
void CountFromEmployment(const QStringList& records); // as those rows propose; throws
