// What has to be known of a T-SQL text before a server gets it.
#pragma once
#include <QString>

struct ServerText {
    explicit ServerText(const QString& sql);
    QString toSend; // ends at its first error, as on a file
    static constexpr char kCount[] = "rows changed";
    bool counts = false; // its last result has the columns kCount and the last identity, unless it returned before
    bool writes = false; // what others see
};
