/*
 * Builds the queries for activities and their requirements, tells why an activity or a group can't
 * be deleted, and adds requirements. A requirement is a row of EI2EI of the kind 5307 with the
 * activity as its parent and the competence as e2e_eitID. AddRequirement takes the competence as
 * it comes, so a chosen node has to go through RequirementFor first.
 */
#include "personnel/activities.h"
#include "base/sql_literals.h"
#include "core/db.h"
#include "payroll/registers/entities.h"
#include "payroll/registers/references.h"
#include "personnel/competences.h"

QString ActivitiesSQL()
{
    return QStringLiteral("SELECT E.*, T.* FROM EntityItem E LEFT JOIN EI2EI T ON T.e2e_esuID=5311 AND T.e2e_eitID=E.eitID WHERE "
                          "E.eit_entID=3309 ORDER BY eitCode, eitName");
}

QString RequirementsSQL()
{
    return QStringLiteral(
        "SELECT * FROM EI2EI WHERE e2e_esuID=5307 AND e2e_eitID IN (SELECT E3306Guid FROM acvZpusTreeGuid) ORDER BY e2eFrom, e2eID");
}

QString WhyActivityIsKept(const Variant& activity)
{
    // Requirements (5307) aren't among these kinds: they don't keep an activity from being
    // deleted.
    const bool isUsed = GetDB().Exists("EI2EI WHERE e2e_esuID IN (5308,5310,5327) AND e2e_eitID=@id", {{"id", activity}});
    return isUsed ? QString::fromUtf8(kIsReferenced) : QString();
}

QString WhyActivityGroupIsKept(const Variant& group)
{
    return IsReferenced("eitID", group, {"e2eParent_eitID"}) ? QString::fromUtf8(kIsReferenced) : QString(); // its activities go with it
}

Variant RequirementFor(const Variant& node)
{
    const Variant kind = GetDB().Value("SELECT eit_entID FROM EntityItem WHERE eitID=@node", {{"node", node}});
    // Relies on the numbers of the kinds: one lower than kCompetence stands too high in the tree
    // to lead to a single node.
    return kind.ToInt() >= entity::kCompetence ? LowestNode(node) : Variant();
}

AddedRequirement AddRequirement(const Variant& activity, const Variant& competence)
{
    AddedRequirement added{{}, true};
    GetDB().RunInTransaction([&] {
        // MIN makes one key of several equal requirements and null of none; isNew is read from
        // that.
        added.key =
            GetDB().Value("SELECT MIN(e2eID) FROM EI2EI WHERE e2e_esuID=5307 AND e2eParent_eitID=@activity AND e2e_eitID=@competence",
                {{"activity", activity}, {"competence", competence}});
        added.isNew = added.key.IsNull();
        // Asked for twice, a requirement isn't doubled: the caller gets the key of the one that
        // exists.
        if (!added.isNew) return false;
        added.key = CreateGuidID();
        GetDB().Run("INSERT INTO EI2EI (e2eID, e2eParent_eitID, e2e_eitID, e2e_esuID, e2eFrom, e2eTo) VALUES (@id, @activity, "
                    "@competence, 5307, @from, @to)",
            {{"id", added.key}, {"activity", activity}, {"competence", competence}, {"from", kAlwaysFrom}, {"to", kAlwaysTill}});
        return true;
    });
    return added;
}
