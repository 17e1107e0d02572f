/*
 * Lists the numbers of persons and employments for editing and checks a changed row before it is
 * saved. The query returns each number twice, the second time under an alias ending in _old, and
 * CheckNumbers compares the two to find what was edited. The table kNumbers drives the check of
 * both numbers, so they obey the same rules.
 */
#include "payroll/registers/number_register.h"
#include "core/db.h"
#include "payroll/registers/visible_people.h"

namespace {

struct RegisteredNumber {
    const char *field, *asRead, *key, *table;
    QString (*visible)();
};
constexpr RegisteredNumber kNumbers[] = {
    {"kdoOsCis", "kdoOsCis_old", "kdoId", "kdOsoba", VisiblePersonsCondition},
    {"kdaCisPrac", "kdaCisPrac_old", "kdaId", "kdaPracPom", VisibleEmploymentsCondition},
};

QString WhyRefused(const RegisteredNumber& number, const DataSet& row)
{
    const Variant wanted = row.Value(number.field);
    qint64 value = 0;
    if (!wanted.ReadInt(value) || value <= 0) return QStringLiteral("Neplatné číslo");
    const std::vector<SqlParameter> values = {{"number", value}, {"id", row.Value(number.key)}};
    // This search isn't narrowed to visible people, so a number held by somebody hidden from the
    // user is refused too. The row's own key is left out.
    if (GetDB().Exists(QStringLiteral("%1 WHERE %2=@number AND %3<>@id").arg(number.table, number.field, number.key), values))
        return QStringLiteral("Číslo je obsazeno !");
    const bool isVisible = GetDB().Exists(QStringLiteral("%1 WHERE %2=@id").arg(number.table, number.key) + number.visible(), values);
    return isVisible ? QString() : QStringLiteral("Osoba nebyla nalezena."); // it went to another cost centre meanwhile
}

}

QString NumberRegisterSQL()
{
    // The condition on employments belongs to the ON of the left join: in WHERE it would drop
    // persons who have no employment.
    return "SELECT kdoId, kdoOsCis, kdoOsCis AS kdoOsCis_old, kdoInternalName, kdo_ppsId, kdoArchiv, kdaId, kdaCisPrac, kdaCisPrac AS "
           "kdaCisPrac_old, CASE WHEN kdaBezPPV=1 THEN 'BEZ PPV (agent/koop)' ELSE cisPopis END AS DruhPPV, kdaBezPPV, kdaDatVzPV, "
           "kdaDatKonPV, kdaPrimarniPP, kdaArchiv, hsCislo, hsNazev, pwpCode, pwpName FROM kdOsoba LEFT JOIN kdaPracPom ON kda_kdoId=kdoId"
        + VisibleEmploymentsCondition()
        + " LEFT JOIN cisCisel ON cisId=kdaPPVDruh_cisId LEFT JOIN cisStred ON hsId=kdaHs_hsId LEFT JOIN pWorkPlace ON pwpId=kda_pwpId "
          "WHERE 1=1"
        + VisiblePersonsCondition() + " ORDER BY kdoInternalName, kdoId, kdaCisPrac";
}

bool CheckNumbers(IfwDEO& row)
{
    for (const RegisteredNumber& number : kNumbers) {
        // A number that is as it was read costs no query and can't block the row.
        if (row.Value(number.field).IsSame(row.Value(number.asRead))) continue;
        row.Refusal = WhyRefused(number, row);
        if (row.Refusal.isEmpty()) continue;
        row.FieldByName(number.field).FocusControl();
        return false;
    }
    return true;
}

void PassOnPersonalNumber(const DataSet& row)
{
    GetDB().Run("UPDATE cisSubject SET subPojKod=@number WHERE sub_tsId=1 AND sub_kdoId=@person",
        {{"number", row.Value("kdoOsCis").ToText()}, {"person", row.Value("kdoId")}});
}
