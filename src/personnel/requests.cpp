#include "personnel/requests.h"
#include "core/app.h"
#include "core/query_rows.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/employment_record.h"
#include "payroll/registers/employment_rules.h"
#include "payroll/registers/monthly_rates.h"
#include "payroll/registers/shared_data.h"
#include "personnel/request_record.h"
#include <algorithm>
#include <span>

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

// What a request says, and where the employment keeps it. An empty value changes nothing.
struct Column {
    const char *request, *employment;
};
constexpr Column kOfNew[] = {
    {"etch_kdoId", "kda_kdoId"}, {"etchDate", "kdaDatVZPV"}, {"etchTestPeriodEnd", "kdaDatKonZD"}, {"etchDotation", "kdaStatDotace"}};
constexpr Column kTerm[] = {{"etchPPVDoba_cisId", "kdaPPVDoba_cisId"}, {"etchDatKonPV", "kdaDatKonPV"}};
constexpr Column kAgreed[] = {{"etchPPVDruh_cisId", "kdaPPVDruh_cisId"}, {"etchEsDruh_cisId", "kdaEsDruh_cisId"},
    {"etch_pkaId", "kda_pkaId"}, {"etchPdDruh_cisId", "kdaPdDruh_cisId"}, {"etchSmeny_cisId", "kdaSmeny_cisId"},
    {"etchPdRozvrh", "kdaPdRozvrh"}, {"etchPdSkut", "kdaPdSkut"}, {"etchPdZakon", "kdaPdZakon"}, {"etch_pwpId", "kda_pwpId"},
    {"etchHs_hsId", "kdaHs_hsId"}, {"etch_saaId", "kda_saaId"}, {"etchPlace_adrId", "kdaPracoviste_adrId"}, {"etch_posId", "kda_posId"}};
// What a change remembers of the employment: all that it can change but the address
template <typename Work> void ForEachFormer(Work work)
{
    for (const Column& column : kTerm) work(column);
    for (const Column& column : kAgreed)
        if (QLatin1StringView(column.request) != QLatin1StringView("etchPlace_adrId")) work(column);
}
constexpr Column kOfEnd[] = {{"etchDate", "kdaDatKonPV"}, {"etchRPVDuvod_cisId", "kdaRPVduvod_cisId"}};

// Also what the employment has already: its term may have been prolonged before the rest.
bool NamesAnything(const DataSet& request)
{
    const auto isNamed = [&](const Column& column) { return !request.Value(column.request).IsEmpty(); };
    return std::ranges::any_of(kTerm, isNamed) || std::ranges::any_of(kAgreed, isNamed);
}

void Fill(DataSet& employment, const DataSet& request, std::span<const Column> columns)
{
    for (const Column& column : columns)
        if (const Variant value = request.Value(column.request); !value.IsEmpty() && !value.IsSame(employment.Value(column.employment)))
            employment.SetValue(column.employment, value);
}

// An employment for good has no end, unless the request names one.
void FillTerm(DataSet& employment, const DataSet& request)
{
    constexpr int kForGood = 1; // in list 150
    Fill(employment, request, kTerm);
    const bool choosesDuration = !request.Value("etchPPVDoba_cisId").IsEmpty();
    if (choosesDuration && request.Value("etchDatKonPV").IsNull() && employment.Value("PPVDobaNumKod").ToInt() == kForGood
        && !employment.Value("kdaDatKonPV").IsNull())
        employment.SetValue("kdaDatKonPV", {});
    if (choosesDuration || !request.Value("etchPPVDruh_cisId").IsEmpty() || employment.State() == DataSetState::Insert)
        if (const int status = FindOtherIcse(employment)) employment.SetValue("kda_icseKod", status);
}

void FillAgreement(DataSet& employment, const DataSet& request)
{
    Fill(employment, request, kAgreed);
    FillTerm(employment, request);
    const Variant occupation =
        ShdGlob().Lists().Get("workPlaces").GetDataSet().LookupValue("pwpId", {request.Value("etch_pwpId")}, "pwp_kzamKod");
    if (!occupation.IsEmpty() && !occupation.IsSame(employment.Value("kda_kzamKod"))) employment.SetValue("kda_kzamKod", occupation);
}

// Whoever has no number isn't paid.
void GiveNumber(DataSet& employment)
{
    FollowPerson(employment);
    if (employment.Value("kdaCisPrac").IsNull()) employment.SetValue("kdaCisPrac", GetDB().GetMaxInt("kdaPracPom", "kdaCisPrac") + 1);
}

void Post(IfwDEO& employment)
{
    if (!employment.Modified()) return void(employment.Cancel());
    if (const QString fault = FindEmploymentFault(employment); !fault.isEmpty()) throw Error(fault);
    employment.AfterPost = [&employment](DataSet&) { employment.Notice.clear(); }; // others can't write while a message is open
    FollowChangedVacation(employment);
    if (!employment.Post()) throw SilentAbort(); // the record has told why
}

std::unique_ptr<TfwDataSet> OpenEmployment(const Variant& kdaId)
{
    auto data = MakeEmploymentDataSet();
    const Variant key = GetDB().Value("SELECT kdaEntityID FROM kdaPracPom WHERE kdaId=@id", {{"id", kdaId}});
    data->GetDataSet().SetMacro("ID", GetDB().FormatVariant(key));
    data->GetDataSet().Open();
    if (data->GetDataSet().IsEmpty()) throw Error(QStringLiteral("Pracovní poměr nebyl nalezen."));
    data->GetDataSet().Edit();
    return data;
}

std::unique_ptr<IfwDEO> ReadRequest(int id)
{
    auto request = GetDB().CreateDS(QStringLiteral("SELECT * FROM pEmtChanges WHERE etchID=%1 AND etch_etchID IS NULL").arg(id));
    request->Open();
    if (request->IsEmpty()) throw Error(QStringLiteral("Záznam nebyl nalezen."));
    return request;
}

// The standing rates from the request's day on; the former ones end the day before.
bool WriteRates(int request, const QDate& from, const Variant& employment)
{
    QueryRows rate("SELECT etmsID, etms_mdkodID, mdkodNazev FROM pEtchMesSazby LEFT JOIN mdkodZVP ON mdkodId=etms_mdkodID WHERE "
                   "etms_etchId=@request ORDER BY etmsID",
        {{"request", request}});
    while (rate.Next()) {
        const int code = rate.Int("etms_mdkodID");
        const NewRates made = EnterRates(code, from, {employment.ToText()});
        if (made.count == 0)
            throw Error(
                QStringLiteral("%1 %2: pracovní poměr už má sazbu od tohoto nebo pozdějšího dne.").arg(code).arg(rate.Text("mdkodNazev")));
        GetDB().Run("UPDATE K SET kdmSkupPraci=etmsSkupPraci, kdmTarifStupen=etmsTarifStupen, kdmTarifTrida=etmsTarifTrida, "
                    "kdmSazbaHod=etmsSazbaHod, kdmSazbaMes=etmsSazbaMes, kdmProcento=etmsProcento, kdmParametr=ISNULL(etmsParametr,0) FROM "
                    "kdMesSazby K INNER JOIN pEtchMesSazby ON etmsID=@rate WHERE kdmId=@made",
            {{"rate", rate["etmsID"]}, {"made", made.first}});
    }
    return rate.Count() > 0;
}

// Whether the request's salary doesn't begin where the former one ended.
bool LeavesGapInSalary(int request, const QDate& from, const Variant& employment)
{
    const std::vector<SqlParameter> salary{{"request", request}, {"id", employment}, {"code", payroll::codes::kBasicWage}};
    return GetDB().Exists("pEtchMesSazby WHERE etms_etchId=@request AND etms_mdkodID=@code", salary)
        && GetDB().Value("SELECT MAX(kdmDatKonec) FROM kdMesSazby WHERE kdm_kdaId=@id AND kdm_mdkodId=@code", salary).ToDate().addDays(1)
        != from;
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
        "(SELECT MAX(etchID) FROM pEmtChanges B WHERE B.etch_etchID=R.etchID) ELSE R.etchID END AND R.etchType<3363 "
        "LEFT JOIN pWorkPlace ON pwpId=P.etch_pwpId LEFT JOIN cisStred ON hsId=P.etchHs_hsId LEFT JOIN saaProfese ON saaId=P.etch_saaId "
        "LEFT JOIN pEtchMesSazby ON etms_etchId=R.etchID AND etms_mdkodID=1310 WHERE R.etchID=@request",
        {{"request", request}, {"employment", employment}});
}

// Whoever is paid doesn't apply for work any more: the payroll's check would stop at that.
void WriteStatus(const DataSet& employment)
{
    constexpr int kMainEmployment = 1, kAgreements[] = {6, 7}; // in list 140
    constexpr int kApplicant = 0, kEmployee = 1, kByAgreement = 4; // pPersonStatus
    const qint64 kind = employment.Value("PPVDruhNumKod").ToInt();
    const bool isAgreement = std::ranges::find(kAgreements, kind) != std::end(kAgreements);
    GetDB().Run("UPDATE kdOsoba SET kdo_ppsId=@status WHERE kdoId=@person AND (ISNULL(kdo_ppsId,@applicant)=@applicant OR @isMain=1)",
        {{"status", isAgreement ? kByAgreement : kEmployee}, {"person", employment.Value("kda_kdoId")}, {"applicant", kApplicant},
            {"isMain", kind == kMainEmployment ? 1 : 0}});
}

Variant TakeOn(const DataSet& request)
{
    const std::unique_ptr<TfwDataSet> data = MakeEmploymentDataSet();
    IfwDEO& employment = data->GetDataSet();
    employment.Open();
    employment.Append();
    Fill(employment, request, kOfNew);
    FillAgreement(employment, request);
    GiveNumber(employment);
    Post(employment);
    WriteStatus(employment);
    constexpr char kByRequest[] = " (RPP)";
    GetDB().Run("UPDATE kdaPracPom SET kdaWhoCreated=LEFT(kdaWhoCreated,44)+@mark WHERE kdaId=@id",
        {{"mark", QString(kByRequest)}, {"id", employment.Value("kdaId")}});
    return employment.Value("kdaId");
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

QString VisibleRequestsCondition()
{
    const QString& centres = ShdGlob().VisibleCostCentres();
    if (centres.isEmpty()) return {};
    return QStringLiteral(" AND (etchType=%1 AND etchHs_hsId IN (%2) OR etchType<>%1 AND etch_kdaId IN (SELECT kdaId FROM kdaPracPom WHERE "
                          "kdaHs_hsId IN (%2)))")
        .arg(int(RequestKind::New))
        .arg(centres);
}

void MoveRequest(int request, RequestState from, RequestState to)
{
    const SqlResult moved =
        GetDB().Run("UPDATE pEmtChanges SET etch_stsId=@to WHERE etchID=@request AND etch_etchID IS NULL AND ISNULL(etch_stsId,1)=@from"
                + VisibleRequestsCondition(),
            {{"request", request}, {"from", int(from)}, {"to", int(to)}});
    if (moved.affected != 1) throw Error(kStateWasChanged);
}

QString RealizeRequest(int id, RequestState from)
{
    QString remark;
    Together([&] {
        MoveRequest(id, from, Realized);
        const std::unique_ptr<IfwDEO> request = ReadRequest(id);
        const auto kind = RequestKind(request->Value("etchType").ToInt());
        const QDate day = request->Value("etchDate").ToDate();
        const Variant employment = kind == RequestKind::New ? TakeOn(*request) : request->Value("etch_kdaId");
        Variant formerEnd = request->Value("etchDatKonPV");
        // Rates come first: a change may lead to a cost centre whose people the user doesn't see.
        const bool hasRates = kind != RequestKind::End && WriteRates(id, day, employment);
        const bool isChanged = kind != RequestKind::Change || NamesAnything(*request);
        if (!isChanged && !hasRates) throw Error(QStringLiteral("Žadné údaje ke změně."));
        if (kind == RequestKind::Change && LeavesGapInSalary(id, day, employment))
            remark = QStringLiteral("Není dodržena kontinuita měsíční mzdy.");
        if (kind != RequestKind::New && isChanged) {
            const std::unique_ptr<TfwDataSet> data = OpenEmployment(employment);
            if (kind == RequestKind::End) {
                formerEnd = data->GetDataSet().Value("kdaDatKonPV");
                Fill(data->GetDataSet(), *request, kOfEnd);
            } else {
                FillAgreement(data->GetDataSet(), *request);
            }
            Post(data->GetDataSet());
        }
        if (isChanged) WriteRequestHistory(id, employment);
        GetDB().Run("UPDATE pEmtChanges SET etchRealizedDate=CONVERT(date, GETDATE()), etch_kdaId=@employment, etchDatKonPV=@end WHERE "
                    "etchID=@request",
            {{"request", id}, {"employment", employment}, {"end", formerEnd}});
    });
    return remark;
}

void CancelRequest(int id, bool givesEndBack)
{
    Together([&] {
        MoveRequest(id, Realized, Cancelled);
        GetDB().Run("DELETE FROM pHistory WHERE pph_etchId=@request", {{"request", id}});
        const std::unique_ptr<IfwDEO> request = ReadRequest(id);
        const auto kind = RequestKind(request->Value("etchType").ToInt());
        if (kind == RequestKind::New) GetDB().Run("UPDATE pEmtChanges SET etch_kdaId=NULL WHERE etchID=@request", {{"request", id}});
        if (kind != RequestKind::End || !givesEndBack) return;
        const std::unique_ptr<TfwDataSet> data = OpenEmployment(request->Value("etch_kdaId"));
        data->GetDataSet().SetValue("kdaDatKonPV", request->Value("etchDatKonPV"));
        data->GetDataSet().SetValue("kdaRPVduvod_cisId", {});
        Post(data->GetDataSet());
    });
}

void DeleteRequest(int id)
{
    Together([&] {
        const SqlResult deleted = GetDB().Run(
            "DELETE FROM pEmtChanges WHERE etchID=@request AND etch_etchID IS NULL" + VisibleRequestsCondition(), {{"request", id}});
        if (deleted.affected != 1) throw Error(QStringLiteral("Záznam nebyl nalezen."));
        GetDB().Run("DELETE FROM pEtchMesSazby WHERE etms_etchId=@request", {{"request", id}});
        GetDB().Run("DELETE FROM pEmtChanges WHERE etch_etchID=@request", {{"request", id}});
    });
}

void ExtendEmployment(int id)
{
    Together([&] {
        const std::unique_ptr<IfwDEO> request = ReadRequest(id);
        if (!CanExtendNow(*request)) throw Error(kStateWasChanged);
        const std::unique_ptr<TfwDataSet> data = OpenEmployment(request->Value("etch_kdaId"));
        FillTerm(data->GetDataSet(), *request);
        Post(data->GetDataSet());
    });
}

void KeepFormerEmployment(int request)
{
    const std::vector<SqlParameter> id{{"request", request}};
    GetDB().Run("DELETE F FROM pEmtChanges F INNER JOIN pEmtChanges R ON R.etchID=F.etch_etchID WHERE R.etchID=@request AND "
                "F.etch_kdaId<>R.etch_kdaId",
        id);
    QString requested, former;
    ForEachFormer([&](const Column& column) {
        requested += QStringLiteral(", ") + column.request;
        former += QStringLiteral(", ") + column.employment;
    });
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
    ForEachFormer([&](const Column& column) {
        columns.append(kept.IsNull() ? QStringLiteral("%1 AS %2").arg(column.employment, column.request) : QString(column.request));
    });
    return "SELECT " + columns.join(", ")
        + (kept.IsNull() ? " FROM kdaPracPom WHERE kdaId=" + QString::number(employment.ToInt())
                         : " FROM pEmtChanges WHERE etchID=" + kept.ToText());
}
