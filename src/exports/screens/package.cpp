#include "exports/screens/package.h"
#include "exports/screens/export_parameters.h"
#include "forms/forms.h"

namespace {

void RegisterExportForms() { SetExportDialog(AskExportParameters); }

}

PayrollPart ExportsPart() { return {.registerForms = RegisterExportForms, .actions = {}}; }
