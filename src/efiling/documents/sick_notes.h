// Sick notes: what doctors told the office, whose they are, and what they do to the payroll's documents (mdNemDav).
#pragma once
#include "base/variant.h"
#include <functional>
#include <map>
#include <vector>

using Notification = std::map<QString, QString>; // by the columns of sszDZDPN; dpnTyp is a SickNoteKind
std::vector<Notification> ReadNotifications(const QString& answer); // throws Error when it is no XML

struct ImportedNotes {
    int imported = 0, failed = 0;
};
// Out of the answer that a run has stored (sszDPNLog), all or nothing: again, it takes the place of what it brought before. Throws Error.
ImportedNotes ImportSickNotes(int run);
int AddSickNoteFile(const QString& name, const QByteArray& file); // as a run of its own. Throws Error when nothing is in it

enum class SickNotesShown { Active, Settled, All };
QString SickNotesSQL(SickNotesShown shown); // the last version of each, of those whom the user may see, with the payroll's document

enum class SickNoteKind : char { Begin = 'S', Duration = 'C', End = 'E', Change = 'G', Cancellation = 'N' };
struct SickNoteAction {
    const char* caption;
    QString hint;
    bool isPossible = false;
};
SickNoteAction FindSickNoteAction(const std::function<Variant(const char* column)>& note); // a row of SickNotesSQL
// Does it. `askCode` says which kind of sickness it is where the note doesn't; 0: nothing happens. Throws Error.
bool TransferSickNote(int note, const std::function<int()>& askCode);
QString SicknessKindsOfNotesSQL(); // what it is asked among: mdkodId, KodNazev
