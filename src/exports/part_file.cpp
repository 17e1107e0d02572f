#include "exports/part_file.h"
#include "base/error.h"
#include "base/system.h"
#include <QFile>
#include <QFileInfo>
#include <cerrno>
#include <cstdio>
#include <sys/stat.h>
#include <unistd.h>

namespace {

[[noreturn]] void Fail(const QString& file, const QString& reason)
{
    throw Error(QStringLiteral("Soubor \"%1\" se nevytvořil\r\n%2").arg(file, reason));
}

}

PartFile::PartFile(const QString& place, int batchId)
    : place_(place)
    , part_(QStringLiteral("%1.%2.part").arg(place).arg(batchId))
{
}

void PartFile::Write(const QByteArray& bytes)
{
    QFile file(part_);
    struct stat status;
    if (!file.open(QFile::WriteOnly) || file.write(bytes) != bytes.size() || !file.flush()) Fail(place_, file.errorString());
    if (fsync(file.handle()) != 0 || fstat(file.handle(), &status) != 0) Fail(place_, SystemErrorText(errno));
    inode_ = status.st_ino;
}

void PartFile::Finish()
{
    const QByteArray place = QFile::encodeName(place_);
    if (std::rename(QFile::encodeName(part_), place) == 0) return;
    const QString reason = SystemErrorText(errno);
    struct stat status;
    const bool isThere = stat(place, &status) == 0 && status.st_ino == inode_; // network folders may do it and report a failure
    if (!isThere) Fail(place_, reason);
}

bool PartFile::Remove() const { return QFile::remove(part_); }

bool PartFile::IsForgotten() const
{
    constexpr int kHour = 3600;
    const QFileInfo part(part_);
    return part.exists() && part.lastModified().secsTo(QDateTime::currentDateTime()) > kHour;
}
