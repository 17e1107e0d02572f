#include "payroll/screens/employments_viewer.h"
#include "core/app.h"
#include "core/pump.h"
#include "forms/form_container.h"
#include "forms/forms_sys.h"
#include "payroll/registers/employment_rules.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"
#include "payroll/screens/free_numbers.h"
#include "payroll/screens/insurer_pdf.h"
#include "payroll/screens/shared_package.h"
#include "shell/guard.h"

namespace {

constexpr int kEmploymentSettings = 10, kForbidsNewEmployments = 10021;
constexpr int kLinesOfEditPage = 32; // what most of its pages need
constexpr const char kFreeEmploymentNumbers[] = "actVolnaCislaP", kInsurerForms[] = "actVosparPracPom";
constexpr const char kReliefsChanged[] = "RefreshDanSlevy";

}

void OfferIdentifierImport(IfwToolBar& toolBar, bool isEnabled)
{
    IfwAction* const action = toolBar.FindAction(kImportIdentifiers);
    if (!action) return;
    action->SetVisible(GetFormsSys().GetFormRegInfo(kIdentifierImport).IsAvailable() && GetForms()->HasFormRight(kIdentifierImport, true));
    action->SetEnabled(isEnabled);
}

bool TfrmPracPomerViewer::InitForm(const TfwParams& params)
{
    if (!TfwViewer::InitForm(params)) return false;
    if (Container()) {
        Container()->SetParam(QStringLiteral("IsCalledForm"), IsCalledForm());
        Container()->SetParam(QStringLiteral("fc_DefaultMasterHeight"), fontMetrics().height() * kLinesOfEditPage);
        Container()->Params().AddCallback(kReliefsChanged, this, &TfrmPracPomerViewer::ReloadReliefs);
    }
    return true;
}

void TfrmPracPomerViewer::FormClosing()
{
    if (Container()) Container()->Params().RemoveCallback(kReliefsChanged, this, &TfrmPracPomerViewer::ReloadReliefs);
    TfwViewer::FormClosing();
}

void TfrmPracPomerViewer::ReloadReliefs(Variant&)
{
    ShdGlob().Lists().Refresh("taxReliefs");
    Later(this, [this] { Guarded([this] { Container()->RefreshMaster(true); }); }); // the record page shows them
}

bool TfrmPracPomerViewer::ApplyCallParams(const TfwParams& params, bool repeated)
{
    forbidsNew_ = GetApp().GetParam(kEmploymentSettings, kForbidsNewEmployments).ToBool();
    if (!TfwViewer::ApplyCallParams(params, repeated)) return false;
    const Variant wanted = params.GetValue(QStringLiteral("LocateID"));
    if (!wanted.IsNull() && GetFieldValue("kdaId") != wanted && !LocateField("kdaId", wanted)) {
        FwMessageDlg(QStringLiteral("Záznam nenalezen!"), DialogType::Information);
        return false;
    }
    if (params.GetValue(QStringLiteral("ShowRecord")).ToBool()) // once the window stands
        Later(this, [this] { Guarded([this] { SwitchPage(1); }); });
    return true;
}

// Other screens know employments by their number in the database.
bool TfrmPracPomerViewer::LocateKey(const Variant& key)
{
    bool isNumber = false;
    const int kdaId = key.ToText().toInt(&isNumber);
    return isNumber ? LocateField("kdaId", kdaId) : TfwViewer::LocateKey(key);
}

bool TfrmPracPomerViewer::GetParamValue(const QString& name, Variant& value)
{
    const auto is = [&](const char* known) { return name.compare(QLatin1StringView(known), Qt::CaseInsensitive) == 0; };
    if (is(":HSPRAVA"))
        value = VisibleEmploymentsCondition();
    else if (is(":VPA_HSID"))
        value = OfVisibleCentres("vpa_hsId");
    else if (is(":VPA_KDAID"))
        value = ViewerFlag() ? " AND vpa_kdaId=" + QString::number(GetFieldValue("kdaId").ToInt()) : QString();
    else if (is(":Filter")) {
        QStringList ids;
        if (!IsDataEmpty())
            RootLevel().ForEachSelected([&] {
                ids.prepend(GetFieldValue("kdaId").ToText());
                return true;
            });
        ids.prepend(QStringLiteral("0"));
        value = ids.join(',');
    } else
        return TfwViewer::GetParamValue(name, value);
    return true;
}

void TfrmPracPomerViewer::PrepareEditParams(TfwParams& params, bool forNew)
{
    if (!forNew && !ShdGlob().SeesEverybody()) params.SetValue(QStringLiteral("HSID"), GetFieldValue("kdaHs_hsId"));
}

void TfrmPracPomerViewer::UpdateActionStates()
{
    TfwViewer::UpdateActionStates();
    if (forbidsNew_) ToolBar().GetNewAction().SetEnabled(false);
    for (const char* name : {kFreeEmploymentNumbers, kInsurerForms})
        if (IfwAction* const action = ToolBar().FindAction(name)) {
            action->SetVisible(true);
            action->SetEnabled(!IsDataEmpty() && !HasPendingChanges());
        }
    OfferIdentifierImport(ToolBar(), !IsDataEmpty() && !ViewerFlag());
}

bool TfrmPracPomerViewer::HandleNotification(const QString& name, const std::any& data)
{
    if (name == "can_BeforePopup" && !IsDataEmpty()) PrepareDocumentLink(12002, GetFieldValue("kdaId"));
    if (name == kFreeEmploymentNumbers)
        ShowFreeNumbers(NumberKind::Employment);
    else if (name == kImportIdentifiers) {
        GetForms()->OpenForm(kIdentifierImport);
        RefreshData(true);
    } else if (name == kInsurerForms)
        ChooseInsurerPdfForm(int(GetFieldValue("kdaId").ToInt()));
    else
        return TfwViewer::HandleNotification(name, data);
    return true;
}

void TfrmPracPomerViewer::DeleteRecord()
{
    if (&ActiveToolBar() != &ToolBar() || IsInserting()) return TfwViewer::DeleteRecord();
    if (IsDataEmpty() || IsEditLocked() || !CheckPendingChanges(true)) return;
    RootLevel().GoToMarked();
    if (!DeleteEmployment(int(GetFieldValue("kdaId").ToInt()))) return;
    if (ViewerFlag()) SwitchPage(0);
    ShdGlob().Lists().Refresh("employments");
    RefreshData(false);
}
