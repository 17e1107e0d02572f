#include "personnel/request_record.h"
#include "core/db.h"
#include "core/doc_num_reg.h"
#include "payroll/registers/employment_record.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"
#include <algorithm>

namespace {

constexpr const char* kOfSubsidy[] = {"etch_dotnId", "etchDotationSum", "etchDotationDate"};

bool IsFreeDay(QDate day) { return day.dayOfWeek() > Qt::Friday || GetDB().Value("SELECT dbo.acfJeSvatek(@day)", {{"day", day}}).ToBool(); }

// Numbers are drawn in the post: a request that isn't saved takes none.
bool DrawDocumentNumber(IfwDEO& request)
{
    if (!request.Value("etchDocNo").IsEmpty()) return true;
    const QString number = GetDB().GetDocNumReg().NextNumber(request.Value("etch_nrgId").ToText());
    if (number == "UNK") {
        request.Refusal = QStringLiteral("Číselná řada dokladů není definována.");
        return false;
    }
    request.SetValue("etchDocNo", number);
    return true;
}

// Somebody may have changed, approved or realized it since it was read.
bool IsAsItWasRead(const DataSet& request)
{
    return request.State() == DataSetState::Insert
        || GetDB().Exists("pEmtChanges WHERE etchID=@id AND dbo.acfObsahZadosti(etchID)=@content",
            {{"id", request.Value("etchID")}, {"content", request.Value(kContent)}});
}

bool CompleteRequest(IfwDEO& request)
{
    if (!IsAsItWasRead(request)) {
        request.Refusal = kWasChanged;
        return false;
    }
    if (InfoOf(request).ofPerson && !IsVisibleCentre(request.Value("etchHs_hsId"))) {
        request.Refusal = QString::fromUtf8(kNotYourCentre);
        return false;
    }
    if (!request.Value("etchDotation").ToBool())
        for (const char* const field : kOfSubsidy) request.SetValue(field, {});
    const Variant place =
        ShdGlob().Lists().Get("workAddresses").GetDataSet().LookupValue("adrId", {request.Value("etchPlace_adrId")}, "adrMisto");
    if (!place.IsSame(request.Value("etchPlace"))) request.SetValue("etchPlace", place);
    return DrawDocumentNumber(request);
}

}

std::unique_ptr<TfwDataSet> MakeRequestDataSet(RequestKind kind)
{
    auto data = std::make_unique<TfwDataSet>(
        "SELECT *, dbo.acfObsahZadosti(etchID) AS Obsah FROM pEmtChanges WHERE etchID=#ID# AND etch_etchID IS NULL"
            + VisibleRequestsCondition(),
        TfwDataSetOptions{.table = "pEmtChanges", .keyField = "etchID"});
    IfwDEO& request = data->GetDataSet();
    request.SetMacro("ID", "NULL");
    const TfwGetEmtInfo& info = InfoOf(kind);
    SharedLists& lists = ShdGlob().Lists();
    const char *const key = info.ofPerson ? "etch_kdoId" : "etch_kdaId", *const people = info.ofPerson ? "persons" : "employments";
    for (const auto& [name, shown] : {std::pair("OsCisloLook", "kdoOsCis"), {"JmenoLook", "kdoInternalName"}, {"DatNarLook", "kdoDatNar"}})
        data->AddLookup(name, key, shown, lists.Get(people).GetDataSet());
    if (!info.ofPerson) data->AddLookup("CisloPPLook", key, "kdaCisPrac", lists.Get(people).GetDataSet());
    data->AddLookup("StavLook", "etch_stsId", "stsName", lists.Get("requestStates").GetDataSet());
    data->PrepareFields();

    request.OnNewRecord = [&info](DataSet& row) {
        row.SetValue("etchType", int(info.kind));
        row.SetValue("etch_nrgId", info.series);
        row.SetValue("etchSysDate", GetDB().GetServerDay().Date());
        row.SetValue("etch_stsId", int(RequestState::New));
        row.SetValue("etchDotation", false);
        if (info.ofPerson) // nobody is paid without a calendar
            row.SetValue("etch_pkaId", ShdGlob().Lists().Get("calendars").GetDataSet().LookupValue("pkaZakladni", {true}, "pkaId"));
    };
    request.FieldByName("etch_kdaId").OnChange = [](Field& field) { FollowEmploymentOf(field.GetDataSet()); };
    request.FieldByName("etch_pwpId").OnChange = [](Field& field) { FollowPositionOf(field.GetDataSet()); };
    for (const char* const field : {"etchDate", "etch_ttpId"})
        request.FieldByName(field).OnChange = [](Field& changed) { FollowProbation(changed.GetDataSet()); };
    request.FieldByName("etchDatKonPV").OnChange = [&request](Field& end) {
        constexpr int kDurations = 150, kFixedTerm = 2; // else an employment for good would end on that day
        if (!end.Value().IsNull()) request.SetValue("etchPPVDoba_cisId", ShdGlob().FindCodeListId(kDurations, kFixedTerm));
        if (!request.Value("etch_ttpId").IsNull()) FollowProbation(request); // without a type, the end was typed
    };
    request.AskBeforePost = [](DataSet& row) {
        const bool hasEnd = GetDB().Exists("kdaPracPom WHERE kdaId=@id AND kdaDatKonPV IS NOT NULL", {{"id", row.Value("etch_kdaId")}});
        return hasEnd || ConfirmOpenTerm(row, "etchPPVDoba_cisId", "etchDatKonPV");
    };
    data->BeforePostHook = [&request](DataSet&) { return CompleteRequest(request); };
    if (info.remembersEmployment) request.AfterPost = [](DataSet& row) { KeepFormerEmployment(int(row.Value("etchID").ToInt())); };
    return data;
}

QStringList MissingInRequest(const DataSet& request)
{
    const TfwGetEmtInfo& info = InfoOf(request);
    QStringList missing;
    const auto require = [&](const char* field, const char* caption) {
        if (request.Value(field).IsEmpty()) missing.append(QString::fromUtf8(caption));
    };
    require(info.ofPerson ? "etch_kdoId" : "etch_kdaId", "Příjmení a jméno");
    require("etchDate", info.date);
    if (info.required) require(info.required, info.requiredCaption);
    return missing;
}

void FollowEmploymentOf(DataSet& request)
{
    const Variant employment = request.Value("etch_kdaId");
    if (employment.IsNull()) return;
    request.SetValue("etch_kdoId", ShdGlob().Lists().Get("employments").GetDataSet().LookupValue("kdaId", {employment}, "kda_kdoId"));
    const Variant signedOn = GetDB().Value("SELECT MAX(etchSignDate) FROM pEmtChanges WHERE etchType=@new AND etch_kdaId=@id",
        {{"new", int(RequestKind::New)}, {"id", employment}});
    if (!signedOn.IsNull()) request.SetValue("etchContractDate", signedOn);
}

void FollowPositionOf(DataSet& request)
{
    const Variant profession =
        ShdGlob().Lists().Get("workPlaces").GetDataSet().LookupValue("pwpId", {request.Value("etch_pwpId")}, "pwp_saaId");
    if (!profession.IsNull() && (request.Value("etch_saaId").IsNull() || ShdGlob().PositionFixesProfession()))
        request.SetValue("etch_saaId", profession);
}

void FollowProbation(DataSet& request)
{
    if (!InfoOf(request).ofPerson) return;
    const Variant type = request.Value("etch_ttpId");
    const QDate from = request.Value("etchDate").ToDate();
    const std::vector<Variant> length = ShdGlob().Lists().Get("probationPeriods").GetDataSet().Lookup("ttpID", {type}, "ttpMonths;ttpDays");
    request.SetValue("etchTestPeriodEnd",
        type.IsNull() || !from.isValid() || length.empty()
            ? Variant()
            : Variant(GetProbationEnd(from, int(length[0].ToInt()), int(length[1].ToInt()), request.Value("etchDatKonPV").ToDate())));
}

QDate GetProbationEnd(QDate from, int months, int days, QDate agreedEnd)
{
    QDate end = (months > 0 ? from.addMonths(months).addDays(-1) : from).addDays(days);
    while (IsFreeDay(end)) end = end.addDays(1);
    return agreedEnd.isValid() ? std::min(end, from.addDays(from.daysTo(agreedEnd) / 2)) : end;
}

bool CanExtendNow(const DataSet& request)
{
    if (!StateAfter(RequestStep::Realize, RequestState(request.Value("etch_stsId").ToInt()), GetRequestProcedure())) return false;
    const QDate end = GetDB().Value("SELECT kdaDatKonPV FROM kdaPracPom WHERE kdaId=@id", {{"id", request.Value("etch_kdaId")}}).ToDate();
    const QDate month = ShdGlob().CurrentPeriod().from;
    return end.isValid() && end >= month && end < month.addMonths(2) && request.Value("etchDate").ToDate() == end.addDays(1);
}
