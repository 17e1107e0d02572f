// "Neplánovaná absence": who was away without notice gets no loyalty bonus in that month. Kept in the calculation log.
#pragma once
#include <QString>

struct UnplannedAbsence {
    bool happened = false;
    QString reason;
    bool operator==(const UnplannedAbsence&) const = default;
};

UnplannedAbsence ReadUnplannedAbsence(int kdaId); // in the current period
void WriteUnplannedAbsence(int kdaId, const UnplannedAbsence& absence); // throws
