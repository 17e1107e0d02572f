/*
 * Splits an action's extended info into a package call or a file command, and starts the latter.
 */
#include "shell/action_commands.h"
#include <QDesktopServices>
#include <QFileInfo>
#include <QProcess>
#include <QStandardPaths>
#include <QUrl>

PackageCall PackageCall::Read(const QString& extInfo)
{
    // The bracket must close at position 5, so a code has four characters; anything else stays
    // whole in rest.
    constexpr int kCodeEnd = 5; // "[MZDL]"
    const QString text = extInfo.trimmed();
    if (text.startsWith('[') && text.size() > kCodeEnd && text[kCodeEnd] == ']')
        return {text.mid(1, kCodeEnd - 1), text.mid(kCodeEnd + 1).trimmed()};
    return {{}, text};
}

FileCommand FileCommand::Read(const QString& extInfo, const Macros& replace)
{
    const QString text = extInfo.trimmed();
    const bool quoted = text.startsWith('"');
    // Without an end, the whole text is the file and there are no arguments.
    const qsizetype end = text.indexOf(quoted ? '"' : ' ', quoted ? 1 : 0);
    const QString file = text.mid(quoted, end < 0 ? -1 : end - quoted);
    FileCommand command{replace(file).trimmed(), {}};
    if (end >= 0)
        for (const QString& argument : QProcess::splitCommand(text.mid(end + 1))) command.arguments.append(replace(argument));
    return command;
}

bool FileCommand::Start() const
{
    const QUrl address(file);
    // "C:\a.txt" would parse as an address with scheme "c", hence more than one letter.
    if (address.isValid() && address.scheme().size() > 1) return QDesktopServices::openUrl(address);
    const QString program = QStandardPaths::findExecutable(file);
    if (!program.isEmpty() && QProcess::startDetached(program, arguments)) return true;
    // No program: an existing document opens in its own application.
    return QFileInfo::exists(file) && QDesktopServices::openUrl(QUrl::fromLocalFile(QFileInfo(file).absoluteFilePath()));
}
