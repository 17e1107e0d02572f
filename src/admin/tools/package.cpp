#include "admin/tools/package.h"
<<<<<<< HEAD
#include "admin/tools/account_wage.h"
#include "admin/tools/archive_screen.h"
#include "admin/tools/report_assignment_screen.h"
#include "forms/forms.h"

namespace {

// When the main window is there. Every new screen adds its line.
void RegisterToolsForms()
{
    IfwForms& forms = *GetForms();
    forms.RegisterMDIForm<TfrmArchivKD>("frmArchivKD");
    forms.RegisterMDIForm<TfrmSestVyber>("frmSestVyber");
}

}

PackagePart AdministrationToolsPart()
{
    return {.registerForms = RegisterToolsForms,
        .actions = {
            {"actPrumerKontoPd", ShowAccountWage},
        }};
=======
#include "admin/tools/documents.h"
#include "admin/tools/settings_pages.h"

PackagePart AdministrationToolsPart()
{
    const auto registerForms = [] {
        IfwForms& forms = *GetForms();
        forms.RegisterMDIForm<TfrmFileStoreAll>("frmFileStoreAll");
        forms.RegisterConfigPage<TfrmConfigSys>("frmConfigSys");
        forms.RegisterConfigPage<TfrmConfigMFiles>("frmConfigMFiles");
        forms.RegisterConfigPage<TfrmConfigVELDAN>("frmConfigVELDAN");
        forms.RegisterConfigPage<TfrmConfigGlobVar>("frmConfigGlobVar");
        FollowDocumentStore();
    };
    return {.registerForms = registerForms, .actions = {}};
>>>>>>> main
}
