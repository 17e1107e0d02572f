/*
 * Gives the program one package part, made of a function that registers the import windows by name
 * and an action that opens one of them.
 */
#include "imports/screens/package.h"
#include "core/app.h"
#include "forms/forms.h"
#include "imports/screens/import_data.h"
#include "imports/screens/line_import_desk.h"

namespace {

void RegisterImportForms()
{
    IfwForms& forms = *GetForms();
    forms.RegisterMDIForm<TfrmImportDat>("frmImportDat");
    forms.RegisterMDIForm<TfrmImportSyst>("frmImportSyst");
    forms.RegisterMDIForm<TfrmPerImportCinn>("frmPerImportCinn");
    forms.RegisterModalForm<TfrmPerZpeImport>("TfrmPerZpeImport");
}

void OpenSystemImport()
{
    // Outside developer mode the action does nothing and gives no message. The name must equal the
    // one registered above.
    if (GetApp().IsDeveloperMode()) GetForms()->OpenForm("frmImportSyst");
}

}

PackagePart ImportsPart() { return {.registerForms = RegisterImportForms, .actions = {{"actImportSyst", OpenSystemImport}}}; }
