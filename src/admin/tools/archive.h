// The archive keeps persons and employments that are over out of the everyday lists. What may go there is tested by its lists, and again
// when it goes.
#pragma once
#include <QStringList>

enum class Archive { Employments, Persons };

QString ArchiveListSQL(Archive of, bool archived); // those in it, or those that may go there; xKdId is their key

// Both answer how many moved: what others have changed meanwhile stays where it is. They throw.
qint64 MoveToArchive(Archive of, const QStringList& keys);
qint64 TakeFromArchive(Archive of, const QStringList& keys); // an employment brings its person along

// Persons who count as employed, though all their employments are in the archive.
qint64 CountFormerPersons(); // -1 after an error, which was shown
void ReclassifyFormerPersons(); // throws
