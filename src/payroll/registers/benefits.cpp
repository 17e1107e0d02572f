#include "payroll/registers/benefits.h"
#include "core/db.h"
#include "payroll/registers/monthly_inputs.h"
#include "payroll/registers/person_rules.h"
#include "payroll/registers/sql_texts.h"

QString BenefitsSQL()
{
    return "SELECT * FROM rdnBenefity LEFT JOIN acvOsobaIdent ON rdnb_kdoId=kdoId WHERE 1=1" + VisiblePersonsCondition() + " ORDER BY rdnbId";
}

QString BenefitReceiversSQL()
{
    return OfferedPeopleSQL("'B' AS Kod, kda_kdoId AS Id, kdoOsCis AS Cislo", " AND kdaPrimarniPP=1" + VisiblePersonsCondition());
}

int EnterBenefits(const NewBenefit& benefit, const QStringList& persons)
{
    const double amount = benefit.amount.ToDouble() != 0 ? benefit.amount.ToDouble() : benefit.count.ToDouble() * benefit.rate.ToDouble();
    const QStringList values = {QString::number(benefit.mdkodId), QString::number(benefit.obdId), GetDB().FormatVariant(benefit.count),
        GetDB().FormatVariant(benefit.rate), GetDB().FormatVariant(amount)};
    qint64 before = 0;
    GetDB().RunInTransaction([&] {
        before = GetDB().GetMaxInt("rdnBenefity", "rdnbId");
        const qint64 entered = RunInParts(persons, [&](const QStringList& part) {
            QStringList places;
            for (const QString& kdoId : part) places.append(QStringLiteral("(%1,%2)").arg(places.size()).arg(kdoId.toInt()));
            return "INSERT INTO rdnBenefity (rdnb_kdoId, rdnb_mdkodId, rdnb_obdId, rdnbPocet, rdnbSazba, rdnbPen) SELECT Id, " + values.join(", ")
                + " FROM (VALUES " + places.join(',') + ") E (place, person) INNER JOIN (" + GetSQLWithoutOrderBy(BenefitReceiversSQL())
                + ") P ON Id=person ORDER BY place";
        });
        if (entered != persons.size())
            throw Error(QStringLiteral("Někdo mezitím změnil osoby, které jste vybrali. Nikomu nebylo nic přidáno."));
        return true;
    });
    return int(GetDB().GetInt(QStringLiteral("SELECT MIN(rdnbId) FROM rdnBenefity WHERE rdnbId>%1").arg(before)));
}

void DeleteBenefits(const QStringList& rows)
{
    const QString visible = VisiblePersonsCondition();
    GetDB().RunInTransaction([&] {
        RunInParts(rows, [&](const QStringList& part) {
            return "DELETE FROM rdnBenefity WHERE rdnbId IN (" + part.join(',') + ") AND rdnb_kdoId IN (SELECT kdoId FROM kdOsoba WHERE 1=1"
                + visible + ')';
        });
        return true;
    });
}
