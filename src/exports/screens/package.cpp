#include "exports/screens/package.h"
#include "exports/screens/insurer_overviews.h"
#include "forms/forms.h"

namespace {

void RegisterExportForms() { GetForms()->RegisterMDIForm<TfrmZdrPojPPZ>("frmZdrPojPPZ"); }

}

PayrollPart ExportsPart() { return {.registerForms = RegisterExportForms, .actions = {}}; }
