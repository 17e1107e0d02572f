#include "admin/tools/package.h"
#include "admin/tools/account_wage.h"
#include "admin/tools/archive_screen.h"
#include "admin/tools/customer_screens.h"
#include "admin/tools/documents.h"
#include "admin/tools/helpdesk.h"
#include "admin/tools/report_assignment_screen.h"
#include "admin/tools/settings_pages.h"
#include "admin/tools/staff_report.h"
#include "admin/tools/views.h"

PackagePart AdministrationToolsPart()
{
    const auto registerForms = [] {
        IfwForms& forms = *GetForms();
        forms.RegisterMDIForm<TfrmFileStoreAll>("frmFileStoreAll");
        forms.RegisterMDIForm<TfrmArchivKD>("frmArchivKD");
        forms.RegisterMDIForm<TfrmSestVyber>("frmSestVyber");
        forms.RegisterMDIForm<TfrmGribelPrescasy>("frmGribelPrescasy");
        forms.RegisterMDIForm<TfrmPrescasyTUMEK>("frmPrescasyTUMEK");
        forms.RegisterMDIForm<TfrmKalindoReportHR1>("frmKalindoReportHR1");
        forms.RegisterMDIForm<TfrmMdkodVERBOS>("frmMdkodVERBOS");
        forms.RegisterMDIForm<TfrmPelgarZpravyVP>("frmPelgarZpravyVP");
        forms.RegisterMDIForm<TfrmPohledy>("frmPohledy");
        forms.RegisterViewerClass<TfrmPohledyFormsViewer>("TfrmPohledyFormsViewer");
        forms.RegisterConfigPage<TfrmConfigSys>("frmConfigSys");
        forms.RegisterConfigPage<TfrmConfigMFiles>("frmConfigMFiles");
        forms.RegisterConfigPage<TfrmConfigVELDAN>("frmConfigVELDAN");
        forms.RegisterConfigPage<TfrmConfigGlobVar>("frmConfigGlobVar");
        FollowDocumentStore();
    };
    return {.registerForms = registerForms,
        .actions = {
            {"actHelpDesk", ShowHelpDesk},
            {"actPrumerKontoPd", ShowAccountWage},
        }};
}
