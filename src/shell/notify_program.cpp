/*
 * Hands one text to another program through a local socket named after the receiver, giving up
 * when nobody answers in time.
 */
#include "shell/notify_program.h"
#include "base/texts.h"
#include <QLocalSocket>
#include <QStandardPaths>

QString NotifySocket(const QString& receiver)
{
    return QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation) + '/' + TextToFileName(receiver.toLower());
}

bool SendCopyData(const QString& receiver, const QString& text)
{
    // Holds for connecting and for writing separately, so a caller may wait a whole second.
    constexpr int kPatience = 500; // milliseconds
    QLocalSocket socket;
    socket.connectToServer(NotifySocket(receiver), QIODevice::WriteOnly);
    if (!socket.waitForConnected(kPatience)) return false;
    socket.write(text.toUtf8().append('\0'));
    const bool sent = socket.bytesToWrite() == 0 || socket.waitForBytesWritten(kPatience);
    socket.disconnectFromServer();
    return sent;
}
