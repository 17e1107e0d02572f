#include "admin/tools/package.h"
#include "admin/tools/documents.h"
#include "admin/tools/helpdesk.h"
#include "admin/tools/settings_pages.h"
#include "admin/tools/views.h"

PackagePart AdministrationToolsPart()
{
    const auto registerForms = [] {
        IfwForms& forms = *GetForms();
        forms.RegisterMDIForm<TfrmFileStoreAll>("frmFileStoreAll");
        forms.RegisterMDIForm<TfrmPohledy>("frmPohledy");
        forms.RegisterViewerClass<TfrmPohledyFormsViewer>("TfrmPohledyFormsViewer");
        forms.RegisterConfigPage<TfrmConfigSys>("frmConfigSys");
        forms.RegisterConfigPage<TfrmConfigMFiles>("frmConfigMFiles");
        forms.RegisterConfigPage<TfrmConfigVELDAN>("frmConfigVELDAN");
        forms.RegisterConfigPage<TfrmConfigGlobVar>("frmConfigGlobVar");
        FollowDocumentStore();
    };
    return {.registerForms = registerForms, .actions = {{"actHelpDesk", ShowHelpDesk}}};
}
