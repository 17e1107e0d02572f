// Which benefits of the payroll (rows of vpnDavkyNP) a document can still tell the office about.
#pragma once
#include <QDate>
#include <QStringList>
#include <functional>
#include <vector>

struct FilingType;

// The latest row of each benefit since a month that the office wants to know by that day: vpnId, and what people choose by.
QString UntoldBenefitsSQL(const FilingType& type, int from, QDate today);
int FirstChoosablePeriod(const FilingType& type, int from);

struct BuiltFilings {
    std::vector<int> made; // checked
    QStringList leftOut; // benefits for which a colleague was faster
};
// All or none, in a transaction; throws Error, also when the payroll has been calculated again meanwhile. `insert` makes a record for each
// of the rows of vpnDavkyNP ("1,2"), `complete` adds what belongs to them.
BuiltFilings BuildForBenefits(const FilingType& type, const QStringList& benefits, const std::function<void(const QString& rows)>& insert,
    const std::function<void(const std::vector<int>& made)>& complete = {});
