#include "reports/designer/package.h"

PackagePart ReportDesignPart()
{
    const auto registerForms = [] {};
    return {.registerForms = registerForms, .actions = {}};
}
