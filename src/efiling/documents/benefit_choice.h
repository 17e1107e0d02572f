// Which benefits of the payroll (rows of vpnDavkyNP) a document can still tell the office about.
#pragma once
#include <QDate>
#include <QStringList>

struct FilingType;

// The latest row of each benefit since a month that the office wants to know by that day: vpnId, and what people choose by.
QString UntoldBenefitsSQL(const FilingType& type, int from, QDate today);
int FirstChoosablePeriod(const FilingType& type, int from);

// For the transaction that makes the records: a colleague may have been faster. Throws when the payroll has been calculated again
// meanwhile.
struct ChosenBenefits {
    QStringList rows; // still without a record
    QStringList leftOut; // the others, for people
};
ChosenBenefits CheckChosenBenefits(const FilingType& type, const QStringList& benefits);

struct BuiltFilings {
    std::vector<int> made;
    QStringList leftOut;
};
