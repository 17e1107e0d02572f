/*
 * Offers people by their primary, unarchived employment, and enters or deletes rows for many of
 * them in one transaction. The offer and the entering share kOfReceivers, so both go by the same
 * rule, and the statements that write test visibility again.
 */
#include "payroll/registers/people_rows.h"
#include "core/db.h"
#include "core/key_lists.h"
#include "payroll/registers/employment_rules.h"
#include "payroll/registers/monthly_inputs.h"
#include "payroll/registers/visible_people.h"

namespace {

constexpr char kOfReceivers[] = " AND kdaPrimarniPP=1 AND kdaArchiv=0 AND ISNULL(kdaBezPPV,0)=0";

}

QString ReceiversSQL()
{
    return OfferedPeopleSQL("'B' AS Kod, kda_kdoId AS Id, kdoOsCis AS Cislo", kOfReceivers + VisiblePersonsCondition());
}

int EnterForPeople(const PeopleTable& table, const std::vector<std::pair<QString, Variant>>& values, const QStringList& persons)
{
    QStringList columns{table.person}, cells{"kdoId"};
    for (const auto& [column, value] : values) {
        columns.append(column);
        cells.append(GetDB().FormatVariant(value));
    }
    qint64 before = 0;
    GetDB().RunInTransaction([&] {
        // Keys above this one are new, and the smallest of them belongs to the first person: with
        // 40 before and 41 to 43 entered, the answer is 41.
        before = GetDB().GetMaxInt(table.name, table.key);
        const qint64 entered = RunInParts(persons, [&](const QStringList& part) {
            return QStringLiteral("INSERT INTO %1 (%2) SELECT %3 FROM ").arg(QString(table.name), columns.join(", "), cells.join(", "))
                + NumberedKeys(part) + " INNER JOIN kdOsoba ON kdoId=chosen WHERE EXISTS (SELECT 1 FROM kdaPracPom WHERE kda_kdoId=kdoId"
                + kOfReceivers + ')' + VisiblePersonsCondition() + " ORDER BY place";
        });
        // A person who has meanwhile lost the employment or is hidden from the user yields no row,
        // so the count falls short of the list.
        RequireAllChosen(entered, persons);
        return true;
    });
    return int(
        GetDB().GetInt(QStringLiteral("SELECT MIN(%1) FROM %2 WHERE %1>%3").arg(QString(table.key), QString(table.name)).arg(before)));
}

void DeleteOfPeople(const PeopleTable& table, const QStringList& rows)
{
    GetDB().RunInTransaction([&] {
        RunInParts(rows, [&](const QStringList& part) {
            return QStringLiteral("DELETE FROM %1 WHERE %2 IN (%3)").arg(QString(table.name), QString(table.key), part.join(','))
                + OfVisiblePeople(table.person);
        });
        return true;
    });
}
