// Untaxed benefits by months (rdnBenefity), of all persons whom the user may see.
#pragma once
#include "base/variant.h"
#include <QStringList>

QString BenefitsSQL(); // with who the person is

struct NewBenefit {
    int mdkodId = 0, obdId = 0;
    Variant count{}, rate{}, amount{}; // without an amount it is count times rate
};
// The next two do it for all or for none, and throw.
int EnterBenefits(const NewBenefit& benefit, const QStringList& persons); // in their order; answers the first one's rdnbId
void DeleteBenefits(const QStringList& rows);
