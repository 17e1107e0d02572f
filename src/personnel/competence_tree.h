// The tree of competences: groups, categories, types, competences, their specifications and levels. Every competence and specification
// ends in a lowest node, a placeholder where there is no real one: records, orders and requirements name that.
#pragma once
#include "core/ds.h"

constexpr char kTreeRoot[] = "E68277CAD2BC47DEBF75ED65E2C7C73A"; // nodes of the top have it as their parent
constexpr int kLowestLevel = 5; // the top is 0

int EntityOfLevel(int level);
int RelationOfLevel(int level); // that places a node of the level below its parent
int LevelOfEntity(int entity);

QString CompetenceTreeSQL(); // without placeholders; PocE and PocC: how often each is recorded and asked for

// In the post of a node
void CompleteNode(const DataSet& node, bool isNew); // its placeholders, and the period of a competence

QString WhyNodeIsKept(const Variant& node); // empty: it can be deleted
void DeleteNode(const Variant& node); // with its placeholders and relations; throws

// Records, orders and requirements of one lowest node go to another one. An activity that asks for both asks once afterwards.
void ReplaceCompetence(const Variant& from, const Variant& to); // all or nothing; throws
