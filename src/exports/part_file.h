// A file that gets its name only when everything else is stored. Until then it stands beside its place, with the number of its batch.
#pragma once
#include <QDateTime>
#include <QString>

class PartFile {
public:
    PartFile(const QString& place, int batchId);

    void Write(const QByteArray& bytes); // down to the disk; throws Error
    void Finish(); // takes the place of an older file; throws Error, and that one is whole
    bool Remove() const; // false when there was none, or no way to it
    bool IsForgotten() const; // nobody has been writing it for an hour

private:
    QString place_, part_;
    quint64 inode_ = 0;
};
