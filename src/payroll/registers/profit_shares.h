// A sum shared out among the employees, by the hours that they worked or the amounts that they were paid in closed months. What they
// had of it in advance is taken off, and the rest goes into the current month's inputs.
#pragma once
#include "base/variant.h"
#include <QStringList>
#include <vector>

enum class ShareBase { None, Hours, Amounts };

struct ShareRange { // what the bases are taken from; periods are 0 where there is none
    int from = 0, to = 0;
    int advancesFrom = 0, advancesTo = 0;
    ShareBase base = ShareBase::None;
    bool operator==(const ShareRange&) const = default;
};

// The distribution in hand: not paid yet, or paid in the current month. All that changes it takes it as the user saw it, and throws
// Error when somebody else was faster; nothing is changed then.
struct Distribution {
    int podId = 0; // 0: none yet
    ShareRange range;
    Variant built, computed; // when; null: not yet
    int paidIn = 0; // period; 0: not transferred
    int batch = 0; // of the rows in the month's inputs
    double sum = 0, coefficient = 0; // of the last computation

    bool IsBuilt() const { return !built.IsNull(); }
    bool IsComputed() const { return !computed.IsNull(); }
    bool IsPaid() const { return paidIn != 0; }
};
Distribution ReadDistribution();
bool IsAsSeen(const Distribution& seen); // in a transaction: and stays so

QString ShareCodesSQL(); // Id and Text of the wage codes whose amounts may be bases
QStringList ChosenShareCodes();
void ChooseShareCodes(const QStringList& codes);
QString ShareWageCode(); // as which shares are paid

// Why no bases can be built so; empty: they can. Chosen codes that are no longer valid are dropped, and 1311 to 1319 follow 1310.
QString CheckShareRange(const ShareRange& range);
void BuildShares(const Distribution& seen, const ShareRange& range);
double GetAdvances(const Distribution& distribution); // of all its shares
void ComputeShares(const Distribution& seen, double sum);
void TransferShares(const Distribution& seen);
void CancelTransfer(const Distribution& seen);

struct Share {
    double base = 0, advance = 0;
    bool isEntitled = true;
    bool takesPart = true; // not when he had more in advance than he would get
    double amount = 0; // whole crowns
};
// Works out takesPart and amount of each, and answers what one unit of the base is worth. Throws Error when nobody can get anything.
double ShareOut(double sum, std::vector<Share>& shares);
