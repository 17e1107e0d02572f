/*
 * Moves employments and persons into the archive and back by setting a flag in their own tables.
 * The lists on offer and the UPDATE in Move share ListCondition, so a row that no longer fits its
 * list isn't moved. Move works in one transaction and refreshes the shared key lists afterwards.
 * The last two functions find persons whose employments are all archived and give them another
 * status.
 */
#include "admin/tools/archive.h"
#include "core/db.h"
#include "core/key_lists.h"
#include "payroll/registers/employment_rules.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"

namespace {

struct ArchivedTable {
    // Both queries name their key xKdId and their number xCislo, so that one ORDER BY and one set
    // of grid columns serve both.
    const char *table, *key, *flag;
    const char* rows; // of both lists
};
// In the order of the enum Archive, whose value is the index in TableOf.
constexpr ArchivedTable kTables[] = {
    {"kdaPracPom", "kdaId", "kdaArchiv",
        "SELECT kdaId AS xKdId,kdaCisPrac AS xCislo,kdoInternalName,kdoDatNar,kdaDatVZPV,kdaDatKonPV,ppsName AS Status,DruhPPV,"
        "YEAR(ISNULL(kdaDatKonPV,'9999-12-31')) AS RokKonPV FROM acvPracPomIdent INNER JOIN kdOsoba ON kdoId=kda_kdoId LEFT JOIN "
        "pPersonStatus ON ppsId=kdo_ppsId"},
    {"kdOsoba", "kdoId", "kdoArchiv",
        "SELECT kdoId AS xKdId,kdoOsCis AS xCislo,kdoInternalName,kdoDatNar,kdaDatVZPV,kdaDatKonPV,Status,(SELECT cisPopis FROM kdaPracPom "
        "P INNER JOIN cisCisel ON cisId=P.kdaPPVDruh_cisId WHERE P.kdaId=O.kdaId) AS DruhPPV,CASE WHEN kdaId IS NOT NULL THEN "
        "YEAR(ISNULL(kdaDatKonPV,'9999-12-31')) END AS RokKonPV FROM acvOsobaIdent O"},
};
const ArchivedTable& TableOf(Archive of) { return kTables[int(of)]; }

// It also holds for a person without a single employment, which is why kCountedAsEmployed asks for
// one separately.
constexpr char kNoneLeft[] = " AND NOT EXISTS (SELECT * FROM kdaPracPom WHERE kda_kdoId=kdoId AND kdaArchiv=0)";
constexpr char kCountedAsEmployed[] =
    "kdo_ppsId IN (1,5,6) AND EXISTS (SELECT * FROM kdaPracPom WHERE kda_kdoId=kdoId)"; // an employee, from an agency, cooperating

// Its parts are appended to a condition, so they start with AND; ArchiveListSQL puts WHERE 1=1
// before them.
QString ListCondition(Archive of, bool archived)
{
    const bool persons = of == Archive::Persons;
    const QString visible = persons ? VisiblePersonsCondition() : VisibleEmploymentsCondition();
    if (archived) return QStringLiteral(" AND %1=1").arg(TableOf(of).flag) + visible;
    return (persons ? QStringLiteral(" AND kdoArchiv=0") + kNoneLeft : ArchivableCondition()) + visible;
}

// The keys become part of the SQL text as an IN list, so they must be numeric ids.
qint64 Move(Archive of, const QStringList& keys, bool toArchive)
{
    if (keys.isEmpty()) return 0;
    const ArchivedTable& table = TableOf(of);
    const QString chosen = " IN (" + keys.join(',') + ')';
    qint64 moved = 0;
    GetDB().RunInTransaction([&] {
        // Tests the state before the move, hence !toArchive: what goes to the archive must still
        // be on the list of those that may go there. The affected rows are the answer.
        moved = GetDB()
                    .Run(QStringLiteral("UPDATE %1 SET %2=%3 WHERE %4").arg(table.table, table.flag, QString::number(toArchive), table.key)
                        + chosen + ListCondition(of, !toArchive))
                    .affected;
        // For persons the flag is all there is to change.
        if (of == Archive::Persons) return true;
        for (const QString& person : ReadFirstColumn("SELECT DISTINCT kda_kdoId FROM kdaPracPom WHERE kdaId" + chosen))
            PassPrimaryOn(person.toInt()); // or nobody would pay what he still has
        // A person in the archive must have no active employment. One that has just been taken out
        // would break this, so its person follows.
        if (!toArchive)
            GetDB().Run("UPDATE kdOsoba SET kdoArchiv=0 WHERE kdoArchiv=1 AND EXISTS (SELECT * FROM kdaPracPom WHERE kda_kdoId=kdoId AND "
                        "kdaArchiv=0)");
        return true;
    });
    // After the transaction, so that the lists read what it has stored.
    for (const char* const list : {"persons", "employments"}) ShdGlob().Lists().Refresh(list);
    return moved;
}

}

QString ArchiveListSQL(Archive of, bool archived)
{
    return QString::fromUtf8(TableOf(of).rows) + " WHERE 1=1" + ListCondition(of, archived) + " ORDER BY kdoInternalName,xCislo";
}

qint64 MoveToArchive(Archive of, const QStringList& keys) { return Move(of, keys, true); }
qint64 TakeFromArchive(Archive of, const QStringList& keys) { return Move(of, keys, false); }

qint64 CountFormerPersons()
{
    return GetDB().GetInt(
        QStringLiteral("SELECT COUNT(*) FROM kdOsoba WHERE ") + kCountedAsEmployed + kNoneLeft + VisiblePersonsCondition());
}

void ReclassifyFormerPersons()
{
    // Status 1 becomes 2, 5 becomes 7 and 6 becomes 8. The new values are outside
    // kCountedAsEmployed, so these persons aren't counted again by CountFormerPersons.
    GetDB().Run(QStringLiteral("UPDATE kdOsoba SET kdo_ppsId=CASE kdo_ppsId WHEN 6 THEN 8 WHEN 5 THEN 7 ELSE 2 END WHERE ")
        + kCountedAsEmployed + kNoneLeft + VisiblePersonsCondition());
    ShdGlob().Lists().Refresh("persons");
}
