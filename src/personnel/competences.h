// Competences: the examinations, trainings and certificates that activities ask for. What people must have and by when, what is recorded
// of them, and how their tree is named in queries.
#pragma once
#include "base/variant.h"
#include <QDate>

// " AND <column> IN (..)": what lies below a node of their tree, whatever its level. Empty without a node.
enum class Nodes { Lowest, All }; // that the column may hold
QString BelowNodeCondition(const char* column, const Variant& node, Nodes nodes = Nodes::Lowest);
Variant LowestNode(const Variant& node); // that stands for it in records and requirements; null above a competence
Variant ShownNode(const Variant& lowest); // the tree doesn't show placeholders: what stands above them

// Names by the lowest node (E3306Guid): ZpKat, ZpTyp, Zpusob, SpecUrov, Specifikace, Uroven, Perioda.
QString CompetencesSQL();

// Who needs what by when (DtPriste), what was ordered (CisObj), who is away till when, and in which colours. `conditions`: " AND ..".
// Written so that thousands of people are read in seconds: choose people by P.kdoId, and leave sorting to the grid.
QString CompetencePlanSQL(const QString& conditions = {});
QString CompetenceRecordsSQL(const QString& conditions);
QString RecordHistorySQL(const Variant& person, const Variant& competence); // newest first

// Whether any activity of the person asked for the competence on that day.
bool IsCompetenceAsked(const Variant& person, const Variant& competence, const Variant& day);
// What was gained before an employment that asks for it counts from its beginning. Null: from its own day.
Variant CountsFrom(const Variant& person, const Variant& competence, const Variant& day);

// Conditions on rows of the plan, and on records E
constexpr char kIsOrdered[] =
    "EXISTS (SELECT * FROM pZpusobObj U WHERE U.zpoKdo_eitId=OsobaGuid AND U.zpoZpu_eitId=ZpusGuid AND U.zpo_zpoId>0 AND NOT EXISTS "
    "(SELECT * FROM pZpusobEvid WHERE zpe_zpoId=U.zpoId))"; // and nothing has come of it yet
constexpr char kLatestRecord[] =
    "(SELECT TOP 1 L.zpeId FROM pZpusobEvid L WHERE L.zpeKdo_eitId=E.zpeKdo_eitId AND L.zpeZpu_eitId=E.zpeZpu_eitId ORDER BY L.zpeDate1 "
    "DESC, L.zpeDate3 DESC, L.zpeId DESC)"; // zpeId, for the same person and competence
