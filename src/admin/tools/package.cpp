#include "admin/tools/package.h"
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
}
