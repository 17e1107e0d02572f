#include "admin/tools/package.h"

PackagePart AdministrationToolsPart()
{
    const auto registerForms = [] {};
    return {.registerForms = registerForms, .actions = {}};
}
