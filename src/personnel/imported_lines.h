// Lines of files from other programs: each becomes a record of a competence, or an activity of a person, or says why not.
#pragma once
#include <QStringList>
#include <optional>

// Both answer what is wrong, a reason a line; empty: it is written. For a transaction; they throw.

struct ImportedRecord {
    QString number, code, gained; // of the person, of a competence, a specification or a level
    std::optional<QString> until = {}; // nothing: the file doesn't tell
    QString note = {};
};
QStringList ImportRecord(const ImportedRecord& line);

struct ImportedActivity {
    QString number, type, code, from, till; // the type tells activities with the same code apart; without days it always holds
};
QStringList ImportActivity(const ImportedActivity& line);
