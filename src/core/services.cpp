/*
 * Keeps one plain pointer for each service; nothing here owns or deletes the objects, so whoever
 * registers one must take it back before it dies.
 */
#include "core/services.h"
#include "base/error.h"

namespace {
IfwForms* registeredForms = nullptr;
IfwMainForm* registeredMainForm = nullptr;
IfwLists* registeredLists = nullptr;
}

IfwForms* GetForms() { return registeredForms; }

void SetForms(IfwForms* forms)
{
    if (!forms || !registeredForms) registeredForms = forms;
}

IfwMainForm* GetMainFormIntf() { return registeredMainForm; }

void SetMainForm(IfwMainForm* form) { registeredMainForm = form; }

IfwLists& GetLists()
{
    if (!registeredLists) throw Error(QStringLiteral("Společné seznamy nejsou načtené."));
    return *registeredLists;
}

void SetLists(IfwLists* lists) { registeredLists = lists; }

void UnsetLists(const IfwLists* lists)
{
    // Lists registered later by another owner stay when an earlier one leaves.
    if (registeredLists == lists) registeredLists = nullptr;
}
