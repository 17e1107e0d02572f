// Accounting entries: a calculated month as sums for the general ledger, one row of vucUcto for each. What no posting rule takes stands
// beside them as an unposted item.
#pragma once
#include <QStringList>

struct AssembledEntries {
    int entries = 0, unposted = 0;
    QStringList endedCentres; // which were posted to all the same
    bool lacksFees = false; // the collecting bank's are known once the payment orders are built
};
// Replaces the month's entries, and links the payslip lines with theirs (vpa_vucId). Throws, and the old ones stay.
AssembledEntries BuildAccountingEntries(int period);

// Cost centres as accounting knows them: hsId, hsNazev, hsU, and PlatneHS: 1 when they can be posted to in that month.
QString AccountingCentresSQL(int period);
