#include "personnel/requests.h"
#include "core/app.h"
#include "core/db.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"
#include "personnel/request_kinds.h"
#include "personnel/request_record.h"
#include <algorithm>

namespace {

using enum RequestState;

struct Move {
    RequestStep step;
    RequestState from, to;
    std::initializer_list<RequestProcedure> procedures;
};
constexpr RequestProcedure kComplete = RequestProcedure::Complete, kWithoutApproval = RequestProcedure::WithoutApproval,
                           kAtOnce = RequestProcedure::AtOnce;
const Move kMoves[] = {
    {RequestStep::Approve, New, Approved, {kComplete}},
    {RequestStep::TakeApprovalBack, Approved, New, {kComplete}},
    {RequestStep::Sign, Approved, Signed, {kComplete, kWithoutApproval}},
    {RequestStep::Sign, New, Signed, {kWithoutApproval}},
    {RequestStep::TakeSignatureBack, Signed, Approved, {kComplete}},
    {RequestStep::TakeSignatureBack, Signed, New, {kWithoutApproval}},
    {RequestStep::Realize, Signed, Realized, {kComplete, kWithoutApproval, kAtOnce}},
    {RequestStep::Realize, New, Realized, {kAtOnce}},
    {RequestStep::Realize, Approved, Realized, {kAtOnce}},
    {RequestStep::Cancel, Realized, Cancelled, {kComplete, kWithoutApproval, kAtOnce}},
};

bool Belongs(const Move& move, RequestProcedure procedure)
{
    return std::ranges::find(move.procedures, procedure) != move.procedures.end();
}

std::unique_ptr<IfwDEO> ReadRequest(int id)
{
    auto request = GetDB().CreateDS(QStringLiteral("SELECT * FROM pEmtChanges WHERE etchID=%1 AND etch_etchID IS NULL").arg(id));
    request->Open();
    if (request->IsEmpty()) throw Error(QStringLiteral("Záznam nebyl nalezen."));
    return request;
}

// Texts and amounts as they are now. A change that names neither position nor cost centre nor profession is told with those before it.
void WriteRequestHistory(int request, const Variant& employment)
{
    GetDB().Run(
        "INSERT INTO pHistory (pph_tcId, pph_cisId, pphType, pph_kdoId, pph_kdaId, pph_etchId, pphDesc, pphDate1, pphDate2, pphText, "
        "pphHsCode, pphHsName, pphProfCode, pphProfName, pphSalary, pphTarif, pphRPVDuvod_cisID, pphPPVDruh_cisID, pphPPVDoba_cisID) "
        "SELECT 80, cisId, R.etchType, R.etch_kdoId, @employment, R.etchID, R.etchDocNo, R.etchDate, R.etchDatKonPV, pwpName, hsCislo, "
        "hsNazev, CONVERT(varchar(20), saaProfCis), saaProfNazev, etmsSazbaMes, etmsSazbaHod, R.etchRPVDuvod_cisId, R.etchPPVDruh_cisId, "
        "R.etchPPVDoba_cisId FROM pEmtChanges R LEFT JOIN cisCisel ON cis_tcId=80 AND cisNumKod=R.etchType "
        "LEFT JOIN pEmtChanges P ON P.etchID=CASE WHEN R.etch_pwpId IS NULL AND R.etchHs_hsId IS NULL AND R.etch_saaId IS NULL THEN "
        "(SELECT MAX(etchID) FROM pEmtChanges B WHERE B.etch_etchID=R.etchID) ELSE R.etchID END "
        "LEFT JOIN pWorkPlace ON pwpId=P.etch_pwpId LEFT JOIN cisStred ON hsId=P.etchHs_hsId LEFT JOIN saaProfese ON saaId=P.etch_saaId "
        "LEFT JOIN pEtchMesSazby ON etms_etchId=R.etchID AND etms_mdkodID=1310 WHERE R.etchID=@request",
        {{"request", request}, {"employment", employment}});
}

template <typename Work> void Together(Work work)
{
    GetDB().RunInTransaction([&] {
        work();
        return true;
    });
    for (const char* const list : {"persons", "employments"}) ShdGlob().Lists().Refresh(list);
}

}

std::optional<RequestState> StateAfter(RequestStep step, RequestState state, RequestProcedure procedure)
{
    for (const Move& move : kMoves)
        if (move.step == step && move.from == state && Belongs(move, procedure)) return move.to;
    return {};
}

bool HasStep(RequestProcedure procedure, RequestStep step)
{
    return std::ranges::any_of(kMoves, [&](const Move& move) { return move.step == step && Belongs(move, procedure); });
}

RequestProcedure GetRequestProcedure()
{
    constexpr int kProcedure = 10003;
    return RequestProcedure(GetApp().GetParam(kRequestSettings, kProcedure).ToInt());
}

bool AreChangesLeftToRequests()
{
    constexpr int kOnlyByRequest = 10022;
    return GetApp().GetParam(kRequestSettings, kOnlyByRequest).ToBool();
}

QString VisibleRequestsCondition()
{
    if (ShdGlob().SeesEverybody()) return {};
    return " AND (etchType IN (" + KindsThat(&TfwGetEmtInfo::ofPerson) + ')' + OfVisibleCentres("etchHs_hsId") + " OR etchType IN ("
        + KindsThat(&TfwGetEmtInfo::ofPerson, false) + ')' + OfVisibleEmployments("etch_kdaId") + ')';
}

void MoveRequest(int request, const SeenRequest& seen, RequestState to)
{
    const SqlResult moved =
        GetDB().Run("UPDATE pEmtChanges SET etch_stsId=@to WHERE etchID=@request AND etch_etchID IS NULL AND ISNULL(etch_stsId,1)=@from "
                    "AND (@content IS NULL OR dbo.acfObsahZadosti(etchID)=@content)"
                + VisibleRequestsCondition(),
            {{"request", request}, {"from", int(seen.state)}, {"to", int(to)}, {"content", seen.content}});
    if (moved.affected != 1) throw Error(kWasChanged);
}

QString RealizeRequest(int id, const SeenRequest& seen, const Variant& vacationWeeks)
{
    QString remark;
    Together([&] {
        MoveRequest(id, seen, Realized);
        const std::unique_ptr<IfwDEO> request = ReadRequest(id);
        Realization done{.request = *request, .vacationWeeks = vacationWeeks};
        InfoOf(*request).realize(done);
        if (done.isTold) WriteRequestHistory(id, done.employment);
        GetDB().Run("UPDATE pEmtChanges SET etchRealizedDate=CONVERT(date, GETDATE()), etch_kdaId=@employment, etchDatKonPV=@end WHERE "
                    "etchID=@request",
            {{"request", id}, {"employment", done.employment}, {"end", done.agreedEnd}});
        remark = done.remark;
    });
    return remark;
}

QString CancelRequest(int id, bool givesBack)
{
    QString remark;
    Together([&] {
        MoveRequest(id, Realized, Cancelled);
        GetDB().Run("DELETE FROM pHistory WHERE pph_etchId=@request", {{"request", id}});
        const std::unique_ptr<IfwDEO> request = ReadRequest(id);
        remark = InfoOf(*request).cancel(*request, givesBack);
    });
    return remark;
}

void DeleteRequest(int id)
{
    Together([&] {
        const SqlResult deleted =
            GetDB().Run("DELETE FROM pEmtChanges WHERE etchID=@request AND etch_etchID IS NULL AND ISNULL(etch_stsId,1)<@signed"
                    + VisibleRequestsCondition(),
                {{"request", id}, {"signed", int(Signed)}});
        if (deleted.affected != 1) throw Error(kWasChanged); // the list refuses what was signed
        GetDB().Run("DELETE FROM pEtchMesSazby WHERE etms_etchId=@request", {{"request", id}});
        GetDB().Run("DELETE FROM pEmtChanges WHERE etch_etchID=@request", {{"request", id}});
    });
}

void ExtendEmployment(int id)
{
    Together([&] {
        const std::unique_ptr<IfwDEO> request = ReadRequest(id);
        if (!CanExtendNow(*request)) throw Error(kWasChanged);
        ExtendTerm(*request);
    });
}

Variant FindDoubt(int request)
{
    return GetDB().Value(
        "SELECT TOP 1 doubt FROM (SELECT P.name+' platí jen do '+CONVERT(varchar(10),P.ends,104) AS doubt FROM pEmtChanges "
        "OUTER APPLY (SELECT CONCAT('Pracovní pozice ',pwpName) AS name, pwpTo AS ends FROM pWorkPlace WHERE pwpId=etch_pwpId "
        "UNION ALL SELECT CONCAT('Útvar ',hsNazev), hsDatumDo FROM cisStred WHERE hsId=etchHs_hsId UNION ALL "
        "SELECT CONCAT('Pracoviště ',posName), posTo FROM pOrgStructure WHERE posId=etch_posId) P "
        "WHERE etchID=@request AND (P.ends<etchDate OR P.ends<CONVERT(date,GETDATE())) "
        "UNION ALL SELECT CONCAT('Od téhož dne už osoba má pracovní poměr ',kdaCisPrac) FROM pEmtChanges INNER "
        "JOIN kdaPracPom ON kda_kdoId=etch_kdoId AND kdaDatVZPV=etchDate WHERE etchID=@request AND etch_kdaId IS NULL "
        "UNION ALL SELECT 'Pracovní poměr už byl ukončen ke dni '+CONVERT(varchar(10),kdaDatKonPV,104) FROM pEmtChanges "
        "INNER JOIN kdaPracPom ON kdaId=etch_kdaId WHERE etchID=@request AND kdaRPVduvod_cisId IS NOT NULL AND "
        "kdaDatKonPV IS NOT NULL) D",
        {{"request", request}});
}

void KeepFormerEmployment(int request)
{
    const std::vector<SqlParameter> id{{"request", request}};
    GetDB().Run("DELETE F FROM pEmtChanges F INNER JOIN pEmtChanges R ON R.etchID=F.etch_etchID WHERE R.etchID=@request AND "
                "F.etch_kdaId<>R.etch_kdaId",
        id);
    GetDB().Run(
        "UPDATE F SET etchDate=R.etchDate FROM pEmtChanges F INNER JOIN pEmtChanges R ON R.etchID=F.etch_etchID WHERE R.etchID=@request",
        id); // reports of a month look for both in it
    QString requested, former;
    for (const RequestColumn& column : RememberedColumns()) {
        requested += QStringLiteral(", ") + column.request;
        former += QStringLiteral(", ") + column.employment;
    }
    GetDB().Run(
        "INSERT INTO pEmtChanges (etch_etchID, etch_stsId, etchDocNo, etch_nrgId, etchSysDate, etchDate, etchType, etch_kdoId, etch_kdaId"
            + requested
            + ") SELECT R.etchID, 1, R.etchDocNo, R.etch_nrgId, R.etchSysDate, R.etchDate, R.etchType, R.etch_kdoId, R.etch_kdaId" + former
            + " FROM pEmtChanges R INNER JOIN kdaPracPom ON kdaId=R.etch_kdaId WHERE R.etchID=@request AND NOT EXISTS (SELECT * FROM "
              "pEmtChanges F WHERE F.etch_etchID=R.etchID)",
        id);
}

QString FormerEmploymentSQL(const Variant& request, const Variant& employment)
{
    const Variant kept = GetDB().Value("SELECT etchID FROM pEmtChanges WHERE etch_etchID=@request AND etch_kdaId=@employment",
        {{"request", request}, {"employment", employment}});
    QStringList columns;
    for (const RequestColumn& column : RememberedColumns())
        columns.append(kept.IsNull() ? QStringLiteral("%1 AS %2").arg(column.employment, column.request) : QString(column.request));
    return "SELECT " + columns.join(", ")
        + (kept.IsNull() ? " FROM kdaPracPom WHERE kdaId=" + QString::number(employment.ToInt())
                         : " FROM pEmtChanges WHERE etchID=" + kept.ToText());
}
