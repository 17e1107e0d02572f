#include "personnel/screens/request_rates.h"
#include "core/db.h"
#include "forms/form_container.h"
#include "payroll/registers/rate_types.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"
#include "personnel/requests.h"

QString TfrmPerEmtChMesSazby::GetRatesSQL(const QString& ownerKey) const
{
    return "SELECT etmsID AS xID, etms_etchId, etms_mdkodID AS x_mdkodID, etmsTarifStupen AS xTarifStupen, etmsTarifTrida AS xTarifTrida, "
           "etmsSkupPraci AS xSkupPraci, etmsProcento AS xProcento, etmsSazbaHod AS xSazbaHod, etmsSazbaMes AS xSazbaMes, etmsParametr AS "
           "xParametr FROM pEtchMesSazby WHERE etms_etchId="
        + ownerKey;
}

void TfrmPerEmtChMesSazby::InitNewRow(DataSet& rate)
{
    rate.SetValue("etms_etchId", MasterValue("etchID"));
    rate.SetValue("xProcento", 0);
}

bool TfrmPerEmtChMesSazby::IsOpen() const
{
    const Variant state = MasterValue("etch_stsId");
    return state.IsNull() || state.ToInt() == int(RequestState::New);
}

QString TfrmPerEmtChMesSazby::WhyClosed() const
{
    const bool isOpen = GetDB().Exists(
        "pEmtChanges WHERE etchID=@id AND ISNULL(etch_stsId,1)=1" + VisibleRequestsCondition(), {{"id", MasterValue("etchID")}});
    return isOpen ? QString() : QStringLiteral("Sazby lze měnit jen u nového záznamu.");
}

FieldUse TfrmPerEmtChMesSazby::UseOf(const QString& field, int record) const
{
    const FieldUse use = TfrmMesSazbyBase::UseOf(field, record);
    return use == FieldUse::None || IsOpen() ? use : FieldUse::Shown;
}

void TfrmPerEmtChMesSazby::UpdateActionStates()
{
    TfrmMesSazbyBase::UpdateActionStates();
    if (!IsOpen())
        for (const char* const action : {"actNew", "actSave", "actCancel", "actDelete"}) ToolBar().GetAction(action).SetEnabled(false);
}

bool TfrmPerEmtChMesSazby::CheckBeforePost(DataSet& rate)
{
    if (!TfrmMesSazbyBase::CheckBeforePost(rate)) return false;
    if (const QString reason = WhyClosed(); !reason.isEmpty()) return Refuse(reason);
    return !GetDB().Exists("pEtchMesSazby WHERE etms_etchId=@request AND etms_mdkodID=@code AND etmsID<>@own",
               {{"request", rate.Value("etms_etchId")}, {"code", rate.Value("x_mdkodID")}, {"own", rate.Value("xID").ToInt()}})
        || Refuse(QStringLiteral("Tato položka je již zařazena."), "x_mdkodID");
}

// The request's page reads what it says now with them, and they are read after it.
void TfrmPerEmtChMesSazby::RowSaved()
{
    if (!Container()) return;
    Container()->RefreshMaster(true);
    if (Rows().Active() && !Rows().IsEditing()) Rows().Reopen(true);
}

void TfrmPerEmtChMesSazby::DeleteRecord()
{
    TfrmMesSazbyBase::DeleteRecord();
    RowSaved();
}

QString TfrmPerEmtChMesSazby::WhyKept() const { return WhyClosed(); }

QString TfrmPerEmtChMesSazbyRO::GetRatesSQL(const QString& ownerKey) const
{
    return EmploymentRatesSQL(ShdGlob().CurrentPeriod().obdId) + " WHERE kdm_kdaId=" + ownerKey + OfVisibleEmployments("kdm_kdaId");
}
