#include "base/system.h"
#include "base/error.h"
#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QSaveFile>
#include <QSysInfo>
#include <cerrno>
#include <cstring>
#include <pwd.h>
#include <unistd.h>

QByteArray ReadFile(const QString& name)
{
    QFile file(name);
    if (!file.open(QIODevice::ReadOnly)) throw Error(QStringLiteral("Soubor %1 nelze přečíst: %2").arg(name, file.errorString()));
    return file.readAll();
}

void WriteFile(const QString& name, const QByteArray& bytes)
{
    QSaveFile file(name); // commit() alone doesn't notice that the last bytes found no room: every writer flushes first
    if (!file.open(QIODevice::WriteOnly) || file.write(bytes) != bytes.size() || !file.flush() || !file.commit())
        throw Error(QStringLiteral("%1: %2").arg(name, file.errorString()));
}

QString FindBesideProgram(const QString& name)
{
    QDir folder(QCoreApplication::applicationDirPath());
    while (!folder.exists(name))
        if (!folder.cdUp()) return {};
    return folder.filePath(name);
}

QString SystemErrorText(int error)
{
    const char* const text = std::strerror(error == EDQUOT ? ENOSPC : error);
    return QCoreApplication::translate("QIODevice", text); // where files have their texts
}

bool DeleteFilesByMask(const QString& folder, const QString& mask)
{
    QDir dir(folder);
    if (!dir.exists() || !dir.isReadable()) return false;
    bool all = true;
    const QString filter = mask == "*.*" ? QStringLiteral("*") : mask; // files without a dot too
    for (const QString& file : dir.entryList({filter}, QDir::Files | QDir::Hidden | QDir::System)) all &= dir.remove(file);
    return all;
}

QString TfwDomainInfo::GetComputerDnsDomain() { return QSysInfo::machineHostName().toUpper(); }

namespace {

QString SamCompatible(const passwd* account)
{
    QString name = account ? QString::fromLocal8Bit(account->pw_name) : QString();
    if (name.contains('\\')) return name;
    // A domain's accounts are called name@domain by some services.
    qsizetype at = name.lastIndexOf('@');
    return at > 0 ? name.mid(at + 1).toUpper() + '\\' + name.left(at) : TfwDomainInfo::GetComputerDnsDomain() + '\\' + name;
}

bool IsOfOtherMachine(const QString& account)
{
    return account.section('\\', 0, 0).compare(TfwDomainInfo::GetComputerDnsDomain(), Qt::CaseInsensitive) != 0;
}

}

QString TfwDomainInfo::GetUserNameSamCompatible() { return SamCompatible(::getpwuid(::getuid())); }
bool TfwDomainInfo::IsDomainAccountOfOtherMachine() { return IsOfOtherMachine(GetUserNameSamCompatible()); }

QString TfwDomainInfo::FindDomainAccount(const QString& name)
{
    const passwd* const found = ::getpwnam(name.toLocal8Bit().constData());
    const QString account = found ? SamCompatible(found) : QString();
    return found && IsOfOtherMachine(account) ? account : QString();
}
