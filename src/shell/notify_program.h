// Messages to other programs of the same user on this machine.
#pragma once
#include <QString>

// False when no program listens under the name. A local socket in the user's own folder takes the text, ended by a zero.
bool SendCopyData(const QString& receiver, const QString& text);
QString NotifySocket(const QString& receiver); // where a program listens for them
