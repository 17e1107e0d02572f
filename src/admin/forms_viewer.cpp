#include "admin/forms_viewer.h"
#include "core/app.h"
#include "core/pump.h"
#include "shell/guard.h"

bool TfrmFormsViewer::ApplyCallParams(const TfwParams& params, bool repeated)
{
    if (!TfwViewer::ApplyCallParams(params, repeated)) return false;
    const Variant form = params.GetValue("LocateID");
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
    if (FieldExists("frm_otgID") && !IsInserting() && !IsDataEmpty() && !GetApp().CanModifyObjectGroup(GetFieldValue("frm_otgID").ToText()))
        ToolBar().GetDeleteAction().SetEnabled(false);
}
