// What has to be known of a T-SQL text before a server gets it.
#pragma once
#include <QString>

struct ServerText {
    explicit ServerText(const QString& sql);
    QString toSend; // ends at its first error, as on a file
    bool counts = false; // its last result has one row: how many rows were changed, and the last identity
    bool writes = false; // what others see
};
