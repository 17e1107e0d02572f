#include "exports/screens/package.h"
#include "forms/forms.h"

namespace {

void RegisterExportForms() { }

}

PayrollPart ExportsPart() { return {.registerForms = RegisterExportForms, .actions = {}}; }
