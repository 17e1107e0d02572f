// Cost centres, and whose people a user may see by them.
#pragma once
#include "core/ds.h"
#include <QStringList>

bool CheckCostCentre(IfwDEO& centre); // in the post; false: its `Refusal` says why
// Nothing that names it, in its own table or as an entity, and no user whose sight ends there.
bool IsCostCentreUsed(const DataSet& centre);

// Keys (hsId) of the centres whose people a user may see; none: he sees everybody.
QStringList ReadVisibleCentres(const QString& stored); // what is no number becomes 0, which allows nobody
void SetVisibleCentres(const QString& userId, const QStringList& centres); // from his next login on; throws

constexpr int kVisibleCentresSetting = 1010;

bool IsVisibleCentre(const Variant& hsId); // to the user who works
constexpr char kNotYourCentre[] = "Na toto středisko nemáte právo.";
