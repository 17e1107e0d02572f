// The words for a server's errors.
#pragma once
#include <QString>

// What clerks cause is told in their language, all else as the server says it.
QString ServerErrorText(int number, const QString& message);
