#include "personnel/positions.h"
#include "base/own_texts.h"
#include "base/sql_literals.h"
#include "core/db.h"
#include "payroll/registers/entities.h"
#include "payroll/registers/references.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"
#include "personnel/request_kinds.h"

namespace {

constexpr FollowedValue kFollowed[] = {
    {"pwp_saaId", "profesi", "kda_saaId", "etch_saaId"}, {"pwp_kzamKod", "CZ-ISCO (KZAM-R)", "kda_kzamKod", nullptr}};

// Those who still have the former value: employments that last into the current month, requests that aren't realized yet.
QString EmploymentsWith(const FollowedValue& value)
{
    return QStringLiteral("kda_pwpId=@position AND %1=@former AND ISNULL(kdaBezPPV,0)=0 AND (kdaDatKonPV IS NULL OR kdaDatKonPV>=@month)")
               .arg(value.employment)
        + VisibleEmploymentsCondition();
}

QString RequestsWith(const FollowedValue& value)
{
    return QStringLiteral("etch_pwpId=@position AND %1=@former AND etchType IN (%2) AND etch_etchID IS NULL AND ISNULL(etch_stsId,1)<%3")
               .arg(value.request)
               .arg(KindsThat(&TfwGetEmtInfo::hasJob))
               .arg(int(RequestState::Realized))
        + VisibleRequestsCondition();
}

std::vector<SqlParameter> ParametersOf(const FollowedChange& change)
{
    return {{"position", change.position}, {"former", change.former}, {"new", change.now}, {"month", ShdGlob().CurrentPeriod().from}};
}

bool ReachesSomebody(const FollowedChange& change)
{
    if (change.former.IsEmpty() || change.former.IsSame(change.now)) return false;
    QString sql = "SELECT (SELECT COUNT(*) FROM kdaPracPom WHERE " + EmploymentsWith(*change.value) + ')';
    if (change.value->request) sql += "+(SELECT COUNT(*) FROM pEmtChanges WHERE " + RequestsWith(*change.value) + ')';
    return GetDB().Value(sql, ParametersOf(change)).ToInt() > 0;
}

}

QString CopyPosition(const Variant& position, int count)
{
    QString key;
    GetDB().RunInTransaction([&] {
        for (int i = 1; i <= count; ++i) {
            key = CreateGuidID();
            const std::vector<SqlParameter> copy{{"source", position}, {"key", key}, {"mark", QStringLiteral(" - kopie %1").arg(i)},
                {"entity", entity::kWorkPosition}, {"activities", relation::kActivityOfPosition}, {"centres", relation::kCentreOfPosition}};
            const SqlResult made = GetDB().Run(
                "INSERT INTO pWorkPlace (pwpId, pwpCode, pwpName, pwp_eitID, pwp_saaId, pwpShift_cisID, pwp_kzamKod, pwp_kkovId, "
                "pwpVzdelani, pwpPlanCosts, pwpPlanCount, pwpTarif, pwpWorkLoad, pwpManager, pwpRisk_cisID, pwpNonEvid, pwpFrom, pwpTo) "
                "SELECT @key, pwpCode, LEFT(pwpName, 100-LEN(@mark))+@mark, pwp_eitID, pwp_saaId, pwpShift_cisID, pwp_kzamKod, "
                "pwp_kkovId, pwpVzdelani, pwpPlanCosts, pwpPlanCount, pwpTarif, pwpWorkLoad, pwpManager, pwpRisk_cisID, pwpNonEvid, "
                "pwpFrom, pwpTo FROM pWorkPlace WHERE pwpId=@source",
                copy);
            if (made.affected != 1) throw Error(QStringLiteral("Pracovní pozice nebyla nalezena."));
            GetDB().Run(
                "INSERT INTO EntityItem (eitID, eit_entID, eitCode, eitName, eitFrom, eitTo) SELECT pwpId, @entity, pwpCode, pwpName, "
                "pwpFrom, pwpTo FROM pWorkPlace WHERE pwpId=@key",
                copy);
            GetDB().Run(
                "INSERT INTO EI2EI (e2eID, e2eParent_eitID, e2e_eitID, e2e_esuID, e2eFrom, e2eTo) SELECT REPLACE(NEWID(),'-',''), @key, "
                "e2e_eitID, e2e_esuID, e2eFrom, e2eTo FROM EI2EI WHERE e2eParent_eitID=@source AND e2e_esuID IN (@activities, @centres)",
                copy);
        }
        return true;
    });
    return key;
}

std::vector<FollowedChange> FindFollowedChanges(const DataSet& position)
{
    std::vector<FollowedChange> found;
    for (const FollowedValue& value : kFollowed) {
        const Field& field = position.FieldByName(value.field);
        if (const FollowedChange change{&value, position.Value("pwpId"), field.OldValue(), field.Value()}; ReachesSomebody(change))
            found.push_back(change);
    }
    return found;
}

void CarryOver(const FollowedChange& change)
{
    const FollowedValue& value = *change.value;
    const char* table = "kdaPracPom";
    try {
        GetDB().Run(
            QStringLiteral("UPDATE kdaPracPom SET %1=@new WHERE ").arg(value.employment) + EmploymentsWith(value), ParametersOf(change));
        table = "pEmtChanges";
        if (value.request)
            GetDB().Run(
                QStringLiteral("UPDATE pEmtChanges SET %1=@new WHERE ").arg(value.request) + RequestsWith(value), ParametersOf(change));
    } catch (const Error&) {
        throw Error(QStringLiteral("Změna profese se nezdařila (%1)").arg(table));
    }
}

QString WhyPositionIsKept(const Variant& position)
{
    return IsReferenced("pwpId", position) || IsReferenced("eitID", position) ? QString(kIsReferenced) : QString();
}
