#include "payroll/screens/persons_viewer.h"
#include "forms/input_dialogs.h"
#include "forms/toolbar.h"
#include "payroll/registers/person_rules.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/stored_documents.h"
#include "payroll/registers/visible_people.h"
#include "payroll/screens/free_numbers.h"
#include "payroll/screens/net_income.h"
#include "payroll/screens/shared_package.h"

namespace {

constexpr const char* kOwnActions[] = {"actChangeStatus", "actImportPersonFoto", "actVolnaCislaO", "actCistPrij"};
constexpr const char* kForOnePerson[] = {"actImportPersonFoto", "actVolnaCislaO", "actCistPrij"};
constexpr int kEmployee = 1; // pPersonStatus
constexpr int kFew = 5; // "2 osoby", but "5 osob"

bool AskForStatus(const QString& caption, Variant& status)
{
    return InputSelectDlg(caption, QStringLiteral("Stav"), QStringLiteral("SELECT ppsId,ppsName FROM pPersonStatus ORDER BY ppsId"),
        QStringLiteral("ppsId"), QStringLiteral("ppsName"), status);
}

bool IsNamed(const QString& name, const char* known) { return name.compare(QLatin1StringView(known), Qt::CaseInsensitive) == 0; }

}

bool TfrmOsobaViewer::InitForm(const TfwParams& params)
{
    if (!TfwViewer::InitForm(params)) return false;
    for (const char* name : kOwnActions)
        if (IfwAction* const action = ToolBar().FindAction(name)) action->SetVisible(true);
    return true;
}

bool TfrmOsobaViewer::GetParamValue(const QString& name, Variant& value)
{
    if (IsNamed(name, ":HSPRAVA")) {
        value = VisiblePersonsCondition();
        return true;
    }
    if (!IsNamed(name, ":Filter")) return TfwViewer::GetParamValue(name, value);
    QStringList ids;
    if (!IsDataEmpty())
        RootLevel().ForEachSelected([&] {
            ids.prepend(GetFieldValue("kdoId").ToText());
            return true;
        });
    ids.prepend(QStringLiteral("0"));
    value = ids.join(',');
    return true;
}

bool TfrmOsobaViewer::ApplyCallParams(const TfwParams& params, bool repeated)
{
    if (!TfwViewer::ApplyCallParams(params, repeated)) return false;
    if (const Variant kdoId = params.GetValue(QStringLiteral("LocateID")); !kdoId.IsNull()) LocateField(QStringLiteral("kdoId"), kdoId);
    return true;
}

void TfrmOsobaViewer::UpdateActionStates()
{
    TfwViewer::UpdateActionStates();
    const bool one = !IsDataEmpty() && RootLevel().SelectedCount() <= 1;
    for (const char* name : kForOnePerson)
        if (IfwAction* const action = ToolBar().FindAction(name)) action->SetEnabled(one);
    if (IfwAction* const action = ToolBar().FindAction("actChangeStatus"))
        action->SetEnabled(!IsDataEmpty() && !IsEditLocked() && !HasPendingChanges());
}

bool TfrmOsobaViewer::HandleNotification(const QString& name, const std::any& data)
{
    if (name == "can_BeforePopup" && !IsDataEmpty()) PrepareDocumentLink(12001, GetFieldValue("kdoId"));
    if (name == "actChangeStatus")
        ChangeStatus();
    else if (name == "actVolnaCislaO")
        ShowFreeNumbers(NumberKind::Personal);
    else if (name == "actCistPrij" && !IsDataEmpty())
        ShowNetIncome(int(GetFieldValue("kdoId").ToInt()),
            QStringLiteral("Průměrný čistý příjem za vybrané období - %1 %2")
                .arg(GetFieldValue("kdoOsCis").ToText(), GetFieldValue("kdoInternalName").ToText()));
    else
        return TfwViewer::HandleNotification(name, data);
    return true;
}

// Taking somebody on

void TfrmOsobaViewer::NewRecord()
{
    if (!IsInFront() || IsEditLocked()) return TfwViewer::NewRecord();
    if (!CheckPendingChanges(true)) return;
    newStatus_ = kEmployee;
    if (AskForStatus(QStringLiteral("Zvolit stav osoby"), newStatus_)) TfwViewer::NewRecord();
}

void TfrmOsobaViewer::PrepareEditParams(TfwParams& params, bool forNew)
{
    if (forNew) params.SetValue(QStringLiteral("PPSID"), newStatus_);
}

void TfrmOsobaViewer::ChangeStatus()
{
    if (IsDataEmpty() || IsEditLocked() || !CheckPendingChanges(true)) return;
    const std::vector<Variant> selected = RootLevel().SelectedKeys();
    const int count = int(selected.size());
    if (count == 0) return;
    const QString name = GetFieldValue("kdoInternalName").ToText();
    const QString who = count == 1 ? (name.isEmpty() ? QStringLiteral("?????") : name)
                                   : QStringLiteral(" - %1 %2").arg(count).arg(count < kFew ? "vybrané osoby" : "vybraných osob");
    Variant status = GetFieldValue("kdo_ppsId");
    if (!AskForStatus(QStringLiteral("Změna stavu osoby %1").arg(who), status)) return;
    ChangePersonStatus(selected, status);
    ShdGlob().Lists().Refresh("persons");
    RefreshData(count == 1);
}

// Deleting

void TfrmOsobaViewer::DeleteRecord()
{
    if (!IsInFront() || IsInserting())
        TfwViewer::DeleteRecord();
    else if (!IsDataEmpty() && !IsEditLocked())
        DeletePersonInHand();
}

void TfrmOsobaViewer::DeletePersonInHand()
{
    RootLevel().GoToMarked();
    const Variant kdoId = GetFieldValue("kdoId");
    const PersonDeletion deletion = PreparePersonDeletion(kdoId);
    if (!deletion.allowed) {
        FwMessageDlg(QStringLiteral("Záznam nelze zrušit!\r\nOsoba má pracovní poměr."), DialogType::Warning);
        return;
    }
    if (!MayLeaveDocuments(ValidDocuments("fstParentId", kdoId))) return;
    const QString who =
        QStringLiteral("%1: \"%2 - %3\"")
            .arg(GetFieldValue("Status").ToText(), GetFieldValue("kdoOsCis").ToText(), GetFieldValue("kdoInternalName").ToText());
    const QString dependents =
        deletion.dependents.isEmpty() ? QString() : "K osobě byla nalezena podřízená data v:" + deletion.dependents + "\r\n\r\n";
    if (!ConfirmRisk(who + "\r\n\r\n" + dependents + "Zrušit osobu?")) return;
    if (HasPendingChanges()) GetEditForm()->CancelRecord(); // what was typed goes with the person
    QString problem;
    try {
        if (!DeletePerson(kdoId, deletion)) problem = QStringLiteral("Údaje osoby mezitím změnil jiný uživatel.");
    } catch (const Error& error) {
        problem = error.Text();
    }
    if (!problem.isEmpty()) {
        FwMessageDlg(problem + "\r\n\r\nZrušení se pro chybu nezdařilo.", DialogType::Warning);
        return;
    }
    if (ViewerFlag()) SwitchPage(0);
    ShdGlob().Lists().Refresh("persons");
    RefreshData(false);
}
