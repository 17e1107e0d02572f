// Family members of a person that matter for the tax: children with their order, and others who are supported or support.
#pragma once
#include "core/ds.h"

bool IsChild(const Variant& kind); // kddTypOsoby_cisId

// What is wrong with a member's birth number, for the user; empty when all is well.
QString CheckMemberNumber(const DataSet& member, const QString& digits);

// Before the post of a row of kddRodPrisl: fills what can be worked out. False refuses, Refusal says why.
bool CompleteDependant(IfwDEO& member);
