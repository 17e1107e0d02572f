#include "payroll/registers/visible_people.h"
#include "base/sql_literals.h"
#include "core/query_rows.h"
#include "payroll/registers/shared_data.h"

namespace {

QString HasEmployment(const QString& condition) { return "EXISTS (SELECT 1 FROM kdaPracPom WHERE kda_kdoId=kdoId" + condition + ')'; }

}

QString VisibleEmploymentsCondition() { return OfVisibleCentres("kdaHs_hsId"); }

QString VisiblePersonsCondition()
{
    const QString seen = VisibleEmploymentsCondition();
    const QDate closed = ShdGlob().LastClosedPeriod().from;
    if (seen.isEmpty() || !closed.isValid()) return KnownPersonsCondition();
    const QString lasts = " AND ISNULL(kdaDatKonPV,'2100-01-01')>='" + closed.toString(Qt::ISODate) + '\'';
    return KnownPersonsCondition() + " AND (" + HasEmployment(seen + lasts) + " OR NOT " + HasEmployment(lasts) + ')';
}

QString KnownPersonsCondition()
{
    const QString seen = VisibleEmploymentsCondition();
    return seen.isEmpty() ? seen : " AND (NOT " + HasEmployment({}) + " OR " + HasEmployment(seen) + ')';
}

QString OfVisibleCentres(const char* column)
{
    return ShdGlob().SeesEverybody() ? QString() : QStringLiteral(" AND %1 IN (%2)").arg(column, ShdGlob().VisibleCostCentres());
}

QString OfVisibleEmployments(const char* column)
{
    const QString visible = VisibleEmploymentsCondition();
    return visible.isEmpty() ? visible : QStringLiteral(" AND %1 IN (SELECT kdaId FROM kdaPracPom WHERE 1=1%2)").arg(column, visible);
}

QString OfVisiblePeople(const QString& person)
{
    const QString visible = VisiblePersonsCondition();
    return visible.isEmpty() ? visible : " AND " + person + " IN (SELECT kdoId FROM kdOsoba WHERE 1=1" + visible + ')';
}

bool IsVisibleCentre(const Variant& hsId)
{
    return ShdGlob().SeesEverybody() || ShdGlob().VisibleCostCentres().split(',').contains(hsId.ToText());
}

bool IsVisiblePerson(const Variant& kdoId)
{
    return GetDB().Exists("kdOsoba WHERE kdoId=@id" + VisiblePersonsCondition(), {{"id", kdoId}});
}

QStringList ReadVisibleCentres(const QString& stored)
{
    QStringList centres;
    for (const QString& centre : stored.split(',', Qt::SkipEmptyParts)) centres.append(QString::number(centre.trimmed().toInt()));
    return centres;
}

void SetVisibleCentres(const QString& userId, const QStringList& centres)
{
    const std::vector<SqlParameter> values = {
        {"code", kVisibleCentresSetting}, {"user", userId}, {"centres", centres.join(',')}, {"id", CreateGuidID()}};
    GetDB().RunInTransaction([&] {
        constexpr char kOfUser[] = " WHERE paramCode=@code AND paramValFkKod=@user";
        QueryRows stored(QStringLiteral("SELECT paramValText FROM _Params") + kOfUser, values);
        if (centres.isEmpty())
            GetDB().Run(QStringLiteral("DELETE FROM _Params") + kOfUser, values);
        else if (!stored.Next())
            GetDB().Run("INSERT INTO _Params (paramId, paramCode, paramDesc, paramValType, paramType, paramGroup, paramValidityFrom, "
                        "paramValidityTo, paramValText, paramValFkKod) VALUES (@id, @code, 'HS práva', 1, 0, 10, '2000-01-01', "
                        "'2100-01-01', @centres, @user)",
                values);
        else if (stored.Text("paramValText") != centres.join(','))
            GetDB().Run(QStringLiteral("UPDATE _Params SET paramValText=@centres") + kOfUser, values);
        return true;
    });
}
