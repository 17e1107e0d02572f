// A typed date filter such as "3.2024", "5.3.*" or "* 7:00".
#pragma once
#include <QDateTime>
#include <QString>
#include <array>
#include <optional>

struct DateFilter {
    enum Part { kYear, kMonth, kDay, kHour, kMinute, kSecond, kParts };
    std::array<std::optional<int>, kParts> parts;

    static DateFilter Read(const QString& typed); // throws Error with a text for the user

    // From `from` up to, but not including, `to`; only when the parts run unbroken from the year on.
    bool IsRange() const;
    QDateTime from, to;
    // For LIKE over the form yyyy-mm-dd hh:mm:ss.zzz
    QString Mask() const;
};
