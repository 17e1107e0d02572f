#include "admin/tools/package.h"
#include "admin/tools/helpdesk.h"
#include "admin/tools/views.h"

PackagePart AdministrationToolsPart()
{
    const auto registerForms = [] {
        IfwForms& forms = *GetForms();
        forms.RegisterMDIForm<TfrmPohledy>("frmPohledy");
        forms.RegisterViewerClass<TfrmPohledyFormsViewer>("TfrmPohledyFormsViewer");
    };
    return {.registerForms = registerForms, .actions = {{"actHelpDesk", ShowHelpDesk}}};
}
