/*
 * Stores competences as EntityItem rows placed below each other by EI2EI rows, one kind of
 * relation for each level. CompleteNode adds the placeholders a new node needs, so that a lowest
 * node exists below it, and keeps the relation between a competence and its period. DeleteNode
 * asks WhyNodeIsKept first and takes the placeholders along. ReplaceCompetence moves what refers
 * to one lowest node over to another.
 */
#include "personnel/competence_tree.h"
#include "base/sql_literals.h"
#include "core/query_rows.h"
#include "payroll/registers/entities.h"
#include "personnel/competences.h"

namespace {

// Indexed by level, so the order has to follow the tree from the top down, with an entry for each
// level from 0 to kLowestLevel.
constexpr int kRelations[] = {relation::kTopGroup, relation::kCategoryOfGroup, relation::kTypeOfCategory, relation::kCompetenceOfType,
    relation::kSpecificationOfCompetence, relation::kLevelOfSpecification};
constexpr int kCompetenceLevel = entity::kCompetence - entity::kCompetenceGroup;

// The relation gets the widest dates there are, as a place in the tree doesn't end with time. The
// parent may also be a period, not just a node.
void Relate(const Variant& parent, const Variant& child, int kind)
{
    GetDB().Run("INSERT INTO EI2EI (e2eID, e2eParent_eitID, e2e_eitID, e2e_esuID, e2eFrom, e2eTo) VALUES (@id, @parent, @child, @kind, "
                "@from, @to)",
        {{"id", CreateGuidID()}, {"parent", parent}, {"child", child}, {"kind", kind}, {"from", kAlwaysFrom}, {"to", kAlwaysTill}});
}

// Answers the new key, so that calls can be nested: the placeholder of one becomes the parent of
// the next.
Variant AddPlaceholder(const Variant& parent, int relation)
{
    const Variant placeholder = CreateGuidID();
    GetDB().Run("INSERT INTO EntityItem (eitID, eit_entID, eitCode, eitName, eitFrom, eitTo) VALUES (@id, @kind, '', '', @from, @to)",
        {{"id", placeholder}, {"kind", entity::kPlaceholder}, {"from", kAlwaysFrom}, {"to", kAlwaysTill}});
    Relate(parent, placeholder, relation);
    return placeholder;
}

// Finds just the placeholders directly below @node. DeleteNode repeats it for each one found, to
// reach a level placeholder under a specification placeholder.
constexpr char kPlaceholdersOf[] =
    "SELECT e2e_eitID FROM EI2EI INNER JOIN EntityItem ON eitID=e2e_eitID AND eit_entID=9002 WHERE e2e_esuID IN (5305,5306) AND "
    "e2eParent_eitID=@node";

}

int EntityOfLevel(int level) { return entity::kCompetenceGroup + level; }
// The level must be from 0 to kLowestLevel, as the index isn't checked.
int RelationOfLevel(int level) { return kRelations[level]; }
int LevelOfEntity(int entity) { return entity - entity::kCompetenceGroup; }

QString CompetenceTreeSQL()
{
    // The counts are grouped before they are joined, so a node with many records still gives one
    // row. They are looked up by the lowest node: a competence without real specifications shows
    // what is recorded under its placeholder. Relations that aren't in the final list, such as
    // requirements (5307), would otherwise repeat the node.
    return QStringLiteral(
        "SELECT I.*, R.*, S.*, griFgdColor, griBgdColor, griBold, ISNULL(PocE,0) AS PocE, ISNULL(PocC,0) AS PocC "
        "FROM EI2EI R INNER JOIN EntityItem I ON I.eitID=R.e2e_eitID AND eit_entID<>9002 LEFT JOIN pZpusobStruct S ON zpsId=I.eitID LEFT "
        "JOIN Entity ON entID=eit_entID LEFT JOIN _GraphicInfo ON griID=entLangTextID LEFT JOIN "
        "(SELECT zpeZpu_eitId, COUNT(*) AS PocE FROM pZpusobEvid GROUP BY zpeZpu_eitId) E ON zpeZpu_eitId=dbo.acfGetE3306Guid(I.eitID) "
        "LEFT JOIN (SELECT e2e_eitID AS Asked, COUNT(*) AS PocC FROM EI2EI WHERE e2e_esuID=5307 GROUP BY e2e_eitID) C ON "
        "Asked=dbo.acfGetE3306Guid(I.eitID) WHERE R.e2e_esuID IN (5300,5301,5302,5303,5305,5306) ORDER BY eitCode, eitName");
}

void CompleteNode(const DataSet& node, bool isNew)
{
    const Variant key = node.Value("eitID"), period = node.Value("zps_prdID");
    const int level = LevelOfEntity(int(node.Value("eit_entID").ToInt()));
    // The inner call puts a specification placeholder below the competence, the outer one a level
    // placeholder below that.
    if (isNew && level == kCompetenceLevel)
        AddPlaceholder(AddPlaceholder(key, relation::kSpecificationOfCompetence), relation::kLevelOfSpecification);
    if (isNew && level == kCompetenceLevel + 1) AddPlaceholder(key, relation::kLevelOfSpecification);
    if (level != kCompetenceLevel) return;
    // The period is the parent in this relation and the competence the child. The UPDATE comes
    // first and a row is added only when it changed none, so repeated saving doesn't pile up
    // periods.
    const SqlResult changed = GetDB().Run("UPDATE EI2EI SET e2eParent_eitID=@period WHERE e2e_esuID=@kind AND e2e_eitID=@node",
        {{"period", period}, {"kind", relation::kCompetenceOfPeriod}, {"node", key}});
    if (changed.affected == 0) Relate(period, key, relation::kCompetenceOfPeriod);
}

QString WhyNodeIsKept(const Variant& node)
{
    const std::vector<SqlParameter> keys{{"node", node}, {"lowest", LowestNode(node)}};
    // Counts real children only. Placeholders are of entity 9002, outside this range, and so don't
    // keep a node from being deleted.
    if (GetDB().Exists(
            "EI2EI INNER JOIN EntityItem ON eitID=e2e_eitID AND eit_entID BETWEEN 3301 AND 3306 WHERE e2eParent_eitID=@node", keys))
        return QStringLiteral("Nelze zrušit nadřízenou úroveň");
    // Records and requirements are looked up by the lowest node, but an order may name the node
    // itself, so both keys are tried there.
    const bool isUsed = GetDB().Exists("pZpusobEvid WHERE zpeZpu_eitId=@lowest", keys)
        || GetDB().Exists("EI2EI WHERE e2e_esuID=5307 AND e2e_eitID=@lowest", keys)
        || GetDB().Exists("pZpusobObj WHERE zpoZpu_eitId IN (@node, @lowest)", keys);
    return isUsed ? QStringLiteral("Způsobilost je použita. Nelze ji zrušit") : QString();
}

void DeleteNode(const Variant& node)
{
    GetDB().RunInTransaction([&] {
        if (const QString reason = WhyNodeIsKept(node); !reason.isEmpty()) throw Error(reason);
        // Keys are collected before the first DELETE, because the walk reads the same EI2EI rows
        // that go. A competence without real specifications ends up with three keys: its own, the
        // specification placeholder and the level placeholder.
        QStringList gone{GetDB().FormatVariant(node)};
        std::vector<Variant> open{node};
        while (!open.empty()) {
            const Variant parent = open.back();
            open.pop_back();
            for (QueryRows row(kPlaceholdersOf, {{"node", parent}}); row.Next();) {
                open.push_back(row["e2e_eitID"]);
                gone.append(GetDB().FormatVariant(row["e2e_eitID"]));
            }
        }
        const QString keys = gone.join(',');
        // Matching by the child is enough: the node, its placeholders and the relation of a
        // competence to its period all have one of these keys there.
        GetDB().Run("DELETE FROM EI2EI WHERE e2e_eitID IN (" + keys + ")");
        GetDB().Run("DELETE FROM pZpusobStruct WHERE zpsId IN (" + keys + ")");
        GetDB().Run("DELETE FROM EntityItem WHERE eitID IN (" + keys + ")");
        return true;
    });
}

void ReplaceCompetence(const Variant& from, const Variant& to)
{
    const std::vector<SqlParameter> nodes{{"from", from}, {"to", to}};
    GetDB().RunInTransaction([&] {
        GetDB().Run("UPDATE pZpusobEvid SET zpeZpu_eitId=@to WHERE zpeZpu_eitId=@from", nodes);
        // An order may name a node above the lowest one, so its key is brought down to the lowest
        // before it is compared.
        GetDB().Run("UPDATE pZpusobObj SET zpoZpu_eitId=@to WHERE dbo.acfGetE3306Guid(zpoZpu_eitId)=@from", nodes);
        // Where an activity asks for both, one requirement stays, as long as either held.
        GetDB().Run("UPDATE T SET e2eFrom=dbo.acfGetMinDate(T.e2eFrom, F.e2eFrom), e2eTo=dbo.acfGetMaxDate(T.e2eTo, F.e2eTo) FROM EI2EI T "
                    "INNER JOIN EI2EI F ON F.e2eParent_eitID=T.e2eParent_eitID AND F.e2e_esuID=5307 AND F.e2e_eitID=@from WHERE "
                    "T.e2e_esuID=5307 AND T.e2e_eitID=@to",
            nodes);
        // Has to follow the widening above, which reads the dates of these rows. With @from held
        // January to June and @to March to December, the row that stays holds January to December.
        GetDB().Run("DELETE FROM EI2EI WHERE e2e_esuID=5307 AND e2e_eitID=@from AND e2eParent_eitID IN (SELECT e2eParent_eitID FROM EI2EI "
                    "WHERE e2e_esuID=5307 AND e2e_eitID=@to)",
            nodes);
        // What is left belongs to activities that ask for @from alone, so renaming it can't make a
        // double.
        GetDB().Run("UPDATE EI2EI SET e2e_eitID=@to WHERE e2e_esuID=5307 AND e2e_eitID=@from", nodes);
        return true;
    });
}
