// Who may see whom. A user sees everybody, or the people of single cost centres only (settings of "Přístup na střediska..."). Today's
// employments decide, also about earlier months:
// - an employment is seen with its cost centre;
// - a person is seen with an employment of his that is seen and lasts, or lasted in the last closed month; whoever has none that lasts, with
//   any that is seen; and whoever was never employed, by all;
// - of somebody who went on in other centres only the former employment is seen, and who he is: he is known.
#pragma once
#include "base/variant.h"
#include <QStringList>

// Conditions, " AND .."; empty for who sees everybody.
QString VisibleEmploymentsCondition(); // on kdaPracPom
QString VisiblePersonsCondition(); // on kdOsoba
QString KnownPersonsCondition(); // on kdOsoba
// The same for columns that hold hsId, kdaId and kdoId
QString OfVisibleCentres(const char* column);
QString OfVisibleEmployments(const char* column);
QString OfVisiblePeople(const QString& person);

bool IsVisibleCentre(const Variant& hsId);
constexpr char kNotYourCentre[] = "Na toto středisko nemáte právo.";
bool IsVisiblePerson(const Variant& kdoId);

// What is stored of each user: keys (hsId) of the centres; none: he sees everybody.
constexpr int kVisibleCentresSetting = 1010;
QStringList ReadVisibleCentres(const QString& stored); // what is no number becomes 0, which allows nobody
void SetVisibleCentres(const QString& userId, const QStringList& centres); // from his next login on; throws
