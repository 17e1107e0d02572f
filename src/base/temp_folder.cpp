#include "base/temp_folder.h"
#include "base/error.h"
#include "base/system.h"
#include <QDateTime>
#include <QDir>
#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

Error TempFolderError(const QString& path)
{
    return Error(QStringLiteral("Dočasnou složku %1 nelze vytvořit: %2").arg(path, SystemErrorText(errno)));
}

// Opens a folder that belongs to this user alone; -1 for anything else, such as a link that somebody laid there.
int OpenOwnFolder(const QByteArray& path)
{
    int folder = ::open(path.constData(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
    struct stat info;
    if (folder < 0 || (::fstat(folder, &info) == 0 && info.st_uid == ::getuid() && (info.st_mode & 077) == 0)) return folder;
    ::close(folder);
    errno = EACCES;
    return -1;
}

// Makes it when it is missing. Throws Error.
int EnterOwnFolder(const QString& path)
{
    const QByteArray name = QFile::encodeName(path);
    if (::mkdir(name.constData(), 0700) != 0 && errno != EEXIST) throw TempFolderError(path);
    const int folder = OpenOwnFolder(name);
    if (folder < 0) throw TempFolderError(path);
    return folder;
}

constexpr char kHandoverFolder[] = "korvat-handover-";

// A hidden file beside each, as old as its last change by this program
QString MarkOf(const QFileInfo& file) { return file.path() + "/." + file.fileName(); }

bool HasMarks(const QDir& folder) { return !folder.entryList({".*"}, QDir::Files | QDir::Hidden).isEmpty(); }

// What was saved beside a file that was handed over is its user's work, too.
bool IsOfUser(const QFileInfo& file)
{
    const QFileInfo mark(MarkOf(file));
    return !mark.exists() || file.lastModified() != mark.lastModified();
}

void RemoveUnchanged(const QString& path)
{
    const QDir folder(path);
    const QFileInfoList files = folder.entryInfoList(QDir::Files);
    if (!HasMarks(folder) || std::ranges::none_of(files, IsOfUser)) return void(QDir(path).removeRecursively());
    for (const QFileInfo& file : files)
        if (!IsOfUser(file)) QFile::remove(file.filePath());
}

// A folder whose lock is free belongs to no living process.
void RemoveDeadFolders(const QString& path)
{
    for (const QString& name : QDir(path).entryList(QDir::Dirs | QDir::Hidden | QDir::NoDotAndDotDot)) {
        QString folder = path + '/' + name;
        int lock = OpenOwnFolder(QFile::encodeName(folder));
        if (lock < 0) continue;
        if (::flock(lock, LOCK_EX | LOCK_NB) == 0) QDir(folder).removeRecursively();
        ::close(lock);
    }
}

}

TempFolder::TempFolder(const QString& parent)
{
    const QString own = parent + "/korvat-" + QString::number(::getuid());
    const int start = EnterOwnFolder(own);
    ::flock(start, LOCK_EX); // another start must not take the new folder for a dead one
    RemoveDeadFolders(own);
    QByteArray name = QFile::encodeName(own) + "/XXXXXX";
    if (::mkdtemp(name.data())) lock_ = OpenOwnFolder(name);
    if (lock_ >= 0) ::flock(lock_, LOCK_EX | LOCK_NB);
    ::close(start);
    if (lock_ < 0) throw TempFolderError(own);
    path_ = QFile::decodeName(name) + '/';
}

TempFolder::~TempFolder()
{
    QDir(path_).removeRecursively();
    ::close(lock_);
}

const QString& GetTempDirectory()
{
    static const TempFolder folder(QDir::tempPath());
    return folder.Path();
}

QString MakeHandoverFolder(const QString& parent)
{
    const QString own = (parent.isEmpty() ? QDir::tempPath() : parent) + '/' + kHandoverFolder + QString::number(::getuid());
    ::close(EnterOwnFolder(own));
    const QDateTime yesterday = QDateTime::currentDateTime().addDays(-1);
    for (const QFileInfo& old : QDir(own).entryInfoList(QDir::Dirs | QDir::Hidden | QDir::NoDotAndDotDot))
        if (old.lastModified() < yesterday) RemoveUnchanged(old.filePath());
    QByteArray name = QFile::encodeName(own) + "/XXXXXX";
    if (!::mkdtemp(name.data())) throw TempFolderError(own);
    return QFile::decodeName(name) + '/';
}

void HandOver(const QString& file)
{
    const QFileInfo info(file);
    if (!QFileInfo(info.dir().path()).dir().dirName().startsWith(QLatin1StringView(kHandoverFolder))) return;
    const QDir folder = info.dir();
    // At first only this program has written there: a report's further pages, of which none is opened.
    for (const QFileInfo& written : HasMarks(folder) ? QFileInfoList{info} : folder.entryInfoList(QDir::Files)) {
        QFile mark(MarkOf(written));
        if (mark.open(QFile::WriteOnly)) mark.setFileTime(written.lastModified(), QFileDevice::FileModificationTime);
    }
}
