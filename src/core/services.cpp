#include "core/services.h"

namespace {
IfwForms* registeredForms = nullptr;
IfwMainForm* registeredMainForm = nullptr;
}

IfwForms* GetForms() { return registeredForms; }

void SetForms(IfwForms* forms)
{
    if (!forms || !registeredForms) registeredForms = forms;
}

IfwMainForm* GetMainFormIntf() { return registeredMainForm; }

void SetMainForm(IfwMainForm* form) { registeredMainForm = form; }
