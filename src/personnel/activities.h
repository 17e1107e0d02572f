// Activities: the units of work that people, work positions and groups of activities have, and the competences that each asks for.
#pragma once
#include "core/ds.h"

QString ActivitiesSQL(); // each with the relation that gives it its type
QString RequirementsSQL(); // of all: the screen links them to the activity
QString WhyActivityIsKept(const Variant& activity); // empty: it can be deleted
QString WhyActivityGroupIsKept(const Variant& group);

// The lowest node below a chosen one; null for groups, categories and types of competences.
Variant RequirementFor(const Variant& node);
struct AddedRequirement {
    Variant key; // e2eID
    bool isNew;
};
AddedRequirement AddRequirement(const Variant& activity, const Variant& competence); // throws
