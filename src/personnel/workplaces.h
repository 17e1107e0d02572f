// The structure of workplaces: who works where, and below what a workplace may stand.
#pragma once
#include "base/variant.h"

QString WorkplaceHeadsSQL(); // people with the position of their present employment, to choose heads and deputies from
QString WorkplaceTreeSQL(); // what holds today: workplaces (Typ 0) and the people in them (1)
QString NotBelowCondition(const Variant& workplace); // on posId: neither the workplace itself nor one below it; throws
