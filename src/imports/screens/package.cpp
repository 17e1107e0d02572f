#include "imports/screens/package.h"
#include "forms/forms.h"
#include "imports/screens/import_data.h"

namespace {

void RegisterImportForms() { GetForms()->RegisterMDIForm<TfrmImportDat>("frmImportDat"); }

}

PackagePart ImportsPart() { return {.registerForms = RegisterImportForms, .actions = {}}; }
