/*
 * Extends the general viewer with two things: opening at a given form and duplicating the current
 * one. The toolbar action named by kDuplicate arrives through HandleNotification, which leads to
 * Duplicate; UpdateActionStates decides when it can be pressed.
 */
#include "admin/forms_viewer.h"
#include "admin/duplicate_form.h"
#include "core/app.h"
#include "core/db.h"
#include "core/pump.h"
#include "shell/guard.h"

namespace {
constexpr char kDuplicate[] = "actDuplicateForm";
}

bool TfrmFormsViewer::ApplyCallParams(const TfwParams& params, bool repeated)
{
    if (!TfwViewer::ApplyCallParams(params, repeated)) return false;
    const Variant form = params.GetValue("LocateID");
    // The parameter is copied into the delayed call, since params may be gone by then. The page is
    // switched only if the form is found in the list.
    if (!form.IsNull())
        Later(this, [this, form] { // the container has to be there for the pages below
            Guarded([&] {
                if (LocateKey(form)) SwitchPage(1);
            });
        });
    return true;
}

void TfrmFormsViewer::UpdateActionStates()
{
    TfwViewer::UpdateActionStates();
    // Only takes the permission away, after the base class has decided. The field is tested first
    // because its value is read last.
    if (FieldExists("frm_otgID") && !IsInserting() && !IsDataEmpty() && !GetApp().CanModifyObjectGroup(GetFieldValue("frm_otgID").ToText()))
        ToolBar().GetDeleteAction().SetEnabled(false);
    IfwAction& duplicate = ToolBar().GetAction(kDuplicate);
    duplicate.SetVisible(true);
    duplicate.SetEnabled(!IsDataEmpty() && !IsInserting() && !ToolBar().IsReadOnly());
}

bool TfrmFormsViewer::HandleNotification(const QString& name, const std::any& data)
{
    // Names other than kDuplicate, compared without regard to case, go on to the base class.
    if (name.compare(QLatin1StringView(kDuplicate), Qt::CaseInsensitive) != 0) return TfwViewer::HandleNotification(name, data);
    Duplicate();
    return true;
}

void TfrmFormsViewer::Duplicate()
{
    // Pending changes are settled before the question, so that the copy is made from what is
    // stored.
    if (IsDataEmpty() || !CheckPendingChanges(true)
        || FwMessageDlg(QStringLiteral("Přejete si provést kopii metadat aktuálního okna?"), DialogType::Confirmation, mbYesNo)
            != DialogResult::Yes)
        return;
    const CursorGuard cursor(CursorKind::Hourglass);
    const QString copy = DuplicateForm(RootLevel().GetKeyValue().ToText());
    // The new row has to be in the list before LocateKey can find it.
    RefreshData(false); // the list too, where a record is in front
    LocateKey(copy);
}
