#include "payroll/registers/benefits.h"
#include "core/db.h"
#include "payroll/registers/employment_rules.h"
#include "payroll/registers/monthly_inputs.h"
#include "payroll/registers/person_rules.h"
#include "payroll/registers/sql_texts.h"

namespace {

constexpr char kOfReceivers[] = " AND kdaPrimarniPP=1 AND kdaArchiv=0 AND ISNULL(kdaBezPPV,0)=0";

}

QString BenefitsSQL()
{
    return "SELECT * FROM rdnBenefity LEFT JOIN acvOsobaIdent ON rdnb_kdoId=kdoId WHERE 1=1" + VisiblePersonsCondition()
        + " ORDER BY rdnbId";
}

QString BenefitReceiversSQL()
{
    return OfferedPeopleSQL("'B' AS Kod, kda_kdoId AS Id, kdoOsCis AS Cislo", kOfReceivers + VisiblePersonsCondition());
}

int EnterBenefits(const NewBenefit& benefit, const QStringList& persons)
{
    const double amount = benefit.amount.ToDouble() != 0 ? benefit.amount.ToDouble() : benefit.count.ToDouble() * benefit.rate.ToDouble();
    QStringList values;
    for (const Variant& value : {Variant(benefit.mdkodId), Variant(benefit.obdId), benefit.count, benefit.rate, Variant(amount)})
        values.append(GetDB().FormatVariant(value));
    qint64 before = 0;
    GetDB().RunInTransaction([&] {
        before = GetDB().GetMaxInt("rdnBenefity", "rdnbId");
        const qint64 entered = RunInParts(persons, [&](const QStringList& part) {
            return "INSERT INTO rdnBenefity (rdnb_kdoId, rdnb_mdkodId, rdnb_obdId, rdnbPocet, rdnbSazba, rdnbPen) SELECT kdoId, "
                + values.join(", ") + " FROM " + NumberedKeys(part)
                + " INNER JOIN kdOsoba ON kdoId=chosen WHERE EXISTS (SELECT 1 FROM kdaPracPom WHERE kda_kdoId=kdoId" + kOfReceivers + ')'
                + VisiblePersonsCondition() + " ORDER BY place";
        });
        RequireAllChosen(entered, persons);
        return true;
    });
    return int(GetDB().GetInt(QStringLiteral("SELECT MIN(rdnbId) FROM rdnBenefity WHERE rdnbId>%1").arg(before)));
}

void DeleteBenefits(const QStringList& rows)
{
    const QString visible = VisiblePersonsCondition();
    const QString ofVisible = visible.isEmpty() ? visible : " AND rdnb_kdoId IN (SELECT kdoId FROM kdOsoba WHERE 1=1" + visible + ')';
    GetDB().RunInTransaction([&] {
        RunInParts(
            rows, [&](const QStringList& part) { return "DELETE FROM rdnBenefity WHERE rdnbId IN (" + part.join(',') + ')' + ofVisible; });
        return true;
    });
}
